// Packaged meshes are recipes of simple shapes: docs/meshes.md.
#include <algorithm>

#include "engine/core/Log.h"
#include "engine/picture/JsonValues.h"
#include "engine/picture/Mesh.h"
#include "engine/picture/Shapes.h"

namespace Engine {

namespace {

float Noise3(Vec3 p) {  // −1..1
  const glm::ivec3 cell(glm::floor(p));
  const Vec3 f = p - Vec3(cell), fade = f * f * (3.0f - 2.0f * f);
  const auto corner = [&](int x, int y, int z) {
    std::uint32_t h = static_cast<std::uint32_t>(cell.x + x) * 374761393u + static_cast<std::uint32_t>(cell.y + y) * 668265263u +
                      static_cast<std::uint32_t>(cell.z + z) * 2246822519u;
    h = (h ^ (h >> 13)) * 1274126177u;
    return static_cast<float>((h ^ (h >> 16)) & 0xffff) / 32767.5f - 1.0f;
  };
  const auto row = [&](int y, int z) { return LerpUnclamped(corner(0, y, z), corner(1, y, z), fade.x); };
  return LerpUnclamped(LerpUnclamped(row(0, 0), row(1, 0), fade.y), LerpUnclamped(row(0, 1), row(1, 1), fade.y), fade.z);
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

  Vec3 Move(Vec3 p) const {
    if (lumpHeight != 0) p += Normalize(p - center) * (lumpHeight * (Noise3(p / lumpSize + seed) + 0.4f * Noise3(p * 2.3f / lumpSize + seed)));
    const float up = (p.y - low) / height;
    const Vec2 wide = glm::mix(Vec2(1, 1), taper, up);
    p = {p.x * wide.x, p.y, p.z * wide.y};
    if (twist != 0) {
      const float angle = twist * up * DegToRad, c = std::cos(angle), s = std::sin(angle);
      p = {p.x * c + p.z * s, p.y, p.z * c - p.x * s};
    }
    if (bend != 0) {
      const float whole = bend * DegToRad, radius = height / whole, angle = whole * up;
      p = {p.x, low + (radius - p.z) * std::sin(angle), radius - (radius - p.z) * std::cos(angle)};
    }
    return p;
  }

  void Knead(Mesh& mesh) const {
    const float step = std::max(height, 0.01f) * 0.002f;
    for (std::size_t i = 0; i < mesh.positions.size(); ++i) {
      const Vec3 p = mesh.positions[i], n = mesh.normals[i];
      const Vec3 u = Normalize(Cross(std::abs(n.y) < 0.9f ? Up : Right, n)), v = Cross(n, u);
      const Vec3 moved = Move(p), normal = Cross(Move(p + u * step) - moved, Move(p + v * step) - moved);
      mesh.positions[i] = moved;
      if (LengthSquared(normal) > 0.0f) mesh.normals[i] = glm::normalize(normal);
    }
  }
};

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
      if (!mesh.colors.empty()) flat.colors.push_back(mesh.colors[from]);
      if (!mesh.boneWeights.empty()) flat.boneWeights.push_back(mesh.boneWeights[from]);
    }
  }
  mesh = std::move(flat);
}

class Recipe {
 public:
  Recipe(Mesh& into, const JsonValue& text, std::string morph) : mesh_(into), text_(text), morph_(std::move(morph)) {}

  void Build() {
    for (const auto& [name, bone] : Map(text_, "bones").items()) {
      mesh_.boneNames.push_back(name);
      mesh_.bindPoses.push_back(glm::inverse(PoseOf(bone)));
    }
    if (text_.contains("slots"))
      for (const auto& slot : text_["slots"]) SlotNamed(slot.get<std::string>());
    detail_ = Number(text_, "detail", 1);
    const JsonValue shapes = text_.contains("shapes") ? text_["shapes"] : JsonValue::array({text_});
    AddAll(shapes, Mat4(1.0f), {});
    for (std::size_t i = 0; i < slots_.size(); ++i) {
      const int first = static_cast<int>(mesh_.triangles.size());
      mesh_.triangles.insert(mesh_.triangles.end(), slots_[i].triangles.begin(), slots_[i].triangles.end());
      mesh_.parts.push_back({first, static_cast<int>(slots_[i].triangles.size()), slots_[i].name});
    }
    Shade();
  }

