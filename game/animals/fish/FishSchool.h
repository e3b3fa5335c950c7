// More fish on one line than anybody expects: they hang on it below the water, and are tossed onto the land as soon as
// the first has landed.
#pragma once

#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/gimmicks/PhysicsRope.h"
#include "game/gimmicks/water/splash/IOwnSplash.h"

namespace Doduva {

class FishSchool : public Component, public IOwnSplash {
 public:
  static constexpr bool Single = true;

  Ref<PhysicsRope> line;                              // the one beside it unless set
  std::vector<Ref<SceneObject>> followerPrefabs;      // each is one of these, drawn anew
  int minTotal = 3, maxTotal = 5;                     // the hooked one included
  float spanFrom01 = 0.45f, spanTo01 = 0.88f;         // of the line: 0 is the rod's tip
  float minSpacing = 0.3f;                            // m
  bool keepBelowWater = true;                         // however close they get
  float landedDamping = 3, landedAngularDamping = 6;  // 1/s
  float followerMass = 0.5f;                          // kg
  float releaseTossMaxSpeed = 4;                      // m/s over the ground
  float releaseScatterRadius = 0.25f;                 // m round the landing spot
  FIELDS(line, followerPrefabs, minTotal, maxTotal, spanFrom01, spanTo01, minSpacing, keepBelowWater, landedDamping,
         landedAngularDamping, followerMass, releaseTossMaxSpeed, releaseScatterRadius)

  const std::vector<Ref<Rigidbody>>& Followers() const { return followers_; }
  bool SplashesFor(const Rigidbody& body) const override;
  void ReleaseOnLanded(Vec3 landingPoint, const SceneObject* angler = nullptr);  // once; they pass through the angler

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  void AddFollower(int index);

  std::vector<Ref<Rigidbody>> followers_;
  std::optional<float> waterSurfaceY_;
  bool released_ = false;
};

}  // namespace Doduva
