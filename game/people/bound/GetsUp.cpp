#include "game/people/bound/GetsUp.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/body/ActiveRagdollConfig.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(GetsUp);

using ActiveRagdoll::RagdollGroup;

namespace {
constexpr float Least = 0.2f;  // m that the hips are too low or too high
}

float GetsUp::HipsToLift() const {
  const auto* body = Owner().Get<RagdollBindable>()->controller->Part(ActiveRagdoll::RagdollPartId::Hips);
  return body && body->body && body->animBone ? body->animBone->Position().y - body->body->Position().y : 0;
}

void GetsUp::Begin() {
  constexpr float speed = 0.85f, longestFall = 3;  // m/s, s
  height_ = HipsToLift();
  seconds_ = left_ = height_ > Least ? height_ / speed : 0;
  falls_ = height_ < -Least ? longestFall : 0;
  if (!IsRising()) HoldUp(0);
}

// What holds the hips would tear him down, and put him on his feet.
void GetsUp::Fall() {
  const auto& person = *Owner().Get<RagdollBindable>();
  falls_ = person.IsCaught() || !person.May().stands ? 0 : falls_ - Time::Step();
  if (falls_ == 0) return;
  if (falls_ < 0) return HoldUp(0);  // lies up there
  if (HipsToLift() > 0 && person.ClusterAnchorBody()->Velocity().y > -1) return Begin();
  person.controller->SetBalanceAssist(0);
  person.controller->SetGroupWeight(RagdollGroup::Hips, 0);
}

void GetsUp::OnPhysicsStep() {
  if (falls_ > 0) return Fall();
  if (!IsRising()) return;
  const auto& person = *Owner().Get<RagdollBindable>();
  const Rigidbody* hips = person.ClusterAnchorBody();
  const bool mayStand = person.May().stands;
  left_ = !hips || hips->IsKinematic() || person.IsCaught() || !mayStand ? 0 : std::max(left_ - Time::Step(), 0.0f);
  if (mayStand) HoldUp(SmoothStep01(left_ / seconds_));
}

// Held more weakly, the hips hang lower below where they belong. Legs at full strength would throw them up.
void GetsUp::HoldUp(float down01) const {
  constexpr float weakest = 0.06f;
  auto& controller = *Owner().Get<RagdollBindable>()->controller;
  const auto& config = *controller.Config();
  const float sag = std::abs(Physics::Gravity().y) / config.hipsPosKp;  // m, when held with full strength
  controller.SetBalanceAssist(config.balanceAssist * std::min(sag / Lerp(sag, height_, down01), 1.0f));
  for (const RagdollGroup group : {RagdollGroup::Hips, RagdollGroup::Leg, RagdollGroup::Foot})
    controller.SetGroupWeight(group, Lerp(1, weakest, down01));
}

}  // namespace Doduva::Bola