 private:
  struct Slot { std::string name; std::vector<std::uint32_t> triangles; };
  // What a group hands down to its shapes.
  struct Given {
    std::string slot, bone;
    std::vector<Color> colors;
    float glow = 1;
  };

  // ---- Reading: a morph's own values go before the shape's -------------------------------------

  const JsonValue* Find(const JsonValue& shape, const char* key) const {
    if (!morph_.empty() && shape.contains("morphs") && shape["morphs"].contains(morph_)) {
      const JsonValue& changes = shape["morphs"][morph_];
      if (const auto change = changes.find(key); change != changes.end()) return &*change;
    }
    const auto value = shape.find(key);
    return value == shape.end() ? nullptr : &*value;
  }
  float Number(const JsonValue& shape, const char* key, float fallback) const {
    const JsonValue* value = Find(shape, key);
    return value ? NumberFrom(*value) : fallback;
  }
  template <class V>
  V Vector(const JsonValue& shape, const char* key, V fallback) const {
    const JsonValue* value = Find(shape, key);
    return value ? VectorFrom<V>(*value) : fallback;
  }
  bool Flag(const JsonValue& shape, const char* key, bool fallback = false) const {
    const JsonValue* value = Find(shape, key);
    return value ? value->get<bool>() : fallback;
  }
  std::string Word(const JsonValue& shape, const char* key, const std::string& fallback) const {
    const JsonValue* value = Find(shape, key);
    return value ? value->get<std::string>() : fallback;
  }
  template <class V>
  std::vector<V> Points(const JsonValue& shape, const char* key) const {
    std::vector<V> points;
    for (const JsonValue& point : *Find(shape, key)) points.push_back(VectorFrom<V>(point));
    if (points.size() < 2) throw std::runtime_error(fmt::format("'{}' needs more points", key));
    return points;
  }
  static const JsonValue& Map(const JsonValue& from, const char* key) {
    static const JsonValue none = JsonValue::object();
    const auto value = from.find(key);
    return value == from.end() ? none : *value;
  }
  Mat4 PoseOf(const JsonValue& shape) const {
    return glm::translate(Mat4(1.0f), Vector(shape, "at", Vec3{})) * glm::mat4_cast(Euler(Vector(shape, "turn", Vec3{}))) *
           glm::scale(Mat4(1.0f), Vector(shape, "size", Vec3(1.0f)));
  }
  int BoneNamed(std::string name) const {
    if (name.empty()) return -1;
    if (const std::size_t left = name.find("Left"); otherSide_ && left != std::string::npos) name.replace(left, 4, "Right");
    const auto found = std::find(mesh_.boneNames.begin(), mesh_.boneNames.end(), name);
    if (found == mesh_.boneNames.end()) throw std::runtime_error("there is no bone '" + name + "'");
    return static_cast<int>(found - mesh_.boneNames.begin());
  }
  Slot& SlotNamed(const std::string& name) {
    for (Slot& slot : slots_)
      if (slot.name == name) return slot;
    slots_.push_back({name, {}});
    return slots_.back();
  }
  std::vector<Color> ColorsOf(const JsonValue& shape, const std::vector<Color>& fallback) const {
    const JsonValue* value = Find(shape, "color");
    if (!value) return fallback;
    std::vector<Color> colors;
    if (value->is_array() && !value->empty() && !value->front().is_number()) {
      for (const JsonValue& color : *value) colors.push_back(ColorFrom(color));
    } else {
      colors.push_back(ColorFrom(*value));
    }
    return colors;
  }
  static void CheckKeys(const JsonValue& shape) {
    static const std::vector<std::string_view> known{
        "box", "sphere", "ellipsoid", "capsule", "cylinder", "ring", "lathe", "extrude", "tube", "blob", "mesh", "group",
        "name", "at", "turn", "size", "color", "glow", "slot", "round", "sides", "steps", "height", "hole", "smooth", "closed",
        "radius", "ends", "thickness", "melt", "cell", "to", "taper", "twist", "bend", "lumps", "seed", "facets", "uv",
        "repeat", "mirror", "vary", "bone", "bones", "morphs", "slots", "detail", "shade"};
    for (const auto& [key, value] : shape.items())
      if (std::find(known.begin(), known.end(), key) == known.end()) Log::Error(fmt::format("Mesh recipe: there is no '{}': {}", key, shape.dump().substr(0, 100)));
  }

  // ---- Building --------------------------------------------------------------------------------

