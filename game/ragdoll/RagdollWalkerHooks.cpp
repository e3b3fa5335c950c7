// People who are being bound stop walking.
#include "engine/core/SceneObject.h"
#include "game/binding/BindingHooks.h"
#include "game/ragdoll/RagdollWalker.h"

namespace Doduva::ActiveRagdoll {
namespace {

// Operation is fixed at compile time, so each instance is a plain function that a hook can hold.
template <auto Operation>
void Tell(SceneObject& person) {
  // A person without a walker is left alone.
  if (auto* walker = person.Get<RagdollWalker>()) (walker->*Operation)();
}

// Runs while the program loads; the value is only there to make the lambda run.
const bool hooked = [] {
  Bola::BindingHooks& hooks = Bola::BindingHooks::Get();
  hooks.stopWalking = &Tell<&RagdollWalker::Stop>;
  hooks.stopAdvancing = &Tell<&RagdollWalker::StopAdvancing>;
  hooks.markWalkerBound = &Tell<&RagdollWalker::MarkBound>;
  hooks.realignAnimToBody = &Tell<&RagdollWalker::RealignAnimToBody>;
  return true;
}();

}  // namespace
}  // namespace Doduva::ActiveRagdoll
