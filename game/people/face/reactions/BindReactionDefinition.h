// One way to take being bound: faces, screams, and what the body does.
#pragma once

#include <memory>
#include <string>

#include "engine/core/Fields.h"
#include "game/Names.h"
#include "game/people/face/ExpressionType.h"
#include "game/people/face/reactions/FaceReactionAnimation.h"
#include "game/people/face/reactions/GazeAfterReaction.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

struct BindReactionDefinition {
  std::string name = "reaction";
  ExpressionType hitExpression = ExpressionType::Shocked;    // while the rope winds
  ExpressionType boundExpression = ExpressionType::Shocked;  // once it has wound
  bool struggle = true;                                      // thrashes with what is free
  bool glareLookAt = false;                                  // turns eyes and head to the camera
  std::shared_ptr<AudioClip> bindStartSe, boundSe;           // screams; silent unless set
  FaceReactionAnimation faceAnimation;                       // during the second scream
  GazeAfterReaction gazeAfterReaction = GazeAfterReaction::KeepCurrent;
  FIELDS(name, hitExpression, boundExpression, struggle, glareLookAt, bindStartSe, boundSe, faceAnimation,
         gazeAfterReaction)
};

}  // namespace Doduva
