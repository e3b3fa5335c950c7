// A fuse box. Any bola that wraps it trips it: the door flies off, sparks leap, and whoever stands around is shocked.
// Then comes what the bola is made of. Fire burns the wiring. Water shorts it: sparks run to the lamps, which shock
// whoever stands below and burn out. Electricity drives the water, if it has any. Fire and water that bind or land near
// it do the same, and leave the door on.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/IElementFlightListener.h"
#include "game/gimmicks/SparkTrain.h"
#include "game/gimmicks/StunSchedule.h"
#include "game/gimmicks/water/WaterCurrent.h"
#include "game/things/BindableProp.h"

namespace Doduva {

class BreakerPanel : public Component,
                     public Bola::IElementFieldListener,
                     public Bola::IElementBindReceiver,
                     public Bola::IElementFlightListener {
 public:
  using Companions = With<Bola::BindableProp>;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;

  Ref<Rigidbody> door;                  // kinematic until then
  Vec3 doorLaunchLocal{0.4f, 2.2f, 3};  // m/s; the panel looks along +z
  float doorSpin = 7;                   // rad/s, its top toward the panel
  Ref<SceneObject> sparkPoint;          // 1 m above the panel's foot unless set
  Ref<SceneObject> sparkFx;
  float sparkFxScale = 0.8f;
  std::shared_ptr<Bola::BolaElementDefinition> electricDef;  // its own current; without it nobody is shocked
  float zapRadius = 2.6f;                                    // m on the ground
  float fallbackStunSeconds = 1.5f;                          // for who doesn't collapse
  float reactRadius = 2;                                     // m on the ground in which fire and water reach it

  // ---- Its lamps: the first cable leads to the first of them
  std::vector<Ref<LineRenderer>> cables;  // from the panel outward
  std::vector<Ref<SceneObject>> lamps;
  std::vector<Ref<Light>> lampLights;
  std::vector<Ref<Renderer>> lampBulbs;
  float surgeSpacing = 0.5f;  // m between sparks
  float surgeSpeed = 8;       // m/s
  float surgeSparkScale = 0.45f;
  float lampZapRadius = 1.6f;  // m on the ground
  Color burntBulbColor{0.18f, 0.18f, 0.2f};

  // ---- Burning
  Ref<SceneObject> smokePoint;  // 1.4 m above the panel's foot unless set
  Ref<SceneObject> smokeFx;
  float smokeScale = 0.8f;
  float smokeSeconds = 10;
  float burnFxScale = 0.45f;
  int cableFlames = 2;  // on each lamp's cable

  // ---- The water that it drives, by way of a substation if it has one, which blows up
  std::vector<Ref<WaterCurrent>> surgeCurrents;
  float surgeStrength = 3.5f;  // times what they have
  float surgeRampSeconds = 0.6f;
  float surgeRiseMeters = 0;
  float surgeRiseSeconds = 1.2f;
  std::vector<Ref<SceneObject>> surgeRiseNodes;  // rise with the water
  std::vector<Ref<LineRenderer>> surgeCables;    // to the substation
  float surgeCableSpeed = 14;                    // m/s
  std::vector<Ref<SceneObject>> surgeBlastPoints;
  Ref<SceneObject> surgeBlastFx, surgeBlastFlashFx;
  float surgeBlastFxScale = 1.5f;
  float surgeBlastFxSeconds = 4;
  std::vector<Ref<Rigidbody>> surgeBlastBodies;  // the water gate's doors; kinematic until then
  Vec3 surgeBlastLaunch{0, 4, -6};               // m/s in the world
  float flightHitMargin = 0.3f;                  // m round it in which a bola counts as flying through
  FIELDS(door, doorLaunchLocal, doorSpin, sparkPoint, sparkFx, sparkFxScale, electricDef, zapRadius,
         fallbackStunSeconds, reactRadius, cables, lamps, lampLights, lampBulbs, surgeSpacing, surgeSpeed,
         surgeSparkScale, lampZapRadius, burntBulbColor, smokePoint, smokeFx, smokeScale, smokeSeconds, burnFxScale,
         cableFlames, surgeCurrents, surgeStrength, surgeRampSeconds, surgeRiseMeters, surgeRiseSeconds, surgeRiseNodes,
         surgeCables, surgeCableSpeed, surgeBlastPoints, surgeBlastFx, surgeBlastFlashFx, surgeBlastFxScale,
         surgeBlastFxSeconds, surgeBlastBodies, surgeBlastLaunch, flightHitMargin)

  Event<> Tripped;  // once: its door is off

  void EnableAnyHitTrip() { anyHitTrips_ = true; }  // any special bola that flies through it trips it, too

  bool Opened() const { return opened_; }
  bool Shorted() const { return shorted_; }
  bool Burning() const { return burning_; }
  bool SurgeStarted() const { return surgeStarted_; }
  bool Blasted() const { return blasted_; }  // the substation
  bool Electrified() const { return electrifiedAt_ >= 0; }
  int LitLamps() const { return litLamps_; }

  static bool SegmentHitsBox(const Bounds& box, Vec3 from, Vec3 to);

  void OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) override {
    OnElementBindReaction(bola, point, element);
  }
  void OnElementBindReaction(const Element& element, Vec3 /*point*/) override { wrapElement_ = element; }
  void OnElementFlightSweep(Bola::BolaView& bola, Vec3 from, Vec3 to, const Element& element) override;

  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  Vec3 SparkPoint() const;
  void Spark(Vec3 at, bool lit = true) const;
  void Shock(Vec3 around, float radius, int eventId);
  Bounds FlightBox();
  bool IsHitBy(const Bola::BolaView& bola, Vec3 from, Vec3 to);

  void OpenDoor();
  void ApplyElement(const Element& element);
  void ShortCircuit();
  Routine BurnOut(int lamp, int eventId);
  void Burn(const Element& fire);
  void ShowFor(const SceneObject* effect, Vec3 at, float scale, float seconds);

  // ---- BreakerPanelSurge.cpp
  void StartSurge();
  void Blast();
  void Electrify();
  void StepSurge();

  long wrapFrame_ = -1;  // in which a rope was wound up round it; −1: none waits
  Element wrapElement_;
  int handledShotId_ = 0;
  bool anyHitTrips_ = false;
  bool opened_ = false, shorted_ = false, burning_ = false, surgeStarted_ = false, blasted_ = false;
  int litLamps_ = 0;
  Bounds flightBox_;  // empty until it is asked for

  float electrifiedAt_ = -1;                         // s of game time; below 0: not yet
  bool surges_ = false;                              // the water is on its way up
  std::vector<float> surfacesBefore_, nodesBefore_;  // m in the world

  SparkTrain sparks_;
  StunSchedule stuns_{*this};
};

}  // namespace Doduva
