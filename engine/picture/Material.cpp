/*
 * Keeps a surface's look as a shader name, some drawing settings and a table of values by property
 * name. Setters store into the table through Put; number and colour lookups take the material's
 * own value first, then the shader's declared one, then zero. Reading from text works in layers,
 * first the base, then the shader's settings, then the single keys, so a later layer wins over an
 * earlier one. Values shared between shaders live apart in Globals as matrices, with a version
 * that rises when a stored one changes.
 */
#include "engine/picture/Material.h"

#include <stdexcept>

#include "engine/picture/Globals.h"
#include "engine/picture/JsonValues.h"
#include "engine/picture/Shader.h"

namespace Engine {

ASSET(Material);

namespace {

// PropertyName maps the name first, so two names for one property share an entry. A second write
// replaces the value together with its kind: a float may become a colour.
void Put(PropertyBlock& block, std::string_view name, MaterialValue value) {
  name = PropertyName(name);
  const auto found = block.values.find(name);
  if (found != block.values.end())
    found->second = std::move(value);
  else
    block.values.emplace(std::string(name), std::move(value));
}

// The shader's declared value decides which kind is read, not the JSON, so the material's shader
// must be settled before this runs. An unknown key throws, and Read reports it.
void ReadProperty(Material& into, std::string_view key, const JsonValue& record) {
  const Shader::Property* known = Shader::Named(into.shader).Find(key);
  if (!known) throw std::runtime_error(fmt::format("{}: the shader {} has no such property", key, into.shader));
  if (std::holds_alternative<float>(known->value))
    into.SetFloat(key, FieldOf<float>(record, key));
  else if (std::holds_alternative<Color>(known->value))
    into.SetColor(key, FieldOf<Color>(record, key));
  else if (std::holds_alternative<Vec4>(known->value))
    into.SetVector(key, FieldOf<Vec4>(record, key));
  else
    into.SetTexture(key, FieldOf<std::shared_ptr<Texture>>(record, key));
}

}  // namespace

// A float fills all four components, 0.5 giving (0.5, 0.5, 0.5, 0.5), so taking x gets it back. A
// texture has no numbers and gives zeros.
Vec4 AsVector(const MaterialValue& value) {
  if (const float* number = std::get_if<float>(&value)) return Vec4(*number);
  if (const Vec4* vector = std::get_if<Vec4>(&value)) return *vector;
  if (const Color* color = std::get_if<Color>(&value)) return Vec4(*color);
  return Vec4(0.0f);
}

// The pointer leads into the map itself: it outlives later insertions, but not Clear.
const MaterialValue* PropertyBlock::Find(std::string_view name) const {
  const auto found = values.find(PropertyName(name));
  return found == values.end() ? nullptr : &found->second;
}
void PropertyBlock::SetFloat(std::string_view name, float value) { Put(*this, name, value); }
void PropertyBlock::SetColor(std::string_view name, Color value) { Put(*this, name, value); }
void PropertyBlock::SetVector(std::string_view name, Vec4 value) { Put(*this, name, value); }
void PropertyBlock::SetTexture(std::string_view name, std::shared_ptr<Texture> texture) {
  Put(*this, name, std::move(texture));
}
float PropertyBlock::GetFloat(std::string_view name) const { return GetVector(name).x; }
Color PropertyBlock::GetColor(std::string_view name) const { return Color(GetVector(name)); }
Vec4 PropertyBlock::GetVector(std::string_view name) const {
  const MaterialValue* value = Find(name);
  return value ? AsVector(*value) : Vec4(0.0f);
}

// Reads the member rather than the parameter, which has been moved from by then.
Material::Material(std::string shaderName) : shader(std::move(shaderName)) {
  const Shader& declared = Shader::Named(shader);
  blend = declared.blend;
  doubleSided = declared.doubleSided;
}

// A "base" gives everything that isn't written here.
void Material::Read(std::string_view text) {
  const JsonValue json = ParseJson(text);
  if (const std::string path = FieldOf<std::string>(json, "base"); !path.empty()) {
    const auto base = Assets::Base<Material>(path);
    // Works on a copy, because the base is a shared asset that must not change.
    Material own = *base;
    // The copy carries the base's identity, so this material's own is put back before the whole is
    // assigned.
    own.name = name;
    own.path = this->path;
    own.type = type;
    *this = std::move(own);
  }
  // Must come before the loop: it resets blend and doubleSided, also those taken from the base,
  // and a "blend" key then still wins. With an unknown shader the earlier name stays. Property
  // values from the base are kept either way.
  if (json.contains("shader")) {
    const auto named = FieldOf<std::string>(json, "shader");
    if (Assets::Exists("Shaders/" + named, ".glsl"))
      shader = named;
    else
      TellProblem(fmt::format("there is no shader {}", named));
    blend = Shader::Named(shader).blend;
    doubleSided = Shader::Named(shader).doubleSided;
  }
  for (const auto& [key, value] : json.items()) {
    // Both were handled above; without this they would reach ReadProperty and be looked up as
    // shader properties.
    if (key == "shader" || key == "base") continue;
    // Caught for each key, so that one bad value is reported and the others are still read.
    try {
      if (key == "name")
        name = FieldOf(json, key, name);
      else if (key == "blend")
        blend = FieldOf(json, key, blend);
      else if (key == "depthTest")
        depthTest = FieldOf(json, key, depthTest);
      else if (key == "writeDepth")
        writeDepth = FieldOf(json, key, writeDepth);
      else if (key == "doubleSided")
        doubleSided = FieldOf(json, key, doubleSided);
      else if (key == "depthOffset")
        depthOffset = FieldOf(json, key, depthOffset);
      else if (key == "queue")
        queue = FieldOf(json, key, queue);
      else if (key == "keywords")
        keywords = FieldOf(json, key, keywords);
      else
        ReadProperty(*this, key, json);
    } catch (const std::exception& problem) {
      TellProblem(problem.what());
    }
  }
}

// Setting a value on the copy leaves the original alone, but textures are held by pointer and stay
// shared. The path is cleared, so the copy doesn't pass for the asset it came from.
std::shared_ptr<Material> Material::Copy() const {
  auto copy = std::make_shared<Material>(*this);
  copy->name += " (Instance)";
  copy->path.clear();
  return copy;
}

bool Material::Has(std::string_view property) const {
  return properties.Has(property) || Shader::Named(shader).Find(property);
}

// GetFloat and GetColor go through here and so share the same fallbacks.
Vec4 Material::GetVector(std::string_view name) const {
  if (const MaterialValue* own = properties.Find(name)) return AsVector(*own);
  const Shader::Property* known = Shader::Named(shader).Find(name);
  return known ? AsVector(known->value) : Vec4(0.0f);
}
float Material::GetFloat(std::string_view name) const { return GetVector(name).x; }
Color Material::GetColor(std::string_view name) const { return Color(GetVector(name)); }
// Looks at the material's own values only, without the shader's declared one. Null also when the
// name holds a number or a colour.
std::shared_ptr<Texture> Material::GetTexture(std::string_view name) const {
  const MaterialValue* own = properties.Find(name);
  const auto* texture = own ? std::get_if<std::shared_ptr<Texture>>(own) : nullptr;
  return texture ? *texture : nullptr;
}
void Material::SetFloat(std::string_view name, float value) { properties.SetFloat(name, value); }
void Material::SetColor(std::string_view name, Color value) { properties.SetColor(name, value); }
void Material::SetVector(std::string_view name, Vec4 value) { properties.SetVector(name, value); }
void Material::SetTexture(std::string_view name, std::shared_ptr<Texture> texture) {
  properties.SetTexture(name, std::move(texture));
}

bool Material::HasKeyword(std::string_view keyword) const {
  return std::find(keywords.begin(), keywords.end(), keyword) != keywords.end();
}
void Material::SetKeyword(std::string_view keyword, bool on) {
  // Keeps a keyword that is already on from being added twice.
  if (on == HasKeyword(keyword)) return;
  if (on)
    keywords.emplace_back(keyword);
  else
    std::erase(keywords, keyword);
}

// ---- Values that every shader sees -------------------------------------------------------------

GlobalValues& Globals() {
  static PerRun<GlobalValues> values;
  return *values;
}

namespace {
// The version rises only when the stored matrix really differs, so setting the same value again
// costs no update. A new name starts from the zero matrix.
void SetGlobal(std::string_view name, const Mat4& value) {
  Mat4& place = Globals().values.try_emplace(std::string(name), Mat4(0.0f)).first->second;
  if (place == value) return;
  place = value;
  ++Globals().version;
}
}  // namespace

// Unlike AsVector, this puts the number into x alone and leaves the rest zero.
void GlobalShader::SetFloat(std::string_view name, float value) { SetVector(name, Vec4(value, 0, 0, 0)); }
void GlobalShader::SetVector(std::string_view name, Vec4 value) {
  // The vector becomes the first column. SetFloat with 3 stores (3, 0, 0, 0) there, and GetFloat
  // finds it at [0][0].
  SetGlobal(name, Mat4(value, Vec4(0.0f), Vec4(0.0f), Vec4(0.0f)));
}
void GlobalShader::SetMatrix(std::string_view name, const Mat4& value) { SetGlobal(name, value); }
float GlobalShader::GetFloat(std::string_view name) {
  // Looks up without inserting, so asking for an unknown name adds no entry.
  const auto found = Globals().values.find(name);
  return found == Globals().values.end() ? 0.0f : found->second[0][0];
}

}  // namespace Engine
