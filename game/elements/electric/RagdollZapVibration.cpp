/*
 * Lays a fading tremble over the drawn bones in each late frame and takes it out again before the
 * next. Play sets the strengths and finds the bones once; OnLateFrame then calls Restore, moves
 * the time on and calls Write. Write keeps for each bone the rotation it found and the one it
 * left, and Restore needs both to tell its own work from somebody else's. Restore has to run
 * before Write, or the old tremble would be taken for the pose and pile up.
 */
#include "game/elements/electric/RagdollZapVibration.h"

#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "game/elements/electric/RagdollZapVibrationRevert.h"
#include "game/elements/electric/ZapHandsUpMath.h"
#include "game/elements/electric/ZapLaunchSequenceMath.h"
#include "game/elements/electric/ZapVibrationRandomMath.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Doduva::Bola {

COMPONENT(RagdollZapVibration);

using ActiveRagdoll::ActiveRagdollController;
using ActiveRagdoll::RagdollGroup;
using ActiveRagdoll::RagdollPartId;
using Chance = ZapVibrationRandomMath;

void RagdollZapVibration::Play(float duration, float hz, float ampDeg, float armRollDeg, float hipsJitterM) {
  // Takes the last tremble out before anything changes, also when the new values then play
  // nothing.
  Stop();
  duration_ = duration;
  hz_ = hz;
  ampDeg_ = ampDeg;
  hipsJitterM_ = hipsJitterM;
  elapsed_ = 0;
  if (duration <= 0 || ampDeg <= 0) return;
  // resolved_ is set even when no bone is found, so the search is made once and not at every
  // shock.
  if (!std::exchange(resolved_, true)) FindBones();
  playing_ = !bones_.empty();
  if (!playing_) return;
  for (Bone& bone : bones_) bone.roll = bone.isArm ? Chance::ArmRollEuler(Owner().Id(), bone.part, armRollDeg) : Zero;
  Owner().GetOrAdd<RagdollZapVibrationRevert>();
}

void RagdollZapVibration::Stop() {
  Restore();
  playing_ = false;
}

void RagdollZapVibration::FindBones() {
  const auto* body = Owner().InParents<ActiveRagdollController>();
  if (!body) body = Owner().InChildren<ActiveRagdollController>(Search::IncludeInactive);
  if (!body) return;
  constexpr float phaseStep = 0.9f;  // rad from one part to the next
  const float phase = Chance::SeedPhase(Owner().Id());
  for (const ActiveRagdoll::RagdollPart& part : body->Parts()) {
    if (!part.physBone) continue;
    const int index = static_cast<int>(part.id);
    // The phase comes from the person and the part: part 3 runs 2.7 rad ahead of the person's own
    // start, so neither people nor limbs shake in step.
    bones_.push_back({.object = part.physBone,
                      .part = index,
                      .isArm = part.group == RagdollGroup::Arm,
                      .phase = phase + phaseStep * static_cast<float>(index)});
    if (part.id == RagdollPartId::LeftLowerArm) bones_.back().palm = FindPalm(*part.physBone, -1);
    if (part.id == RagdollPartId::RightLowerArm) bones_.back().palm = FindPalm(*part.physBone, 1);
  }
}

std::shared_ptr<RagdollZapVibration::Palm> RagdollZapVibration::FindPalm(const SceneObject& lowerArm, int side) {
  const auto bone = [&](const char* name) {
    return lowerArm.Descendant(fmt::format("{}_{}", side < 0 ? "Left" : "Right", name));
  };
  Palm palm{side, bone("Hand"), bone("Thumb_Proximal"), bone("Thumb_Intermediate")};
  // All three bones are needed to tell where the palm faces; if one is missing, the arm trembles
  // without turning its palm.
  return palm.hand && palm.thumbRoot && palm.thumbMid ? std::make_shared<Palm>(palm) : nullptr;
}

SceneObject* RagdollZapVibration::Hips() const {
  // The hips are only known when they come first in the list; otherwise nothing shifts their
  // position.
  return !bones_.empty() && bones_.front().part == static_cast<int>(RagdollPartId::Hips) ? bones_.front().object.get()
                                                                                         : nullptr;
}

