// Takes people out of play who fall below a line and won't come back: they count as bound, or they drop out, screaming.
#pragma once

#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class FallOutNeutralizer : public Component {
 public:
  static constexpr bool Single = true;
  using Person = Bola::RagdollBindable;

  float fallOutY = -8;               // m, height in the world: well below whoever hangs from the footing
  float scanInterval = 0.2f;         // s
  bool slipFallGuard = false;        // has the next line instead where the feature "SlipFallGuard" is on;
  float slipFallGuardFallOutY = -3;  // not for levels where falling is the fun of it
  bool forfeitOnFallOut = false;     // they drop out instead of counting as bound
  std::shared_ptr<AudioClip> fallScream;
  float fallScreamVolume = 1;
  float bindGraceSeconds = 3;  // from a hit: whoever lets go because of it may still get bound below the line
  FIELDS(fallOutY, scanInterval, slipFallGuard, slipFallGuardFallOutY, forfeitOnFallOut, fallScream, fallScreamVolume,
         bindGraceSeconds)

  float EffectiveFallOutY() const { return lastScanFallOutY_.value_or(fallOutY); }
  int NeutralizedCount() const { return neutralizedCount_; }

  FallOutNeutralizer();
  ~FallOutNeutralizer() override;
  void OnFrame() override;

 private:
  struct Watched {  // who may drop out
    bool startedBelow = false;
    bool forfeited = false;
    float bindStartedAt = -Infinity;  // s of game time
  };
  void Scan();
  Watched& Watch(Person& person, bool isBelow);
  void DropOut(Person& person);

  std::vector<Person*> people_;  // of one scan
  std::unordered_map<Ref<Person>, Watched> watched_;
  float nextScanTime_ = 0;
  int neutralizedCount_ = 0;
  std::optional<float> lastScanFallOutY_;
};

}  // namespace Doduva