  void AddAll(const JsonValue& shapes, const Mat4& pose, const Given& given) {
    int number = 0;
    for (const JsonValue& shape : shapes) {
      ++number;
      try {
        AddRepeated(shape, pose, given);
      } catch (const std::exception& problem) {
        throw std::runtime_error(fmt::format("shape {}: {}", number, problem.what()));
      }
    }
  }

  void AddRepeated(const JsonValue& shape, const Mat4& pose, const Given& given) {
    CheckKeys(shape);
    const JsonValue& repeat = Map(shape, "repeat");
    const int count = static_cast<int>(Number(repeat, "count", 1));
    const Vec3 step = Vector(repeat, "at", Vec3{}), turn = Vector(repeat, "turn", Vec3{}), size = Vector(repeat, "size", Vec3(1.0f));
    const JsonValue& vary = Map(shape, "vary");
    const Vec3 varyAt = Vector(vary, "at", Vec3{}), varyTurn = Vector(vary, "turn", Vec3{});
    const float varySize = Number(vary, "size", 0), varyColor = Number(vary, "color", 0);
    Given each = given;
    each.slot = Word(shape, "slot", given.slot);
    each.bone = Word(shape, "bone", given.bone);
    each.colors = ColorsOf(shape, given.colors);
    each.glow = given.glow * Number(shape, "glow", 1);
    const std::vector<Vec3> flips = FlipsOf(shape);
    for (int i = 0; i < count; ++i) {
      const float n = static_cast<float>(i);
      Mat4 place = pose * glm::translate(Mat4(1.0f), step * n) * glm::mat4_cast(Euler(turn * n)) *
                   glm::scale(Mat4(1.0f), glm::pow(size, Vec3(n)));
      const Vec3 random{Random(), Random(), Random()}, more{Random(), Random(), Random()};
      place = place * glm::translate(Mat4(1.0f), varyAt * random) * PoseOf(shape) * glm::mat4_cast(Euler(varyTurn * more)) *
              glm::scale(Mat4(1.0f), Vec3(1.0f + varySize * Random()));
      Given one = each;
      const float light = 1.0f + varyColor * Random();
      for (Color& color : one.colors) color = Color(color.r * light, color.g * light, color.b * light, color.a);
      for (const Vec3& flip : flips) {
        const bool outer = otherSide_;
        otherSide_ = outer != (flip.x < 0);
        AddOne(shape, pose * glm::scale(Mat4(1.0f), flip) * glm::inverse(pose) * place, one, i);
        otherSide_ = outer;
      }
    }
  }

  // "mirror": "x" gives two, "xz" four.
  std::vector<Vec3> FlipsOf(const JsonValue& shape) const {
    std::vector<Vec3> flips{Vec3(1.0f)};
    for (const char axis : Word(shape, "mirror", "")) {
      if (axis < 'x' || axis > 'z') throw std::runtime_error("'mirror' is made of \"x\", \"y\" and \"z\"");
      for (std::size_t i = 0, count = flips.size(); i < count; ++i) {
        flips.push_back(flips[i]);
        flips.back()[axis - 'x'] = -1.0f;
      }
    }
    return flips;
  }

  void AddOne(const JsonValue& shape, const Mat4& pose, const Given& given, int copy) {
    if (const JsonValue* group = Find(shape, "group")) return AddAll(*group, pose, given);
    if (const JsonValue* path = Find(shape, "mesh")) return AddMesh(path->get<std::string>(), pose, given);
    Mesh made = Make(shape, given);
    if (made.positions.empty()) return;
    Form(made, shape, copy);
    Paint(made, given);
    if (made.boneWeights.empty() && !mesh_.boneNames.empty())
      made.boneWeights.assign(made.positions.size(), {{std::max(0, BoneNamed(given.bone)), 0, 0, 0}, {1, 0, 0, 0}});
    Place(made, made.triangles, pose, given.slot);
  }

  void AddMesh(const std::string& path, const Mat4& pose, const Given& given) {
    const std::shared_ptr<Mesh> other = Assets::Load<Mesh>(path);
    if (!other) throw std::runtime_error("there is no mesh '" + path + "'");
    Mesh made = *other;
    if (!given.colors.empty()) made.colors.clear();
    if (made.colors.empty()) Paint(made, given);
    made.boneWeights.clear();
    if (!mesh_.boneNames.empty()) made.boneWeights.assign(made.positions.size(), {{std::max(0, BoneNamed(given.bone)), 0, 0, 0}, {1, 0, 0, 0}});
    if (made.parts.empty()) return Place(made, made.triangles, pose, given.slot);
    for (std::size_t i = 0; i < made.parts.size(); ++i) {
      const Mesh::Part& part = made.parts[i];
      const auto first = made.triangles.begin() + part.first;
      Place(made, {first, first + part.count}, pose, part.name.empty() ? given.slot : part.name, i == 0);
    }
  }

