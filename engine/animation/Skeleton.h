// The bones below an animator's object and what clips make of them. Only the animator uses it.
#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/animation/Animator.h"

namespace Engine {

class Skeleton {
 public:
  // Takes all objects below the root as its bones. Those that rest doesn't know yet are at rest now.
  void Build(const SceneObject& root, std::vector<RestPose>& rest);

  // Makes a clip's bones animated ones: from then on every pose writes them. Gives its number here.
  int Add(const std::shared_ptr<Clip>& clip);

  // The clip's signs from one time on to before another. Times are counted in lengths of the clip, through its loops.
  void ForSigns(int clip, double from, double to, const std::function<void(const std::string&)>& tell) const;

  // A pose is mixed of clips, each at its time and with its share; what lacks to a whole is rest.
  void Mix(int clip, double rounds, float share);
  bool Pose();  // writes it and begins the next one; false when a bone is gone

 private:
  enum class Kind { Rotation, Position, Scale };
  struct Bone {
    Ref<SceneObject> object;
    int parent = -1;                       // −1: the animator's own object
    Vec3 position{}, scale{1, 1, 1};       // at rest, as are the next ones
    Quat rotation;                         // in its parent
    Quat facing;                           // in the animator's object
    bool isAnimated = false;               // by any clip, as are the next two
    bool turns = false, moves = false;

    Quat turn{0, 0, 0, 0};                 // the mix: over the rest
    Vec3 offset{}, growth{};
    float turned = 0;                      // share of the mix that has a rotation
    bool scales = false, scaled = false;   // in this mix, in the last one
  };
  struct Key {
    float time = 0;
    Vec3 value{}, slope{};
  };
  struct Channel {
    Kind kind;
    int bone, first, count;  // its keys
  };
  struct Bound {
    std::shared_ptr<Clip> clip;
    std::vector<Channel> channels;
    std::vector<Key> keys;
    std::vector<Clip::Sign> signs;
  };
  struct Written;  // a clip's keys for one bone

  int IndexOf(std::string_view nameOrPath) const;
  Vec3 MirrorSigns(Kind kind, int from, int to) const;
  void Collect(const Clip& clip, const Clip::Track& track, Kind kind, const std::vector<Clip::Key>& keys,
               std::vector<Written>& into) const;
  void AddChannel(Bound& bound, Written& written);
  static Vec3 Sample(const Key* keys, int count, float time);

  std::vector<Bone> bones_;
  std::vector<int> animated_;
  std::vector<Bound> clips_;
};

}  // namespace Engine
