// Where the rope will lie on its target: the whole coil, planned at the hit.
//
// Two sides start at the hit and run opposite ways, side A toward weight A and side B toward weight B. A
// place on a side is its arc length s along the rope from the hit. The path is a helix on the target's
// surface, a helix whose ends run on into tangles round the body, or a vertical loop across the body.
#pragma once

#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <span>

#include "game/rope/coil/CylinderSurface.h"
#include "game/rope/loop/VerticalLoopLiveSkin.h"
#include "game/rope/loop/VerticalLoopPath.h"

namespace Doduva::Bola::Sim {

class WrapPath {
 public:
  static constexpr int SideA = 0, SideB = 1;

  CylinderSurface surface;  // replaced alone, it leaves the frame as it is; see RebindSurface
  Vec3 u{}, v{};            // across the axis: angle 0 and a quarter turn; v = axis × u
  float zHit = 0;           // axial coordinate where both sides start
  float bandAimShift = 0;   // how far centring moved the band's aim from the hit, along the axis
  float ropeRadius = 0;

  // Of each side
  std::array<float, 2> sigma{};          // winding sense, ±1
  float dominantSigma = 1;               // of the side whose weight had more swing; of side A for a loop
  std::array<float, 2> zeta{};           // climbs up (1) or down (−1) the axis; 1 for a loop
  std::array<float, 2> pitch{};          // metres along the axis per radian of winding; 0 for a loop
  std::array<float, 2> cordPerRadian{};  // metres of rope
  std::array<float, 2> sMax{};           // arc that the coil covers, its tangle included
  std::array<float, 2> sideLength{};     // rope from the hit to the weight

  float radiusOffset = 0;  // added to every wrap radius; negative while the coils tighten

  // The wobble that makes a coil look wound by hand
  float jitterRadius = 0;  // metres
  float jitterPhaseRad = 0;
  float jitterPitchFrac = 0;  // share of the side's pitch
  float jitterSeed = 0;

  // The lean of the turns when the stroke was tilted against the target
  float turnTiltTan = 0;       // 0: none
  float turnTiltAz = 0;        // angle of the high side, radians
  float turnTiltMaxSwing = 0;  // metres; 0: no limit

  WrapPath(const CylinderSurface& surface, Vec3 u, Vec3 v, float zHit, float ropeRadius);

  float WrapRadius() const { return surface.radius + ropeRadius + radiusOffset; }
  float WrapRadiusAt(float z) const;
  float WrapRadiusAt(float z, Vec3 radialDirection) const;
  float RampLength() const { return (surface.radius + ropeRadius) * 0.3f; }  // over which the sides part in height

  float ThetaAt(int side, float s) const { return sigma[side] * s / cordPerRadian[side]; }  // radians
  float ZAt(int side, float s) const;
  Vec3 Eval(int side, float s) const;     // world
  Vec3 Tangent(int side, float s) const;  // world; without the wobble and the lean
  // Uneven but smooth in theta, −1..1; what the wobble and the tangles go by.
  static float Wobble(float theta, float seed, float shift);
  // Points from the hit to sEnd, at most dThetaDeg apart as long as the buffer lasts; returns their number.
  int BakeSamples(int side, float sEnd, std::span<Vec3> buffer, float dThetaDeg) const;

  // Follows a target that moved, keeping angle 0 as near as can be to where it was.
  void RebindSurface(const CylinderSurface& moved);

  // ---- Vertical loop
  bool IsLoop() const { return loop_.has_value(); }
  const VerticalLoopPath* Loop() const { return loop_ ? &*loop_ : nullptr; }
  void SetLoop(VerticalLoopPath loop, Vec3 spinAxis);
  void RefitLoop(std::shared_ptr<const VerticalLoopSection> section);  // onto the body's new pose
  Vec3 LoopSpinAxis() const { return loopSpinAxis_; }                  // as the loop was built
  Vec3 LoopSpinAxisFollowed() const;                                   // as the body has turned since
  void SetLoopFloor(float minCenterY);  // lowest world height of loop points; −infinity: none
  bool HasLoopFloor() const { return loopFloorY_ != -Engine::Infinity; }
  float LoopFloorY() const { return loopFloorY_; }

  // Makes loop and tangle points follow the moving bones; a plain helix takes none.
  void SetLiveSkin(std::shared_ptr<VerticalLoopLiveSkin> skin);
  VerticalLoopLiveSkin* LiveSkin() const { return liveSkin_.get(); }

  // ---- Tilt blend
  void SetBlendWeight(float w) { blendW_ = Engine::Clamp01(w); }
  float BlendW() const { return blendW_; }
  // Lengthens the sides by their tangles, which are laid in the frame of the body; nothing without a tangle.
  void AttachBlendTangle(std::shared_ptr<const VerticalLoopSection> frame,
                         std::array<std::shared_ptr<const VerticalLoopTangle>, 2> tangles, float dangleReserve,
                         const VerticalLoopTanglePlan& plan, bool catches);
  void EnableBlendRadiusFollow();  // tangle points go in and out with the surface from now on
  const VerticalLoopSection* BlendFrame() const { return blendFrame_.get(); }
  const VerticalLoopTanglePlan* BlendPlan() const { return blendPlan_ ? &*blendPlan_ : nullptr; }
  bool BlendCatches() const { return blendCatches_; }  // the tangle hooks limbs
  const VerticalLoopTangle* BlendTangleOf(int side) const { return blendTangles_[side].get(); }
  float HelixSMax(int side) const { return blendTangles_[side] ? helixSMax_[side] : sMax[side]; }
  bool InBlendTangle(int side, float s) const { return blendTangles_[side] && s > helixSMax_[side]; }

 private:
  // Where the surface was when something was laid out on it, which then moves along with it.
  struct Place {
    Vec3 base{}, axis{0, 1, 0};

    Engine::Quat TurnTo(const CylinderSurface& now) const { return Engine::FromToRotation(axis, now.axis); }
    Vec3 Follow(Vec3 point, const CylinderSurface& now) const { return now.basePoint + TurnTo(now) * (point - base); }
  };

  std::optional<VerticalLoopPath> loop_;
  Place loopPlace_;
  Vec3 loopSpinAxis_{};
  float loopFloorY_ = -Engine::Infinity;
  std::shared_ptr<VerticalLoopLiveSkin> liveSkin_;

  float blendW_ = 0;
  std::shared_ptr<const VerticalLoopSection> blendFrame_;
  std::array<std::shared_ptr<const VerticalLoopTangle>, 2> blendTangles_;
  std::array<float, 2> helixSMax_{};  // where each helix ends and its tangle begins
  std::optional<VerticalLoopTanglePlan> blendPlan_;
  bool blendCatches_ = false;
  Place blendPlace_;
  float blendZHit_ = 0;                          // when the tangles were attached
  std::optional<CylinderSurface> blendSurface_;  // when the tangles began to go in and out with the surface

  float ClampToSurface(float z) const;
  float HelixZ(int side, float s) const;
  float TurnTiltOffset(int side, float s, float theta) const;
  Vec3 EvalLoop(int side, float s) const;
  Vec3 EvalTangle(int side, float s) const;
  Vec3 EvalHelix(int side, float s) const;
  Vec3 LoopTangent(int side, float s) const;
  Vec3 TangleTangent(int side, float s) const;
  Vec3 HelixTangent(int side, float s) const;
  float TangleArc(int side, float s) const { return std::min(s, sMax[side]) - helixSMax_[side]; }
  Vec3 BlendFollow(Vec3 point) const;
};

}  // namespace Doduva::Bola::Sim
