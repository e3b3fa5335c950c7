// Ropes on a bound bundle: they keep to its live outline, or are laid anew once it has come to rest.
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/rope/coil/ClusterCoilFollower.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

using Sim::ClusterHullBuilder;
using Sim::ClusterWrapFrame;

// ---- Ropes that follow ----------------------------------------------------------------------------------

bool BindCluster::MayFollow() const {
  return !HasPillar() && config_->wrapFxClusterFollowEnabled && BolaLauncher::ResolveWrapFxV2(config_.get());
}

// Without a retighten duration the rope counts as freshly bound, and its bias is limited by the
// config.
bool BindCluster::RegisterFollowCoil(BolaView& view) { return TakeFollowCoil(view, std::nullopt); }

bool BindCluster::AdoptInheritedCoil(BolaView& view) {
  // Even a duration of 0 is a value here, so an adopted rope still takes the inherited path in
  // TakeFollowCoil.
  return TakeFollowCoil(view, std::max(config_->wrapFxInheritRetightenDuration, 0.0f));
}

bool BindCluster::TakeFollowCoil(BolaView& view, std::optional<float> retightenDuration) {
  if (!MayFollow()) return false;
  // A rope that already follows is accepted again without being restarted or entered twice.
  if (std::find(followCoils_.begin(), followCoils_.end(), &view) != followCoils_.end()) return true;
  const float maxBias =
      retightenDuration ? Infinity : std::max(config_->wrapFxFollowMaxBias, 0.0f);  // it comes from where it lies
  // The outline is brought up to date first, so the rope finds valid tables when it begins. If
  // either step fails, it isn't entered.
  if (!UpdateFollowSurface() || !view.BeginClusterFollow(*this, maxBias, retightenDuration)) return false;
  followCoils_.push_back(&view);
  return true;
}

void BindCluster::StepFollowSurface() {
  std::erase_if(followCoils_, [](const Ref<BolaView>& view) { return !view; });
  // The counter advances only while ropes follow. With an interval of 3 the outline is rebuilt on
  // counts 3, 6, 9; the floor of 1 prevents a division by zero.
  if (!followCoils_.empty() && ++followStepCounter_ % std::max(config_->wrapFxFollowHullInterval, 1) == 0)
    UpdateFollowSurface();
}

bool BindCluster::UpdateFollowSurface() {
  const int rows = wrapFrame_.RowCount();
  const auto size = static_cast<std::size_t>(rows * ClusterHullBuilder::ThetaBins);
  if (rows == 0) return false;
  // The tables only grow. New entries hold zeros, so the radii count as uninitialized and the next
  // smoothing copies the fresh ones instead of creeping up from zero.
  if (followFresh_.size() < size) {
    for (std::vector<float>* table : {&followFresh_, &followRadii_, &followWeights_}) table->resize(size);
    followRowStarts_.resize(static_cast<std::size_t>(rows) + 1);
    followInitialized_ = false;
  }

  const ClusterWrapFrame frame = PresentFrame();
  followCircles_.clear();
  for (int row = 0; row < rows; ++row) {
    // Rows that hold 2, 0 and 3 circles give the starts 0, 2, 2, 5: a row ends where the next
    // begins, and the extra last entry closes the final row.
    followRowStarts_[static_cast<std::size_t>(row)] = static_cast<int>(followCircles_.size());
    for (const Ref<IClusterBindMember>& member : members_)
      if (member)
        AddMemberRowCircles(followCircles_, *member, frame.RowCenter(row), frame.axis,
                            config_->clusterMembersOnlyRadiusMargin);
  }
  followRowStarts_[static_cast<std::size_t>(rows)] = static_cast<int>(followCircles_.size());
  // With nobody left to outline, the last radii and followValid_ stay as they were.
  if (followCircles_.empty()) return false;

  ClusterHullBuilder::BuildPolarRowsInPlane(followCircles_, followRowStarts_, frame,
                                            config_->clusterMembersOnlyMinRadius, followFresh_, true);
  // Smoothing comes before the contact marks, because these are measured against the radii that
  // the rope really gets.
  SmoothFollowSurface();
  ClusterHullBuilder::MarkBodyContact(followCircles_, followRowStarts_, frame, followRadii_,
                                      std::max(config_->wrapFxFollowContactFalloff, 0.005f), followWeights_);
  return followValid_ = true;
}

