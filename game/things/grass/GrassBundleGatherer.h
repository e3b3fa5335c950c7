// Moves the grass of a patch: while the rope winds, the blades lean toward the sheaf, come out by the roots and fly
// into it; people and things among them are drawn in. At the bind the sheaf jumps, or whoever stands in its middle
// does, with the grass round them. Neighbouring patches give the blades that lie in reach.
//
// Blades: GrassBundleGatherer.cpp. Bind and jump: GrassBundleGathererBound.cpp.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/core/Component.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/Names.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/fire/ground/IBurnBladeSource.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/things/grass/GrassBundleRegion.h"

namespace Doduva::Bola {

class GrassBundleGatherer : public Component,
                            public ILevelCompleteGate,
                            public IBurnBladeSource,
                            public IElementBindReceiver {
 public:
  static constexpr bool Single = true;

  Ref<GrassBundleRegion> region;  // the one beside it unless set
  Ref<SceneObject> bladesRoot;    // every mesh below it is a blade
  Ref<SceneObject> sheafRoot;     // what jumps: each round has a copy of it

  // ---- Blades
  Curve bendCurve = Curve::EaseInOut(0, 0, 1, 1);  // from the wrap's progress
  float grassHugStandoff = 0.04f;                  // m between a core and the grass round it
  float coreHugFactor = 0.6f;                      // 0.1..1: the body is thinner than what a rope meets of it
  bool uprootAllGathered = true;                   // off: only blades that don't reach
  float uprootFactor = 1;                          // of its height that a blade reaches
  float uprootStart = 0.35f;                       // 0..0.95 of the bend at which it comes out
  float uprootLift = 0.25f;                        // m that it flies up
  float bundlePackRadius = 0.15f;                  // m
  float packSpacingPerBlade = 0.045f;              // m for the root of their number

  // ---- The jump
  float finishPullSeconds = 0.12f;
  float popUpSpeed = 5.5f, popSideSpeed = 1;  // m/s
  float popSpinDeg = 240;                     // deg/s
  float sheafMass = 6;                        // kg
  float bundleColliderMargin = 0.13f;         // m round the packed blades
  bool corePopEnabled = true;                 // off: with somebody in its middle it only tightens
  float corePopUpSpeed = 3;                   // m/s
  float corePopSpinDeg = 120;                 // deg/s
  float corePopGateSeconds = 1.2f;            // that the level waits
  float corePopRestSpeed = 0.4f;              // m/s
  float corePopRestHold = 0.35f;              // s of rest, then they struggle again,
  float corePopMaxSettleSeconds = 4;          // or after so long
  std::shared_ptr<AudioClip> thudSe;
  float thudSeVolume = 1;
  float gateTimeoutSeconds = 4;

  // ---- Who is drawn in
  float pullKp = 60, pullKd = 8;                                 // 1/s², 1/s
  float pullMaxAccel = 40;                                       // m/s²
  float fallbackRestRadius = 0.1f;                               // m, without a core
  float pullBalanceTarget = 0.25f;                               // 0..1: how well they stand meanwhile
  float memberLiftHopMaxSpeed = 1.2f, coreCinchHopSpeed = 0.8f;  // m/s at the bind

  // ---- Grass alone rises into the coil
  float bundleLiftMax = 0.35f;       // m
  float bundleLiftAnchor01 = 0.4f;   // share of its height where the coil sits
  float bundleLiftDeadzone = 0.05f;  // m
  float bundleLiftSeconds = 0.25f;

  FIELDS(region, bladesRoot, sheafRoot, bendCurve, grassHugStandoff, coreHugFactor, uprootAllGathered, uprootFactor,
         uprootStart, uprootLift, bundlePackRadius, packSpacingPerBlade, finishPullSeconds, popUpSpeed, popSideSpeed,
         popSpinDeg, sheafMass, bundleColliderMargin, corePopEnabled, corePopUpSpeed, corePopSpinDeg,
         corePopGateSeconds, corePopRestSpeed, corePopRestHold, corePopMaxSettleSeconds, thudSe, thudSeVolume,
         gateTimeoutSeconds, pullKp, pullKd, pullMaxAccel, fallbackRestRadius, pullBalanceTarget, memberLiftHopMaxSpeed,
         coreCinchHopSpeed, bundleLiftMax, bundleLiftAnchor01, bundleLiftDeadzone, bundleLiftSeconds)

  int GatheredCount() const { return static_cast<int>(gathered_.size()); }
  int RemainingBladeCount() const { return static_cast<int>(blades_.size()); }
  int RoundCount() const { return roundIndex_; }

  bool IsGateOpen() const override { return popsInFlight_ < 1; }
  float GateTimeoutSeconds() const override { return gateTimeoutSeconds; }
  void CollectRemainingBladeRenderers(std::vector<MeshRenderer*>& into) override;
  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 point) override;

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnPhysicsStep() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  struct Blade {
    Ref<MeshRenderer> renderer;
    float invHeight = 1;      // 1/m, of its mesh
    float worldHeight = 0;    // m
    Vec3 root{}, origRoot{};  // now, and when the round began
    Vec3 hugTarget{};         // where the sheaf wants it
    bool uproot = false;
    Ref<IClusterBindMember> holder;  // round whom it goes
    Vec3 localHug{};                 // the same on its carrier
    Ref<SceneObject> carrier;
    float flat01 = 0;  // how far somebody who lies there has pressed it down; it stays so
    Vec3 flatToward{};
  };

