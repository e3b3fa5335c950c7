/*
 * Opens round holes in a rink where fire strikes. Melt records a hole and starts the tiles under
 * it melting; OnFrame then drops expired holes, lets uncovered tiles grow back, moves the tiles
 * and, at intervals, scans for people and fires above a hole. People over one are let through the
 * rink's collider and noted in passed_, which in turn keeps the ice from closing over them. A
 * tile's state and start time say how far it has melted.
 */
#include "game/gimmicks/rink/IceMeltHole.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/ignition/IgniteOnElement.h"
#include "game/elements/ground/FireGroundField.h"
#include "game/gimmicks/rink/RinkFloor.h"
#include "game/gimmicks/water/WaterBody.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

COMPONENT(IceMeltHole);

using Bola::BolaElementKind;

// ---- Rules -----------------------------------------------------------------------------------------

bool IceMeltHole::ShouldMelt(const Bola::BolaElementDefinition* element, const Bounds& strikeBox, Vec3 point) {
  return element && element->kind == BolaElementKind::Fire && strikeBox.Contains(point);
}

bool IceMeltHole::IsOverAnyHole(Vec3 foot, std::span<const Hole> holes, float radius) {
  return std::any_of(holes.begin(), holes.end(), [&](const Hole& hole) {
    return Bola::IgniteOnElement::WithinCircleXZ(foot, hole.center, radius);
  });
}

// At k = 0.25 the tile is a quarter of sink lower and 75% as wide, its thickness unchanged. k is
// clamped, so it never turns inside out.
IceMeltHole::Placement IceMeltHole::MeltPose(Vec3 basePos, Vec3 baseScale, float sink, float k) {
  const float gone = Clamp01(k);
  return {basePos - Up * (gone * sink), baseScale * Vec3(1 - gone, 1, 1 - gone)};
}

// Worked out from the stored rest position, so it holds while the tile sinks or is hidden.
Vec3 IceMeltHole::Tile::RestCenter() const {
  const SceneObject* parent = object->Parent();
  return parent ? parent->PointToWorld(basePos) : basePos;
}

Bounds IceMeltHole::WorldBounds() const { return rink_ ? rink_->WorldBounds() : Bounds(); }
Bounds IceMeltHole::StrikeBounds() const { return WaterBody::ExpandUpward(WorldBounds(), strikeVerticalMargin); }

// ---- Melting and freezing --------------------------------------------------------------------------

void IceMeltHole::OnCreate() {
  rink_ = Owner().Get<RinkFloor>();
  // Without tiles a strike still opens holes that people fall through; there is just no ice to be
  // seen melting.
  if (!tileRoot) return;
  for (SceneObject* tile : tileRoot->Children())
    tiles_.push_back({.object = tile, .basePos = tile->LocalPosition(), .baseScale = tile->LocalScale()});
}

void IceMeltHole::OnEnable() { Bola::ElementFieldHub::Register(this); }
void IceMeltHole::OnDisable() { Bola::ElementFieldHub::Unregister(this); }

int IceMeltHole::Melt(Vec3 point, const Bola::BolaElementDefinition* element) {
  // Within the cooldown a further strike opens no hole at all and gives 0.
  if (!rink_ || !ShouldMelt(element, StrikeBounds(), point) || Time::Now() < nextMeltTime_) return 0;
  nextMeltTime_ = Time::Now() + std::max(reMeltCooldown, 0.0f);
  // Takes its height from the ice, not from the strike, which may have been above it.
  const Hole hole{{point.x, rink_->TopY(), point.z}, Time::Now()};
  holes_.push_back(hole);
  int count = 0;
  for (Tile& tile : tiles_) {
    // Tests the new hole alone. Tiles already melting stay as they are, as GrowBack looks at all
    // holes and so keeps them open for this one, too; a refreezing tile turns back.
    if (!tile.object || tile.state == TileState::Melting || !IsOverAnyHole(tile.RestCenter(), {&hole, 1}, holeRadius))
      continue;
    Begin(tile, TileState::Melting);
    ++count;
  }
  meltedTileCount_ += count;
  LevelFx::SpawnOnGround(steamFxPrefab.get(), hole.center, steamFxScale, std::max(steamFxLifetime, 0.1f));
  return count;
}

float IceMeltHole::Melted(const Tile& tile) const {
  const float passed = Clamp01((Time::Now() - tile.stateStart) / MeltSeconds());
  switch (tile.state) {
    case TileState::Melting:
      return passed;
    case TileState::Refreezing:
      return 1 - passed;
    default:
      return 0;
  }
}

// From as deep as it is now.
void IceMeltHole::Begin(Tile& tile, TileState state) {
  // Read before the state changes, since Melted depends on it. A tile refrozen by 60% is still 0.4
  // melted, so its new melting is dated back by 0.4 of MeltSeconds and it doesn't jump.
  const float melted = Melted(tile), passed = state == TileState::Melting ? melted : 1 - melted;
  tile.state = state;
  tile.stateStart = Time::Now() - passed * MeltSeconds();
  // AnimateTiles hides a tile once it has melted; it must show again to grow back.
  tile.object->SetActive(true);
}

