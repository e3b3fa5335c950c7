/*
 * Replaces an object's mesh, once at creation, with a fine level grid over the same box, and late
 * in each frame hands its material the current's funnel and two running phases. The funnel is
 * asked for anew each time. Only the phases are kept here, and they advance with the current's
 * strength, so at strength 0 the arms of foam stand still.
 */
#include "game/gimmicks/water/WaterVortexSurface.h"

#include "engine/core/Time.h"

namespace Doduva {

COMPONENT(WaterVortexSurface);

std::shared_ptr<Mesh> WaterVortexSurface::BuildGrid(const Bounds& source, int cellsX, int cellsZ, float sinkMargin) {
  auto grid = std::make_shared<Mesh>();
  // One more vertex than cells each way: 72 by 75 cells make 73 * 76 = 5548 vertices, numbered row
  // by row.
  const int columns = Clamp(cellsX, 1, 500) + 1, rows = Clamp(cellsZ, 1, 500) + 1;
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < columns; ++column) {
      const Vec2 share{static_cast<float>(column) / static_cast<float>(columns - 1),
                       static_cast<float>(row) / static_cast<float>(rows - 1)};
      grid->positions.push_back(source.center + source.extents * Vec3(share.x * 2 - 1, 0, share.y * 2 - 1));
      grid->normals.push_back(Up);
      grid->uvs.push_back(share);
      // The last row and column only close the cells before them; a cell begun there would index
      // past the grid.
      if (row + 1 == rows || column + 1 == columns) continue;
      const auto here = static_cast<std::uint32_t>(row * columns + column);
      const std::uint32_t next = here + static_cast<std::uint32_t>(columns);
      for (const std::uint32_t corner : {here, next, here + 1, here + 1, next, next + 1})
        grid->triangles.push_back(corner);
    }
  grid->bounds = source;
  grid->bounds.Include(source.center - Up * std::max(sinkMargin, 0.0f));
  return grid;
}

void WaterVortexSurface::OnCreate() {
  constexpr float sinkMargin = 1;  // m
  auto& renderer = *Owner().Get<MeshRenderer>();
  renderer.mesh =
      BuildGrid(renderer.mesh ? renderer.mesh->bounds : Bounds{Zero, {5, 0, 5}}, cellsX, cellsZ, sinkMargin);
}

void WaterVortexSurface::OnLateFrame() {
  constexpr float turns = 64 * 2 * Pi, inflows = 64;  // after which they begin anew, so that the picture stays exact
  if (!current) return;
  const WaterFunnel funnel = current->Funnel();
  const float run = current->Strength() * Time::Delta(), sense = current->clockwise ? 1.0f : -1.0f;
  // At strength 1 and 2.2 rad/s the wrap, at about 402 rad, comes after some 183 s.
  phase_ = Repeat(phase_ + sense * spinRadPerSecond * run, turns);
  inflowPhase_ = Repeat(inflowPhase_ + inflowPerSecond * run, inflows);

  auto& renderer = *Owner().Get<MeshRenderer>();
  // Starts from the block the renderer already has, so that its other values stay.
  PropertyBlock look = renderer.Block();
  look.SetVector("_Center", Vec4(funnel.center, 0));
  look.SetFloat("_FunnelCore", funnel.core);
  look.SetFloat("_FunnelRadius", funnel.radius);
  look.SetFloat("_FunnelDepth", funnel.depth);
  look.SetFloat("_NeedleCore", needleCore);
  look.SetFloat("_NeedleDepth", std::min(current->FunnelScale(), 1.0f) * needleDepth);
  look.SetFloat("_Phase", phase_);
  look.SetFloat("_InflowPhase", inflowPhase_);
  look.SetFloat("_Twist", -sense * std::abs(twist));
  renderer.SetBlock(std::move(look));
}

}  // namespace Doduva
