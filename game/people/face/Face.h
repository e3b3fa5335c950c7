// A cartoon face, on the object that holds its parts: two brows, two eyes with balls and lids, and a mouth with blend
// shapes. It stands as it was last told to, and eases into the next expression; whoever wants more moves its parts.
#pragma once

#include <array>
#include <memory>
#include <optional>

#include "engine/core/Component.h"
#include "engine/core/Time.h"
#include "game/Names.h"
#include "game/people/face/FaceExpression.h"

namespace Engine {
class SkinnedMeshRenderer;
}

namespace Doduva {

class FaceExpressionSet;

class Face : public Component {
 public:
  enum class Part { Brow, Eye, EyeBall, UpperLid, LowerLid };

  std::shared_ptr<FaceExpressionSet> expressionSet;
  std::vector<FaceExpression> expressions;  // its own, without such a set
  float defaultBlendSeconds = 0.12f;        // from one expression to the next, when it isn't shown at once
  FIELDS(expressionSet, expressions, defaultBlendSeconds)

  // By type, one that it lacks changes nothing, with a warning.
  void SetExpression(ExpressionType type);
  void SetExpressionBlended(ExpressionType type) { SetExpressionBlended(type, defaultBlendSeconds); }
  void SetExpressionBlended(ExpressionType type, float seconds);
  void SetExpressionPose(const FaceExpression& pose);
  void SetExpressionPoseBlended(const FaceExpression& pose) { SetExpressionPoseBlended(pose, defaultBlendSeconds); }
  void SetExpressionPoseBlended(const FaceExpression& pose, float seconds);
  // Shows it at once and forgets it: the current expression stays the current one.
  void SetCurrentFaceParam(const FaceExpression& pose);
  void AdvanceExpressionBlend(float seconds);  // by itself, every frame
  bool IsBlendingExpression() const { return blend_.has_value(); }
  const FaceExpression& CurrentExpression() const { return current_; }
  void ShowEyes();  // puts eyes and lids back to the current expression

  void LookAt(Vec3 point, float maxAngle);  // turns its eyes, degrees from straight ahead; never to what is behind it

  void YieldMouth(float share);  // 0..1 to somebody else who shapes it: speech
  // Factors of every expression's brows from the next one on: their length, thickness and distance from each other.
  void ConfigureBrowPresentation(float lengthScale, float thicknessScale, float spacingScale);

  // Its expression of that type with eyes further open, for RagdollFaceExpression::HoldPose: whoever is caged or
  // knocked out. None without a face that has it.
  static std::optional<FaceExpression> CaptureFacePose(const Face* face, ExpressionType type, float lidOpenDeg);

  // ---- For authors
  FaceExpression CaptureCurrentFaceParam() const;  // how it stands now
  void MirrorPose(bool leftToRight);               // puts one half of the face as the other stands; not the mouth

  // Null where the face has none. Side 0 is the left one, 1 the right one.
  SceneObject* PartOf(Part part, int side) const { return parts_[SlotOf(part, side)].get(); }
  SceneObject* Iris(int side) const;
  SkinnedMeshRenderer* Mouth() const { return mouth_.get(); }

  void OnCreate() override;
  void OnFrame() override { AdvanceExpressionBlend(Time::Delta()); }

 private:
  static constexpr std::size_t MouthSlot = 10, Slots = 11;
  static constexpr std::size_t SlotOf(Part part, int side) {
    return 2 * static_cast<std::size_t>(part) + static_cast<std::size_t>(side);
  }

  struct Place {  // of a part, in its parent
    Vec3 position{};
    Quat rotation;
    Vec3 scale{1, 1, 1};
  };
  using Places = std::array<Place, Slots>;
  struct Blend {  // to the current expression
    Places from, to;
    std::vector<float> mouthFrom, mouthTo;
    float elapsed = 0, duration = 0;  // s
  };

  const FaceExpression* Find(ExpressionType type) const;
  const FaceExpression* FindOwn(ExpressionType type) const;
  Places PlacesNow() const;
  Places PlacesOf(const FaceExpression& pose) const;
  void Put(const Places& places, std::size_t first, std::size_t end);
  std::vector<float> MouthOf(const FaceExpression& pose) const;  // what it leaves open stays as it is
  void ShowMouth();

  std::array<Ref<SceneObject>, Slots> parts_;
  Ref<SkinnedMeshRenderer> mouth_;
  Pose mouthRest_;                  // local
  std::vector<float> mouthShapes_;  // of the expression, 0..100
  float mouthYielded_ = 0;          // 0..1
  FaceExpression current_;
  std::optional<Blend> blend_;
  Vec3 browScale_{1, 1, 1};  // length, nothing, thickness
  float browSpacing_ = 1;
};

}  // namespace Doduva
