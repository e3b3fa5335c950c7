/*
 * Works out the stack as plain data, tier by tier from the bottom, without creating any objects.
 * One random stream serves the shuffles and the jitter alike, so an extra draw anywhere shifts
 * whatever is drawn after it.
 */
#include "game/people/held/CargoStackRecipe.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/picture/Mesh.h"
#include "engine/picture/Renderer.h"

namespace Doduva::Bola {

ASSET(CargoStackRecipe);

std::vector<CargoStackRecipe::Piece> CargoStackRecipe::Pile() const {
  RandomStream dice(static_cast<std::uint64_t>(seed));
  std::vector<Piece> pieces;
  float foot = 0, total = 0;
  for (const CargoTier& tier : tiers) {
    auto pool = tier.prefabPool;
    std::erase_if(pool, [](const Ref<SceneObject>& prefab) {
      const auto* shown = prefab ? prefab->Get<MeshRenderer>() : nullptr;
      return !shown || !shown->mesh;
    });
    // A tier without a usable mesh adds no height, no gap and no draws.
    if (pool.empty()) continue;
    for (int i = static_cast<int>(pool.size()) - 1; i > 0; --i) std::swap(pool[i], pool[dice.Below(i + 1)]);

    const auto jitter = [&](float most) { return dice.Range(-most, most); };
    float height = 0;
    for (int i = 0; i < tier.count; ++i) {
      const SceneObject* prefab = pool[i % pool.size()].get();
      const Bounds bounds = prefab->Get<MeshRenderer>()->mesh->bounds;
      const Vec3 size = bounds.Size();
      Piece piece{.prefab = prefab, .shape = tier.colliderShape, .yaw = tier.yawDeg + jitter(tier.yawJitterDeg)};
      piece.scale = (tier.footprint > 0 ? tier.footprint : defaultFootprint) / std::max({size.x, size.z, 0.01f});
      piece.mass = tier.massPerPiece * (1 + jitter(tier.massJitterRatio));
      // Centres the row: three pieces at 0.22 m stand at -0.22, 0 and 0.22.
      const float aside = (static_cast<float>(i) - static_cast<float>(tier.count - 1) * 0.5f) * tier.spreadX;
      const Vec3 middle{aside + tier.driftXZ.x + jitter(tier.posJitter), foot, tier.driftXZ.y + jitter(tier.posJitter)};
      // Mesh origins may lie anywhere, so the turned and scaled centre and the mesh's bottom are
      // taken off. This puts its middle over the spot and its underside on the tier's foot.
      piece.at =
          middle - AngleAxis(piece.yaw, Up) * Flat(bounds.center) * piece.scale - Up * (bounds.Min().y * piece.scale);
      height = std::max(height, size.y * piece.scale);
      total += piece.mass;
      pieces.push_back(piece);
    }
    foot += height + clearance;
  }
  // Only ever lightens: 20 kg under a cap of 14 makes each piece 0.7 of its mass.
  for (Piece& piece : pieces) piece.mass *= std::min(totalMassCap / std::max(total, 0.01f), 1.0f);
  return pieces;
}

}  // namespace Doduva::Bola
