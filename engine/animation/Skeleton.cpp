/*
 * Poses scene objects as a weighted mix of clips laid over their rest poses. Build lists the bones
 * and must come first; Add fits a clip to them and returns the index that ForSigns and Mix take.
 * Mix adds a clip's turns, offsets and growth by its share, and Pose then writes the sums to the
 * objects and clears them. A new Build forgets the clips, so indices from before no longer count.
 */
#include "engine/animation/Skeleton.h"

#include "engine/core/Log.h"

namespace Engine {
namespace {

// Depth first, a parent before its children, so that visit's result can serve as their parent; the
// root itself is not visited.
void VisitBelow(const SceneObject& object, int parent, const std::function<int(SceneObject&, int)>& visit) {
  for (SceneObject* child : object.Children()) VisitBelow(*child, visit(*child, parent), visit);
}

}  // namespace

void Skeleton::Build(const SceneObject& root, std::vector<RestPose>& rest) {
  std::erase_if(rest, [](const RestPose& pose) { return !pose.bone; });
  std::unordered_map<const SceneObject*, std::size_t> known;
  // The size before insertion is the pose's index, as long as no bone is listed twice.
  for (const RestPose& pose : rest) known.emplace(pose.bone.get(), known.size());
  bones_.clear();
  animated_.clear();
  clips_.clear();
  kind_.clear();
  tree_.reset();
  VisitBelow(root, -1, [&](SceneObject& object, int parent) {
    const std::size_t index = known.emplace(&object, rest.size()).first->second;
    if (index == rest.size())
      rest.push_back({&object, object.LocalPosition(), object.LocalRotation(), object.LocalScale()});
    // The recorded pose counts, not the present one: the object may be in the middle of a
    // movement.
    const RestPose& pose = rest[index];
    bones_.push_back({&object, pose.position, pose.scale, pose.rotation});
    const Quat outer = parent < 0 ? Quat() : kind_[static_cast<std::size_t>(parent)].facing;
    kind_.push_back({object.Name(), parent, outer * pose.rotation});
    return static_cast<int>(bones_.size()) - 1;
  });
  mixed_.assign(bones_.size(), {});
}

int Skeleton::Add(const std::shared_ptr<Clip>& clip) {
  // Moves kind_ away, so this happens once per Build, with the first clip.
  if (!tree_) tree_ = BoneTree::Of(std::move(kind_));
  const auto fitted = tree_->Fit(clip);
  if (const auto known = std::find(clips_.begin(), clips_.end(), fitted); known != clips_.end())
    return static_cast<int>(known - clips_.begin());
  if (fitted->MovesNothing() && !clip->tracks.empty())
    Log::Warning(fmt::format("Clip \"{}\" moves no bone here", clip->name),
                 bones_.empty() ? nullptr : bones_[0].object.get());
  const auto animate = [&](int index) -> Bone& {
    Bone& bone = bones_[static_cast<std::size_t>(index)];
    // Lists a bone once, however many clips animate it.
    if (!std::exchange(bone.isAnimated, true)) animated_.push_back(index);
    return bone;
  };
  for (const FittedClip::Still& one : fitted->held) animate(one.bone).turns = true;
  for (const FittedClip::Channel& one : fitted->turning) animate(one.bone).turns = true;
  for (const FittedClip::Channel& one : fitted->moving) animate(one.bone).moves = true;
  for (const FittedClip::Channel& one : fitted->growing) animate(one.bone);
  clips_.push_back(fitted);
  return static_cast<int>(clips_.size()) - 1;
}

void Skeleton::ForSigns(int clip, double from, double to, const std::function<void(const std::string&)>& tell) const {
  const FittedClip& fitted = *clips_[static_cast<std::size_t>(clip)];
  for (const Clip::Sign& sign : fitted.signs) {
    const double at = sign.time / fitted.clip->length;
    if (!fitted.clip->loop) {
      if (from <= at && at < to) tell(sign.name);
      continue;
    }
    // Begins with the first time at or after from: a sign at 0.25, asked for 1.9 to 2.3 rounds, is
    // told at 0.25 + 2 = 2.25. The end is left out, so adjoining spans don't tell a sign twice.
    for (double next = at + std::ceil(from - at); next < to; next += 1) tell(sign.name);
  }
}

void Skeleton::Mix(int clip, double rounds, float share) {
  const FittedClip& fitted = *clips_[static_cast<std::size_t>(clip)];
  // 2.25 rounds give 0.25 in a loop, while a clip that doesn't loop stays at its end.
  const float round = static_cast<float>(fitted.clip->loop ? rounds - std::floor(rounds) : Clamp(rounds, 0.0, 1.0));
  const float time = round * fitted.clip->length;
  const auto mixed = [&](int bone) -> Mixed& { return mixed_[static_cast<std::size_t>(bone)]; };
  const auto turn = [&](int bone, const Quat& by) {
    Mixed& mix = mixed(bone);
    mix.turn += by * share;
    mix.turned += share;
  };
  for (const FittedClip::Still& one : fitted.held) turn(one.bone, one.turn);
  const FittedClip::Between turns = fitted.TurnsAt(round);
  for (std::size_t i = 0; i < fitted.turning.size(); ++i) turn(fitted.turning[i].bone, turns[i]);
  for (const FittedClip::Channel& one : fitted.moving) mixed(one.bone).offset += one.At(time) * share;
  for (const FittedClip::Channel& one : fitted.growing) {
    // Only the difference from 1 is summed: a factor of 1.2 at a share of 0.5 makes the bone 1.1
    // times its size.
    mixed(one.bone).growth += (one.At(time) - One) * share;
    bones_[static_cast<std::size_t>(one.bone)].scales = true;
  }
}

bool Skeleton::Pose() {
  bool whole = true;
  for (const int index : animated_) {
    Bone& bone = bones_[static_cast<std::size_t>(index)];
    SceneObject* object = bone.object.get();
    whole &= object != nullptr;
    if (!object) continue;
    const Mixed mix = std::exchange(mixed_[static_cast<std::size_t>(index)], {});
    Quat turn = mix.turn;
    // What the shares leave open goes to no turn at all: when they sum to 0.75, w gains 0.25 and
    // the bone is drawn towards rest.
    turn.w += 1 - mix.turned;
    const Quat rotation =
        bone.rotation * glm::normalize(turn);  // of no length only for opposite half turns: then unturned
    // Only what some added clip drives is written, so a bone that just turns keeps a position set
    // by others.
    if (bone.turns && bone.moves)
      object->SetLocalPose(bone.position + mix.offset, rotation);
    else if (bone.turns)
      object->SetLocalRotation(rotation);
    else if (bone.moves)
      object->SetLocalPosition(bone.position + mix.offset);
    // Others may resize a bone whose clip doesn't; what a clip has resized goes back once when it is over.
    if (bone.scales || bone.scaled) object->SetLocalScale(bone.scale * (One + mix.growth));

    bone.scaled = bone.scales;
    bone.scales = false;
  }
  return whole;
}

}  // namespace Engine
