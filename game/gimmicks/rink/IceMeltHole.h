// Fire melts holes into a rink: tiles sink, whoever stands there drops into the water, and after a while the ice grows
// back, up to whoever swims there.
#pragma once

#include <memory>
#include <set>
#include <span>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"

namespace Engine {
class Collider;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class RinkFloor;
class WaterBody;

class IceMeltHole : public Component, public Bola::IElementFieldListener {
 public:
  using Companions = With<RinkFloor>;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;

  float strikeVerticalMargin = 1.5f;  // m above the ice: a bola's middle lies higher than its rope
  float holeRadius = 1.3f;            // m
  float reMeltCooldown = 0.3f;        // s until the next hole
  float refreezeSeconds = 8;          // 0: never; then walkers drop in one after the other
  float meltSeconds = 0.6f;           // s that a tile sinks, or comes up again
  float sinkDepth = 0.3f;             // m
  float footTolerance = 0.35f;        // m above or below the ice; who has fallen already doesn't fall again
  float scanInterval = 0.1f;          // s
  Ref<Collider> rinkCollider;         // of all the ice
  Ref<SceneObject> tileRoot;          // its children are the tiles
  Ref<WaterBody> water;               // below the ice; none: no splashes
  Ref<SceneObject> steamFxPrefab;     // must end by itself
  float steamFxLifetime = 2.5f;       // s
  float steamFxScale = 1.6f;
  FIELDS(strikeVerticalMargin, holeRadius, reMeltCooldown, refreezeSeconds, meltSeconds, sinkDepth, footTolerance,
         scanInterval, rinkCollider, tileRoot, water, steamFxPrefab, steamFxLifetime, steamFxScale)

  struct Hole {
    Vec3 center{};  // on the ice
    float openedAt = 0;
  };

  int Melt(Vec3 point, const Bola::BolaElementDefinition* element);  // how many tiles it set melting
  int HoleCount() const { return static_cast<int>(holes_.size()); }
  int MeltedTileCount() const { return meltedTileCount_; }
  int RefrozenCount() const { return refrozenCount_; }  // holes
  int DroppedCount() const { return droppedCount_; }
  int SplashCount() const { return static_cast<int>(splashed_.size()); }
  Bounds WorldBounds() const;
  Bounds StrikeBounds() const;

  static bool ShouldMelt(const Bola::BolaElementDefinition* element, const Bounds& strikeBox, Vec3 point);
  static bool IsOverAnyHole(Vec3 foot, std::span<const Hole> holes, float radius);
  static bool ShouldLetThrough(bool alreadyPassed, float footY, float topY, float tolerance) {
    return !alreadyPassed && std::abs(footY - topY) <= tolerance;
  }
  struct Placement {
    Vec3 position{}, scale{};
  };
  static Placement MeltPose(Vec3 basePos, Vec3 baseScale, float sink, float k);  // k: 0 whole, 1 gone
  static bool IsHoleExpired(float now, float openedAt, float refreeze) {
    return refreeze > 0 && now - openedAt >= refreeze;
  }

  void OnElementReached(Vec3 point, const Element& element) override { Melt(point, element.get()); }

  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  enum class TileState : int { Solid = 0, Melting = 1, Refreezing = 2 };
  struct Tile {
    Ref<SceneObject> object;
    Vec3 basePos{}, baseScale{};  // in its parent, when it is whole
    TileState state = TileState::Solid;
    float stateStart = 0;  // s of game time
    Vec3 RestCenter() const;
  };
  using Person = Bola::RagdollBindable;

  float MeltSeconds() const { return std::max(meltSeconds, 0.01f); }
  float Melted(const Tile& tile) const;  // 0 whole, 1 gone
  void Begin(Tile& tile, TileState state);
  void ExpireHoles();
  void GrowBack();
  bool TouchesSwimmer(const Tile& tile) const;
  void AnimateTiles();
  void Scan();
  void QuenchFires();
  bool LetThrough(Person& person);

  std::vector<Tile> tiles_;
  std::vector<Hole> holes_;
  std::set<Ref<Person>> passed_, splashed_;
  Ref<RinkFloor> rink_;
  float nextMeltTime_ = 0, nextScanTime_ = 0;
  int meltedTileCount_ = 0, refrozenCount_ = 0, droppedCount_ = 0;
};

}  // namespace Doduva
