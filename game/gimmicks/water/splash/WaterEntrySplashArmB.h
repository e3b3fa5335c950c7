// Entry splashes of single particles: a crown of sheets round the thing, drops out of it, a column that shoots up
// behind it, rings and foam. All as high and wide as the thing is fast and big, and more of it ahead of what comes in
// flat.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/gimmicks/water/splash/IWaterEntrySplashSpawner.h"

namespace Engine {
class ParticleSystem;
}

namespace Doduva {

class WaterEntrySplashProfile;

class WaterEntrySplashArmB : public IWaterEntrySplashSpawner {
 public:
  WaterEntrySplashArmB(Component& host, std::shared_ptr<const WaterEntrySplashProfile> profile)
      : host_(host), profile_(std::move(profile)) {}
  void Spawn(const WaterEntrySplashRequest& request) override;

  // Of what is thrown up at that side, 1 for what falls straight in; cosine: 1 ahead, −1 behind.
  static float SideBias(float cosine, float obliquity, float gain);
  static int Count(const std::vector<int>& perStage, const WaterEntrySplashRequest& request);

 private:
  struct Shape {  // m
    float radius = 0, height = 0;
  };
  // The effect's own layers, silent but for what is put into them.
  static ParticleSystem* Layer(const SceneObject& splash, const char* name);
  static void Emit(ParticleSystem* layer, Vec3 position, Vec3 velocity, float size, float lifetime = 0);

  Shape ShapeOf(const WaterEntrySplashRequest& request) const;
  void ThrowSheets(const SceneObject& splash, const WaterEntrySplashRequest& request, Shape shape) const;
  void ThrowSheet(const SceneObject& splash, const WaterEntrySplashRequest& request, Shape shape, float yaw) const;
  void ThrowDrops(const SceneObject& splash, const WaterEntrySplashRequest& request, Shape shape) const;
  void RaiseColumn(SceneObject& splash, const WaterEntrySplashRequest& request, Shape shape) const;
  void SpreadRings(const SceneObject& splash, const WaterEntrySplashRequest& request) const;
  void ScatterFoam(const SceneObject& splash, const WaterEntrySplashRequest& request, Shape shape) const;

  Component& host_;  // owns it
  std::shared_ptr<const WaterEntrySplashProfile> profile_;
};

}  // namespace Doduva
