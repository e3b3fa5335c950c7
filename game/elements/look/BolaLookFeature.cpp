#include "game/elements/look/BolaLookFeature.h"

#include "game/elements/electric/ElectricBolaLook.h"
#include "game/elements/fire/FireBolaLook.h"
#include "game/elements/ice/IceBolaLook.h"
#include "game/elements/magnet/MagnetBolaLook.h"
#include "game/elements/water/WaterBolaLook.h"
#include "game/elements/wind/WindBolaLook.h"
#include "game/flow/Main.h"
#include "game/levels/LevelFx.h"

namespace Doduva::Bola {

// A new element adds its look here. Each answers null unless it is asked for; the first one counts.
std::unique_ptr<BolaLook> BolaLookFeature::Make(const BolaLookRequest& request) {
  for (const auto make : {ElectricBolaLook::Make, FireBolaLook::Make, WaterBolaLook::Make, IceBolaLook::Make,
                          WindBolaLook::Make, MagnetBolaLook::Make})
    if (auto look = make(request)) return look;
  return std::make_unique<BolaLook>(request.element);
}

std::unique_ptr<BolaLook> BolaLookFeature::MakeFor(const Component& bola, BolaLook::Element element) {
  return Make({std::move(element), LevelFx::LevelOf(&bola), Main::CurrentLevelTable()});
}

}  // namespace Doduva::Bola
