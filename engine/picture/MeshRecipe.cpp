// Packaged meshes are recipes of simple shapes: docs/meshes.md.
#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/picture/JsonValues.h"
#include "engine/picture/Mesh.h"
#include "engine/picture/MeshMaker.h"
#include "engine/picture/MeshThin.h"
#include "engine/picture/Shapes.h"

namespace Engine {

namespace {

// Each corner of the unit cell around p gets a value hashed from its whole numbers, and the eight
// are blended along x, then y, then z. Equal points give equal noise, so vertices that share a
// place move together and leave no gap.
float Noise3(Vec3 p) {                        // −1..1
  // Written as a negation so that NaN ends here too. Below a length of 1e9 each coordinate fits a
  // 32-bit integer; converting a larger one would be undefined.
  if (!(LengthSquared(p) < 1e18f)) return 0;  // no cell has such a number
  const glm::ivec3 cell(glm::floor(p));
  // The curve 3f² − 2f³ is level at 0 and 1, so the noise has no crease where cells meet. For f =
  // 0.25 it gives 0.15625.
  const Vec3 f = p - Vec3(cell), fade = f * f * (3.0f - 2.0f * f);
  const auto corner = [&](int x, int y, int z) {
    // Unsigned numbers wrap around by definition, so negative cells and overflowing products still
    // hash the same way everywhere. Signed ones would overflow with undefined results.
    std::uint32_t h = static_cast<std::uint32_t>(cell.x + x) * 374761393u +
                      static_cast<std::uint32_t>(cell.y + y) * 668265263u +
                      static_cast<std::uint32_t>(cell.z + z) * 2246822519u;
    h = (h ^ (h >> 13)) * 1274126177u;
    // Sixteen bits are kept: 0 becomes −1 and 65535 becomes 1.
    return static_cast<float>((h ^ (h >> 16)) & 0xffff) / 32767.5f - 1.0f;
  };
  const auto row = [&](int y, int z) { return LerpUnclamped(corner(0, y, z), corner(1, y, z), fade.x); };
  return LerpUnclamped(LerpUnclamped(row(0, 0), row(1, 0), fade.y), LerpUnclamped(row(0, 1), row(1, 1), fade.y),
                       fade.z);
}

// Everything that changes a shape as clay: each is a movement of space, so that edges stay closed.
struct Clay {
  Vec2 taper{1, 1};
  float twist = 0, bend = 0;  // degrees from the bottom to the top
  float lumpHeight = 0, lumpSize = 1;
  Vec3 seed{};
  float low = 0, height = 1;
  Vec3 center{};

  bool IsNeeded() const { return taper != Vec2(1, 1) || twist != 0 || bend != 0 || lumpHeight != 0; }

  // The order is part of the result: lumps, then taper, twist and bend. Lumps go first and may
  // push a point below the bottom or above the top, so "up" can leave 0..1 and the later steps
  // simply carry on beyond their ends.
  Vec3 Move(Vec3 p) const {
    if (lumpHeight != 0)
      p += Normalize(p - center) *
           (lumpHeight * (Noise3(p / lumpSize + seed) + 0.4f * Noise3(p * 2.3f / lumpSize + seed)));
    // 0 at the bottom, 1 at the top. With a taper of [0.5, 1] a point halfway up has its x
    // multiplied by 0.75; the second number of the taper acts on z.
    const float up = (p.y - low) / height;
    const Vec2 wide = glm::mix(Vec2(1, 1), taper, up);
    p = {p.x * wide.x, p.y, p.z * wide.y};
    if (twist != 0) {
      const float angle = twist * up * DegToRad, c = std::cos(angle), s = std::sin(angle);
      p = {p.x * c + p.z * s, p.y, p.z * c - p.x * s};
    }
    if (bend != 0) {
      // The upright axis becomes an arc as long as the shape was high. With bend 90 and height 1
      // the radius is about 0.637, and the top of the axis lands 0.637 above the bottom and 0.637
      // towards +z. A bend of 0 would divide by zero, hence the condition.
      const float whole = bend * DegToRad, radius = height / whole, angle = whole * up;
      p = {p.x, low + (radius - p.z) * std::sin(angle), radius - (radius - p.z) * std::cos(angle)};
    }
    return p;
  }

