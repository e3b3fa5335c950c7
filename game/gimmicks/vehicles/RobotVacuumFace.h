// What a robot vacuum feels: its eyes follow whatever it is after, its lids tell how it takes that, and it rears up
// when it speeds up.
#pragma once

#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/sound/Sound.h"
#include "game/Names.h"
#include "game/gimmicks/vehicles/RobotVacuum.h"

namespace Doduva {

class RobotVacuumFace : public Component {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<SceneObject>> eyes;  // balls that look along their z,
  std::vector<Ref<SceneObject>> lids;  // and one over each, half closed as it lies; the left ones first
  Ref<SceneObject> chassis;            // what rears up
  Ref<AudioSource> motor;              // a loop that is as busy as it
  float gazeMaxAngle = 38;             // degrees
  float rearDegPerAccel = 1.6f;        // per m/s²
  Vec2 blinkInterval{1.5f, 4};         // s
  FIELDS(eyes, lids, chassis, motor, gazeMaxAngle, rearDegPerAccel, blinkInterval)

  struct Lids {
    float open = 0, frown = 0;  // degrees
  };
  static Lids LidsOf(const RobotVacuum& vacuum);

  void OnStart() override;
  void OnFrame() override;

 private:
  std::optional<Vec3> Interest() const;
  void ShowEyes(float share);
  void ShowLids(float share);
  void Rear(float share);
  void Hum() const;

  Ref<RobotVacuum> vacuum_;
  std::vector<Quat> eyesAhead_;
  Lids now_;
  float nextBlink_ = 0;  // s of game time
  float lastSpeed_ = 0;  // m/s
  float reared_ = 0;     // degrees
};

}  // namespace Doduva
