/*
 * Holds the level's rules for people with football heads, each behind a check of name and feature
 * key. At the start a routine waits for the camera and then lets the walker stand idle. When a
 * head comes off, RagdollBallHeadLaunch asks here for the kick arm and has the shocked face held.
 */
#include "game/people/kinds/SoccerHeadFeature.h"

#include "engine/core/Time.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/Face.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/view/camera/CameraControl.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollWalker;

namespace {
bool IsCameraOnLevelOf(const Component& person) {
  const auto* rig = CameraControl::Instance();
  const auto* level = person.Owner().InParents<Level>();
  // Without a rig, a current level or a level of his own there is nothing to wait for, so it
  // counts as arrived.
  return !rig || !rig->CurrentLevel() || !level || rig->CurrentLevel() == level;
}

// Where he would stop depends on the camera, which may still be on its way from the level before.
Routine StandStill(Ref<RagdollWalker> walker) {
  constexpr float patience = 2;  // s
  const float since = Time::Now();
  while (walker && !IsCameraOnLevelOf(*walker) && Time::Now() - since < patience) co_await NextFrame();
  // The walker may be gone after the wait, so the Ref is tested again. When patience runs out he
  // stops all the same.
  if (walker) walker->SnapToStopAndIdle();
}
}  // namespace

void SoccerHeadFeature::ApplyIdleIfOn(RagdollBindable& person) {
  auto* walker = person.Owner().Get<RagdollWalker>();
  if (walker && Who.Have(person) && ResolveOn(&person)) person.Start(StandStill(walker));
}

FeatureArm SoccerHeadFeature::ResolveKickArmFor(const Component& person) {
  // None makes the launcher treat the ball as plain debris.
  return Who.Have(person) ? ResolveArm(&person) : FeatureArm::None;
}

void SoccerHeadFeature::HoldShockedIfOn(const RagdollBindable& person) {
  if (Who.Have(person) && ResolveOn(&person)) HoldShocked(person);
}

void SoccerHeadFeature::HoldShocked(const RagdollBindable& person) {
  auto* face = person.Owner().InChildren<RagdollFaceExpression>(Search::IncludeInactive);
  if (const auto pose = Face::CaptureFacePose(face ? face->face.get() : nullptr, ExpressionType::Shocked, 0))
    face->HoldPose(*pose);
}

}  // namespace Doduva::Bola
