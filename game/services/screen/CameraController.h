// A camera on springs: it swings softly toward where it is to be and what it is to look at.
#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/services/Names.h"

namespace Engine {
class Camera;
class SceneObject;
}  // namespace Engine

namespace Pelko {

class CameraController {
 public:
  Vec3 positionGoal{};
  Vec3 targetGoal{};  // the point to look at
  Vec3 upVectorGoal{0, 1, 0};
  float fieldOfViewGoal = 60;  // degrees, vertical
  float stiffness = 1;         // 1/s: share of the way that it makes a second

  // Moves that object, which carries the camera, and with processFov its field of view, too. It begins where the camera
  // is.
  CameraController(Camera& camera, SceneObject& controlled, bool processFov);

  void ManualUpdate(float deltaTime);  // s
  void Converge();                     // at once

  // Set the goals so that all of it is on the screen, seen in this direction. Margins are shares of the screen.
  struct Margins {
    float top = 0, bottom = 0, left = 0, right = 0;
  };
  void FitByMove(Vec3 viewDirection, const Margins& margins, const std::vector<Vec3>& points);
  void FitByMoveSphere(Vec3 viewDirection, Vec3 center, float radius, float topMargin, float bottomMargin);

 private:
  void Place(Vec3 up);

  Ref<Camera> camera_;
  Ref<SceneObject> controlled_;
  bool processFov_;
  Vec3 position_, target_, upVector_;
};

}  // namespace Pelko