// The rope tightens fast and gives way slowly: it doesn't jump with everybody who struggles.
void BindCluster::SmoothFollowSurface() {
  // Time since the last rebuild, not one physics step, so the rates hold at any interval. Neither
  // it nor the rates may be negative, or the clamp's bounds would cross.
  const float passed = std::max(Time::Now() - std::exchange(followLastTime_, Time::Now()), 0.0f);
  const float shrink = passed * std::max(config_->wrapFxFollowShrinkRate, 0.0f),
              grow = passed * std::max(config_->wrapFxFollowGrowRate, 0.0f);
  // With 0.50 m now, 0.30 m fresh and a shrink of 0.02 m, the radius becomes 0.48 m. The first
  // time there is nothing to start from, so the fresh value is taken whole.
  for (std::size_t i = 0; i < followRadii_.size(); ++i)
    followRadii_[i] =
        followInitialized_ ? Clamp(followFresh_[i], followRadii_[i] - shrink, followRadii_[i] + grow) : followFresh_[i];
  followInitialized_ = true;
}

std::optional<BindCluster::FollowTables> BindCluster::TryGetFollowTables() const {
  if (!followValid_) return std::nullopt;
  // The frame is computed at this call, the radii date from the last rebuild. Both spans point
  // into this bundle's own vectors: use them at once, don't keep them.
  return FollowTables{PresentFrame(), followRadii_, followWeights_};
}

float BindCluster::ResolveFollowCinchDepth() const {
  // Before the bind the time is −1, which would otherwise count as a moment long past.
  if (jointsCreatedTime_ < 0) return 0;
  return Sim::ClusterCoilFollower::ResolveCinchDepth(Time::Now() - jointsCreatedTime_,
                                                     std::max(config_->wrapFxClusterCinchDepth, 0.0f),
                                                     config_->wrapFxClusterCinchDuration);
}

// ---- Ropes that are laid anew, once -------------------------------------------------------------------------

void BindCluster::RegisterRefitCoil(BolaView& view) {
  if (std::find(refitCoils_.begin(), refitCoils_.end(), &view) == refitCoils_.end()) refitCoils_.push_back(&view);
}

bool BindCluster::StepSettleDetector(float speed, float speedThreshold, int requiredFrames, int& consecutiveFrames) {
  // One fast frame starts the count again: with 3 required, slow, slow, fast, slow, slow, slow
  // counts 1, 2, 0, 1, 2, 3 and succeeds only at the last.
  consecutiveFrames = speed < speedThreshold ? consecutiveFrames + 1 : 0;
  return consecutiveFrames >= std::max(requiredFrames, 1);
}

void BindCluster::TryPerformSettleRefit() {
  // This comes before the deadline, so even an overdue refit waits for the hop to end.
  if (rollDampingRestoreAt_ >= 0) return;  // still in the air
  const bool isDue = Time::Now() >= refitDeadline_;
  // Without an anchor body only the deadline can bring the refit about.
  if (!isDue && !(anchorBody_ && StepSettleDetector(Length(anchorBody_->Velocity()),
                                                    std::max(config_->wrapFxRefitSpeedThreshold, 0.01f),
                                                    config_->wrapFxRefitSettleFrames, settleFrames_)))
    return;
  // Cleared before the tilt is tested: a bundle that lies uses up its one attempt too.
  refitPending_ = false;

  const ClusterWrapFrame frame = PresentFrame();
  // The axis may point either way: 170° from up is 10° from down, a tilt of 10°.
  const float tilt = std::min(Angle(frame.axis, Up), Angle(frame.axis, -Up));
  if (tilt > RefitMaxAxisTiltDeg) {
    Log::Info(fmt::format("[BindCluster] {}: 静定再フィットを見送り（巻き軸が {:.0f}°傾斜 > {:.0f}°）members={}",
                          Owner().Name(), tilt, RefitMaxAxisTiltDeg, members_.size()));
    return;
  }
  // Frame and pose change together, since the pose tells where the members were when the frame lay
  // there. With only one renewed, their movement would be counted wrongly from now on.
  wrapFrame_ = frame;
  framePose_ = RidingPose();
  hullInitialized_ = false;
  const Sim::CylinderSurface surface = ComposeHullSurface(true);

  int accepted = 0;
  for (const Ref<BolaView>& view : refitCoils_)
    if (view)
      accepted += view->BeginClusterRefit(surface, std::max(config_->wrapFxRefitBlendDuration, 0.0f),
                                          std::max(config_->wrapFxRefitMaxInward, 0.01f),
                                          std::max(config_->wrapFxRefitMaxOutward, 0.005f));
  Log::Info(fmt::format("[BindCluster] {}: 静定再フィット（{}） members={} coils={}/{}", Owner().Name(),
                        isDue ? "タイムアウト" : "静定検知", members_.size(), accepted, refitCoils_.size()));
}

}  // namespace Doduva::Bola
