// What a water rampage does to people: whoever slips on a puddle, is hit by the jet, or spouts it. One lives as long as
// a jet, or for one slip.
#pragma once

#include "engine/base/Random.h"
#include "game/Names.h"

namespace Doduva::Bola {

class RagdollBindable;
class WaterRampageProfile;
struct MouthJetProfile;

struct WaterRampageTripContext {
  RagdollBindable& target;
  int eventId;  // of the puddle
  const WaterRampageProfile& common;
};

struct WaterRampageJetHitContext {
  RagdollBindable& victim;
  Vec3 dir;               // of the jet
  float distance, range;  // m
  bool firstHit;          // by this jet
  bool fainted;
  const WaterRampageProfile& common;
};

struct WaterRampageBoundContext {
  RagdollBindable& bindable;
  Vec3 mouthOrigin, mouthDir;
  Vec3 thrustDir;    // unit, horizontal, away from the jet
  float ramp01;      // of its strength
  float jetElapsed;  // s
  Vec3 basePos;      // where it began
  RandomStream& rng;
  const MouthJetProfile& jet;
};

class IWaterRampageArm {
 public:
  virtual ~IWaterRampageArm() = default;
  virtual void OnTrip(const WaterRampageTripContext& trip) = 0;
  virtual void OnJetHit(const WaterRampageJetHitContext& hit) = 0;            // each physics step
  virtual void ApplyBoundRecoil(const WaterRampageBoundContext& bearer) = 0;  // likewise
};

}  // namespace Doduva::Bola
