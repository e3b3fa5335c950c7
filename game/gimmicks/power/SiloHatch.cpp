/*
 * Opens the hatch once and throws off whoever is on it. Open first clears the people away, then
 * starts one of two routines: OpenSlowly eases the doors to openDeg, while FlingOpen lets
 * HeavyDoorMath swing them over until they land and settle. Both set the angle through Turn, which
 * counts from the closed rotations that OnCreate keeps.
 */
#include "game/gimmicks/power/SiloHatch.h"

#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/gimmicks/power/HeavyDoorMath.h"
#include "game/levels/LevelFx.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(SiloHatch);

namespace {
// The leaf's far edge is taken to lie along its own x, so Reach is the distance from its origin to
// that edge.
struct Door {
  const SceneObject* object;
  Bounds box;  // in its own space
  float Reach() const { return box.Max().x; }
};

// Pivots without a mesh below them are left out, so the places here need not match those in
// doorPivots.
std::vector<Door> DoorsOf(const std::vector<Ref<SceneObject>>& pivots) {
  std::vector<Door> doors;
  for (const auto& pivot : pivots)
    if (const auto* leaf = pivot ? pivot->InChildren<MeshRenderer>(Search::IncludeInactive) : nullptr;
        leaf && leaf->mesh)
      doors.push_back({&leaf->Owner(), leaf->mesh->bounds});
  return doors;
}
}  // namespace

void SiloHatch::OnCreate() {
  // An empty pivot gets an entry too, because Turn pairs closed_ with doorPivots by index.
  for (const auto& pivot : doorPivots) closed_.push_back(pivot ? pivot->LocalRotation() : Quat());
}

float SiloHatch::OpenSeconds() const { return IsHeavy() ? HeavyDoorMath::RaiseSeconds : std::max(openSeconds, 0.0f); }

void SiloHatch::Open() {
  if (std::exchange(opening_, true)) return;
  ThrowOff();
  Start(IsHeavy() ? FlingOpen() : OpenSlowly());
}

void SiloHatch::ThrowOff() const {
  constexpr Vec3 room(0.47f, 0.4f, 0.47f);                     // m
  constexpr float upSpeed = 7, outSpeed = 1.4f, tumble = 200;  // m/s, degrees/s
  const Vec3 here = Owner().Position();
  for (Bola::RagdollBindable* person : GimmickRagdoll::WithinBox(here + Up * room.y, room, Owner().Rotation())) {
    // Somebody right in the middle has no direction outward and is thrown the hatch's way forward.
    const Vec3 out = DirectionOr(Flat(GimmickRagdoll::BodyPoint(person) - here), Owner().Forward());
    GimmickRagdoll::Launch(person, Up * upSpeed + out * outSpeed, tumble, {.bound = false});
  }
}

void SiloHatch::Turn(float degrees) {
  // Set from the closed rotation, not added to the last one, so the angle doesn't drift with the
  // frames.
  for (std::size_t i = 0; i < closed_.size(); ++i)
    if (doorPivots[i]) doorPivots[i]->SetLocalRotation(closed_[i] * AngleAxis(degrees, Forward));
}

Routine SiloHatch::OpenSlowly() {
  for (float t = 0; t < 1;) {
    // The floor of 0.01 s keeps an openSeconds of 0 from dividing by zero.
    t += Time::Delta() / std::max(openSeconds, 0.01f);
    Turn(SmoothStep01(t) * openDeg);
    co_await NextFrame();
  }
}

Routine SiloHatch::FlingOpen() {
  const float landing = LandingDeg(), lands = HeavyDoorMath::LandSeconds(landing);
  bool landed = false;
  for (float elapsed = 0; elapsed < lands + HeavyDoorMath::SettleSeconds;) {
    elapsed += Time::Delta();
    Turn(HeavyDoorMath::AngleDeg(elapsed, landing));
    // A frame seldom falls exactly on the landing, so the first one at or after it raises the
    // dust, and the flag keeps later ones from doing so.
    if (elapsed >= lands && !std::exchange(landed, true)) RaiseDust();
    co_await NextFrame();
  }
}

float SiloHatch::LandingDeg() const {
  // All doors share one angle, so the door that lands first decides for all, and none goes beyond
  // 270 degrees. Landings at 200 and 215 give 200.
  float first = 270;
  const std::vector<Door> doors = DoorsOf(doorPivots);
  for (const Door& door : doors) {
    const float hinge = Owner().PointToLocal(door.object->Position()).y;
    first = std::min(first, HeavyDoorMath::LandingDeg(hinge, door.Reach(), door.box.Size().y));
  }
  return doors.empty() ? HeavyDoorMath::LandingDeg(0, 0, 0) : first;
}

void SiloHatch::RaiseDust() const {
  // Runs after Turn in the same frame, so the dust rises where the far edge has come down.
  for (const Door& door : DoorsOf(doorPivots))
    LevelFx::SpawnOnGround(dustFxPrefab.get(), door.object->PointToWorld({door.Reach(), 0, 0}), dustFxScale, 3);
}

}  // namespace Doduva
