/*
 * Samples the planned path at even steps and stores each sample as weighted points local to the
 * bones near it. Refresh puts the samples together again from the bones' present poses, and the
 * queries read the samples as the last Refresh left them. The constructor has to take the poses
 * before SkinSide runs, since the local points are measured from them.
 */
#include "game/rope/loop/VerticalLoopLiveSkin.h"

#include <algorithm>

#include "game/rope/coil/WrapPath.h"
#include "game/rope/loop/IVerticalLoopBoneSource.h"
#include "game/rope/loop/VerticalLoopSkin.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

constexpr float SampleSpacing = 0.015f;  // metres of rope
// Reached at about 9 m of rope; a longer side keeps this many samples and sets them wider apart.
constexpr int MaxSamplesPerSide = 600;
constexpr int MaxSegments = 12;

// Where a side's coil goes over into its tangle.
float TangleFrom(const WrapPath& path, int side) {
  // Infinity marks a side without a tangle, which Build then leaves unskinned.
  return path.BlendTangleOf(side) && path.HelixSMax(side) < path.sMax[side] ? path.HelixSMax(side) : Infinity;
}

}  // namespace

std::shared_ptr<VerticalLoopLiveSkin> VerticalLoopLiveSkin::Build(
    const WrapPath& path, std::shared_ptr<const IVerticalLoopBoneSource> source) {
  return path.IsLoop() ? Build(path, std::move(source), {0.0f, 0.0f}) : nullptr;
}

std::shared_ptr<VerticalLoopLiveSkin> VerticalLoopLiveSkin::BuildTangle(
    const WrapPath& path, std::shared_ptr<const IVerticalLoopBoneSource> source) {
  if (path.IsLoop() || !path.BlendFrame()) return nullptr;
  return Build(path, std::move(source), {TangleFrom(path, 0), TangleFrom(path, 1)});
}

std::shared_ptr<VerticalLoopLiveSkin> VerticalLoopLiveSkin::Build(const WrapPath& path,
                                                                  std::shared_ptr<const IVerticalLoopBoneSource> source,
                                                                  std::array<float, 2> from) {
  if (!source) return nullptr;
  std::array<VerticalLoopSkinBone, MaxSegments> segments;
  const int segmentCount = source->CollectLiveSkinBones(segments);
  if (segmentCount <= 0) return nullptr;

  // The constructor is private and out of reach for make_shared, so a temporary is built here and
  // moved in.
  auto skin = std::make_shared<VerticalLoopLiveSkin>(VerticalLoopLiveSkin(std::move(source)));
  const std::span<const VerticalLoopSkinBone> bones(segments.data(), segmentCount);
  for (int side = 0; side < 2; ++side)
    if (from[side] != Infinity) skin->SkinSide(path, side, from[side], bones);
  // A skin in which no sample found a bone is dropped, so that the caller gets null and not a skin
  // that never answers.
  return skin->skinnedCount_ > 0 ? skin : nullptr;
}

VerticalLoopLiveSkin::VerticalLoopLiveSkin(std::shared_ptr<const IVerticalLoopBoneSource> source)
    : source_(std::move(source)) {
  for (int i = 0; i < MaxBones; ++i) {
    const std::optional<Pose> pose = source_->TryGetBonePose(i);
    bones_[i].hasPose = pose.has_value();
    if (pose) bones_[i].pose = *pose;
    bones_[i].rest = bones_[i].pose.rotation;
  }
}

