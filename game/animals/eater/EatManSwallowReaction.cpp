/*
 * Runs one reaction of the giant at a time: a meal or a hit chooses a state, Begin takes the face
 * over, and Abort gives it back. In between, OnLateFrame moves elapsed_ on and asks
 * SwallowTimeline what that moment of the state looks like. Pose, colours, flames and smoke all
 * follow from state_ and elapsed_, so changing these two is enough to steer the show. Only the
 * scorch outlives a reaction.
 */
#include "game/animals/eater/EatManSwallowReaction.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/animals/eater/EatManFace.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/electric/RagdollElectricSkeleton.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"
#include "game/view/camera/CameraControl.h"

namespace Doduva {

COMPONENT(EatManSwallowReaction);

using Bola::BolaElementKind;
using Line = SwallowTimeline;

void EatManSwallowReaction::OnCreate() {
  if (!face) face = Owner().InChildren<EatManFace>(Search::IncludeInactive);
  // The skull's rest pose has to be taken before the first jitter, since ShakeSkull sets each pose
  // from it and not from the last one.
  if (xray && xray->skeletonRoot)
    skullRest_ = {xray->skeletonRoot->LocalPosition(), xray->skeletonRoot->LocalRotation()};
}

bool EatManSwallowReaction::IsHappy() const { return face && face->CurrentMood() == EatManFace::Mood::Happy; }

// Reactions to elements don't hold up the level's end; others do until Abort brings Idle back,
// unless the level is cleared by binding alone.
bool EatManSwallowReaction::IsGateOpen() const {
  const auto* level = Owner().InParents<Level>(Search::IncludeInactive);
  return state_ == State::Idle || Line::IsElementState(state_) || (level && level->eatManClearOnBind);
}

float EatManSwallowReaction::Size() const { return Owner().Scale().y / 10; }

Vec3 EatManSwallowReaction::FireBreathOrigin() const { return (mouthFire ? *mouthFire : Owner()).Position(); }

// ---- What happens to him ---------------------------------------------------------------------------------

bool EatManSwallowReaction::Feels(BolaElementKind element) const {
  return EatManElementReactionFeature::Supports(element) && EatManElementReactionFeature::ResolveOn(this);
}

// The timeline decides from the running state and the new meal together; when it answers with the
// running state, that one goes on and isn't begun anew.
void EatManSwallowReaction::SwallowKind(ActiveRagdoll::EatenReactionKind kind) {
  const State next = Line::ResolveNextState(state_, kind);
  if (next != state_ && !IsHappy()) Begin(next);
}

// True means that the element has been tasted, even if he is happy or already in that state and
// nothing begins. MouthSucker then leaves out the reaction to the head food.
bool EatManSwallowReaction::SwallowBoundElement(BolaElementKind element) {
  if (!Feels(element)) return false;
  const State next = element == BolaElementKind::Electric ? State::ElementZap : State::ElementFire;
  if (next != state_ && !IsHappy()) Begin(next);
  return true;
}

bool EatManSwallowReaction::ElementHit(BolaElementKind element) {
  if (!Feels(element)) return false;
  // Such a hit still counts as an element's, but it neither scorches him nor restarts anything.
  if (IsHappy() || !Line::ShouldFlinch(state_)) return true;
  if (element == BolaElementKind::Fire) scorch_ = Line::AccumulateChar(scorch_, elementCharPerHit, elementCharMax);
  Begin(element == BolaElementKind::Electric ? State::ElementZapHit : State::ElementFireHit);
  return true;
}

void EatManSwallowReaction::Shock() {
  if (!IsHappy() && Line::ShouldFlinch(state_)) Begin(State::Shocked);
}

// Puts the clock to the end of the fire rather than ending the reaction, so that the rest of it
// still plays. Were only the flames stopped, the next frame would find him burning without any and
// light them again.
bool EatManSwallowReaction::DouseFire() {
  if (!IsBreathingFire()) return false;
  elapsed_ = Line::FireEndSecondsOf(state_);
  StopFlames();
  return true;
}

void EatManSwallowReaction::Begin(State next) {
  if (!face) return;
  // Here the old reaction isn't aborted, so exploded_ and the smoke stay and there is no second
  // blast. The clock goes back at most to the start of Combo's fire: if that were at 2 s, an
  // elapsed_ of 3 would become 2, and one of 1 would stay 1.
  const bool burnsOn = state_ == State::Explosive && next == State::Combo;  // the explosion counts for both
  if (burnsOn)
    elapsed_ = std::min(elapsed_, Line::FireStartSecondsOf(next));
  else {
    // Has to come before state_ is set, because it leaves Idle behind; it also lets go of the
    // face, which is taken again below.
    Abort();
    elapsed_ = 0;
  }
  state_ = next;
  skin_.Capture(face->headRenderer.get(), *this);
  if (next == State::ElementFireHit) {
    // Drawn one by one, since C++ leaves open in which order the arguments of a call are worked
    // out.
    const float side = Random::Value(), yaw = Random::Value(), pitch = Random::Value();
    hitTilt_ = Line::PickHitTilt(side, yaw, pitch);
  }
  face->ResetToIdle();
  face->SetExternalDrive(true);
  if (Line::ZapXraySecondsOf(next) > 0)
    BeginZap();
  else if (next != State::Shocked && !burnsOn)
    SeManager::Instance().Play(igniteSe, igniteVolume);
}

void EatManSwallowReaction::BeginZap() const {
  if (xray) xray->Play(Line::ZapXraySecondsOf(state_));
  if (electricElement)
    SeManager::Instance().Play(Bola::BolaElementDefinition::ResolveBindSe(electricElement.get()),
                               electricElement->bindSeVolume);
  if (state_ == State::ElementZap) Shake(spicyShake);
}

// Ends a reaction at any point and may be called when there is none: flames and smoke are stopped
// in either case, the rest is skipped in Idle. Head and skull go back to rest, and the skin keeps
// only its scorch.
void EatManSwallowReaction::Abort() {
  StopFlames();
  StopSmoke();
  exploded_ = false;
  if (std::exchange(state_, State::Idle) == State::Idle) return;
  elapsed_ = 0;
  if (xray) xray->Stop();
  Turn({});
  ShakeSkull();
  skin_.Show(0, 0, scorch_);
  if (face) face->SetExternalDrive(false);
}

// ---- From frame to frame ---------------------------------------------------------------------------------

void EatManSwallowReaction::OnLateFrame() {
  if (state_ == State::Idle) return;
  elapsed_ += Time::Delta();
  // Checked before anything is shown, so becoming happy cuts a reaction short in the same frame.
  if (!face || IsHappy() || elapsed_ >= Line::TotalSecondsOf(state_)) return Abort();
  ShowFace();
  ShakeSkull();
  skin_.Show(Line::Red01(state_, elapsed_), Line::Soot01(state_, elapsed_), scorch_);
  if (IsBreathingFire() && flames_.empty()) StartFlames();
  if (!IsBreathingFire()) StopFlames();
  // exploded_ lets the blast happen once, though Exploded is asked each frame.
  if (!exploded_ && Line::Exploded(state_, elapsed_)) Explode();
  // The smoke of a fire hit comes without exploded_ and so isn't stopped here; it stays until
  // Abort.
  if (exploded_ && !Line::SmokeActive(state_, elapsed_)) StopSmoke();
}

void EatManSwallowReaction::ShowFace() const {
  const Line::Pose pose = Line::PoseAt(state_, elapsed_);
  // The pose has no names: its entries must stand in the order of EatManShape.
  for (std::size_t i = 0; i < pose.size(); ++i) face->SetBlend(static_cast<EatManShape>(i), pose[i]);
  const Line::Eyes eyes = Line::EyesAt(state_, elapsed_);
  face->SetEyeShape(eyes.uniform, eyes.squashY, eyes.pupil);

  Line::Turn turn = Line::TurnAt(state_, elapsed_);
  // The flinch is laid over the timeline's own turn. Yaw and pitch add up, while roll comes from
  // the flinch alone.
  const float tilt = Line::HitTiltAt(state_, elapsed_);
  turn.yaw += tilt * hitTilt_.yaw;
  turn.pitchUp += tilt * hitTilt_.pitchUp;
  turn.roll = tilt * hitTilt_.roll;
  Turn(turn);
}

void EatManSwallowReaction::Turn(Line::Turn turn) const {
  // A pitchUp of 10 becomes −10 about x.
  if (looks) looks->SetLocalRotation(Euler(-turn.pitchUp, turn.yaw, turn.roll));
}

void EatManSwallowReaction::ShakeSkull() const {
  if (!xray || !xray->skeletonRoot) return;
  Line::Jitter jitter;
  // Once the X-ray is over the jitter stays zero, so this same call puts the skull back at rest.
  if (elapsed_ < Line::ZapXraySecondsOf(state_))
    jitter = Line::ZapSkullJitter(elapsed_, skullJitterPosition, skullJitterDeg, skullJitterHz);
  constexpr Vec3 middle{0, 0.33f, 0};  // of the skull, which it turns about
  const Quat turn = Euler(jitter.euler);
  // Turns the skull about its middle instead of its origin. A quarter turn that takes y to −x
  // moves the origin by (0.33, 0.33, 0), and the middle lands at (0, 0.33, 0) again. Without a
  // turn the two terms cancel and the offset alone is left.
  xray->skeletonRoot->SetLocalPose(skullRest_.ToWorld(jitter.offset + middle - turn * middle),
                                   skullRest_.rotation * turn);
}

// ---- Flames and smoke ------------------------------------------------------------------------------------

void EatManSwallowReaction::AddFlame(const Ref<SceneObject>& place, float scale) {
  // A missing place or a failed spawn gives no flame and no entry in flames_, which StartFlames
  // relies on to tell whether anything burns.
  SceneObject* flame = place ? LevelFx::Spawn(fireBreathPrefab.get(), place->Position(), place->Rotation()) : nullptr;
  if (!flame) return;
  LevelFx::Resize(*flame, scale * Size());
  flame->SetParent(place.get());
  flames_.emplace_back(flame);
}

void EatManSwallowReaction::StartFlames() {
  if (Line::IsElementState(state_)) {
    const bool isHit = state_ == State::ElementFireHit;
    // With the default sizes the eyes burn at 1.2 × 1.8 = 2.16 after a meal and at 1.2 × 0.8 =
    // 0.96 after a hit, the ears at 1.5 and 1.2. AddFlame multiplies by Size(), so a giant of
    // scale 7 gets 0.7 of that.
    const float all = isHit ? elementHitFireScaleMul : 1, eyes = isHit ? 1 : elementSwallowEyeFireScaleMul;
    for (const auto& place : eyeFires) AddFlame(place, elementEyeFireScale * all * eyes);
    for (const auto& place : earFires) AddFlame(place, elementEarFireScale * all);
    if (isHit) {
      AddFlame(topFire, elementTopFireScale);
      StartSmoke(elementTopSmokeScale);
    }
  } else {
    AddFlame(mouthFire, fireBreathScale);
  }
  // No flame, no sound: the loop and the shake depend on at least one having been spawned.
  if (flames_.empty()) return;
  fireLoop_ = SeManager::Instance().PlayLoop(fireLoopSe, fireLoopVolume);
  if (state_ != State::ElementFireHit) Shake(spicyShake);
}

void EatManSwallowReaction::StopFlames() {
  // The flames linger while they die down, but flames_ is emptied at once, so new ones may start
  // meanwhile.
  for (const auto& flame : flames_) LevelFx::LetDieDown(flame.get(), loopFxLinger);
  flames_.clear();
  SeManager::Instance().StopLoop(std::exchange(fireLoop_, 0));
}

void EatManSwallowReaction::Explode() {
  exploded_ = true;
  if (SceneObject* blast = LevelFx::Spawn(explosionPrefab.get(), FireBreathOrigin())) {
    LevelFx::Resize(*blast, explosionScale * Size());
    // The blast goes by its own lifetime, even if the reaction is aborted before; the smoke below
    // is tied to the reaction.
    Destroy(blast, explosionLifetime);
  }
  SeManager::Instance().Play(explosionSe, explosionVolume);
  Shake(explosiveShake);
  StartSmoke(smokeScale);
}

void EatManSwallowReaction::StartSmoke(float scale) {
  // smoke_ holds one cloud; an older one must be let go first, or nobody could stop it any more.
  StopSmoke();
  smoke_ = topFire ? LevelFx::Spawn(smokePrefab.get(), topFire->Position()) : nullptr;
  if (!smoke_) return;
  LevelFx::Resize(*smoke_, scale * Size());
  smoke_->SetParent(topFire.get());
}

void EatManSwallowReaction::StopSmoke() { LevelFx::LetDieDown(std::exchange(smoke_, nullptr).get(), loopFxLinger); }

void EatManSwallowReaction::Shake(float strength) {
  if (CameraControl* camera = CameraControl::Instance()) camera->Shake(strength);
}

}  // namespace Doduva
