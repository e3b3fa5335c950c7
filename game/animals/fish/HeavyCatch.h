// A shark on somebody's line. Once the angler is bound it pulls him off the shore, drags him along the surface and
// dives away with him. He is moved by the line alone; on the surface he floats.
#pragma once

#include <vector>

#include "engine/core/Object.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/animals/fish/FishingMath.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class DragDustEmitter;
class HookedFish;
class RagdollRopeTension;

struct HeavyCatchSettings {
  // ---- Out to sea. m, m/s, s
  float pullSwimSpeed = 2.5f;
  float pullAccel = 6;  // m/s²
  float maxDivePitchDeg = 35;
  float pullOutDistance = 2;  // from the swim centre out to sea
  float pullOutEaseDistance = 0.8f;
  float shoreMargin = 0.15f;       // that his hips have to be beyond the shore
  float submergeDepth = 0.35f;     // that they have to be under water
  float submergedShowSeconds = 1;  // from there on until the level goes on

  // ---- Along the shore, in a lane about the swim centre
  float dragLaneOffshore = -0.9f;        // m out to sea
  float dragLaneAlongBias = 1.1f;        // m along the shore
  float dragLaneOffshoreDrift = 0.08f;   // m out to sea for each m along; more drags him out of the picture,
  float escapeDiveOffshoreDrift = 0.3f;  // but not once he is under water
  float dragSwimSpeed = 2.4f;
  float dragSteerDegPerSec = 260;
  float dragTurnSpeedScale = 0.5f;  // 0.1..1 of its speed in sharp bends
  float dragWeaveAmplitude = 0;     // m to either side,
  float dragWeaveWavelength = 6;    // every so many m
  float dragRestLength = 1.8f;      // of the line; 0: as it is
  float dragTensionAccel = 14;      // m/s² at the rod; 0: as it is
  float surfaceDragSeconds = 6;
  float dragShowSeconds = 1.2f;       // of these until the level goes on
  float pullOutBudgetSeconds = 3;     // that the way to the shore takes,
  float gateTimeoutSlack = 3;         // and more until the level waits no longer
  Ref<SceneObject> dragSplashPrefab;  // plays once

  // ---- Down
  float submergedTensionOffDelay = 0.5f;
  float submergedSpeedScale = 0.5f;

  FIELDS(pullSwimSpeed, pullAccel, maxDivePitchDeg, pullOutDistance, pullOutEaseDistance, shoreMargin, submergeDepth,
         submergedShowSeconds, dragLaneOffshore, dragLaneAlongBias, dragLaneOffshoreDrift, escapeDiveOffshoreDrift,
         dragSwimSpeed, dragSteerDegPerSec, dragTurnSpeedScale, dragWeaveAmplitude, dragWeaveWavelength, dragRestLength,
         dragTensionAccel, surfaceDragSeconds, dragShowSeconds, pullOutBudgetSeconds, gateTimeoutSlack,
         dragSplashPrefab, submergedTensionOffDelay, submergedSpeedScale)
};

class HeavyCatch {
 public:
  explicit HeavyCatch(HookedFish& fish) : fish_(fish) {}

  void Begin();         // its angler is bound
  void Step(float dt);  // until the end of the level

 private:
  void PullOut(float dt);
  void DragAlong(float dt);
  void Dive(float dt, float speed);
  void Drive(Vec3 to, float speed, float ease, float dt);
  void Accelerate(Vec3 velocity, float dt);

  void BeginSurfaceDrag();
  void TightenLine();
  void BeginSplashes();
  void Sink(float dt);
  void SetFloating(bool floating) const;

  // The angler, and whoever is tied up with him
  std::vector<Bola::RagdollBindable*> Dragged() const;
  Vec3 Hips() const;
  Vec3 AlongShore() const;
  Vec3 LaneCenter() const;

  HookedFish& fish_;
  Ref<RagdollRopeTension> tension_;
  Ref<DragDustEmitter> splashes_;
  Vec3 heading_{0, 0, 1};          // over the water
  float arc_ = 0, weaveFrom_ = 0;  // m along the lane
  float submergedTimer_ = 0;       // s
};

}  // namespace Doduva
