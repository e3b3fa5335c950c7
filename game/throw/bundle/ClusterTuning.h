// Several targets bound by one throw. Metres and seconds.
#pragma once

#include "engine/base/Curve.h"
#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct ClusterTuning {
  bool clusterBindEnabled = true;
  float clusterHitHeightMargin = 0.35f;            // that the hit may lie above or below a body
  float clusterMemberAxisToleranceDeg = 50;        // a body leaning further from the bundle's axis is left out
  float clusterAnchorVerticalEpsDeg = 20;          // pillars lean less than this, beams more
  float clusterAnchorMemberAxisToleranceDeg = 90;  // as above, for beams
  float clusterAnchorGrabRadius = 1.2f;            // reach round a beam, at most

  // Bound to a beam
  float clusterAnchorAlignKp = 60;        // 1/s², turns the bodies along it; 0: not
  float clusterAnchorAlignKd = 12;        // 1/s
  float clusterAnchorAlignMaxAccel = 30;  // rad/s²
  float clusterAnchorAlignConvergeDeg = 15;
  float clusterAnchorCenterOffset = 0.12f;  // of the wrap's middle, toward the side that was hit
  float clusterAnchorCoilSpacing = 0.25f;
  float clusterAnchorBodyRadiusScale = 0.6f;
  float clusterAnchorJointSlack = 0.05f;

  // The pull together
  float clusterRadiusMargin = 0.04f;  // of the coils round the members
  float clusterMinRadius = 0.2f;
  float clusterPullKp = 60;                           // 1/s²
  float clusterPullKd = 8;                            // 1/s
  float clusterPullMaxAccel = 40;                     // m/s²
  Curve clusterPullCurve{{0, 0}, {0.5f, 1}, {1, 1}};  // strength over the wrap's progress
  float clusterBalanceDuringPull = 0.25f;             // of the members, 0..1
  float clusterBalanceDuringSettle = 0.55f;
  float clusterJointSlack = 0.15f;
  float clusterWrapTurns = 3;  // of both sides together; 0: as many as the cord gives
  float clusterCoilSpacing = 0.032f;
  float clusterSettleDuration = 0.85f;  // at most; negative: like single targets
  float clusterSettleMinDuration = 0.3f;
  float clusterSettleConvergeSpeed = 0.15f;  // m/s; slower members have come to rest

  // Bound to a pillar
  float clusterPillarConvergeKp = 30;  // 1/s², gathers the bodies at the side that was hit; 0: not
  float clusterPillarAngularSlackDeg = 15;
  float clusterPillarHoldGain = 0.35f;  // share of the pull that stays
  float clusterPillarRestStandoff = 0.05f;
  float clusterPillarHipsContactOffset = 0.24f;  // of the hips behind the pillar's surface

  // Shape of the coils
  float clusterAxisMaxTiltDeg = 25;       // toward the throw's own axis; below bounceTiltDeg
  bool clusterHullSurfaceEnabled = true;  // round the true outline, not a circle
  float clusterHullGrowRate = 0.6f;       // m/s; it shrinks at once
  bool clusterRowContourEnabled = true;   // outline of the bodies row by row, not one circle each
  int clusterHullZRows = 9;

  // Bound to each other alone
  float clusterMembersOnlyRestRadius = 0.15f;
  float clusterMembersOnlyRadiusMargin = 0.05f;
  float clusterMembersOnlyMinRadius = 0.12f;
  float clusterMembersOnlyPullBoost = 1.5f;
  float clusterMembersOnlyJointSlack = 0.05f;
  float clusterMembersOnlyAngularSlackDeg = 20;   // 0: the trunks can't turn
  float clusterMembersOnlyAnchorMass = 10;        // kg, of the body that joins them
  float clusterMembersOnlyAnchorDrag = 2;         // 1/s
  float clusterMembersOnlyAnchorAngularDrag = 3;  // 1/s
  float clusterMembersOnlyAnchorInertia = 8;      // kg·m²
  float clusterMembersOnlyLimitSpring = 800;      // 0: a hard stop
  float clusterMembersOnlyLimitDamper = 80;
  float clusterMembersOnlyHoldGain = 0.35f;  // share of the pull that stays

  // Such a bundle hops and tips over when it is bound
  bool clusterMembersOnlyRollEnabled = true;
  float clusterMembersOnlyRollUpSpeed = 2;            // m/s
  float clusterMembersOnlyRollAngularSpeedDeg = 150;  // degrees/s
  float clusterMembersOnlyRollSpeedJitter = 0.35f;    // share
  float clusterMembersOnlyRollSpreadDeg = 360;        // about the way of the throw; 360: anywhere

  // Wrapped below the hips it draws the legs together
  float clusterLegCinchSettleDuration = 0.9f;
  float clusterLegCinchSettleMinDuration = 0.25f;
  float clusterLegCinchShinRadius = 0.06f;
  float clusterLegCinchThighRadius = 0.085f;
  float clusterLegCinchRestRadius = 0.08f;        // of the knees round the bundle's axis
  float clusterLegCinchPullKp = 80;               // 1/s²; 0: no pull
  float clusterLegCinchPullKd = 6;                // 1/s
  float clusterLegCinchPullMaxAccel = 60;         // m/s²
  float clusterLegCinchRollBalanceFloor = 0.15f;  // negative: the person's own

  // Wrapped round the chests it waits until the hips have gathered,
  float clusterConvergeSettleDuration = 0.9f;
  float clusterConvergeSettleMinDuration = 0.4f;
  float clusterConvergeHipsRadius = 0.5f;
  float clusterConvergeDwell = 0.1f;
  float clusterConvergeSpeed = 0.3f;  // m/s
  float clusterConvergeBalanceDuringSettle = 0.25f;

  // or is bound at once and gathers afterwards
  float clusterBoundConvergeDuration = 0.5f;
  float clusterBoundConvergeMargin = 0;
  float clusterBoundLegPullDuration = 0.9f;
  float clusterBoundLegSettleDuration = 0.25f;
  FIELDS(clusterBindEnabled, clusterHitHeightMargin, clusterMemberAxisToleranceDeg, clusterAnchorVerticalEpsDeg,
         clusterAnchorMemberAxisToleranceDeg, clusterAnchorGrabRadius, clusterAnchorAlignKp, clusterAnchorAlignKd,
         clusterAnchorAlignMaxAccel, clusterAnchorAlignConvergeDeg, clusterAnchorCenterOffset, clusterAnchorCoilSpacing,
         clusterAnchorBodyRadiusScale, clusterAnchorJointSlack, clusterRadiusMargin, clusterMinRadius, clusterPullKp,
         clusterPullKd, clusterPullMaxAccel, clusterPullCurve, clusterBalanceDuringPull, clusterBalanceDuringSettle,
         clusterJointSlack, clusterWrapTurns, clusterCoilSpacing, clusterSettleDuration, clusterSettleMinDuration,
         clusterSettleConvergeSpeed, clusterPillarConvergeKp, clusterPillarAngularSlackDeg, clusterPillarHoldGain,
         clusterPillarRestStandoff, clusterPillarHipsContactOffset, clusterAxisMaxTiltDeg, clusterHullSurfaceEnabled,
         clusterHullGrowRate, clusterRowContourEnabled, clusterHullZRows, clusterMembersOnlyRestRadius,
         clusterMembersOnlyRadiusMargin, clusterMembersOnlyMinRadius, clusterMembersOnlyPullBoost,
         clusterMembersOnlyJointSlack, clusterMembersOnlyAngularSlackDeg, clusterMembersOnlyAnchorMass,
         clusterMembersOnlyAnchorDrag, clusterMembersOnlyAnchorAngularDrag, clusterMembersOnlyAnchorInertia,
         clusterMembersOnlyLimitSpring, clusterMembersOnlyLimitDamper, clusterMembersOnlyHoldGain,
         clusterMembersOnlyRollEnabled, clusterMembersOnlyRollUpSpeed, clusterMembersOnlyRollAngularSpeedDeg,
         clusterMembersOnlyRollSpeedJitter, clusterMembersOnlyRollSpreadDeg, clusterLegCinchSettleDuration,
         clusterLegCinchSettleMinDuration, clusterLegCinchShinRadius, clusterLegCinchThighRadius,
         clusterLegCinchRestRadius, clusterLegCinchPullKp, clusterLegCinchPullKd, clusterLegCinchPullMaxAccel,
         clusterLegCinchRollBalanceFloor, clusterConvergeSettleDuration, clusterConvergeSettleMinDuration,
         clusterConvergeHipsRadius, clusterConvergeDwell, clusterConvergeSpeed, clusterConvergeBalanceDuringSettle,
         clusterBoundConvergeDuration, clusterBoundConvergeMargin, clusterBoundLegPullDuration,
         clusterBoundLegSettleDuration)
};

}  // namespace Doduva::Bola