void RagdollZapVibration::OnLateFrame() {
  Restore();
  if (!playing_) return;
  elapsed_ += Time::Delta();
  playing_ = ZapConvulsionMath::Active(elapsed_, duration_);
  // The strength falls evenly: 0.5 s into 2 s it is 0.75. In the frame where the time runs out
  // nothing is written, and Restore has already put the pose back.
  if (playing_) Write(ZapConvulsionMath::Envelope01(elapsed_, duration_));
}

// In the world, one bone after the other: each trembles by itself.
void RagdollZapVibration::Write(float strength) {
  const Camera* camera = palmToCamera_ ? Camera::Main() : nullptr;
  const float palmWeight = camera ? ZapHandsUpMath::PalmTwistWeight(elapsed_, duration_) : 0;
  // All rotations are read before the first is changed, since turning a bone also turns those that
  // hang on it.
  for (Bone& bone : bones_)
    if (bone.object) bone.base = bone.object->Rotation();
  SceneObject* hips = Hips();
  if (hips) hipsBase_ = hips->Position();

  for (Bone& bone : bones_) {
    if (!bone.object) continue;
    // With 10 degrees at a strength of 0.5, a leg gets 5, and an arm with a scale of 2 gets 10.
    const float degrees = ampDeg_ * strength * (bone.isArm ? armAmplitudeScale_ : 1);
    const Vec3 turn =
        ZapLaunchSequenceMath::FreezeJitterEuler(elapsed_, hz_, degrees, bone.phase) + bone.roll * strength;
    Quat rotation = bone.base * Euler(turn);
    if (bone.palm && palmWeight > 0) rotation = TurnPalm(bone, rotation, camera->Owner().Position(), palmWeight);
    bone.object->SetRotation(rotation);
  }
  // Read back only when all are turned, because a later turn can carry along a bone that was set
  // before it. Restore compares with what really stands there.
  for (Bone& bone : bones_)
    if (bone.object) bone.written = bone.object->Rotation();
  if (hips) {
    hips->SetPosition(hipsBase_ + Chance::HipsJitter(elapsed_, hz_, hipsJitterM_ * strength, bones_.front().phase));
    hipsWritten_ = hips->Position();
  }
  written_ = true;
}

Quat RagdollZapVibration::TurnPalm(Bone& bone, Quat rotation, Vec3 eye, float weight) const {
  Palm& palm = *bone.palm;
  if (!palm.hand || !palm.thumbRoot || !palm.thumbMid) return rotation;
  const Vec3 place = bone.object->Position(), fingers = palm.hand->Position() - place;
  // The directions are taken from the bone as it stands now and put into its own axes, so they
  // also hold for the rotation that has not been set yet.
  const Quat toLocal = Inverse(bone.object->Rotation());
  const Vec3 normal =
      toLocal * ZapHandsUpMath::PalmNormal(palm.side, fingers, palm.thumbMid->Position() - palm.thumbRoot->Position());
  const Vec3 axis = toLocal * DirectionOr(fingers, Zero);
  const auto twist =
      ZapHandsUpMath::TryPalmTwistDeg(rotation, axis, normal, eye - place, ZapHandsUpMath::PalmTwistMaxDeg);
  // If no twist can be found, the last one stays, so the hand doesn't snap back for a frame.
  if (twist) palm.twistDeg = *twist;
  return rotation * AngleAxis(weight * palm.twistDeg, axis);
}

// All are looked at before the first is turned back, which moves those that hang on it.
void RagdollZapVibration::Restore() {
  // Write sets the flag and the first call clears it, so a physics step, the next frame and
  // OnDisable may all call this in turn.
  if (!std::exchange(written_, false)) return;
  constexpr float sameDeg = 0.01f, sameMeters = 0.0005f;
  // A bone more than 0.01 degrees off what was written has been moved by something else, and keeps
  // that new rotation.
  for (Bone& bone : bones_) bone.isOurs = bone.object && Angle(bone.object->Rotation(), bone.written) <= sameDeg;
  for (const Bone& bone : bones_)
    if (bone.isOurs) bone.object->SetRotation(bone.base);
  SceneObject* hips = Hips();
  if (hips && Distance(hips->Position(), hipsWritten_) <= sameMeters) hips->SetPosition(hipsBase_);
}

}  // namespace Doduva::Bola
