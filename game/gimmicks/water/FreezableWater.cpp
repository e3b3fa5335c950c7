/*
 * Keeps one patch of ice at a time, with freezeStartTime_ as its state: Freeze sets it, Thaw
 * clears it, and OnFrame leads from one to the other by the time passed. While the ice spreads,
 * UpdateSheet cuts a growing square to the water's box, shows it and lets Trap hold the walkers it
 * covers. Thaw lets go of those in trapped_, so whoever is held must be listed there.
 */
#include "game/gimmicks/water/FreezableWater.h"

#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/gimmicks/StunSchedule.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

COMPONENT(FreezableWater);

using ActiveRagdoll::RagdollWalker;

// ---- Rules -----------------------------------------------------------------------------------------

bool FreezableWater::ShouldFreeze(const Bola::BolaElementDefinition* element, const Bounds& strikeBox, Vec3 point) {
  return element && element->kind == Bola::BolaElementKind::Ice && strikeBox.Contains(point);
}

std::optional<FreezableWater::Sheet> FreezableWater::TrySheetRect(const Bounds& box, Vec3 strike, float radius) {
  const Vec3 reach = Vec3(radius), low = glm::max(box.Min(), strike - reach),
             high = glm::min(box.Max(), strike + reach);
  const Vec2 size{high.x - low.x, high.z - low.z};
  if (size.x <= 0 || size.y <= 0) return std::nullopt;
  return Sheet{{(low.x + high.x) / 2, (low.z + high.z) / 2}, size};
}

bool FreezableWater::IsCoveredBySheet(const Sheet& sheet, Vec3 bodyCenter) {
  return std::abs(bodyCenter.x - sheet.center.x) <= sheet.size.x / 2 &&
         std::abs(bodyCenter.z - sheet.center.y) <= sheet.size.y / 2;
}

// ---- Ice comes and goes ----------------------------------------------------------------------------

void FreezableWater::OnEnable() { Bola::ElementFieldHub::Register(this); }

void FreezableWater::OnDisable() {
  Bola::ElementFieldHub::Unregister(this);
  // Without this the walkers would stay held, as OnFrame no longer counts down to the thaw.
  Thaw();
}

void FreezableWater::Freeze(Vec3 point, const Bola::BolaElementDefinition* element) {
  // A strike on ice is dropped, so it doesn't make the ice last longer.
  if (!water_ || IsFrozen() || Time::Now() < nextFreezeTime_ || !ShouldFreeze(element, StrikeBounds(), point)) return;
  freezeOrigin_ = {point.x, water_->SurfaceY(), point.z};
  lastTrappedCount_ = 0;
  freezeStartTime_ = Time::Now();
  if (sheetNode) sheetNode->SetActive(true);
  LevelFx::SpawnOnGround(freezeFxPrefab.get(), freezeOrigin_, freezeFxScale, std::max(freezeFxLifetime, 0.1f));
  UpdateSheet(0);
}

void FreezableWater::Thaw() {
  freezeStartTime_ = -1;
  if (sheetNode) sheetNode->SetActive(false);
  for (const auto& walker : trapped_)
    if (walker) walker->LetGo(*this);
  trapped_.clear();
}

void FreezableWater::OnFrame() {
  if (!IsFrozen()) return;
  const float elapsed = Time::Now() - freezeStartTime_;
  if (elapsed >= frozenSeconds) {
    Thaw();
    // Only a thaw by time starts the cooldown; the one in OnDisable doesn't.
    nextFreezeTime_ = Time::Now() + std::max(reFreezeCooldown, 0.0f);
    return;
  }
  // One frame longer than the spread, so that the last call gets the full radius: with 0.45 s and
  // frames at 0.44 and 0.46 s, the second still counts and is clamped to share 1.
  if (elapsed <= std::max(spreadSeconds, 0.0f) + Time::Delta()) UpdateSheet(elapsed);
  ShowThaw(elapsed);
}

void FreezableWater::UpdateSheet(float elapsed) {
  // The full radius is the diagonal of the box, enough from any corner to the opposite one: 6 × 8
  // m has the extents 3 and 4, which give 2 × 5 = 10 m.
  const float radius = SpreadRadiusAt(elapsed, spreadSeconds, FullCoverRadius(WorldBounds()));
  const auto sheet = TrySheetRect(WorldBounds(), freezeOrigin_, radius);
  // At radius 0 there is no rectangle yet, and scale 0 hides the plane.
  if (sheetNode) sheet ? ShowSheet(*sheet, radius) : sheetNode->SetLocalScale(0);
  if (sheet) Trap(*sheet);
}

void FreezableWater::ShowSheet(const Sheet& sheet, float radius) {
  constexpr float meshSize = 10;  // m
  sheetNode->SetPosition({sheet.center.x, water_->SurfaceY() + sheetLift, sheet.center.y});
  sheetNode->SetLocalScale({sheet.size.x / meshSize, 1, sheet.size.y / meshSize});
  if (auto* look = sheetNode->Get<Renderer>()) {
    PropertyBlock block = look->Block();
    block.SetVector("_Origin", Vec4(freezeOrigin_, radius));
    look->SetBlock(std::move(block));
  }
}

// It breaks up before it is gone.
void FreezableWater::ShowThaw(float elapsed) {
  constexpr float seconds = 0.7f;
  auto* look = sheetNode ? sheetNode->Get<Renderer>() : nullptr;
  if (!look) return;
  PropertyBlock block = look->Block();
  // With 4.5 s of ice this is 0 until 3.8 s, 0.5 at 4.15 s and 1 at the end. The zeros also undo
  // what the last thaw left.
  block.SetFloat("_Thaw", Clamp01((elapsed - frozenSeconds + seconds) / seconds));
  look->SetBlock(std::move(block));
}

void FreezableWater::Trap(const Sheet& sheet) {
  for (const auto& person : InLevel::People(*this, Search::Active)) {
    auto* walker = person->Owner().Get<RagdollWalker>();
    // Trap runs again for each larger sheet, so who is held already must not be added twice.
    if (person->IsBound() || !StunSchedule::ShouldStun(walker) ||
        std::find(trapped_.begin(), trapped_.end(), walker) != trapped_.end())
      continue;
    if (!water_->Holds(*person) || !IsCoveredBySheet(sheet, person->GetHitLine().Middle())) continue;
    walker->Hold(*this);
    trapped_.emplace_back(walker);
    lastTrappedCount_ = static_cast<int>(trapped_.size());
  }
}

}  // namespace Doduva
