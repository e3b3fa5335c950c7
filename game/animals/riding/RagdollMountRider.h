// Keeps somebody in the saddle of whatever carries them: a horse, a bicycle, a fairground ride. Who is bound falls off,
// and who is thrown off stays off.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class RagdollMountRider : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = -10;  // whoever asks where the rider is finds him seated

  Ref<SceneObject> saddleAnchor;  // without scale, on the mount's back
  Ref<SceneObject> yawSource;     // where the mount heads: best its root, a saddle pitches; the anchor unless set
  Vec3 mountLocalOffset{};        // m, in the anchor's space
  FIELDS(saddleAnchor, yawSource, mountLocalOffset, stopped_)

  void StopFollowing();  // for good: thrown off, or bound
  // m/s and degrees/s. He counts as bound; only falls if a rope has caught him already.
  void ThrowOff(Vec3 velocity, float tumbleDegPerSecond);
  bool IsFollowing() const { return !stopped_; }
  float ExtraRollDeg() const { return extraRollDeg_; }
  void SetExtraRollDeg(float degrees) { extraRollDeg_ = degrees; }  // leans in his own frame

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  bool HasLostSeat() const;

  Ref<Bola::RagdollBindable> rider_;
  bool stopped_ = false;
  float extraRollDeg_ = 0;
};

}  // namespace Doduva
