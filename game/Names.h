// The game speaks of the engine's things without their namespace.
#pragma once

namespace Engine {}
namespace Doduva {
using namespace Engine;
}