  // ---- Blades
  void HandleLatched(Vec3 center, float radius);
  void HandleProgress(float progress01);
  void MakeRoundSheaf(Vec3 center);
  int GatherBlades(Vec3 center, float radius);  // how many are the neighbours'
  void AimBlades(Vec3 center, float radius);
  IClusterBindMember* HolderOf(const Blade& blade) const;
  void Hug(Blade& blade) const;
  int ExtractBladesInRange(Vec3 center, float radius, std::vector<Blade>& into);
  void RearmAfterBladesTaken();
  int RearmFromPool();  // how many are left
  void ApplyBend();
  void UpdateCarriedBlades();
  void CarryBlades(SceneObject* sheaf);  // by whom they go round, or the sheaf
  void PressDown();
  void EndRound();
  Routine StripOutlineSoon();
  void StripOutline();

  // ---- Bind and jump
  void ResolveLift();
  void PullMembers();
  void HandleBound();
  void CinchHop();
  void BindPerson(RagdollBindable& person);
  void BindMembers();
  Routine FinishPull(bool pop, bool corePop);
  void SwapToSheafAndPop();
  void FitCollider(SceneObject& sheaf, float height) const;
  void PopWithCore();
  Routine SettleCorePop(std::vector<Ref<RagdollBindable>> people);
  void HandleLanded();
  void ReleasePop() { popsInFlight_ = std::max(0, popsInFlight_ - 1); }

  std::vector<Blade> blades_;    // still planted
  std::vector<Blade> gathered_;  // this round's
  std::vector<Blade> carried_;   // planted, but bent toward a sheaf that has gone
  std::vector<Ref<GrassBundleGatherer>> siblings_;
  std::vector<Ref<RagdollBindable>> people_;  // of the level
  Ref<SceneObject> sheafTemplate_;
  int popsInFlight_ = 0;  // the level waits for them

  // The round
  int roundIndex_ = 0;  // from 1
  Ref<SceneObject> roundSheaf_;
  float bend01_ = 0;
  bool bendDirty_ = false, boundHandled_ = false;
  float roundPackRadius_ = 0, roundBundleHeight_ = 0;  // m
  float liftY_ = 0, liftYCurrent_ = 0;                 // m: of the sheaf, and of its blades so far
};

}  // namespace Doduva::Bola
