// Paints somebody in the colours of what lies behind him, all but his eyes. At 0 he is as he was.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Material;
class Renderer;
}  // namespace Engine

namespace Doduva {

class CamoSurfaceDriver : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr const char* CamoShaderName = "Doduva/CamoSurface";

  float initialCamoStrength = 1;  // 0..1
  FIELDS(initialCamoStrength)

  float CamoStrength() const { return strength_; }
  void SetCamoStrength(float value);

  void OnStart() override;
  void OnDisable() override;

 private:
  struct Paint {
    Ref<Renderer> renderer;
    int slot;
    std::shared_ptr<Material> own, camo;
  };
  void Dress();
  void Undress();

  std::vector<Paint> paints_;  // none while he is as he was
  float strength_ = 0;
};

}  // namespace Doduva
