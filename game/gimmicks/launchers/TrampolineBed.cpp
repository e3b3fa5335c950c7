/*
 * Keeps people hopping on a round bed, throws up others who come down on it, and dents its fabric
 * below both. Hoppers follow a curve over time and are placed in the late frame; the others are
 * found and launched in the physics step. Both put entries into dents_, which ShowDents turns into
 * vertex heights once a frame. Fire and ice take hold only while state_ is Intact, and either ends
 * the bouncing at once, whereas the hoppers go on until the hole opens or the ice has calmed them.
 */
#include "game/gimmicks/launchers/TrampolineBed.h"

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/shape/PersonShape.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(TrampolineBed);

void TrampolineBed::OnEnable() { Bola::ElementFieldHub::Register(this); }
void TrampolineBed::OnDisable() { Bola::ElementFieldHub::Unregister(this); }

void TrampolineBed::OnStart() {
  started_ = Time::Now();
  const float cycle = CycleSeconds(hopHeight, dwellSeconds);
  for (std::size_t i = 0; i < bouncers.size(); ++i) {
    Person* person = bouncers[i].get();
    if (!person) continue;
    GimmickRagdoll::ApplyPose(person, bouncePoseIndex);
    // Phases are spread evenly over one cycle, so they don't hop in step: three bouncers in a
    // cycle of about 1 s start at 0, 0.33 and 0.67 s. An empty entry keeps its gap.
    hoppers_.push_back({Passenger(person, {Owner().Position(), Owner().Rotation()}),
                        cycle * static_cast<float>(i) / static_cast<float>(bouncers.size())});
  }
  if (!bedVisual || !bedVisual->mesh) return;
  // The bed gets a mesh of its own, since denting a shared one would show wherever else it is
  // used. flat_ keeps the undented heights to start from.
  bedVisual->mesh = fabric_ = std::make_shared<Mesh>(*bedVisual->mesh);
  flat_ = fabric_->positions;
}

// ---- Who hops ------------------------------------------------------------------------------------

float TrampolineBed::CycleSeconds(float hopHeight, float dwellSeconds) {
  constexpr float gravity = 9.81f;
  // Rising to a height and falling from it take the same time: 0.75 m need about 0.39 s each way,
  // which with 0.22 s of dwelling makes a cycle of about 1 s.
  return std::max(dwellSeconds, 0.0f) + 2 * std::sqrt(2 * std::max(hopHeight, 0.0f) / gravity);
}

float TrampolineBed::HopOffset(float time, float hopHeight, float dwellSeconds, float sagDepth) {
  const float cycle = CycleSeconds(hopHeight, dwellSeconds);
  if (cycle <= 1e-4f) return 0;
  const float t = Repeat(time, cycle);
  // With no dwelling this is never true, so nothing is divided by zero.
  if (t < dwellSeconds) return -std::sin(Pi * t / dwellSeconds) * sagDepth;
  const float share = (t - dwellSeconds) / std::max(cycle - dwellSeconds, 1e-4f);
  // A parabola like that of a free throw, with its top of hopHeight at half the share. It is 0 at
  // both ends and so joins the dip without a jump.
  return hopHeight * 4 * share * (1 - share);
}

void TrampolineBed::OnLateFrame() {
  constexpr float calmPerSecond = 2.5f;
  // From full hops to none takes 0.4 s. Only the height shrinks, not the pace, so they end up
  // standing level with the bed.
  if (state_ == BedState::Frozen) liveliness_ = std::max(liveliness_ - calmPerSecond * Time::Delta(), 0.0f);
  // Hop comes first: it needs the last offset of somebody who has just left before he is erased,
  // and it adds the dents that ShowDents draws.
  for (Hopper& hopper : hoppers_) Hop(hopper);
  std::erase_if(hoppers_, [](const Hopper& hopper) { return hopper.passenger.HasLeft(); });
  ShowDents();
}

void TrampolineBed::Hop(Hopper& hopper) {
  if (!hopper.passenger.Rides()) {
    // Who doesn't ride but hasn't left keeps his place in hoppers_ and is not moved meanwhile.
    if (hopper.passenger.HasLeft()) ComeDown(hopper);
    return;
  }
  hopper.offset = HopOffset(Time::Now() - started_ + hopper.phase, hopHeight, dwellSeconds, sagDepth) * liveliness_;
  if (hopper.offset < 0) dents_.push_back({hopper.passenger.Spot(), -hopper.offset});
  hopper.passenger.StandOn({Owner().Position() + Up * hopper.offset, Owner().Rotation()});
}

