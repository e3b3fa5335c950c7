// What the preferences remember of the progress record: the highest counts ever seen, in case the files are lost or
// set back.
#pragma once

namespace Doduva {

class PlayData;

struct PlayDataMirrorState {
  bool has = false;  // anything was ever mirrored
  int levelIndex = 0;
  int totalBindCount = 0;
  int saveSeq = 0;
  bool unlimited = false;
  int spentBindCount = 0;
  int unlockedMask = 0, unlimitedMask = 0;  // element kinds
  int rewardCount = 0;
};

class PlayDataMirror {
 public:
  static void Write(const PlayData& data);  // throws std::runtime_error when the preferences can't be saved
  static PlayDataMirrorState Read();
  static void Clear();
  static void ClearPurchaseFlags(bool includeUnlocked);  // for developers, as the next one
  static void ClearEconomyHighWater();
};

}  // namespace Doduva
