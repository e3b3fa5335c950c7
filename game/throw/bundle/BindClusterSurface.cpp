// The surface on which the rope winds round a bundle: the line that a stretched band takes round its members and their
// pillar or beam.
#include <algorithm>
#include <numeric>

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

using Sim::ClusterHullBuilder;
using Sim::CylinderSurface;

namespace {
constexpr float PillarMargin = 0.05f;  // m, of the rope round the pillar
constexpr auto Bins = static_cast<std::size_t>(ClusterHullBuilder::ThetaBins);
}  // namespace

// Renews the frame, then lays either an outline or a plain cylinder round it. The new pose is
// stored only after PresentFrame has run, an order that ReleaseMember keeps too. Without any rows
// there is no outline to build, so the cylinder serves.
CylinderSurface BindCluster::ComposeSurface() {
  const Pose followed = FollowedPose();
  wrapFrame_ = PresentFrame();  // who is bound already may be falling
  framePose_ = followed;
  if (!HasPillar()) KeepAboveFeet();
  return config_->clusterHullSurfaceEnabled && wrapFrame_.RowCount() > 0 ? ComposeHullSurface()
                                                                         : ComposeUniformSurface();
}

// One may be drawn off a ledge while another still stands on it: the rope winds round the legs of both.
void BindCluster::KeepAboveFeet() {
  constexpr float tilted = 30, ankle = 0.1f;  // degrees, m
  // In a bundle that has tilted further, height no longer tells feet from hips. The check for rows
  // also guards RowCenter(0) below.
  if (wrapFrame_.RowCount() == 0 || Angle(wrapFrame_.axis, Up) > tilted) return;
  float highestFoot = -Infinity, lowestHips = Infinity;
  for (const Ref<IClusterBindMember>& member : members_) {
    if (!TryGetAnchor(member)) continue;
    const CylinderSurface body = member->ClusterBodySurface();
    highestFoot = std::max(highestFoot, body.basePoint.y);
    lowestHips = std::min(lowestHips, body.basePoint.y + body.height * 0.5f);
  }
  // Lifts the lowest row to just above the highest ankle, but not past the lowest hips. With feet
  // at 1.0 and 0 m and bodies 1.6 m tall, the ankle line is at 1.1 and the lowest hips at 0.8; a
  // row at 0.3 therefore rises by 0.5.
  const float missing = std::min(highestFoot + ankle, lowestHips) - wrapFrame_.RowCenter(0).y;
  // Never lowers the frame. If no member has a body, missing is minus infinity and nothing moves.
  wrapFrame_.basePoint += Up * std::max(missing, 0.0f);
}

// Who lies along a beam is tied closely.
float BindCluster::BodyShare() const { return UsesBeamAnchor() ? config_->clusterAnchorBodyRadiusScale : 1; }

// ---- A plain cylinder ----------------------------------------------------------------------------

CylinderSurface BindCluster::ComposeUniformSurface() {
  // The radius of 0 doesn't matter: this one only serves to measure distances to the axis.
  const CylinderSurface frame(wrapFrame_.basePoint, wrapFrame_.axis, 0, wrapFrame_.height);
  float radius = HasPillar() ? config_->clusterMinRadius : config_->clusterMembersOnlyMinRadius;
  // The widest member decides: one whose body is 0.2 m from the axis and has a radius of 0.3 m
  // asks for 0.5 m, before the margin.
  for (const Ref<IClusterBindMember>& member : members_)
    if (const Rigidbody* body = TryGetAnchor(member))
      radius = std::max(radius, frame.DistanceToAxis(body->Position()) + member->ClusterBodyRadius() * BodyShare());
  if (HasPillar()) {
    const CylinderSurface pillar = pillar_->GetAnchorSurface();
    radius = std::max(radius, frame.DistanceToAxis(pillar.basePoint) + pillar.radius + PillarMargin);
  }
  radius += HasPillar() ? config_->clusterRadiusMargin : config_->clusterMembersOnlyRadiusMargin;
  // Once the bodies are aligned the rope may only tighten. While they still turn toward a beam, it
  // follows them both ways.
  currentRadius_ = AlignmentConverged() ? std::min(radius, currentRadius_) : radius;
  return {wrapFrame_.basePoint, wrapFrame_.axis, currentRadius_, wrapFrame_.height};
}

// The bodies lie along their beam.
bool BindCluster::AlignmentConverged() {
  // Without a beam, or with the aligning switched off, there is nothing to wait for.
  if (!UsesBeamAnchor() || config_->clusterAnchorAlignKp <= 0) return true;
  return std::all_of(members_.begin(), members_.end(), [this](const Ref<IClusterBindMember>& member) {
    const auto body = member ? member->TryGetClusterBodyAxis() : std::nullopt;
    // Head or feet first are equally good: an angle of 170 degrees counts as 10. A member that
    // gives no axis holds nobody up.
    return !body ||
           std::min(Angle(body->axis, axis_), Angle(body->axis, -axis_)) <= config_->clusterAnchorAlignConvergeDeg;
  });
}

// ---- The outline -----------------------------------------------------------------------------------

