// A person as a rope meets it that runs over the head and between the legs: the way round the body, and the limbs that
// it lies on or gets caught at.
#pragma once

#include <memory>
#include <optional>
#include <span>

#include "game/people/shape/PersonBones.h"

namespace Doduva::Bola {

namespace Sim {
struct CylinderSurface;
struct VerticalLoopArm;
class VerticalLoopSection;
}  // namespace Sim
class BodyMeasures;
class PersonShape;
struct VerticalLoopCatchCapsule;
struct VerticalLoopSkinBone;

class LoopedBody : public PersonBones {
 public:
  using LoopSection = std::shared_ptr<const Sim::VerticalLoopSection>;

  LoopedBody(const Component& person, const Ref<Controller>& controller, const BodyMeasures& measures,
             PersonShape& shape)
      : PersonBones(person, controller), measures_(measures), shape_(shape) {}

  // ---- The way round the body; null when it is curled up
  LoopSection BuildSection(Vec3 wrapAxis, float ropeRadius, std::optional<Vec3> pivot);
  LoopSection BuildTiltFrame(Vec3 drawnAxis, Vec3 fallbackLateral, float ropeRadius);
  LoopSection BuildTiltFrame(const Sim::CylinderSurface& bundle, Vec3 drawnAxis, Vec3 fallbackLateral,
                             float ropeRadius);  // of one that winds round several people

  // ---- What the rope holds on to
  std::optional<Pose> TryGetPartPose(int part) const;
  int CollectCatchCapsules(int armPick, bool thighs, std::span<VerticalLoopCatchCapsule> into) const;
  int CollectSkinBones(bool leftArm, bool rightArm, std::span<VerticalLoopSkinBone> into) const;

 private:
  struct Around;  // the person's cylinder and the bones that a loop goes by
  std::optional<Around> TryGetAround();
  Sim::VerticalLoopArm Arm(bool left) const;  // HasParts()

  const BodyMeasures& measures_;
  PersonShape& shape_;
};

}  // namespace Doduva::Bola