  Mesh Make(const JsonValue& shape, const Given& given) const {
    const int steps = static_cast<int>(Number(shape, "steps", 3));
    const float round = Number(shape, "round", 0.02f);
    // Round things get as many sides as their size calls for; a morph must not change that.
    const auto sides = [&](float radius) {
      const float wanted = Clamp(std::round((8.0f + 24.0f * std::sqrt(radius)) * detail_), 6.0f, 64.0f);
      return static_cast<int>(shape.contains("sides") ? NumberFrom(shape["sides"]) : wanted);
    };
    const auto plain = [&](const char* key) { return std::abs(VectorFrom<Vec3>(shape[key].is_array() ? shape[key][0] : shape[key]).x); };

    if (Find(shape, "box")) return Shapes::Box(Vector(shape, "box", Vec3(1.0f)), round, steps);
    if (Find(shape, "sphere")) return Shapes::Ellipsoid(Vec3(Number(shape, "sphere", 0.5f)), sides(plain("sphere")));
    if (Find(shape, "ellipsoid")) return Shapes::Ellipsoid(Vector(shape, "ellipsoid", Vec3(1.0f)) * 0.5f, sides(plain("ellipsoid") * 0.5f));
    if (Find(shape, "capsule")) {
      const float radius = Number(shape, "capsule", 0.5f);
      return Shapes::Capsule(radius, Number(shape, "height", radius * 4), sides(plain("capsule")));
    }
    if (const JsonValue* radius = Find(shape, "cylinder")) {
      const Vec2 radii = VectorFrom<Vec2>(*radius);
      return Shapes::Cylinder(radii.x, radii.y, Number(shape, "height", 1), Number(shape, "hole", 0), round,
                              sides(plain("cylinder")), steps);
    }
    if (Find(shape, "ring")) {
      const Vec2 radii = Vector(shape, "ring", Vec2(0.5f, 0.1f));  // of the ring, of its body
      Shapes::TubePath path;
      path.closed = true;
      path.radii = {radii.y};
      for (int i = 0; i < 8; ++i) path.points.push_back(AngleAxis(static_cast<float>(i) * -45.0f, Up) * Vec3(radii.x, 0, 0));
      return Shapes::Tube(path, std::max(8, sides(plain("ring")) / 2), std::max(2, sides(plain("ring")) / 6));
    }
    if (Find(shape, "lathe")) {
      const std::vector<Vec2> points = Points<Vec2>(shape, "lathe");
      float widest = 0;
      for (const Vec2& point : points) widest = std::max(widest, point.x);
      const bool smooth = Flag(shape, "smooth"), closed = Flag(shape, "closed");
      return Shapes::Lathe(smooth ? Shapes::SmoothOutline(points, closed, steps * 2) : Shapes::RoundedOutline(points, closed, round, steps),
                           sides(std::round(widest * 20.0f) / 20.0f));
    }
    if (Find(shape, "extrude"))
      return Shapes::Extrude(Points<Vec2>(shape, "extrude"), Number(shape, "thickness", 0.1f), round, Flag(shape, "smooth"), steps);
    if (Find(shape, "tube")) return MakeTube(shape, steps, sides);
    if (Find(shape, "blob")) return MakeBlob(shape, given);
    throw std::runtime_error("no shape is named in " + shape.dump().substr(0, 100));
  }

