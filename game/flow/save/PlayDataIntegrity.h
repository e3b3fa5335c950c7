// The signature of the progress record.
#pragma once

#include <string>

#include "game/flow/save/PlayDataLoadOutcome.h"

namespace Doduva {

class PlayData;

class PlayDataIntegrity {
 public:
  static constexpr int CurrentSigVersion = 1;

  static std::string BuildPayload(const PlayData& data);  // what is signed, as text
  static std::string Sign(const PlayData& data, const std::string& key);
  static PlayDataSigVerdict Verify(const PlayData& data, const std::string& key);
};

}  // namespace Doduva
