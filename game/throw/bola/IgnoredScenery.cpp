// Tells whoever builds a level through what bolas will fly there.
#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/physics/Collider.h"
#include "game/gimmicks/PictureEdges.h"
#include "game/levels/Level.h"
#include "game/throw/bola/FlightContacts.h"

namespace Doduva::Bola {
namespace {

// Asks the same question as the flight does, so the list follows any change to IsEnvBounceSurface.
// A name shows up once for each collider that bears it.
void TellIgnored(Level& level) {
  std::vector<std::string> names;
  for (const Collider* collider : level.Owner().AllInChildren<Collider>()) {
    const SceneObject& object = collider->Owner();
    if (collider->Body() || collider->IsTrigger() || FlightContacts::IsEnvBounceSurface(collider)) continue;
    // Targets fail the surface test too, but the rope deals with them itself, so they aren't
    // reported.
    if (!FlightContacts::IsOfTarget(object) && object.Name() != PictureEdges::WallName) names.push_back(object.Name());
  }
  if (!names.empty())
    Log::Info(fmt::format("[Bola] Bolas fly through {}: no renderer, no BolaEnvSurfaceProxy", fmt::join(names, ", ")),
              &level);
}

// Nothing else refers to the report; this line alone ties it to the start of levels.
const AfterFirstScene install([] { Level::Started->Add(&TellIgnored); });

}  // namespace
}  // namespace Doduva::Bola
