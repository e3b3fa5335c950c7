#include "game/people/bound/GetsUp.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/body/ActiveRagdollConfig.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(GetsUp);

using ActiveRagdoll::RagdollGroup;

float GetsUp::HipsToLift() const {
  const auto* body = Owner().Get<RagdollBindable>()->controller->Part(ActiveRagdoll::RagdollPartId::Hips);
  return body && body->body && body->animBone ? body->animBone->Position().y - body->body->Position().y : 0;
}

void GetsUp::Begin() {
  constexpr float speed = 0.85f, least = 0.2f;  // m/s, m
  height_ = HipsToLift();
  seconds_ = left_ = height_ > least ? height_ / speed : 0;
}

void GetsUp::OnPhysicsStep() {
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