  template <class Sides>
  Mesh MakeTube(const JsonValue& shape, int steps, const Sides& sides) const {
    Shapes::TubePath path;
    path.points = Points<Vec3>(shape, "tube");
    if (const JsonValue* radius = Find(shape, "radius")) {
      if (radius->is_array())
        for (const JsonValue& one : *radius) path.radii.push_back(NumberFrom(one));
      else path.radii = {NumberFrom(*radius)};
    }
    path.closed = Flag(shape, "closed");
    path.smooth = Flag(shape, "smooth", true);
    path.roundEnds = Word(shape, "ends", "round") == "round";
    std::vector<float> along;
    const float radius = shape.contains("radius") ? WidestOf(shape["radius"]) : 0.05f;
    Mesh mesh = Shapes::Tube(path, std::max(6, sides(radius) * 3 / 4), steps + 1, &along);
    const JsonValue* bones = Find(shape, "bones");  // one a point: the body bends between them
    if (!bones || !bones->is_array()) return mesh;
    for (const float where : along) {
      const int first = Clamp(static_cast<int>(where), 0, static_cast<int>(bones->size()) - 1);
      const int second = std::min(first + 1, static_cast<int>(bones->size()) - 1);
      const float share = SmoothStep01((where - static_cast<float>(first) - 0.5f) * 2.0f + 0.5f);
      mesh.boneWeights.push_back({{BoneNamed((*bones)[first].get<std::string>()), BoneNamed((*bones)[second].get<std::string>()), 0, 0},
                                  {1.0f - share, share, 0, 0}});
    }
    return mesh;
  }
  static float WidestOf(const JsonValue& value) {
    float most = 0;
    if (!value.is_array()) return NumberFrom(value);
    for (const JsonValue& one : value) most = std::max(most, NumberFrom(one));
    return most;
  }

  Mesh MakeBlob(const JsonValue& shape, const Given& given) const {
    Shapes::Blob blob;
    blob.melt = std::max(Number(shape, "melt", 0.05f), 0.001f);
    blob.cell = Number(shape, "cell", 0.03f) / std::sqrt(detail_);
    for (const JsonValue& part : *Find(shape, "blob")) {
      CheckKeys(part);
      Shapes::BlobPart made;
      const bool isBall = Find(part, "sphere") != nullptr;
      made.fromRadius = made.toRadius = Number(part, isBall ? "sphere" : "capsule", 0.1f);
      if (const JsonValue* radii = Find(part, isBall ? "sphere" : "capsule"); radii && radii->is_array()) {
        const Vec2 both = VectorFrom<Vec2>(*radii);
        made.fromRadius = both.x;
        made.toRadius = both.y;
      }
      const Vec3 at = Vector(part, "at", Vec3{}), size = Vector(part, "size", Vec3(1.0f));
      const Mat4 turn = glm::mat4_cast(Euler(Vector(part, "turn", Vec3{})));
      const Mat4 pose = glm::translate(Mat4(1.0f), at) * turn * glm::scale(Mat4(1.0f), size);
      made.toLocal = glm::inverse(pose);
      made.leastScale = std::min({std::abs(size.x), std::abs(size.y), std::abs(size.z)});
      if (Find(part, "to")) made.to = Vec3(made.toLocal * Vec4(Vector(part, "to", Vec3{}), 1.0f));
      const std::vector<Color> colors = ColorsOf(part, given.colors);
      if (!colors.empty()) made.color = colors.front();
      const Mat4 toLocal = made.toLocal;
      const bool outer = otherSide_;
      for (const Vec3& flip : FlipsOf(part)) {
        otherSide_ = outer != (flip.x < 0);
        made.toLocal = toLocal * glm::scale(Mat4(1.0f), flip);
        made.bone = BoneNamed(Word(part, "bone", given.bone));
        blob.parts.push_back(made);
      }
      otherSide_ = outer;
    }
    return Shapes::Skin(blob);
  }

  void Form(Mesh& made, const JsonValue& shape, int copy) const {
    made.RecomputeBounds();
    Clay clay;
    clay.taper = Vector(shape, "taper", Vec2(1, 1));
    clay.twist = Number(shape, "twist", 0);
    clay.bend = Number(shape, "bend", 0);
    const Vec2 lumps = Vector(shape, "lumps", Vec2(0, 1));
    clay.lumpHeight = lumps.x;
    clay.lumpSize = lumps.y;
    clay.seed = Vec3(Number(shape, "seed", 0) + static_cast<float>(copy)) * Vec3(17.3f, 5.7f, 29.1f);
    clay.low = made.bounds.Min().y;
    clay.height = std::max(made.bounds.Size().y, 1e-4f);
    clay.center = made.bounds.center;
    if (clay.IsNeeded()) clay.Knead(made);
    if (Flag(shape, "facets")) MakeFacets(made);
    const Vec2 uv = Vector(shape, "uv", Vec2(1, 1));
    for (Vec2& one : made.uvs) one *= uv;
  }

