// Turns a drawn stroke into a flying bola. One stands in every level, beside the drag line; the try-out range has its own.
#pragma once

#include <limits>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/bola/WrapFxSettings.h"
#include "game/bola/sim/DownedWrapArm.h"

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
class BolaShotContext;
class BolaView;
class IBindable;

class BolaLauncher : public Component {
 public:
  std::shared_ptr<BolaConfig> config;
  std::shared_ptr<Material> ropeMaterial;
  std::shared_ptr<Material> ropeBoundMaterial;  // drawn nearer, so that the rope doesn't sink into the body; the same unless set
  std::shared_ptr<Material> weightMaterial;
  FIELDS(config, ropeMaterial, ropeBoundMaterial, weightMaterial)

  // Screen points in pixels. Null when the throw is refused: no tuning, no camera, no stroke, too many in the air.
  BolaView* Launch(std::span<const Vec2> stroke);
  void SetTargets(std::vector<Ref<IBindable>> targets);  // of the next throws; a target's id is its place here

  int CountLiveBolas();       // in the air or wrapping
  void ClearRetiredBolas();   // takes away the missed ones that lie about

  void SetMaterials(std::shared_ptr<Material> rope, std::shared_ptr<Material> ropeBound, std::shared_ptr<Material> weight);
  void ReskinLiveBolas();     // with the present materials

  // ---- What the next shot carries ----
  std::shared_ptr<BolaElementDefinition> CurrentElement() const;  // uses nothing up; null: a plain bola
  static void SetForcedShotElement(std::shared_ptr<BolaElementDefinition> element);  // on every shot, whatever else holds
  static void ClearForcedShotElement();

  // The tuning's own switch, or the table's.
  static bool ResolveBolaAmmoEnabled(bool configValue);
  static bool ResolveBolaEquipModeEnabled(bool configValue);

  // ---- Of the latest throw ----
  static const WrapFxSettings& WrapFx();
  static bool ArmInclusiveWrap();  // the coils take the arms in
  static bool ResolveWrapFxV2(const BolaConfig* config);  // is the finer wrap on?

  // ---- Rules by themselves ----
  static Sim::BolaSimParams ToSimParams(const BolaConfig& config);
  static float MapDrawLengthToCord(float pixels, float screenHeight, const BolaConfig& config);  // m
  struct SpinBasis {
    Vec3 rope{};  // the way that the rope lies
    Vec3 axis{};  // about which it spins
  };
  static SpinBasis ComputeSpinBasis(Vec3 flightDirection, Vec3 strokeDirection, Vec3 cameraRight, float tiltDeg);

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
  int MaxLiveBolas() const;
  void PublishWrapFx() const;

  // The throw (BolaLauncherThrow.cpp)
  Sim::BolaSimParams MakeShotParams() const;
  Sim::DownedWrapArm ResolveDownedWrapArm() const;
  void RegisterTargets(Sim::BolaSimulation& rope) const;
  void Aim(Sim::BolaSimulation& rope, std::span<const Vec2> stroke, const Camera& camera, Vec3 flightDirection);
  void InstallHooks(Sim::BolaSimulation& rope, const std::shared_ptr<BolaShotContext>& shot, const Sim::BolaSimParams& params) const;
  BolaView& MakeBola(Vec3 position, std::unique_ptr<Sim::BolaSimulation> rope, std::shared_ptr<BolaShotContext> shot);
  void OnBolaFinished(BolaView& bola);

  // What it carries (BolaLauncherElements.cpp)
  ShotElement ResolveShotElement() const;
  bool UsesAmmo() const;
  void ApplyElement(BolaView& bola) const;
  void ApplyRareRopeTint(BolaView& bola) const;

  Targets targets_;
  std::vector<Ref<BolaView>> liveBolas_;
  std::vector<Ref<BolaView>> retiredBolas_;  // missed, on the floor
  float lastLaunchAt_ = -std::numeric_limits<float>::infinity();  // real seconds
};

}  // namespace Doduva::Bola
