// Where water is: a pool, a pond, a flooded floor. Only a box and the height of its surface, which touch and push
// nothing; whoever cares about water asks here. Things that fall in splash as the water says.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class WaterBody : public Component {
 public:
  static constexpr bool Single = true;

  Vec3 boxCenter{};                 // m from its object, along the world's axes however that is turned
  Vec3 boxSize{4, 1, 6};            // m, from the surface down to the bottom
  float waterSurfaceY = 0;          // m in the world
  Ref<SceneObject> splashFxPrefab;  // must end by itself
  float splashLifetime = 3;         // s
  float splashScale = 1;
  FIELDS(boxCenter, boxSize, waterSurfaceY, splashFxPrefab, splashLifetime, splashScale)

  // The newest that holds it; null: it is dry there.
  static WaterBody* TryGetWaterAt(Vec3 point);
  static WaterBody* TryGetBodyInWater(Vec3 bodyCenter, float bodyHalfHeight);
  static const std::vector<Ref<WaterBody>>& All();  // the newest last

  static bool IsBodyInside(const Bounds& box, Vec3 bodyCenter, float bodyHalfHeight);  // touching counts
  static Bounds ExpandUpward(const Bounds& box, float upwardMargin);

  Bounds WorldBounds() const;
  bool Holds(Bola::RagdollBindable& person) const;  // his middle above it, and some of him in it
  float SurfaceY() const { return waterSurfaceY; }
  void SetSurfaceY(float surfaceY);  // the bottom stays
  void SpawnSplash(Vec3 point);      // on the surface above or below it

  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Doduva
