// How a whale fetches somebody ashore: it slides up the sand on its belly, swallows him, shakes, and wriggles back into
// the sea, tail first.
#pragma once

#include "game/animals/hunters/OrcaSwimmer.h"

namespace Doduva {

class BoundEnemyDevour;

struct OrcaBeachSettings : OrcaSwimSettings {
  Vec3 shoreNormal{0, 0, 1};        // from land to sea
  float shoreDistance = 0;          // m along it to the waterline
  Vec3 beachSlideAxis{};            // up the beach; straight from the waterline unless it leads ashore
  float beachGroundY = 0;           // m in the world
  float beachMouthHeight = 0.55f;   // m above the sand when it lies there
  float beachSurgeDistance = 1.5f;  // m before the waterline, where it begins to slide
  float beachSlideSpeed = 5;        // m/s at first; it comes to rest at its prey
  float beachChewSeconds = 0.3f;
  float beachRetreatSpeed = 2;  // m/s
  float beachWriggleDeg = 16, beachWriggleHz = 2;
  float swallowSeconds = 0.2f;  // in which somebody shrinks into its mouth
  Ref<SceneObject> beachDustFx;
  float beachDustScale = 1;
  FIELDS_AFTER(OrcaSwimSettings, shoreNormal, shoreDistance, beachSlideAxis, beachGroundY, beachMouthHeight,
               beachSurgeDistance, beachSlideSpeed, beachChewSeconds, beachRetreatSpeed, beachWriggleDeg,
               beachWriggleHz, swallowSeconds, beachDustFx, beachDustScale)

  Vec3 Seaward() const { return DirectionOr(Flat(shoreNormal), Forward); }
  float ShoreCoord(Vec3 point) const { return Dot(Seaward(), point) - shoreDistance; }  // m out at sea; below 0 ashore
  Vec3 SlideAxis() const;                                                               // unit, level, up the beach
  Vec3 BeachRunUpPoint(Vec3 prey, float distance) const;  // at sea, m from where its slide crosses the waterline
  float BeachMouthY(float shoreCoord) const;              // rises out of the water onto the sand
};

class OrcaBeachLanding {
 public:
  enum class Stage { None, Slide, Swallow, Retreat };

  OrcaBeachLanding(const OrcaBeachSettings& settings, OrcaSwimmer& animal) : settings_(settings), animal_(animal) {}
  void Begin(BoundEnemyDevour& prey);
  void Step(float dt);  // until it is out of sight at sea
  Stage CurrentStage() const { return stage_; }
  bool IsRunning() const { return stage_ != Stage::None; }

  static Vec3 MiddleOf(const BoundEnemyDevour& prey);

 private:
  void Enter(Stage stage);
  void Slide(float dt);
  void Swallow();
  void Retreat(float dt);
  void MoveTo(Vec3 mouth, float signedSpeed, float dt, float wriggleDeg);
  void Dust() const;

  const OrcaBeachSettings& settings_;
  OrcaSwimmer& animal_;
  Stage stage_ = Stage::None;
  Ref<BoundEnemyDevour> prey_;
  float elapsed_ = 0;       // s in this stage
  float deceleration_ = 0;  // m/s²
  bool onSand_ = false;
};

}  // namespace Doduva
