// Bends riders to their bicycles: hands on the grips, feet on the pedals, and only as far forward as that takes. So one
// and the same person sits upright on a shopping bicycle and lies on a racing one.
#pragma once

#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
}

namespace Doduva {

class RagdollMountRider;

class BicycleRidePoseDriver : public Component {
 public:
  static constexpr int Order = -5;  // they sit already, and their muscles haven't looked yet
  static constexpr const char *HandPointLeftName = "HandPoint_L", *HandPointRightName = "HandPoint_R";
  static constexpr const char *PedalShaftName = "Pedal", *PedalLeftName = "Pedal_L", *PedalRightName = "Pedal_R";

  struct Entry {
    Ref<SceneObject> rider, bike;
    FIELDS(rider, bike)
  };
  std::vector<Entry> entries;
  float torsoLeanDeg = 55;        // at most
  float headLiftDeg = 35;         // of it, to look ahead again
  float pedalPhaseStepDeg = 120;  // from one bicycle to the next, so that they don't pedal in step
  float ankleAbovePedal = 0.055f, ankleBehindPedal = 0.05f;   // m
  Vec3 elbowHint{1, -0.6f, -0.6f}, kneeHint{0.15f, 0.3f, 1};  // where they point: outwards, up, forward
  FIELDS(entries, torsoLeanDeg, headLiftDeg, pedalPhaseStepDeg, ankleAbovePedal, ankleBehindPedal, elbowHint, kneeHint)

  int ReadyRiders() const { return static_cast<int>(rigs_.size()); }

  void OnStart() override;
  void OnLateFrame() override;

 private:
  struct Limb {
    Ref<SceneObject> upper, lower, end, target;  // the grip or pedal
    bool IsWhole() const { return upper && lower && end && target; }
    void Reach(Vec3 place, Vec3 pole) const;
  };
  struct Rig {
    Ref<SceneObject> bike, torso, head;
    Ref<RagdollMountRider> mount;
    Limb arms[2], legs[2];  // left, right
  };
  static std::optional<Rig> Build(const ActiveRagdoll::ActiveRagdollController& rider, SceneObject& bike);
  void Pose(const Rig& rig) const;
  float LeanToGrips(const Rig& rig, Vec3 right) const;
  Vec3 Hint(Vec3 hint, int side, Vec3 right, Vec3 forward) const;

  std::vector<Rig> rigs_;
};

}  // namespace Doduva
