/*
 * Holds the people in a hut until it opens, and decides what opens it. OnStart takes hold of those
 * whose feet are within the box, and OnFrame lets them go as soon as IsOpen holds. Elements come
 * from the hub into React, which sifts them by reach, kind and cooldown; bolas that strike go
 * straight to Knock, which counts them. LaunchParts and ReleaseDoor each set a flag that keeps
 * them to one run and opens the hut, while fire opens it once burnable has burnt out.
 */
#include "game/things/PigHut.h"

#include "engine/core/Layers.h"
#include "engine/core/Time.h"
#include "engine/core/Tween.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/ground/GrassBurnable.h"
#include "game/gimmicks/metal/ConductiveSurface.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::Bola {

COMPONENT(PigHut);

// Wind on wood or brick gives false here, yet React still counts it as a knock.
bool PigHut::Responds(PigHutKind hut, BolaElementKind element) {
  switch (element) {
    case BolaElementKind::Wind:
      return hut == PigHutKind::Straw;
    case BolaElementKind::Magnet:
      return hut == PigHutKind::Brick;
    case BolaElementKind::Fire:
      return hut != PigHutKind::Brick;
    default:
      return false;
  }
}

Vec3 PigHut::PartLaunchVelocity(Vec3 part, Vec3 hutCenter, float upSpeed, float outSpeed, int index) {
  const Vec3 out = Flat(part - hutCenter);
  // A part on the hut's axis has no way out of its own, so its index picks a side: even to -X, odd
  // to +X. That vector is about 0.71 long, so at an outSpeed of 1.2 such a part leaves at about
  // 0.85 m/s.
  const Vec3 way = LengthSquared(out) > 1e-4f ? Normalize(out) : Vec3(index % 2 == 0 ? -0.5f : 0.5f, 0, -0.5f);
  return Up * std::max(upSpeed, 0.0f) + way * std::max(outSpeed, 0.0f);
}

void PigHut::OnEnable() { ElementFieldHub::Register(this); }
void PigHut::OnDisable() { ElementFieldHub::Unregister(this); }

// ---- Who is inside -------------------------------------------------------------------------------

void PigHut::OnStart() {
  const Bounds box = BoxBounds();
  for (const auto& person : InLevel::People(*this)) {
    const Vec3 feet = person->Owner().Position();
    // The height is replaced by the box's own, so only the place on the floor decides.
    if (!box.Contains({feet.x, box.center.y, feet.z})) continue;
    person->Hold(*this, BodyHold::Hidden());
    // Both holds are taken in this hut's name, and OnFrame has to give both back with the same
    // one, or the person would stay stuck.
    if (auto* walker = person->Owner().Get<ActiveRagdoll::RagdollWalker>()) walker->Hold(*this);
    sheltered_.push_back(person);
  }
}

bool PigHut::IsOpen() const { return partsLaunched_ || doorReleased_ || (burnable && burnable->IsBurntOut()); }

void PigHut::OnFrame() {
  if (sheltered_.empty() || !IsOpen()) return;
  // The list is emptied as it is read, so the release happens once; later frames stop at the empty
  // check.
  for (const auto& person : std::exchange(sheltered_, {})) {
    if (!person) continue;
    person->LetGo(*this);
    if (auto* walker = person->Owner().Get<ActiveRagdoll::RagdollWalker>()) walker->LetGo(*this);
  }
}

// ---- What happens to it --------------------------------------------------------------------------

Bounds PigHut::BoxBounds() const { return {Owner().PointToWorld(boxCenter), boxSize * 0.5f}; }

// A magnet pulls from wherever it is.
bool PigHut::Reaches(Vec3 point, BolaElementKind element) const {
  if (element == BolaElementKind::Magnet) return true;
  const bool isWind = element == BolaElementKind::Wind;
  // By the defaults wind reaches 2.5 m beside the hut and 0.8 + 1.5 = 2.3 m above it, fire 0.5 m
  // and 0.8 m.
  const float beside = isWind ? windReach : strikeMargin, above = strikeUp + (isWind ? 1.5f : 0);
  return ConductiveSurface::Expand(BoxBounds(), beside, above, 0).Contains(point);
}

