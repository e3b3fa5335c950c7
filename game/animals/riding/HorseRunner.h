// A horse that trots round a circle, with somebody on its back or without. Whoever binds its rider sees him dragged
// along by the reins; if he is frozen, it kicks him away the next time round. Whoever binds the horse sees him fly: a
// rope round its legs fells it, any other stops it, and it rears. Fire makes it bolt; an electric fence stops it for a
// while.
#pragma once

#include <memory>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/AnimalMotion.h"
#include "game/animals/riding/RiderEjection.h"
#include "game/elements/fire/ignition/IFireSpookable.h"
#include "game/gimmicks/PhysicsRope.h"
#include "game/gimmicks/metal/IConductiveVictim.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/bound/RagdollBindable.h"

namespace Engine {
class AudioClip;
}
namespace Doduva::Bola {
class BindableCurveRegion;
class IceCrystalPresenter;
}  // namespace Doduva::Bola

namespace Doduva {

using HorseSettings = Records<AnimalMotionSettings, RiderEjection>;

class HorseRunner : public Component,
                    public HorseSettings,
                    public Bola::ILevelCompleteGate,
                    public Bola::IFireSpookable,
                    public Bola::IConductiveVictim {
 public:
  static constexpr bool Single = true;
  static constexpr const char* IsRunningParam = "isRunning";
  static constexpr const char* IsAttackingParam = "isAttacking";  // rears
  static constexpr const char* IsDeadParam = "isDead";            // lies on its side
  enum class Phase : int { Circling = 0, DraggingRider = 1, HardStopStruggle = 2, LegsFall = 3, Done = 4, ZapStun = 5 };

  float runSpeed = 3.5f;                     // m/s
  Ref<Bola::RagdollBindable> riderBindable;  // sits on it by his RagdollMountRider
  Ref<PhysicsRope> reinRope;                 // from his LeashGrip to its neck; the one beside it unless set

  // ---- Dragging him
  float dragShowSeconds = 1.8f;       // then the level may end, while it runs on
  float dragSpeedBoost = 1.2f;        // factor of its speed, in its panic
  float dragBoostFadeSeconds = 1;     // after the show
  float dragReinLength = 2.2f;        // m; with the short ones he would stick to its rump
  bool dragBoostSustain = false;      // stays in panic, and gets into it
  float dragBoostRampSeconds = 0.6f;  // within this time
  float dragAcceleration = 0;         // m/s² in that case; 0: as ever

  std::shared_ptr<AudioClip> whinnySe;
  float seVolume = 0.8f;
  float gateTimeoutSeconds = 10;

  // ---- Afraid of fire
  float spookSpeedMultiplier = 2, spookSeconds = 3, spookFadeSeconds = 0.8f;
  float spookAcceleration = 32;  // m/s²: keeps it on its circle at that speed
  bool spookWhinny = true;

  // ---- Shocked
  float conductRadius = 1.2f;  // m: a long animal meets a fence with more than one point
  float zapStunSeconds = 0;    // 0: as the metal has it
  bool zapWhinny = true;
  FIELDS_AFTER(HorseSettings, runSpeed, riderBindable, reinRope, dragShowSeconds, dragSpeedBoost, dragBoostFadeSeconds,
               dragReinLength, dragBoostSustain, dragBoostRampSeconds, dragAcceleration, whinnySe, seVolume,
               gateTimeoutSeconds, spookSpeedMultiplier, spookSeconds, spookFadeSeconds, spookAcceleration, spookWhinny,
               conductRadius, zapStunSeconds, zapWhinny)

  Phase CurrentPhase() const { return phase_; }
  bool HasRider() const { return static_cast<bool>(riderBindable); }
  bool IsSpooked() const { return spookRemaining_ > 0; }
  int SpookCount() const { return spookCount_; }
  bool IsZapped() const { return phase_ == Phase::ZapStun; }
  int ZapCount() const { return zapCount_; }
  void Whinny() const;
  void EjectRider();  // once in its life
  void HandleRegionBound(Bola::BindableCurveRegion& region);

  static float SpookMultiplier(float remaining, float fadeSeconds, float multiplier);
  static bool ResolveGateOpen(bool gateOpen, bool hasRider, bool inShow) { return gateOpen || !(hasRider || inShow); }

  bool IsGateOpen() const override;
  float GateTimeoutSeconds() const override { return gateTimeoutSeconds; }
  bool CanBeSpooked() const override { return phase_ == Phase::Circling || phase_ == Phase::DraggingRider; }
  void OnFireSpook(Vec3 firePoint) override;
  std::optional<Contact> ConductContact() const override { return Contact{Owner().Position(), conductRadius}; }
  void OnConducted(const std::shared_ptr<Bola::BolaElementDefinition>& element, Vec3 strikePoint, float stunSeconds,
                   int eventId) override;

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnPhysicsStep() override;
  void OnContactBegin(const Engine::Contact& contact) override;
  void OnDisable() override;

 private:
  void Enter(Phase phase);
  void Show(const char* parameter);  // one of the three above, in place of the others
  void TieReins();
  bool IsRidersIce(const Bola::IceCrystalPresenter& crystal) const;
  void MeetIce(Bola::IceCrystalPresenter& crystal);
  void MindReins();
  void Run(float factor, bool steerAsFast, float acceleration);
  float HeldBack() const;
  float MindTheOthers();
  float DragFactor() const;
  void HandleRiderBound();

  AnimalMotion motion_{*this};
  Ref<Animator> animator_;
  std::vector<Ref<Bola::BindableCurveRegion>> regions_;
  Phase phase_ = Phase::Circling;
  float phaseTimer_ = 0;                    // s
  float leapTimer_ = 0;                     // s
  float spookRemaining_ = 0, zapHold_ = 0;  // s
  int spookCount_ = 0, zapCount_ = 0;
  bool riderGone_ = false;   // thrown off,
  bool dragsRider_ = false;  // or bound, and in tow as soon as it runs
  bool reinsAreOut_ = false;
  bool hasFallen_ = false, gateOpen_ = false;
};

}  // namespace Doduva
