// Beside somebody whom the giant eater may eat: once he is bound he flies into the mouth, alone or with his bundle, and
// shrinks into it. Who is tied to a pillar goes straight in; who is frozen is refused, and his bundle with him.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/Morsel.h"
#include "game/animals/eater/IEatManFace.h"
#include "game/elements/BolaElementKind.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/head/RagdollHeadFoodSet.h"

namespace Doduva::Bola {
class BindCluster;
class RagdollBindable;
}  // namespace Doduva::Bola

namespace Doduva {

class MouthSucker : public Component,
                    public ShrinkSettings,
                    public Bola::ILevelCompleteGate,
                    public Bola::IElementBindReceiver {
 public:
  static constexpr bool Single = true;
  enum class Phase { Waiting, Delaying, Flying, Shrinking, Done, Inedible };

  Ref<IEatManFace> eatManBehaviour;  // whose mouth; the only one of the level unless set
  Ref<SceneObject> mouthFallback;    // the mouth of a level without him
  float suckDelay = 0.4f;            // s for which one sees him bound
  float suckAccel = 18;              // m/s²
  float maxSuckSpeed = 9;            // m/s
  float clusterSpeedScale = 0.85f;   // of a bundle
  float mouthHitRadius = 0.7f;       // m
  float maxFlightSeconds = 5;        // after which he is swallowed wherever he is
  float shrinkSeconds = 0.35f;
  bool blockLevelCompleteUntilSwallowed = true;
  float gateTimeoutSeconds = 7;
  FIELDS_AFTER(ShrinkSettings, eatManBehaviour, mouthFallback, suckDelay, suckAccel, maxSuckSpeed, clusterSpeedScale,
               mouthHitRadius, maxFlightSeconds, shrinkSeconds, blockLevelCompleteUntilSwallowed, gateTimeoutSeconds)

  Phase CurrentPhase() const { return phase_; }
  bool IsSwallowed() const { return phase_ == Phase::Done; }
  Bola::BolaElementKind BoundElement() const { return boundElement_; }
  ActiveRagdoll::EatenReactionKind EatenReaction() const;  // to what he wears on his head

  bool IsGateOpen() const override;
  float GateTimeoutSeconds() const override { return gateTimeoutSeconds; }
  void OnElementBindReaction(const std::shared_ptr<Bola::BolaElementDefinition>& element, Vec3 point) override;

  void OnCreate() override;
  void OnStart() override;
  void OnPhysicsStep() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  Bola::BindCluster* Bundle() const;
  bool IsFrozen(const Bola::BindCluster* bundle) const;
  bool Leads(const Bola::BindCluster& bundle) const;
  Vec3 Mouth() const;
  SceneObject& Middle() const;
  void TakeOff();
  void BeRefused();
  void Fly();
  void EnterMouth();
  void Shrink();
  void BeSwallowed();

  Ref<Bola::RagdollBindable> person_;
  Phase phase_ = Phase::Waiting;
  float elapsed_ = 0;  // s of this phase
  Bola::BolaElementKind boundElement_ = Bola::BolaElementKind::None;
  Morsel morsel_;
};

}  // namespace Doduva
