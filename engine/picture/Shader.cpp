/*
 * Turns the text of a shader into a Shader and keeps each one by name. Parse goes through the
 * lines once: it takes the directives out into fields and adds the rest to the common, vertex or
 * pixel text, whichever marker came last. Each line read leaves exactly one line written, so that
 * line numbers still fit the file. Named loads, parses and stores, and falls back to "Lit" when
 * that fails.
 */
#include "engine/picture/Shader.h"

#include <sstream>

#include "engine/core/Log.h"
#include "engine/picture/JsonValues.h"

namespace Engine {

std::string_view PropertyName(std::string_view name) {
  if (name == "_Color") return "_BaseColor";
  if (name == "_MainTex") return "_BaseMap";
  if (name == "_MainTex_ST") return "_BaseMap_ST";
  return name;
}

// Only the name asked for is translated, not the declared ones, so a shader has to declare
// "_BaseColor" rather than "_Color" to be found.
const Shader::Property* Shader::Find(std::string_view property) const {
  property = PropertyName(property);
  for (const Property& one : properties)
    if (one.name == property) return &one;
  return nullptr;
}

namespace {

Shader::Property ParseProperty(std::istringstream& words) {
  std::string kind, rest;
  Shader::Property property;
  words >> kind >> property.name >> std::ws;
  std::getline(words, rest);
  if (const std::size_t comment = rest.find("//"); comment != std::string::npos) rest.erase(comment);
  // For a blank rest the search gives npos, and npos + 1 is 0, so everything is erased.
  rest.erase(rest.find_last_not_of(" \t\r") + 1);
  if (property.name.empty()) throw std::runtime_error("a property has a kind, a name and a value");
  std::istringstream numbers(rest);
  Vec4 vector{0, 0, 0, 0};
  if (kind == "texture") {
    property.value = std::shared_ptr<Texture>();
    property.builtTexture = rest.empty() ? "white" : rest;
  } else if (kind == "color" && !rest.empty() && rest[0] == '#') {
    property.value = FieldOf<Color>({{"color", rest}}, "color");
  } else if (kind == "color") {
    // Alpha stays 1 when the text ends after three numbers: "1 0 0" becomes (1, 0, 0, 1).
    vector.w = 1;
    numbers >> vector.x >> vector.y >> vector.z >> vector.w;
    property.value = Color(vector);
  } else if (kind == "vector") {
    numbers >> vector.x >> vector.y >> vector.z >> vector.w;
    property.value = vector;
  } else if (kind == "float") {
    numbers >> vector.x;
    property.value = vector.x;
  } else {
    throw std::runtime_error("a property is a float, a color, a vector or a texture, not '" + kind + "'");
  }
  return property;
}

std::string Declared(const Shader::Property& property) {
  if (std::holds_alternative<float>(property.value)) return "uniform float " + property.name + ";";
  if (std::holds_alternative<std::shared_ptr<Texture>>(property.value))
    return "uniform sampler2D " + property.name + "; uniform vec4 " + property.name + "_ST;";
  return "uniform vec4 " + property.name + ";";
}

}  // namespace

Shader Shader::Parse(std::string name, std::string_view text) {
  Shader shader;
  shader.name = std::move(name);
  std::istringstream lines{std::string(text)};
  std::string* part = &shader.common;
  int number = 0;
  for (std::string line; std::getline(lines, line);) {
    ++number;
    std::istringstream words(line);
    std::string first, value;
    words >> first;
    if (first == "#property") {
      shader.properties.push_back(ParseProperty(words));
      // Has to come before the "_ST" property is added, because back() is another one after that.
      // A texture's two uniforms share one line to keep the count.
      line = Declared(shader.properties.back());
      if (std::holds_alternative<std::shared_ptr<Texture>>(shader.properties.back().value))
        shader.properties.push_back({shader.properties.back().name + "_ST", Vec4{1, 1, 0, 0}, {}});
    } else if (first == "#keyword") {
      words >> value;
      shader.keywords.push_back(value);
      line = "uniform bool " + value + ";";
    } else if (first == "#blend") {
      words >> value;
      const auto blend = FromText<Blend>(value);
      if (!blend) throw std::runtime_error("there is no blend '" + value + "'");
      shader.blend = *blend;
      line.clear();
    } else if (first == "#doubleSided") {
      shader.doubleSided = true;
      line.clear();
    } else if (first == "#castsNoShadow") {
      shader.castsShadows = false;
      line.clear();
    } else if (first == "#vertex" || first == "#pixel") {
      // The marker's own line already goes to the new part. It becomes a #line directive, since
      // the numbering of a part would otherwise begin anew.
      part = first == "#vertex" ? &shader.vertex : &shader.pixel;
      line = "#line " + std::to_string(number);
    }
    *part += line + "\n";
  }
  // A "#vertex" marker alone is enough, as its #line text makes the part non-empty. The search for
  // ScenePicture covers the pixel part only, not the common one.
  shader.bends = !shader.vertex.empty();
  shader.readsScene = shader.pixel.find("ScenePicture") != std::string::npos;
  return shader;
}

const Shader& Shader::Named(std::string_view name) {
  // Entries of a std::map stay where they are when others are added, so the references handed out
  // remain valid.
  static std::map<std::string, Shader, std::less<>> shaders;
  if (const auto found = shaders.find(name); found != shaders.end()) return found->second;
  Shader shader;
  const std::string file = fmt::format("Shaders/{}.glsl", name);
  const std::string text = Assets::Text(file);
  try {
    if (text.empty()) throw std::runtime_error("there is no such file");
    shader = Parse(std::string(name), text);
  } catch (const std::exception& problem) {
    Log::Error(fmt::format("{}: {}", file, problem.what()));
    // "Lit" itself must not fall back, or it would call itself without end; it stays a default
    // Shader. The fallback is stored under the name asked for, so the error is logged once.
    if (name != "Lit") shader = Named("Lit");
  }
  return shaders.emplace(std::string(name), std::move(shader)).first->second;
}

}  // namespace Engine
