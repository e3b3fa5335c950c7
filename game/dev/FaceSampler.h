// Lets the people below its object make the faces of a library, one after another: Dev/FaceLibrary
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class FaceExpressionLibrary;
class RagdollFaceExpression;

class FaceSampler : public Component {
 public:
  std::shared_ptr<FaceExpressionLibrary> library;
  float seconds = 3;  // that everybody holds a face
  FIELDS(library, seconds)

  void OnStart() override { Start(Show()); }

 private:
  Routine Show();
};

}  // namespace Doduva
