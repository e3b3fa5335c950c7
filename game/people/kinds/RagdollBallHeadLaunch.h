// Somebody with a ball for a head: bound, he loses it, and it rolls toward the viewer, face and all.
#pragma once

#include "engine/core/Component.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

class RagdollBallHeadLaunch : public Component {
 public:
  using Companions = With<RagdollBindable>;
  static constexpr bool Single = true;

  // Speeds are m/s.
  float popUpSpeed = 3.4f;
  float popTowardCameraSpeed = 1.1f;                          // behind the body nobody would see it
  float popHorizSpeed = 0.5f;                                 // at most, anywhere: no two roll the same way
  float rollLinearDamping = 0.9f, rollAngularDamping = 0.9f;  // 1/s
  float spinDeg = 90;                                         // degrees/s at most, about its way
  float debrisMass = 0.43f;                                   // kg
  float debrisLifetime = 8;                                   // s, in levels that don't keep it
  bool scaleSpeedByBodyScale = true;                          // large people's jump as high for their size
  std::string debrisLayerName = "Debris";                     // of one that can't be kicked
  float shrinkHeadColliderRadius = 0.12f;                     // m that remain on the neck; 0: all
  FIELDS(popUpSpeed, popTowardCameraSpeed, popHorizSpeed, rollLinearDamping, rollAngularDamping, spinDeg, debrisMass,
         debrisLifetime, scaleSpeedByBodyScale, debrisLayerName, shrinkHeadColliderRadius)

  SceneObject* LaunchedDebris() const { return ball_.get(); }

  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  SceneObject* Head() const;
  void Fire();
  void Warn(std::string_view text) const;
  static float MeasureWorldRadius(const SceneObject& head, const SceneObject& ball);  // m; 0: it has none

  Ref<RagdollBindable> person_;
  Vec3 headScale_{1, 1, 1};  // before the rope startles him
  Vec3 impactVelocity_{};
  bool fired_ = false;
  Ref<SceneObject> ball_;
};

}  // namespace Doduva::Bola
