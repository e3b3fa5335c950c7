// Turns a drawn stroke into a flying bola. One stands in every level, beside the drag line; the try-out range has its
// own.
#pragma once

#include <limits>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/rope/loop/DownedWrapArm.h"
#include "game/throw/targets/WrapFxSettings.h"

namespace Engine {
class Camera;
class Material;
}  // namespace Engine
namespace Doduva {
class Level;
}

namespace Doduva::Bola {

namespace Sim {
class BolaSimulation;
struct BolaSimParams;
}  // namespace Sim
class BolaConfig;
class BolaElementDefinition;
class BolaElementGrantPolicy;
class BolaShotContext;
class BolaView;
class IBindable;

class BolaLauncher : public Component {
 public:
  std::shared_ptr<BolaConfig> config;
  std::shared_ptr<Material> ropeMaterial;
  // Drawn nearer, so that the rope doesn't sink into the body; the same unless set.
  std::shared_ptr<Material> ropeBoundMaterial;
  std::shared_ptr<Material> weightMaterial;
  FIELDS(config, ropeMaterial, ropeBoundMaterial, weightMaterial)

  // Screen points in pixels. Null when the throw is refused: no tuning, no camera, no stroke, too many in the air.
  BolaView* Launch(std::span<const Vec2> stroke);
  void SetTargets(std::vector<Ref<IBindable>> targets);  // of the next throws; a target's id is its place here

  int CountLiveBolas();             // in the air or wrapping
  int ResolveMaxLiveBolas() const;  // the level's limit, else the tuning's; 0: none
  static bool CanLaunchMore(int liveBolas, int limit) { return limit < 1 || liveBolas < limit; }
  void ClearRetiredBolas();  // takes away the missed ones that lie about

  void SetMaterials(std::shared_ptr<Material> rope, std::shared_ptr<Material> ropeBound,
                    std::shared_ptr<Material> weight);
  void ReskinLiveBolas();  // with the present materials

  // ---- What the level or its table switches on ----
  bool ResolveSingleWrapBand() const { return IsFeatureOn(LevelFeatureKeys::SingleWrapBand); }
  bool ResolveVerticalStrokeClampWrap() const { return IsFeatureOn(LevelFeatureKeys::VerticalStrokeClampWrap); }
  bool ResolveVerticalStrokeLoopWrap() const { return IsFeatureOn(LevelFeatureKeys::VerticalStrokeLoopWrap); }
  bool ResolveVerticalLoopTangle() const { return IsFeatureOn(LevelFeatureKeys::VerticalLoopTangle); }
  bool ResolveTiltBlendTangle() const { return IsFeatureOn(LevelFeatureKeys::TiltBlendTangle); }
  bool ResolveAimIntentPassThrough() const { return IsFeatureOn(LevelFeatureKeys::AimIntentPassThrough); }
  bool ResolveClusterLegCinch() const { return IsFeatureOn(LevelFeatureKeys::ClusterLegCinch); }
  bool ResolveClusterConvergeBind() const { return IsFeatureOn(LevelFeatureKeys::ClusterConvergeBind); }
  bool ResolveClusterBoundAtWrapEnd() const { return IsFeatureOn(LevelFeatureKeys::ClusterBoundAtWrapEnd); }
  Sim::DownedWrapArm ResolveDownedWrapArm() const;
  bool ResolveBolaMissPhysics() const;  // these two the tuning can, too
  bool ResolveBolaFloorGrace() const;

  // ---- What the next shot carries ----
  std::shared_ptr<BolaElementDefinition> CurrentElement() const;  // uses nothing up; null: a plain bola
  std::shared_ptr<BolaElementDefinition> LentElement() const;     // what the level puts into an empty hand
  static void SetForcedShotElement(
      std::shared_ptr<BolaElementDefinition> element);  // on every shot, whatever else holds
  static void ClearForcedShotElement();
  static bool ForcedShotElementActive();
  std::shared_ptr<BolaElementDefinition> ResolveBolaElement() const;  // the level's usual one
  std::shared_ptr<BolaElementGrantPolicy> ResolveGrantPolicy() const;
  static bool IsRangeSessionRunning();  // bolas are only being tried out

  // The tuning's own switch, or the table's.
  static bool ResolveBolaAmmoEnabled(bool configValue);
  static bool ResolveBolaEquipModeEnabled(bool configValue);
  static bool ResolveBolaWeightAnchorFix(bool configValue);

  // ---- Of the latest throw ----
  static const WrapFxSettings& WrapFx();
  static bool ArmInclusiveWrap();                         // the coils take the arms in
  static bool ResolveWrapFxV2(const BolaConfig* config);  // is the finer wrap on?

  // ---- Rules by themselves ----
  static Sim::BolaSimParams ToSimParams(const BolaConfig& config);
  static float MapDrawLengthToCord(float pixels, float screenHeight, const BolaConfig& config);  // m
  struct SpinBasis {
    Vec3 rope{};  // the way that the rope lies
    Vec3 axis{};  // about which it spins
  };
  static SpinBasis ComputeSpinBasis(Vec3 flightDirection, Vec3 strokeDirection, Vec3 cameraRight, float tiltDeg);

  // A throw so soon after the last one wraps whom it meets. Real seconds; a window of 0 has none.
  static bool IsAimIntentRapidFire(float now, float lastLaunch, float window) { return now - lastLaunch < window; }
  static std::vector<Vec3> ResampleEvenly(std::span<const Vec3> polyline,
                                          int count);  // points at equal lengths along it

  // The point of the drawing plane behind a screen point. Drag line and bola lie in it.
  static Vec3 ToDrawPlane(const Camera& camera, Vec2 screenPoint, float distance);

  BolaLauncher();
  ~BolaLauncher() override;
  void OnDestroy() override;

 private:
  struct ShotElement {
    std::shared_ptr<BolaElementDefinition> definition;  // null: a plain bola
    bool fromAmmo = false;
  };
  using Targets = std::vector<Ref<IBindable>>;

  Level* OwnerLevel() const;
  bool IsFeatureOn(std::string_view key) const;
  bool RapidFireFxGuardActive(int limit) const;  // so many may be in the air that their effects would pile up
  void PublishWrapFxV2() const;

  // The throw (BolaLauncherThrow.cpp)
  Sim::BolaSimParams MakeShotParams() const;
  void RegisterTargets(Sim::BolaSimulation& rope) const;
  void Aim(Sim::BolaSimulation& rope, std::span<const Vec2> stroke, const Camera& camera, Vec3 flightDirection);
  void InstallHooks(Sim::BolaSimulation& rope, const std::shared_ptr<BolaShotContext>& shot,
                    const Sim::BolaSimParams& params) const;
  BolaView& MakeBola(Vec3 position, std::unique_ptr<Sim::BolaSimulation> rope, std::shared_ptr<BolaShotContext> shot,
                     float strokeLength);
  void OnBolaFinished(BolaView& bola);

  // What it carries (BolaLauncherElements.cpp)
  ShotElement ResolveShotElement() const;
  bool UsesAmmo() const;
  void TryApplyElement(BolaView& bola) const;
  void TryApplyRareRopeTint(BolaView& bola) const;

  Targets targets_;
  std::vector<Ref<BolaView>> liveBolas_;
  std::vector<Ref<BolaView>> retiredBolas_;                       // missed, on the floor
  float lastLaunchAt_ = -std::numeric_limits<float>::infinity();  // real seconds
};

}  // namespace Doduva::Bola
