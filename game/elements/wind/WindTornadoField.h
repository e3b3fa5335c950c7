// What a tornado does to all that is near: it sweeps people, bundles and loose things into a ring, lifts and spins them
// there, and throws them off at the end. Its owner says where it stands and how strong it is.
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Collider;
class Rigidbody;
}  // namespace Engine
namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
}

namespace Doduva::Bola {

class BindCluster;
class BolaElementDefinition;
class RagdollBindable;
class StormGrip;

class WindTornadoField {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;

  WindTornadoField() = default;
  ~WindTornadoField();  // gives back what it has changed
  WindTornadoField(const WindTornadoField&) = delete;
  WindTornadoField& operator=(const WindTornadoField&) = delete;

  // Owner and bundle stand in its middle and are never swept; either may be null.
  void Configure(Element element, RagdollBindable* owner, BindCluster* ownerCluster, bool applyLift);
  void ExcludeBody(Rigidbody* body);  // stays where it is
  bool IsExcluded(Rigidbody* body) const;

  void Tick(Vec3 center, float dt, float ramp01);  // 0..1 of its strength
  void Blowaway(Vec3 center);
  void LetGo();                      // all drop where they are
  void TickAfterBlowaway(float dt);  // until thrown bundles slow down as ever
  bool HasPendingDamping() const { return !dampedClusters_.empty(); }
  void RestoreClusterDamping();

  // One loop is heard, however many tornadoes turn.
  void BeginLoopSe();
  void StopLoopSe();
  static int LoopSeUserCount();

  int SweptCount() const;                                         // a bundle is one
  int CapturedEnemyCount() const { return capturedEnemyCount_; }  // whom it has bound itself
  float GroundY() const { return groundY_.value_or(0); }          // m, in the world
  float AverageVictimSpinDegPerSec() const;                       // without bundles
  float MaxVictimLiftHeight() const;                              // m above the floor

  // Drives one body toward that rate about the vertical, within its limit.
  static void SpinBody(Rigidbody* body, float degPerSec, float gain, float ramp01);

 private:
  struct VictimEntry {
    Ref<RagdollBindable> bindable;
    Ref<ActiveRagdoll::ActiveRagdollController> controller;
  };
  struct PropEntry {
    Ref<Rigidbody> body;
    float originalMaxAngularVelocity;  // rad/s
  };

  void UpdateGround(Vec3 center);
  void Scan(Vec3 center);
  void Register(RagdollBindable& person, Vec3 center);
  StormGrip* GripOf(const RagdollBindable& person, Vec3 center) const;  // of who holds out
  void RegisterProp(const Collider& collider);
  struct Swept {
    std::vector<const VictimEntry*> alone;
    std::vector<BindCluster*> bundles;
  };
  Swept WhomItMoves() const;
  void PassOverTheCarried();
  void ApplyForces(Vec3 center, float dt, float ramp01);
  Vec3 Acceleration(Vec3 position, Vec3 velocity, Vec3 center, float ramp01) const;
  void LetStruggle();
  void RestorePropAngularLimits();
  std::optional<Vec3> BlowVelocity(Vec3 position, Vec3 center) const;  // none out of reach

  Element element_;
  Ref<RagdollBindable> owner_;
  Ref<BindCluster> ownerCluster_;
  bool liftEnabled_ = true;

  std::vector<Ref<RagdollBindable>> stilled_;  // would struggle in their ropes
  std::vector<VictimEntry> victims_;           // people, also those in bundles
  std::vector<PropEntry> victimProps_;
  std::set<Ref<RagdollBindable>> seenVictims_;  // swept or passed over for good
  std::set<Ref<Rigidbody>> seenProps_, excludedBodies_;
  int capturedEnemyCount_ = 0;

  float scanElapsed_ = 0;                         // s
  std::vector<Ref<BindCluster>> dampedClusters_;  // that the end let fly freely
  float dampingElapsed_ = 0;                      // s since then
  std::optional<float> groundY_;
  std::optional<Vec3> lastProbeCenter_;
  bool holdsLoopSe_ = false;
};

}  // namespace Doduva::Bola