// Whom a rope hits in the air has nothing to stand on; from below the fabric his feet would never come up again.
void TrampolineBed::ComeDown(const Hopper& hopper) {
  SceneObject& person = hopper.passenger.Who()->Owner();
  if (hopper.offset < 0) person.SetPosition(person.Position() - Up * hopper.offset);
  GimmickRagdoll::Drop(hopper.passenger.Who());
}

// ---- Whom it bounces -----------------------------------------------------------------------------

std::vector<TrampolineBed::Person*> TrampolineBed::PeopleOver() const {
  constexpr float below = 0.1f, above = 0.5f;  // m, of the hips
  const Vec3 middle = Owner().Position();
  auto people =
      GimmickRagdoll::WithinBox(middle + Up * ((above - below) * 0.5f), {bedRadius, (above + below) * 0.5f, bedRadius});
  // The box has corners outside the round bed, and the hips decide, not whatever part of him
  // reaches into it.
  std::erase_if(people, [&](const Person* person) {
    const Vec3 hips = GimmickRagdoll::BodyPoint(person) - middle;
    return Length(Flat(hips)) > bedRadius || hips.y < -below || hips.y > above;
  });
  return people;
}

Vec3 TrampolineBed::OutwardDirection(Vec3 point, Vec3 center, float towardCamera) {
  // The camera's side stands in when the body is right over the middle. It does so below as well
  // when both directions cancel out, as for a body straight behind the middle with a share of 0.5.
  const Vec3 toCamera = -Forward, out = DirectionOr(Flat(point - center), toCamera);
  return DirectionOr(Lerp(out, toCamera, towardCamera), toCamera);
}

Vec3 TrampolineBed::BounceVelocity(Vec3 hips, float fallSpeed, bool isBound) const {
  const float up = fallSpeed * restitution;
  if (isBound)
    return Up * std::max(up, boundBounceUp) +
           OutwardDirection(hips, Owner().Position(), outTowardCamera) * boundBounceOut;
  // With a restitution of 0.75 a fall at 6 m/s gives 4.5 up, while one at 3 gives 2.25, too
  // little, and he stays lying. The bound skip this test and always get at least boundBounceUp.
  return up < minBounceUp ? Zero : Up * up;
}

void TrampolineBed::OnPhysicsStep() {
  constexpr float rising = 0.5f;  // m/s
  if (state_ != BedState::Intact) return;
  for (Person* person : PeopleOver()) {
    if (person->IsBeingWound() || !person->controller || person->controller->IsAnimDrivenPreBind()) continue;
    const float fallSpeed = -person->shape.AverageVelocity().y;
    float& nextTime = nextBounceTime_[person];
    // Somebody new has 0 here and may bounce at once. Who is already rising is passed over, or he
    // would be launched again on his way up.
    if (fallSpeed < -rising || Time::Now() < nextTime) continue;
    const Vec3 hips = GimmickRagdoll::BodyPoint(person);
    const Vec3 velocity = BounceVelocity(hips, fallSpeed, person->IsBound());
    if (velocity == Zero) continue;
    // Set before the launch, so a refused one isn't tried again in every step.
    nextTime = Time::Now() + bounceCooldown;
    const float tumble = person->IsBound() ? tumbleDegPerSecond : 0;
    if (!GimmickRagdoll::Launch(person, velocity, tumble, {.bound = false})) continue;
    ++bounceCount_;
    dents_.push_back({Flat(Owner().PointToLocal(hips)), impactDentDepth, Time::Now()});
    SeManager::Instance().PlayVaried(bounceSe, 1, 0.9f, 1.1f);
  }
}

// ---- The fabric ----------------------------------------------------------------------------------

float TrampolineBed::RimFalloff(Vec3 at, float radius) {
  return std::max(1 - LengthSquared(Flat(at)) / (radius * radius), 0.0f);
}

