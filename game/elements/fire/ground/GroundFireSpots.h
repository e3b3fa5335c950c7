// The small fires that somebody leaves on the floor. Each burns for a while; over water there is a splash and smoke.
// All of a level's are known here: what burns easily, animals and jets of water ask for those near them.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/core/PerRun.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva {
class WaterBody;
}

namespace Doduva::Bola {

class BolaElementDefinition;

class GroundFireSpots {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr int MaxSpots = 6;  // fires in the life of whoever leaves them

  static PerRun<Event<Vec3>> FireSpotPlaced;  // where on the floor

  explicit GroundFireSpots(const Component& owner) : owner_(owner) {}
  ~GroundFireSpots() { Leave(); }
  GroundFireSpots(const GroundFireSpots&) = delete;
  GroundFireSpots& operator=(const GroundFireSpots&) = delete;

  bool TryPlace(const Element& element, Vec3 origin);  // on the floor below, unless that is too far down
  void Tick(float dt);
  void FoldAll();  // all go out

  int PlacedCount() const { return placed_; }                      // fires so far
  std::optional<float> LastFloorY() const { return lastFloorY_; }  // of the latest fire
  int LoopSeHolderCount() const;

  // Whatever their heights.
  static bool AnyFireWithin(Vec3 point, float radius) { return TryFindFireWithin(point, radius).has_value(); }
  static std::optional<Vec3> TryFindFireWithin(Vec3 point, float radius);  // the nearest one
  // Puts out all that a cone of water reaches, and tells where they were.
  static std::vector<Vec3> DouseAllWithin(Vec3 origin, Vec3 dir, float range, float cosHalfAngle);

 private:
  struct Spot {
    Ref<SceneObject> fx;
    float remaining = 0;   // s
    bool isFire = true;    // or smoke
    bool holdsSe = false;  // it has a share in the crackling
    bool Burns() const { return isFire && fx && !fx.IsAside(); }
  };

  void Douse(const Element& element, WaterBody& water, Vec3 origin);
  void Fold(Spot& spot);
  void Leave();

  const Component& owner_;
  std::vector<Spot> spots_;
  Element loopSeElement_;
  int placed_ = 0;
  std::optional<float> lastFloorY_;
};

}  // namespace Doduva::Bola
