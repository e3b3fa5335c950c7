// Makes a rope follow the moving body on which it is still being wound. The rope's shape is planned at the hit,
// while the person goes on swaying, falling and kicking; the skin ties that shape to the bones.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/base/Maths.h"

namespace Doduva::Bola {
struct VerticalLoopSkinBone;
}

namespace Doduva::Bola::Sim {

using Engine::Quat;
using Engine::Vec3;
class IVerticalLoopBoneSource;
class WrapPath;

class VerticalLoopLiveSkin {
 public:
  // For a vertical loop. Like the next, it needs a path that has no live skin yet; nothing without a source or
  // without bones near the rope.
  static std::shared_ptr<VerticalLoopLiveSkin> Build(const WrapPath& path,
                                                     std::shared_ptr<const IVerticalLoopBoneSource> source);
  // For the tangled ends of a coil.
  static std::shared_ptr<VerticalLoopLiveSkin> BuildTangle(const WrapPath& path,
                                                           std::shared_ptr<const IVerticalLoopBoneSource> source);

  int SkinnedCount() const { return skinnedCount_; }  // points of the rope that had a bone to follow at first

  void Refresh();  // once a physics step, while the rope wraps and settles

  // Each is nothing where the rope has no bone to follow.
  std::optional<Vec3> TryEval(int side, float s) const;
  std::optional<Vec3> TryRotate(int side, float s, Vec3 restTangent) const;
  std::optional<Quat> TryGetDelta(int bone) const;  // the bone's turn since the skin was built

 private:
  static constexpr int MaxBones = 16, Influences = 3;

  struct Influence {
    int bone = -1;
    float weight = 0;
    Vec3 local{};  // the rope point seen from the bone
  };
  struct Sample {
    std::array<Influence, Influences> influences;
    Vec3 current{};
    int dominant = -1;  // the bone that turns the rope here
    bool valid = false;
  };
  struct Side {
    std::vector<Sample> samples;
    float from = 0, spacing = 0;  // rope length to the first sample and between two
  };
  struct Bone {
    Quat rest{};
    Engine::Pose pose{};
    bool hasPose = false, used = false;
  };
  struct Place {
    const Sample &below, &above;
    float t;
  };

  explicit VerticalLoopLiveSkin(std::shared_ptr<const IVerticalLoopBoneSource> source);
  static std::shared_ptr<VerticalLoopLiveSkin> Build(const WrapPath& path,
                                                     std::shared_ptr<const IVerticalLoopBoneSource> source,
                                                     std::array<float, 2> from);
  void SkinSide(const WrapPath& path, int side, float from, std::span<const VerticalLoopSkinBone> segments);
  std::optional<Place> Locate(int side, float s) const;

  std::shared_ptr<const IVerticalLoopBoneSource> source_;
  std::array<Side, 2> sides_;
  std::array<Bone, MaxBones> bones_;
  int skinnedCount_ = 0;
};

}  // namespace Doduva::Bola::Sim
