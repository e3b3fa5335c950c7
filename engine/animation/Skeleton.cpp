#include "engine/animation/Skeleton.h"

#include "engine/core/Log.h"

namespace Engine {
namespace {

constexpr float SameTime = 1e-4f;  // s

void VisitBelow(const SceneObject& object, int parent, const std::function<int(SceneObject&, int)>& visit) {
  for (SceneObject* child : object.Children()) VisitBelow(*child, visit(*child, parent), visit);
}

// Steady between its neighbours: no overshoot, and flat where the movement turns back or rests.
float SlopeBetween(float before, float after, float secondsBefore, float secondsAfter) {
  if (before * after <= 0) return 0;
  const float a = 2 * secondsAfter + secondsBefore, b = secondsAfter + 2 * secondsBefore;
  return (a + b) / (a / before + b / after);
}

}  // namespace

struct Skeleton::Written {
  struct Key {
    float time;
    Vec3 value;
    bool own;  // not taken over from the other side
  };
  Kind kind;
  int bone;
  std::vector<Key> keys;
};

void Skeleton::Build(const SceneObject& root, std::vector<RestPose>& rest) {
  std::erase_if(rest, [](const RestPose& pose) { return !pose.bone; });
  std::unordered_map<const SceneObject*, std::size_t> known;
  for (const RestPose& pose : rest) known.emplace(pose.bone.get(), known.size());
  bones_.clear();
  animated_.clear();
  clips_.clear();
  VisitBelow(root, -1, [&](SceneObject& object, int parent) {
    const std::size_t index = known.emplace(&object, rest.size()).first->second;
    if (index == rest.size())
      rest.push_back({&object, object.LocalPosition(), object.LocalRotation(), object.LocalScale()});
    const RestPose& pose = rest[index];
    Bone bone{&object, parent, pose.position, pose.scale, pose.rotation};
    bone.facing = parent < 0 ? pose.rotation : bones_[static_cast<std::size_t>(parent)].facing * pose.rotation;
    bones_.push_back(bone);
    return static_cast<int>(bones_.size()) - 1;
  });
}

int Skeleton::IndexOf(std::string_view nameOrPath) const {
  const std::size_t slash = nameOrPath.rfind('/');
  const int parent = slash == nameOrPath.npos ? -1 : IndexOf(nameOrPath.substr(0, slash));
  const std::string_view name = slash == nameOrPath.npos ? nameOrPath : nameOrPath.substr(slash + 1);
  for (std::size_t i = 0; i < bones_.size(); ++i) {
    const SceneObject* object = bones_[i].object.get();
    if (object && object->Name() == name && (slash == nameOrPath.npos || (parent >= 0 && bones_[i].parent == parent)))
      return static_cast<int>(i);
  }
  return -1;
}

// A value of one side in the axes of the other side's bone, mirrored at the figure's middle plane. Bones lie along the
// same lines on both sides, so that each axis keeps its value or its opposite.
Vec3 Skeleton::MirrorSigns(Kind kind, int from, int to) const {
  if (kind == Kind::Scale) return One;
  const auto axes = [&](int bone) {
    if (kind == Kind::Position) bone = bones_[static_cast<std::size_t>(bone)].parent;
    return bone < 0 ? glm::mat3(1.0f) : glm::mat3_cast(bones_[static_cast<std::size_t>(bone)].facing);
  };
  const Vec3 mirror = kind == Kind::Position ? Vec3(-1, 1, 1) : Vec3(1, -1, -1);  // a turn mirrors the other way round
  const glm::mat3 fromAxes = axes(from), toAxes = axes(to);
  Vec3 signs;
  for (int i = 0; i < 3; ++i) signs[i] = Sign(Dot(toAxes[i], mirror * fromAxes[i]));
  return signs;
}

void Skeleton::Collect(const Clip& clip, const Clip::Track& track, Kind kind, const std::vector<Clip::Key>& keys,
                       std::vector<Written>& into) const {
  if (keys.empty()) return;
  const std::string otherName = Clip::OtherSide(track.bone);
  const int own = IndexOf(track.bone), other = IndexOf(otherName);
  const auto put = [&](bool mirrored, bool later) {
    const int bone = mirrored ? other : own;
    if (bone < 0) return;
    const Vec3 signs = mirrored && own >= 0 ? MirrorSigns(kind, own, bone) : One;
    auto written = std::find_if(into.begin(), into.end(),
                                [&](const Written& one) { return one.kind == kind && one.bone == bone; });
    if (written == into.end()) written = into.insert(into.end(), {kind, bone, {}});
    for (const Clip::Key& key : keys)
      written->keys.push_back(
          {later ? Repeat(key.time + clip.length / 2, clip.length) : key.time, key.value * signs, !later});
  };
  put(clip.mirrored, false);
  const bool hasBothSides = otherName != track.bone && clip.TrackOf(otherName);
  if (clip.mirrorHalf && !hasBothSides) put(!clip.mirrored, true);
}

int Skeleton::Add(const std::shared_ptr<Clip>& clip) {
  for (std::size_t i = 0; i < clips_.size(); ++i)
    if (clips_[i].clip == clip) return static_cast<int>(i);

  std::vector<Written> written;
  for (const Clip::Track& track : clip->tracks) {
    Collect(*clip, track, Kind::Rotation, track.rotations, written);
    Collect(*clip, track, Kind::Position, track.positions, written);
    Collect(*clip, track, Kind::Scale, track.scales, written);
  }
  if (written.empty() && !clip->tracks.empty())
    Log::Warning(fmt::format("Clip \"{}\" moves no bone here", clip->name),
                 bones_.empty() ? nullptr : bones_[0].object.get());
  Bound bound{clip, {}, {}, {}};
  for (const Clip::Sign& sign : clip->signs) {
    const std::string other = Clip::OtherSide(sign.name);
    bound.signs.push_back({sign.time, clip->mirrored ? other : sign.name});
    if (clip->mirrorHalf)
      bound.signs.push_back({Repeat(sign.time + clip->length / 2, clip->length), clip->mirrored ? sign.name : other});
  }
  for (Written& one : written) AddChannel(bound, one);
  clips_.push_back(std::move(bound));
  return static_cast<int>(clips_.size()) - 1;
}

void Skeleton::AddChannel(Bound& bound, Written& written) {
  Bone& bone = bones_[static_cast<std::size_t>(written.bone)];
  if (!std::exchange(bone.isAnimated, true)) animated_.push_back(written.bone);
  bone.turns |= written.kind == Kind::Rotation;
  bone.moves |= written.kind == Kind::Position;

  auto& keys = written.keys;
  std::sort(keys.begin(), keys.end(), [](const auto& a, const auto& b) { return a.time < b.time; });
  std::size_t kept = 0;  // one for each moment, and what is written for the bone itself before what the other side has
  for (const auto& key : keys) {
    const bool same = kept > 0 && key.time - keys[kept - 1].time < SameTime;
    if (!same) keys[kept++] = key;
    else if (!keys[kept - 1].own) keys[kept - 1] = key;
  }
  keys.resize(kept);

  const int first = static_cast<int>(bound.keys.size()), count = static_cast<int>(keys.size());
  const float length = bound.clip->length;
  const bool loops = bound.clip->loop && count > 1;
  // With keys at both ends of a loop the last one is the first one of the next round, further on by a turn or a stride.
  const bool closed = loops && keys.front().time < SameTime && keys.back().time > length - SameTime;
  const Vec3 stride = closed ? keys.back().value - keys.front().value : Zero;
  const int inRound = closed ? count - 1 : count;
  const auto at = [&](int index) {
    const int round = loops ? FloorToInt(static_cast<float>(index) / static_cast<float>(inRound)) : 0;
    const auto& key = keys[static_cast<std::size_t>(index - round * inRound)];
    return Key{key.time + static_cast<float>(round) * length, key.value + static_cast<float>(round) * stride, {}};
  };
  for (int i = loops ? -1 : 0; i < (loops ? inRound + 1 : count); ++i) {
    Key key = at(i);
    if (loops || (i > 0 && i < count - 1)) {
      const Key before = at(i - 1), after = at(i + 1);
      const float secondsBefore = key.time - before.time, secondsAfter = after.time - key.time;
      for (int axis = 0; axis < 3; ++axis)
        key.slope[axis] =
            SlopeBetween((key.value[axis] - before.value[axis]) / secondsBefore,
                         (after.value[axis] - key.value[axis]) / secondsAfter, secondsBefore, secondsAfter);
    }
    bound.keys.push_back(key);
  }
  bound.channels.push_back({written.kind, written.bone, first, static_cast<int>(bound.keys.size()) - first});
}

Vec3 Skeleton::Sample(const Key* keys, int count, float time) {
  if (count == 1) return keys[0].value;
  int next = 1;
  while (next < count - 1 && keys[next].time <= time) ++next;
  const Key &a = keys[next - 1], &b = keys[next];
  const float seconds = b.time - a.time;
  const float t = Clamp01((time - a.time) / seconds), rest = 1 - t;
  return a.value + (b.value - a.value) * (t * t * (3 - 2 * t)) + (a.slope * rest - b.slope * t) * (seconds * t * rest);
}

void Skeleton::ForSigns(int clip, double from, double to, const std::function<void(const std::string&)>& tell) const {
  const Bound& bound = clips_[static_cast<std::size_t>(clip)];
  for (const Clip::Sign& sign : bound.signs) {
    const double at = sign.time / bound.clip->length;
    if (!bound.clip->loop) {
      if (from <= at && at < to) tell(sign.name);
      continue;
    }
    for (double next = at + std::ceil(from - at); next < to; next += 1) tell(sign.name);
  }
}

void Skeleton::Mix(int clip, double rounds, float share) {
  const Bound& bound = clips_[static_cast<std::size_t>(clip)];
  const double round = bound.clip->loop ? rounds - std::floor(rounds) : Clamp(rounds, 0.0, 1.0);
  const float time = static_cast<float>(round) * bound.clip->length;
  for (const Channel& channel : bound.channels) {
    Bone& bone = bones_[static_cast<std::size_t>(channel.bone)];
    const Vec3 value = Sample(&bound.keys[static_cast<std::size_t>(channel.first)], channel.count, time);
    if (channel.kind == Kind::Rotation) {
      const Quat turn = Euler(value);
      bone.turn += turn * (turn.w < 0 ? -share : share);  // the shorter way from rest
      bone.turned += share;
    } else if (channel.kind == Kind::Position) {
      bone.offset += value * share;
    } else {
      bone.growth += (value - One) * share;
      bone.scales = true;
    }
  }
}

bool Skeleton::Pose() {
  bool whole = true;
  for (const int index : animated_) {
    Bone& bone = bones_[static_cast<std::size_t>(index)];
    SceneObject* object = bone.object.get();
    whole &= object != nullptr;
    if (!object) continue;
    Quat turn = bone.turn;
    turn.w += 1 - bone.turned;
    const Quat rotation =
        bone.rotation * glm::normalize(turn);  // of no length only for opposite half turns: then unturned
    if (bone.turns && bone.moves) object->SetLocalPose(bone.position + bone.offset, rotation);
    else if (bone.turns) object->SetLocalRotation(rotation);
    else if (bone.moves) object->SetLocalPosition(bone.position + bone.offset);
    // Others may resize a bone whose clip doesn't; what a clip has resized goes back once when it is over.
    if (bone.scales || bone.scaled) object->SetLocalScale(bone.scale * (One + bone.growth));

    bone.scaled = bone.scales;
    bone.scales = false;
    bone.turn = Quat(0, 0, 0, 0);
    bone.turned = 0;
    bone.offset = bone.growth = Zero;
  }
  return whole;
}

}  // namespace Engine
