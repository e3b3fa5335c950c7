// How much of their emotions the people of one level show.
#pragma once

namespace Doduva::Emotion {

enum class EmotionLevelReactionMode : int {
  None = 0,          // as usual
  ForceOff = 1,      // nothing at all
  FaceGazeOnly = 2,  // face, gaze and sounds; the body goes on with what it does
};

}  // namespace Doduva::Emotion
