/*
 * Spawns a splash effect, multiplies the start colour of each particle layer by a colour mixed
 * from the water's, and has it destroyed after its lifetime. A layer's own colours stay as the
 * base, so white changes nothing.
 */
#include "game/gimmicks/water/splash/SplashFx.h"

#include "engine/particles/ParticleSystem.h"
#include "game/gimmicks/water/splash/IWaterEntrySplashSpawner.h"
#include "game/gimmicks/water/splash/WaterEntrySplashProfile.h"
#include "game/levels/LevelFx.h"

namespace Doduva {

namespace {
void Dye(ColorSpread& spread, Color color) {
  spread.low = spread.low * color;
  spread.high = spread.high * color;
  for (Gradient* gradient : {&spread.lowGradient, &spread.highGradient})
    for (Gradient::ColorKey& key : gradient->colors) key.color = key.color * color;
}
}  // namespace

Color SplashFx::ColorOf(const ParticleSystem& layer, const WaterEntrySplashRequest& request, const SplashTint& tint) {
  std::string name = layer.Owner().Name();
  // Through unsigned char, because tolower is undefined for negative values.
  std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::tolower(c); });
  const auto has = [&](const char* word) { return name.find(word) != std::string::npos; };
  if (has("foam")) return Color::White;
  // The order decides where a name holds several words: "RingDrops" is dyed as a ripple,
  // "FoamRing" stays white.
  if (has("ripple") || has("ring")) return Lerp(Color::White, request.deep, tint.ripple);
  return Lerp(Color::White, request.shallow, has("drop") ? tint.drop : has("bubble") ? tint.bubble : tint.curtain);
}

SceneObject* SplashFx::Spawn(const SceneObject* effect, Quat rotation, float lifetime,
                             const WaterEntrySplashRequest& request, const SplashTint& tint) {
  SceneObject* splash = effect ? LevelFx::Spawn(effect, request.point, rotation * effect->Rotation()) : nullptr;
  if (!splash) return nullptr;
  // Inactive layers too, or one switched on later would show undyed.
  for (ParticleSystem* layer : splash->AllInChildren<ParticleSystem>(Search::IncludeInactive))
    Dye(layer->main.startColor, ColorOf(*layer, request, tint));
  Destroy(splash, lifetime);
  return splash;
}

}  // namespace Doduva