  // Normals can't go through Move, so two tiny steps along the surface are moved with each point
  // and the cross product of the results is the new normal.
  void Knead(Mesh& mesh) const {
    const float step = std::max(height, 0.01f) * 0.002f;
    for (std::size_t i = 0; i < mesh.positions.size(); ++i) {
      const Vec3 p = mesh.positions[i], n = mesh.normals[i];
      // Up would give almost no cross product with a normal that points nearly up or down, so
      // Right takes its place there. The pair is ordered so that u × v is n again, which keeps the
      // new normal on the outer side.
      const Vec3 u = Normalize(Cross(std::abs(n.y) < 0.9f ? Up : Right, n)), v = Cross(n, u);
      const Vec3 moved = Move(p), normal = Cross(Move(p + u * step) - moved, Move(p + v * step) - moved);
      mesh.positions[i] = moved;
      // The product is tiny even when good, about 4e-6 for a height of 1, so it is compared with
      // exact zero. Where the surface has collapsed to a line or a point, the old normal stays.
      if (LengthSquared(normal) > 0.0f) mesh.normals[i] = glm::normalize(normal);
    }
  }
};

// A single NaN or infinity would spoil the bounds and what is derived from them, so reading stops
// with an error instead. A mesh without points passes.
void CheckPoints(const Mesh& mesh) {
  const auto& points = mesh.positions;
  if (!std::all_of(points.begin(), points.end(), [](const Vec3& point) { return IsFinite(point); }))
    throw std::runtime_error("its numbers make points that lie nowhere");
}

// Each triangle gets three vertices of its own with the normal of its plane, so nothing is
// smoothed across edges. A cube of 12 triangles ends with 36 vertices. Only the arrays copied here
// survive; parts and bones of the mesh don't.
void MakeFacets(Mesh& mesh) {
  Mesh flat;
  for (std::size_t i = 0; i < mesh.triangles.size(); i += 3) {
    const std::uint32_t* corners = &mesh.triangles[i];
    const Vec3 a = mesh.positions[corners[0]], b = mesh.positions[corners[1]], c = mesh.positions[corners[2]];
    for (int corner = 0; corner < 3; ++corner) {
      const std::uint32_t from = corners[corner];
      flat.triangles.push_back(static_cast<std::uint32_t>(flat.positions.size()));
      flat.positions.push_back(mesh.positions[from]);
      flat.normals.push_back(Normalize(Cross(b - a, c - a)));
      flat.uvs.push_back(mesh.uvs[from]);
      // Colours and weights are either absent or one for each vertex. Copying them only when
      // present keeps that so.
      if (!mesh.colors.empty()) flat.colors.push_back(mesh.colors[from]);
      if (!mesh.boneWeights.empty()) flat.boneWeights.push_back(mesh.boneWeights[from]);
    }
  }
  mesh = std::move(flat);
}

class Recipe {
 public:
  // The text is held by reference and must outlive the recipe. An empty morph name builds the
  // plain mesh.
  Recipe(Mesh& into, const JsonValue& text, std::string morph) : mesh_(into), text_(text), morph_(std::move(morph)) {}

  void Build() {
    // Bones come first, because shapes may name them as places. Slots listed in the text come
    // next, so that their order, and not the order of the shapes, decides the order of the parts.
    ReadBones();
    if (text_.contains("slots"))
      for (const std::string& slot : Get<std::vector<std::string>>(text_, "slots")) SlotNamed(slot);
    detail_ = Get<float>(text_, "detail", 1);
    if (!(detail_ >= 0.01f && detail_ <= 10)) throw std::runtime_error("detail: from 0.01 to 10 is expected");
    // A text without "shapes" is itself the one shape, which is why CheckKeys also knows keys that
    // belong to the whole text.
    const JsonValue shapes = text_.contains("shapes") ? text_["shapes"] : JsonValue::array({text_});
    AddAll(shapes, Mat4(1.0f), {});
    // The shapes were checked in their own space; their poses, with sizes raised to powers by
    // repeats, can still carry points to infinity.
    CheckPoints(mesh_);
    for (std::size_t i = 0; i < slots_.size(); ++i) {
      // Parts count indices, not triangles: slots with 36 and 12 indices give parts that start at
      // 0 and 36. A declared slot that no shape used still gets a part, with a count of 0.
      const int first = static_cast<int>(mesh_.triangles.size());
      mesh_.triangles.insert(mesh_.triangles.end(), slots_[i].triangles.begin(), slots_[i].triangles.end());
      mesh_.parts.push_back({first, static_cast<int>(slots_[i].triangles.size()), slots_[i].name});
    }
    Shade();
  }

 private:
  // Each with its pose, or a template whose objects are the bones.
  void ReadBones() {
    // Without "bones" this is an empty object, so the loop below adds nothing and the mesh has no
    // bones.
    const JsonValue& bones = Map(text_, "bones");
    const auto add = [&](const std::string& name, const Mat4& pose) {
      mesh_.boneNames.push_back(name);
      // The inverse is stored, which takes a point from the mesh's space to the bone's. PlaceOf
      // inverts it again to find the joint.
      mesh_.bindPoses.push_back(glm::inverse(pose));
    };
    if (bones.is_object()) {
      // PoseOf may look up the bone named by "at", and it finds only bones that were added earlier
      // in this loop.
      for (const auto& [name, bone] : bones.items()) add(name, PoseOf(bone));
      return;
    }
    const SceneObject* skeleton = Assets::Template(Get<std::string>(text_, "bones"));
    if (!skeleton) throw std::runtime_error("bones: there is no template " + bones.dump());
    // A lambda can't call itself by its own name when declared with auto, so it is held in a
    // std::function. The root of the template is no bone, only what hangs below it, and the scales
    // of the objects are left out.
    const std::function<void(const SceneObject&, const Mat4&)> below = [&](const SceneObject& object,
                                                                           const Mat4& pose) {
      for (const SceneObject* child : object.Children()) {
        const Mat4 place =
            pose * glm::translate(Mat4(1.0f), child->LocalPosition()) * glm::mat4_cast(child->LocalRotation());
        add(child->Name(), place);
        below(*child, place);
      }
    };
    below(*skeleton, Mat4(1.0f));
  }

  struct Slot {
    std::string name;
    std::vector<std::uint32_t> triangles;
  };
  // What a group hands down to its shapes.
  struct Given {
    std::string slot, bone;
    std::vector<Color> colors;
    float glow = 1;
  };

