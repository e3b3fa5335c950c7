#include "game/elements/ground/ElementGroundFieldSpawner.h"

#include "engine/core/PerRun.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ground/ElementGroundField.h"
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
    ElementFieldHub::Register(instance->get());
  }
  return **instance;
}

void ElementGroundFieldSpawner::OnElementBindReaction(BolaView& bola, Vec3 point,
                                                      const std::shared_ptr<BolaElementDefinition>& element) {
  // Below all whom it has drawn together, rather than where it met the first of them.
  if (element->fieldOnBindReaction) TryPlace(bola, bola.TryGetCoilCenter().value_or(point), element, false);
}

void ElementGroundFieldSpawner::OnElementLanded(BolaView& bola, Vec3 point,
                                                const std::shared_ptr<BolaElementDefinition>& element) {
  if (ElementGroundField* field = TryPlace(bola, point, element, true)) field->BeginTracking(bola);
}

bool ElementGroundFieldSpawner::TryClaimShot(int shotId) {
  return shotId != 0 && std::exchange(handledShotId_, shotId) != shotId;
}

ElementGroundField* ElementGroundFieldSpawner::TryPlace(BolaView& bola, Vec3 point,
                                                        const std::shared_ptr<BolaElementDefinition>& element,
                                                        bool track) {
  if (!ElementGroundField::ShouldPlace(element.get()) || !TryClaimShot(bola.ShotId())) return nullptr;
  const Level* level = LevelFx::LevelOf(&bola);
  if (!level || !level->envInteractionsEnabled) return nullptr;
  ElementGroundField* field = ElementGroundField::TryPlace(element, point, track);
  if (field) Adopt(*field, bola);
  return field;
}

void ElementGroundFieldSpawner::Adopt(ElementGroundField& field, BolaView& bola) {
  field.AttachRope(bola);
  lastField_ = &field;
  ++placedCount_;
}

}  // namespace Doduva::Bola
