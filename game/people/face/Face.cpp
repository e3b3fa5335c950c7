#include "game/people/face/Face.h"

#include "engine/core/Log.h"
#include "engine/picture/Renderer.h"
#include "game/people/face/FaceExpressionSet.h"

namespace Doduva {

COMPONENT(Face);

namespace {
constexpr std::array Sides{"Left", "Right"};
// In the order of Face::Part.
constexpr std::array Paths{"EyeBrows/{0}Brow", "Eyes/{0}Eye", "Eyes/{0}Eye/{0}Eye_Ball", "Eyes/{0}Eye/{0}Eye_UpperLid", "Eyes/{0}Eye/{0}Eye_LowerLid"};

void Turn(SceneObject* part, Vec3 rotation) {
  if (part) part->SetLocalRotation(Euler(rotation));
}
void Place(SceneObject* part, Vec3 position, Vec3 rotation, Vec3 scale) {
  if (!part) return;
  part->SetLocalPose(position, Euler(rotation));
  if (scale != Zero) part->SetLocalScale(scale);
}
}  // namespace

void Face::OnCreate() {
  const auto find = [this](const std::string& path) {
    SceneObject* part = Owner().AtPath(path);
    if (!part) Log::Warning(fmt::format("[Face] {}: 子階層に '{}' が見つかりません", Owner().Name(), path), this);
    return part;
  };
  for (std::size_t part = 0; part < Paths.size(); ++part)
    for (std::size_t side = 0; side < 2; ++side) parts_[part][side] = find(fmt::format(fmt::runtime(Paths[part]), Sides[side]));
  const SceneObject* mouth = find("Mouth");
  if (!mouth) return;
  mouth_ = mouth->Get<SkinnedMeshRenderer>();
  mouthRest_ = {mouth->LocalPosition(), mouth->LocalRotation()};
}

SceneObject* Face::Iris(int side) const {
  const SceneObject* ball = PartOf(Part::EyeBall, side);
  return ball && !ball->Children().empty() ? ball->Children().front() : nullptr;
}

// ---- Expressions -------------------------------------------------------------------------------

void Face::SetExpression(ExpressionType type) {
  const FaceExpression* found = expressionSet ? expressionSet->Find(type) : nullptr;
  if (!found)
    return Log::Warning(fmt::format("[Face] {}: 表情 '{}' が未登録のため無視します（FaceExpressionSet を確認）", Owner().Name(), ToText(type)), this);
  current_ = found;
  ShowBrowsAndMouth();
  ShowEyes();
}

const FaceExpression& Face::CurrentExpression() const {
  static const FaceExpression resting;
  return current_ ? *current_ : resting;
}

void Face::ShowBrowsAndMouth() {
  const FaceExpression& face = CurrentExpression();
  for (const int side : {0, 1}) {
    const FaceExpression::Side half = face.SideOf(side);
    Place(PartOf(Part::Brow, side), half.eyeBrowPos, half.eyeBrowRot, half.eyeBrowScale);
  }
  if (!mouth_) return;
  SceneObject& mouth = mouth_->Owner();
  mouth.SetLocalPose(mouthRest_.position + face.mouthPos, mouthRest_.rotation * Euler(face.mouthRot));
  if (face.mouthScale != Zero) mouth.SetLocalScale(face.mouthScale);
  const std::size_t shapes = mouth_->mesh ? std::min(face.mouthBlendShapes.size(), mouth_->mesh->blendShapes.size()) : 0;
  for (std::size_t i = 0; i < shapes; ++i) mouth_->SetBlendWeight(static_cast<int>(i), face.mouthBlendShapes[i]);
}

void Face::ShowEyes() {
  for (const int side : {0, 1}) {
    const FaceExpression::Side half = CurrentExpression().SideOf(side);
    Place(PartOf(Part::Eye, side), half.eyePos, half.eyeRot, half.eyeScale);
    Turn(PartOf(Part::EyeBall, side), half.eyeBallRot);
    Turn(PartOf(Part::UpperLid, side), half.upperLidRot);
    Turn(PartOf(Part::LowerLid, side), half.lowerLidRot);
  }
}

}  // namespace Doduva
