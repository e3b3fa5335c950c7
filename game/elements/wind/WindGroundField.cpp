/*
 * Runs a tornado at its owner's position. Setup hands the element to a WindTornadoField with
 * nobody in its middle, and each physics step ticks that field with a strength taken from the
 * elapsed time. Once the level stops playing, the step folds it instead. Folding throws off or
 * drops what was swept up, and disposal gives back what a throw may have left changed.
 */
#include "game/elements/wind/WindGroundField.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/wind/WindTornadoFxScaleAnimator.h"
#include "game/elements/wind/WindTornadoLook.h"
#include "game/elements/wind/WindTornadoMath.h"
#include "game/elements/wind/WindTuning.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

COMPONENT(WindGroundField);

void WindGroundField::OnSetup(const Element& element) {
  element_ = element;
  field_.Configure(element, nullptr, nullptr, true);
  field_.BeginLoopSe();
  level_ = Owner().InParents<Level>();

  LevelFx::Resize(Owner(), element->wind.windFxScale);
  look_ = Owner().InChildren<WindTornadoLook>(Search::IncludeInactive);
  if (look_)
    look_->BeginAppear(element->wind.windFxScaleInSeconds);
  else
    Owner().Add<WindTornadoFxScaleAnimator>().BeginScaleIn(element->wind.windFxScaleInSeconds);
}

// Call it before the first scan: exclusion is checked as a thing is registered, so a body already
// swept up would go on being pushed. Null members and those without a body are skipped.
void WindGroundField::KeepWrappedInPlace(std::span<const Ref<IBindable>> members) {
  for (const Ref<IBindable>& member : members)
    if (const auto* component = dynamic_cast<const Component*>(member.get()))
      field_.ExcludeBody(component->Owner().InParents<Rigidbody>());
}

// With the physics, so that it lifts alike at any frame rate and in slow motion.
void WindGroundField::OnPhysicsStep() {
  if (!element_) return;
  if (IsLevelOver()) return Fold();
  const float dt = Time::Delta();
  elapsed_ += dt;
  field_.Tick(Owner().Position(), dt, WindTornadoMath::Ramp01(elapsed_, element_->wind.windSpinUpSeconds));
}

// Without a level it is never over, so such a tornado ends with a throw.
bool WindGroundField::IsLevelOver() const { return level_ && !level_->IsPlaying(); }

void WindGroundField::OnFold() {
  if (IsLevelOver())
    field_.LetGo();
  else
    field_.Blowaway(Owner().Position());
  field_.StopLoopSe();
  if (look_) look_->BeginVanish();
}

void WindGroundField::OnDisposed() {
  field_.StopLoopSe();
  // Bundles may still be in flight with lowered damping.
  field_.RestoreClusterDamping();
}

}  // namespace Doduva::Bola
