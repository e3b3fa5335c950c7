/*
 * Looks through a level for mistakes in its setup and logs a warning for each, tied to the object
 * or component concerned. Tell is the entry: it brings physics up to date, then runs the checks
 * one after another. They only read the level and don't depend on each other's results, so a new
 * one can stand anywhere after the sync.
 */
#include "game/dev/LevelCheck.h"

#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/ClearFlight.h"
#include "game/gimmicks/launchers/SeesawLauncher.h"
#include "game/gimmicks/power/BreakerPanel.h"
#include "game/gimmicks/power/GeneratorDevice.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/held/HeldItem.h"
#include "game/people/kinds/DoorRunnerQueue.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/things/BindableBeam.h"
#include "game/things/BindableCylinder.h"
#include "game/things/BindableProp.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"

namespace Doduva {
namespace {

using ActiveRagdoll::RagdollWalker;
using Bola::BolaGameController;
using Bola::IBindable;

// Warns of each Part whose own object lacks a Needed. A BreakerPanel beside it excuses it.
template <class Part, class Needed>
void TellOfMissing(const Level& level, const char* needed) {
  for (const auto& part : InLevel::All<Part>(level))
    if (!part->Owner().template Get<Needed>() && !part->Owner().template Get<BreakerPanel>())  // that one is fixed
      Log::Warning(fmt::format("this needs a {} beside it", needed), part.get());
}

// A box, a capsule, or explicit sizes other than those it comes with.
bool HasSizes(const Bola::BindableBeam& beam) {
  // The three numbers must match what a new BindableBeam holds; otherwise an untouched beam would
  // pass as one with sizes.
  return beam.Owner().Get<BoxCollider>() || beam.Owner().Get<CapsuleCollider>() ||
         beam.sizeSource == Bola::BeamSizeSource::Explicit || beam.explicitRadius != 0.5f ||
         beam.explicitHeight != 10 || beam.explicitHalfExtents != Vec2(0);
}

// Checks those the level waits for: that there is one at all, that each has a size, and that each
// has ground below. Targets that are switched off or don't count for the clear are passed over.
void TellOfTargets(const Level& level) {
  bool isAnybody = false, isGround = false;
  std::vector<const Component*> fallers;
  for (const auto& target : InLevel::All<IBindable>(level, Search::Active)) {
    // A cast to a reference throws if it fails, so every IBindable in a level has to be a
    // Component too.
    const auto& who = dynamic_cast<const Component&>(*target);
    if (!who.IsActiveAndEnabled() || !BolaGameController::CountsForClear(*target)) continue;
    isAnybody = true;
    // A mirrored object has a negative scale, which is still a size.
    const Vec3 size = glm::abs(who.Owner().Scale());
    if (std::min({size.x, size.y, size.z}) < 0.01f)
      Log::Warning("it has no size, and the level waits for it", &who.Owner());
    // The probe starts half a metre higher, so that a target whose origin lies level with the
    // floor or slightly in it still finds it.
    const bool isOnGround = FloorProbe::Below(who.Owner().Position() + Up * 0.5f).collider;
    isGround = isGround || isOnGround;
    // Kept for later, because what to say depends on whether anybody has ground.
    if (!isOnGround) fallers.push_back(&who);
  }
  if (!isAnybody) Log::Warning("nobody is there who can be bound, so this level never ends", &level.Owner());
  // If nobody stands on ground, the level itself lacks it, and one warning says so. Of three
  // targets with one on ground, the other two are each told of below.
  if (isAnybody && !isGround) return Log::Warning("there is no ground", &level.Owner());
  for (const Component* who : fallers) Log::Warning("there is no ground below it", &who->Owner());
}

void TellOfPoses(const Level& level) {
  // Indices count from 0: with 4 poses, 3 is the last and 4 is told of. A walker without poses
  // isn't judged.
  for (const auto& walker : InLevel::All<RagdollWalker>(level))
    if (const int count = walker->PoseCount(); count > 0 && walker->arrivalPoseIndex >= count)
      Log::Warning(fmt::format("arrivalPoseIndex {}: the last pose is {}", int(walker->arrivalPoseIndex), count - 1),
                   walker.get());
}

void TellOfGrants(const Level& level) {
  const auto* thrower = level.Owner().InChildren<Bola::BolaLauncher>();
  // A missing thrower is told of in Tell already.
  if (!thrower || !thrower->config) return;
  const int count = static_cast<int>(thrower->config->bolaGrantPolicies.size());
  // Unlike a pose index, this one may equal the count: with 3 policies 3 passes and 4 is told of.
  if (level.bolaGrantPolicyIndex > count)
    Log::Warning(fmt::format("bolaGrantPolicyIndex {}: the last policy is {}", int(level.bolaGrantPolicyIndex), count),
                 &level);
}

// What animations move must follow them.
void TellOfLooseParts(const Level& level) {
  for (const auto& body : InLevel::All<Rigidbody>(level)) {
    // The search begins at the parent, as an object at the top has nothing above that could move
    // it.
    const SceneObject* above = body->Owner().Parent();
    const Animator* animator = above ? above->InParents<Animator>() : nullptr;
    // Physics and the animation would both move a body that isn't kinematic. The parts below a
    // RagdollBindable are exempt.
    if (animator && !body->IsKinematic() && !above->InParents<Bola::RagdollBindable>())
      Log::Warning(fmt::format("{} moves this, so its Rigidbody must be kinematic", animator->Owner().Name()),
                   body.get());
  }
}

}  // namespace

void LevelCheck::Tell(const Level& level) {
  // The ground probes ask physics, which must first know where the level's objects stand now.
  Physics::SyncTransforms();
  if (!level.Owner().InChildren<Bola::BolaLauncher>())
    Log::Warning("nobody can throw here: it needs a child with the template Scenes/Thrower", &level.Owner());
  TellOfTargets(level);
  TellOfPoses(level);
  TellOfGrants(level);
  TellOfLooseParts(level);
  TellOfMissing<Bola::BindableCylinder, CapsuleCollider>(level, "CapsuleCollider");
  // Beams have a check of their own, since a capsule or explicit sizes will do as well as a box.
  for (const auto& beam : InLevel::All<Bola::BindableBeam>(level))
    if (!HasSizes(*beam)) Log::Warning("this needs a BoxCollider beside it", beam.get());
  TellOfMissing<Bola::BindableProp, Rigidbody>(level, "Rigidbody");
  TellOfMissing<ClearFlight, Rigidbody>(level, "Rigidbody");
  for (const auto& queue : InLevel::All<Levels::DoorRunnerQueue>(level))
    if (queue->runners.empty()) Log::Warning("nobody waits behind this door: runners is empty", queue.get());
  for (const auto& seesaw : InLevel::All<SeesawLauncher>(level))
    if (seesaw->riders.empty()) Log::Warning("nobody stands on this seesaw: riders is empty", seesaw.get());
  for (const auto& generator : InLevel::All<GeneratorDevice>(level))
    if (generator->loads.empty()) Log::Warning("this generator feeds nothing: loads is empty", generator.get());
  // An offset without gripBoneA has no bone to refer to; an item with neither is left alone.
  for (const auto& item : InLevel::All<Bola::HeldItem>(level))
    if (!item->gripBoneA && item->gripLocalOffset != Zero)
      Log::Warning("it hangs between two hands: gripBoneA and gripBoneB are missing", item.get());
}

}  // namespace Doduva
