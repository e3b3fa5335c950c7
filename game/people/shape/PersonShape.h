// What the rope meets of a person: the surface that it flies against, and the one that its coils lie on, whether the
// person stands, leans, lies or is curled up.
//
// PersonShape.cpp has the surfaces, ...Rows their thickness over the height, ...Bent those of bent bodies.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "game/people/shape/BodyMeasures.h"
#include "game/people/shape/PersonBones.h"
#include "game/rope/coil/ClusterHullBuilder.h"
#include "game/rope/coil/CylinderSurface.h"
#include "game/rope/coil/RowPool.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

namespace Sim {
struct WrapSurfaceQuery;
}
struct WrapFxSettings;

class PersonShape : public PersonBones {
 public:
  using Circle = Sim::ClusterHullBuilder::Circle;
  using Nodes = std::array<Vec3, 5>;  // feet, knees, hips, chest, head
  struct AxisLine {
    Vec3 origin{};       // at the feet
    Vec3 axis{0, 1, 0};  // unit, toward the head
  };

  bool isTied = false;               // then its body always counts as bent
  float uprightHitBelowTiltDeg = 0;  // leaning less, it counts as upright for a flying rope; 0: never
  bool losesHead = false;            // when it is bound: coils keep to what stays

  PersonShape(const Component& person, const Ref<Controller>& controller, const BodyMeasures& measures)
      : PersonBones(person, controller), measures_(measures) {}

  Sim::CylinderSurface GetHitSurface();
  HitLine GetHitLine();
  Sim::CylinderSurface GetWrapSurface(const Sim::WrapSurfaceQuery& query);
  Sim::CylinderSurface GetUprightHitSurface();
  Sim::CylinderSurface BuildBodyAxisSurface(Vec3 origin, Vec3 axis);
  Sim::CylinderSurface EndWhereCoilsHold(Sim::CylinderSurface body) const;

  std::optional<AxisLine> TryEstimateBodyAxis() const;  // nothing of a body curled up
  std::optional<Nodes> BodyNodes() const;
  float Radius() const { return measures_.WrapRadiusEff() * BindScale(); }  // where one number must do, m

  // Of one circle round the body, and of one round each leg.
  std::optional<Circle> TryGetClusterRowCircle(Vec3 rowPoint, Vec3 rowAxis);
  std::optional<std::array<Circle, 2>> TryGetClusterLegRowCircles(Vec3 rowPoint, Vec3 rowAxis, float shinRadius,
                                                                  float thighRadius);

 private:
  // ---- Thickness
  bool UseArmProfile() const { return wrapSurfaceBuildDepth_ > 0 && measures_.ArmProfileAllowed(); }
  static void SortByZ(std::span<float> z, std::span<float> r);  // ascending; each keeps its r
  float ArmsAtBody(Vec3 axis) const;                            // 0..1: as many as hang along it
  struct BodyFrame {
    Vec3 basePoint{};
    Vec3 axis{0, 1, 0};       // unit
    Vec3 bodyRight{1, 0, 0};  // unit
    float height = 0;
    float curveHeight = 0;      // over which the radius curves run; at most the height
    float sphereCenterZ = NaN;  // of the head's ball, from the base
  };
  Sim::CylinderSurface BuildSurface(const BodyFrame& frame, float scale);
  Sim::CylinderSurface BuildZoneSurface(const BodyFrame& frame, float radius, float scale);
  Sim::CylinderSurface BuildCurvedSurface(const BodyFrame& frame, float radius, float scale);
  float SphereSampleZ(int i, int count, const BodyFrame& frame, float scale) const;
  float SphereDomeFactor(float z, float zCenter, float scale) const;

  // ---- Hit and wrap surface
  Sim::CylinderSurface GetWrapSurfaceCore(const Sim::WrapSurfaceQuery& query);
  BodyFrame UprightFrame(Vec3 hips, Vec3 head, Vec3 leftFoot, Vec3 rightFoot) const;
  BodyFrame BodyAxisFrame(Vec3 origin, Vec3 axis) const;
  void ResolveSphereHeadZ(BodyFrame& frame, Vec3 headPosition, float scale) const;
  Vec3 SmoothBodyAxis(Vec3 rawAxis) const;
  Vec3 BodyRightHorizontal() const;
  Vec3 BodyRightFromHips(Vec3 axis) const;
  Sim::CylinderSurface BuildStraightSurface();
  std::array<Vec3, CoreParts.size()> CorePoints() const;

  // ---- Bent bodies
  std::optional<Sim::CylinderSurface> TryBuildBodyCurveSurface(bool forHit);
  std::array<Vec2, 3> LegSpread(Vec3 u, Vec3 v) const;
  Sim::CylinderSurface FollowPosture(const Sim::CylinderSurface& straight);
  std::optional<Circle> TryGetBodyRowCircle(Vec3 rowPoint, Vec3 rowAxis);
  std::optional<Circle> TryGetSphereHeadRowCircle(Vec3 head, Vec3 rowPoint, Vec3 rowAxis,
                                                  Vec3 bodyAxis) const;  // of the ball, if it has one
  float SampleClusterRadiusProfile(float frac);
  float RowRadius(const Nodes& nodes, int segment, float heightFrac, Vec3 rowPoint, Vec3 rowAxis, Vec3 bodyAxis);
  bool EnsureBodyCurveSurface(const WrapFxSettings& fx);
  bool BuildBodyCurveSurface(const WrapFxSettings& fx);
  bool MeasureBody(const Nodes& nodes, const AxisLine& line, const WrapFxSettings& fx);
  Sim::CylinderSurface MeasuredSurface(float radius) const;
  bool IsBodyBent(const Nodes& nodes, const AxisLine& line, const WrapFxSettings& fx) const;
  bool MeasureBodyRows(const Nodes& nodes, const BodyFrame& frame, int rows);
  void AddFurtherCircles(const Nodes& nodes, Vec3 rowPoint, Vec3 rowAxis, Vec3 firstCenter);
  bool FillBodyRows(const BodyFrame& frame, const WrapFxSettings& fx);

  const BodyMeasures& measures_;
  Sim::RowPool rows_;
  mutable struct AxisMemory {  // all who ask in one physics step get the same axis
    Vec3 axis{};
    float time = -Infinity;
    bool isValid = false;
  } axisMemory_;
  int wrapSurfaceBuildDepth_ = 0;  // coils lie on the arms, flying ropes pass them

  struct BodyCurveBuild {  // rows are shared with the surfaces made from them, and rewritten in place
    std::vector<Circle> circles;
    std::vector<int> rowStarts;
    std::shared_ptr<std::vector<float>> zRows, meanR, polarR;
    float builtTime = -Infinity;
    int frameCounter = 0;
    bool valid = false, engaged = false;
    Vec3 basePoint{}, axis{}, refU{};
    float height = 0, hitRadius = 0;
  } bodyCurve_;
  std::vector<float> clusterRadiusProfile_;  // by share of the height
};

}  // namespace Doduva::Bola
