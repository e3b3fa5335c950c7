// What the camera does while the player draws: it leans toward the finger, or slides along with it.
#pragma once

namespace Doduva {

enum class DrawCameraFxMode : int { Lean = 0, RealtimeTrack = 1 };

}  // namespace Doduva
