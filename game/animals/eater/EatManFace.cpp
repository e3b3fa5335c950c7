/*
 * Turns what others report, such as food on its way, a swallow or a refusal, into one mood, and
 * shows it as blend shapes, eye scale, gaze and a moving head. The reports change the mood, its
 * timers and the list of food; OnLateFrame then runs AdvanceMood, FindTargets and the three Show
 * methods in that order, since the targets follow from the mood and the picture from the targets.
 * Shapes, eyes and head are eased toward their targets by a share of what is left. Under external
 * drive FindTargets leaves the shapes and the eyes' form to the driver but still sets gaze, lean
 * and roll.
 */
#include "game/animals/eater/EatManFace.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"

namespace Doduva {

COMPONENT(EatManFace);

using enum EatManShape;

void EatManFace::OnCreate() {
  if (!headRenderer || !headPivot) {
    Log::Warning(
        "[EatManFace] " + Owner().Name() +
            ": headRenderer / headPivot が未配線。Doduva/EatMan/Build EatMan で焼き直すこと（表情は再生されない）",
        this);
    SetEnabled(false);
    return;
  }
  indices_ = EatManShapeNames::ResolveIndices(headRenderer->mesh.get());
  if (const auto missing = std::count(indices_.begin(), indices_.end(), -1))
    Log::Warning(
        fmt::format("[EatManFace] {0}: BlendShape が {1}ch 見つからない（メッシュ差し替え？ 見つかった分だけで動く）",
                    Owner().Name(), missing),
        this);
  // The pivot has to be in its resting pose here, because every later target is built from these
  // three values.
  basePosition_ = headPivot->LocalPosition();
  baseRotation_ = headPivot->LocalRotation();
  baseSize_ = headPivot->LocalScale();
  eyes_ = {Eye{eyeL, pupilL}, Eye{eyeR, pupilR}};
  for (Eye& eye : eyes_) {
    if (eye.ball) eye.size = eye.ball->LocalScale(), eye.rotation = eye.ball->LocalRotation();
    if (eye.pupil) eye.pupilSize = eye.pupil->LocalScale();
  }
  ScheduleBlink();
}

// ---- What he is told -------------------------------------------------------------------------------------

Vec3 EatManFace::MouthWorldPoint() const { return (mouthPoint ? *mouthPoint : Owner()).Position(); }

void EatManFace::NotifyIncoming(SceneObject* food) {
  if (food && std::find(incoming_.begin(), incoming_.end(), food) == incoming_.end()) incoming_.push_back(food);
}

void EatManFace::CancelIncoming(SceneObject* food) { std::erase(incoming_, food); }

SceneObject* EatManFace::NearestFood() const {
  const Vec3 mouth = MouthWorldPoint();
  SceneObject* nearest = nullptr;
  float least = Infinity;
  for (const Ref<SceneObject>& food : incoming_) {
    if (!food) continue;
    const float distance = LengthSquared(food->Position() - mouth);
    if (distance < least) least = distance, nearest = food.get();
  }
  return nearest;
}

void EatManFace::Swallow() {
  // The nearest food counts as the one swallowed, whoever calls. It leaves the list even when he
  // is Happy, or HasIncoming would stay true for it.
  CancelIncoming(NearestFood());
  if (mood_ == Mood::Happy) return;
  mood_ = Mood::Chewing;
  chewLeft_ = chewSeconds;
}

void EatManFace::NotifyInedible(SceneObject* target) {
  if (mood_ == Mood::Happy) return;
  refused_ = target;
  mood_ = Mood::Disappointed;
  sulkLeft_ = disappointHoldSeconds;
}

void EatManFace::Celebrate() {
  // In the middle of a sulk the wish is just noted. AdvanceMood sets sulkLeft_ to 0 before it
  // calls again, so the second call isn't put off too.
  celebratePending_ = mood_ == Mood::Disappointed && sulkLeft_ > 0;
  if (celebratePending_) return;
  mood_ = Mood::Happy;
  celebrated_ = 0;
  celebrateDirection_ = FaceForward();
  const Camera* camera = Camera::Main();
  // Measured in the space of the pivot's parent, because ShowHead adds it to a local position. It
  // is taken once, so a camera that moves later isn't followed; without a camera he comes straight
  // forward.
  if (camera && headPivot && headPivot->Parent())
    celebrateDirection_ =
        headPivot->Parent()->DirectionToLocal(Normalize(camera->Owner().Position() - headPivot->Position()));
}

// The one way out of Happy, which Swallow, NotifyInedible and AdvanceMood leave as it is.
void EatManFace::ResetToIdle() {
  refused_ = nullptr;
  mood_ = Mood::GrumpyIdle;
  chewLeft_ = sulkLeft_ = celebrated_ = 0;
  celebratePending_ = false;
}

void EatManFace::SetMouthOpen01(float open01) {
  SetBlend(MouthOpenWide, open01);
  SetBlend(MouthClosed, 1 - open01);
}

void EatManFace::SetEyeShape(float uniform, float squashY, float pupil) {
  externalEyes_ = {std::max(uniform, 0.01f), std::max(squashY, 0.01f), std::max(pupil, 0.01f)};
}

// ---- What he feels ---------------------------------------------------------------------------------------

void EatManFace::OnLateFrame() {
  const float dt = Time::Delta();
  // Empty references go first, since HasIncoming just asks whether the list has entries and would
  // keep him in OpenWide for food that is gone.
  std::erase(incoming_, nullptr);
  AdvanceMood(dt);
  FindTargets();
  ShowWeights(dt);
  ShowEyes(dt);
  ShowHead(dt);
}

void EatManFace::AdvanceMood(float dt) {
  const Mood waiting = HasIncoming() ? Mood::OpenWide : Mood::GrumpyIdle;
  switch (mood_) {
    case Mood::GrumpyIdle:
    case Mood::OpenWide:
      mood_ = waiting;
      break;
    case Mood::Chewing:
      if ((chewLeft_ -= dt) <= 0) mood_ = waiting;
      break;
    case Mood::Disappointed:
      if ((sulkLeft_ -= dt) > 0) break;
      sulkLeft_ = 0;
      refused_ = nullptr;
      mood_ = waiting;
      if (std::exchange(celebratePending_, false)) Celebrate();
      break;
    case Mood::Happy:
      break;
  }
}

void EatManFace::Aim(std::initializer_list<EatManShape> shapes, float weight) {
  if (externalDrive_) return;
  for (const EatManShape shape : shapes) Target(shape) = weight;
}

void EatManFace::FindTargets() {
  const auto wave = [](float hz) { return std::sin(2 * Pi * hz * Time::Now()); };
  // A mood names just the shapes it uses, so the rest must start from 0; under external drive the
  // values set last have to survive.
  if (!externalDrive_) targets_.fill(0);
  lean01_ = chewRoll_ = 0;
  gaze_.reset();
  const SceneObject* food = NearestFood();
  switch (mood_) {
    case Mood::GrumpyIdle:
      Aim({MouthClosed}, 60 + 40 * Clamp01(0.5f + 0.5f * wave(idleMumbleHz)));
      Aim({SadR, SadL}, 70);
      Aim({BrowRDown, BrowLDown}, 80);
      Aim({SneerR, SneerL}, 15);
      eyeShape_ = {1, grumpyEyeSquashY, 0.9f};
      if (watched_) gaze_ = watched_->Position();
      break;
    case Mood::OpenWide: {
      // With the defaults, food at 3 m gives 0.5: jaw and brows at 50, closed lips at 30, sad
      // corners at 35, and half the lean.
      const float open =
          food ? InverseLerp(openStartDistance, fullOpenDistance, Distance(food->Position(), MouthWorldPoint())) : 0;
      Aim({MouthOpenWide, BrowRUp, BrowLUp}, 100 * open);
      Aim({MouthClosed}, 60 - 60 * open);
      Aim({SadR, SadL}, 70 * (1 - open));
      eyeShape_ = {Lerp(1, wideEyeScale, open), Lerp(grumpyEyeSquashY, 1, open), 0.9f + 0.2f * open};
      if (!food) break;
      gaze_ = leanPoint_ = food->Position();
      lean01_ = open;
      break;
    }
    case Mood::Chewing: {
      // One wave shifts the bite from side to side. At 0.5 the right smile is 70 and the left 30,
      // the right cheek 35 and the left 0.
      const float side = wave(chewHz);
      Aim({MouthClosed}, 100);
      Aim({SmileR}, 50 + 40 * side);
      Aim({SmileL}, 50 - 40 * side);
      Aim({CheekRPuff}, std::max(0.0f, 70 * side));
      Aim({CheekLPuff}, std::max(0.0f, -70 * side));
      Aim({BrowRUp, BrowLUp}, 30);
      eyeShape_ = {1, 0.7f, 1};
      chewRoll_ = 3 * wave(chewHz / 2);
      if (food) gaze_ = food->Position();
      break;
    }
    case Mood::Happy:
      Aim({BrowRUp, BrowLUp, SmileR, SmileL}, 100);
      Aim({MouthOpenWide}, 35);
      eyeShape_ = {happyEyeScale, 1, 1.15f};
      break;
    case Mood::Disappointed:
      Aim({SadR, SadL}, 100);
      Aim({BrowRUp, BrowLUp}, 60);
      Aim({MouthClosed}, 90);
      eyeShape_ = {0.9f, 0.5f, 0.8f};
      if (refused_) gaze_ = refused_->Position();
      break;
  }
  if (externalDrive_) eyeShape_ = externalEyes_;
}

// ---- What is seen of it ----------------------------------------------------------------------------------

void EatManFace::ShowWeights(float dt) {
  // This share keeps the easing independent of the frame rate: two steps of half the time get as
  // far as one. At 10 per second and 1/60 s it is about 0.15.
  const float share = 1 - std::exp(-weightResponse * dt);
  for (int i = 0; i < EatManShapeNames::Count; ++i) {
    weights_[i] = Lerp(weights_[i], targets_[i], share);
    if (headRenderer && indices_[i] >= 0) headRenderer->SetBlendWeight(indices_[i], weights_[i]);
  }
}

void EatManFace::ScheduleBlink() {
  blinkPhase_ = -1;
  nextBlink_ = Time::Now() + Random::Range(blinkInterval.x, blinkInterval.y);
}

float EatManFace::Blink(float dt) {
  constexpr float seconds = 0.22f, closes = 0.92f;
  const bool blinking = blinkPhase_ >= 0;
  if (!blinking && (mood_ != Mood::GrumpyIdle || Time::Now() < nextBlink_)) return 1;
  blinkPhase_ = blinking ? blinkPhase_ + dt / seconds : 0;
  if (mood_ != Mood::GrumpyIdle || blinkPhase_ >= 1) {
    ScheduleBlink();
    return 1;
  }
  // Half a sine closes and opens the lid smoothly: 1 at both ends, 0.08 of the height in the
  // middle, after 0.11 s.
  return 1 - closes * Clamp01(std::sin(Pi * blinkPhase_));
}

Vec3 EatManFace::FaceForward() const {
  return LengthSquared(faceForwardLocal) > 1e-6f ? Normalize(faceForwardLocal) : Forward;
}

Quat EatManFace::TurnToward(const SceneObject& from, Vec3 point, float mostDegrees) const {
  // The thing turned must have a parent, which ShowEyes and ShowHead check before they call. The
  // turn is found in that parent's space, as local rotations are.
  const Vec3 direction = from.Parent()->DirectionToLocal(Normalize(point - from.Position()));
  return RotateTowards(Quat(), FromToRotation(FaceForward(), direction), mostDegrees);
}

void EatManFace::ShowEyes(float dt) {
  const float blink = Blink(dt), share = 1 - std::exp(-weightResponse * dt);
  for (Eye& eye : eyes_) {
    if (eye.ball) {
      const Vec3 shape{eyeShape_.uniform, eyeShape_.uniform * eyeShape_.squashY * blink, eyeShape_.uniform};
      const Quat turn = gaze_ && eye.ball->Parent() ? TurnToward(*eye.ball, *gaze_, gazeMaxAngle) : Quat();
      eye.ball->SetLocalScale(Lerp(eye.ball->LocalScale(), eye.size * shape, share));
      eye.ball->SetLocalRotation(Slerp(eye.ball->LocalRotation(), turn * eye.rotation, share));
    }
    if (eye.pupil) eye.pupil->SetLocalScale(Lerp(eye.pupil->LocalScale(), eye.pupilSize * eyeShape_.pupil, share));
  }
}

void EatManFace::ShowHead(float dt) {
  if (!headPivot) return;
  Vec3 position = basePosition_, size = baseSize_;
  Quat rotation = baseRotation_;
  if (mood_ == Mood::Happy) {
    celebrated_ += dt;
    // Fast at first, then slower: halfway through, left is 0.5 and risen 0.75, so with the
    // defaults he has grown to 1.1125 and moved by 0.225. The wobble starts afterwards from a sine
    // of 0, so that his size doesn't jump.
    const float left = 1 - Clamp01(celebrated_ / std::max(celebrateSeconds, 0.01f)), risen = 1 - left * left;
    const float after = std::max(celebrated_ - celebrateSeconds, 0.0f);
    const float wobble = 1 + 0.03f * std::sin(2 * Pi * 0.8f * after);
    size *= wobble * LerpUnclamped(1, celebrateScale, risen);
    position += celebrateDirection_ * (risen * celebratePush);
  } else if (lean01_ > 0 && headPivot->Parent()) {
    rotation = baseRotation_ * TurnToward(*headPivot, leanPoint_, leanMaxAngle * lean01_);
  }
  rotation = AngleAxis(chewRoll_, FaceForward()) * rotation;

  const float share = 1 - std::exp(-leanResponse * dt);
  headPivot->SetLocalPosition(Lerp(headPivot->LocalPosition(), position, share));
  headPivot->SetLocalScale(Lerp(headPivot->LocalScale(), size, share));
  headPivot->SetLocalRotation(Slerp(headPivot->LocalRotation(), rotation, share));
}

}  // namespace Doduva