void IceMeltHole::OnFrame() {
  const auto isSolid = [](const Tile& tile) { return tile.state == TileState::Solid; };
  // Both are asked, because tiles are still refreezing after the last hole has gone.
  if (holes_.empty() && std::ranges::all_of(tiles_, isSolid)) return;
  // Expired holes go first so that GrowBack sees the open ones alone, and tiles that turn back are
  // already moved in this frame.
  ExpireHoles();
  GrowBack();
  AnimateTiles();
  if (holes_.empty() || Time::Now() < nextScanTime_) return;
  // At least 0.02 s apart, as a scan goes through everybody in the level.
  nextScanTime_ = Time::Now() + std::max(scanInterval, 0.02f);
  Scan();
}

void IceMeltHole::ExpireHoles() {
  refrozenCount_ += static_cast<int>(std::erase_if(
      holes_, [&](const Hole& hole) { return IsHoleExpired(Time::Now(), hole.openedAt, refreezeSeconds); }));
}

// Asked every frame, so a tile held open by a swimmer closes as soon as he is out of the way.
void IceMeltHole::GrowBack() {
  for (Tile& tile : tiles_)
    if (tile.object && tile.state == TileState::Melting && !IsOverAnyHole(tile.RestCenter(), holes_, holeRadius) &&
        !TouchesSwimmer(tile))
      Begin(tile, TileState::Refreezing);
}

// No ice closes over anybody's head, but nobody else falls in there.
bool IceMeltHole::TouchesSwimmer(const Tile& tile) const {
  constexpr float reach = 0.5f;  // m
  return std::ranges::any_of(passed_, [&](const Ref<Person>& person) {
    if (!person) return false;
    const auto line = person->GetHitLine();
    // Three points along the body, so one who floats at a slant is noticed at either end.
    const Vec3 ends[]{line.base, line.Middle(), line.base + line.axis * line.height};
    return std::ranges::any_of(
        ends, [&](Vec3 end) { return Bola::IgniteOnElement::WithinCircleXZ(tile.RestCenter(), end, reach); });
  });
}

void IceMeltHole::AnimateTiles() {
  for (Tile& tile : tiles_) {
    if (!tile.object || tile.state == TileState::Solid) continue;
    const float melted = Melted(tile);
    const Placement placement = MeltPose(tile.basePos, tile.baseScale, sinkDepth, melted);
    tile.object->SetLocalPosition(placement.position);
    tile.object->SetLocalScale(placement.scale);
    // Hidden, it stays in the Melting state: there is none for melted, and GrowBack looks for this
    // one.
    if (tile.state == TileState::Melting && melted >= 1)
      tile.object->SetActive(false);
    else if (tile.state == TileState::Refreezing && melted <= 0)
      tile.state = TileState::Solid;
  }
}

// ---- Who falls in ----------------------------------------------------------------------------------

void IceMeltHole::Scan() {
  constexpr float splashMargin = 1;  // m: they slide under the edge
  const float topY = WorldBounds().Max().y;
  QuenchFires();
  for (const auto& person : InLevel::People(*this, Search::Active)) {
    const Vec3 foot = person->GetHitLine().base;
    // The insert comes last, so a person is noted when truly under water in a hole, and splashes
    // once.
    if (water && foot.y < water->SurfaceY() && IsOverAnyHole(foot, holes_, holeRadius + splashMargin) &&
        splashed_.insert(person).second)
      water->SpawnSplash(foot);
    // Who lies there falls in by the middle.
    for (const Vec3 point : {foot, GimmickRagdoll::BodyPoint(person.get())})
      if (ShouldLetThrough(passed_.contains(person), point.y, topY, footTolerance) &&
          IsOverAnyHole(point, holes_, holeRadius))
        droppedCount_ += LetThrough(*person);
  }
}

// What burns on the ice goes out where there is none any more.
void IceMeltHole::QuenchFires() {
  // Judged by the middle of the fire, however far it reaches.
  for (const auto& fire : InLevel::All<Bola::FireGroundField>(*this, Search::Active))
    if (IsOverAnyHole(fire->Owner().Position(), holes_, holeRadius)) fire->Fold();
}

bool IceMeltHole::LetThrough(Person& person) {
  // Noted before anything else: Scan tries foot and body in turn, and the second try must know
  // that he is through already.
  passed_.insert(&person);
  // Ignores this person's colliders alone, so the ice still carries everybody else. The pair is
  // with the whole rink, not just with the hole.
  if (rinkCollider)
    for (Collider* part : person.Owner().AllInChildren<Collider>())
      if (part->IsActiveAndEnabled()) Physics::IgnorePair(*part, *rinkCollider);
  return GimmickRagdoll::Drop(&person);
}

}  // namespace Doduva
