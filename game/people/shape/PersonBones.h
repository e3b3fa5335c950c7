// Where the bones of a person are.
#pragma once

#include <array>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Doduva::Bola {

class PersonBones {
 public:
  using PartId = ActiveRagdoll::RagdollPartId;
  using Controller = ActiveRagdoll::ActiveRagdollController;
  static constexpr std::array CoreParts{PartId::Hips,         PartId::Torso,         PartId::Head,
                                        PartId::LeftUpperArm, PartId::RightUpperArm, PartId::LeftUpperLeg,
                                        PartId::RightUpperLeg};
  static constexpr std::array LeftLegChain{PartId::LeftUpperLeg, PartId::LeftLowerLeg, PartId::LeftFoot};
  static constexpr std::array RightLegChain{PartId::RightUpperLeg, PartId::RightLowerLeg, PartId::RightFoot};

  // Both belong to the person and last as long as this does.
  PersonBones(const Component& person, const Ref<Controller>& controller) : controller_(controller), person_(person) {}

  bool HasParts() const;  // a whole body; what asks for single parts needs it
  const ActiveRagdoll::RagdollPart& PartOf(PartId part) const {
    return controller_->Parts()[static_cast<std::size_t>(part)];
  }
  Vec3 PartPosition(PartId part) const;           // of its bone: the joint where the part begins
  static Pose BonePose(const SceneObject& bone);  // as the simulation has it in a physics step, else as it is drawn
  Vec3 HeadCenter() const;
  bool IsCurledUp() const;  // crouching or lying; nobody who dances or sits upright folds up so far
  float BindScale() const;  // its size, 1 for an ordinary person

  // ---- All its bodies as one; none without HasParts()
  template <class Each>
  void EachBody(Each&& each) const {
    if (!HasParts()) return;
    for (const ActiveRagdoll::RagdollPart& part : controller_->Parts())
      if (Rigidbody* body = part.body.get()) each(*body);
  }
  Rigidbody* Hips() const;
  Vec3 CenterOfMass() const;
  Vec3 AverageVelocity() const;                                            // m/s, heavy parts count for more,
  Vec3 AverageAngularVelocity() const;                                     // rad/s, likewise
  void AddMotion(Vec3 velocity, Vec3 angularVelocity, Vec3 center) const;  // m/s, and rad/s about a place

 protected:
  const SceneObject& Owner() const { return person_.Owner(); }
  const Ref<Controller>& controller_;

 private:
  const Component& person_;
};

}  // namespace Doduva::Bola