  // ---- Reading: a morph's own values go before the shape's -------------------------------------

  const JsonValue& RecordWith(const JsonValue& shape, const char* key) const {
    // The choice is made for one key at a time: a morph that has only "size" replaces the size,
    // while "at" and the rest still come from the shape. Presence is tested before indexing, since
    // a const JSON value can't be indexed by a key it lacks.
    if (morph_.empty() || !shape.contains("morphs") || !shape["morphs"].contains(morph_)) return shape;
    const JsonValue& changes = shape["morphs"][morph_];
    return changes.contains(key) ? changes : shape;
  }
  template <class T>
  T Get(const JsonValue& shape, const char* key, T fallback = {}) const {
    return FieldOf<T>(RecordWith(shape, key), key, std::move(fallback));
  }
  template <class V>
  std::vector<V> Points(const JsonValue& shape, const char* key) const {
    std::vector<V> points = Get<std::vector<V>>(shape, key);
    if (points.size() < 2) throw std::runtime_error(fmt::format("{}: more points are needed", key));
    return points;
  }
  // One number, or one a point.
  std::vector<float> Numbers(const JsonValue& shape, const char* key, float fallback) const {
    // The list is never empty: a single number, or the fallback when the key is missing, becomes a
    // list of one. Shade reads the first element on the strength of that.
    const JsonValue& record = RecordWith(shape, key);
    if (!record.contains(key) || !record[key].is_array()) return {FieldOf(record, key, fallback)};
    if (record[key].empty()) throw std::runtime_error(fmt::format("{}: numbers are expected", key));
    return FieldOf<std::vector<float>>(record, key);
  }
  // A morph must not change how many, so it isn't asked.
  static int Count(const JsonValue& shape, const char* key, int fallback, int low, int high) {
    const int count = FieldOf<int>(shape, key, fallback);
    if (count < low || count > high)
      throw std::runtime_error(fmt::format("{}: from {} to {} is expected", key, low, high));
    return count;
  }
  // Gives an empty object for a missing key, so callers can read fields from it and get their
  // fallbacks. The object is static because a reference to it is returned.
  static const JsonValue& Map(const JsonValue& from, const char* key) {
    static const JsonValue none = JsonValue::object();
    const auto value = from.find(key);
    return value == from.end() ? none : *value;
  }
  // A place in the mesh's space: numbers, or the name of the bone whose joint is there.
  Vec3 PlaceOf(const JsonValue& value) const {
    if (!value.is_string()) return FieldOf<Vec3>({{"place", value}}, "place");
    // The last column of the bone's pose is its joint. The name is taken as written, without
    // BoneNamed's change of side, because a mirrored copy has its whole pose flipped and the place
    // goes across with it.
    return Vec3(glm::inverse(mesh_.bindPoses[static_cast<std::size_t>(IndexOfBone(value.get<std::string>()))])[3]);
  }
  Vec3 PlaceOf(const JsonValue& shape, const char* key) const {
    const JsonValue& record = RecordWith(shape, key);
    return record.contains(key) ? PlaceOf(record[key]) : Vec3{};
  }
  // The bone that a shape follows: the one it names, or else the one at whose joint it stands.
  std::string BoneOf(const JsonValue& shape, const std::string& fallback) const {
    const bool isAtJoint = shape.contains("at") && shape["at"].is_string();
    return Get(shape, "bone", isAtJoint ? shape["at"].get<std::string>() : fallback);
  }
  Mat4 PoseOf(const JsonValue& shape) const {
    // Read from the right: size, then turn, then move. The offset is therefore along the parent's
    // axes and not turned with the shape: a joint at height 1 and an offset of 0.2 upwards give
    // 1.2 whatever the turn.
    return glm::translate(Mat4(1.0f), PlaceOf(shape, "at") + Get<Vec3>(shape, "offset")) *
           glm::mat4_cast(Euler(Get(shape, "turn", Vec3{}))) * glm::scale(Mat4(1.0f), Get(shape, "size", Vec3(1.0f)));
  }
  int IndexOfBone(const std::string& name) const {
    const auto found = std::find(mesh_.boneNames.begin(), mesh_.boneNames.end(), name);
    if (found == mesh_.boneNames.end()) throw std::runtime_error("there is no bone '" + name + "'");
    return static_cast<int>(found - mesh_.boneNames.begin());
  }
  // Returns −1 for no name, which Hang turns into the first bone. On the other side "LeftArm"
  // becomes "RightArm"; the change goes only that way, so a name without "Left" stays as it is.
  int BoneNamed(std::string name) const {
    if (name.empty()) return -1;
    if (const std::size_t left = name.find("Left"); otherSide_ && left != std::string::npos)
      name.replace(left, 4, "Right");
    return IndexOfBone(name);
  }
  // Adding a slot can move the whole vector, so the reference holds only until the next call.
  Slot& SlotNamed(const std::string& name) {
    for (Slot& slot : slots_)
      if (slot.name == name) return slot;
    slots_.push_back({name, {}});
    return slots_.back();
  }
  std::vector<Color> ColorsOf(const JsonValue& shape, const std::vector<Color>& fallback) const {
    const JsonValue& record = RecordWith(shape, "color");
    if (!record.contains("color")) return fallback;
    const JsonValue& color = record["color"];
    // [1, 0.5, 0] starts with a number and is one colour; [[1, 0, 0], [0, 0, 1]] doesn't and is a
    // list of two.
    const bool isList = color.is_array() && !color.empty() && !color.front().is_number();
    return isList ? FieldOf<std::vector<Color>>(record, "color") : std::vector<Color>{FieldOf<Color>(record, "color")};
  }
  static void CheckKeys(const JsonValue& shape) {
    // One list serves shapes, groups, parts of a blob and a text that is itself a shape. A new key
    // has to be added here too, or using it is told as a problem.
    static const std::vector<std::string_view> known{
        "box",    "sphere", "ellipsoid", "capsule", "cylinder", "ring",   "lathe",  "extrude", "tube",   "blob",
        "mesh",   "group",  "name",      "at",      "offset",   "turn",   "size",   "color",   "glow",   "slot",
        "round",  "sides",  "steps",     "height",  "hole",     "smooth", "closed", "radius",  "ends",   "thickness",
        "melt",   "cell",   "to",        "taper",   "twist",    "bend",   "lumps",  "seed",    "facets", "uv",
        "repeat", "mirror", "vary",      "bone",    "bones",    "morphs", "slots",  "detail",  "shade"};
    for (const auto& [key, value] : shape.items())
      if (std::find(known.begin(), known.end(), key) == known.end())
        TellProblem(fmt::format("there is no '{}' in a shape: {}", key, shape.dump().substr(0, 100)));
  }

