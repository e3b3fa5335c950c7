// Water puts out the giant eater's fire: a bola of water that lands near it, or what somebody spouts.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"

namespace Doduva {

class EatManSwallowReaction;

class EatManFireDouse : public Component, public Bola::IElementFieldListener {
 public:
  static constexpr bool Single = true;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;

  float landingRadius = 3.5f;    // m across the floor; his mouth is high up
  Ref<SceneObject> steamPrefab;  // the element's own smoke unless set
  float steamScale = 2;
  FIELDS(landingRadius, steamPrefab, steamScale)

  // Of all who burn within a jet of water: how many.
  static int DouseAllWithin(Vec3 origin, Vec3 direction, float range, float cosHalfAngle, const Element& element);
  bool Douse(const Element& element);  // false: he doesn't burn

  void OnElementBindReaction(Bola::BolaView&, Vec3, const Element&) override {}
  void OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  Ref<EatManSwallowReaction> reaction_;
};

}  // namespace Doduva
