#include "game/elements/fire/IgniteOnElement.h"

namespace Doduva::Bola {

// Lights nothing yet.
COMPONENT(IgniteOnElement);

}  // namespace Doduva::Bola