  // ---- Building --------------------------------------------------------------------------------

  void AddAll(const JsonValue& shapes, const Mat4& pose, const Given& given) {
    int number = 0;
    for (const JsonValue& shape : shapes) {
      ++number;
      try {
        AddRepeated(shape, pose, given);
      } catch (const std::exception& problem) {
        // Each group on the way out puts its number in front, counted from 1, so the message reads
        // like a path: "shape 2: shape 1: …".
        throw std::runtime_error(fmt::format("shape {}: {}", number, problem.what()));
      }
    }
  }

  void AddRepeated(const JsonValue& shape, const Mat4& pose, const Given& given) {
    CheckKeys(shape);
    const JsonValue& repeat = Map(shape, "repeat");
    const int count = Count(repeat, "count", 1, 0, Limits::Copies);
    const Vec3 step = Get(repeat, "at", Vec3{}), turn = Get(repeat, "turn", Vec3{}),
               size = Get(repeat, "size", Vec3(1.0f));
    const JsonValue& vary = Map(shape, "vary");
    const Vec3 varyAt = Get(vary, "at", Vec3{}), varyTurn = Get(vary, "turn", Vec3{});
    const float varySize = Get<float>(vary, "size", 0), varyColor = Get<float>(vary, "color", 0);
    Given each = given;
    each.slot = Get<std::string>(shape, "slot", given.slot);
    each.bone = BoneOf(shape, given.bone);
    each.colors = ColorsOf(shape, given.colors);
    // Glow multiplies down the groups, while slot, bone and colours replace what was handed down:
    // a shape with glow 3 in a group with glow 2 gets 6.
    each.glow = given.glow * Get<float>(shape, "glow", 1);
    const std::vector<Vec3> flips = FlipsOf(shape);
    for (int i = 0; i < count; ++i) {
      const float n = static_cast<float>(i);
      // The turn is about the parent's origin and comes before the shape's own place, so a shape
      // at [1, 0, 0] with a count of 4 and a turn of [0, 90, 0] forms a ring. Sizes are powers:
      // 0.5 gives 1, 0.5, 0.25. The first copy is unchanged.
      Mat4 place = pose * glm::translate(Mat4(1.0f), step * n) * glm::mat4_cast(Euler(turn * n)) *
                   glm::scale(Mat4(1.0f), glm::pow(size, Vec3(n)));
      // Eight numbers are drawn for each copy whether or not anything varies, so a morph's build
      // sees the same sequence as the plain one. Braces also fix the order of the calls from left
      // to right, which parentheses would not.
      const Vec3 random{Random(), Random(), Random()}, more{Random(), Random(), Random()};
      place = place * glm::translate(Mat4(1.0f), varyAt * random) * PoseOf(shape) *
              glm::mat4_cast(Euler(varyTurn * more)) * glm::scale(Mat4(1.0f), Vec3(1.0f + varySize * Random()));
      Given one = each;
      const float light = 1.0f + varyColor * Random();
      for (Color& color : one.colors) color = Color(color.r * light, color.g * light, color.b * light, color.a);
      for (const Vec3& flip : flips) {
        // Flipped again inside a flipped group, a shape is back on its first side, so the flag is
        // toggled and not set. Flips along y and z leave it alone.
        const bool outer = otherSide_;
        otherSide_ = outer != (flip.x < 0);
        // The flip happens in the group's space and not in the mesh's: in a group moved to x = 2,
        // a shape at 0.3 is mirrored to 1.7. The copies share one random place and light, so they
        // match.
        AddOne(shape, pose * glm::scale(Mat4(1.0f), flip) * glm::inverse(pose) * place, one, i);
        otherSide_ = outer;
      }
    }
  }

