// Movement as text: keys for each bone.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Assets.h"

namespace Engine {

// Written by hand: docs/clips.md. All values lie over the bone at rest, as its template has it.
class Clip : public Asset {
 public:
  struct Key {
    float time = 0;  // s
    Vec3 value{};
  };
  struct Track {
    std::string bone;            // name, or path below the animator's object
    std::vector<Key> rotations;  // Euler degrees about the bone's own axes; a full turn is 360
    std::vector<Key> positions;  // m, in the parent's space; without keys the clip leaves them alone
    std::vector<Key> scales;     // factors
  };
  struct Sign {
    float time = 0;
    std::string name;
  };  // tells a component beside the animator that something happens

  float length = 1;  // s
  bool loop = true;
  bool mirrorHalf = false;  // every key and sign holds for the other side too, mirrored, half the length later
  bool mirrored = false;    // the whole clip is played with left and right exchanged
  std::vector<Track> tracks;
  std::vector<Sign> signs;

  void Read(std::string_view text) override;
  std::shared_ptr<Clip> Mirrored() const;

  const Track* TrackOf(std::string_view bone) const;
  // "Left_Hand" for "Right_Hand", "toe.L" for "toe.R"; the name itself for what has no side.
  static std::string OtherSide(std::string_view name);
};

}  // namespace Engine
