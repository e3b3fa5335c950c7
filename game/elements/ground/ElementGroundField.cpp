#include "game/elements/ground/ElementGroundField.h"

#include "game/elements/BolaElementDefinition.h"

namespace Doduva::Bola {

PerRun<Event<ElementGroundField&>> ElementGroundField::Placed;

bool ElementGroundField::ShouldPlace(const BolaElementDefinition* element) {
  return element && element->fieldEnabled && element->fieldPrefab;
}

// No patches yet.
std::optional<ElementGroundField::Spot> ElementGroundField::TryResolveSpot(const BolaElementDefinition&, Vec3) { return std::nullopt; }
ElementGroundField* ElementGroundField::TryPlace(const Element&, Vec3, bool) { return nullptr; }
ElementGroundField* ElementGroundField::PlaceAt(const Element&, const Spot&, bool) { return nullptr; }
bool ElementGroundField::HasLiveNear(Vec3, float) { return false; }
int ElementGroundField::LiveCount() { return 0; }
void ElementGroundField::BeginTracking(BolaView&) {}
void ElementGroundField::AttachRope(BolaView&) {}
bool ElementGroundField::BeginRevealInPlace() { return false; }
void ElementGroundField::Fold() {}
void ElementGroundField::ApplyVisualScale(float radiusX, float radiusZ) {
  Owner().SetLocalScale({radiusX, Owner().LocalScale().y, radiusZ});
}

}  // namespace Doduva::Bola
