// Electricity that runs along cables: lines of light slide toward the machine, sparks leap where the first passes. It
// does nothing there; whoever sends it asks how long it takes.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/gimmicks/Polyline.h"
#include "game/gimmicks/SparkTrain.h"

namespace Doduva {

class CableSurge : public Component {
 public:
  std::vector<Ref<LineRenderer>> cables;  // one after the other
  int branchStartIndex = -1;  // from this one on they run side by side from where those before it end; −1: none do
  float speed = 14;           // m/s
  Ref<SceneObject> sparkFxPrefab;
  std::shared_ptr<Bola::BolaElementDefinition> element;  // the electric one
  float sparkScale = 0.2f;
  float sparkSpacing = 0.6f;   // m
  float sparkLifetime = 0.5f;  // s
  int litSparks = 3;           // the first of the first pulse
  Ref<LineRenderer> glow;      // below this object, in the world's space; four times as wide as a cable looks good
  float glowLength = 1.5f;     // m
  int pulseCount = 8;
  float pulseInterval = 0.25f;     // s
  int pulseCountPerStage = 0;      // more for each stage above the first
  float speedPerStage = 0;         // m/s, likewise
  float trainSparkSpacing = 1.5f;  // m, of the pulses after the first
  FIELDS(cables, branchStartIndex, speed, sparkFxPrefab, element, sparkScale, sparkSpacing, sparkLifetime, litSparks,
         glow, glowLength, pulseCount, pulseInterval, pulseCountPerStage, speedPerStage, trainSparkSpacing)

  // To the end of that cable; past the last it is the last.
  void Run(int throughCableIndex, int stage = 1);
  float TravelSeconds(int throughCableIndex, int stage = 1) const;  // until the first pulse is there

  int ActivePulseCount() const { return static_cast<int>(pulses_.size()); }
  const std::vector<SparkTrain::Spark>& WaitingSparks() const { return sparks_.Waiting(); }

  void OnFrame() override;
  void OnDisable() override;

 private:
  struct Pulse {
    Polyline way;
    float start, speed;                                             // s of game time, m/s
    float Front(float now) const { return (now - start) * speed; }  // m
  };

  bool IsBranched(int through) const { return branchStartIndex >= 0 && through >= branchStartIndex; }
  Polyline Joined(int first, int last) const;
  float SpeedFor(int stage) const;
  void Send(const Polyline& way, float start, float speed, int pulse, bool skipsFirstSpark);
  void ShowGlows();
  LineRenderer& Glow(std::size_t index);

  std::vector<Pulse> pulses_;
  SparkTrain sparks_;
  std::vector<Ref<LineRenderer>> glows_;
};

}  // namespace Doduva
