// A cartoon face, on the object that holds its parts: two brows, two eyes with balls and lids, and a mouth with blend
// shapes. It stands as it was last told to; whoever wants more moves its parts.
#pragma once

#include <array>
#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/face/ExpressionType.h"

namespace Engine {
class SkinnedMeshRenderer;
}

namespace Doduva {

class FaceExpressionSet;
struct FaceExpression;

class Face : public Component {
 public:
  enum class Part { Brow, Eye, EyeBall, UpperLid, LowerLid };

  std::shared_ptr<FaceExpressionSet> expressionSet;
  FIELDS(expressionSet)

  void SetExpression(ExpressionType type);  // one that the set lacks changes nothing, with a warning
  const FaceExpression& CurrentExpression() const;
  void ShowEyes();                          // puts eyes and lids back to the current expression

  // Null where the face has none. Side 0 is the left one, 1 the right one.
  SceneObject* PartOf(Part part, int side) const { return parts_[static_cast<std::size_t>(part)][static_cast<std::size_t>(side)].get(); }
  SceneObject* Iris(int side) const;
  SkinnedMeshRenderer* Mouth() const { return mouth_.get(); }

  void OnCreate() override;

 private:
  void ShowBrowsAndMouth();

  std::array<std::array<Ref<SceneObject>, 2>, 5> parts_;
  Ref<SkinnedMeshRenderer> mouth_;
  Pose mouthRest_;                           // local
  const FaceExpression* current_ = nullptr;  // of the set; null until it was told one
};

}  // namespace Doduva
