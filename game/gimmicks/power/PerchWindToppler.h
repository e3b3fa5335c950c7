// Blows people off their perches, inward, so that they land where one can still bind them. Those on the ground stay.
#pragma once

#include <memory>

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"

namespace Doduva {

class PerchWindToppler : public Component, public Bola::IElementFieldListener {
 public:
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;

  Vec3 zoneCenter{};                 // m from its object
  Vec3 zoneSize{4, 3, 7};            // m, along the world's axes however it is turned
  float strikeMargin = 1;            // m more on every side for a bola of wind
  float minFootY = 1.2f;             // m in the world: only those who stand higher
  float gustRadius = 4.5f;           // m, to where it weakens
  float pushSpeed = 0.9f;            // m/s toward the anchor
  Vec3 landingAnchor{0, -3, -0.8f};  // m from its object
  float upSpeed = 0.6f;              // m/s
  float reGustCooldown = 0.8f;       // s
  Ref<SceneObject> gustFxPrefab;
  float gustFxLifetime = 2;  // s
  float gustFxScale = 1;
  FIELDS(zoneCenter, zoneSize, strikeMargin, minFootY, gustRadius, pushSpeed, landingAnchor, upSpeed, reGustCooldown,
         gustFxPrefab, gustFxLifetime, gustFxScale)

  static Vec3 PushDirection(Vec3 anchor, Vec3 bodyPos) {  // level and unit; +z for who is right below or above it
    return DirectionOr(Flat(anchor - bodyPos), Forward);
  }

  Bounds WorldBounds() const { return {Owner().PointToWorld(zoneCenter), zoneSize * 0.5f}; }
  void Gust(Vec3 point, const Element& element);
  int LastToppledCount() const { return lastToppledCount_; }  // people

  void OnElementReached(Vec3 point, const Element& element) override { Gust(point, element); }

  void OnEnable() override;
  void OnDisable() override;

 private:
  float nextGustTime_ = 0;  // s of game time
  int lastToppledCount_ = 0;
};

}  // namespace Doduva