void VerticalLoopLiveSkin::SkinSide(const WrapPath& path, int side, float from,
                                    std::span<const VerticalLoopSkinBone> segments) {
  const float length = std::max(0.0f, path.sMax[side]) - from, falloff = source_->LiveSkinFalloff();
  // A length of 0.1 m gives 7 steps and so 8 samples, 0.0143 m apart. Two is the least because
  // Locate needs a sample on either side of a point.
  const int count = Clamp(CeilToInt(length / SampleSpacing) + 1, 2, MaxSamplesPerSide);
  Side& skin = sides_[side];
  skin.from = from;
  skin.spacing = length / static_cast<float>(count - 1);
  skin.samples.resize(count);

  for (int i = 0; i < count; ++i) {
    Sample& sample = skin.samples[i];
    sample.current = path.Eval(side, from + skin.spacing * static_cast<float>(i));
    const VerticalLoopSkin::Weights weights = VerticalLoopSkin::Weigh(sample.current, segments, falloff);
    for (int j = 0; j < weights.count; ++j) {
      const int b = weights.bones[j];
      // A skipped bone leaves its slot at −1, which Refresh passes over. The weights needn't add
      // up to 1 for that reason.
      if (b < 0 || b >= MaxBones || !bones_[b].hasPose) continue;
      sample.influences[j] = {b, weights.weights[j], bones_[b].pose.ToLocal(sample.current)};
      bones_[b].used = true;
      // The first usable bone in the order Weigh gives them.
      if (sample.dominant < 0) sample.dominant = b;
    }
    sample.valid = sample.dominant >= 0;
    skinnedCount_ += sample.valid ? 1 : 0;
  }
}

void VerticalLoopLiveSkin::Refresh() {
  for (int i = 0; i < MaxBones; ++i) {
    if (!bones_[i].used) continue;
    const std::optional<Pose> pose = source_->TryGetBonePose(i);
    // A bone that has lost its pose drops out of the averages but stays marked as used, so it
    // counts again if the pose comes back.
    bones_[i].hasPose = pose.has_value();
    if (pose) bones_[i].pose = *pose;
  }
  for (Side& side : sides_) {
    for (Sample& sample : side.samples) {
      Vec3 sum{};
      float weight = 0.0f;
      for (const Influence& influence : sample.influences) {
        if (influence.bone < 0 || !bones_[influence.bone].hasPose) continue;
        sum += bones_[influence.bone].pose.ToWorld(influence.local) * influence.weight;
        weight += influence.weight;
      }
      sample.valid = weight > 1e-6f;
      // Dividing by the weight found keeps the point on the body when a bone is missing. With
      // weights 0.6 and 0.3 left of three, the two count for 2/3 and 1/3; undivided, the sum would
      // slide toward the world's origin.
      if (sample.valid) sample.current = sum / weight;
    }
  }
}

std::optional<VerticalLoopLiveSkin::Place> VerticalLoopLiveSkin::Locate(int side, float s) const {
  const Side& skin = sides_[side];
  if (skin.samples.empty()) return std::nullopt;
  const float last = static_cast<float>(skin.samples.size() - 1);
  const float at = Clamp((s - skin.from) / std::max(skin.spacing, 1e-6f), 0.0f, last);
  // Stops one short of the last sample so that there is one above. Of 8 samples, the rope's end
  // gives below = 6 and t = 1. Lengths outside the skinned stretch get its nearest end.
  const int below = static_cast<int>(std::fmin(at, last - 1.0f));
  const Place place{skin.samples[below], skin.samples[below + 1], at - static_cast<float>(below)};
  return place.below.valid && place.above.valid ? std::optional(place) : std::nullopt;
}

std::optional<Vec3> VerticalLoopLiveSkin::TryEval(int side, float s) const {
  const std::optional<Place> place = Locate(side, s);
  if (!place) return std::nullopt;
  return LerpUnclamped(place->below.current, place->above.current, place->t);
}

std::optional<Vec3> VerticalLoopLiveSkin::TryRotate(int side, float s, Vec3 restTangent) const {
  const std::optional<Place> place = Locate(side, s);
  if (!place) return std::nullopt;
  // Turns aren't blended: the nearer sample's dominant bone decides, so the turn may change
  // halfway between two samples.
  const std::optional<Quat> delta = TryGetDelta(place->t < 0.5f ? place->below.dominant : place->above.dominant);
  return delta ? std::optional(*delta * restTangent) : std::nullopt;
}

std::optional<Quat> VerticalLoopLiveSkin::TryGetDelta(int bone) const {
  if (bone < 0 || bone >= MaxBones || !bones_[bone].used || !bones_[bone].hasPose) return std::nullopt;
  // Takes the rest rotation off first and then applies the present one, which gives a turn in
  // world space: identity while the bone is as it was at the build.
  return bones_[bone].pose.rotation * Inverse(bones_[bone].rest);
}

}  // namespace Doduva::Bola::Sim
