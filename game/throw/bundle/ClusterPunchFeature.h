// The level's two ways of making more of a bundle's bind, and what they make of its hop.
#pragma once

#include <memory>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Component;
}

namespace Doduva::Bola {

class ClusterPunchTuning;

class ClusterPunchFeature {
 public:
  static constexpr const char* TuningResourcePath = "Tuning/ClusterPunchTuning";

  struct Arms {
    bool a = false;  // hops high and topples along the throw
    bool b = false;  // time stops for a moment, the camera shakes, dust rises
    bool Any() const { return a || b; }
  };
  static Arms ResolveArms(const Component& owner);  // of the level that it stands in

  static std::shared_ptr<const ClusterPunchTuning> LoadTuning();  // null: neither makes anything of it

  struct RollLaunch {
    float upSpeed = 0;             // m/s
    float spinDeg = 0;             // deg/s
    float pushSpeed = 0;           // m/s along the throw
    bool alignSpinToPush = false;  // it topples that way, too; else anywhere
    bool retreatDamping = false;   // nothing brakes it in the air
    float supportHoldSeconds = 0;  // in which nobody stands
  };
  // An override of 0 is none. A shot that carries an element has effects of its own and is launched plainly.
  static RollLaunch ResolveRollLaunch(Arms arms, const ClusterPunchTuning* tuning, float upOverride, float baseUp,
                                      float baseSpinDeg, int memberCount, bool elementShot);
  static float MemberScale(int memberCount, float perExtra, float most);
  static float FlightSeconds(float upSpeed);                   // until it is back where it left the ground
  static float LaunchSupportHoldSeconds(float upSpeed);        // and a little longer
  static Vec3 PushDirection(Vec3 flightVelocity);              // level; zero without one
  static Vec3 PushSpinAxis(Vec3 pushDirection, float yawDeg);  // about it the top goes that way
  static bool ShouldStop(float stopSeconds, float nowReal, float lastStopReal, float minInterval, float timeScale);
  static float ShakeStrength(int memberCount, const ClusterPunchTuning& tuning);
};

}  // namespace Doduva::Bola