void PigHut::React(Vec3 point, const Element& element) {
  if (!element || !Reaches(point, element->kind)) return;
  // Has to come before the next check, which would turn wind away from these huts. Straw is left
  // out, as wind takes it apart at once.
  if (kind != PigHutKind::Straw && element->kind == BolaElementKind::Wind) Knock();
  if (!Responds(kind, element->kind) || Time::Now() < nextReactTime_) return;
  lastReactedKind_ = element->kind;
  // Set after the checks, so an element that the hut ignores doesn't start the cooldown.
  nextReactTime_ = Time::Now() + std::max(reactCooldown, 0.0f);
  if (element->kind == BolaElementKind::Wind)
    LaunchParts();
  else if (element->kind == BolaElementKind::Magnet)
    ReleaseDoor(point);
  else if (burnable)
    burnable->RequestIgnite(element);
}

// What is off the hut no longer stops a bola.
void PigHut::Free(Rigidbody& part) {
  // The index is negative if there is no such layer; the part then keeps its own and still falls.
  if (const int debris = Layers::Named("Debris"); debris >= 0) part.Owner().SetLayerInChildren(debris);
  part.SetKinematic(false);
  part.SetUseGravity(true);
}

void PigHut::Knock() {
  constexpr float oneThrow = 1.2f;  // s in which both weights strike, and the wind comes after them
  if (knocks <= 0 || IsOpen() || Time::Now() < nextKnockTime_) return;
  nextKnockTime_ = Time::Now() + oneThrow;
  // With knocks = 3 the first two send off parts 0 and 1, and the third opens the hut: by the
  // door, pushed toward a point in front of it, or without one by launching what is left.
  if (++knocked_ < knocks)
    LaunchPart(knocked_ - 1);
  else if (door)
    ReleaseDoor(door->Position() + Owner().Forward());
  else
    LaunchParts();
}

void PigHut::LaunchPart(int index) {
  Rigidbody* part = index < static_cast<int>(parts.size()) ? parts[index].get() : nullptr;
  // Kinematic means still on the hut. So LaunchParts passes over what earlier knocks have taken,
  // and an index past the end or a destroyed part ends here too.
  if (!part || !part->IsKinematic()) return;
  Free(*part);
  part->SetVelocity(PartLaunchVelocity(part->Position(), BoxBounds().center, partUpSpeed, partOutSpeed, index));
  const float spin = std::max(partSpin, 0.0f);
  // The index varies the tumbling without chance: at a spin of 6, part 0 gets (6, 3, -6) and part
  // 1 (-6, 3, 0).
  const Vec3 turn(index % 2 == 0 ? spin : -spin, spin * 0.5f, spin * static_cast<float>(index % 3 - 1));
  // Part 0 then turns at 9 rad/s in all, more than partSpin says, and a lower limit on the body
  // would cut that.
  part->SetMaxAngularSpeed(std::max(part->MaxAngularSpeed(), Length(turn)));
  part->SetAngularVelocity(turn);
  if (partSeconds <= 0) return;
  constexpr float shrinking = 0.5f, smallest = 0.02f;  // s; a scale of 0 has no inverse
  Tween::LocalScale(part->Owner(), Vec3(smallest), {.seconds = shrinking, .ease = Ease::InQuad, .delay = partSeconds});
  // Waits for the delay and the shrinking together, or the part would vanish at full size.
  Destroy(&part->Owner(), partSeconds + shrinking);
}

void PigHut::LaunchParts() {
  if (std::exchange(partsLaunched_, true)) return;
  for (int i = 0; i < static_cast<int>(parts.size()); ++i) LaunchPart(i);
}

void PigHut::ReleaseDoor(Vec3 toward) {
  if (std::exchange(doorReleased_, true)) return;
  if (doorHinge) {
    doorHinge->SetEnabled(false);  // destroyed alone it would hold for one more step
    Destroy(doorHinge.get());
  }
  if (!door) return;
  Free(*door);
  const Vec3 way = Flat(toward - door->Position());
  // A magnet straight above or below the door gives no way across the floor, so it goes toward the
  // world's -Z.
  const Vec3 pull = LengthSquared(way) > 1e-4f ? Normalize(way) : Vec3(0, 0, -1);
  door->SetVelocity(pull * std::max(doorKick, 0.0f) + Vec3(0, 0.6f, 0));
  // Or it would go on standing there on its edge.
  constexpr float topple = 2.5f;  // rad/s
  const Vec3 out = Flat(door->WorldCenterOfMass() - BoxBounds().center);
  // Turning about Up × out moves what is above the centre of mass outward, so the door falls away
  // from the hut and not into it.
  if (LengthSquared(out) > 1e-4f) door->SetAngularVelocity(Cross(Up, Normalize(out)) * topple);
}

}  // namespace Doduva::Bola
