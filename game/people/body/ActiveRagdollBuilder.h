// Turns the skeleton of a person's visible twin into thirteen jointed bodies.
//
// Limb bones point along their own −x and bend about z. docs/people.md shows the skeleton.
#pragma once

#include <array>
#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/people/body/RagdollGroup.h"
#include "game/people/body/RagdollPart.h"
#include "game/people/body/RagdollPartId.h"

namespace Engine {
class ConfigurableJoint;
class PhysicsMaterial;
class Rigidbody;
class SceneObject;
}  // namespace Engine

namespace Doduva::ActiveRagdoll {

class ActiveRagdollConfig;
struct JointLimitSet;

class ActiveRagdollBuilder {
 public:
  static constexpr std::string_view RagdollLayerName = "Ragdoll";
  static constexpr std::string_view TorsoRefBoneName = "Ribcage";  // the animated bone that the torso follows
  static constexpr std::string_view NeckBoneName = "Neck";         // where the head is joined on
  static constexpr float FlexSign = 1;                             // joints bend forward by positive angles

  enum class Shape : int { Box = 0, Sphere = 1, Capsule = 2 };
  struct PartSpec {
    RagdollPartId id;
    std::string_view boneName;           // in both twins
    std::string_view lengthRefBoneName;  // where the limb ends; empty for others
    RagdollGroup group;
    int parentIndex;  // −1 for the hips
    Shape shape;
    float massRatio;  // of the whole person
  };
  static const std::array<PartSpec, RagdollPartCount> Specs;  // in RagdollPartId order

  // The parts, in RagdollPartId order. What is missing is thrown before anything has been changed.
  static std::vector<RagdollPart> BuildStickman2(SceneObject* physicsRoot, SceneObject* targetRoot,
                                                 const ActiveRagdollConfig* config,
                                                 int layerOverride = -1);  // −1: the layer "Ragdoll"
  // The same over bodies and joints that are there already, as in the copy of a living person.
  static std::vector<RagdollPart> ReattachStickman2(SceneObject* physicsRoot, SceneObject* targetRoot,
                                                    const ActiveRagdollConfig* config, Quat torsoRefBindOffset);
  static bool IsBuilt(const SceneObject* physicsRoot);

  // The ends of a person, before it is built too. True when all are there.
  struct KeyBones {
    SceneObject *hips = nullptr, *head = nullptr, *leftFoot = nullptr, *rightFoot = nullptr;
    explicit operator bool() const { return hips && head && leftFoot && rightFoot; }
  };
  static KeyBones TryResolveKeyBones(SceneObject* physicsRoot);

  // An object and all below it by name; the first one depth first keeps the name. Names live in the objects.
  using BoneMap = std::unordered_map<std::string_view, SceneObject*>;
  static BoneMap MapBones(SceneObject* root);
  static SceneObject& FindBone(const BoneMap& bones, std::string_view name, std::string_view rootName);  // throws

  static const JointLimitSet& LimitsFor(RagdollPartId id, const ActiveRagdollConfig& config);
  static void IgnorePair(const std::vector<RagdollPart>& parts, RagdollPartId a, RagdollPartId b);

 private:
  static void AddCollider(const RagdollPart& part, const PartSpec& spec, const BoneMap& physBones,
                          const ActiveRagdollConfig& config, std::shared_ptr<PhysicsMaterial> material);
  static void IgnorePairs(const std::vector<RagdollPart>& parts, const ActiveRagdollConfig& config);
  static ConfigurableJoint& AddJoint(Rigidbody& body, Rigidbody& connected, Vec3 anchor, const JointLimitSet& limits);
};

}  // namespace Doduva::ActiveRagdoll