  // "mirror": "x" gives two, "xz" four.
  std::vector<Vec3> FlipsOf(const JsonValue& shape) const {
    std::vector<Vec3> flips{Vec3(1.0f)};
    const auto mirror = Get<std::string>(shape, "mirror");
    for (const char axis : mirror) {
      if (axis < 'x' || axis > 'z' || std::count(mirror.begin(), mirror.end(), axis) > 1)
        throw std::runtime_error("'mirror' is made of \"x\", \"y\" and \"z\"");
      // The list doubles with each letter, and its length is taken before it grows. For "xz" it
      // is: plain, x flipped, z flipped, both flipped. A repeated letter would only make
      // duplicates, so it is refused above.
      for (std::size_t i = 0, count = flips.size(); i < count; ++i) {
        flips.push_back(flips[i]);
        flips.back()[axis - 'x'] = -1.0f;
      }
    }
    return flips;
  }

  void AddOne(const JsonValue& shape, const Mat4& pose, const Given& given, int copy) {
    // Groups and other meshes leave here, so taper, twist, facets and the other work of Form apply
    // only to shapes made from numbers.
    if (shape.contains("group")) return AddAll(shape["group"], pose, given);
    if (shape.contains("mesh")) return AddMesh(Get<std::string>(shape, "mesh"), pose, given);
    Mesh made = Make(shape, given);
    if (made.positions.empty()) return;
    CheckPoints(made);
    // Form comes before Paint because it moves points and may multiply them, and colours are given
    // by the final height. The points are checked on both sides of it: before, since it measures
    // their bounds, and after, since its numbers can ruin them.
    Form(made, shape, copy);
    CheckPoints(made);
    Paint(made, given);
    if (made.boneWeights.empty()) Hang(made, given.bone);
    Place(made, made.triangles, pose, given.slot);
  }

  // It follows one bone wholly; the first one unless a name is given.
  void Hang(Mesh& made, const std::string& bone) const {
    // The name is looked up even when the mesh has no bones, so a wrong one is an error there as
    // well. Without bones no weights are written.
    const int index = std::max(0, BoneNamed(bone));
    made.boneWeights.clear();
    if (!mesh_.boneNames.empty()) made.boneWeights.assign(made.positions.size(), {{index, 0, 0, 0}, {1, 0, 0, 0}});
  }

  void AddMesh(const std::string& path, const Mat4& pose, const Given& given) {
    const std::shared_ptr<Mesh> other = Assets::Base<Mesh>(path);
    Assets::Await(*other);
    // A copy, because the loaded mesh may be used by others and is repainted and hung anew here.
    Mesh made = *other;
    if (!given.colors.empty()) made.colors.clear();
    if (made.colors.empty()) Paint(made, given);
    // Its old weights count the bones of its own mesh, which mean nothing in this one, so they are
    // replaced.
    Hang(made, given.bone);
    if (made.parts.empty()) return Place(made, made.triangles, pose, given.slot);
    for (std::size_t i = 0; i < made.parts.size(); ++i) {
      const Mesh::Part& part = made.parts[i];
      const auto first = made.triangles.begin() + part.first;
      // The vertices go in with the first part only. The later parts add just triangles, which
      // refer to the same vertices through first_.
      Place(made, {first, first + part.count}, pose, part.name.empty() ? given.slot : part.name, i == 0);
    }
  }

  // Round things get as many sides as their size calls for.
  int SidesFor(float radius) const {
    // The gap between a circle and its polygon grows with the radius and shrinks with the square
    // of the sides, so a square root keeps it about even. At detail 1 a radius of 0.25 gives 17
    // sides, and a radius of 4 would give 59 and is held to 48.
    return static_cast<int>(Clamp(std::round((3.0f + 28.0f * std::sqrt(std::abs(radius))) * detail_), 6.0f, 48.0f));
  }
  int SidesOf(const JsonValue& shape, float radius) const { return Count(shape, "sides", SidesFor(radius), 3, 500); }
  static float WidestOf(const JsonValue& value) {
    if (!value.is_array()) return value.is_number() ? std::abs(value.get<float>()) : 0.1f;
    float widest = 0;
    // For a list of points only the first number of each counts, which is the distance from the
    // axis in a lathe: [[0.2, 1], [0.5, 2]] gives 0.5. A plain list such as [0.1, 0.3] gives 0.3.
    for (const JsonValue& one : value)
      widest = std::max(widest, WidestOf(one.is_array() && !one.empty() ? one.front() : one));
    return widest;
  }

