/*
 * Throws a wig or hat off a person's head as debris, once. Bind events from the person lead to
 * Fire, which hands the hair and its launch speeds to RagdollDebrisLauncher and then hides the one
 * on the head. KnockHatOff reaches the same path for people without this component by adding it on
 * the spot.
 */
#include "game/people/head/RagdollWigLaunch.h"

#include "engine/core/Log.h"
#include "engine/picture/Renderer.h"
#include "game/people/head/HeadItems.h"
#include "game/people/head/RagdollDebrisLauncher.h"

namespace Doduva::Bola {

COMPONENT(RagdollWigLaunch);

namespace {

// Of all that is worn only hats rise above the head and end above its middle, round which these things are made.
bool IsHat(const Bounds& shape) {
  constexpr float Crown = 0.2f, Ears = -0.015f;  // m from there
  // Measured in the mesh's own space: −0.01 to 0.25 m is a hat, while hair from −0.1 to 0.25 m
  // hangs too low.
  return shape.Max().y > Crown && shape.Min().y > Ears;
}

}  // namespace

void RagdollWigLaunch::OnEnable() {
  bindable_->BindStartedDetailEvent.Add(this, &RagdollWigLaunch::HandleBindStarted);
  bindable_->BindReactionEvent.Add(this, [this] { Fire(Zero); });  // also when nobody told it of the hit
}
void RagdollWigLaunch::OnDisable() {
  if (!bindable_) return;
  bindable_->BindStartedDetailEvent.Remove(this);
  bindable_->BindReactionEvent.Remove(this);
}

void RagdollWigLaunch::KnockHatOff(RagdollBindable& person) {
  if (person.Owner().Get<RagdollWigLaunch>()) return;
  for (MeshRenderer* worn : ActiveRagdoll::HeadItems::WornBy(person)) {
    if (!worn->IsEnabled() || !worn->mesh || !IsHat(worn->mesh->bounds)) continue;
    auto& launch = person.Owner().Add<RagdollWigLaunch>();
    // Has to be set before Fire, which uses up its single chance even when hair is missing.
    launch.hair = worn;
    return launch.Fire(Zero);
  }
}

void RagdollWigLaunch::HandleBindStarted(Vec3 /*hitPoint*/, Vec3 impactVelocity) {
  if (trigger == Trigger::OnBindStarted) Fire(impactVelocity);
}

void RagdollWigLaunch::Fire(Vec3 forwardHint) {
  if (std::exchange(fired_, true)) return;
  if (!hair)
    return Log::Warning(fmt::format("[RagdollWigLaunch] {}: 髪の SkinnedMeshRenderer が未設定", Owner().Name()), this);
  // Height grows with the square of the speed, so the root keeps it in proportion: at scale 4, k
  // is 2 and 3.2 m/s becomes 6.4, four times as high.
  const float k = scaleSpeedByBodyScale ? std::sqrt(std::max(Owner().Scale().y, 0.01f)) : 1;
  launchedDebris_ = RagdollDebrisLauncher::Launch(&Owner(), hair.get(), forwardHint,
                                                  {.popUpSpeed = popUpSpeed * k,
                                                   .popHorizSpeed = popHorizSpeed * k,
                                                   .popForwardSpeed = popForwardSpeed * k,
                                                   .spinDeg = spinDeg,
                                                   .randomTorqueImpulse = randomTorqueImpulse,
                                                   .mass = debrisMass,
                                                   .lifetime = debrisLifetime,
                                                   .debrisLayerName = debrisLayerName});
  hair->SetEnabled(false);
}

}  // namespace Doduva::Bola
