// Makes somebody tremble. Only the drawn body does: bodies, joints and contacts never feel it.
#pragma once

#include <memory>
#include <vector>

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

  void OnLateFrame() override;
  void OnDisable() override { Restore(); }

 private:
  struct Palm {  // of a lower arm with a whole hand
    int side;    // −1 left, 1 right
    Ref<SceneObject> hand, thumbRoot, thumbMid;
    float twistDeg = 0;  // the last that was found
  };
  struct Bone {
    Ref<SceneObject> object;
    int part;  // RagdollPartId
    bool isArm;
    float phase;  // rad
    Vec3 roll{};  // degrees, always the same for this person
    Quat base, written;
    bool isOurs = false;         // nothing else has turned it since
    std::shared_ptr<Palm> palm;  // null for most
  };

  void FindBones();
  static std::shared_ptr<Palm> FindPalm(const SceneObject& lowerArm, int side);
  void Write(float strength);
  Quat TurnPalm(Bone& bone, Quat rotation, Vec3 eye, float weight) const;
  SceneObject* Hips() const;

  std::vector<Bone> bones_;
  bool resolved_ = false;  // they have been looked for
  bool written_ = false;
  Vec3 hipsBase_{}, hipsWritten_{};
  float duration_ = 0, elapsed_ = 0;  // s
  float hz_ = 0, ampDeg_ = 0, hipsJitterM_ = 0;
  bool playing_ = false;
  float armAmplitudeScale_ = 1;
  bool palmToCamera_ = false;  // the palms turn toward the viewer
};

}  // namespace Doduva::Bola
