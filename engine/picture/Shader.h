// A shader as its text declares it: assets/Shaders/NAME.glsl. docs/materials.md tells how they are written.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/picture/Material.h"

namespace Engine {

struct Shader {
  struct Property {
    std::string name;
    MaterialValue value;       // when nobody sets it
    std::string builtTexture;  // "white", "black", "gray" or "dot"
  };

  std::string name;
  std::vector<Property> properties;
  std::vector<std::string> keywords;
  std::string common, vertex, pixel;  // its text, for both stages or one of them
  Blend blend = Blend::Opaque;        // of materials that don't say otherwise
  bool doubleSided = false;
  bool castsShadows = true;
  bool readsScene = false;  // is drawn after the copy that it refracts
  bool bends = false;       // has a vertex stage of its own

  const Property* Find(std::string_view property) const;

  // Read on first use. One that is missing or wrong is logged once and looks like "Lit".
  static const Shader& Named(std::string_view name);
  static Shader Parse(std::string name, std::string_view text);  // throws std::runtime_error
};

// "_Color" is "_BaseColor" under its older name, "_MainTex" is "_BaseMap".
std::string_view PropertyName(std::string_view name);

Vec4 AsVector(const MaterialValue& value);  // zero for a texture

}  // namespace Engine
