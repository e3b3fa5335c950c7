/*
 * Registers BolaConfig as an asset, with the full element and policy types that its header only
 * declares.
 */
#include "game/throw/BolaConfig.h"

#include "engine/core/SceneObject.h"
#include "engine/picture/Material.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/BolaElementGrantPolicy.h"
#include "game/ui/range/BolaOfferSchedule.h"

namespace Doduva::Bola {

ASSET(BolaConfig);

}  // namespace Doduva::Bola
