// The colour of a drawn rope: its material's own, tinted, or blinking.
#pragma once

#include <memory>
#include <optional>

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class LineRenderer;
class Material;
}  // namespace Engine

namespace Doduva::Bola {

struct RopeLookTuning;

class RopePaint {
 public:
  void Begin(LineRenderer& rope, const RopeLookTuning& tuning);

  void SetMaterial(std::shared_ptr<Material> material);  // nothing for null
  void SetTint(Color tint);                              // times the material's colour
  void StartBlink(float seconds);                        // 0: until it is stopped
  void StopBlink();
  bool IsBlinking() const { return isBlinking_; }
  void Tick();  // every frame

  static Color BaseColorOf(const Material* material);
  static Color Shade(Color color, float factor);  // its light alone; the alpha stays

 private:
  void Refresh();

  Ref<LineRenderer> rope_;
  const RopeLookTuning* tuning_ = nullptr;
  std::optional<Color> tint_;
  bool isBlinking_ = false;
  float blinkTime_ = 0, blinkSeconds_ = 0;  // real seconds
};

}  // namespace Doduva::Bola
