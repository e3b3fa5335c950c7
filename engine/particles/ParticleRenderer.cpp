/*
 * Turns the particles of the ParticleSystem on the same object into triangles for a DrawList, and
 * tells how much space they take up. Gather draws them as meshes when there are some, otherwise as
 * squares that go into one common shape. Both methods place particles with ParticleWork::ToWorld
 * and size them with DrawnScale, so a change to how they are drawn needs a matching one in the
 * bounds.
 */
#include "engine/particles/ParticleWork.h"
#include "engine/picture/DrawList.h"

namespace Engine {

COMPONENT(ParticleRenderer);

Bounds ParticleRenderer::WorldBounds() const {
  const ParticleSystem* system = Owner().Get<ParticleSystem>();
  // Leaves early, as low and high would otherwise stay at plus and minus infinity.
  if (!system || system->particles.empty()) return {Owner().Position(), {}};
  const Mat4 toWorld = ParticleWork::ToWorld(*system);
  const Vec3 scale = ParticleWork::DrawnScale(*system);
  Vec3 low(Infinity), high(-Infinity);
  for (const Particle& particle : system->particles) {
    const Vec3 at = Vec3(toWorld * Vec4(particle.position, 1.0f)), size = particle.size * scale;
    // Half the diagonal of a square of side 1 is about 0.71, so 0.75 covers it at whatever
    // rotation.
    float reach = std::max({size.x, size.y, size.z}) * 0.75f;  // a square's corner
    if (align == ParticleAlign::Stretched) reach = reach * lengthScale + Length(particle.velocity) * stretch;
    low = glm::min(low, at - Vec3(reach));
    high = glm::max(high, at + Vec3(reach));
  }
  return Bounds::FromMinMax(low, high);
}

void ParticleRenderer::Gather(DrawList& picture) {
  static const auto plain = std::make_shared<Material>("Particle");
  const ParticleSystem* system = Owner().Get<ParticleSystem>();
  if (!system || system->particles.empty()) return;
  if (materials.empty() && meshes.empty()) materials = {plain};
  const Mat4 toWorld = ParticleWork::ToWorld(*system);
  const Vec3 scale = ParticleWork::DrawnScale(*system);
  // Positions get the object's turn through toWorld, but a mesh's own rotation needs it
  // separately, and only when particles live in local space.
  const Quat turn = system->main.space == SimulationSpace::Local ? Owner().Rotation() : Quat();

  if (!meshes.empty()) {
    for (const Particle& particle : system->particles) {
      // Wraps around: with 3 meshes, index 4 takes mesh 1.
      const auto& mesh = meshes[static_cast<std::size_t>(particle.mesh) % meshes.size()];
      if (!mesh) continue;
      // Derived from the particle's random alone, so it doesn't depend on age or frame. The fixed
      // 0.4 keeps the axis from having no length.
      const Vec3 axis{Noise(particle.random * 91, 0.5f) - 0.5f, 0.4f, Noise(0.5f, particle.random * 57) - 0.5f};
      const Mat4 pose = glm::translate(Mat4(1.0f), Vec3(toWorld * Vec4(particle.position, 1.0f))) *
                        glm::mat4_cast(turn * AngleAxis(particle.rotation, axis)) *
                        glm::scale(Mat4(1.0f), particle.size * scale);
      picture.AddMesh(*this, *mesh, pose, particle.color);
    }
    return;
  }

  const int frames = std::max(tilesX * tilesY, 1);
  const Vec2 tile = 1.0f / Vec2(std::max(tilesX, 1), std::max(tilesY, 1));
  Vec3 center{};
  for (const Particle& particle : system->particles) {
    const Vec3 at = Vec3(toWorld * Vec4(particle.position, 1.0f));
    center += at;
    const Vec3 half = particle.size * scale * 0.5f;
    Vec3 right = picture.right, up = picture.up;
    if (align == ParticleAlign::Flat) right = Right, up = Forward;
    if (align == ParticleAlign::World) right = Owner().Right(), up = Owner().Up();
    float rotation = particle.rotation * DegToRad, length = half.y;
    if (align == ParticleAlign::Stretched) {
      // The 0 as fourth part leaves out the translation, since a velocity is a direction and not a
      // place.
      const Vec3 way = Vec3(toWorld * Vec4(particle.velocity, 0.0f));
      up = DirectionOr(way, picture.up);
      // At right angles to both the motion and the line of sight, so the broad side faces the eye.
      // A particle flying straight at the eye makes the cross product zero, which needs the
      // fallback.
      right = DirectionOr(Cross(up, at - picture.eye), picture.right);
      // Half the length, as y reaches to both sides of the middle: size 0.2, lengthScale 1, speed
      // 4 and stretch 0.1 give 0.1 + 0.2 = 0.3.
      length = half.y * lengthScale + Length(way) * stretch * 0.5f;
      rotation = 0;
    }
    const float c = std::cos(rotation), s = std::sin(rotation);
    const Vec3 x = (right * c - up * s) * half.x, y = (right * s + up * c) * length;
    // The tiles play once over the lifetime. At age = lifetime the product equals frames, one too
    // many, so it is held at the last one.
    const int frame = std::min(
        static_cast<int>(particle.age / std::max(particle.lifetime, 1e-4f) * static_cast<float>(frames)), frames - 1);
    // With 4 by 2 tiles and half the life passed, frame is 4: column 0, row 2 - 1 - 1 = 0, the
    // lower one, as rows count upwards here.
    const Vec2 corner = Vec2(frame % std::max(tilesX, 1), std::max(tilesY, 1) - 1 - frame / std::max(tilesX, 1)) *
                        tile;  // from the upper left
    std::uint32_t corners[4];
    for (int i = 0; i < 4; ++i) {
      const Vec2 share{i & 1, i >> 1};
      corners[i] = picture.AddVertex(at + x * (share.x * 2 - 1) + y * (share.y * 2 - 1), -picture.forward,
                                     corner + share * tile, particle.color);
    }
    // Corners 0 to 3 are lower left, lower right, upper left and upper right. Both triangles share
    // the edge 1-2 and run the same way round; reordering just one would turn its face away.
    picture.AddTriangle(corners[0], corners[2], corners[1]);
    picture.AddTriangle(corners[1], corners[2], corners[3]);
  }
  // The sum of positions becomes their mean, one place for the whole shape. An empty system has
  // already left above, before this division.
  picture.AddShape(*this, center / static_cast<float>(system->Count()));
}

}  // namespace Engine
