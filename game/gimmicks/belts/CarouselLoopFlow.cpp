/*
 * Carries loose loads round a loop of two straights and two half circles, and moves seams along it
 * to match. The static functions work out the loop in its own plane, from the spine, which is the
 * line between the centres of the two bends. A physics step sorts the colliders over the deck into
 * loads and what stands beside them, then steers each load's body once towards the flow at its
 * place. A frame only moves the phase on and sets the seams by it.
 */
#include "game/gimmicks/belts/CarouselLoopFlow.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

COMPONENT(CarouselLoopFlow);

// ---- The loop ------------------------------------------------------------------------------------

int CarouselLoopFlow::SeamCountFor(float perimeter, float spacing) {
  constexpr int least = 4;
  // Rounded, so that whole gaps close the loop: the defaults give 17.37 m / 0.45 m = 38.6, thus 39
  // seams.
  return spacing <= 1e-4f ? least : std::max(RoundToInt(perimeter / spacing), least);
}

Vec2 CarouselLoopFlow::TangentAt(Vec2 at, float half) {
  const Vec2 out = FromSpine(at, half);
  // The way outward, turned by a quarter: at +x it points to +z. On the spine itself there is no
  // outward, hence zero.
  return Length(out) < 1e-4f ? Vec2{} : Vec2{-out.y, out.x} / Length(out);
}

Vec2 CarouselLoopFlow::CarryVelocity(Vec2 at, float half, float lane, float speed, float pull) {
  const Vec2 out = FromSpine(at, half);
  const float distance = Length(out);
  if (distance < 1e-4f) return {};
  // The pull to the lane is capped at the belt's speed: 0.5 m off gives 0.5 * 1.5 = 0.75, cut to
  // 0.6 m/s. The speed along the loop comes on top in full.
  return out / distance * Clamp((lane - distance) * pull, -speed, speed) + TangentAt(at, half) * speed;
}

float CarouselLoopFlow::YawRateAt(Vec2 at, float half, float speed) {
  const float distance = DistanceToSpine(at, half);
  // Loads turn only in the bends, by speed over radius: 0.6 / 0.95 = 0.63 rad/s on the lane. Close
  // to the spine that quotient would grow without limit, so it is 0 there.
  return std::abs(at.y) <= half || distance < 0.2f ? 0 : -speed / distance;
}

CarouselLoopFlow::Place CarouselLoopFlow::PointOnLoop(float s, float half, float radius) {
  const float straight = 2 * half, arc = Pi * radius;
  // Wrapping lets callers pass phase plus offset as it is. The order is up the +x straight, round
  // the far bend, down the -x straight and round the near bend. By default s = 6 is 0.3 m into the
  // first bend, which gives 0.316 rad and a yaw of -18 degrees.
  s = Repeat(s, LoopLength(half, radius));
  const auto onArc = [&](float from, float along, float z) {
    const float angle = from + along / std::max(radius, 1e-4f);
    return Place{{std::cos(angle) * radius, std::sin(angle) * radius + z}, -angle * RadToDeg};
  };
  if (s < straight) return {{radius, s - half}, 0};
  s -= straight;
  if (s < arc) return onArc(0, s, half);
  s -= arc;
  if (s < straight) return {{-radius, half - s}, 180};
  return onArc(Pi, s - straight, -half);
}

// ---- Seams ---------------------------------------------------------------------------------------

void CarouselLoopFlow::OnStart() {
  static const auto slippery = [] {
    auto material = std::make_shared<PhysicsMaterial>();
    material->name = "CarouselDeck";
    // Without friction of its own the deck doesn't brake the loads, and Carry alone sets their
    // pace.
    material->friction = material->staticFriction = 0;
    material->frictionCombine = Combine::Minimum;
    return material;
  }();
  for (Collider* collider : Owner().AllInChildren<Collider>())
    if (!collider->Body()) collider->SetMaterial(slippery);

  for (SceneObject* child : Owner().Children())
    if (child->Name().starts_with(seamPrefix)) seams_.emplace_back(child);
  // The first seam is the pattern for the copies and gives the height of them all; without one
  // there is nothing to place.
  if (seams_.empty()) return;
  SceneObject& first = *seams_.front();
  seamY_ = first.LocalPosition().y;
  constexpr int MostSeams = 500;
  while (SeamCount() < std::min(SeamCountFor(Perimeter(), seamSpacing), MostSeams)) {
    SceneObject& seam = Instantiate(first, &Owner());
    seam.SetName(seamPrefix + "_Loop" + std::to_string(SeamCount()));
    seams_.emplace_back(&seam);
  }
  PlaceSeams();
}

