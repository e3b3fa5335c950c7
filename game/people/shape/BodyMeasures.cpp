/*
 * Decides for each measure whether the value as set or the one fitted to the figure counts, and
 * supplies the defaults. Nothing of this choice is stored: UseFittedProfile looks at the
 * launcher's settings on each call, so a result may change during play. The accessors all hang on
 * that one answer, which keeps the two sources from being mixed within a measure; LoopDrop alone
 * compares both.
 */
#include "game/people/shape/BodyMeasures.h"

#include "game/throw/BolaLauncher.h"

namespace Doduva::Bola {

namespace {

constexpr float LooseCoils = 0.05f;  // m, for people of any size

// One value in the middle of each default zone.
constexpr std::array ZoneCenters{0.15f, 0.375f, 0.635f, 0.91f};

}  // namespace

// ---- Which of the measures count now -----------------------------------------------------------

bool BodyMeasures::UseFittedProfile() const { return fittedProfileValid && BolaLauncher::WrapFx().active; }
bool BodyMeasures::ArmProfileAllowed() const {
  return armProfileValid && BolaLauncher::ArmInclusiveWrap() && UseFittedProfile();
}

float BodyMeasures::WrapRadiusEff() const { return UseFittedProfile() ? fittedWrapRadius : wrapRadius; }
float BodyMeasures::FallbackHeightEff() const { return UseFittedProfile() ? fittedFallbackHeight : fallbackHeight; }
float BodyMeasures::TopExtendEff() const { return UseFittedProfile() ? fittedTopExtend : topExtend; }

// The flag isn't enough: a ball of 1 cm or less counts as none.
bool BodyMeasures::SphereHeadActive() const {
  return (UseFittedProfile() ? fittedSphereHead : sphereHead) && SphereHeadRadiusEff() > MinSphereHeadRadius;
}
float BodyMeasures::SphereHeadRadiusEff() const {
  return UseFittedProfile() ? fittedSphereHeadRadius : sphereHeadRadius;
}
float BodyMeasures::SphereHeadCenterOffsetEff() const {
  return UseFittedProfile() ? fittedSphereHeadCenterOffset : sphereHeadCenterOffset;
}
float BodyMeasures::SphereHeadAxialR() const {
  const float radius = UseFittedProfile() ? fittedSphereHeadAxialRadius : sphereHeadAxialRadius;
  return radius > MinSphereHeadRadius ? radius : SphereHeadRadiusEff();
}
float BodyMeasures::SphereHeadFrontR() const {
  const float radius = UseFittedProfile() ? fittedSphereHeadFrontRadius : sphereHeadFrontRadius;
  return radius > MinSphereHeadRadius ? radius : SphereHeadRadiusEff();
}

// The larger counts: a skirt whose hem hangs 0.4 m below the hip joints gives 0.4, while trousers
// with a drop of 0 still give the 0.06 that is set.
float BodyMeasures::LoopDrop() const {
  return UseFittedProfile() ? std::max(verticalLoopCrotchDrop, fittedLoopDrop) : verticalLoopCrotchDrop;
}

float BodyMeasures::CoilRoom() const { return UseFittedProfile() ? LooseCoils : 0; }

// Whether the arms count is up to the caller; ArmProfileAllowed isn't asked here.
const Curve& BodyMeasures::SideCurve(bool withArms) const {
  return SelectRadiusCurve(sideRadiusCurve, fittedSideRadiusCurve, armSideRadiusCurve, UseFittedProfile(), withArms);
}
const Curve& BodyMeasures::FrontCurve(bool withArms) const {
  return SelectRadiusCurve(frontRadiusCurve, fittedFrontRadiusCurve, armFrontRadiusCurve, UseFittedProfile(), withArms);
}

const Curve& BodyMeasures::SelectRadiusCurve(const Curve& raw, const Curve& fitted, const Curve& arm, bool useFitted,
                                             bool useArm) {
  // The set curve has no variant with arms, so useArm has no effect on it. An arm curve of fewer
  // than two keys gives way to the fitted one. The result refers to one of the arguments and lives
  // no longer than that.
  if (!useFitted) return raw;
  return useArm && IsShape(arm) ? arm : fitted;
}

// ---- Defaults ----------------------------------------------------------------------------------

Curve BodyMeasures::MakeLinearCurve(std::span<const float> times, std::span<const float> values) {
  // Times must rise strictly, as equal ones would divide by zero, and there must be at least as
  // many values as times.
  Curve curve;
  for (std::size_t i = 0; i < times.size(); ++i) {
    curve.keys.push_back({times[i], values[i]});
    if (i == 0) continue;
    // Both ends of a stretch get its slope, which makes it straight: from 0.11 at 0.15 to 0.18 at
    // 0.375 that is 0.07 / 0.225, about 0.31.
    curve.keys[i].in = curve.keys[i - 1].out = (values[i] - values[i - 1]) / (times[i] - times[i - 1]);
  }
  return curve;
}

Curve BodyMeasures::DefaultSideCurve() { return MakeLinearCurve(ZoneCenters, std::array{0.11f, 0.18f, 0.22f, 0.12f}); }
// Up to the torso this is 0.6 of the side curve; the head is nearly round, with 0.1 against 0.12.
Curve BodyMeasures::DefaultFrontCurve() {
  return MakeLinearCurve(ZoneCenters, std::array{0.066f, 0.108f, 0.132f, 0.1f});
}

// Each zone begins where the one before ends, and together they cover 0 to 1. Their radii are
// those of DefaultSideCurve and their middles are ZoneCenters, as 0.375 for the hips, so a change
// here belongs there too.
std::vector<WrapZone> BodyMeasures::DefaultWrapZones() {
  return {{"Legs", 0, 0.3f, 0.11f, {1, 0.45f, 0.15f}},
          {"Hips", 0.3f, 0.45f, 0.18f, {1, 0.65f, 0.15f}},
          {"Torso", 0.45f, 0.82f, 0.22f, {1, 0.85f, 0.25f}},
          {"Head", 0.82f, 1, 0.12f, {1, 0.55f, 0.35f}}};
}

// Works on the present values, so repeated calls multiply. Set and fitted measures are both
// scaled, whichever counts at the moment.
void BodyMeasures::ScaleHeadDome(float scale, float pivot) {
  if (scale <= 0 || Approximately(scale, 1)) return;
  for (float* radius : {&sphereHeadRadius, &sphereHeadAxialRadius, &sphereHeadFrontRadius, &fittedSphereHeadRadius,
                        &fittedSphereHeadAxialRadius, &fittedSphereHeadFrontRadius})
    *radius *= scale;
  // The centre moves away from the pivot: with pivot 0.1 and scale 1.5, an offset of 0.3 becomes
  // 0.1 + 0.2 × 1.5 = 0.4.
  for (float* offset : {&sphereHeadCenterOffset, &fittedSphereHeadCenterOffset})
    *offset = pivot + (*offset - pivot) * scale;
}

}  // namespace Doduva::Bola
