// What a charging animal does to whoever is in its way: it throws them ahead, up and out of its lane, and they
// cartwheel about an axis that keeps changing. Horses in a stampede and gorillas have it in common.
#pragma once

#include <vector>

#include "engine/base/FieldList.h"
#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

struct ChaosSpinSettings {
  Vec2 chaosSpinRange{25, 40};     // rad/s of the whole body
  float limbJitterRadPerSec = 18;  // at most, more for each part
  int chaosTorqueFrames = 12;      // physics steps in which the axis still changes,
  float chaosTorqueRadPerSec = 3;  // by so much in each
  FIELDS(chaosSpinRange, limbJitterRadPerSec, chaosTorqueFrames, chaosTorqueRadPerSec)
};

// Those whom one animal has thrown.
class ChaosSpins {
 public:
  float Begin(Bola::RagdollBindable& person, const ChaosSpinSettings& settings);  // rad/s that he got
  void Step();                                                                    // in every physics step
  bool AreOver() const { return tracks_.empty(); }

 private:
  struct Track {
    Ref<ActiveRagdoll::ActiveRagdollController> body;
    ChaosSpinSettings settings;
    Vec3 omega{};  // rad/s
    int stepsLeft = 0, waited = 0;
    bool isLimp = false;
  };
  static bool Continue(Track& track);  // false: it is over
  std::vector<Track> tracks_;
};

class ChargeKnock {
 public:
  // To which side somebody flies: away from the middle of the lane, 1 to the right. Within the dead zone (m) they take
  // turns.
  static float SideSignFor(float lateral, int knockIndex, float deadZone);
  // Half of it for whoever is met head-on, m/s.
  static float SideSpeedFor(float lateral, float halfWidth, float baseSpeed);
  // Turns a limp body as if it were stiff, about its middle, which flies on as it did. rad/s
  static void RigidSpin(const ActiveRagdoll::ActiveRagdollController& body, Vec3 omega);
};

}  // namespace Doduva