  // One colour, or several from the bottom to the top.
  static void Paint(Mesh& made, const Given& given) {
    if (made.colors.empty()) {
      made.RecomputeBounds();
      const float low = made.bounds.Min().y, height = std::max(made.bounds.Size().y, 1e-5f);
      for (const Vec3& position : made.positions) {
        if (given.colors.size() < 2) {
          made.colors.push_back(given.colors.empty() ? Color() : given.colors[0]);
          continue;
        }
        const float share = Clamp01((position.y - low) / height) * static_cast<float>(given.colors.size() - 1);
        const std::size_t first = std::min(static_cast<std::size_t>(share), given.colors.size() - 2);
        made.colors.push_back(Lerp(given.colors[first], given.colors[first + 1], share - static_cast<float>(first)));
      }
    }
    if (given.glow == 1) return;
    for (Color& color : made.colors) color = {color.r * given.glow, color.g * given.glow, color.b * given.glow, color.a};
  }

  void Place(const Mesh& made, std::vector<std::uint32_t> triangles, const Mat4& pose, const std::string& slot, bool withVertices = true) {
    if (withVertices) {
      first_ = static_cast<std::uint32_t>(mesh_.positions.size());
      const glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(pose)));
      for (const Vec3& position : made.positions) mesh_.positions.push_back(Vec3(pose * Vec4(position, 1.0f)));
      for (const Vec3& normal : made.normals) mesh_.normals.push_back(Normalize(turn * normal));
      mesh_.uvs.insert(mesh_.uvs.end(), made.uvs.begin(), made.uvs.end());
      mesh_.colors.insert(mesh_.colors.end(), made.colors.begin(), made.colors.end());
      mesh_.boneWeights.insert(mesh_.boneWeights.end(), made.boneWeights.begin(), made.boneWeights.end());
    }
    if (glm::determinant(glm::mat3(pose)) < 0.0f)
      for (std::size_t i = 0; i < triangles.size(); i += 3) std::swap(triangles[i], triangles[i + 1]);
    auto& list = SlotNamed(slot).triangles;
    for (const std::uint32_t index : triangles) list.push_back(index + first_);
  }

  // The lower a place lies, the less light finds it: "shade": [strength, height].
  void Shade() {
    if (!text_.contains("shade")) return;
    const Vec2 shade = text_["shade"].is_array() ? VectorFrom<Vec2>(text_["shade"]) : Vec2(NumberFrom(text_["shade"]), 0.5f);
    mesh_.RecomputeBounds();
    const float low = mesh_.bounds.Min().y;
    for (std::size_t i = 0; i < mesh_.positions.size(); ++i) {
      const float light = 1.0f - shade.x * (1.0f - SmoothStep01((mesh_.positions[i].y - low) / shade.y));
      Color& color = mesh_.colors[i];
      color = {color.r * light, color.g * light, color.b * light, color.a};
    }
  }

  float Random() {  // −1..1, the same for every reading
    random_ = random_ * 1664525u + 1013904223u;
    return static_cast<float>(random_ >> 8) / 8388608.0f - 1.0f;
  }

  Mesh& mesh_;
  const JsonValue& text_;
  std::string morph_;
  std::vector<Slot> slots_;
  std::uint32_t first_ = 0, random_ = 1;
  float detail_ = 1;
  mutable bool otherSide_ = false;  // while a mirrored copy is made: what follows a left bone then follows the right one
};

void FindMorphs(const JsonValue& value, std::vector<std::string>& into) {
  if (value.is_object() && value.contains("morphs"))
    for (const auto& [name, changes] : value["morphs"].items())
      if (std::find(into.begin(), into.end(), name) == into.end()) into.push_back(name);
  if (value.is_structured())
    for (const JsonValue& child : value) FindMorphs(child, into);
}

}  // namespace

void Mesh::Read(std::string_view text) {
  const JsonValue recipe = ParseJson(text);
  Clear();
  Recipe(*this, recipe, "").Build();
  std::vector<std::string> morphs;
  FindMorphs(recipe, morphs);
  for (const std::string& morph : morphs) {
    Mesh changed;
    Recipe(changed, recipe, morph).Build();
    if (changed.positions.size() != positions.size()) throw std::runtime_error("morph '" + morph + "' changes the number of vertices");
    BlendShape shape{morph, std::move(changed.positions), std::move(changed.normals)};
    for (std::size_t i = 0; i < positions.size(); ++i) {
      shape.moves[i] -= positions[i];
      shape.normals[i] -= normals[i];
    }
    blendShapes.push_back(std::move(shape));
  }
  RecomputeBounds();
  Changed();
}

}  // namespace Engine
