/*
 * Grows one flower on a person's head and replaces it when another kind or colour is selected.
 * Spawn clears the record of the last flower, removes the old object, puts a copy of the chosen
 * prefab on the physics head, then places and paints it. Selecting before the first Spawn just
 * stores the choice; afterwards it spawns anew.
 */
#include "game/people/head/RagdollHeadFlower.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/picture/Renderer.h"
#include "game/RoundList.h"
#include "game/people/head/HeadItems.h"
#include "game/people/head/RagdollHeadFlowerSet.h"
#include "game/people/head/RagdollHeadFood.h"

namespace Doduva::ActiveRagdoll {

COMPONENT(RagdollHeadFlower);

void RagdollHeadFlower::Warn(std::string_view text) const {
  Log::Warning(fmt::format("[RagdollHeadFlower] {}: {}", Owner().Name(), text), this);
}

void RagdollHeadFlower::Spawn(bool immediate) {
  // Reset before anything can fail, so that an early return never leaves the index or pointer of a
  // former flower. The flag is set even then, which lets a later selection try again.
  spawnedIndex_ = spawnedColorIndex_ = -1;
  spawnedFlower_ = nullptr;
  spawned_ = true;
  const auto* controller = Owner().Get<ActiveRagdollController>();
  if (!controller || !controller->PhysicsRoot())
    return Warn("ActiveRagdollController / physicsRoot が無く花を生やせない");
  SceneObject* head = HeadItems::HeadOf(*this);
  if (!head) return Warn("物理 Head ボーンを解決できず花を生やせない");

  HeadItems::Discard(*head, FlowerNodeName, immediate);
  const int count = flowerSet ? flowerSet->Count() : 0;
  // The old flower is gone by now, so an empty set, or an entry without a prefab below, leaves the
  // head bare.
  if (count == 0) return;
  const int index = RoundIndex(selectMode == SelectMode::Index ? flowerIndex : Random::Range(0, count), count);
  const HeadFlowerEntry& entry = *flowerSet->Get(index);
  if (!entry.prefab) return Warn(fmt::format("花プールの {} 番にプレハブが無い", index));

  SceneObject& flower = HeadItems::Put(*head, FlowerNodeName, *entry.prefab);
  Place(flower, entry, *head);
  Paint(flower);
  spawnedIndex_ = index;
  spawnedFlower_ = &flower;
}

void RagdollHeadFlower::SelectFlower(int index) {
  selectMode = SelectMode::Index;
  flowerIndex = index;
  if (spawned_) Spawn(false);
}

// An unknown name changes nothing but gives a warning; the present flower stays.
void RagdollHeadFlower::SelectFlower(std::string_view name) {
  const int index = flowerSet ? flowerSet->IndexOf(name) : -1;
  if (index < 0) return Warn(fmt::format("花 '{}' がプールに無い", name));
  SelectFlower(index);
}

// The whole flower is made anew, so random yaw, lean and size are rolled again, and so is its kind
// unless that is selected by index.
void RagdollHeadFlower::SelectColor(int index) {
  colorMode = ColorMode::Index;
  colorIndex = index;
  if (spawned_) Spawn(false);
}

void RagdollHeadFlower::Place(SceneObject& flower, const HeadFlowerEntry& entry, const SceneObject& head) const {
  const SceneObject& person = Owner();
  const Vec3 up = person.Up();
  const float yaw = randomYaw ? Random::Range(0.0f, 360.0f) : 0;
  const float lean = entry.extraTiltDeg + (tiltDegMax > 0 ? Random::Range(-tiltDegMax, tiltDegMax) : 0);
  const Vec3 leanAxis = AngleAxis(Random::Range(0.0f, 360.0f), up) * person.Right();
  // Subtracting the person's position turns the offset from a point into a displacement that
  // follows the person's pose. Rotations apply from right to left: the person's, the yaw about its
  // up, then the lean. The lean's axis is level but random, so even a fixed extra tilt points in a
  // random direction.
  flower.SetPose(head.Position() + up * headTopOffset + person.PointToWorld(entry.extraOffset) - person.Position(),
                 AngleAxis(lean, leanAxis) * AngleAxis(yaw, up) * person.Rotation());

  const float wanted =
      Random::Jittered(std::max(targetHeight * std::max(entry.heightScale, 0.01f), 0.01f), scaleJitter);
  const float height = MeasureUnscaledHeight(flower), headScale = std::abs(head.Scale().y);
  // The flower hangs below the head and inherits its scale, which is divided out here. For 0.3 m
  // from a flower that measures 0.6 under a head scaled by 1.5, the factor is 0.333. Without a
  // usable height or head scale it keeps the template's size.
  if (height > 1e-4f && headScale > 1e-4f) flower.SetLocalScale(wanted / (height * headScale));
}

float RagdollHeadFlower::MeasureUnscaledHeight(const SceneObject& flower) {
  const auto bounds = RagdollHeadFood::TryMeasureUnscaledBounds(&flower);
  return bounds ? bounds->Size().y : 0;
}

// Relies on Spawn having checked that there is a set. The colour index stays −1 when the flower
// keeps its own materials.
void RagdollHeadFlower::Paint(const SceneObject& flower) {
  const int count = flowerSet->ColorCount();
  if (colorMode == ColorMode::Keep || count == 0) return;
  const int index = RoundIndex(colorMode == ColorMode::Index ? colorIndex : Random::Range(0, count), count);
  const std::shared_ptr<Material> material = flowerSet->GetColor(index);
  if (!material) return;
  for (Renderer* renderer : flower.AllInChildren<Renderer>(Search::IncludeInactive))
    renderer->SetMaterials(std::vector(std::max<std::size_t>(renderer->Materials().size(), 1), material));
  spawnedColorIndex_ = index;
}

}  // namespace Doduva::ActiveRagdoll
