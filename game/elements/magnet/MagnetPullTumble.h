// Where MagnetPullTumble is on, things turn while a magnet pulls them: their nearest side goes first.
#pragma once

#include <memory>

#include "engine/core/Assets.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

class MagnetPullTumbleProfile : public Asset {
 public:
  float nearFaceBlend = 0.5f;        // 0..1: pulled by their middle, and don't turn, or by their nearest side
  float magnetizationScale = 0.25f;  // 0..1 of their size: off that point, each thing in its own direction
  FIELDS(nearFaceBlend, magnetizationScale)
};

class MagnetPullTumbleFeature : public Feature<LevelFeatureKeys::MagnetPullTumble> {
 public:
  static constexpr std::string_view AssetPath = "MagnetPull/MagnetPullTumble_LT012";
  // Null where it is off, and without the asset, which is told once.
  static std::shared_ptr<const MagnetPullTumbleProfile> ResolveProfile(const Component& owner);
};

}  // namespace Doduva::Bola
