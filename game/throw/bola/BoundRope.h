// A rope bound to somebody, below whom its bola hangs. Its coil bends along with the body, rides along stiffly, or
// keeps to the shape of a bundle; its loose ends go on swinging.
//
// The path's buffer holds what is drawn: loose end A, coil, loose end B.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "game/Names.h"
#include "game/throw/bola/BundleCoil.h"
#include "game/throw/bola/TautCoil.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

namespace Sim {
class BolaSimulation;
class RopeRenderPathBuilder;
}  // namespace Sim
class BolaView;
class CoilFollower;
class ICoilFollowSource;
class IRopedPerson;

class BoundRope {
 public:
  // Rope and path are as they were drawn at the bind.
  BoundRope(BolaView& bola, Sim::BolaSimulation& rope, Sim::RopeRenderPathBuilder& path);
  ~BoundRope();

  void HangOn(IBindable* target, bool mayBend);  // once the bola is below it
  void OnPhysicsStep();
  void OnLateFrame();
  bool Freeze();  // stiff from now on; false when it is that anyway

  bool FollowsBundle() const { return bundle_.IsFollowing(); }
  bool BeginClusterFollow(BindCluster& bundle, float maxBias, std::optional<float> retightenDuration);
  bool BeginClusterRefit(const Sim::CylinderSurface& surface, float blendDuration, float maxInward, float maxOutward);

 private:
  enum class Coil : int { Frozen, Bends, Rides };

  // ---- Loose ends
  void MeasureFloor();

  // ---- What is drawn
  void ComposeToBuffer(std::span<const Vec3> coil);  // an empty one leaves the coil that stands there
  void ComposeAndRender(std::span<const Vec3> coil);
  void ComposeLastShape();
  void FreezeToAnchorLocal();

  // ---- Bending with a body
  bool TryBend(IBindable& target);
  void TieToLimbs(CoilFollower& follower, IRopedPerson& person, std::span<const Vec3> coil, int start) const;
  bool IsTangle(int drawnPoint) const;  // beyond the regular coil
  void Bend();
  float ResolveCoilCinch() const;

  // ---- Riding along
  bool TryRide();
  void Ride();
  void WriteRigidCoil();

  // ---- On a bundle
  std::span<Vec3> CoilLocal();
  void LayCoil(std::span<const Vec3> local);

  BolaView& bola_;
  Sim::BolaSimulation& rope_;
  Sim::RopeRenderPathBuilder& path_;
  Ref<IBindable> target_;
  const bool wrapFxV2_;  // the finer wrap was on at the bind
  Coil coil_ = Coil::Frozen;

  bool hasLooseEnds_ = false;   // that still swing
  int freeCountB_ = 0;          // points of the rope beyond the coil
  Vec3 anchorA_{}, anchorB_{};  // where they leave the coil
  float floorY_ = -Infinity;
  int floorAge_ = 0;  // physics steps until it is measured again

  std::unique_ptr<CoilFollower> follower_;
  std::shared_ptr<ICoilFollowSource> source_;
  float boundAt_ = 0;  // game time
  TautCoil taut_;

  std::vector<Vec3> rigidCoil_;  // in the bola's own space
  Vec3 rigidAnchorA_{}, rigidAnchorB_{};

  BundleCoil bundle_;
};

}  // namespace Doduva::Bola
