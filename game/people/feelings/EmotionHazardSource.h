// Something that people are afraid of, on its object: a barrel, a rocket, a heated rail. They eye it while it stands
// there, and panic once its fuse burns.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Emotion {

class EmotionHazardSource : public Component {
 public:
  float idleThreat = 0.3f;  // while nothing happens; 0: nobody minds it
  float fusedThreat = 1;    // while its fuse burns
  bool fused = false;       // it does
  FIELDS(idleThreat, fusedThreat, fused)

  void ConfigureThreat(float idle, float whenFused);
  void MarkExploded();  // over and done with; everybody hears it, once

  bool IsFused() const { return fused && !exploded_; }
  float ThreatLevel() const { return exploded_ ? 0 : fused ? fusedThreat : idleThreat; }
  Vec3 Position() const { return Owner().Position(); }

  void OnEnable() override;
  void OnDisable() override;

 private:
  bool exploded_ = false;
};

}  // namespace Doduva::Emotion