  Mesh Make(const JsonValue& shape, const Given& given) const {
    const float round = Get(shape, "round", 0.02f);
    const int steps = Count(shape, "steps",
                            round < 0.04f   ? 1
                            : round < 0.12f ? 2
                                            : 3,
                            0, 50);  // small edges need but a glint
    const auto is = [&](const char* kind) { return shape.contains(kind); };
    // Measured on the shape's own numbers and not on the morph's, so a morph that makes a sphere
    // larger keeps its number of sides, as blending needs.
    const auto sides = [&](const char* size, float share = 1.0f) {
      return SidesOf(shape, WidestOf(shape[size]) * share);
    };

    // The tests run in order, so the first kind found wins if a shape names two.
    if (is("box")) return Shapes::Box(Get<Vec3>(shape, "box"), round, steps);
    if (is("sphere")) return Shapes::Ellipsoid(Vec3(Get<float>(shape, "sphere")), sides("sphere"));
    // An ellipsoid is given by its full widths, a sphere by its radius, hence the half here and in
    // its sides.
    if (is("ellipsoid")) return Shapes::Ellipsoid(Get<Vec3>(shape, "ellipsoid") * 0.5f, sides("ellipsoid", 0.5f));
    if (is("capsule")) {
      const float radius = Get<float>(shape, "capsule");
      return Shapes::Capsule(radius, Get(shape, "height", radius * 4), sides("capsule"));
    }
    if (is("cylinder")) {
      const Vec2 radii = Get<Vec2>(shape, "cylinder");
      return Shapes::Cylinder(radii.x, radii.y, Get(shape, "height", 1.0f), Get<float>(shape, "hole"), round,
                              sides("cylinder"), steps);
    }
    if (is("ring")) {
      const Vec2 radii = Get<Vec2>(shape, "ring");  // of the ring, of its body
      Shapes::TubePath path;
      path.closed = true;
      path.radii = {radii.y};
      // Eight points 45 degrees apart, from 0 to −315, so the path must be closed to come round to
      // the first.
      for (int i = 0; i < 8; ++i)
        path.points.push_back(AngleAxis(static_cast<float>(i) * -45.0f, Up) * Vec3(radii.x, 0, 0));
      return Shapes::Tube(path, std::max(5, SidesFor(radii.y) * 3 / 4), std::max(2, (sides("ring") + 6) / 7));
    }
    if (is("lathe")) {
      const std::vector<Vec2> points = Shapes::CounterClockwise(Points<Vec2>(shape, "lathe"));
      const bool closed = Get(shape, "closed", false);
      // Steps may be 0, so the smooth outline, like the smooth or rounded extrusion below, is
      // given at least 1.
      return Shapes::Lathe(Get(shape, "smooth", false) ? Shapes::SmoothOutline(points, closed, std::max(steps * 2, 1))
                                                       : Shapes::RoundedOutline(points, closed, round, steps),
                           sides("lathe"));
    }
    if (is("extrude"))
      return Shapes::Extrude(Shapes::CounterClockwise(Points<Vec2>(shape, "extrude")), Get(shape, "thickness", 0.1f),
                             round, Get(shape, "smooth", false), std::max(steps, 1));
    if (is("tube")) return MakeTube(shape, steps);
    if (is("blob")) return MakeBlob(shape, given);
    throw std::runtime_error("no shape is named in " + shape.dump().substr(0, 100));
  }

  Mesh MakeTube(const JsonValue& shape, int steps) const {
    Shapes::TubePath path;
    auto bones = Get<std::vector<std::string>>(shape, "bones");  // one a point: the body bends between them
    const JsonValue& points = RecordWith(shape, "tube")["tube"];
    // When the points are all names of bones, these are also the bones to follow, unless "bones"
    // says otherwise. An empty list passes this test as well and is refused by the count of points
    // below.
    const bool runsAlongBones =
        std::all_of(points.begin(), points.end(), [](const JsonValue& point) { return point.is_string(); });
    if (bones.empty() && runsAlongBones) bones = points.get<std::vector<std::string>>();
    for (const JsonValue& point : points) path.points.push_back(PlaceOf(point));
    if (path.points.size() < 2) throw std::runtime_error("tube: more points are needed");
    path.radii = Numbers(shape, "radius", 0.05f);
    path.closed = Get(shape, "closed", false);
    path.smooth = Get(shape, "smooth", true);
    path.roundEnds = Get<std::string>(shape, "ends", "round") == "round";
    std::vector<float> along;
    // Again the shape's own radius, so that a morph with a thicker tube keeps its vertices. The
    // default of 0.05 gives 9 sides at detail 1, of which three quarters, rounded down, leave 6.
    const float radius = shape.contains("radius") ? WidestOf(shape["radius"]) : 0.05f;
    Mesh mesh = Shapes::Tube(path, std::max(3, SidesOf(shape, radius) * 3 / 4), steps + 1, &along);
    if (bones.empty()) return mesh;
    for (const float where : along) {
      // "where" counts points along the path: 1.5 lies midway between the second and the third.
      // Both indices stop at the last bone, so the end of the tube, or a list of bones shorter
      // than the path, stays in range.
      const std::size_t first = std::min(static_cast<std::size_t>(where), bones.size() - 1),
                        second = std::min(first + 1, bones.size() - 1);
      // The change from one bone to the next is kept to the middle half of a stretch: at 1.25 the
      // share is 0, at 1.5 a half and at 1.75 it is 1. Near the joints the body stays stiff.
      const float share = SmoothStep01((where - static_cast<float>(first) - 0.5f) * 2.0f + 0.5f);
      mesh.boneWeights.push_back(
          {{BoneNamed(bones[first]), BoneNamed(bones[second]), 0, 0}, {1.0f - share, share, 0, 0}});
    }
    return mesh;
  }

