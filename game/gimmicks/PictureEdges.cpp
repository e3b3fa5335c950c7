/*
 * Works out from the main camera where the sides, the near edge and the far end of the picture
 * meet the scene, and puts up four tall invisible walls there. OnStart does this once, so a camera
 * that moves later leaves them behind. Each wall is both a collider and an entry in walls_, from
 * which TurnBack reckons without physics. With keepsThings the walls stop every layer, and each
 * gets a leaning one at its foot for debris.
 */
#include "game/gimmicks/PictureEdges.h"

#include "engine/core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/picture/Camera.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/InLevel.h"
#include "game/levels/floor/NotFloorSurface.h"

namespace Doduva {

COMPONENT(PictureEdges);

void PictureEdges::OnStart() {
  constexpr float body = 0.3f;  // m inside the edge, so that one sees more than a foot
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Vec3 eye = camera->Owner().Position(), look = camera->Owner().Forward();
  const Vec3 ahead = Normalize(Flat(look)), right = Cross(Up, ahead);
  // The angle from the horizontal to the picture's lower edge. With a field of view of 60° and a
  // camera tilted down by 30° it is 60°, so from a height of 5.2 m the ground comes into view 3 m
  // ahead; the near wall then stands at 3.3 m.
  const float up = camera->fieldOfView * 0.5f * DegToRad, down = up + std::asin(Clamp(-look.y, -1.0f, 1.0f));
  const float aside = std::tan(up) * camera->Aspect() * Length(Flat(look));
  const float height = eye.y - Owner().Position().y;
  const float nearest = Clamp(height / std::max(std::tan(down), 0.1f), 1.0f, farthest - 1) + body;

  for (const float side : {-1.0f, 1.0f}) {
    const Vec3 edge = Normalize(ahead + right * (aside * side)), inward = Cross(edge, Up) * side;
    // Centred halfway to the far end and 4 m longer than that distance, so that it overlaps the
    // other walls at the corners.
    Build(eye + edge * (farthest * 0.5f) + inward * body, inward, farthest + 4);
  }
  const float width = 2 * aside * farthest + 4;
  Build(eye + ahead * nearest, ahead, width);
  Build(eye + ahead * farthest, -ahead, width);
}

void PictureEdges::LetPass(const Component& traveller) {
  for (const Ref<PictureEdges>& edges : InLevel::All<PictureEdges>(traveller))
    for (const SceneObject* wall : edges->Owner().Children())
      if (wall->Name() == WallName) GimmickVehicleKit::PassThrough(traveller.Owner(), *wall);
}

// Whatever has been pushed into a wall slides out of it.
Vec3 PictureEdges::TurnBack(Vec3 at, Vec3 velocity) const {
  constexpr float near = 1, bounce = 0.5f;          // m; share of the speed that is left
  constexpr float inside = 0.3f, slidesOut = 0.5f;  // m, m/s
  for (const Wall& wall : walls_) {
    // Only the part of the velocity across the wall is changed; what runs along it stays. At 0.8 m
    // from the wall, 4 m/s toward it become 2 m/s away from it, while somebody already moving away
    // faster keeps his speed.
    const float room = Dot(at - wall.middle, wall.inward), inward = Dot(velocity, wall.inward);
    float wanted = inward;
    if (room < near) wanted = std::max(wanted, -inward * bounce);
    if (room < inside) wanted = std::max(wanted, slidesOut);
    velocity += wall.inward * (wanted - inward);
  }
  return velocity;
}

void PictureEdges::Build(Vec3 middle, Vec3 inward, float length) {
  walls_.push_back({middle, inward});
  BoxCollider& wall = AddWall(Owner(), middle, inward, {length, 40, 1});
  if (!keepsThings) return;
  // Lifts the limit to people that AddWall has set.
  wall.SetExcludedLayers({});
  // The middle is at the camera's height, but the overhang has to start from this object's own.
  BuildOverhang({middle.x, Owner().Position().y, middle.z}, inward, length);
}

// What has been torn off, such as planks and fences, would stand there upright, leaning on nothing.
void PictureEdges::BuildOverhang(Vec3 foot, Vec3 inward, float length) {
  constexpr float height = 2.4f, lean = 12;  // m, degrees
  BoxCollider& wall = AddWall(Owner(), foot + Up * (height / 2), inward, {length, height, 1});
  wall.SetExcludedLayers(~Layers::Mask({"Debris"}));
  SceneObject& object = wall.Owner();
  object.Add<NotFloorSurface>();
  const Quat turn = AngleAxis(lean, Cross(Up, inward));
  // Turned about its foot, so the lower edge stays put while the top comes about 0.5 m inward over
  // 2.4 m of height.
  object.SetPose(foot + turn * (object.Position() - foot), turn * object.Rotation());
}

BoxCollider& PictureEdges::AddWall(SceneObject& parent, Vec3 middle, Vec3 inward, Vec3 size) {
  auto& wall = *new SceneObject(WallName, &parent);
  // The box is centred on its position, so half the thickness outward brings its inner face to the
  // middle.
  wall.SetPose(middle - inward * (size.z * 0.5f), LookRotation(inward));
  if (const int passedByBolas = Layers::Named("Debris"); passedByBolas >= 0) wall.SetLayer(passedByBolas);
  auto slippery = std::make_shared<PhysicsMaterial>();  // or people would lean upright on nothing
  slippery->friction = slippery->staticFriction = 0;
  // With the minimum the zero wins, whatever friction the touching body has.
  slippery->frictionCombine = Combine::Minimum;
  auto& box = wall.Add<BoxCollider>();
  box.SetMaterial(slippery);
  box.SetSize(size);
  box.SetExcludedLayers(~Layers::Mask({"Ragdoll", "RagdollB", "RagdollC"}));
  return box;
}

}  // namespace Doduva
