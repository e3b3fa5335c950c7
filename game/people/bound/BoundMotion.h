// What a bound person does with its body: it trembles, struggles, flails in a rope over head and legs, sits up, glares.
#pragma once

#include "game/people/bound/StrugglePartSpec.h"
#include "game/people/bound/StruggleSettings.h"
#include "game/people/shape/PersonBones.h"

namespace Doduva::Bola {

class BoundMotion : public PersonBones {
 public:
  using Shares = std::array<float, ActiveRagdoll::RagdollPartCount>;  // 0..1 by part

  BoundMotion(const Component& person, const Ref<Controller>& controller, const StruggleSettings& settings)
      : PersonBones(person, controller), settings_(settings) {}

  // ---- In every physics step; all need HasParts(). Free: how far the rope lets a part move
  void Tremble(float dt);
  void Shiver(float dt);  // with fear, in place of all else
  void Struggle(float dt, const Shares& free);
  void SitUp(float dt, float lying);  // 0..1
  void Glare(const Shares& free);
  void Flail(float dt);
  void Convulse(float dt);

  void StartStruggle();
  void StartFlail(bool freeArms);  // free: they wave, for the rope's ends are tangled
  bool IsFlailing() const { return isFlailing_; }
  void EndFlail();
  void StartConvulsion(float duration, float frequencyHz, float torque);  // s, Hz, rad/s²
  bool IsConvulsing() const { return zapConvulsionDuration_ > 0; }
  bool ConvulsionActive() const { return IsConvulsing() && zapConvulsionElapsed_ < zapConvulsionDuration_; }
  void Rest();  // every part back to its animation

  // Limbs in which the rope's loose ends are caught.
  void SetCaught(bool leftArm, bool rightArm, bool thighs);
  bool IsCaught(int part) const;

  static float VerticalLoopTug(float t, float seed);  // 0..1 of a caught limb that pulls and lets go
  // Swing and opening of a free arm, in the unit of amp.
  static Vec2 VerticalLoopFreeArmAngles(float t, float freq, float amp, float swingPhase, float openPhase,
                                        float envPhase);

 private:
  static const std::array<StrugglePartSpec, 7> StruggleParts;
  static const std::array<StrugglePartSpec, 7> FlailParts;
  Quat ParentRotation(PartId part) const;

  const StruggleSettings& settings_;
  // One phase and pace for each moving part.
  float struggleTime_ = 0;
  std::array<float, 7> strugglePhases_{}, struggleFreqMul_{};
  float sitUpPhase_ = 0;
  float flailTime_ = 0;
  std::array<float, 7> flailPhases_{}, flailFreqMul_{};
  std::array<float, 3> flailArmPhases_{};
  bool isFlailing_ = false, flailFreeArms_ = false;
  bool caughtLeftArm_ = false, caughtRightArm_ = false, caughtThighs_ = false;
  float bindVibrationTime_ = 0;
  float zapConvulsionElapsed_ = 0, zapConvulsionDuration_ = 0;  // s
  float zapConvulsionFrequencyHz_ = 0, zapConvulsionTorque_ = 0;
};

}  // namespace Doduva::Bola
