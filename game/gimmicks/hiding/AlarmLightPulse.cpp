/*
 * Dyes the colours of a scene in a blinking tint and puts them back. Begin collects the grounds,
 * Tick works out one dye per frame and applies it, Restore undoes it. Plain colours are
 * overwritten in place, while sky and ground get a copy of their material. Both remember their own
 * value and the shown one: the dye starts from the first, and a difference from the second reveals
 * a change made elsewhere.
 */
#include "game/gimmicks/hiding/AlarmLightPulse.h"

#include "engine/core/Log.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"

namespace Doduva {

float AlarmLightPulse::PulseBrightness(float t, float periodSeconds, float dimFloor) {
  // Without a period there is no blinking, and no division by zero.
  if (periodSeconds <= 0) return 1;
  // A cosine, so it starts bright: with a period of 1 s and a floor of 0.45 it gives 1 at 0 s,
  // 0.725 at 0.25 s and 0.45 at 0.5 s.
  return Lerp(Clamp01(dimFloor), 1, 0.5f + 0.5f * std::cos(2 * Pi * std::max(t, 0.0f) / periodSeconds));
}

Color AlarmLightPulse::ShiftTowardTint(Color color, Color tint, float amount, float brightness) {
  // The strongest channel stands for the strength. (0.2, 0.5, 0.4) fully shifted to a tint of (1,
  // 0.2, 0.1) at brightness 1 becomes (0.5, 0.1, 0.05); alpha stays.
  const float strength = std::max({color.r, color.g, color.b});
  const auto shift = [&](float own, float share) {
    return std::max(brightness, 0.0f) * Lerp(own, strength * share, amount);
  };
  return {shift(color.r, tint.r), shift(color.g, tint.g), shift(color.b, tint.b), color.a};
}

// ---- One colour, one material --------------------------------------------------------------------

void AlarmLightPulse::Dyed::Show(Color& color, const Dye& dye) {
  // A colour that isn't the one last shown was set by somebody else and becomes the new own one.
  if (!isDyed || !SameColor(color, shown)) own = color;
  // Worked out from the own colour, for dyeing the shown one again would pile up from frame to
  // frame.
  color = shown = dye.On(own);
  isDyed = true;
}

void AlarmLightPulse::Dyed::Restore(Color& color) {
  // A colour changed since the last Show is left alone; the mark is cleared either way.
  if (std::exchange(isDyed, false) && SameColor(color, shown)) color = own;
}

void AlarmLightPulse::DyedMaterial::Show(std::shared_ptr<Material>& slot, std::span<const char* const> colors,
                                         const Dye& dye) {
  if (!slot) return;
  // True the first time and whenever another material has been put in. The copy takes the dye, so
  // others who share the original don't turn red.
  if (slot != shown) {
    own = slot;
    slot = shown = own->Copy();
  }
  // Read from the original in each frame, so changes made to it meanwhile still show through.
  for (const char* color : colors)
    if (own->Has(color)) shown->SetColor(color, dye.On(own->GetColor(color)));
}

void AlarmLightPulse::DyedMaterial::Restore(std::shared_ptr<Material>& slot) {
  // A material that somebody else put in stays. Both references go in any case, and the next Show
  // makes a fresh copy.
  if (shown && slot == shown) slot = own;
  own = shown = nullptr;
}

// ---- All of them ---------------------------------------------------------------------------------

void AlarmLightPulse::Begin(Light* sun, const SceneObject& level) {
  sun_ = sun;
  isActive_ = true;
  // This forgets the grounds' own materials, so nothing may be dyed when Begin is called:
  // AlarmCageTrap asks IsActive before it rings, and restores when disabled.
  grounds_.clear();
  for (MeshRenderer* renderer : level.AllInChildren<MeshRenderer>())
    if (const auto material = renderer->FirstMaterial(); material && material->shader == "Ground")
      grounds_.push_back({renderer, {}});
}

void AlarmLightPulse::Tick(float t, const Settings& settings) {
  constexpr std::array skyColors{"_Color1", "_Color2", "_CloudColor", "_CloudShade"};
  constexpr std::array groundColors{"_InnerColor", "_OuterColor"};
  if (!isActive_) return;
  // Fades in tint and blinking together: 0.075 s into a ramp of 0.15 s, a tint amount of 0.75
  // counts as 0.375. Without a ramp all of it shows at once.
  const float ramp = settings.rampSeconds > 0 ? Clamp01(t / settings.rampSeconds) : 1;
  const Dye dye{settings.tint, settings.tintAmount * ramp,
                Lerp(1, PulseBrightness(t, settings.periodSeconds, settings.dimFloor), ramp)};
  SceneLook& look = Look();
  if (sun_) sunlight_.Show(sun_->color, dye);
  ambient_[0].Show(look.ambientSky, dye);
  ambient_[1].Show(look.ambientEquator, dye);
  ambient_[2].Show(look.ambientGround, dye);
  if (look.fog != FogKind::Off) fog_.Show(look.fogColor, dye);
  sky_.Show(look.sky, skyColors, dye);
  for (Ground& ground : grounds_)
    if (ground.renderer) ground.material.Show(ground.renderer->materials.front(), groundColors, dye);
}

namespace {
std::string Written(Color color) {
  return fmt::format("({:.2f}, {:.2f}, {:.2f}, {:.2f})", color.r, color.g, color.b, color.a);
}
}  // namespace

void AlarmLightPulse::Restore() {
  // A second call, or one without Begin, does nothing.
  if (!std::exchange(isActive_, false)) return;
  SceneLook& look = Look();
  if (sun_) sunlight_.Restore(sun_->color);
  ambient_[0].Restore(look.ambientSky);
  ambient_[1].Restore(look.ambientEquator);
  ambient_[2].Restore(look.ambientGround);
  // Needs no look at the kind of fog: a colour that was not dyed is left as it is, and one dyed
  // before the fog went off still gets its own back.
  fog_.Restore(look.fogColor);
  sky_.Restore(look.sky);
  for (Ground& ground : grounds_)
    if (ground.renderer) ground.material.Restore(ground.renderer->materials.front());
  Log::Info(fmt::format("[AlarmLightPulse] 光を戻す sun={} ambientSky={} fog={}",
                        sun_ ? fmt::format("{}x{:.2f}", Written(sun_->color), sun_->intensity) : "null",
                        Written(look.ambientSky), Written(look.fogColor)));
}

}  // namespace Doduva
