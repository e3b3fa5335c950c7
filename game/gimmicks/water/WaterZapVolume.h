// Water that an electric bola puts under current, from where it binds, lands or falls in. Whoever stands in it is
// shocked and collapses, and with them whoever an IWaterConductor links to it. Where WaterZapV2 is on, a bola that
// comes down later strikes later, and sparks run over the water from there.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/IElementFlightListener.h"
#include "game/gimmicks/SparkTrain.h"
#include "game/gimmicks/StunSchedule.h"
#include "game/gimmicks/water/WaterBody.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class WaterZapVolume : public Component, public Bola::IElementFieldListener, public Bola::IElementFlightListener {
 public:
  using Companions = With<WaterBody>;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;

  float strikeVerticalMargin = 1;  // m above the water: a bola's middle lies higher than its rope
  float stunSeconds = 2.5f;        // of those who convulse without falling over
  float reStrikeCooldown = 0.5f;   // s
  bool conductorsEnabled = false;
  float conductorReactionRadius = 1.5f;  // m round whom they link: a bola there strikes the water, by the older rules
  Ref<SceneObject> surfaceFxPrefab;      // one spark
  float surfaceFxLifetime = 2;           // s
  float surfaceFxScale = 1;
  float sparkReach = 9;         // m from the strike; 0: all of the water
  float sparkSpreadSpeed = 14;  // m/s
  int sparkSweepCount = 24;
  // How those ashore fall, each in his own way. By the newer rules; 0 s: as the element says.
  float conductorStunSeconds = 0.4f, conductorStunJitter = 0.5f;  // jitters are shares
  float conductorDownSeconds = 2.5f, conductorDownJitter = 0.25f;
  float conductorLeanSpeed = 0.9f;  // m/s of the upper body, anywhere
  FIELDS(strikeVerticalMargin, stunSeconds, reStrikeCooldown, conductorsEnabled, conductorReactionRadius,
         surfaceFxPrefab, surfaceFxLifetime, surfaceFxScale, sparkReach, sparkSpreadSpeed, sparkSweepCount,
         conductorStunSeconds, conductorStunJitter, conductorDownSeconds, conductorDownJitter, conductorLeanSpeed)

  // Whether a point is in the water, m beside it included: for water that doesn't fill its box. Unset: all of the box.
  std::function<bool(Vec3 point, float margin)> reaches;

  void Strike(Vec3 point, const Element& element);
  int StrikeCount() const { return strikeCount_; }
  int LastStruckCount() const { return lastStruckCount_; }  // people

  Bounds WorldBounds() const { return water_ ? water_->WorldBounds() : Bounds(); }
  Bounds StrikeBounds() const { return WaterBody::ExpandUpward(WorldBounds(), strikeVerticalMargin); }

  // Where something came down through the surface, on a straight way; none when that was beside the water.
  static std::optional<Vec3> TryGetSurfaceEntry(Vec3 landed, Vec3 flightDirection, float surfaceY, const Bounds& water);
  static std::optional<Vec3> TryGetSweepEntry(Vec3 from, Vec3 to, float surfaceY, const Bounds& water);

  void OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementFlightSweep(Bola::BolaView& bola, Vec3 from, Vec3 to, const Element& element) override;

  void OnCreate() override { water_ = Owner().Get<WaterBody>(); }
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  struct Fall {  // a bola that has missed high above the water
    Ref<Bola::BolaView> bola;
    Element element;
    Vec3 last{};        // where its middle was
    float elapsed = 0;  // s
  };

  bool IsV2() const;
  bool Holds(Bola::RagdollBindable& person) const;
  Vec3 OnSurface(Vec3 point) const { return {point.x, water_->SurfaceY(), point.z}; }
  bool HasSwept(const Bola::BolaView& bola);
  std::vector<Bola::RagdollBindable*> ConductedPeople() const;
  bool IsNearConducted(Vec3 point) const;
  int ShockPeople(const Element& element);
  void ShockConducted(Bola::RagdollBindable& person, const Element& element, int eventId);
  bool HasComeDown(Fall& fall) const;
  void Discharge(Vec3 point, const Element& element);

  Ref<WaterBody> water_;
  std::vector<Fall> falls_;
  SparkTrain sparks_;
  std::vector<Ref<Bola::BolaView>> swept_;  // have struck by flying in; what follows of them is no second strike
  StunSchedule stuns_{*this};
  float nextStrikeTime_ = 0;
  int strikeCount_ = 0, lastStruckCount_ = 0;
};

}  // namespace Doduva
