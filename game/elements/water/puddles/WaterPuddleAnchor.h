// Waits until a missed bola touches the floor and leaves its patch exactly there: a puddle, frost or a tornado. Weights
// that bounce on in a puddle splash.
#pragma once

#include <memory>

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaView;
class ElementGroundField;
class ElementGroundFieldSpawner;
class PuddleSurface;

class WaterPuddleAnchor {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;

  // It lives as long as the bola. Null when the patch is to lie where the bola is now, and to follow it.
  static std::shared_ptr<WaterPuddleAnchor> TryBegin(ElementGroundFieldSpawner& owner, BolaView& bola,
                                                     const Element& element);
  WaterPuddleAnchor(ElementGroundFieldSpawner& owner, BolaView& bola, Element element);

  void HandleContact(Vec3 point, float downSpeed, float now);  // m/s, s
  bool Placed() const { return placed_; }
  ElementGroundField* Field() const { return field_.get(); }
  int ReboundSplashCount() const { return reboundSplashCount_; }

 private:
  void TryPlace(Vec3 point, float now);

  ElementGroundFieldSpawner& owner_;
  BolaView& bola_;
  Element element_;
  const PuddleSurface* puddle_;  // the template's; null: nothing splashes
  Ref<ElementGroundField> field_;
  bool placed_ = false;
  float lastSplashTime_ = -Infinity;  // s
  int reboundSplashCount_ = 0;
};

}  // namespace Doduva::Bola
