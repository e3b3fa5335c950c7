// A round aquarium whose glass has broken: its water gushes out where it broke and takes along fish, jellyfish and
// whoever stands before it. Its lid comes down last. Its object is the tank's axis.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/water/tanks/TankFlood.h"

namespace Doduva {

class ShatterGlassPane;
class SpilledCreature;

class GlassTankSpill : public Component, public FloodSettings {
 public:
  static constexpr bool Single = true;

  Ref<ShatterGlassPane> glass;
  float tankRadius = 0.6f;                              // m
  float floorY = 0;                                     // m in the world
  float minMouthHeight = 0.35f, maxMouthHeight = 1.4f;  // m above the floor where water leaves it
  float endHalfWidth = 1.6f, reachLength = 4;           // m of what runs over the floor
  float slideSpeed = 3.2f, slideSeconds = 1.5f;         // m/s at first, of whoever lies in it

  std::vector<Ref<SpilledCreature>> contents;
  float contentSpeed = 2.2f;    // m/s
  float contentStagger = 0.5f;  // s from the nearest to the farthest

  std::vector<Ref<SceneObject>> dropOnBreak;  // what stood on the glass
  float dropDelay = 0.9f;                     // s, or what is washed out would land on it
  std::vector<Ref<SceneObject>> hideOnBreak;  // the water itself
  FIELDS_AFTER(FloodSettings, glass, tankRadius, floorY, minMouthHeight, maxMouthHeight, endHalfWidth, reachLength,
               slideSpeed, slideSeconds, contents, contentSpeed, contentStagger, dropOnBreak, dropDelay, hideOnBreak)

  GlassTankSpill();
  bool HasSpilled() const { return brokeAt_ >= 0; }
  Vec3 FlowDirection() const { return flowDirection_; }
  const TankFlood& Flood() const { return water_; }

  static Vec3 SpillDirection(Vec3 axis, Vec3 point, Vec3 fallback);                         // away from the axis, level
  static float ReleaseDelay(float distance, float nearest, float farthest, float stagger);  // s

  void OnEnable() override;
  void OnFrame() override;
  void OnPhysicsStep() override;
  void OnDisable() override;

 private:
  struct Leaving {
    Ref<SpilledCreature> creature;
    float at = 0;  // s of game time
  };
  struct Sliding {
    Ref<Bola::RagdollBindable> person;
    float since = -1;  // s of game time; below 0: is still falling over
  };
  void HandleBroken(Vec3 point, Vec3 direction);
  void PlaceMouth(Vec3 point) const;
  void WashOut(Vec3 point);
  void ReleaseContents();
  void DropParts();
  void RunFlood();
  bool Slide(Sliding& one) const;

  TankFlood water_{*this, *this};
  Vec3 flowDirection_ = -Forward;
  float brokeAt_ = -1;
  bool partsDropped_ = false;
  std::vector<Leaving> leaving_;
  std::vector<Sliding> sliding_;
};

}  // namespace Doduva
