// One thrown bola: a rope with a weight at each end, from the throw until its level is gone.
//
// It steps its rope once a physics step and tells the targets what happens to them. The rest do others: what the flight
// strikes FlightContacts, how a rope in motion is drawn RopeInMotion, one that is bound BoundRope, and what becomes of
// a bola that missed MissedFall.
//
// The launcher makes it: BolaView& bola = object.Add<BolaView>(); bola.Init({...}).
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Event.h"
#include "engine/core/PerRun.h"
#include "engine/picture/Material.h"
#include "game/Names.h"
#include "game/throw/bola/BolaWeights.h"
#include "game/throw/bola/RopePaint.h"
#include "game/throw/targets/IBindable.h"

namespace Engine {
class Collider;
class LineRenderer;
class Material;
}  // namespace Engine

namespace Doduva::Bola {

namespace Sim {
class BolaSimulation;
struct CylinderSurface;
class RopeRenderPathBuilder;
}  // namespace Sim
class BindCluster;
class BolaConfig;
class BolaElementDefinition;
class BolaLook;
class BolaShotContext;
class BoundRope;
class IStaticBindAnchor;
class MissedFall;
class RopeInMotion;

class BolaView : public Component {
 public:
  using Members = std::span<const Ref<IBindable>>;

  struct Shot {
    std::shared_ptr<const BolaConfig> config;
    std::unique_ptr<Sim::BolaSimulation> simulation;
    std::shared_ptr<BolaShotContext> context;  // null: it binds nobody
    std::vector<Ref<IBindable>> targets;       // as registered with the rope: a target's id is its place
    std::shared_ptr<Material> rope, ropeBound, weight;
    float strokeLength = Infinity;              // m, out of which the rope grows; as long as itself at most
    bool rapidFire = false;                     // many bolas at once: they share slow motion and swishes
    std::function<void(BolaView&)> onFinished;  // once: it is bound, or has missed
  };
  void Init(Shot shot);

  // ---- What all may hear of, whatever the bola is made of
  //   BolaView::Flew->Add(this, [this](BolaView& bola, Vec3 from, Vec3 to) { ... });
  static PerRun<Event<BolaView&, Vec3, Vec3>> Flew;  // so far in one physics step
  static PerRun<Event<BolaView&>> Hit;               // its rope begins to wind round somebody
  static PerRun<Event<BolaView&>> Bounced;
  static PerRun<Event<BolaView&>> Bound;  // the rope holds; those in it are told next
  static PerRun<Event<BolaView&>> Missed;

  const Sim::BolaSimulation* Sim() const { return sim_.get(); }
  const std::shared_ptr<const BolaConfig>& Config() const { return config_; }
  int ShotId();          // counted through the program's run, from 1; something that reacts once a shot goes by it
  bool IsBaked() const;  // lies where it is bound, or still on the floor
  bool RetiredOnField() const;   // missed, and falling
  Vec3 RopeCenter() const;       // midway between the weights
  Members BoundMembers() const;  // good until the next call for any bola of the throw
  IStaticBindAnchor* ClusterPillar() const;
  bool ClusterFollowActive() const;
  std::optional<Vec3> TryGetCoilCenter();  // none without a coil

  // ---- Bound ---------------------------------------------------------------------------------------

  bool FreezeRopeForCarry();  // stiff from now on, before its target is carried away; false when it is that anyway

  // From now on the coil keeps to the bundle's outline. maxBias: metres that it may stand off; with a retighten time
  // (s) it draws in to nothing over it.
  bool BeginClusterFollow(BindCluster& cluster, float maxBias, std::optional<float> retightenDuration);
  // Lays the coil once onto this surface, no further in or out than this (m), over so many seconds.
  bool BeginClusterRefit(const Sim::CylinderSurface& surface, float blendDuration, float maxInward, float maxOutward);

  // ---- Missed --------------------------------------------------------------------------------------

  Event<BolaView&, Vec3, float> MissedFallFloorContact;  // where the falling rope touches the floor, and how fast (m/s)
  static int ReleaseMissedBolasOnFloor(Collider* floor);  // it goes away: what lies on it falls again; returns how many

