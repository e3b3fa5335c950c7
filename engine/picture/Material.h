// How surfaces look: a shader by name and its properties.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/picture/DeviceCopy.h"

namespace Engine {

class Texture : public Asset {
 public:
  static constexpr const char* Extension = ".png";
  int width = 0, height = 0;
  std::vector<std::uint8_t> pixels;                     // RGBA, rows from the bottom up
  bool repeat = false, smooth = true, mipmaps = false;  // packaged ones have mipmaps, those below Textures/ repeat
  bool linear = false;                                  // numbers, not colours

  Texture() = default;
  Texture(int width, int height);  // transparent black
  void Read(std::string_view bytes) override;
  void OnLoaded() override;
  void Set(int x, int y, Color color);  // gamma colours, × 255, halves to even
  void Changed();
  static std::shared_ptr<Texture> White();

  struct OnDevice;
  mutable DeviceCopy<OnDevice> device;
  int version = 0;
};

using MaterialValue = std::variant<float, Vec4, Color, std::shared_ptr<Texture>>;

// Values by property name that lie over a material's own, for one renderer or one slot of it. "_BaseColor" and "_Color"
// are one colour under two names.
class PropertyBlock {
 public:
  void SetFloat(std::string_view name, float value);
  void SetColor(std::string_view name, Color value);
  void SetVector(std::string_view name, Vec4 value);
  void SetTexture(std::string_view name, std::shared_ptr<Texture> texture);
  float GetFloat(std::string_view name) const;  // 0 when it isn't in the block
  Color GetColor(std::string_view name) const;  // (0, 0, 0, 0) then
  Vec4 GetVector(std::string_view name) const;
  bool Has(std::string_view name) const { return Find(name) != nullptr; }
  const MaterialValue* Find(std::string_view name) const;
  void Clear() { values.clear(); }
  bool IsEmpty() const { return values.empty(); }

  std::map<std::string, MaterialValue, std::less<>> values;
};

enum class Blend : int { Opaque, Cutout, Transparent, Additive };
enum class DepthTest : int { Less, Always };

// A shared asset, compared by identity. docs/materials.md tells how materials and shaders are written, and lists the
// shaders with their properties.
class Material : public Asset {
 public:
  std::string shader = "Lit";
  Blend blend = Blend::Opaque;
  DepthTest depthTest = DepthTest::Less;
  bool writeDepth = true;  // of opaque ones and cutouts; the others never do
  bool doubleSided = false;
  float depthOffset = 0;  // m that it is drawn nearer to the viewer
  int queue = 0;  // later numbers are drawn later among their kind; transparent ones below 0 show in refractions
  std::vector<std::string> keywords;

  Material() = default;
  explicit Material(std::string shaderName);  // blends as that shader's materials usually do
  void Read(std::string_view text) override;
  std::shared_ptr<Material> Copy() const;  // named like it plus " (Instance)"

  bool Has(std::string_view property) const;  // set here, or known to its shader
  float GetFloat(std::string_view name) const;
  Color GetColor(std::string_view name) const;
  Vec4 GetVector(std::string_view name) const;
  std::shared_ptr<Texture> GetTexture(std::string_view name) const;
  void SetFloat(std::string_view name, float value);
  void SetColor(std::string_view name, Color value);
  void SetVector(std::string_view name, Vec4 value);
  void SetTexture(std::string_view name, std::shared_ptr<Texture> texture);
  bool HasKeyword(std::string_view keyword) const;
  void SetKeyword(std::string_view keyword, bool on);

  PropertyBlock properties;
};

// Values that every shader sees.
namespace GlobalShader {
void SetFloat(std::string_view name, float value);
void SetVector(std::string_view name, Vec4 value);
void SetMatrix(std::string_view name, const Mat4& value);
float GetFloat(std::string_view name);
}  // namespace GlobalShader

}  // namespace Engine