  Mesh MakeBlob(const JsonValue& shape, const Given& given) const {
    Shapes::Blob blob;
    blob.melt = std::max(Get(shape, "melt", 0.05f), 0.001f);
    // The number of cells on a surface grows with the square of their fineness, so with the root a
    // detail of 4 halves the cell and gives about four times the points.
    blob.cell = Get(shape, "cell", 0.03f) / std::sqrt(detail_);
    if (!(blob.cell > 0)) throw std::runtime_error("cell: must be above 0");
    for (const JsonValue& part : shape["blob"]) {
      CheckKeys(part);
      Shapes::BlobPart made;
      const Vec2 radii = Get<Vec2>(part, part.contains("sphere") ? "sphere" : "capsule", Vec2(0.1f));
      made.fromRadius = radii.x;
      made.toRadius = radii.y;
      const Mat4 toLocal = glm::inverse(PoseOf(part));
      const Vec3 size = glm::abs(Get(part, "size", Vec3(1.0f)));
      made.leastScale = std::min({size.x, size.y, size.z});
      // "to" is written in the blob's space like "at", and is brought into the part's own. This is
      // done once before the flips, since each flip changes only the way into that space.
      if (part.contains("to")) made.to = Vec3(toLocal * Vec4(PlaceOf(part, "to"), 1.0f));
      const std::vector<Color> colors = ColorsOf(part, given.colors);
      if (!colors.empty()) made.color = colors.front();
      const bool outer = otherSide_;
      for (const Vec3& flip : FlipsOf(part)) {
        otherSide_ = outer != (flip.x < 0);
        // A flip is its own inverse, so putting it on the right of the inverse pose equals
        // inverting the flipped pose.
        made.toLocal = toLocal * glm::scale(Mat4(1.0f), flip);
        // Looked up within the loop, because BoneNamed depends on the side just set.
        made.bone = BoneNamed(BoneOf(part, given.bone));
        blob.parts.push_back(made);
      }
      otherSide_ = outer;
    }
    Mesh skin = Shapes::Skin(blob);
    Thin(skin, blob.cell * 0.1f);
    return skin;
  }

  void Form(Mesh& made, const JsonValue& shape, int copy) const {
    made.RecomputeBounds();
    Clay clay;
    clay.taper = Get(shape, "taper", Vec2(1, 1));
    clay.twist = Get<float>(shape, "twist", 0);
    clay.bend = Get<float>(shape, "bend", 0);
    const Vec2 lumps = Get(shape, "lumps", Vec2(0, 1));
    clay.lumpHeight = lumps.x;
    clay.lumpSize = lumps.y;
    if (lumps.x != 0 && !(lumps.y > 0)) throw std::runtime_error("lumps: a size above 0 is expected");
    // Each copy adds its number to the seed, so repeated shapes get different lumps; the two
    // halves of a mirrored one share the number and stay alike. The unequal factors move the noise
    // by a different amount on each axis.
    clay.seed = Vec3(Get<float>(shape, "seed", 0) + static_cast<float>(copy)) * Vec3(17.3f, 5.7f, 29.1f);
    clay.low = made.bounds.Min().y;
    // A shape as flat as a sheet has no height, and Clay divides by it.
    clay.height = std::max(made.bounds.Size().y, 1e-4f);
    clay.center = made.bounds.center;
    if (clay.IsNeeded()) clay.Knead(made);
    // After the kneading, which would otherwise give each corner a normal of its own again and
    // bend the facets out of their planes.
    if (Get<bool>(shape, "facets")) MakeFacets(made);
    const Vec2 uv = Get(shape, "uv", Vec2(1, 1));
    for (Vec2& one : made.uvs) one *= uv;
  }

  // One colour, or several from the bottom to the top.
  static void Paint(Mesh& made, const Given& given) {
    // Colours that came with the shape are kept, and only the glow below is applied to them.
    if (made.colors.empty()) {
      made.RecomputeBounds();
      const float low = made.bounds.Min().y, height = std::max(made.bounds.Size().y, 1e-5f);
      for (const Vec3& position : made.positions) {
        if (given.colors.size() < 2) {
          made.colors.push_back(given.colors.empty() ? Color() : given.colors[0]);
          continue;
        }
        // With three colours a point at three quarters of the height gets 1.5, halfway between the
        // second and the third. At the very top it gets 2, so "first" is held to 1 to keep first +
        // 1 within the list.
        const float share = Clamp01((position.y - low) / height) * static_cast<float>(given.colors.size() - 1);
        const std::size_t first = std::min(static_cast<std::size_t>(share), given.colors.size() - 2);
        made.colors.push_back(Lerp(given.colors[first], given.colors[first + 1], share - static_cast<float>(first)));
      }
    }
    if (given.glow == 1) return;
    for (Color& color : made.colors)
      color = {color.r * given.glow, color.g * given.glow, color.b * given.glow, color.a};
  }

  // The triangles are taken by value because their winding may be changed here. A call without
  // vertices relies on first_ from the call before it, so the parts of one mesh must follow each
  // other directly.
  void Place(const Mesh& made, std::vector<std::uint32_t> triangles, const Mat4& pose, const std::string& slot,
             bool withVertices = true) {
    if (withVertices) {
      if (mesh_.positions.size() + made.positions.size() > Limits::Vertices)
        throw std::runtime_error(fmt::format("makes more than {} points", Limits::Vertices));
      first_ = static_cast<std::uint32_t>(mesh_.positions.size());
      // Normals need the inverse transpose: under an uneven size the pose itself would tilt them
      // away from the surface.
      const glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(pose)));
      for (const Vec3& position : made.positions) mesh_.positions.push_back(Vec3(pose * Vec4(position, 1.0f)));
      for (const Vec3& normal : made.normals) mesh_.normals.push_back(Normalize(turn * normal));
      mesh_.uvs.insert(mesh_.uvs.end(), made.uvs.begin(), made.uvs.end());
      mesh_.colors.insert(mesh_.colors.end(), made.colors.begin(), made.colors.end());
      mesh_.boneWeights.insert(mesh_.boneWeights.end(), made.boneWeights.begin(), made.boneWeights.end());
    }
    // An odd number of flips turns triangles inside out, so two corners are swapped. Mirroring
    // along both x and z leaves the determinant positive and needs no swap.
    if (glm::determinant(glm::mat3(pose)) < 0.0f)
      for (std::size_t i = 0; i < triangles.size(); i += 3) std::swap(triangles[i], triangles[i + 1]);
    auto& list = SlotNamed(slot).triangles;
    for (const std::uint32_t index : triangles) list.push_back(index + first_);
  }

