/*
 * Makes the horses of a ranch shy at flying bolas. ApplyOnStart decides by the feature arm whether
 * a horse gets a RanchBolaSpook, which then looks at all flying bolas in each physics step.
 * HowNear judges each of them, by plain distance in arm A and otherwise by a forecast of the
 * flight, and the first that is near enough spooks the horse. A pause after each scare keeps one
 * throw from setting it off again at every step.
 */
#include "game/animals/ranch/RanchBolaSpook.h"

#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/animals/ranch/RanchStampedeFeature.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/rope/BolaSimulation.h"
#include "game/things/BolaBindableBlockers.h"
#include "game/things/creatures/BindableCurveRegion.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

using Bola::BolaBindableBlockers;
using Bola::BolaView;

void RanchBolaSpookFeature::ApplyOnStart(HorseRunner& horse) {
  // Horses outside a ranch count as having no arm, so they keep their wrap regions and get no
  // component.
  const FeatureArm arm = RanchStampedeFeature::IsRanch(horse) ? ResolveArm(&horse) : FeatureArm::None;
  if (arm == FeatureArm::None) return;
  for (auto* region : horse.Owner().AllInChildren<Bola::BindableCurveRegion>(Search::IncludeInactive))
    region->ExcludeFromWrap();
  horse.Owner().Add<RanchBolaSpook>().Init(horse, arm);
}

RanchBolaSpookFeature::Approach RanchBolaSpookFeature::ClosestApproach(Vec3 position, Vec3 relativeVelocity,
                                                                       Vec3 target) {
  const Vec3 away = Flat(position - target), velocity = Flat(relativeVelocity);
  const float speedSquared = LengthSquared(velocity);
  // The flat distance is least at t = −away·velocity / velocity². For a bola 6 m short and 1 m
  // aside at 12 m/s that is 72 / 144 = 0.5 s, with 1 m left between them. When they move apart or
  // hardly move at all, t is 0 and the present distance counts.
  const float seconds = speedSquared > 1e-8f ? std::max(-Dot(away, velocity) / speedSquared, 0.0f) : 0;
  return {Length(away + velocity * seconds), seconds};
}

void RanchBolaSpook::Init(HorseRunner& horse, FeatureArm arm) {
  horse_ = &horse;
  arm_ = arm;
  // The count is shared, so OnDestroy has to take back exactly what was added here; the condition
  // must give the same answer both times.
  if (BlocksBolaEvenIfBindable()) ++*BolaBindableBlockers::Count;
}

void RanchBolaSpook::OnDestroy() {
  if (BlocksBolaEvenIfBindable()) --*BolaBindableBlockers::Count;
}

void RanchBolaSpook::OnPhysicsStep() {
  constexpr float retriggerSeconds = 1;
  if (!horse_ || !horse_->IsActiveAndEnabled() || !horse_->CanBeSpooked() || Time::Now() < nextAllowed_) return;
  std::vector<BolaView*> bolas;
  FindAll(bolas);
  for (const BolaView* bola : bolas) {
    const std::string near = bola->IsFlying() ? HowNear(*bola) : "";
    // An empty text means that the bola is no threat; any other is the reason that goes into the
    // log.
    if (near.empty()) continue;
    Log::Info(fmt::format("[RanchBolaSpook] {} が怯えた arm={} {} 飛行 {:.1f}m t={:.2f}", Owner().Name(), ToText(arm_),
                          near, bola->Sim()->TraveledDistance(), Time::Now()),
              this);
    ++triggerCount_;
    nextAllowed_ = Time::Now() + retriggerSeconds;
    // Leaves at the first bola that is near enough, so one step gives one scare even with several
    // in the air.
    return horse_->OnFireSpook(bola->Sim()->Rope().cur.back());
  }
}

void RanchBolaSpook::OnBolaObstacleHit(Vec3 point, Vec3) {
  ++blockedCount_;
  Log::Info(
      fmt::format("[RanchBolaSpook] {} がボーラを弾いた point={} t={:.2f}", Owner().Name(), ToText(point), Time::Now()),
      this);
}

std::string RanchBolaSpook::HowNear(const BolaView& bola) const {
  using Feature = RanchBolaSpookFeature;
  const auto& rope = bola.Sim()->Rope().cur;
  const Vec3 here = Owner().Position();
  if (arm_ == FeatureArm::A) {
    const auto isNear = [&](Vec3 point) { return FlatDistance(point, here) <= Feature::NearRadiusA; };
    return std::ranges::any_of(rope, isNear) ? fmt::format("縄が水平 {}m 以内", Feature::NearRadiusA) : "";
  }
  // The horse's own velocity is taken off, so the forecast can treat it as standing still while it
  // runs.
  const Vec3 velocity = bola.Sim()->FlightVelocity() - Owner().Get<Rigidbody>()->Velocity();
  const auto approach = Feature::ClosestApproach((rope.front() + rope.back()) * 0.5f, velocity, here);
  if (!Feature::ShouldSpookPredicted(approach) || WillStopBefore(bola)) return "";
  return fmt::format("最接近 {:.2f}m・{:.2f}s 後", approach.distance, approach.seconds);
}

// At somebody who stands between them: a horse knows what isn't meant for it.
bool RanchBolaSpook::WillStopBefore(const BolaView& bola) const {
  constexpr float tallest = 1.9f;  // m
  const auto& rope = bola.Sim()->Rope().cur;
  const Vec3 middle = (rope.front() + rope.back()) * 0.5f, way = Normalize(bola.Sim()->FlightVelocity());
  const float halfLength = Distance(rope.front(), rope.back()) * 0.5f;
  // Measured along the flight, like ahead below, so the two can be compared to tell who is reached
  // first.
  const float toHorse = Dot(Owner().Position() - middle, way);
  return std::ranges::any_of(InLevel::People(*this, Search::Active), [&](const Ref<Bola::RagdollBindable>& person) {
    const Vec3 there = person->Owner().Position();
    const float ahead = Dot(there - middle, way);
    // How the rope's middle passes him, seen from his position. With the ends 2 m apart he stops
    // it if it goes by less than 1 m to his side and between 0 and 1.9 m above that position.
    // Bound people don't count, nor does anybody behind the rope or beyond the horse.
    const Vec3 passing = middle + way * ahead - there;
    return !person->IsBound() && ahead > 0 && ahead < toHorse && Length(Flat(passing)) < halfLength && passing.y > 0 &&
           passing.y < tallest;
  });
}

}  // namespace Doduva
