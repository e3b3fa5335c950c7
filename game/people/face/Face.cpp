/*
 * An expression is turned into an array of local places, one slot for each part, which Put writes
 * to the scene objects, while ShowMouth writes the mouth's blend weights. SetCurrentFaceParam does
 * this at once; SetExpressionPoseBlended stores a start and a goal, and AdvanceExpressionBlend
 * goes from one to the other frame by frame. The current expression changes when a blend begins,
 * not when it ends. OnCreate has to find the parts first, and a part that isn't there is skipped
 * from then on.
 */
#include "game/people/face/Face.h"

#include "engine/core/Log.h"
#include "engine/core/Tween.h"
#include "engine/picture/Renderer.h"
#include "game/people/face/FaceExpressionSet.h"
#include "game/people/face/RagdollFaceExpression.h"

namespace Doduva {

COMPONENT(Face);

namespace {
constexpr std::array Sides{"Left", "Right"};
// In the order of Face::Part.
constexpr std::array Paths{"EyeBrows/{0}Brow", "Eyes/{0}Eye", "Eyes/{0}Eye/{0}Eye_Ball", "Eyes/{0}Eye/{0}Eye_UpperLid",
                           "Eyes/{0}Eye/{0}Eye_LowerLid"};

// A zero vector stands for "not given", so a scale of exactly zero can't be asked for.
Vec3 Or(Vec3 given, Vec3 usual) { return given == Zero ? usual : given; }
}  // namespace

void Face::OnCreate() {
  const auto find = [this](const std::string& path) {
    SceneObject* part = Owner().AtPath(path);
    if (!part) Log::Warning(fmt::format("[Face] {}: 子階層に '{}' が見つかりません", Owner().Name(), path), this);
    return part;
  };
  // SlotOf puts left and right side by side: brows in 0 and 1, eyes in 2 and 3, up to the lower
  // lids in 8 and 9. Paths is indexed by the same enum, so both orders must agree. The left ball,
  // for one, is "Eyes/LeftEye/LeftEye_Ball".
  for (const Part part : {Part::Brow, Part::Eye, Part::EyeBall, Part::UpperLid, Part::LowerLid})
    for (const int side : {0, 1})
      parts_[SlotOf(part, side)] =
          find(fmt::format(fmt::runtime(Paths[static_cast<std::size_t>(part)]), Sides[static_cast<std::size_t>(side)]));
  SceneObject* mouth = find("Mouth");
  if (!mouth) return;
  parts_[MouthSlot] = mouth;
  mouth_ = mouth->Get<SkinnedMeshRenderer>();
  // Expressions give the mouth as an offset from this pose, so it must be taken before any of them
  // has moved it.
  mouthRest_ = {mouth->LocalPosition(), mouth->LocalRotation()};
}

SceneObject* Face::Iris(int side) const {
  const SceneObject* ball = PartOf(Part::EyeBall, side);
  if (!ball || ball->Children().empty()) return nullptr;
  SceneObject* named = ball->Child(side == 0 ? "LeftEye_Iris" : "RightEye_Iris");
  // Without a child of the expected name the ball's first child serves as the iris.
  return named ? named : ball->Children().front();
}

void Face::ConfigureBrowPresentation(float lengthScale, float thicknessScale, float spacingScale) {
  constexpr float least = 0.01f;
  // Zero or negative factors become 0.01, so a brow neither vanishes nor flips over.
  browScale_ = {std::max(lengthScale, least), 1, std::max(thicknessScale, least)};
  browSpacing_ = std::max(spacingScale, least);
}

// ---- Where its parts are -----------------------------------------------------------------------

Face::Places Face::PlacesNow() const {
  // Slots without a part keep the default place; Put passes over them as well.
  Places places;
  for (std::size_t slot = 0; slot < Slots; ++slot)
    if (const SceneObject* part = parts_[slot].get())
      places[slot] = {part->LocalPosition(), part->LocalRotation(), part->LocalScale()};
  return places;
}

// What an expression leaves open stays as it is.
Face::Places Face::PlacesOf(const FaceExpression& pose) const {
  // Starting from the present places keeps what isn't set below, such as the positions and scales
  // of balls and lids, of which only the rotation is replaced.
  Places places = PlacesNow();
  for (const int side : {0, 1}) {
    const FaceExpression::Side half = pose.SideOf(side);
    const auto place = [&](Part part) -> Place& { return places[SlotOf(part, side)]; };
    Place& brow = place(Part::Brow);
    // Spacing stretches x alone: a brow at -0.06 with a factor of 1.5 goes to -0.09. A brow scale
    // of zero stays zero after the product, so Or then takes the scale the brow has now.
    brow = {half.eyeBrowPos * Vec3(browSpacing_, 1, 1), Euler(half.eyeBrowRot),
            Or(half.eyeBrowScale * browScale_, brow.scale)};
    place(Part::Eye) = {half.eyePos, Euler(half.eyeRot), half.eyeScale};
    place(Part::EyeBall).rotation = Euler(half.eyeBallRot);
    place(Part::UpperLid).rotation = Euler(half.upperLidRot);
    place(Part::LowerLid).rotation = Euler(half.lowerLidRot);
  }
  Place& mouth = places[MouthSlot];
  // Always reckoned from the rest pose, not from where the mouth is, so showing the same
  // expression twice doesn't move it further.
  mouth = {mouthRest_.position + pose.mouthPos, mouthRest_.rotation * Euler(pose.mouthRot),
           Or(pose.mouthScale, mouth.scale)};
  return places;
}

void Face::Put(const Places& places, std::size_t first, std::size_t end) {
  for (std::size_t slot = first; slot < end; ++slot) {
    SceneObject* part = parts_[slot].get();
    if (!part) continue;
    part->SetLocalPose(places[slot].position, places[slot].rotation);
    part->SetLocalScale(places[slot].scale);
  }
}

// Slots 2 to 9 are written, which leaves out the brows before them and the mouth after them.
void Face::ShowEyes() { Put(PlacesOf(current_), SlotOf(Part::Eye, 0), MouthSlot); }

void Face::LookAt(Vec3 point, float maxAngle) {
  constexpr float GiveUpAngleDeg = 120;  // what is further behind isn't looked for
  for (const int side : {0, 1}) {
    SceneObject* ball = PartOf(Part::EyeBall, side);
    if (!ball) continue;
    const Vec3 way = point - ball->Position();
    // Straight ahead is the parent's forward. Each call turns from there and not from where the
    // ball points now, so calls don't add up and maxAngle holds for the whole turn.
    const Quat ahead = ball->Parent()->Rotation();
    // A point nearer than 1 mm gives no usable direction. In either case the ball stays as it is.
    if (LengthSquared(way) < 1e-6f || Angle(ahead * Forward, way) > GiveUpAngleDeg) continue;
    // With a maxAngle of 25, a point 80 degrees aside turns the eye by 25. A running blend writes
    // the balls each frame, so a look lasts only if it is set after that.
    ball->SetRotation(RotateTowards(ahead, FromToRotation(ahead * Forward, way) * ahead, maxAngle));
  }
}

FaceExpression Face::CaptureCurrentFaceParam() const {
  const Places places = PlacesNow();
  const auto half = [&](int side) {
    const auto place = [&](Part part) { return places[SlotOf(part, side)]; };
    const auto turn = [&](Part part) { return EulerAngles(place(part).rotation); };
    const Place brow = place(Part::Brow), eye = place(Part::Eye);
    FaceExpression::Side captured{brow.position, turn(Part::Brow), brow.scale,
                                  eye.position,  turn(Part::Eye),  eye.scale};
    captured.eyeBallRot = turn(Part::EyeBall);
    captured.upperLidRot = turn(Part::UpperLid);
    captured.lowerLidRot = turn(Part::LowerLid);
    return captured;
  };
  FaceExpression pose{.type = current_.type, .left = half(0), .right = half(1)};
  // The reverse of what PlacesOf does: the rest pose is taken out again. The shapes are stored
  // without the share yielded to speech.
  const Place& mouth = places[MouthSlot];
  pose.mouthPos = mouth.position - mouthRest_.position;
  pose.mouthRot = EulerAngles(Inverse(mouthRest_.rotation) * mouth.rotation);
  pose.mouthScale = mouth.scale;
  pose.mouthBlendShapes = mouthShapes_;
  return pose;
}

void Face::MirrorPose(bool leftToRight) {
  constexpr Vec3 across{-1, 1, 1}, turned{1, -1, -1};
  const int from = leftToRight ? 0 : 1;
  Places places = PlacesNow();
  for (const Part part : {Part::Brow, Part::Eye, Part::EyeBall, Part::UpperLid, Part::LowerLid}) {
    // Without a part to copy from, its slot holds just the default place, which would spoil the
    // other side.
    if (!PartOf(part, from)) continue;
    const Place& model = places[SlotOf(part, from)];
    // Mirrored across x: a brow at x -0.06 turned by (-32, -24, 4) becomes one at 0.06 turned by
    // (-32, 24, -4).
    places[SlotOf(part, 1 - from)] = {
        model.position * across,
        part == Part::EyeBall ? model.rotation : Euler(EulerAngles(model.rotation) * turned),  // eyes look the same way
        part == Part::Brow ? model.scale * across : model.scale};
  }
  Put(places, 0, MouthSlot);
}

// ---- Expressions -------------------------------------------------------------------------------

const FaceExpression* Face::FindOwn(ExpressionType type) const {
  // The first of a type wins. The pointer leads into the vector, so it is good only until the list
  // changes.
  const auto own =
      std::find_if(expressions.begin(), expressions.end(), [&](const FaceExpression& one) { return one.type == type; });
  return own == expressions.end() ? nullptr : &*own;
}

const FaceExpression* Face::Find(ExpressionType type) const {
  // Where there is a set, the face's own list isn't asked, even if the set lacks the type.
  const FaceExpression* found = expressionSet ? expressionSet->Find(type) : FindOwn(type);
  if (!found)
    Log::Warning(fmt::format("[Face] {}: 表情 '{}' が未登録のため無視します（FaceExpressionSet を確認）",
                             Owner().Name(), ToText(type)),
                 this);
  return found;
}

std::optional<FaceExpression> Face::CaptureFacePose(const Face* face, ExpressionType type, float lidOpenDeg) {
  if (!face) return std::nullopt;
  // Unlike Find, this falls back to the face's own list when the set lacks the type, and it logs
  // no warning.
  const FaceExpression* pose = face->expressionSet ? face->expressionSet->Find(type) : nullptr;
  if (!pose) pose = face->FindOwn(type);
  if (!pose) return std::nullopt;
  return RagdollFaceExpression::WidenLids(*pose, std::max(lidOpenDeg, 0.0f));
}

void Face::SetExpression(ExpressionType type) {
  if (const FaceExpression* found = Find(type)) SetExpressionPose(*found);
}

void Face::SetExpressionBlended(ExpressionType type, float seconds) {
  if (const FaceExpression* found = Find(type)) SetExpressionPoseBlended(*found, seconds);
}

void Face::SetExpressionPose(const FaceExpression& pose) {
  current_ = pose;
  SetCurrentFaceParam(current_);
}

void Face::SetCurrentFaceParam(const FaceExpression& pose) {
  // A blend left running would write over this pose in the next frame.
  blend_.reset();
  Put(PlacesOf(pose), 0, Slots);
  mouthShapes_ = MouthOf(pose);
  ShowMouth();
}

std::vector<float> Face::MouthOf(const FaceExpression& pose) const {
  // Shapes beyond the pose's list keep their weights: 10, 20, 30 with a pose of just 50 gives 50,
  // 20, 30. An empty list leaves the mouth alone.
  std::vector<float> shapes = mouthShapes_;
  shapes.resize(std::max(shapes.size(), pose.mouthBlendShapes.size()));
  std::copy(pose.mouthBlendShapes.begin(), pose.mouthBlendShapes.end(), shapes.begin());
  return shapes;
}

void Face::ShowMouth() {
  const std::size_t count =
      mouth_ && mouth_->mesh ? std::min(mouthShapes_.size(), mouth_->mesh->blendShapes.size()) : 0;
  // A weight of 80 with a quarter yielded is shown as 60. The stored weights stay whole, so
  // yielding 0 brings the expression back.
  for (std::size_t i = 0; i < count; ++i)
    mouth_->SetBlendWeight(static_cast<int>(i), mouthShapes_[i] * (1 - mouthYielded_));
}

void Face::YieldMouth(float share) {
  mouthYielded_ = Clamp01(share);
  ShowMouth();
}

// ---- From one to the next ----------------------------------------------------------------------

void Face::SetExpressionPoseBlended(const FaceExpression& pose, float seconds) {
  // A blend's duration is thus above zero, which the division in AdvanceExpressionBlend relies on.
  if (seconds <= 0) return SetExpressionPose(pose);
  current_ = pose;
  // It starts from how the face stands now, so a blend that interrupts another goes on from
  // halfway without a jump.
  blend_ = {PlacesNow(), PlacesOf(pose), mouthShapes_, MouthOf(pose), 0, seconds};
  // The goal has at least as many shapes as the start; those added begin at 0.
  blend_->mouthFrom.resize(blend_->mouthTo.size());
}

void Face::AdvanceExpressionBlend(float seconds) {
  if (!blend_) return;
  blend_->elapsed += seconds;
  // The last step shows the expression itself, so the face ends exactly on it, and drops the
  // blend.
  if (blend_->elapsed >= blend_->duration) return SetCurrentFaceParam(current_);
  // Fast first, then slower: after 0.06 of 0.12 s the share is already 0.75.
  const float share = Eased(Ease::OutQuad, blend_->elapsed / blend_->duration);
  Places places;
  for (std::size_t slot = 0; slot < Slots; ++slot) {
    const Place &from = blend_->from[slot], &to = blend_->to[slot];
    places[slot] = {Lerp(from.position, to.position, share), Slerp(from.rotation, to.rotation, share),
                    Lerp(from.scale, to.scale, share)};
  }
  Put(places, 0, Slots);
  mouthShapes_.resize(blend_->mouthTo.size());
  for (std::size_t i = 0; i < mouthShapes_.size(); ++i)
    mouthShapes_[i] = Lerp(blend_->mouthFrom[i], blend_->mouthTo[i], share);
  ShowMouth();
}

}  // namespace Doduva