void CarouselLoopFlow::OnFrame() {
  phase_ = Repeat(phase_ + speed * Time::Delta(), Perimeter());
  PlaceSeams();
}

void CarouselLoopFlow::PlaceSeams() {
  // The gap comes from the real count, not from seamSpacing, so no odd gap is left where the loop
  // closes.
  const float spacing = Perimeter() / static_cast<float>(std::max(SeamCount(), 1));
  for (std::size_t i = 0; i < seams_.size(); ++i) {
    if (!seams_[i]) continue;
    const Place place = PointOnLoop(phase_ + spacing * static_cast<float>(i), straightHalf, laneRadius);
    seams_[i]->SetLocalPose({place.point.x, seamY_, place.point.y}, AngleAxis(place.yawDeg, Up));
  }
}

// ---- Loads ---------------------------------------------------------------------------------------

void CarouselLoopFlow::OnPhysicsStep() {
  if (speed <= 1e-4f) return;
  std::array<Collider*, 1024> room;  // a person has 13
  std::vector<Collider*> loads, beside;
  // The box reaches from 0.05 m below the surface to 0.45 m above. Its corners stick out beyond
  // the round ends, so IsOnPlates has to check again.
  for (Collider* there : Physics::OverlapBox(room, Owner().PointToWorld({0, surfaceTop + 0.2f, 0}),
                                             {plateRadius, 0.25f, plateRadius + straightHalf}, Owner().Rotation())) {
    auto* person = KnockDown::EnemyOf(there);
    const bool isIce = there->Owner().Get<Bola::IceCrystalPresenter>();
    if (there->Body() && !there->Body()->IsKinematic()) {
      // People who are on their feet and unbound are left out, even when their bodies move freely.
      if (!person || person->IsBound()) loads.push_back(there);
    } else if (person && IsOnPlates(GimmickRagdoll::BodyPoint(person))) {
      if (person->IsBound()) GimmickRagdoll::Drop(person);  // frozen, and luggage from now on
    } else if (person || isIce) {
      beside.push_back(there);
    }
  }
  std::vector<Rigidbody*> carried;
  for (Collider* load : loads) {
    for (Collider* one : beside) Physics::IgnorePair(*one, *load);  // whose arm or ice would hold it up for good
    // Comes after the ignored pairs, since those are needed for every collider but the push only
    // once per body: three colliders would otherwise give three times the grip.
    if (std::ranges::find(carried, load->Body()) != carried.end()) continue;
    carried.push_back(load->Body());
    Carry(*load->Body(), Time::Delta());
  }
}

bool CarouselLoopFlow::IsOnPlates(Vec3 point) const {
  const Vec3 local = Owner().PointToLocal(point);
  return DistanceToSpine({local.x, local.z}, straightHalf) <= plateRadius;
}

void CarouselLoopFlow::Carry(Rigidbody& body, float dt) const {
  if (!IsOnPlates(body.WorldCenterOfMass())) return;
  const Vec3 local = Owner().PointToLocal(body.WorldCenterOfMass());
  const Vec2 at{local.x, local.z};
  const Vec2 way = CarryVelocity(at, straightHalf, laneRadius, speed, lanePull);
  const Vec3 velocity = body.Velocity();
  // Only the motion over the ground is steered; the vertical part stays, so loads can still fall.
  // In a step of 0.02 s the change is at most 6 * 0.02 = 0.12 m/s, so a resting load needs about
  // five steps to reach 0.6 m/s.
  body.SetVelocity(MoveTowards(Flat(velocity), Owner().DirectionToWorld({way.x, 0, way.y}), grip * dt) +
                   Up * velocity.y);
  Vec3 spin = body.AngularVelocity();
  // Only the turn about the upright axis is steered; tumbling about the others goes on as it was.
  spin.y = MoveTowards(spin.y, YawRateAt(at, straightHalf, speed), 2 * grip * dt);
  body.SetAngularVelocity(spin);
}

}  // namespace Doduva
