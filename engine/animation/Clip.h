// Movement as text: keys for each bone.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/core/Assets.h"

namespace Engine {

// Written by hand: docs/clips.md. Times in seconds, rotations as Euler degrees over the bone's own rest rotation.
class Clip : public Asset {
 public:
  struct Track {
    std::string bone;  // name, or path below the animator's object
    std::vector<std::pair<float, Quat>> rotations;   // local, absolute
    std::vector<std::pair<float, Vec3>> positions;   // local; none when the clip leaves them alone
    std::vector<std::pair<float, Vec3>> scales;
  };
  struct Sign { float time = 0; std::string name; };  // tells a component beside the animator that something happens

  float length = 1;  // s
  bool loop = true;
  std::vector<Track> tracks;
  std::vector<Sign> signs;

  void Read(std::string_view text) override;
  std::shared_ptr<Clip> Mirrored() const;  // "Left_" and "Right_" bones exchanged
};

// What a skeleton's bones look like at one moment of a clip, to be mixed.
struct BonePose {
  Vec3 position{};
  Quat rotation;
  Vec3 scale{1, 1, 1};
  bool hasPosition = false, hasRotation = false, hasScale = false;
};

}  // namespace Engine
