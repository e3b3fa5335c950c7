/*
 * Keeps a launcher's books on its bolas and settles which rules its throws follow. Flying bolas
 * stand in one list and move to a second when they finish and stay on the floor; both go with the
 * launcher. Switches come from the level above it in the scene, from the tuning or from a test,
 * each with its own precedence. The wrap settings are published for the whole run, so static
 * callers see those of whichever launcher published last.
 */
#include "game/throw/BolaLauncher.h"

#include "engine/core/Log.h"
#include "engine/picture/Camera.h"
#include "game/flow/Main.h"
#include "game/flow/telemetry/AbTests.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/Level.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

COMPONENT(BolaLauncher);

namespace {
struct Published {  // with the latest throw
  bool levelWrapFxV2 = false;
  bool armInclusiveWrap = false;
  WrapFxSettings wrapFx;
};
PerRun<Published> published;

// A reference turns null once its bola is destroyed elsewhere; such places would otherwise count
// against the limit.
void RemoveDestroyed(std::vector<Ref<BolaView>>& bolas) {
  std::erase_if(bolas, [](const auto& bola) { return !bola; });
}

void DestroyAll(std::vector<Ref<BolaView>>& bolas) {
  // Destroys the whole scene object, not just the component.
  for (const auto& bola : bolas)
    if (bola) Destroy(&bola->Owner());
  bolas.clear();
}
}  // namespace

// Defined here, where the bola and target types are complete.
BolaLauncher::BolaLauncher() = default;
BolaLauncher::~BolaLauncher() = default;

void BolaLauncher::OnDestroy() {
  DestroyAll(liveBolas_);
  DestroyAll(retiredBolas_);
}

void BolaLauncher::SetTargets(std::vector<Ref<IBindable>> targets) {
  targets_ = std::move(targets);
  // Publishing reads the tuning, so without one it is left out.
  if (config) PublishWrapFxV2();  // clothes count from the first picture on
}

// ---- Bolas in the air and on the floor ---------------------------------------------------------------

int BolaLauncher::CountLiveBolas() {
  RemoveDestroyed(liveBolas_);
  return static_cast<int>(liveBolas_.size());
}

int BolaLauncher::ResolveMaxLiveBolas() const {
  static const BolaConfig usual;
  const Level* level = OwnerLevel();
  // A level's 0 wins and means no limit; only a negative value passes on to the tuning, and
  // without one to the defaults. Level −1 with tuning 3 gives 3.
  return level && level->maxLiveBolas >= 0 ? level->maxLiveBolas : (config ? *config : usual).maxLiveBolas;
}

// Needs a tuning. If that allows 3, a limit of 5 or none turns the guard on, and 3 leaves it off.
bool BolaLauncher::RapidFireFxGuardActive(int limit) const { return limit < 1 || limit > config->maxLiveBolas; }

void BolaLauncher::OnBolaFinished(BolaView& bola) {
  std::erase(liveBolas_, &bola);
  // A missed bola no longer takes up a place in the air, but is still remembered so that it can be
  // cleared away.
  if (bola.RetiredOnField()) retiredBolas_.push_back(&bola);
}

void BolaLauncher::ClearRetiredBolas() { DestroyAll(retiredBolas_); }

void BolaLauncher::SetMaterials(std::shared_ptr<Material> rope, std::shared_ptr<Material> ropeBound,
                                std::shared_ptr<Material> weight) {
  ropeMaterial = std::move(rope);
  ropeBoundMaterial = std::move(ropeBound);
  weightMaterial = std::move(weight);
}

void BolaLauncher::ReskinLiveBolas() {
  // Dropping the dead ones first lets the loop go without a null check. Retired bolas keep their
  // look.
  RemoveDestroyed(liveBolas_);
  for (const auto& bola : liveBolas_) bola->ApplyStyleMaterials(ropeMaterial, ropeBoundMaterial, weightMaterial);
}

// ---- The level's wishes ------------------------------------------------------------------------------

Level* BolaLauncher::OwnerLevel() const { return Owner().InParents<Level>(Search::IncludeInactive); }

bool BolaLauncher::IsFeatureOn(std::string_view key) const { return FeatureKeys::IsOn(key, OwnerLevel()); }

bool BolaLauncher::ResolveBolaMissPhysics() const {
  const Level* level = OwnerLevel();
  // Either side can switch it on, and neither can switch it off for the other.
  return (level && level->bolaMissPhysics) || (config && config->bolaMissPhysics);
}

bool BolaLauncher::ResolveBolaFloorGrace() const {
  const Level* level = OwnerLevel();
  return (level && level->bolaFloorGrace) || (config && config->bolaFloorGrace);
}

Sim::DownedWrapArm BolaLauncher::ResolveDownedWrapArm() const {
  static PerRun<bool> told;
  const bool aligns = IsFeatureOn(LevelFeatureKeys::DownedWrapAlign),
             loops = IsFeatureOn(LevelFeatureKeys::DownedWrapLoop);
  // Align wins over Loop, and the warning comes once per run instead of at each call.
  if (aligns && loops && !*told) {
    Log::Warning("[DownedWrap] DownedWrapAlign と DownedWrapLoop が両方立っています。A（DownedWrapAlign）を採ります");
    *told = true;
  }
  return aligns ? Sim::DownedWrapArm::Align : loops ? Sim::DownedWrapArm::Loop : Sim::DownedWrapArm::None;
}

const WrapFxSettings& BolaLauncher::WrapFx() { return published->wrapFx; }
bool BolaLauncher::ArmInclusiveWrap() { return published->armInclusiveWrap; }

bool BolaLauncher::ResolveWrapFxV2(const BolaConfig* config) {
  if (published->levelWrapFxV2) return true;
  const AbTests* tests = Main::AbTests();
  // The test's arm, if there is one, beats the tuning even when it says no.
  return (tests ? tests->WrapFxV2Arm() : std::nullopt).value_or(config && config->wrapFxV2);
}

void BolaLauncher::PublishWrapFxV2() const {
  const Level* level = OwnerLevel();
  // Must come before ResolveWrapFxV2 below, which reads this flag; otherwise the previous level's
  // wish would decide.
  published->levelWrapFxV2 = level && level->wrapFxV2;
  published->armInclusiveWrap = ResolveSingleWrapBand();
  published->wrapFx = WrapFxSettings(*config, ResolveWrapFxV2(config.get()));
}

}  // namespace Doduva::Bola
