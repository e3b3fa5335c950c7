// What comes out of a bound person's mouth: water, or fire where FireBreath is on.
#pragma once

#include <memory>
#include <optional>

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

class BolaElementDefinition;

struct MouthJetProfile {
  static constexpr float WaterHopCeiling = 0.6f;  // m

  BolaElementKind kind = BolaElementKind::None;
  Ref<SceneObject> fxPrefab;  // loops; none: it can't be seen, but acts
  float fxScale = 0;
  std::shared_ptr<AudioClip> se;  // loops
  float seVolume = 0;
  float duration = 0;  // s
  float range = 0;     // m
  float coneHalfAngleDeg = 0;
  float downTiltDeg = 0;
  float recoilSpinDps = 0;  // degrees/s that it turns whoever spouts,
  float recoilSpinUpSeconds = 0;
  float recoilThrustSpeed = 0;  // m/s away from it,
  float recoilHopSpeed = 0;     // m/s up,
  float recoilHopCeiling = 0;   // to so many m above the start

  // Nothing when nothing comes out.
  static std::optional<MouthJetProfile> Of(const BolaElementDefinition* element, bool fireBreathOn);

  bool PushesVictims() const { return kind == BolaElementKind::Water; }
  bool IgnitesVictims() const { return kind == BolaElementKind::Fire; }
  bool HasRecoil() const { return recoilSpinDps > 0 || recoilThrustSpeed > 0 || recoilHopSpeed > 0; }
  float CosHalfAngle() const { return std::cos(Clamp(coneHalfAngleDeg, 0.0f, 179.0f) * DegToRad); }
};

}  // namespace Doduva::Bola
