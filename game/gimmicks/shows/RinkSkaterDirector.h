// Skaters who glide over the ice, each in a showy pose and in a lane of his own, from one place to the next where the
// camera sees them. Their own gait is Idle.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

class RinkSkaterDirector : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 150;

  struct Skater {
    Ref<ActiveRagdoll::RagdollWalker> walker;
    float depthMin = 4.5f, depthMax = 11;  // m before a camera in LevelFraming's place
    FIELDS(walker, depthMin, depthMax)
  };
  std::vector<Skater> skaters;
  ActiveRagdoll::PoseIndex poseFirstIndex = "ShowSwallow";
  int poseCount = 7;                // from that one on
  float skateSpeed = 0.85f;         // m/s
  float turnSpeedDeg = 140;         // degrees/s; slower than TurnRadius allows, a skater would circle for ever
  float arriveRadius = 0.45f;       // m
  float minHopDistance = 1.2f;      // m to the next place
  float applyDelaySeconds = 0.25f;  // until they pose
  FIELDS(skaters, poseFirstIndex, poseCount, skateSpeed, turnSpeedDeg, arriveRadius, minHopDistance, applyDelaySeconds)

  int AssignedPose(int index) const { return ways_[static_cast<std::size_t>(index)].pose; }  // −1: none yet
  Vec3 Destination(int index) const { return ways_[static_cast<std::size_t>(index)].destination; }

  static float MaxAbsSkateX(float depth);  // m to either side that one sees at that depth
  static Vec3 ClampToLane(Vec3 world, float depthMin, float depthMax);
  static float TurnRadius(float speed, float turnDegPerSec) { return speed / (turnDegPerSec * DegToRad); }

  void OnStart() override;
  void OnFrame() override;

 private:
  struct Way {
    Vec3 destination{};
    int pose = -1;
  };
  void Pose();
  void Glide(const Skater& skater, Way& way) const;
  Vec3 NextPlace(const Skater& skater, Vec3 from) const;

  std::vector<Way> ways_;  // one for each skater
};

}  // namespace Doduva
