// Sun, sky, ground and fog turn red and blink until the alarm's level goes. Whoever else changes one of them meanwhile
// is right: that is what blinks from then on, and what stays.
#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Light;
class Material;
class Renderer;
class SceneObject;
}  // namespace Engine

namespace Doduva {

class AlarmLightPulse {
 public:
  struct Settings {
    Color tint;
    float tintAmount = 0.75f;  // 0..1 of the way to the tint
    float periodSeconds = 1;
    float dimFloor = 0.45f;     // 0..1 of the light that remains between two flashes
    float rampSeconds = 0.15f;  // from the first alarm until all of it shows
  };

  void Begin(Light* sun, const SceneObject& level);  // null: without one
  void Tick(float t, const Settings& settings);      // s since the alarm
  void Restore();
  bool IsActive() const { return isActive_; }

  static float PulseBrightness(float t, float periodSeconds, float dimFloor);  // 1 at first
  // As strong as it was, but of the tint's hue.
  static Color ShiftTowardTint(Color color, Color tint, float amount, float brightness);

 private:
  struct Dye {
    Color tint;
    float amount, brightness;
    Color On(Color color) const { return ShiftTowardTint(color, tint, amount, brightness); }
  };
  struct Dyed {
    Color own, shown;
    bool isDyed = false;
    void Show(Color& color, const Dye& dye);
    void Restore(Color& color);
  };
  struct DyedMaterial {  // neither sky nor ground is lit by the sun
    std::shared_ptr<Material> own, shown;
    void Show(std::shared_ptr<Material>& slot, std::span<const char* const> colors, const Dye& dye);
    void Restore(std::shared_ptr<Material>& slot);
  };
  struct Ground {
    Ref<Renderer> renderer;
    DyedMaterial material;
  };

  Ref<Light> sun_;
  DyedMaterial sky_;
  std::vector<Ground> grounds_;
  Dyed sunlight_, fog_;
  std::array<Dyed, 3> ambient_;  // from above, the sides, below
  bool isActive_ = false;
};

}  // namespace Doduva
