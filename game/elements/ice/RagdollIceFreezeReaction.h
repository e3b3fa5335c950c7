// Somebody whom an ice bola has bound stops dead inside a crystal, for the rest of the level.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "game/Names.h"
#include "game/elements/ElementReaction.h"
#include "game/elements/ice/CrystalFit.h"
#include "game/elements/ice/IFrozenBodySource.h"

namespace Doduva::Bola {

class BindCluster;
class IceCrystalKnockback;
class IceCrystalPresenter;
class RagdollBindable;

class RagdollIceFreezeReaction : public ElementReaction, public IFrozenBodySource {
 public:
  void SetClusterCenter(std::optional<Vec3> center) {  // of a bundle: the crystals lean away from it
    if (center) clusterCenter_ = center;
  }
  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 hitPoint) override;
  void CollectFrozenBodies(std::vector<Rigidbody*>& into) override;
  IceCrystalPresenter* TakeCrystalForDevour();  // null when it hasn't grown yet; then none will
  bool IsFrozen() const { return frozen_; }
  static bool IsInIce(const SceneObject& person);
  static bool IsAnyGrowing(const BindCluster& bundle);  // nothing can move them yet
  // Crystal and all, as soon as it has grown. False when nothing ever moves it.
  bool Throw(Vec3 velocity, Vec3 spin);  // m/s, rad/s
  bool Drop();
  bool OnceGrown(std::function<void(IceCrystalKnockback&)> move);  // the latest one counts

  void OnDisable() override;

 private:
  void Freeze(RagdollBindable& person);
  void FreezeBundle(const RagdollBindable& person) const;
  void FreezeBody(RagdollBindable& person) const;
  CrystalFit MeasureCrystal(RagdollBindable& person) const;
  CrystalFit MeasureBody(RagdollBindable& person) const;
  std::vector<Vec3> Skin() const;  // in the world; empty without one
  void AddBrims(std::vector<Vec3>& points) const;
  void SpawnCrystal(const CrystalFit& fit);
  bool IsGrowing() const;
  bool IsBundleGrowing() const;  // or somebody else's with whom it flies

  std::shared_ptr<BolaElementDefinition> element_;
  std::optional<Vec3> clusterCenter_;
  Ref<IceCrystalPresenter> crystal_;
  RoutineHandle growth_;
  bool frozen_ = false, devoured_ = false;
  bool waits_ = false;  // to be moved, once all has grown
};

}  // namespace Doduva::Bola
