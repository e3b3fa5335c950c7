// The maker's layer speaks of the engine's things without their namespace.
#pragma once

namespace Engine {}
namespace Pelko {
using namespace Engine;
}
