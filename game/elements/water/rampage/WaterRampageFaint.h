// Somebody whom a water rampage puts out of play: they faint in the jet, or once they lie still after a slip.
#pragma once

#include <string>
#include <string_view>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class RagdollBindable;
class WaterRampageProfile;

class WaterRampageFaint : public Component {
 public:
  static constexpr bool Single = true;

  static WaterRampageFaint& For(const RagdollBindable& person);
  static bool IsFainted(const RagdollBindable& person);
  static bool WillFaint(const RagdollBindable& person);  // once he lies still
  // False for somebody bound, or out of play already.
  static bool Faint(RagdollBindable& person, std::string_view cause);

  void BeginTripWatch(const WaterRampageProfile& common);  // faints as soon as they lie still
  bool CanBeginTripWatch() const { return !fainted_ && !watching_; }
  const std::string& Cause() const { return cause_; }

  static bool ShouldFaintAfterTrip(bool lyingDown, float settledSeconds, float elapsedSeconds, float settleSeconds,
                                   float maxSeconds) {
    return elapsedSeconds >= maxSeconds || (lyingDown && settledSeconds >= settleSeconds);
  }

  void OnPhysicsStep() override;

 private:
  bool fainted_ = false, watching_ = false;
  std::string cause_;
  float watchElapsed_ = 0, settledElapsed_ = 0;                 // s
  float settleSpeed_ = 0, settleSeconds_ = 0, maxSeconds_ = 0;  // m/s, s
};

}  // namespace Doduva::Bola
