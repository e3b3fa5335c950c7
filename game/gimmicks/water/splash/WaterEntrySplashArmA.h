// Entry splashes of ready-made effects: up to three for each, the largest with a second burst. What comes in flat leans
// and stretches its splash along its way.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/water/splash/IWaterEntrySplashSpawner.h"

namespace Doduva {

class WaterEntrySplashProfile;

class WaterEntrySplashArmA : public IWaterEntrySplashSpawner {
 public:
  WaterEntrySplashArmA(Component& host, std::shared_ptr<const WaterEntrySplashProfile> profile)
      : host_(host), profile_(std::move(profile)) {}
  void Spawn(const WaterEntrySplashRequest& request) override;

 private:
  void Place(const SceneObject* effect, const WaterEntrySplashRequest& request, float scale) const;
  float SizeOf(const WaterEntrySplashRequest& request) const;

  Component& host_;  // owns it
  std::shared_ptr<const WaterEntrySplashProfile> profile_;
};

}  // namespace Doduva
