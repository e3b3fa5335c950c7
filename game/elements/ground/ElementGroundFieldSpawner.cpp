/*
 * Places a patch when a special bola binds somebody or lands, and ties it to that bola's rope.
 * Both events pass through MayPlace, which claims the throw, so that one which lands and later
 * binds leaves no second patch. A patch from binding stays where it is put, while one from landing
 * goes on to follow the bola. Adopt does the bookkeeping for both.
 */
#include "game/elements/ground/ElementGroundFieldSpawner.h"

#include "engine/core/PerRun.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ground/ElementGroundField.h"
#include "game/elements/water/puddles/WaterPuddleAnchor.h"
#include "game/elements/wind/WindGroundField.h"
#include "game/elements/wind/WindPropTornadoFeature.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

namespace {
const AfterFirstScene install(&ElementGroundFieldSpawner::Install);
}

ElementGroundFieldSpawner& ElementGroundFieldSpawner::Install() {
  static PerRun<std::shared_ptr<ElementGroundFieldSpawner>> instance;
  if (!*instance) {
    *instance = std::make_shared<ElementGroundFieldSpawner>();
    // The hub gets a bare pointer; the instance held here is what keeps the spawner alive.
    ElementFieldHub::Register(instance->get());
  }
  return **instance;
}

void ElementGroundFieldSpawner::OnElementBindReaction(BolaView& bola, Vec3 point,
                                                      const std::shared_ptr<BolaElementDefinition>& element) {
  const bool isPropTornado = element->kind == BolaElementKind::Wind && WindPropTornadoFeature::ShouldPlace(bola);
  if (!element->fieldOnBindReaction && !isPropTornado) return;
  // Asked last, because it uses up the throw's claim: an element that leaves no patch on binding
  // must not spend it.
  if (!MayPlace(bola, element.get())) return;
  // Below all whom it has drawn together, rather than where it met the first of them; a pillar has no room for it.
  const Vec3 origin = bola.ClusterPillar() ? point : bola.TryGetCoilCenter().value_or(point);
  ElementGroundField* field = ElementGroundField::TryPlace(element, origin);
  if (!field) field = ElementGroundField::TryPlace(element, point);  // they are in the air by now
  if (!field) return;
  Adopt(*field, bola);
  if (auto* tornado = dynamic_cast<WindGroundField*>(field)) tornado->KeepWrappedInPlace(bola.BoundMembers());
}

void ElementGroundFieldSpawner::OnElementLanded(BolaView& bola, Vec3 point,
                                                const std::shared_ptr<BolaElementDefinition>& element) {
  // The claim comes first, so a puddle that the anchor takes over also counts as this throw's
  // patch.
  if (!MayPlace(bola, element.get()) || WaterPuddleAnchor::TryBegin(*this, bola, element)) return;
  // Attaching to a moving floor is put off, since BeginTracking does it at once or when the bola
  // has settled.
  ElementGroundField* field = ElementGroundField::TryPlace(element, point, true);
  if (!field) return;
  Adopt(*field, bola);
  field->BeginTracking(bola);
}

bool ElementGroundFieldSpawner::TryClaimShot(int shotId) {
  // Id 0 stands for no throw and is refused without touching the stored id. For 7, 7, 8 the
  // answers are true, false, true; only the latest id is remembered.
  return shotId != 0 && std::exchange(handledShotId_, shotId) != shotId;
}

bool ElementGroundFieldSpawner::MayPlace(BolaView& bola, const BolaElementDefinition* element) {
  // The claim stays spent even if the level then refuses or no spot is found.
  if (!ElementGroundField::ShouldPlace(element) || !TryClaimShot(bola.ShotId())) return false;
  const Level* level = LevelFx::LevelOf(&bola);
  return level && level->envInteractionsEnabled;
}

void ElementGroundFieldSpawner::Adopt(ElementGroundField& field, BolaView& bola) {
  field.AttachRope(bola);
  lastField_ = &field;
  ++placedCount_;
}

}  // namespace Doduva::Bola
