// Makes somebody tremble. Only the drawn body does: bodies, joints and contacts never feel it.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class RagdollZapVibration : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 500;  // once the frame's animation stands in the bones

  // Anew from the start: seconds, Hz, degrees to each side, degrees that the forearms are twisted, m.
  void Play(float duration, float hz, float ampDeg, float armRollDeg, float hipsJitterM);
  void Stop();
  void Restore();  // puts the bones back that nothing else has moved since
  bool IsPlaying() const { return playing_; }

  float ArmAmplitudeScale() const { return armAmplitudeScale_; }
  void SetArmAmplitudeScale(float scale) { armAmplitudeScale_ = std::max(scale, 0.0f); }
  bool PalmToCamera() const { return palmToCamera_; }
  void SetPalmToCamera(bool enabled) { palmToCamera_ = enabled; }

 private:
  bool playing_ = false;
  float armAmplitudeScale_ = 1;
  bool palmToCamera_ = false;  // the palms turn toward the viewer
};

}  // namespace Doduva::Bola
