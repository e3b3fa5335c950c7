/*
 * Moves a camera toward goals by a share of the remaining way in each update. The two fit methods
 * only set the position and target goals; ManualUpdate then swings the stored position, target and
 * up vector toward them, or Converge jumps there, and both write the pose through Place. Fitting
 * works in the camera's own axes, where z runs along the view, and turns the result back into
 * world space.
 */
#include "game/services/screen/CameraController.h"

#include "engine/picture/Camera.h"

namespace Pelko {

namespace {
// Along one axis of the screen: how far across and how far back the camera has to stand, so that the outermost points
// lie on the margins.
struct Stand {
  float across, depth;
};
// A point on the upper margin fulfils a - across = high * (z - depth), one on the lower margin the
// same with low; the two equations give across and depth. With slope 1, margins of 0.25 and points
// at 1 and -1 with z 0, high is 0.5 and low -0.5, so across is 0 and depth -2. The margins must
// sum to less than 1, or low - high is no longer negative.
Stand StandFor(const std::vector<Vec3>& seen, int axis, float slope, float highMargin, float lowMargin) {
  const auto reach = [&](float side) {
    // Captures by value, because side is gone by the time max_element calls the comparison. Of two
    // points equally far out, the nearer one ranks higher.
    return [=](const Vec3& a, const Vec3& b) { return side * a[axis] - slope * a.z < side * b[axis] - slope * b.z; };
  };
  const Vec3 highest = *std::max_element(seen.begin(), seen.end(), reach(1));
  const Vec3 lowest = *std::max_element(seen.begin(), seen.end(), reach(-1));
  const float high = (1 - 2 * highMargin) * slope, low = (2 * lowMargin - 1) * slope;  // slopes of the margins
  const float atHigh = highest[axis] - high * highest.z, atLow = lowest[axis] - low * lowest.z;
  return {(low * atHigh - high * atLow) / (low - high), (atHigh - atLow) / (low - high)};
}

float HalfSlope(const Camera& camera) { return std::tan(camera.fieldOfView * DegToRad / 2); }
}  // namespace

CameraController::CameraController(Camera& camera, SceneObject& controlled, bool processFov)
    : camera_(&camera), controlled_(&controlled), processFov_(processFov) {
  const SceneObject& eye = camera.Owner();
  // The goals start at the present pose, so nothing moves until one is changed.
  position_ = positionGoal = eye.Position();
  target_ = targetGoal = position_ + eye.Forward();
  upVector_ = upVectorGoal = eye.Up();
  fieldOfViewGoal = camera.fieldOfView;
}

void CameraController::ManualUpdate(float deltaTime) {
  if (!controlled_ || !camera_) return;
  const float share = deltaTime * stiffness;
  // Both are taken before position_ moves, or that movement would count as a turn of the view.
  // Direction and distance then swing separately, so that a wide turn doesn't pull the target
  // closer on its way.
  const Vec3 view = target_ - position_, viewGoal = targetGoal - positionGoal;
  position_ += (positionGoal - position_) * share;

  const Vec3 direction = Normalize(view);
  const Quat turn = Slerp(Quat(), FromToRotation(direction, Normalize(viewGoal)), share);
  const float distance = LerpUnclamped(Length(view), Length(viewGoal), share);
  target_ = position_ + Normalize(turn * direction) * distance;
  upVector_ += (upVectorGoal - upVector_) * share;
  Place(upVector_);
  if (processFov_) camera_->fieldOfView += (fieldOfViewGoal - camera_->fieldOfView) * share;
}

void CameraController::Converge() {
  if (!controlled_ || !camera_) return;
  position_ = positionGoal;
  target_ = targetGoal;
  upVector_ = upVectorGoal;
  camera_->fieldOfView = fieldOfViewGoal;
  Place(Up);
}

void CameraController::Place(Vec3 up) { controlled_->SetPose(position_, LookRotation(target_ - position_, up)); }

void CameraController::FitByMove(Vec3 viewDirection, const Margins& margins, const std::vector<Vec3>& points) {
  // StandFor reads the extreme points, so there must be at least one; without points the old goals
  // stay.
  if (points.empty() || !camera_) return;
  const Pose frame{camera_->Owner().Position(), LookRotation(viewDirection)};
  std::vector<Vec3> seen;
  for (const Vec3& point : points) seen.push_back(frame.ToLocal(point));

  const float slope = HalfSlope(*camera_);
  const Stand x = StandFor(seen, 0, slope * camera_->Aspect(), margins.right, margins.left);
  const Stand y = StandFor(seen, 1, slope, margins.top, margins.bottom);
  // Smaller z is further back, so the minimum satisfies both axes.
  positionGoal = frame.ToWorld({x.across, y.across, std::min(x.depth, y.depth)});
  targetGoal = positionGoal + viewDirection;
}

void CameraController::FitByMoveSphere(Vec3 viewDirection, Vec3 center, float radius, float topMargin,
                                       float bottomMargin) {
  if (!camera_) return;
  const Pose frame{center, LookRotation(viewDirection)};
  // In the plane through the centre, the sphere fills what the margins leave of the height. Radius
  // 1, top 0.3 and bottom 0.2 give halfHeight 2 and height 0.2: the view spans -1.8 to 2.2, with
  // 1.2 free above and 0.8 below.
  const float slope = HalfSlope(*camera_), halfHeight = radius / (1 - bottomMargin - topMargin);
  const float height = (topMargin - bottomMargin) * halfHeight;
  const float distance = std::max(halfHeight / slope, radius / (camera_->Aspect() * slope));
  positionGoal = frame.ToWorld({0, height, -distance});
  targetGoal = frame.ToWorld({0, height, 0});
}

}  // namespace Pelko
