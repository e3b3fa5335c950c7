/*
 * Turns a clip's hand-written keys into curves and tables for one set of bones, so that figures
 * with equal bones share the work. BoneTree::Of finds or makes the shared tree. Fit sends the
 * tracks through Collect, which picks the bones and mirrors values, and then through Add, which
 * thins out the keys, works out slopes and sorts the results by kind. Channel::At evaluates a
 * curve directly, while turning bones are read from a table that TurnsAt fills on its first call.
 * Both caches hold weak pointers, so they keep neither trees nor fitted clips alive.
 */
#include "engine/animation/FittedClip.h"

namespace Engine {

using Kind = FittedClip::Kind;

namespace {

constexpr float SameTime = 1e-4f;  // s

// Steady between its neighbours: no overshoot, and flat where the movement turns back or rests.
float SlopeBetween(float before, float after, float secondsBefore, float secondsAfter) {
  if (before * after <= 0) return 0;
  // A weighted harmonic mean that leans to the slower side and the shorter interval: slopes of 10
  // and 30 over equal times give 15, not 20.
  const float a = 2 * secondsAfter + secondsBefore, b = secondsAfter + 2 * secondsBefore;
  return (a + b) / (a / before + b / after);
}

// A quaternion and its negative are the same rotation but add up differently when clips are mixed.
// A turn of 270° has w below 0 and becomes 90° the other way.
Quat ShorterWay(Quat turn) { return turn.w < 0 ? -turn : turn; }

}  // namespace

struct BoneTree::Written {
  struct Key {
    float time;
    Vec3 value;
    bool own;  // not taken over from the other side
  };
  Kind kind;
  int bone;
  std::vector<Key> keys;
};

std::shared_ptr<BoneTree> BoneTree::Of(std::vector<Bone> bones) {
  static std::vector<std::weak_ptr<BoneTree>> known;
  std::erase_if(known, [](const auto& tree) { return tree.expired(); });
  for (const auto& one : known)
    if (auto tree = one.lock(); tree->bones_ == bones) return tree;
  const auto tree = std::make_shared<BoneTree>();
  tree->bones_ = std::move(bones);
  known.push_back(tree);
  return tree;
}

int BoneTree::IndexOf(std::string_view nameOrPath) const {
  const std::size_t slash = nameOrPath.rfind('/');
  const int parent = slash == nameOrPath.npos ? -1 : IndexOf(nameOrPath.substr(0, slash));
  const std::string_view name = slash == nameOrPath.npos ? nameOrPath : nameOrPath.substr(slash + 1);
  for (std::size_t i = 0; i < bones_.size(); ++i) {
    // A parent that wasn't found is −1, just like the parent of bones directly below the
    // animator's object; without parent >= 0 a wrong path could match one of those.
    if (bones_[i].name == name && (slash == nameOrPath.npos || (parent >= 0 && bones_[i].parent == parent)))
      return static_cast<int>(i);
  }
  return -1;
}

// A value of one side in the axes of the other side's bone, mirrored at the figure's middle plane. Bones lie along the
// same lines on both sides, so that each axis keeps its value or its opposite.
Vec3 BoneTree::MirrorSigns(Kind kind, int from, int to) const {
  if (kind == Kind::Scale) return One;
  const auto axes = [&](int bone) {
    // Positions are in the parent's space, so its axes count, not the bone's own.
    if (kind == Kind::Position) bone = bones_[static_cast<std::size_t>(bone)].parent;
    return bone < 0 ? glm::mat3(1.0f) : glm::mat3_cast(bones_[static_cast<std::size_t>(bone)].facing);
  };
  const Vec3 mirror = kind == Kind::Position ? Vec3(-1, 1, 1) : Vec3(1, -1, -1);  // a turn mirrors the other way round
  const glm::mat3 fromAxes = axes(from), toAxes = axes(to);
  Vec3 signs;
  // Column i is the bone's axis i. Between two bones that face like the figure, a rotation of (10,
  // 20, 30) becomes (10, −20, −30).
  for (int i = 0; i < 3; ++i) signs[i] = Sign(Dot(toAxes[i], mirror * fromAxes[i]));
  return signs;
}

void BoneTree::Collect(const Clip& clip, const Clip::Track& track, Kind kind, const std::vector<Clip::Key>& keys,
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
    // In a clip of 1 s, a key at 0.7 s comes back at 0.2 s for the other side, marked as not its
    // own.
    for (const Clip::Key& key : keys)
      written->keys.push_back(
          {later ? Repeat(key.time + clip.length / 2, clip.length) : key.time, key.value * signs, !later});
  };
  put(clip.mirrored, false);
  // A track for the other side, of whatever kind, stops the filling in. A bone without a side is
  // its own other side and gets its keys a second time, mirrored.
  const bool hasBothSides = otherName != track.bone && clip.TrackOf(otherName);
  if (clip.mirrorHalf && !hasBothSides) put(!clip.mirrored, true);
}