CylinderSurface BindCluster::ComposeHullSurface(bool inheritEmptyRows) {
  const auto rows = static_cast<std::size_t>(wrapFrame_.RowCount());
  // The arrays get their size once, from the first row count. That count mustn't change later,
  // which is why ReplaceWrapRows refuses new rows from here on.
  if (!hullSmoothed_) {
    hullFresh_.resize(rows * Bins);
    hullSmoothed_ = std::make_shared<std::vector<float>>(rows * Bins);
    hullMean_ = std::make_shared<std::vector<float>>(rows);
    hullRowStarts_.resize(rows + 1);
  }
  hullCircles_.clear();
  for (std::size_t row = 0; row < rows; ++row) {
    // The circles of all rows lie in one list, and those of a row run from its start to the start
    // of the next. With three circles in each of two rows the starts are 0, 3 and 6; the extra
    // last one closes the final row.
    hullRowStarts_[row] = static_cast<int>(hullCircles_.size());
    AddRowCircles(wrapFrame_.RowCenter(static_cast<int>(row)));
  }
  hullRowStarts_[rows] = static_cast<int>(hullCircles_.size());
  // Whoever has toppled lies across the ground, on which his coils would seem as long as he is.
  const bool isToppled = std::abs(wrapFrame_.axis.y) < std::cos((config_->clusterAxisMaxTiltDeg + 1) * DegToRad);
  const float least = UsesBeamAnchor() ? 0
                      : HasPillar()    ? config_->clusterMinRadius
                                       : config_->clusterMembersOnlyMinRadius;
  // The extra degree keeps an axis at exactly the greatest allowed tilt from counting as toppled.
  // With a limit of 20 degrees the border is cos 21, about 0.93, so an axis.y of 0.9 is toppled.
  if (UsesBeamAnchor() || isToppled)
    ClusterHullBuilder::BuildPolarRowsInPlane(hullCircles_, hullRowStarts_, wrapFrame_, least, hullFresh_,
                                              inheritEmptyRows);
  else
    ClusterHullBuilder::BuildPolarRows(hullCircles_, hullRowStarts_, wrapFrame_, least, hullFresh_, inheritEmptyRows);

  // It closes with the bodies at once, and gives way to them slowly.
  std::vector<float>& radii = *hullSmoothed_;
  // Time since the last outline, not the length of a step, so the growth is the same however often
  // this is called.
  const float grown = std::max(config_->clusterHullGrowRate, 0.0f) * std::max(Time::Now() - lastComposeTime_, 0.0f);
  // Each direction is eased by itself. With 0.01 m of growth allowed, a radius of 0.40 goes to
  // 0.41 if the bodies now need 0.60, but straight to 0.30 if they need only that. The first
  // outline is taken as it is, having nothing to ease from.
  for (std::size_t i = 0; i < radii.size(); ++i)
    radii[i] = hullInitialized_ ? std::min(hullFresh_[i], radii[i] + grown) : hullFresh_[i];
  hullInitialized_ = true;
  lastComposeTime_ = Time::Now();

  for (std::size_t row = 0; row < rows; ++row) {
    const auto first = radii.begin() + static_cast<std::ptrdiff_t>(row * Bins);
    (*hullMean_)[row] = std::accumulate(first, first + Bins, 0.0f) / Bins;
  }
  // The widest radius of all rows stands for the whole surface. ComposeSurface comes here only
  // with at least one row, so the range isn't empty.
  const float widest = std::max(*std::max_element(radii.begin(), radii.end()), 0.0f);
  return {wrapFrame_.basePoint, wrapFrame_.axis, widest,        wrapFrame_.height,
          wrapFrame_.zRows,     hullMean_,       hullSmoothed_, ClusterHullBuilder::ThetaBins,
          wrapFrame_.refU};
}

void BindCluster::AddRowCircles(Vec3 rowPoint) {
  const float margin = HasPillar() ? config_->clusterRadiusMargin : config_->clusterMembersOnlyRadiusMargin;
  const bool isBeam = UsesBeamAnchor();
  for (const Ref<IClusterBindMember>& member : members_) {
    if (!member) continue;
    // With contours on, each row gets the cross-section of the body at its own height. Otherwise
    // one circle round the body's position goes into every row alike.
    if (config_->clusterRowContourEnabled && !isBeam) {
      AddMemberRowCircles(hullCircles_, *member, rowPoint, wrapFrame_.axis, margin);
    } else if (const Rigidbody* body =
                   TryGetAnchor(member)) {  // who is drawn up to a beam turns too much for a cross-section
      hullCircles_.push_back({body->Position(), member->ClusterBodyRadius() * BodyShare() + margin});
    }
  }
  if (!HasPillar()) return;
  const CylinderSurface pillar = pillar_->GetAnchorSurface();
  // The pillar is in every row, so the rope can't cut through it even where no member reaches.
  hullCircles_.push_back({pillar.basePoint, pillar.radius + PillarMargin + margin});
}

void BindCluster::AddMemberRowCircles(std::vector<Circle>& circles, IClusterBindMember& member, Vec3 rowPoint,
                                      Vec3 rowAxis, float margin) const {
  // With the legs cinched, the circles of the legs replace that of the body. If the member gives
  // none for this row, the body's is used after all.
  if (legCinch_) {
    const auto legs = member.TryGetClusterLegRowCircles(rowPoint, rowAxis, config_->clusterLegCinchShinRadius,
                                                        config_->clusterLegCinchThighRadius);
    if (legs) {
      for (const Circle& leg : *legs) circles.push_back({leg.center, leg.radius + margin});
      return;
    }
  }
  // A member whom the row doesn't cut adds nothing to it.
  if (const auto body = member.TryGetClusterRowCircle(rowPoint, rowAxis))
    circles.push_back({body->center, body->radius + margin});
}

// Takes new row heights only before the first outline exists, as its arrays are sized for the old
// rows. Null, empty or unchanged rows are refused too, and false tells the caller that the frame
// is as it was.
bool BindCluster::ReplaceWrapRows(Sim::SharedRow zRows) {
  if (!zRows || zRows->empty() || zRows == wrapFrame_.zRows || hullSmoothed_) return false;
  wrapFrame_.zRows = std::move(zRows);
  return true;
}

}  // namespace Doduva::Bola