float TrampolineBed::DentDepth(Vec3 at, Vec3 center, float depth, float radius, float spread01) {
  constexpr float least = 0.25f;  // near the rim it is deeper, so that the place itself still sinks
  if (depth <= 0 || radius <= 1e-4f) return 0;
  const float spread = std::max(radius * spread01, 0.05f);
  // Dividing by the falloff at the centre makes the dent exactly as deep there as asked, up to
  // about 0.87 of the radius. Farther out the lower limit takes over and it gets shallower, while
  // the rim itself stays at 0.
  return std::exp(-LengthSquared(Flat(at - center)) / (spread * spread)) * RimFalloff(at, radius) * depth /
         std::max(RimFalloff(center, radius), least);
}

void TrampolineBed::ShowDents() {
  std::erase_if(dents_, [this](const Dent& dent) {
    return state_ == BedState::Holed || state_ == BedState::Frozen ||
           (dent.since >= 0 && Time::Now() - dent.since >= impactDentSeconds);
  });
  // isFlat_ allows one more pass after the last dent has gone, which puts the fabric back; after
  // that an undented bed costs nothing.
  if (fabric_ && (!dents_.empty() || !isFlat_)) {
    fabric_->positions = flat_;
    for (const Dent& dent : dents_) {
      // Squared below, so a dent springs back fast at first: after 0.15 of 0.3 s a depth of 0.4 m
      // is down to 0.1.
      const float left = dent.since < 0 ? 1 : 1 - (Time::Now() - dent.since) / std::max(impactDentSeconds, 0.01f);
      for (std::size_t i = 0; i < flat_.size(); ++i) {
        const float sunk = DentDepth(flat_[i], dent.at, dent.depth * left * left, bedRadius, dentSpread01);
        // The lowest height wins, so overlapping dents don't add up.
        fabric_->positions[i].y = std::min(fabric_->positions[i].y, flat_[i].y - sunk);
      }
    }
    fabric_->RecomputeNormals();
    fabric_->RecomputeBounds();
    fabric_->Changed();
    isFlat_ = dents_.empty();
  }
  std::erase_if(dents_, [](const Dent& dent) { return dent.since < 0; });
}

// ---- Fire and ice --------------------------------------------------------------------------------

void TrampolineBed::React(Vec3 point, const Element& element) {
  constexpr float below = 0.3f;  // m
  const float height = point.y - Owner().Position().y;
  if (FlatDistance(point, Owner().Position()) > bedRadius + elementMargin || height < -below || height > elementHeight)
    return;
  if (element->kind == Bola::BolaElementKind::Ice) Freeze();
  if (element->kind == Bola::BolaElementKind::Fire) Burn();
}

bool TrampolineBed::Burn() {
  if (state_ != BedState::Intact) return false;
  state_ = BedState::Burning;
  LevelFx::Spawn(fireFx.get(), Owner().Position() + Up * 0.02f, 1, fireFxSeconds);
  // Until then the bed is Burning, which Freeze refuses, so the hole can't open in a frozen bed.
  After(burnSeconds, [this] { OpenHole(); });
  return true;
}

void TrampolineBed::OpenHole() {
  state_ = BedState::Holed;
  // The collider goes before anybody is dropped, so that they fall through instead of landing on
  // it.
  if (bedCollider) bedCollider->SetEnabled(false);
  if (bedVisual) bedVisual->Owner().SetActive(false);
  if (burntRim) burntRim->SetActive(true);
  // The list is emptied first, so no later frame lifts them back onto a bed that is gone.
  for (Hopper& hopper : std::exchange(hoppers_, {})) GimmickRagdoll::Drop(hopper.passenger.Who());
  for (Person* person : PeopleOver()) GimmickRagdoll::Drop(person);
}

bool TrampolineBed::Freeze() {
  if (state_ != BedState::Intact) return false;
  state_ = BedState::Frozen;
  if (bedVisual && frozenMaterial) bedVisual->SetMaterials({frozenMaterial});
  // They lose the hopping pose but stay in hoppers_, where OnLateFrame lets their hops die away.
  for (const Hopper& hopper : hoppers_) GimmickRagdoll::ClearPose(hopper.passenger.Who());
  LevelFx::Spawn(frostFx.get(), Owner().Position() + Up * 0.05f, 1, frostFxSeconds);
  return true;
}

}  // namespace Doduva
