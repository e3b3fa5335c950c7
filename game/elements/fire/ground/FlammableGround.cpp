/*
 * Leaves scorch marks on the listed grounds when a fire field, a bounced flame or burning grass is
 * announced. Each event that counts ends in Scorch, which adds a mark at the back of marks_ and
 * drops the oldest from the front. OnFrame keeps a mark under its fire field while that moves,
 * then reveals it; marks without a field are revealed straight away.
 */
#include "game/elements/fire/ground/FlammableGround.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "game/elements/fire/burning/BurnScorchMark.h"
#include "game/elements/fire/ground/GroundFireSpots.h"
#include "game/elements/ground/FireGroundField.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/floor/MovingFloorCarrier.h"

namespace Doduva {

COMPONENT(FlammableGround);

using Bola::ElementGroundField;
using Bola::GrassBurnable;
using Bola::GroundFireSpots;

void FlammableGround::OnStart() {
  if (!FeatureKeys::IsOnFor(LevelFeatureKeys::FlammableGround, this)) SetEnabled(false);
}

void FlammableGround::OnEnable() {
  ElementGroundField::Placed->Add(this, [this](ElementGroundField& field) { ScorchBelow(field); });
  GroundFireSpots::FireSpotPlaced->Add(this, [this](Vec3 spot) {
    if (GroundAt(spot)) Scorch(spot, spotRadius);
  });
  GrassBurnable::Ignited->Add(this, [this](GrassBurnable& grass) { ScorchBelow(grass); });
}

void FlammableGround::OnDisable() {
  ElementGroundField::Placed->Remove(this);
  GroundFireSpots::FireSpotPlaced->Remove(this);
  GrassBurnable::Ignited->Remove(this);
}

const Renderer* FlammableGround::GroundAt(Vec3 point) const {
  const Vec3 margin{boundsMargin, boundsYTolerance, boundsMargin};
  for (const Ref<Renderer>& ground : grounds) {
    if (!ground) continue;
    const Bounds bounds = ground->WorldBounds();
    // With the default margins, a point 0.2 m beside a ground or 0.9 m above it still counts.
    if (Bounds{bounds.center, bounds.extents + margin}.Contains(point)) return ground.get();
  }
  return nullptr;
}

void FlammableGround::ScorchBelow(ElementGroundField& field) {
  const Vec3 at = field.Owner().Position();
  // Only fields of fire scorch, whatever else is placed.
  if (!dynamic_cast<Bola::FireGroundField*>(&field) || !GroundAt(at)) return;
  if (Mark* mark = Scorch(at, field.Radius() * fieldRadiusScale)) mark->field = &field;
}

// Grass with soot of its own has its mark.
void FlammableGround::ScorchBelow(const GrassBurnable& grass) {
  const Vec3 at = grass.PatchCenter();
  const Renderer* ground = GroundAt(at);
  if (!ground || grass.Owner().Get<Bola::BurnScorchMark>()) return;
  // The mark lies on the top of the ground's bounds, not at the height of the grass. With the
  // defaults, a radius of 0.3 m gives 0.39, raised to 0.5.
  Scorch({at.x, ground->WorldBounds().Max().y, at.z}, std::max(grass.PatchRadius() * grassRadiusScale, grassMinRadius));
}

FlammableGround::Mark* FlammableGround::Scorch(Vec3 floorPoint, float radius) {
  if (!markPrefab) return nullptr;
  auto& mark = InstantiateWith(*markPrefab, &Owner());
  const float yaw = Random::Range(0.0f, 360.0f);
  mark.Place(floorPoint, radius, yaw);
  marks_.push_back({.mark = &mark, .yaw = yaw});
  // At least one mark stays, so the pointer to the newest one that is returned below remains valid
  // even if maxMarks is 0.
  while (MarkCount() > std::max(maxMarks, 1)) {
    if (marks_.front().mark) Destroy(&marks_.front().mark->Owner());
    marks_.pop_front();
  }
  return &marks_.back();
}

bool FlammableGround::Follow(Mark& mark) const {
  if (!mark.field) return false;
  const Ref<ElementGroundField> field = mark.field->IsEnabled() ? mark.field : nullptr;
  if (!field) return false;
  // The same yaw each time keeps the mark from turning as it follows.
  mark.mark->Place(field->Owner().Position(), field->Radius() * fieldRadiusScale, mark.yaw);
  return field->Tracking();
}

void FlammableGround::OnFrame() {
  // Must come first, as Follow and the reveal use mark.mark unchecked.
  std::erase_if(marks_, [](const Mark& mark) { return !mark.mark; });
  for (Mark& mark : marks_) {
    if (Follow(mark) || mark.reveal >= 1) continue;
    // Attached only once its fire has come to rest, and before it first shows.
    if (mark.reveal <= 0) MovingFloorCarrier::Attach(&mark.mark->Owner());
    mark.reveal = Clamp01(mark.reveal + Time::Delta() / std::max(revealSeconds, 0.01f));
    mark.mark->SetReveal01(mark.reveal);
  }
}

}  // namespace Doduva
