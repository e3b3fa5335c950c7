/*
 * Takes the ball and the face off a person's head when he is bound, and launches them as one body.
 * One event stores the velocity of the impact, and the next, the reaction, calls Fire, which takes
 * its direction from it. Fire then makes the ball kickable if the level's arm says so, holds the
 * shocked face, and shrinks the collider left on the neck.
 */
#include "game/people/kinds/RagdollBallHeadLaunch.h"

#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/picture/Renderer.h"
#include "game/people/body/ActiveRagdollBuilder.h"
#include "game/people/head/RagdollDebrisLauncher.h"
#include "game/people/head/RagdollHeadFood.h"
#include "game/people/kinds/KeeperKo.h"
#include "game/people/kinds/SoccerHeadFeature.h"
#include "game/people/kinds/SoccerHeadKickReceiver.h"
#include "game/people/shape/PersonShape.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollHeadFood;

COMPONENT(RagdollBallHeadLaunch);

void RagdollBallHeadLaunch::OnStart() {
  if (const SceneObject* head = Head()) headScale_ = head->LocalScale();
}

void RagdollBallHeadLaunch::OnEnable() {
  person_ = Owner().Get<RagdollBindable>();
  person_->shape.losesHead = true;
  person_->BindStartedDetailEvent.Add(this, [this](Vec3, Vec3 velocity) { impactVelocity_ = velocity; });
  person_->BindReactionEvent.Add(this, [this](IBindable&) { Fire(); });
}

void RagdollBallHeadLaunch::OnDisable() {
  if (!person_) return;
  person_->BindStartedDetailEvent.Remove(this);
  person_->BindReactionEvent.Remove(this);
}

SceneObject* RagdollBallHeadLaunch::Head() const {
  const auto* controller = Owner().Get<ActiveRagdoll::ActiveRagdollController>();
  return ActiveRagdoll::ActiveRagdollBuilder::TryResolveKeyBones(controller->PhysicsRoot()).head;
}

void RagdollBallHeadLaunch::Warn(std::string_view text) const {
  Log::Warning(fmt::format("[RagdollBallHeadLaunch] {}: {}", Owner().Name(), text), this);
}

float RagdollBallHeadLaunch::MeasureWorldRadius(const SceneObject& head, const SceneObject& ball) {
  // The head's own sphere comes first: radius 0.1 at scale 1.5 gives 0.15 m. Otherwise the largest
  // half extent of the ball's mesh counts.
  if (const auto* round = head.Get<SphereCollider>(); round && round->Radius() > 0)
    return round->Radius() * std::abs(head.Scale().x);
  const auto* shown = ball.InChildren<MeshRenderer>(Search::IncludeInactive);
  if (!shown || !shown->mesh) return 0;
  const Vec3 half = shown->mesh->bounds.extents;
  return std::max({half.x, half.y, half.z}) * std::abs(shown->Owner().Scale().x);
}

void RagdollBallHeadLaunch::Fire() {
  // Set before the checks below, so a launch that fails is not tried again at the next reaction.
  if (std::exchange(fired_, true)) return;
  SceneObject* head = Head();
  if (!head) return Warn("Head ボーンを解決できず射出できない");
  SceneObject* ball = head->Child(RagdollHeadFood::FoodNodeName);
  if (!ball) return Warn("HeadFood が無い（頭の品目が焼かれていない）");
  // Must come before the measuring, which reads the head's world scale: a head still swollen to
  // 1.3 would give a radius 1.3 times too large.
  head->SetLocalScale(headScale_);
  const float radius = MeasureWorldRadius(*head, *ball);
  if (radius <= 0) return Warn("ボールの半径を実測できない");

  // Height grows with the square of the speed, so the root makes it grow with the body: at scale 4
  // the ball starts twice as fast and rises four times as high. The floor of 0.01 keeps the factor
  // at 0.1 or more.
  const float size = scaleSpeedByBodyScale ? std::sqrt(std::max(Owner().Scale().y, 0.01f)) : 1;
  const FeatureArm arm = SoccerHeadFeature::ResolveKickArmFor(*this);
  const bool isKickable = arm != FeatureArm::None;
  const Ref<SceneObject> nodes[] = {ball, head->Child(RagdollHeadFood::FaceRootName)};
  // It flies back against the impact, along the ground; if that had no horizontal part, toward
  // -Forward.
  ball_ = RagdollDebrisLauncher::LaunchDetached(&Owner(), nodes, radius, DirectionOr(Flat(-impactVelocity_), -Forward),
                                                {.popUpSpeed = size * popUpSpeed,
                                                 .popHorizSpeed = size * popHorizSpeed,
                                                 .popForwardSpeed = size * popTowardCameraSpeed,
                                                 .spinDeg = spinDeg,
                                                 .mass = debrisMass,
                                                 .lifetime = debrisLifetime,
                                                 .linearDamping = rollLinearDamping,
                                                 .angularDamping = rollAngularDamping,
                                                 .debrisLayerName = isKickable ? "" : debrisLayerName,
                                                 .bolaHittable = isKickable});
  // MakeKickable returns null without an arm, a ball or its tuning, so ball_ is dereferenced only
  // when it exists, and only a ball that can be kicked can knock out the keeper.
  if (SoccerHeadKickReceiver::MakeKickable(ball_.get(), arm)) KeeperKoBall::AttachIfOn(*ball_, *this);
  SoccerHeadFeature::HoldShockedIfOn(*person_);
  // What stayed on the neck would catch later throws.
  auto* rest = head->Get<SphereCollider>();
  if (!rest || shrinkHeadColliderRadius <= 0) return;
  // The ratio needs the old radius, so this goes before SetRadius: from 0.24 to 0.12 it is 0.5,
  // afterwards it would be 1.
  person_->ScaleHeadDome(shrinkHeadColliderRadius / rest->Radius(), 0);
  rest->SetRadius(shrinkHeadColliderRadius);
}

}  // namespace Doduva::Bola