std::shared_ptr<const FittedClip> BoneTree::Fit(const std::shared_ptr<Clip>& clip) {
  std::erase_if(clips_, [](const auto& fitted) { return fitted.expired(); });
  for (const auto& one : clips_)
    if (auto fitted = one.lock(); fitted->clip == clip) return fitted;

  std::vector<Written> written;
  for (const Clip::Track& track : clip->tracks) {
    Collect(*clip, track, Kind::Rotation, track.rotations, written);
    Collect(*clip, track, Kind::Position, track.positions, written);
    Collect(*clip, track, Kind::Scale, track.scales, written);
  }
  auto fitted = std::make_shared<FittedClip>();
  // Set before Add, which reads the clip's length and loop from here.
  fitted->clip = clip;
  for (const Clip::Sign& sign : clip->signs) {
    const std::string other = Clip::OtherSide(sign.name);
    fitted->signs.push_back({sign.time, clip->mirrored ? other : sign.name});
    if (clip->mirrorHalf)
      fitted->signs.push_back({Repeat(sign.time + clip->length / 2, clip->length), clip->mirrored ? sign.name : other});
  }
  for (Written& one : written) Add(one, *fitted);
  clips_.push_back(fitted);
  return fitted;
}

void BoneTree::Add(Written& written, FittedClip& to) {
  auto& keys = written.keys;
  std::sort(keys.begin(), keys.end(), [](const auto& a, const auto& b) { return a.time < b.time; });
  std::size_t kept = 0;  // one for each moment, and what is written for the bone itself before what the other side has
  for (const auto& key : keys) {
    const bool same = kept > 0 && key.time - keys[kept - 1].time < SameTime;
    // Of two keys closer than SameTime one remains, so no slope is taken across almost no time.
    if (!same)
      keys[kept++] = key;
    else if (!keys[kept - 1].own)
      keys[kept - 1] = key;
  }
  keys.resize(kept);
  if (std::all_of(keys.begin(), keys.end(), [&](const auto& key) { return key.value == keys[0].value; }))
    keys.resize(1);

  const int count = static_cast<int>(keys.size());
  const float length = to.clip->length;
  const bool loops = to.clip->loop && count > 1;
  // With keys at both ends of a loop the last one is the first one of the next round, further on by a turn or a stride.
  const bool closed = loops && keys.front().time < SameTime && keys.back().time > length - SameTime;
  const Vec3 stride = closed ? keys.back().value - keys.front().value : Zero;
  // The last key of a closed loop is left out, since the next round's first key stands in its
  // place.
  const int inRound = closed ? count - 1 : count;
  const auto at = [&](int index) {
    // In a loop the index may run past either end: with 4 keys in a round, −1 floors to round −1
    // and gives key 3, one length earlier and one stride back.
    const int round = loops ? FloorToInt(static_cast<float>(index) / static_cast<float>(inRound)) : 0;
    const auto& key = keys[static_cast<std::size_t>(index - round * inRound)];
    return FittedClip::Key{
        key.time + static_cast<float>(round) * length, key.value + static_cast<float>(round) * stride, {}};
  };
  FittedClip::Channel channel{written.bone, {}};
  // A loop gets one more key at each end, so that each moment of the round lies between two: 0.3 s
  // and 0.8 s in a loop of 1 s become −0.2, 0.3, 0.8 and 1.3 s.
  for (int i = loops ? -1 : 0; i < (loops ? inRound + 1 : count); ++i) {
    FittedClip::Key key = at(i);
    // The end keys of a clip that doesn't loop keep a slope of 0, so it starts and stops gently.
    if (loops || (i > 0 && i < count - 1)) {
      const FittedClip::Key before = at(i - 1), after = at(i + 1);
      const float secondsBefore = key.time - before.time, secondsAfter = after.time - key.time;
      for (int axis = 0; axis < 3; ++axis)
        key.slope[axis] =
            SlopeBetween((key.value[axis] - before.value[axis]) / secondsBefore,
                         (after.value[axis] - key.value[axis]) / secondsAfter, secondsBefore, secondsAfter);
    }
    channel.keys.push_back(key);
  }
  if (written.kind == Kind::Rotation && count == 1)
    to.held.push_back({written.bone, ShorterWay(Euler(keys[0].value))});
  else
    (written.kind == Kind::Rotation   ? to.turning
     : written.kind == Kind::Position ? to.moving
                                      : to.growing)
        .push_back(std::move(channel));
}

