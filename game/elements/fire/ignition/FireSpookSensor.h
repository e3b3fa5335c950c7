// Lets an animal shy away from fire: from a burning bola that lands near it, a fire on the ground, burning grass, and
// people who burn, its rider included. It sits on the IFireSpookable or on something below it.
#pragma once

#include <memory>
#include <optional>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/fire/ignition/IFireSpookable.h"

namespace Doduva::Bola {

class FireSpookSensor : public Component, public IElementFieldListener {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr bool Single = true;

  // m across the floor; 0: it doesn't mind
  float landingRadius = 3, groundFireRadius = 3, burningPropRadius = 3.5f, burningEnemyRadius = 2.5f;
  float scanInterval = 0.25f;      // s of real time, as the other three
  float cooldownSeconds = 4;       // from one fright to the next; 0: as long as there is fire
  float landingLingerSeconds = 4;  // that it still shies at where a bola has landed
  Ref<SceneObject> sensePoint;     // its own place unless set
  FIELDS(landingRadius, groundFireRadius, burningPropRadius, burningEnemyRadius, scanInterval, cooldownSeconds,
         landingLingerSeconds, sensePoint)

  int SpookCount() const { return spookCount_; }
  Vec3 SensePoint() const;

  // The nearest person who burns.
  static std::optional<Vec3> TryFindBurningRagdollWithin(const Component& context, Vec3 center, float radius);
  static bool ShouldSpook(const BolaElementDefinition* element, Vec3 point, Vec3 center, float radius);

  void OnElementBindReaction(BolaView&, Vec3, const Element&) override {}
  void OnElementLanded(BolaView& bola, Vec3 point, const Element& element) override;
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  bool TrySpook(Vec3 firePoint);

  Ref<IFireSpookable> target_;
  int spookCount_ = 0;
  float nextScan_ = 0, lastSpook_ = -Infinity;  // real time, s
  Vec3 landedPoint_{};
  float landedUntil_ = -Infinity;
};

}  // namespace Doduva::Bola
