// The bones below an animator's object and what clips make of them. Only the animator uses it.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/animation/FittedClip.h"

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
  struct Bone {
    Ref<SceneObject> object;
    Vec3 position{}, scale{1, 1, 1};  // at rest, as is the next one
    Quat rotation;
    bool isAnimated = false;  // by any clip, as are the next two
    bool turns = false, moves = false;
    bool scales = false, scaled = false;  // in this mix, in the last one
  };
  struct Mixed {  // over the rest
    Quat turn{0, 0, 0, 0};
    float turned = 0;  // share of the mix that has a rotation
    Vec3 offset{}, growth{};
  };
  std::vector<Bone> bones_;
  std::vector<Mixed> mixed_;          // of each bone
  std::vector<BoneTree::Bone> kind_;  // as they were at first
  std::vector<int> animated_;
  std::shared_ptr<BoneTree> tree_;  // none before the first clip
  std::vector<std::shared_ptr<const FittedClip>> clips_;
};

}  // namespace Engine
