// A heavy piece of scenery that an explosion near it sends off: a roof flies up and turns over, a post falls over about
// its foot. A ride's finale launches its pieces itself.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/elements/fire/ignition/IIgnitionExplosionSource.h"
#include "game/gimmicks/towers/ISpinningRide.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class BlastLiftOff : public Component {
 public:
  enum class Motion : int { LiftOff, Topple };

  Ref<Rigidbody> body;                                          // kinematic until then
  std::vector<Ref<Collider>> enableOnLaunch;                    // off until then
  std::vector<Ref<Bola::IIgnitionExplosionSource>> explosives;  // only these; whatever blows up when there are none
  Motion motion = Motion::LiftOff;
  float delaySeconds = 0;        // from the explosion
  float reachRadius = 9;         // m on the ground from the explosion to its centre of mass; 0: any distance
  float upSpeed = 11;            // m/s
  float outSpeed = 3;            // m/s, away from the explosion
  float spinDegPerSecond = 140;  // its top goes first
  Vec3 headingOverride{};        // on the ground, where it flies instead of away; 0: away
  std::vector<Ref<Component>> disableOnLaunch;  // what turned or held it
  Ref<ISpinningRide> inheritSpinFrom;
  float inheritSpinScale = 1;
  Ref<SceneObject> blastFxPoint;   // its centre of mass when unset
  Ref<SceneObject> blastFxPrefab;  // must end by itself
  float blastFxScale = 1;
  std::shared_ptr<AudioClip> blastSe;
  float blastSeVolume = 1;
  FIELDS(body, enableOnLaunch, explosives, motion, delaySeconds, reachRadius, upSpeed, outSpeed, spinDegPerSecond,
         headingOverride, disableOnLaunch, inheritSpinFrom, inheritSpinScale, blastFxPoint, blastFxPrefab, blastFxScale,
         blastSe, blastSeVolume)

  bool Launched() const { return launched_; }  // from the explosion on, though it may still wait
  bool InheritsSpin() const { return inheritSpinFrom != nullptr; }

  void OnBlast(Vec3 center);      // when that is near enough, and after the delay
  void Launch(Vec3 blastCenter);  // at once, however far

  void OnEnable() override;
  void OnDisable() override;

 private:
  Vec3 HeadingFrom(Vec3 blastCenter) const;
  void Fly(Vec3 blastCenter);
  void ShowBlast() const;

  bool launched_ = false;
};

}  // namespace Doduva
