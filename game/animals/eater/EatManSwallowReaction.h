// What becomes of the giant eater after a hot, explosive or electric meal, and when a bola hits him in the face: for a
// while he is no longer master of it. SwallowTimeline tells what he looks like meanwhile.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/eater/EatManSkin.h"
#include "game/animals/eater/IEatManReactiveFace.h"
#include "game/animals/eater/SwallowTimeline.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/clear/ILevelCompleteGate.h"

namespace Engine {
class AudioClip;
}
namespace Doduva::Bola {
class BolaElementDefinition;
class RagdollElectricSkeleton;
}  // namespace Doduva::Bola

namespace Doduva {

class EatManFace;

struct SwallowFxSettings : EatManSkinSettings {
  // ---- Places on his head; flames go along their z axis
  Ref<SceneObject> mouthFire, topFire;
  std::vector<Ref<SceneObject>> eyeFires, earFires;

  // ---- What comes out of it; sizes are those for a giant of scale 10
  Ref<SceneObject> fireBreathPrefab;
  float fireBreathScale = 2.5f;
  float elementEyeFireScale = 1.2f, elementEarFireScale = 1.5f, elementTopFireScale = 1.2f;
  float elementHitFireScaleMul = 0.8f;         // of eyes and ears, when a bola has hit him
  float elementSwallowEyeFireScaleMul = 1.8f;  // of the eyes, when he has eaten
  Ref<SceneObject> explosionPrefab;
  float explosionScale = 2.5f, explosionLifetime = 4;  // s
  Ref<SceneObject> smokePrefab;
  float smokeScale = 2, elementTopSmokeScale = 1.2f;
  float loopFxLinger = 2.5f;  // s that the last flames and clouds have

  std::shared_ptr<AudioClip> igniteSe, fireLoopSe, explosionSe;
  float igniteVolume = 0.8f, fireLoopVolume = 0.6f, explosionVolume = 0.95f;
  std::shared_ptr<Bola::BolaElementDefinition> electricElement;  // for the sound of its bind
  float spicyShake = 0.5f, explosiveShake = 1;                   // of the camera
  float skullJitterPosition = 0.006f;                            // in his own size: how the X-rayed skull shivers
  float skullJitterDeg = 4, skullJitterHz = 23;
  FIELDS_AFTER(EatManSkinSettings, mouthFire, topFire, eyeFires, earFires, fireBreathPrefab, fireBreathScale,
               elementEyeFireScale, elementEarFireScale, elementTopFireScale, elementHitFireScaleMul,
               elementSwallowEyeFireScaleMul, explosionPrefab, explosionScale, explosionLifetime, smokePrefab,
               smokeScale, elementTopSmokeScale, loopFxLinger, igniteSe, fireLoopSe, explosionSe, igniteVolume,
               fireLoopVolume, explosionVolume, electricElement, spicyShake, explosiveShake, skullJitterPosition,
               skullJitterDeg, skullJitterHz)
};

// Where it is on, he feels what element has bound his food.
class EatManElementReactionFeature : public Feature<LevelFeatureKeys::EatManElementReaction> {
 public:
  static bool Supports(Bola::BolaElementKind element) {
    return element == Bola::BolaElementKind::Electric || element == Bola::BolaElementKind::Fire;
  }
};

class EatManSwallowReaction : public Component,
                              public SwallowFxSettings,
                              public IEatManReactiveFace,
                              public Bola::ILevelCompleteGate {
 public:
  static constexpr int Order = 1150;  // before the face, which shows in the same frame what it is told
  static constexpr bool Single = true;
  using State = SwallowState;

  Ref<EatManFace> face;    // the one beside or below it unless set
  Ref<SceneObject> looks;  // head and eyes, which he shakes; what stands still beside them is aimed at
  Ref<Bola::RagdollElectricSkeleton> xray;
  float elementCharPerHit = 0.15f, elementCharMax = 0.7f;  // 0..1: how bolas of fire scorch him, for good
  float gateTimeoutSeconds = 8;
  FIELDS_AFTER(SwallowFxSettings, face, looks, xray, elementCharPerHit, elementCharMax, gateTimeoutSeconds)

  void SwallowKind(ActiveRagdoll::EatenReactionKind kind) override;
  bool SwallowBoundElement(Bola::BolaElementKind element) override;
  bool ElementHit(Bola::BolaElementKind element);  // false: it is no more to him than any other bola
  void Shock();                                    // a plain one
  bool DouseFire();                                // false: he doesn't burn
  void Abort();

  State CurrentState() const { return state_; }
  bool IsReacting() const { return state_ != State::Idle; }
  float Elapsed() const { return elapsed_; }  // s
  float ElementChar01() const { return scorch_; }
  bool IsBreathingFire() const { return SwallowTimeline::FireActive(state_, elapsed_); }
  Vec3 FireBreathOrigin() const;

  bool IsGateOpen() const override;
  float GateTimeoutSeconds() const override { return gateTimeoutSeconds; }

  void OnCreate() override;
  void OnLateFrame() override;
  void OnDisable() override { Abort(); }

 private:
  bool Feels(Bola::BolaElementKind element) const;
  bool IsHappy() const;
  float Size() const;  // 1 at a scale of 10
  void Begin(State next);
  void BeginZap() const;
  void ShowFace() const;
  void Turn(SwallowTimeline::Turn turn) const;
  void ShakeSkull() const;
  void StartFlames();
  void StopFlames();
  void Explode();
  void StartSmoke(float scale);
  void StopSmoke();
  void AddFlame(const Ref<SceneObject>& place, float scale);
  static void Shake(float strength);

  State state_ = State::Idle;
  float elapsed_ = 0;
  bool exploded_ = false;
  float scorch_ = 0;
  SwallowTimeline::Turn hitTilt_;
  Pose skullRest_;
  EatManSkin skin_;
  std::vector<Ref<SceneObject>> flames_;
  Ref<SceneObject> smoke_;
  int fireLoop_ = 0;
};

}  // namespace Doduva
