/*
 * Parses a clip's JSON text into keys and signs, and finds tracks and the names of the other side.
 * Read hands the record to ReadRecord, which copies the base clip if one is named, stretches it to
 * the new length, and only then lays the record's own tracks, added turns and signs over it. The
 * order matters: keys are checked against the final length, and added turns go on top of the keys
 * just read. A malformed key or an unknown field ends in a std::runtime_error that names the
 * place.
 */
#include "engine/animation/Clip.h"

#include <stdexcept>

#include "engine/core/JsonFields.h"

namespace Engine {
namespace {

using Json = JsonValue;

[[noreturn]] void Fail(std::string_view where, std::string_view what) {
  throw std::runtime_error(fmt::format("{}: {}", where, what));
}

float Number(const Json& value, std::string_view where) {
  if (!value.is_number()) Fail(where, fmt::format("{} is not a number", value.dump()));
  if (Limits::IsPassedBy(value)) Fail(where, Limits::WhyTooLarge());
  return value.get<float>();
}

// Three numbers, or one for all three, from an index on.
Vec3 ReadValue(const Json& list, std::size_t from, std::string_view where) {
  // In [0.5, 90] with from 1, the 90 stands for all three axes.
  if (list.size() == from + 1) return Vec3(Number(list[from], where));
  if (list.size() != from + 3)
    Fail(where, fmt::format("{} needs {}three numbers", list.dump(), from ? "a time and " : ""));
  return {Number(list[from], where), Number(list[from + 1], where), Number(list[from + 2], where)};
}

// [[time, x, y, z], …], or [x, y, z] for a value that is held.
std::vector<Clip::Key> ReadKeys(const Json& json, float length, std::string_view where) {
  std::vector<Clip::Key> keys;
  // Null gives no keys, which lets a clip drop what its base has for this bone.
  if (json.is_null()) return keys;
  if (json.is_number()) return {{0, Vec3(Number(json, where))}};
  if (!json.is_array() || json.empty()) Fail(where, "needs a list of keys");
  if (!json[0].is_array()) return {{0, ReadValue(json, 0, where)}};
  for (const Json& entry : json) {
    if (!entry.is_array() || entry.empty()) Fail(where, fmt::format("{} is not a key", entry.dump()));
    const Clip::Key key{Number(entry[0], where), ReadValue(entry, 1, where)};
    if (key.time < 0 || key.time > length) Fail(where, fmt::format("a key at {} s lies outside the clip", key.time));
    if (!keys.empty() && key.time <= keys.back().time)
      Fail(where, fmt::format("the key at {} s is out of order", key.time));
    keys.push_back(key);
  }
  return keys;
}

// Makes the track when there is none. That may move the others, so the reference holds only until
// the next call.
Clip::Track& TrackFor(std::vector<Clip::Track>& tracks, const std::string& bone) {
  for (Clip::Track& track : tracks)
    if (track.bone == bone) return track;
  return tracks.emplace_back(Clip::Track{bone});
}

// Replaces the bone's keys of this one kind as a whole; its other kinds, and bones not written
// here, stay as the base has them.
void ReadTracks(const Json& json, Clip& clip, const char* kind, std::vector<Clip::Key> Clip::Track::*keys) {
  if (!json.contains(kind)) return;
  for (const auto& [bone, written] : json[kind].items())
    TrackFor(clip.tracks, bone).*keys = ReadKeys(written, clip.length, fmt::format("{}/{}", kind, bone));
}

// Turns every key of the bone further by so much.
void ReadAdded(const Json& json, Clip& clip) {
  if (!json.contains("add")) return;
  for (const auto& [bone, written] : json["add"].items()) {
    std::vector<Clip::Key>& keys = TrackFor(clip.tracks, bone).rotations;
    // Without rotation keys the bone gets one that turns nothing, so that the added turn becomes a
    // held pose.
    if (keys.empty()) keys.push_back({});
    const Vec3 added = ReadValue(written, 0, "add/" + bone);
    for (Clip::Key& key : keys) key.value += added;
  }
}

void ReadSigns(const Json& json, Clip& clip) {
  if (!json.contains("signs")) return;
  // An empty list silences the base's signs, while a missing field keeps them.
  clip.signs.clear();
  for (const Json& sign : json["signs"]) {
    if (!sign.is_array() || sign.size() != 2 || !sign[1].is_string()) Fail("signs", "each needs a time and a name");
    clip.signs.push_back({Number(sign[0], "signs"), sign[1].get<std::string>()});
  }
}

// What it has from its base lasts as long as it does.
void SetLength(Clip& clip, float length) {
  constexpr float Longest = 600;
  if (!(length > 0 && length <= Longest)) Fail("length", fmt::format("from above 0 to {} s is expected", Longest));
  // Taken before clip.length changes: stretching 1 s to 2 s moves a key from 0.5 s to 1 s. The
  // std::min below keeps rounding from pushing a last key past the end.
  const float stretch = length / clip.length;
  for (Clip::Track& track : clip.tracks)
    for (auto* keys : {&track.rotations, &track.positions, &track.scales})
      for (Clip::Key& key : *keys) key.time = std::min(key.time * stretch, length);
  for (auto& sign : clip.signs) sign.time *= stretch;
  clip.length = length;
}

void ReadRecord(const Json& json, Clip& clip) {
  if (!json.is_object()) Fail("clip", "is not a record");
  static constexpr std::string_view Known[] = {"name",  "base",      "length", "loop", "mirrorHalf", "mirrored",
                                               "bones", "positions", "scales", "add",  "signs"};
  for (const auto& [key, value] : json.items())
    if (std::find(std::begin(Known), std::end(Known), key) == std::end(Known)) Fail(key, "no such field in a clip");

  if (json.contains("base")) {
    const std::shared_ptr<Clip> base = Assets::Base<Clip>(json["base"].get<std::string>());
    const Asset own = clip;  // name and path stay its own
    // The copy overwrites the Asset part too, hence the saving before and the restoring after.
    clip = *base;
    static_cast<Asset&>(clip) = own;
  }
  clip.name = json.value("name", clip.name);
  SetLength(clip, json.contains("length") ? Number(json["length"], "length") : clip.length);
  clip.loop = json.value("loop", clip.loop);
  clip.mirrorHalf = json.value("mirrorHalf", clip.mirrorHalf);
  // Relative to the base: true over a mirrored base gives an unmirrored clip, and false keeps the
  // base's setting.
  clip.mirrored = json.value("mirrored", false) != clip.mirrored;
  ReadTracks(json, clip, "bones", &Clip::Track::rotations);
  ReadTracks(json, clip, "positions", &Clip::Track::positions);
  ReadTracks(json, clip, "scales", &Clip::Track::scales);
  ReadAdded(json, clip);
  ReadSigns(json, clip);
}

}  // namespace

void Clip::Read(std::string_view text) {
  try {
    ReadRecord(ParseJson(text), *this);
  } catch (const Json::exception& error) {
    throw std::runtime_error(error.what());
  }
}

std::shared_ptr<Clip> Clip::Mirrored() const {
  // Only the flag differs; the sides are exchanged when BoneTree fits the clip to bones.
  auto clip = std::make_shared<Clip>(*this);
  clip->mirrored = !mirrored;
  return clip;
}

const Clip::Track* Clip::TrackOf(std::string_view bone) const {
  for (const Track& track : tracks)
    if (track.bone == bone) return &track;
  return nullptr;
}

std::string Clip::OtherSide(std::string_view name) {
  // Each part of a path changes sides by itself: "Left_Arm/Left_Hand" gives
  // "Right_Arm/Right_Hand".
  if (const std::size_t slash = name.rfind('/'); slash != name.npos)
    return OtherSide(name.substr(0, slash)) + "/" + OtherSide(name.substr(slash + 1));
  std::string other(name);
  if (const std::size_t left = name.find("Left"); left != name.npos) return other.replace(left, 4, "Right");
  if (const std::size_t right = name.find("Right"); right != name.npos) return other.replace(right, 5, "Left");
  // Both tests look at name, not at other, so the second can't undo the first.
  if (name.ends_with(".L")) other.back() = 'R';
  if (name.ends_with(".R")) other.back() = 'L';
  return other;
}

ASSET(Clip);

}  // namespace Engine
