/*
 * Pulls the drawn points of a coil towards the bodies it binds, in two passes. Draw measures the
 * way to the colliders at every fourth point and takes away a share of the gap; LayOnClothes then
 * corrects every second point against the clothes as they are seen. Both keep their moves from
 * frame to frame and approach the wanted ones gradually, so one object has to stay with one coil.
 * DrawOnto gathers the shapes anew before each run.
 */
#include "game/throw/bola/TautCoil.h"

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/shape/SeenBody.h"
#include "game/throw/bundle/IClusterBindMember.h"

namespace Doduva::Bola {

namespace {

// Ropes are drawn in at every so many points; those between go along.
std::size_t CountEvery(std::size_t stride, std::span<const Vec3> coil) {
  // Rounds up, so that the last point is measured too: 10 points at a stride of 4 give 4
  // measurements, at 0, 4, 8 and 9. The coil mustn't be empty, or size() - 1 wraps round.
  return (coil.size() - 1 + stride - 1) / stride + 1;
}

// Point 6 at a stride of 4 gets half of moves[1] and half of moves[2]. The min keeps the last
// point inside the list where it falls on a multiple of the stride.
void MoveEvery(std::size_t stride, std::span<Vec3> coil, const std::vector<Vec3>& moves) {
  for (std::size_t i = 0; i < coil.size(); ++i)
    coil[i] += Lerp(moves[i / stride], moves[std::min(i / stride + 1, moves.size() - 1)],
                    static_cast<float>(i % stride) / static_cast<float>(stride));
}

// The same at any frame rate: a haste of 20 covers about 0.28 of the way in 1/60 s, and two such
// steps cover 0.49, as one of 1/30 s does.
float ShareOfWay(float haste, float seconds) { return 1 - std::exp(-haste * seconds); }  // haste: 1/s

}  // namespace

BodyShape::BodyShape(const Collider& collider, const Pose& drawn, const Pose& simulated, float clothes)
    : collider(&collider), drawn(drawn), simulated(simulated), clothes(clothes) {
  const Bounds bounds = collider.WorldBounds();
  // The bounds belong to the simulated pose, so their centre is carried over to the drawn one.
  // Half the box's diagonal as radius holds the whole box, however it is turned.
  centre = drawn.ToWorld(simulated.ToLocal(bounds.center));
  radius = Length(bounds.extents);
}

// The collider only knows its simulated pose: the point goes there, is answered, and the answer
// comes back to where the body is drawn.
Vec3 BodyShape::ClosestTo(Vec3 point) const {
  return drawn.ToWorld(simulated.ToLocal(collider->ClosestPoint(simulated.ToWorld(drawn.ToLocal(point)))));
}

TautCoil::Way TautCoil::WayToBody(Vec3 point) {
  Way way;
  float distance = Infinity;  // to the clothes
  nearest_.Find(body.size(), [&](std::size_t i) {
    const BodyShape& shape = body[i];
    // The sphere can't be farther than the shape in it, so a shape whose sphere is no nearer than
    // the best so far is passed over without asking its collider.
    if (Distance(point, shape.centre) - shape.radius - shape.clothes >= distance) return false;
    const Vec3 toBody = shape.ClosestTo(point) - point;
    const float its = Length(toBody) - shape.clothes;
    if (its >= distance) return false;
    way = {toBody, shape.clothes};
    distance = its;
    return true;
  });
  return way;
}

void TautCoil::Draw(std::span<Vec3> coil, float share, Vec3 axis) {
  if (coil.empty() || body.empty()) return;
  constexpr std::size_t Stride = 4;
  constexpr float Haste = 20;  // 1/s: between two limbs a point would jump from one to the other
  const std::size_t last = coil.size() - 1;
  shifts_.resize(CountEvery(Stride, coil));
  const float step = ShareOfWay(Haste, Time::Delta());
  for (std::size_t i = 0; i < shifts_.size(); ++i) {
    const auto [way, farthest] = WayToBody(coil[std::min(i * Stride, last)]);
    const Vec3 along = Project(way, axis);
    const float gap = Length(way);
    // Ends at the clothes, not at the body: with a gap of 0.3, clothes of 0.1 and a full share it
    // goes 2/3 of the way, 0.2. Of the part along the axis no more than twice the clothes is taken
    // out, so a point far past the body's end still comes back to it.
    const Vec3 wanted =
        gap > farthest ? (way - ClampLength(along, 2 * farthest)) * (share * (1 - farthest / gap)) : Zero;
    shifts_[i] = Lerp(shifts_[i], wanted, step);
  }
  MoveEvery(Stride, coil, shifts_);
}

void TautCoil::AddThing(IClusterBindMember* thing) {
  constexpr float Near = 0.05f;  // m
  const Rigidbody* its = thing ? thing->ClusterAnchorBody() : nullptr;
  if (!its) return;
  const SceneObject& object = its->Owner();
  // Colliders of other bodies among the children move by their own poses, and triggers have no
  // surface to lie on.
  for (const Collider* collider : object.AllInChildren<Collider>())
    if (collider->Body() == its && !collider->IsTrigger())
      body.push_back({*collider, {object.Position(), object.Rotation()}, {its->Position(), its->Rotation()}, Near});
}

void TautCoil::LayOnClothes(std::span<Vec3> coil, float share) {
  if (coil.size() < 2 || seen_.empty()) return;
  constexpr std::size_t Stride = 2;
  constexpr float Farthest = 0.15f;  // m
  constexpr float Even = 30;         // 1/s: a rope has no kinks,
  constexpr float Calm = 15;         // 1/s: and doesn't tremble
  for (SeenBody* person : seen_) person->Follow();
  const std::size_t last = coil.size() - 1;
  moves_.resize(CountEvery(Stride, coil));
  laid_.resize(moves_.size());
  // Measured from where the rope lies with its moves so far. What is still missing is added to
  // them, so they come to rest once nothing is.
  for (std::size_t i = 0; i < moves_.size(); ++i) laid_[i] = coil[std::min(i * Stride, last)] + moves_[i];
  isOddFrame_ = !isOddFrame_;  // each has its turn in every second frame
  for (std::size_t i = isOddFrame_; i < moves_.size(); i += 2)
    moves_[i] = ClampLength(moves_[i] + WayOntoClothes(i, 2 * Time::Delta()) * share, Farthest);
  const float even = ShareOfWay(Even, Time::Delta());
  // The two ends have a neighbour on one side only and are left out.
  for (std::size_t i = 1; i + 1 < moves_.size(); ++i)
    moves_[i] = Lerp(moves_[i], (moves_[i - 1] + moves_[i + 1]) * 0.5f, even);
  drawnMoves_.resize(moves_.size());
  const float calm = ShareOfWay(Calm, Time::Delta());
  for (std::size_t i = 0; i < moves_.size(); ++i) drawnMoves_[i] = Lerp(drawnMoves_[i], moves_[i], calm);
  MoveEvery(Stride, coil, drawnMoves_);
}

// In so many seconds: out of the clothes, or down to them where the rope is bent in the air. Straight between two limbs
// it is taut, and what lies deep passes below on purpose: between legs, under a hem.
Vec3 TautCoil::WayOntoClothes(std::size_t i, float seconds) const {
  constexpr float Rope = 0.022f, Shallow = 0.08f, Deep = 0.13f;  // m
  constexpr float Out = 20, In = 8;                              // 1/s
  ClothesMap::Place nearest;
  for (SeenBody* person : seen_) nearest = person->Nearest(laid_[i], nearest);
  const float depth = Rope - nearest.above;
  // Full up to a depth of 0.08, half at 0.105, nothing from 0.13 on.
  if (depth > 0)
    return nearest.out * (depth * (1 - SmoothStep01(InverseLerp(Shallow, Deep, depth))) * ShareOfWay(Out, seconds));
  constexpr std::size_t Beside = 4;
  const Vec3 before = laid_[i - std::min(i, Beside)], after = laid_[std::min(i + Beside, laid_.size() - 1)];
  // Positive where the rope bulges away from the clothes beyond the straight line between its
  // neighbours. It sinks by twice that at most, and never by more than the gap: 0.05 above its
  // place with a bend of 0.01, it aims 0.02 lower.
  const float bend = Dot(laid_[i] - (before + after) * 0.5f, nearest.out);
  return nearest.out * -std::min(std::max(bend, 0.0f) * 2, -depth) * ShareOfWay(In, seconds);
}

}  // namespace Doduva::Bola
