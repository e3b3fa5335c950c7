// A dustbin that is bound or struck hard spits out its lid and all that is in it. What flies out sticks to people:
// TrashCling.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/things/BindableProp.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

class TrashCanBurst : public Component {
 public:
  using Companions = With<BindableProp>;
  static constexpr bool Single = true;

  Ref<SceneObject> contentsRoot;  // lid and litter, without bodies of their own; what nobody sees in there may be off
  Ref<SceneObject> lid;
  float impactSpeedThreshold = 4.5f;                // m/s of what hits it; 0: only a rope bursts it
  float impactImpulseThreshold = 8;                 // N·s that it takes besides
  float impactGraceSeconds = 1.5f;                  // it may still be settling
  float speedMin = 4.5f, speedMax = 7.5f;           // m/s
  float upBias = 1.6f;                              // how much they follow its mouth,
  float spread = 0.7f;                              // and how much chance
  float lidSpeedScale = 1.4f;                       // it clears the way
  float spinDeg = 720;                              // degrees/s at most
  float inheritCanVelocity = 1;                     // share
  std::string debrisLayerName = "Debris";           // no bola strikes them
  float lidMass = 1.2f, itemMass = 0.25f;           // kg
  std::vector<std::shared_ptr<AudioClip>> burstSe;  // one by chance
  FIELDS(contentsRoot, lid, impactSpeedThreshold, impactImpulseThreshold, impactGraceSeconds, speedMin, speedMax,
         upBias, spread, lidSpeedScale, spinDeg, inheritCanVelocity, debrisLayerName, lidMass, itemMass, burstSe)

  bool HasBurst() const { return burst_; }
  void Burst(std::string_view reason, float speedScale = 1);  // once

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnContactBegin(const Contact& contact) override;

 private:
  void LaunchPiece(SceneObject& piece, Vec3 mouth, float speedScale) const;

  Ref<BindableProp> prop_;
  bool burst_ = false;
  float createdTime_ = 0, lastWrapTime_ = -INFINITY;  // s
};

}  // namespace Doduva::Bola
