/*
 * Puts an item from a food set on a person's head bone, scales it to a wanted size and moves the
 * face to its front. Spawn keeps a fixed order: the old item goes, the new one is turned, scaled
 * and set down, the face is placed against it, and last the visibility switches are applied to
 * both. The head's collider is fitted separately at start and needs the item that Spawn made,
 * because the item's thickness limits its radius.
 */
#include "game/people/head/RagdollHeadFood.h"

#include <array>

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "game/RoundList.h"
#include "game/people/head/HeadFaceLayout.h"
#include "game/people/head/HeadItems.h"
#include "game/people/head/RagdollHeadFoodSet.h"

namespace Doduva::ActiveRagdoll {

COMPONENT(RagdollHeadFood);

namespace {
constexpr float NoPitch = 1e-4f;                   // degrees
constexpr float RadiusThatReachesTheNeck = 0.18f;  // m

bool IsTrunk(std::string_view bone) {
  constexpr std::array<std::string_view, 4> parts{"Chest", "Neck", "Ribcage", "Spine"};
  return std::any_of(parts.begin(), parts.end(),
                     [bone](std::string_view part) { return bone.find(part) != bone.npos; });
}
}  // namespace

void RagdollHeadFood::Warn(std::string_view text) const {
  Log::Warning(fmt::format("[RagdollHeadFood] {}: {}", Owner().Name(), text), this);
}

void RagdollHeadFood::Spawn(bool immediate) {
  spawnedIndex_ = -1;
  spawnedFood_ = nullptr;
  // Set even if no head is found below, so that a later SelectFood tries again instead of just
  // storing its choice.
  spawned_ = true;
  SceneObject* head = HeadItems::HeadOf(*this);
  if (!head) return Warn("物理 Head ボーンを解決できず食べ物を載せられない");
  PutItem(*head, immediate);
  PlaceFace(*head);
  ApplyVisibility();
}

void RagdollHeadFood::SelectFood(int index) {
  selectMode = SelectMode::Index;
  foodIndex = index;
  if (spawned_) Spawn(false);
}

void RagdollHeadFood::SelectFood(std::string_view name) {
  const int index = foodSet ? foodSet->IndexOf(name) : -1;
  // −1 has to stop here: as an index it would count round to the last food. The present item and
  // choice stay.
  if (index < 0) return Warn(fmt::format("食べ物 '{}' がプールに無い", name));
  SelectFood(index);
}

// ---- The item ----------------------------------------------------------------------------------

void RagdollHeadFood::PutItem(SceneObject& head, bool immediate) {
  // Done before the checks below, so an empty set or an entry without a prefab still takes the old
  // item away.
  HeadItems::Discard(head, FoodNodeName, immediate);
  const int count = foodSet ? foodSet->Count() : 0;
  if (count == 0) return;
  // Brought into 0..count−1, so −1 of five foods is stored as 4 and Get below can't return null.
  const int index = RoundIndex(selectMode == SelectMode::Index ? foodIndex : Random::Range(0, count), count);
  const HeadFoodEntry& entry = *foodSet->Get(index);
  if (!entry.prefab) return Warn(fmt::format("食べ物プールの {} 番にプレハブが無い", index));

  SceneObject& item = HeadItems::Put(head, FoodNodeName, *entry.prefab);
  Place(item, entry, head);
  for (Collider* collider : item.AllInChildren<Collider>(Search::IncludeInactive)) DestroyNow(collider);
  for (Rigidbody* body : item.AllInChildren<Rigidbody>(Search::IncludeInactive)) DestroyNow(body);
  spawnedIndex_ = index;
  spawnedFood_ = &item;
}

void RagdollHeadFood::Place(SceneObject& item, const HeadFoodEntry& entry, const SceneObject& head) {
  // Rotation and scale have to be set before the position, as PointToWorld at the end depends on
  // both.
  item.SetRotation(ItemRotation(entry));
  const std::optional<Bounds> bounds = TryMeasureUnscaledBounds(entry.prefab.get());
  if (!bounds) return Warn(fmt::format("'{}' の bounds が測れずスケールを決められない", entry.name));
  const float size = MaxDimension(RotateBoundsByPitch(*bounds, entry.extraPitchDeg).Size());
  if (size < 1e-4f) return Warn(fmt::format("'{}' の bounds が縮退している", entry.name));

  const float headScale = std::abs(head.Scale().y);
  // The item is a child of the head bone, so the bone's scale is divided out: 2 m long, wanted at
  // 0.5 m on a bone of scale 0.5, gives 0.5 / (2 · 0.5) = 0.5. A bone scaled to almost nothing
  // gives 1 instead of a division by zero.
  item.SetLocalScale(
      headScale > 1e-4f ? std::max(targetHeight * std::max(entry.heightScale, 0.01f), 0.01f) / (size * headScale) : 1);
  const SceneObject& person = Owner();
  const Vec3 goal =
      head.Position() + person.Up() * foodBottomOffset + person.PointToWorld(entry.extraOffset) - person.Position();
  // Shifts the item by the gap between its lowest point and the goal, so its origin may lie
  // anywhere.
  item.SetPosition(item.Position() + goal - item.PointToWorld(BottomAnchorLocal(*bounds, entry.extraPitchDeg)));
}

// Like the person, a little turned and leaning.
Quat RagdollHeadFood::ItemRotation(const HeadFoodEntry& entry) const {
  const Vec3 up = Owner().Up();
  const float jitter = yawJitterDeg > 0 ? Random::Range(-yawJitterDeg, yawJitterDeg) : 0;
  const float lean = tiltDegMax > 0 ? Random::Range(0.0f, tiltDegMax) : 0;
  const Vec3 leanAxis = AngleAxis(Random::Range(0.0f, 360.0f), up) * Owner().Right();
  // Applies from right to left: the pitch in the item's own space, the person's rotation, the turn
  // about the person's up axis and last the lean, about a random axis square to up.
  return AngleAxis(lean, leanAxis) * AngleAxis(entry.extraYawDeg + jitter, up) * Owner().Rotation() *
         PitchRotation(entry.extraPitchDeg);
}

std::optional<Bounds> RagdollHeadFood::TryMeasureUnscaledBounds(const SceneObject* item) {
  if (!item) return std::nullopt;
  std::optional<Bounds> all;
  for (const MeshRenderer* renderer : item->AllInChildren<MeshRenderer>(Search::IncludeInactive)) {
    if (!renderer->mesh || dynamic_cast<const SkinnedMeshRenderer*>(renderer)) continue;
    // Going through the world and back cancels the item's own position, turn and scale, so a
    // prefab and its scaled copy measure the same.
    const Bounds placed = renderer->mesh->bounds.Moved(item->WorldToLocal() * renderer->Owner().LocalToWorld());
    if (all)
      all->Include(placed);
    else
      all = placed;
  }
  return all;
}

Bounds RagdollHeadFood::RotateBoundsByPitch(const Bounds& bounds, float pitchDeg) {
  return std::abs(pitchDeg) < NoPitch ? bounds : bounds.Moved(glm::mat4_cast(PitchRotation(pitchDeg)));
}

// The lowest point is found with the pitch applied, then turned back, since the item's rotation
// applies the pitch again. With extents (0.1, 0.1, 0.4) about the origin and 90°, the bottom (0,
// −0.4, 0) comes back as (0, 0, 0.4).
Vec3 RagdollHeadFood::BottomAnchorLocal(const Bounds& bounds, float pitchDeg) {
  const Bounds standing = RotateBoundsByPitch(bounds, pitchDeg);
  const Vec3 bottom = standing.center - Up * standing.extents.y;
  return std::abs(pitchDeg) < NoPitch ? bottom : Inverse(PitchRotation(pitchDeg)) * bottom;
}

// ---- The face ----------------------------------------------------------------------------------

SceneObject* RagdollHeadFood::FindFaceRoot(const SceneObject* head) {
  if (!head) return nullptr;
  SceneObject* child = head->Child(FaceRootName);
  return child ? child : head->Descendant(FaceRootName);
}

void RagdollHeadFood::PlaceFace(const SceneObject& head) {
  SceneObject* face = faceBaseBaked ? FindFaceRoot(&head) : nullptr;
  if (!face) return;
  static const HeadFoodEntry plain;
  const HeadFoodEntry* chosen = foodSet && spawnedIndex_ >= 0 ? foodSet->Get(spawnedIndex_) : nullptr;
  const HeadFoodEntry& entry = chosen ? *chosen : plain;
  const float size = std::max(targetHeight, 0.01f) * std::max(entry.heightScale, 0.01f);
  // Starting from the baked pose keeps repeated spawns from adding up their shifts; the face is
  // measured from here too.
  face->SetLocalPosition(bakedFaceBaseLocalPos);
  face->SetLocalScale(bakedFaceBaseLocalScale * HeadFaceLayout::FaceScaleFactor(size, faceSizeRatio, entry.faceScale));
  const SceneObject* item = head.Child(FoodNodeName);
  if (!item) return;

  const Vec3 up = Owner().Up(), forward = Owner().Forward();
  const auto itemSpan = HeadFaceLayout::TryMeasureItem(item, head.Position(), up, forward);
  if (!itemSpan) return Warn("品目のレンダラが測れず顔を配置できない");
  const auto faceSpan = HeadFaceLayout::TryMeasureFace(face, head.Position(), up, forward);
  if (!faceSpan) return Warn("顔のレンダラが測れず顔を配置できない");
  const auto [dUp, push] = HeadFaceLayout::SolveOffsets(*itemSpan, *faceSpan, faceHeightBias + entry.faceHeightBias,
                                                        entry.faceForwardOffset + faceClearance);
  if (std::abs(push) > MaxFacePushMeters)
    return Warn(
        fmt::format("顔の前後移動量が異常（{:.3f}m）。基準位置のままにする（品目の bounds が壊れている）", push));
  face->SetPosition(face->Position() + forward * push + up * dUp);
}

// ---- What shows and what is hit ------------------------------------------------------------------

void RagdollHeadFood::SetHeadItemVisible(bool visible) {
  showHeadItem = visible;
  ApplyVisibility();
}

void RagdollHeadFood::SetFaceVisible(bool visible) {
  showFace = visible;
  ApplyVisibility();
}

void RagdollHeadFood::ApplyVisibility() {
  const SceneObject* head = HeadItems::HeadOf(*this);
  if (!head) return;
  if (SceneObject* item = head->Child(FoodNodeName)) item->SetActive(showHeadItem);
  if (const SceneObject* face = FindFaceRoot(head))
    for (Renderer* renderer : face->AllInChildren<Renderer>(Search::IncludeInactive)) renderer->SetEnabled(showFace);
}

// Across its longest side: whoever wears a carrot lies on the ground, not on air.
float RagdollHeadFood::ThicknessOfItem() const {
  const auto bounds = TryMeasureUnscaledBounds(spawnedFood_.get());
  if (!bounds) return Infinity;
  const Vec3 size = bounds->Size() * spawnedFood_->LocalScale();
  // The mean of the two shorter sides: 0.1, 0.2 and 0.6 give 0.15, which limits the collider's
  // radius to 0.075.
  return (size.x + size.y + size.z - MaxDimension(size)) / 2;
}

void RagdollHeadFood::OverrideHeadCollider() {
  const SceneObject* head = bakedHeadColliderRadius > 0 ? HeadItems::HeadOf(*this) : nullptr;
  if (!head) return;
  auto* ball = head->Get<SphereCollider>();
  if (!ball) return Warn("頭の SphereCollider が見つからず上書きできない");
  ball->SetRadius(std::min(bakedHeadColliderRadius, ThicknessOfItem() / 2));
  ball->SetCenter({bakedHeadColliderCenterX, 0, 0});
  // The baked radius decides, even if the item's thickness made the ball smaller. Ignored pairs
  // keep a large ball from pushing against the trunk.
  if (bakedHeadColliderRadius <= RadiusThatReachesTheNeck) return;
  const SceneObject& body = *Owner().Get<ActiveRagdollController>()->PhysicsRoot();
  for (Collider* part : body.AllInChildren<Collider>(Search::IncludeInactive))
    if (part != ball && IsTrunk(part->Owner().Name())) Physics::IgnorePair(*ball, *part);
}

}  // namespace Doduva::ActiveRagdoll
