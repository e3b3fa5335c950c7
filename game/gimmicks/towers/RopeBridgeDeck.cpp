/*
 * Moves a row of planks, draws its ropes and breaks it once. OnCreate records where the planks
 * rest; OnFrame puts sway and roll on top of those poses, and OnLateFrame draws the ropes through
 * the planks wherever they are. Collapse ends the motions, gives the planks to physics and hinges
 * them into two chains. From then on split_ is above 0, which keeps new motions out and parts the
 * ropes.
 */
#include "game/gimmicks/towers/RopeBridgeDeck.h"

#include "engine/core/Time.h"
#include "engine/physics/Joint.h"
#include "engine/picture/Renderer.h"
#include "game/gimmicks/GimmickVehicleKit.h"

namespace Doduva {

COMPONENT(RopeBridgeDeck);

// ---- Planks and ropes ----------------------------------------------------------------------------

void RopeBridgeDeck::OnCreate() {
  // Goes first: later loops use the planks unchecked, and rest_[i] has to belong to planks[i].
  std::erase(planks, nullptr);
  const Vec3 halfPlank = Vec3(2 * deckHalfWidth, plankThickness, plankLength) * 0.5f;
  for (const auto& plank : planks) {
    const SceneObject& object = plank->Owner();
    rest_.push_back({object.LocalPosition(), object.LocalRotation()});
    const Bounds size{Owner().PointToLocal(object.Position()), halfPlank};
    if (rest_.size() == 1)
      bounds_ = size;
    else
      bounds_.Include(size);
  }
  for (auto& rope : ropes_) {
    rope = &(new SceneObject("Rope", &Owner()))->Add<LineRenderer>();
    rope->width = ropeWidth;
    rope->cornerVertices = rope->capVertices = 2;
    if (ropeMaterial) rope->SetMaterial(ropeMaterial);
  }
}

int RopeBridgeDeck::PlankIndexAt(Vec3 point) const {
  const auto away = [&](const Ref<Rigidbody>& plank) {
    return std::abs(Owner().PointToLocal(plank->Owner().Position()).z - Owner().PointToLocal(point).z);
  };
  // Only the distance along z counts; of two equally near planks the lower index wins.
  const auto nearest =
      std::min_element(planks.begin(), planks.end(), [&](const auto& a, const auto& b) { return away(a) < away(b); });
  return planks.empty() ? -1 : static_cast<int>(nearest - planks.begin());
}

Vec3 RopeBridgeDeck::PlankPoint(int index, int side, float height) const {
  return planks[static_cast<std::size_t>(index)]->Owner().PointToWorld(
      {static_cast<float>(side) * deckHalfWidth, height, 0});
}

float RopeBridgeDeck::RailHeight(int index) const {
  if (PlankCount() < 2) return railHeightEnd;
  // A parabola, with u from -1 to 1. With 11 planks, 1 m at the ends and a sag of 0.35, plank 0 is
  // at 1 m, plank 2 (u = -0.6) at 0.776 and plank 5 (u = 0) at 0.65.
  const float u = 2 * static_cast<float>(index) / static_cast<float>(PlankCount() - 1) - 1;
  return railHeightEnd - railSag * (1 - u * u);
}

void RopeBridgeDeck::OnLateFrame() {
  if (planks.empty()) return;
  for (const int side : {-1, 1}) {
    // Slots 0 to 3 belong to side -1, 4 to 7 to side 1: two for the deck rope, then two for the
    // rail.
    const std::size_t first = side < 0 ? 0 : 4;
    DrawRope(first, side, false);
    DrawRope(first + 2, side, true);
  }
}

// Whole, or in two pieces. A rail is tied to every other plank.
void RopeBridgeDeck::DrawRope(std::size_t first, int side, bool isRail) {
  std::array<std::vector<Vec3>, 2> halves;
  const auto addPost = [&](const Ref<SceneObject>& post, std::vector<Vec3>& half) {
    if (post) half.push_back(post->PointToWorld({0, isRail ? railHeightEnd : deckRopeLift, 0}));
  };
  addPost(side < 0 ? nearPostL : nearPostR, halves[0]);
  for (int i = 0; i < PlankCount(); ++i) {
    // While the bridge holds, all points go into the first half and the second rope gets none.
    std::vector<Vec3>& half = halves[IsCollapsed() && i >= split_ ? 1 : 0];
    const Vec3 point = isRail ? RailPoint(i, side) : PlankPoint(i, side, deckRopeLift);
    half.push_back(point);
    // Down to the deck rope and back up, so that one line draws both the rail and its ties.
    if (isRail && i % 2 == 1) half.insert(half.end(), {PlankPoint(i, side, deckRopeLift), point});
  }
  addPost(side < 0 ? farPostL : farPostR, halves[IsCollapsed() ? 1 : 0]);
  for (const std::size_t half : {0, 1})
    ropes_[first + half]->SetPoints(halves[half].data(), static_cast<int>(halves[half].size()));
}

// ---- Motions -------------------------------------------------------------------------------------

float RopeBridgeDeck::SwayOffset(float t, float seconds, float amplitude, float along01) {
  constexpr float frequency = 1.6f;  // Hz
  if (t < 0 || t >= seconds) return 0;
  // Fades evenly and is 0 at both ends of the bridge. With 0.3 m over 2.2 s, the middle is about
  // 0.28 m out at 0.16 s.
  return (1 - t / seconds) * amplitude * std::sin(2 * Pi * frequency * t) * std::sin(Pi * Clamp01(along01));
}

float RopeBridgeDeck::TiltAngle(float t, float rise, float hold, float fall, float degrees) {
  if (t < 0) return 0;
  if (t < rise) return SmoothStep01(t / rise) * degrees;
  // The clamp gives 0 during the hold. With 0.5 s up, 1.4 s of hold, 1 s down and 38 degrees, it
  // is 38 at 1 s and 19 at 2.4 s.
  return degrees * (1 - Clamp01((t - rise - hold) / std::max(fall, 1e-4f)));
}

void RopeBridgeDeck::Sway(float amplitude, float seconds) {
  if (!IsCollapsed()) sway_ = {Time::Now(), amplitude, std::max(seconds, 0.1f)};
}

void RopeBridgeDeck::Tilt(int side, float degrees, float riseSeconds, float holdSeconds, float fallSeconds) {
  if (IsCollapsed()) return;
  tilt_ = {Time::Now(),
           side >= 0 ? 1.0f : -1.0f,
           degrees,
           std::max(riseSeconds, 0.0f),
           std::max(holdSeconds, 0.0f),
           std::max(fallSeconds, 0.05f)};
}

void RopeBridgeDeck::OnFrame() {
  constexpr float bank = 25;  // degrees for each m to the side
  if (!IsSwaying() && !IsTilting()) return;
  const float swayed = Time::Now() - sway_.start, tilted = Time::Now() - tilt_.start;
  // Ended before the loop, which then runs once more without this offset; otherwise the planks
  // would stay where the last frame left them.
  if (swayed >= sway_.seconds) sway_.start = -1;
  if (tilted >= tilt_.rise + tilt_.hold + tilt_.fall) tilt_.start = -1;
  for (std::size_t i = 0; i < planks.size(); ++i) {
    const float along = planks.size() == 1 ? 0.5f : static_cast<float>(i) / static_cast<float>(planks.size() - 1);
    const float sway = IsSwaying() ? SwayOffset(swayed, sway_.seconds, sway_.amplitude, along) : 0;
    const float angle = IsTilting() ? TiltAngle(tilted, tilt_.rise, tilt_.hold, tilt_.fall, tilt_.degrees) : 0;
    // Tilt is full in the middle and none at the ends; 0.2 m of sway banks a plank by 5 degrees.
    const float roll = -std::sin(Pi * along) * tilt_.side * angle - bank * sway;
    planks[i]->Owner().SetLocalPose(rest_[i].position + Right * sway, rest_[i].rotation * AngleAxis(roll, Forward));
  }
}

void RopeBridgeDeck::StandStill() {
  sway_.start = tilt_.start = -1;
  for (std::size_t i = 0; i < planks.size(); ++i) planks[i]->Owner().SetLocalPose(rest_[i].position, rest_[i].rotation);
}

// ---- The end -------------------------------------------------------------------------------------

void RopeBridgeDeck::Hang(int index, Vec3 point, Rigidbody* from) {
  SceneObject& plank = planks[static_cast<std::size_t>(index)]->Owner();
  auto& hinge = plank.Add<HingeJoint>();
  hinge.SetAnchor(plank.PointToLocal(point));
  hinge.SetConnected(from);
}

void RopeBridgeDeck::Collapse(int at) {
  const int last = PlankCount() - 1;
  if (IsCollapsed() || last < 1) return;
  // The hinge points are taken from the planks' positions, so these must be back at rest first.
  StandStill();
  // Leaves at least one plank on each side, and keeps split_ above 0, which IsCollapsed goes by: 0
  // becomes 1.
  split_ = Clamp(at, 1, last);
  for (const auto& plank : planks) {
    plank->SetMass(plankMass);
    GimmickVehicleKit::MakeDynamic(plank.get(), Zero);
  }
  const auto position = [&](int i) { return planks[static_cast<std::size_t>(i)]->Owner().Position(); };
  const Vec3 halfStep = (position(1) - position(0)) * 0.5f;
  Hang(0, position(0) - halfStep, nullptr);
  // With 10 planks and a split at 4, planks 1 to 3 and 5 to 9 each hang on the one before; the
  // missing hinge between 3 and 4 is the break.
  for (int i = 1; i <= last; ++i)
    if (i != split_) Hang(i, (position(i - 1) + position(i)) * 0.5f, planks[static_cast<std::size_t>(i - 1)].get());
  Hang(last, position(last) + halfStep, nullptr);
}

}  // namespace Doduva
