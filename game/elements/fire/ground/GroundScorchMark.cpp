/*
 * Lays a flat disc just above a point on the floor and shows it through one material property,
 * whose value only rises.
 */
#include "game/elements/fire/ground/GroundScorchMark.h"

#include "engine/picture/Material.h"
#include "engine/picture/Renderer.h"

namespace Doduva::Bola {

COMPONENT(GroundScorchMark);

namespace {
constexpr std::string_view Reveal = "_Reveal";
}

void GroundScorchMark::OnCreate() {
  if (!discRenderer) discRenderer = Owner().InChildren<MeshRenderer>(Search::IncludeInactive);
  SetReveal01(0);
}

void GroundScorchMark::Place(Vec3 floorPoint, float radius, float yawDeg) {
  constexpr float lift = 0.01f, thickness = 0.01f;  // m
  // The least radius keeps the scale from becoming zero.
  radius_ = std::max(radius, 0.05f);
  Owner().SetPose(floorPoint + Up * lift, AngleAxis(yawDeg, Up));
  Owner().SetLocalScale({2 * radius_, thickness, 2 * radius_});
}

void GroundScorchMark::SetReveal01(float value) {
  // Taking the maximum means that a smaller value changes nothing: after 0.6, a call with 0.4
  // leaves 0.6.
  reveal_ = std::max(reveal_, Clamp01(value));
  if (!discRenderer) return;
  PropertyBlock block = discRenderer->Block();
  block.SetFloat(Reveal, reveal_);
  discRenderer->SetBlock(std::move(block));
}

}  // namespace Doduva::Bola
