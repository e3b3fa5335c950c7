/*
 * Carries a coil along with a body by describing its points relative to a smooth line through the
 * body's nodes. TryBake lays that line and stores the points against it; TryUpdate reads the nodes
 * again, rebuilds the line, turns it with the body's roll and puts the points back. Points can
 * also be tied to bones, which override the line: skinned ones first, attached ones last. TryBake
 * has to come before the tying, because it fills the positions that both kinds are sized by. Even
 * when it refuses the line, a skinned coil can still be updated.
 */
#include "game/throw/bola/CoilFollower.h"

#include <algorithm>

namespace Doduva::Bola {

namespace {

constexpr float StationStep = 1.0f / CoilFollower::StationsPerSegment;

Vec3 AnyPerpendicular(Vec3 unitAxis) {
  // An axis close to vertical has almost no cross product with Up, so Right takes its place.
  const Vec3 across = Cross(unitAxis, Up);
  return Normalize(LengthSquared(across) < 1e-6f ? Cross(unitAxis, Right) : across);
}

Vec3 Across(Vec3 v, Vec3 unitAxis) { return v - unitAxis * Dot(v, unitAxis); }

// Least is a squared length: a hint that nearly follows the tangent leaves nothing usable across
// it, and any perpendicular has to do.
Vec3 NormalFrom(Vec3 hint, Vec3 tangent, float least = 1e-8f) {
  const Vec3 across = Across(hint, tangent);
  return LengthSquared(across) > least ? Normalize(across) : AnyPerpendicular(tangent);
}

}  // namespace

// ---- The bind ------------------------------------------------------------------------------------

bool CoilFollower::TryBake(std::shared_ptr<ICoilFollowSource> source, const Sim::CylinderSurface& surface,
                           std::span<const Vec3> coil, Ends ends) {
  source_ = std::move(source);
  // Set before the checks, so that after a refusal the points can still be tied to bones. The
  // empty parameters tell TryUpdate that there is no line.
  positions_.assign(coil.begin(), coil.end());
  vertexParams_.clear();
  if (!source_) return false;
  const ICoilFollowSource::BodyCurve body = source_->GetBodyCurveNodes(nodes_);
  nodeCount_ = body.count;
  if (nodeCount_ < 3 || nodeCount_ > ICoilFollowSource::MaxNodes || body.rollAnchor < 0 ||
      body.rollAnchor >= nodeCount_)
    return false;

  const Vec3 chord = nodes_[static_cast<std::size_t>(nodeCount_ - 1)] - nodes_[0];
  if (Length(chord) < MinChordLength) return false;
  // The body may run either way along the surface's axis, so the smaller of both angles counts.
  // The axis is then flipped where needed, to make heights grow from the first node to the last.
  if (std::min(Angle(surface.axis, chord), Angle(surface.axis, -chord)) > AxisToleranceDeg) return false;

  Axis axis{surface.basePoint, Dot(chord, surface.axis) < 0 ? -surface.axis : surface.axis};
  for (std::size_t i = 0; i < static_cast<std::size_t>(nodeCount_); ++i) {
    axis.nodeHeights[i] = Dot(nodes_[i] - axis.base, axis.direction);
    // Heights must rise by more than 0.01 from node to node; 0, 0.3, 0.305 fails at the third.
    // This turns away a curled body and keeps GlobalParamFromZ from dividing by zero. The negated
    // form also rejects NaN.
    if (i > 0 && !(axis.nodeHeights[i] > axis.nodeHeights[i - 1] + 0.01f)) return false;
  }

  // Neighbouring segments share a station, and the extra one is the last node itself.
  stationCount_ = (nodeCount_ - 1) * StationsPerSegment + 1;
  BuildStations(source_->CoilRollReference() * Right);
  anchorStation_ = body.rollAnchor * StationsPerSegment;
  // The anchor's normal as the body's roll reference sees it. TurnWithBody later compares the two
  // to find how far the body has rolled.
  rollRefLocal_ = Inverse(source_->CoilRollReference()) * stations_[static_cast<std::size_t>(anchorStation_)].normal;
  lastRollPhi_ = 0;

  vertexParams_.reserve(coil.size() + 2);
  for (const Vec3& point : coil) vertexParams_.push_back(ParameterizeVertex(point, axis));
  // The two ends stand behind the coil's points, A before B; TryUpdate relies on that order.
  vertexParams_.push_back(ParameterizeVertex(ends.a, axis));
  vertexParams_.push_back(ParameterizeVertex(ends.b, axis));
  return true;
}

float CoilFollower::GlobalParamFromZ(float z, const Axis& axis) const {
  const auto& heights = axis.nodeHeights;
  const auto last = static_cast<std::size_t>(nodeCount_ - 1);
  if (z <= heights[0]) return 0;
  if (z >= heights[last]) return static_cast<float>(last);
  std::size_t segment = 0;
  while (segment < last - 1 && heights[segment + 1] < z) ++segment;
  return static_cast<float>(segment) + (z - heights[segment]) / (heights[segment + 1] - heights[segment]);
}

CoilFollower::VertexParam CoilFollower::ParameterizeVertex(Vec3 point, const Axis& axis) const {
  const float z = Dot(point - axis.base, axis.direction);
  const float along = GlobalParamFromZ(z, axis) * StationsPerSegment;
  VertexParam place;
  // Stops one short of the last station, so that there is a next one to blend with; the very end
  // is reached with a share of 1.
  place.station = Clamp(FloorToInt(along), 0, stationCount_ - 2);
  place.share = Clamp01(along - static_cast<float>(place.station));

  const Frame frame = EvalFrame(place.station, place.share);
  place.offset = frame.ToLocal(point - frame.position);
  const float onBody = Clamp(z, axis.nodeHeights[0], axis.nodeHeights[static_cast<std::size_t>(nodeCount_ - 1)]);
  // The way from the body's line to the straight axis of the bind at this height. Subtracting it
  // in Reconstruct centres the coil on the line instead of on that axis.
  place.recenterDelta = frame.ToLocal(axis.base + axis.direction * onBody - frame.position);
  return place;
}

// ---- The line along the body -----------------------------------------------------------------------

// A smooth curve through the nodes. Its normals are carried from station to station, so that it doesn't twist.
void CoilFollower::BuildStations(Vec3 firstNormalHint) {
  for (int i = 0; i < stationCount_; ++i) {
    // The last station would begin a segment that doesn't exist, so it counts as the end of the
    // last one, with t at 1.
    const int segment = std::min(i / StationsPerSegment, nodeCount_ - 2);
    const float t = static_cast<float>(i - segment * StationsPerSegment) * StationStep;
    const auto node = [&](int index) { return nodes_[static_cast<std::size_t>(index)]; };
    const Vec3 p1 = node(segment), p2 = node(segment + 1);
    // At either end the missing neighbour is mirrored from the two nodes there, which continues
    // the curve straight.
    const Vec3 p0 = segment >= 1 ? node(segment - 1) : p1 * 2.0f - p2;
    const Vec3 p3 = segment + 2 < nodeCount_ ? node(segment + 2) : p2 * 2.0f - p1;
    const Vec3 a = p2 - p0, b = p0 * 2.0f - p1 * 5.0f + p2 * 4.0f - p3, c = p1 * 3.0f - p0 - p2 * 3.0f + p3;

    Station& station = stations_[static_cast<std::size_t>(i)];
    const Station* before = i > 0 ? &stations_[static_cast<std::size_t>(i - 1)] : nullptr;
    // A Catmull-Rom curve: t of 0 gives p1 and t of 1 gives p2, so it passes through the nodes.
    station.position = (p1 * 2.0f + a * t + b * (t * t) + c * (t * t * t)) * 0.5f;
    const Vec3 way = Lerp(a, p3 - p1, t);  // the curve's own turns back between nodes that lie close together
    station.tangent = LengthSquared(way) > 1e-10f ? Normalize(way) : before ? before->tangent : Up;
    // Taking the previous normal and removing its part along the new tangent turns it no more than
    // the bend demands.
    station.normal = NormalFrom(before ? before->normal : firstNormalHint, station.tangent);
  }
}

void CoilFollower::TurnWithBody() {
  const Station& anchor = stations_[static_cast<std::size_t>(anchorStation_)];
  const Vec3 wanted = Across(source_->CoilRollReference() * rollRefLocal_, anchor.tangent);
  if (LengthSquared(wanted) > 1e-8f) lastRollPhi_ = SignedAngle(anchor.normal, Normalize(wanted), anchor.tangent);
  if (std::abs(lastRollPhi_) <= 1e-4f) return;
  // The same angle for the whole line, but each station turns about its own tangent, so normals
  // stay perpendicular.
  for (Station& station : std::span(stations_).first(static_cast<std::size_t>(stationCount_)))
    station.normal = AngleAxis(lastRollPhi_, station.tangent) * station.normal;
}

CoilFollower::Frame CoilFollower::EvalFrame(int station, float share) const {
  const Station& from = stations_[static_cast<std::size_t>(station)];
  const Station& to = stations_[static_cast<std::size_t>(std::min(station + 1, stationCount_ - 1))];
  Frame frame;
  frame.position = Lerp(from.position, to.position, share);
  const Vec3 tangent = Lerp(from.tangent, to.tangent, share);
  frame.tangent = LengthSquared(tangent) > 1e-10f ? Normalize(tangent) : from.tangent;
  // Blending two normals leaves them neither of unit length nor quite across the blended tangent;
  // both are restored before the binormal is built from them.
  frame.normal = NormalFrom(Lerp(from.normal, to.normal, share), frame.tangent, 1e-10f);
  frame.binormal = Cross(frame.tangent, frame.normal);
  return frame;
}

// ---- Every frame -------------------------------------------------------------------------------------

std::optional<CoilFollower::Ends> CoilFollower::TryUpdate(float recenterWeight, float radialCinch) {
  // Another number of nodes than at the bind can't be matched to the stored stations. The
  // positions are left as they were, so the caller can still freeze the last shape.
  if (!source_ || source_->GetBodyCurveNodes(nodes_).count != nodeCount_) return std::nullopt;
  const bool hasLine = !vertexParams_.empty();
  if (hasLine) {
    // Last frame's first normal is the hint, passed by value because its station is overwritten.
    // It has been turned already, so TurnWithBody measures the roll from there.
    BuildStations(stations_[0].normal);
    TurnWithBody();
    for (std::size_t i = 0; i < positions_.size(); ++i)
      positions_[i] = Reconstruct(vertexParams_[i], recenterWeight, radialCinch);
  }
  ApplySkinnedVertices();
  ApplyAttachedVertices();
  // Without a line the coil's own first and last points serve as ends, which requires at least one
  // point.
  if (!hasLine) return Ends{positions_.front(), positions_.back()};
  // The ends follow the recentring but are not cinched.
  return Ends{Reconstruct(vertexParams_[vertexParams_.size() - 2], recenterWeight, 0),
              Reconstruct(vertexParams_.back(), recenterWeight, 0)};
}

Vec3 CoilFollower::Reconstruct(const VertexParam& place, float recenterWeight, float radialCinch) const {
  const Frame frame = EvalFrame(place.station, place.share);
  Vec3 offset = place.offset - place.recenterDelta * recenterWeight;
  // Distance from the line, leaving out the part along it. A radius of 0.2 with a cinch of 0.05
  // keeps 0.75 of the offset; a larger cinch stops at the line and doesn't push the point through
  // to the other side.
  const float radius = std::sqrt(offset.y * offset.y + offset.z * offset.z);
  if (radialCinch > 0 && radius > 1e-4f) {
    const float kept = std::max(radius - radialCinch, 0.0f) / radius;
    offset.y *= kept;
    offset.z *= kept;
  }
  return frame.position + frame.ToWorld(offset);
}

// ---- Points tied to bones ------------------------------------------------------------------------------

int CoilFollower::SkinVertices(BonePoseProvider provider, std::span<const int> bones, std::span<const float> weights,
                               int influences, std::span<const Vec3> coil) {
  skin_.clear();
  skinnedCount_ = 0;
  if (!provider || influences <= 0) return 0;

  const auto each = static_cast<std::size_t>(influences);
  const std::size_t count = std::min(positions_.size(), coil.size());
  // One block of influences for each position, filled or not, so that ApplySkinnedVertices can
  // walk both in step.
  skin_.resize(positions_.size() * each);
  for (std::size_t i = 0; i < count; ++i) {
    bool isSkinned = false;
    // The arrays are flat: with 4 influences, point 2 owns entries 8 to 11. Arrays that are too
    // short just leave later points unskinned.
    for (std::size_t k = i * each; k < (i + 1) * each && k < bones.size() && k < weights.size(); ++k) {
      if (bones[k] < 0 || weights[k] <= 0) continue;
      const std::optional<Pose> pose = provider(bones[k]);
      if (!pose) continue;
      skin_[k] = {bones[k], weights[k], pose->ToLocal(coil[i])};
      isSkinned = true;
    }
    // Counts points with at least one usable bone; BoundRope compares this to the number of
    // points.
    skinnedCount_ += isSkinned;
  }
  if (skinnedCount_ == 0) skin_.clear();
  skinPose_ = std::move(provider);
  skinInfluences_ = influences;
  return skinnedCount_;
}

void CoilFollower::ApplySkinnedVertices() {
  if (skin_.empty()) return;
  const Influence* influence = skin_.data();
  for (Vec3& position : positions_) {
    Vec3 sum{};
    float weight = 0;
    // The pointer advances in the loop's head, so a skipped influence still moves it on.
    for (int j = 0; j < skinInfluences_; ++j, ++influence) {
      if (influence->bone < 0) continue;
      const std::optional<Pose> pose = skinPose_(influence->bone);
      if (!pose) continue;
      sum += pose->ToWorld(influence->local) * influence->weight;
      weight += influence->weight;
    }
    // Divides by the weights found now, so a missing bone leaves its share to the others: 0.6 and
    // 0.2 count as 0.75 and 0.25. With none found the point keeps the place it had.
    if (weight > 1e-6f) position = sum / weight;
  }
}

int CoilFollower::AttachVertices(BonePoseProvider provider, std::span<const int> boneOf, std::span<const Vec3> coil,
                                 std::span<const Vec3> targets) {
  attachments_.clear();
  attachedCount_ = 0;
  if (!provider) return 0;

  attachments_.resize(positions_.size());
  const std::size_t count = std::min({positions_.size(), boneOf.size(), coil.size()});
  for (std::size_t i = 0; i < count; ++i) {
    if (boneOf[i] < 0) continue;
    const std::optional<Pose> pose = provider(boneOf[i]);
    if (!pose) continue;
    // A point without a target of its own is tied where it lies and has no way to slide.
    const Vec3 target = i < targets.size() ? targets[i] : coil[i];
    // Target and remaining way are both kept in the bone's space, so the slide turns with the
    // limb.
    attachments_[i] = {boneOf[i], pose->ToLocal(target), Inverse(pose->rotation) * (coil[i] - target)};
    ++attachedCount_;
  }
  if (attachedCount_ == 0) attachments_.clear();
  attachPose_ = std::move(provider);
  return attachedCount_;
}

// Gives -1 for an index out of range as well as when nothing is attached.
int CoilFollower::AttachedBoneOf(int vertex) const {
  return vertex >= 0 && static_cast<std::size_t>(vertex) < attachments_.size()
             ? attachments_[static_cast<std::size_t>(vertex)].bone
             : -1;
}

void CoilFollower::ApplyAttachedVertices() {
  // A blend of 0 leaves the point at its place from the bind, relative to the bone, and 1 puts it
  // on the target; 0.25 leaves three quarters of the way.
  const float left = 1 - Clamp01(attachBlend);
  for (std::size_t i = 0; i < attachments_.size(); ++i) {
    const Attachment& one = attachments_[i];
    if (one.bone < 0) continue;
    // If the bone has no pose now, the point stays where the line or the skinning put it.
    if (const std::optional<Pose> pose = attachPose_(one.bone))
      positions_[i] = pose->ToWorld(one.target + one.from * left);
  }
}

}  // namespace Doduva::Bola
