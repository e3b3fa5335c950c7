// Clips made ready for the bones of one kind of figure, all of whom share them.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/Clip.h"

namespace Engine {

class FittedClip {
 public:
  enum class Kind { Rotation, Position, Scale };
  struct Key {
    float time = 0;
    Vec3 value{}, slope{};
  };
  struct Channel {
    int bone = 0;
    std::vector<Key> keys;  // a single one where nothing ever changes
    Vec3 At(float time) const;
  };
  struct Still {
    int bone = 0;
    Quat turn;
  };

  std::shared_ptr<Clip> clip;
  std::vector<Clip::Sign> signs;
  std::vector<Still> held;  // bones that it turns once and for all
  std::vector<Channel> turning, moving, growing;

  bool MovesNothing() const { return held.empty() && turning.empty() && moving.empty() && growing.empty(); }

  // How the turning bones stand at a share of its length, in their order: between two rows of a table. That is much
  // quicker to read than keys and angles, and a crowd does it for hundreds of bones in every frame.
  // Each bone turns there by the shorter way from rest, and by the same one all through the clip: where an arm trembles
  // about a half turn, it would else swing to and fro behind the back while the clip fades.
  struct Between {
    const Quat *from, *to;
    float share;
    Quat operator[](std::size_t i) const { return from[i] * (1 - share) + to[i] * share; }
  };
  Between TurnsAt(float round) const;

 private:
  void Tabulate() const;  // when it is first played: most clips never are
  mutable std::vector<Quat> table_;
  mutable int rows_ = 0;
};

// The bones of a kind of figure at rest.
class BoneTree {
 public:
  struct Bone {
    std::string name;
    int parent = -1;  // −1: the animator's own object
    Quat facing;      // in the animator's object
    bool operator==(const Bone&) const = default;
  };

  static std::shared_ptr<BoneTree> Of(std::vector<Bone> bones);  // the same one for the same bones

  std::shared_ptr<const FittedClip> Fit(const std::shared_ptr<Clip>& clip);

 private:
  struct Written;  // a clip's keys for one bone

  int IndexOf(std::string_view nameOrPath) const;
  Vec3 MirrorSigns(FittedClip::Kind kind, int from, int to) const;
  void Collect(const Clip& clip, const Clip::Track& track, FittedClip::Kind kind, const std::vector<Clip::Key>& keys,
               std::vector<Written>& into) const;
  static void Add(Written& written, FittedClip& to);

  std::vector<Bone> bones_;
  std::vector<std::weak_ptr<const FittedClip>> clips_;  // as long as somebody plays them
};

}  // namespace Engine
