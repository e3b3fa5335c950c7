// Lets something flammable catch fire from what is near it: a special bola that lands, a fire on the ground, somebody
// who burns, and another such thing that explodes. What then happens is up to the IExternallyIgnitable beside it.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/fire/ignition/IExternallyIgnitable.h"

namespace Doduva::Bola {

class RagdollBindable;

struct ChainIgnition {              // how an explosion lights such things near it
  float chainRadius = 3.5f;         // m across the floor; 0: none
  bool chainsToNearest = false;     // only the next one
  float chainDelaySeconds = 0.35f;  // until they catch; 0: all at once
  FIELDS(chainRadius, chainsToNearest, chainDelaySeconds)
};

class IgniteOnElement : public Component,
                        public IElementFieldListener,
                        public IElementBindReceiver,
                        public ChainIgnition {  // of its own explosion
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr bool Single = true;

  bool ignitesByFire = true, ignitesByElectric = true;  // bolas that land near it
  float landingRadius = 1.8f;                           // m across the floor, as the next one
  float groundFireRadius = 1.4f;                        // 0: fires on the ground leave it alone
  float burningEnemyRadius = 1.6f;                      // m; 0: people do
  float scanInterval = 0.25f;                           // s of real time between two looks at those
  Element fallbackElement;                              // of a fire that isn't a bola's
  FIELDS_AFTER(ChainIgnition, ignitesByFire, ignitesByElectric, landingRadius, groundFireRadius, burningEnemyRadius,
               scanInterval, fallbackElement)

  bool Ignite(const Element& element);  // false: it didn't catch
  bool CanIgnite() const { return target_ && target_->CanIgnite(); }
  Vec3 IgnitePoint() const { return target_ ? target_->IgnitePoint() : Owner().Position(); }

  static int Count();
  static void LightAround(Vec3 center, const SceneObject* source);  // of an explosion; the source may be null
  static void LightAllWithin(Vec3 center, float radius, const Element& element);  // that a pool of fire reaches
  static bool WithinCircleXZ(Vec3 point, Vec3 center, float radius) {             // whatever their heights
    return LengthSquared(Flat(point - center)) <= radius * radius;
  }
  static bool ShouldIgnite(const BolaElementDefinition* element, Vec3 point, Vec3 ignitePoint, float radius,
                           bool byFire, bool byElectric);

  void OnElementBindReaction(BolaView&, Vec3, const Element&) override {}
  void OnElementLanded(BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementBindReaction(const Element& element, Vec3 point) override;

  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  bool DetonatesInstantly(const BolaElementDefinition* element) const;
  bool IsBurningPersonNear();
  void RequestChainIgnite(const Element& element, float delay);

  Ref<IExternallyIgnitable> target_;
  float nextScan_ = 0;      // real time, s
  float pendingTimer_ = 0;  // s until the fire of a neighbour has come over
  Element pendingElement_;
  Element landedElement_;                   // sets it off with the next frame
  std::vector<Ref<RagdollBindable>> near_;  // at the last look
};

}  // namespace Doduva::Bola
