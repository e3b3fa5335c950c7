/*
 * Answers the binding of a magnetic bola by starting its pull, showing it and arming the level's
 * forced clear. Install creates one responder a run and registers it with ElementFieldHub, whose
 * bind reactions then arrive in OnElementBindReaction. Other kinds of element are ignored there.
 */
#include "game/elements/magnet/MagnetFieldResponder.h"

#include "engine/core/PerRun.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/LevelElementInsulation.h"
#include "game/elements/magnet/BolaMagnetLookProfile.h"
#include "game/elements/magnet/MagnetAttractor.h"
#include "game/elements/magnet/MagnetBolaLook.h"
#include "game/elements/magnet/MagnetDischargeView.h"
#include "game/elements/magnet/MagnetForceClearGuard.h"
#include "game/elements/magnet/MagnetStrandView.h"
#include "game/elements/magnet/MagnetTuning.h"
#include "game/levels/Level.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

namespace {

// Constructing this static object hands Install over, so the responder needs no scene object to
// set it up.
const AfterFirstScene install(&MagnetFieldResponder::Install);

void ShowPull(BolaView& bola, const MagnetAttractor::Element& element) {
  const Level* level = bola.Owner().InParents<Level>(Search::IncludeInactive);
  if (!level || !level->magnetStrandFxEnabled) return;
  const auto look = MagnetBolaLook::ProfileOf(bola);
  // A look without a material for the pull counts as no look, and the strands are shown instead.
  if (look && look->attractMaterial)
    bola.Owner().GetOrAdd<MagnetDischargeView>().Show(look);
  else
    bola.Owner().GetOrAdd<MagnetStrandView>().Show(element);
}

}  // namespace

MagnetFieldResponder& MagnetFieldResponder::Install() {
  static PerRun<std::shared_ptr<MagnetFieldResponder>> instance;
  if (!*instance) {
    *instance = std::make_shared<MagnetFieldResponder>();
    // The hub gets a plain pointer, while instance holds the responder for the run.
    ElementFieldHub::Register(instance->get());
  }
  return **instance;
}

void MagnetFieldResponder::OnElementBindReaction(BolaView& bola, Vec3,
                                                 const std::shared_ptr<BolaElementDefinition>& element) {
  if (element->kind != BolaElementKind::Magnet) return;
  // The attractor comes before the view, because MagnetDischargeView draws from the
  // MagnetAttractor on its own object.
  MagnetAttractor& attractor = MagnetAttractor::EnsureFor(bola, element);
  attractor.BeginLevelSweep();
  lastAttractor_ = &attractor;
  ShowPull(bola, element);
  ArmForceClear(bola, *element);
}

// Not in the try-out range, which never ends, nor where people stay where they are and can still be bound.
void MagnetFieldResponder::ArmForceClear(const BolaView& bola, const BolaElementDefinition& element) {
  auto* level = bola.Owner().InParents<Level>(Search::IncludeInactive);
  if (!level || BolaLauncher::IsRangeSessionRunning() || LevelElementInsulation::IsInsulated(&bola, element.kind))
    return;
  // The guard sits on the level's object, so all magnets in a level share it. The first call with
  // a time above 0 starts it, and later ones change nothing.
  level->Owner().GetOrAdd<MagnetForceClearGuard>().Arm(element.magnet.magnetForceClearSeconds);
}

}  // namespace Doduva::Bola
