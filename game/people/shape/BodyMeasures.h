// How thick a person is for the rope: as set, and as measured on its figure. Part of RagdollBindable's settings.
#pragma once

#include <span>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/core/Fields.h"
#include "game/Names.h"
#include "game/people/body/RagdollPartId.h"
#include "game/people/shape/WrapZone.h"

namespace Doduva::Bola {

class BodyMeasures {
 public:
  // Lengths are metres of a person of scale 1, angles degrees.
  float axialMargin = 0.15f;    // below the feet and above the head
  float fallbackHeight = 1.8f;  // of a person without bones
  Vec3 positionOffset{};        // right, along the body, forward
  float topExtend = 0, bottomExtend = 0;
  bool followBodyAxis = true;        // false: the body always counts as upright
  float bodyAxisSmoothTime = 0.15f;  // takes the swing of the stride out of the body's axis
  float minBodyAxisLength = 0.6f;    // from feet to head; less is curled up

  // ---- Its thickness over the height, 0 at the toes to 1 at the top
  float wrapRadius = 0.22f;  // of the whole body, where one number must do
  Curve sideRadiusCurve = DefaultSideCurve();
  Curve frontRadiusCurve = DefaultFrontCurve();                // thinner than the sides; round without it
  int profileSamples = 16;                                     // 4 to 32
  std::vector<WrapZone> wrapZones = DefaultWrapZones();        // used without a side curve
  bool sphereHead = false;                                     // a ball for a head, whatever the posture
  float sphereHeadRadius = 0.36f;                              // to the sides
  float sphereHeadAxialRadius = 0, sphereHeadFrontRadius = 0;  // 0: the same
  float sphereHeadCenterOffset = 0.3f;                         // from the head's bone along the body
  float sphereHeadTopMargin = 0.02f;                           // above the ball, for a coil over the head
  int sphereHeadSamples = 9;                                   // 3 to 17

  // Measured on the figure itself as it is made, unless given; stands in for the above while the finer wrap is on.
  bool fittedProfileValid = false;
  float fittedWrapRadius = 0.22f;
  float fittedFallbackHeight = 1.8f;
  Curve fittedSideRadiusCurve, fittedFrontRadiusCurve;
  float fittedTopExtend = 0;
  bool fittedSphereHead = false;
  float fittedSphereHeadRadius = 0, fittedSphereHeadAxialRadius = 0, fittedSphereHeadFrontRadius = 0;
  float fittedSphereHeadCenterOffset = 0;
  std::vector<float> fittedClothes;  // how far they stand off each RagdollPartId: a skirt hangs wide round the legs
  float fittedLoopDrop = 0;          // below the hip joints, to the hem under which a loop has to pass

  // The same with the arms hanging down, for coils that take them in.
  bool armProfileValid = false;
  Curve armSideRadiusCurve, armFrontRadiusCurve;

  // ---- Coils that run neither round the body nor level: a short cylinder at the hit
  float uprightToleranceDeg = 20;  // up to here from the body's axis or the vertical they go round the body
  float orientedRadialMargin = 0.08f;
  float orientedRadiusMin = 0.18f, orientedRadiusMax = 0.32f;
  float orientedHalfHeight = 0.45f;
  bool contourObliqueWrap = true;  // it hugs the body; false: it is round

  // ---- Ropes over head and legs
  float verticalLoopCrotchDrop = 0.06f;  // the rope passes at least so far below the hip joints
  float verticalLoopMaxBand = 0.06f;     // widest band of strands between the thighs; 0: any

  FIELDS(axialMargin, fallbackHeight, positionOffset, topExtend, bottomExtend, followBodyAxis, bodyAxisSmoothTime,
         minBodyAxisLength, wrapRadius, sideRadiusCurve, frontRadiusCurve, profileSamples, wrapZones, sphereHead,
         sphereHeadRadius, sphereHeadAxialRadius, sphereHeadFrontRadius, sphereHeadCenterOffset, sphereHeadTopMargin,
         sphereHeadSamples, fittedProfileValid, fittedWrapRadius, fittedFallbackHeight, fittedSideRadiusCurve,
         fittedFrontRadiusCurve, fittedTopExtend, fittedSphereHead, fittedSphereHeadRadius, fittedSphereHeadAxialRadius,
         fittedSphereHeadFrontRadius, fittedSphereHeadCenterOffset, fittedClothes, fittedLoopDrop, armProfileValid,
         armSideRadiusCurve, armFrontRadiusCurve, uprightToleranceDeg, orientedRadialMargin, orientedRadiusMin,
         orientedRadiusMax, orientedHalfHeight, contourObliqueWrap, verticalLoopCrotchDrop, verticalLoopMaxBand)

  static constexpr float MinSphereHeadRadius = 0.01f;
  void ScaleHeadDome(float scale, float pivot);  // with the visible head; pivot: metres from the head's bone

  // ---- What counts now
  bool UseFittedProfile() const;
  bool ArmProfileAllowed() const;
  float WrapRadiusEff() const;
  float FallbackHeightEff() const;
  float TopExtendEff() const;
  float SphereHeadRadiusEff() const;
  float SphereHeadCenterOffsetEff() const;
  bool SphereHeadActive() const;
  float SphereHeadAxialR() const;
  float SphereHeadFrontR() const;
  float LoopDrop() const;
  float ClothesOn(ActiveRagdoll::RagdollPartId part) const {  // m that they stand off it
    const auto i = static_cast<std::size_t>(part);
    return i < fittedClothes.size() ? fittedClothes[i] : 0;
  }
  float CoilRoom() const;  // m round the body: coils are wound loosely, then tighten by as much
  const Curve& SideCurve(bool withArms) const;
  const Curve& FrontCurve(bool withArms) const;
  static bool IsShape(const Curve& radii) { return radii.keys.size() >= 2; }
  static const Curve& SelectRadiusCurve(const Curve& raw, const Curve& fitted, const Curve& arm, bool useFitted,
                                        bool useArm);

  static Curve DefaultSideCurve();
  static Curve DefaultFrontCurve();
  static std::vector<WrapZone> DefaultWrapZones();
  static Curve MakeLinearCurve(std::span<const float> times, std::span<const float> values);
};

}  // namespace Doduva::Bola