// ---- A clip's bones at some time ---------------------------------------------------------------

Vec3 FittedClip::Channel::At(float time) const {
  if (keys.size() == 1) return keys[0].value;
  std::size_t next = 1;
  while (next + 1 < keys.size() && keys[next].time <= time) ++next;
  const Key &a = keys[next - 1], &b = keys[next];
  const float seconds = b.time - a.time;
  const float t = Clamp01((time - a.time) / seconds), rest = 1 - t;
  // A cubic Hermite curve: the first part eases from value to value, the second bends it to the
  // slopes and vanishes at both keys.
  return a.value + (b.value - a.value) * (t * t * (3 - 2 * t)) + (a.slope * rest - b.slope * t) * (seconds * t * rest);
}

void FittedClip::Tabulate() const {
  constexpr float rowsPerSecond = 60;
  // A clip of 1.5 s gets 90 steps and 91 rows, each with one quaternion per turning bone.
  rows_ = std::max(CeilToInt(clip->length * rowsPerSecond), 1);
  for (int row = 0; row <= rows_; ++row)
    for (const Channel& channel : turning)
      table_.push_back(Euler(channel.At(clip->length * static_cast<float>(row) / static_cast<float>(rows_))));

  for (std::size_t bone = 0; bone < turning.size(); ++bone) {
    float sum = 0;
    // The sign is chosen for the bone's whole column. Chosen row by row, two neighbouring rows
    // could get opposite signs and cancel out when blended.
    for (std::size_t i = bone; i < table_.size(); i += turning.size()) sum += table_[i].w;
    if (sum >= 0) continue;
    for (std::size_t i = bone; i < table_.size(); i += turning.size()) table_[i] = -table_[i];
  }
}

FittedClip::Between FittedClip::TurnsAt(float round) const {
  if (rows_ == 0) Tabulate();
  const float at = round * static_cast<float>(rows_);
  // At a round of 1 this takes the last step with a share of 1 instead of reading past the table.
  const int row = std::min(static_cast<int>(at), rows_ - 1);
  const Quat* from = table_.data() + static_cast<std::size_t>(row) * turning.size();
  return {from, from + turning.size(), at - static_cast<float>(row)};
}

}  // namespace Engine