  // ---- Looks ---------------------------------------------------------------------------------------

  void ApplyStyleMaterials(std::shared_ptr<Material> rope, std::shared_ptr<Material> ropeBound,
                           std::shared_ptr<Material> weight);
  void SetRopeTint(Color tint) { ropePaint_.SetTint(tint); }              // times the rope's colour
  void StartRopeBlink(float seconds) { ropePaint_.StartBlink(seconds); }  // 0: until it is stopped
  void StopRopeBlink() { ropePaint_.StopBlink(); }
  bool IsRopeBlinking() const { return ropePaint_.IsBlinking(); }
  Vec3 RopePointWorld(int index) const;  // of the drawn rope
  void PlaceWeights();                   // at its ends

  // ---- Special bolas ---------------------------------------------------------------------------------

  void SetElement(std::shared_ptr<BolaElementDefinition> element);  // right after Init
  const std::shared_ptr<BolaElementDefinition>& Element() const { return element_; }
  const BolaLook* Look() const { return look_.get(); }  // null for a plain bola

  // What its look dresses
  using Weight = BolaWeights::Weight;
  const std::array<Weight, 2>& Weights() const { return weights_->Both(); }
  LineRenderer* Rope() const { return ropeRenderer_.get(); }
  bool IsRapidFire() const { return rapidFireFxGuard_; }
  bool HasHit() const { return hitOccurred_; }
  bool IsFlying() const;  // and hasn't hit anybody

  // ---- Rules by themselves ---------------------------------------------------------------------------

  static bool HasAliveMember(Members members);
  static bool PassSharedCooldown(float& lastTime, float minInterval);  // real seconds
  static Vec3 OutwardOffset(Vec3 center, Vec3 point, float amount);    // so long, from the centre toward the point

  BolaView();
  ~BolaView() override;
  void OnPhysicsStep() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void OnDestroy() override;

 private:
  static constexpr float GoneAfterMiss = 0.2f;  // s

  // ---- BolaView.cpp
  void RefreshHitSurfaces();
  void RideOnFloor();
  void EndMissedFall();
  void DrawPlainly();
  void RefreshRender();
  void GrowWeights();
  void CreateRope(std::shared_ptr<Material> material);
  void DressForElement();  // anew after a hit and in a new style

  // ---- What the rope reports (BolaViewEvents.cpp)
  void ListenToSimulation();
  void HandleHit();
  void HandleBound();
  void HandleMissed();
  void HandleBounced();
  void HandleBindReactionCue();
  void HandleWrapPulse();
  void PlaySpinSe();
  void DispatchProgress();
  void DispatchCoverage(IBindable& target);
  void DispatchElementBindReaction(Members members);
  void SpawnElementBindFx(Vec3 position);
  IBindable* CurrentTarget() const;  // the one that was hit; null when it is gone
  void BindTo(IBindable* target);
  void VanishAfterMiss();

  std::shared_ptr<const BolaConfig> config_;
  std::unique_ptr<Sim::BolaSimulation> sim_;
  std::unique_ptr<MissedFall> fall_;
  std::unique_ptr<Sim::RopeRenderPathBuilder>
      pathBuilder_;  // what is drawn; after the bind the coil is laid out in its buffer
  std::unique_ptr<RopeInMotion> motion_;
  std::unique_ptr<BoundRope> bound_;  // from the bind on
  std::vector<Ref<IBindable>> targetsById_;
  std::shared_ptr<BolaShotContext> shotContext_;
  std::function<void(BolaView&)> onFinished_;
  bool rapidFireFxGuard_ = false;
  int shotId_ = 0;            // 0 until somebody asks
  bool hitOccurred_ = false;  // it has hit somebody who is still there
  bool elementDispatched_ = false;

  Ref<LineRenderer> ropeRenderer_;
  std::shared_ptr<Material> ropeBoundMaterial_;
  RopePaint ropePaint_;
  std::unique_ptr<BolaWeights> weights_;
  float lastSpinSeTime_ = -999;  // game time

  // ---- Special bolas
  std::shared_ptr<BolaElementDefinition> element_;
  std::unique_ptr<BolaLook> look_;
};

}  // namespace Doduva::Bola
