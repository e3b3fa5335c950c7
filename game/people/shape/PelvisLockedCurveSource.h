// The body curve for a rope that runs between a person's legs: below the hips it keeps the pose in which the person was
// bound, so that kicking legs don't tear the loop apart.
#pragma once

#include <array>
#include <memory>

#include "engine/core/Object.h"
#include "game/throw/targets/ICoilFollowSource.h"

namespace Doduva::Bola {

class PelvisLockedCurveSource : public ICoilFollowSource {
 public:
  // costume: in place of the person's own body; null without one.
  explicit PelvisLockedCurveSource(ICoilFollowSource* person, std::shared_ptr<ICoilFollowSource> costume = nullptr)
      : person_(person), costume_(std::move(costume)) {}

  bool CoilFollowEnabled() const override { return Inner() && Inner()->CoilFollowEnabled(); }
  BodyCurve GetBodyCurveNodes(std::span<Vec3, MaxNodes> nodes) override;  // the first request locks the legs
  Quat CoilRollReference() const override { return Inner() ? Inner()->CoilRollReference() : Quat(); }
  float CoilRecenterWeight() const override { return 0; }
  float CoilRecenterBlendTime() const override { return 0; }

 private:
  ICoilFollowSource* Inner() const { return costume_ ? costume_.get() : person_.get(); }

  Ref<ICoilFollowSource> person_;
  std::shared_ptr<ICoilFollowSource> costume_;
  std::array<Vec3, MaxNodes> legs_{};  // nodes before the roll anchor, in its space
  BodyCurve lockedFor_;                // nothing yet
};

}  // namespace Doduva::Bola