  // The lower a place lies, the less light finds it: "shade": [strength, height].
  void Shade() {
    if (!text_.contains("shade")) return;
    const std::vector<float> shade = Numbers(text_, "shade", 0);
    const float strength = shade[0], height = shade.size() > 1 ? shade[1] : 0.5f;
    mesh_.RecomputeBounds();
    const float low = mesh_.bounds.Min().y;
    for (std::size_t i = 0; i < mesh_.positions.size(); ++i) {
      // With [0.4, 0.5] the lowest points keep 0.6 of their light, those 0.25 above them 0.8, and
      // those at 0.5 have it whole.
      const float light = 1.0f - strength * (1.0f - SmoothStep01((mesh_.positions[i].y - low) / height));
      // This counts on a colour for each point; Paint or the added mesh has brought them by now.
      Color& color = mesh_.colors[i];
      color = {color.r * light, color.g * light, color.b * light, color.a};
    }
  }

  float Random() {  // −1..1, the same for every reading
    // The product wraps at 32 bits. The low bits of such a sequence repeat soon, so the upper 24
    // are used, which a float also holds exactly. The largest value stays just under 1.
    random_ = random_ * 1664525u + 1013904223u;
    return static_cast<float>(random_ >> 8) / 8388608.0f - 1.0f;
  }

  Mesh& mesh_;
  const JsonValue& text_;
  std::string morph_;
  std::vector<Slot> slots_;
  // first_ is where the vertices of the last placed shape begin. random_ starts at 1 in each
  // recipe, which is what makes a morph's variations equal those of the plain mesh.
  std::uint32_t first_ = 0, random_ = 1;
  float detail_ = 1;
  mutable bool otherSide_ =
      false;  // while a mirrored copy is made: what follows a left bone then follows the right one
};

// Goes through the whole text, groups included, and lists each name once in the order met. Shapes
// that use the same name thus change together in one morph.
void FindMorphs(const JsonValue& value, std::vector<std::string>& into) {
  if (value.is_object() && value.contains("morphs"))
    for (const auto& [name, changes] : value["morphs"].items())
      if (std::find(into.begin(), into.end(), name) == into.end()) into.push_back(name);
  if (value.is_structured())
    for (const JsonValue& child : value) FindMorphs(child, into);
}

void MakeOtherwise(Mesh& into, const std::string& maker, std::string_view text) {
  const MeshMaker::Read read = MeshMaker::Named(maker);
  if (!read) throw std::runtime_error("there is no mesh maker '" + maker + "'");
  // The capture calls read at once, while the text is still valid, so its errors reach the caller
  // of Read; only the resulting function is run by the work handed over. The mesh is held by
  // reference and has to outlive that work.
  Assets::Beside([&into, make = read(text)] {
    Mesh made = make();
    // Checked before the mesh is touched, so points that can't be used never get into it.
    CheckPoints(made);
    static_cast<Asset&>(made) = into;  // its name and path stay its own
    into = std::move(made);
    into.RecomputeBounds();
    into.Changed();
    MakePlainer(into);
  });
}

}  // namespace

void Mesh::Read(std::string_view text) {
  // The recipes below refer to this value, so it has to stay until the last morph is built.
  const JsonValue recipe = ParseJson(text);
  Clear();
  if (recipe.contains("maker")) return MakeOtherwise(*this, recipe["maker"].get<std::string>(), text);
  Recipe(*this, recipe, "").Build();
  std::vector<std::string> morphs;
  FindMorphs(recipe, morphs);
  for (const std::string& morph : morphs) {
    Mesh changed;
    // The whole mesh is built anew with the morph's values, in the same order of shapes, so vertex
    // i here corresponds to vertex i of the plain mesh.
    Recipe(changed, recipe, morph).Build();
    if (changed.positions.size() != positions.size())
      throw std::runtime_error("morph '" + morph + "' changes the number of vertices");
    BlendShape shape{morph, std::move(changed.positions), std::move(changed.normals)};
    for (std::size_t i = 0; i < positions.size(); ++i) {
      // Differences are stored: a point at x = 1 that the morph puts at 1.2 has a move of 0.2.
      // Only places and normals are taken over, so a morph's colours have no effect.
      shape.moves[i] -= positions[i];
      shape.normals[i] -= normals[i];
    }
    blendShapes.push_back(std::move(shape));
  }
  RecomputeBounds();
  Changed();
  // Comes last, since it works on the mesh with its morphs and bounds in place. It holds a bare
  // pointer to the mesh, which must still be there when the work runs.
  Assets::Beside([this] { MakePlainer(*this); });
}

}  // namespace Engine
