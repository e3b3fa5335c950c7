/*
 * Gives the physics skeleton a body, a collider and a joint per part, and ties each part to the
 * animated bone it follows. BuildStickman2 first looks up every bone, then adds bodies and
 * colliders, then joints, since a joint needs the bodies at both ends. ReattachStickman2 makes the
 * same records but picks up the bodies and joints already on the bones. Both index the parts by
 * RagdollPartId and finish by switching off collisions between chosen pairs.
 */
#include "game/people/body/ActiveRagdollBuilder.h"

#include <stdexcept>

#include "engine/core/Layers.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/body/ActiveRagdollConfig.h"
#include "game/people/body/RagdollScaleLaw.h"

namespace Doduva::ActiveRagdoll {

using PartId = RagdollPartId;
using Group = RagdollGroup;
using Shape = ActiveRagdollBuilder::Shape;

// A row's place must equal its RagdollPartId, and parentIndex is a place in this same table.
// Parents must stand before their children, because MakeParts links to records it has already
// filled: the left lower leg is row 8, its parent 7 the upper leg, whose parent 0 is the hips. The
// mass ratios add up to 1, so the whole person weighs totalMass; a change to one has to be made up
// for in others.
const std::array<ActiveRagdollBuilder::PartSpec, RagdollPartCount> ActiveRagdollBuilder::Specs{{
    {PartId::Hips, "Hips", "", Group::Hips, -1, Shape::Box, 0.15f},
    {PartId::Torso, "Spine", "", Group::Spine, 0, Shape::Box, 0.28f},
    {PartId::Head, "Head", "", Group::Head, 1, Shape::Sphere, 0.083f},
    {PartId::LeftUpperArm, "Left_Upper_Arm", "Left_Lower_Arm", Group::Arm, 1, Shape::Capsule, 0.03f},
    {PartId::LeftLowerArm, "Left_Lower_Arm", "Left_Hand", Group::Arm, 3, Shape::Capsule, 0.025f},
    {PartId::RightUpperArm, "Right_Upper_Arm", "Right_Lower_Arm", Group::Arm, 1, Shape::Capsule, 0.03f},
    {PartId::RightLowerArm, "Right_Lower_Arm", "Right_Hand", Group::Arm, 5, Shape::Capsule, 0.025f},
    {PartId::LeftUpperLeg, "Left_Upper_Leg", "Left_Lower_Leg", Group::Leg, 0, Shape::Capsule, 0.115f},
    {PartId::LeftLowerLeg, "Left_Lower_Leg", "Left_Foot", Group::Leg, 7, Shape::Capsule, 0.05f},
    {PartId::RightUpperLeg, "Right_Upper_Leg", "Right_Lower_Leg", Group::Leg, 0, Shape::Capsule, 0.115f},
    {PartId::RightLowerLeg, "Right_Lower_Leg", "Right_Foot", Group::Leg, 9, Shape::Capsule, 0.05f},
    {PartId::LeftFoot, "Left_Foot", "Left_Toes", Group::Foot, 8, Shape::Box, 0.0235f},
    {PartId::RightFoot, "Right_Foot", "Right_Toes", Group::Foot, 10, Shape::Box, 0.0235f},
}};

namespace {

void Collect(SceneObject& object, ActiveRagdollBuilder::BoneMap& bones) {
  bones.try_emplace(object.Name(), &object);
  for (SceneObject* child : object.Children()) Collect(*child, bones);
}

// The records of both twins' bones, parts tied to their parents.
std::vector<RagdollPart> MakeParts(const ActiveRagdollBuilder::BoneMap& physBones, const SceneObject& physicsRoot,
                                   const ActiveRagdollBuilder::BoneMap& animBones, const SceneObject& targetRoot,
                                   const ActiveRagdollConfig& config, const RagdollScaleLaw& law) {
  std::vector<RagdollPart> parts;
  // Without the reserve a growing vector would move its records and leave the parent pointers
  // dangling. Returning or moving the vector keeps its storage and so the pointers; in a copy they
  // would still point into the source.
  parts.reserve(ActiveRagdollBuilder::Specs.size());  // parents are pointed to
  for (const auto& spec : ActiveRagdollBuilder::Specs) {
    RagdollPart& part = parts.emplace_back();
    part.id = spec.id;
    part.group = spec.group;
    part.physBone = &ActiveRagdollBuilder::FindBone(physBones, spec.boneName, physicsRoot.Name());
    part.animBone = &ActiveRagdollBuilder::FindBone(animBones, spec.boneName, targetRoot.Name());
    // Every part follows its own bone at first; the torso alone is given another one after the
    // loop.
    part.animRefBone = part.animBone;
    part.pid = PidController3(law.ScaleAngular(config.GainsFor(spec.group)));
    // The hips have no parent, so both parent fields keep their defaults.
    if (spec.parentIndex < 0) continue;
    part.parent = &parts[static_cast<std::size_t>(spec.parentIndex)];
    part.animParentBone = part.parent->animBone;
  }
  parts[1].animRefBone =
      &ActiveRagdollBuilder::FindBone(animBones, ActiveRagdollBuilder::TorsoRefBoneName, targetRoot.Name());
  return parts;
}

// Runs before anything is dereferenced; the exception names the argument that was null.
void CheckArguments(const SceneObject* physicsRoot, const SceneObject* targetRoot, const ActiveRagdollConfig* config) {
  if (!physicsRoot) throw std::invalid_argument("physicsRoot");
  if (!targetRoot) throw std::invalid_argument("targetRoot");
  if (!config) throw std::invalid_argument("config");
}

std::shared_ptr<PhysicsMaterial> MakeMaterial(std::string name, float friction) {
  auto material = std::make_shared<PhysicsMaterial>();
  material->name = std::move(name);
  material->friction = material->staticFriction = friction;
  return material;
}

Rigidbody& AddBody(SceneObject& bone, float massRatio, const ActiveRagdollConfig& config, const RagdollScaleLaw& law) {
  auto& body = bone.Add<Rigidbody>();
  // With a totalMass of 60 and a law.mass of 1, the hips' ratio of 0.15 makes 9 kg and a foot's
  // 0.0235 makes 1.41 kg.
  body.SetMass(massRatio * config.totalMass * law.mass);
  body.SetMaxAngularSpeed(config.maxAngularVelocity * law.angVel);
  body.SetAngularDamping(config.angularDrag * law.angVel);
  body.SetMaxPushOutSpeed(config.maxDepenetrationVelocity * law.speed);
  body.SetSolverIterations(config.solverIterations);
  return body;
}

// Thin limbs would be so light to turn that no muscle could hold them against gravity.
void FloorInertia(const RagdollPart& part, const ActiveRagdollConfig& config, const RagdollScaleLaw& law) {
  // The floor works on each axis by itself. With an arm's 0.05 and a law.inertia of 1, moments of
  // (0.002, 0.06, 0.06) become (0.05, 0.06, 0.06). The rotation of the inertia axes is handed back
  // as it was.
  const Vec3 floor(config.InertiaFloorFor(part.group) * law.inertia);
  part.body->SetInertia(glm::max(part.body->Inertia(), floor), part.body->InertiaRotation());
}

}  // namespace

std::vector<RagdollPart> ActiveRagdollBuilder::BuildStickman2(SceneObject* physicsRoot, SceneObject* targetRoot,
                                                              const ActiveRagdollConfig* config, int layerOverride) {
  CheckArguments(physicsRoot, targetRoot, config);
  const BoneMap physBones = MapBones(physicsRoot), animBones = MapBones(targetRoot);
  const auto law = RagdollScaleLaw::FromTransform(physicsRoot);
  std::vector<RagdollPart> parts = MakeParts(physBones, *physicsRoot, animBones, *targetRoot, *config, law);
  const SceneObject& neck = FindBone(physBones, NeckBoneName, physicsRoot->Name());
  // The result is dropped on purpose: the call is there to throw now, while nothing has been
  // changed, so that the lookup with at() in AddCollider finds its bone.
  for (const PartSpec& spec : Specs)
    if (spec.shape == Shape::Capsule) FindBone(physBones, spec.lengthRefBoneName, physicsRoot->Name());

  // All bones are there: from here on nothing fails.
  const auto bodyMaterial = MakeMaterial("RagdollBody", config->bodyFriction),
             footMaterial = MakeMaterial("RagdollFoot", config->footFriction);
  const int layer = layerOverride < 0 ? Layers::Named(RagdollLayerName) : layerOverride;
  for (RagdollPart& part : parts) {
    const PartSpec& spec = Specs[static_cast<std::size_t>(part.id)];
    // If the layer is still negative here, the bones stay on the layers they have.
    if (layer >= 0) part.physBone->SetLayer(layer);
    part.body = &AddBody(*part.physBone, spec.massRatio, *config, law);
    AddCollider(part, spec, physBones, *config, spec.group == Group::Foot ? footMaterial : bodyMaterial);
    // Comes after the collider, because it raises whatever inertia the body has at that moment.
    FloorInertia(part, *config, law);
  }
  RagdollPart& torso = parts[1];
  // The turn from the reference bone to the torso's own animated bone, in the pose of this moment.
  // Reference rotation times this offset gives back the torso bone's rotation, so the animated
  // twin must be in its bind pose when this runs.
  torso.refToOwnBindOffset = Inverse(torso.animRefBone->Rotation()) * torso.animBone->Rotation();

  // A second pass, so that every body and collider exists before the first joint is made.
  for (RagdollPart& part : parts) {
    if (!part.parent) continue;
    // The head turns about the neck bone, whose place is converted into the head's own space.
    // Other parts turn about their own origin.
    const Vec3 anchor = part.id == PartId::Head ? part.physBone->PointToLocal(neck.Position()) : Zero;
    part.joint = &AddJoint(*part.body, *part.parent->body, anchor, LimitsFor(part.id, *config));
  }
  IgnorePairs(parts, *config);
  return parts;
}

// Adds no bodies, colliders or joints. The torso's offset comes from the caller rather than from
// the present pose, which may be any pose by now. A bone without a body throws, and parts handled
// before it have then already had their inertia raised.
std::vector<RagdollPart> ActiveRagdollBuilder::ReattachStickman2(SceneObject* physicsRoot, SceneObject* targetRoot,
                                                                 const ActiveRagdollConfig* config,
                                                                 Quat torsoRefBindOffset) {
  CheckArguments(physicsRoot, targetRoot, config);
  const auto law = RagdollScaleLaw::FromTransform(physicsRoot);
  std::vector<RagdollPart> parts =
      MakeParts(MapBones(physicsRoot), *physicsRoot, MapBones(targetRoot), *targetRoot, *config, law);
  for (RagdollPart& part : parts) {
    part.body = part.physBone->Get<Rigidbody>();
    if (!part.body)
      throw std::runtime_error(fmt::format("再アタッチ失敗: '{}' にRigidbodyが無い", part.physBone->Name()));
    if (part.parent) part.joint = part.physBone->Get<ConfigurableJoint>();
    // Raising to a floor can be repeated: moments that already reach it stay the same.
    FloorInertia(part, *config, law);
  }
  parts[1].refToOwnBindOffset = torsoRefBindOffset;
  IgnorePairs(parts, *config);
  return parts;
}

// The hips stand for the whole person: a body there counts as built, and the other parts aren't
// looked at. A null root counts as not built.
bool ActiveRagdollBuilder::IsBuilt(const SceneObject* physicsRoot) {
  const SceneObject* hips = physicsRoot ? physicsRoot->Descendant(Specs[0].boneName) : nullptr;
  return hips && hips->Get<Rigidbody>();
}

// Looks the bones up by name without throwing, unlike FindBone, so the caller has to test the
// result. A null root gives four null pointers.
ActiveRagdollBuilder::KeyBones ActiveRagdollBuilder::TryResolveKeyBones(SceneObject* physicsRoot) {
  if (!physicsRoot) return {};
  return {physicsRoot->Descendant("Hips"), physicsRoot->Descendant("Head"), physicsRoot->Descendant("Left_Foot"),
          physicsRoot->Descendant("Right_Foot")};
}

// A null root gives an empty map. The keys are views of the objects' names, so the map must not
// outlive the objects or a renaming.
ActiveRagdollBuilder::BoneMap ActiveRagdollBuilder::MapBones(SceneObject* root) {
  BoneMap bones;
  if (root) Collect(*root, bones);
  return bones;
}

SceneObject& ActiveRagdollBuilder::FindBone(const BoneMap& bones, std::string_view name, std::string_view rootName) {
  const auto found = bones.find(name);
  if (found == bones.end())
    throw std::runtime_error(
        fmt::format("ボーン '{}' が '{}' 配下に見つからない。stickman2系のリグか確認すること", name, rootName));
  return *found->second;
}

// Sizes are in the bone's own space, so that they grow with the person.
void ActiveRagdollBuilder::AddCollider(const RagdollPart& part, const PartSpec& spec, const BoneMap& physBones,
                                       const ActiveRagdollConfig& config, std::shared_ptr<PhysicsMaterial> material) {
  SceneObject& bone = *part.physBone;
  if (spec.shape == Shape::Capsule) {
    // The next bone's place seen from this one, so the length is in local units and the person's
    // scale isn't applied twice.
    const float length = Length(bone.PointToLocal(physBones.at(spec.lengthRefBoneName)->Position()));
    const bool hasHand = part.id == PartId::LeftLowerArm || part.id == PartId::RightLowerArm;
    // Only the height grows by the hand; the radius below still comes from the bare length.
    const float height = length + (hasHand ? config.handExtension : 0);
    auto& capsule = bone.Add<CapsuleCollider>();
    capsule.SetAxis(0);
    capsule.SetHeight(height);
    // At the default factor of 0.13, a length of 0.3 gives 0.039, which is kept, while 0.2 gives
    // 0.026 and is raised to 0.03.
    capsule.SetRadius(Clamp(length * config.limbRadiusFactor, config.limbRadiusMin, config.limbRadiusMax));
    // Half the height along −x puts one end of the capsule at the joint. A lower arm 0.25 long
    // with 0.07 for the hand has a height of 0.32 and its centre at −0.16, so it runs from 0 to
    // −0.32.
    capsule.SetCenter({-height / 2, 0, 0});
    capsule.SetMaterial(std::move(material));
  } else if (spec.shape == Shape::Sphere) {
    auto& sphere = bone.Add<SphereCollider>();
    sphere.SetCenter({-0.13f, 0, 0});
    sphere.SetRadius(config.headRadius);
    sphere.SetMaterial(std::move(material));
  } else {
    struct Box {
      Vec3 center, size;
    };
    // The last box is for the feet, the only other parts that Specs gives this shape. A new box
    // part would get it too unless it is added here.
    const Box box = part.id == PartId::Hips    ? Box{{0.02f, 0.015f, 0}, {0.13f, 0.12f, 0.26f}}
                    : part.id == PartId::Torso ? Box{{-0.26f, 0, 0}, {0.54f, 0.15f, 0.3f}}
                                               : Box{{-0.07f, 0.015f, 0}, {0.16f, 0.05f, 0.06f}};
    auto& collider = bone.Add<BoxCollider>();
    collider.SetCenter(box.center);
    collider.SetSize(box.size);
    collider.SetMaterial(std::move(material));
  }
}

// Left and right share one set. The default serves the feet; the hips would land there too, but
// they have no parent and so never ask for limits.
const JointLimitSet& ActiveRagdollBuilder::LimitsFor(RagdollPartId id, const ActiveRagdollConfig& config) {
  switch (id) {
    case PartId::Torso:
      return config.waist;
    case PartId::Head:
      return config.neck;
    case PartId::LeftUpperArm:
    case PartId::RightUpperArm:
      return config.shoulder;
    case PartId::LeftLowerArm:
    case PartId::RightLowerArm:
      return config.elbow;
    case PartId::LeftUpperLeg:
    case PartId::RightUpperLeg:
      return config.hip;
    case PartId::LeftLowerLeg:
    case PartId::RightLowerLeg:
      return config.knee;
    default:
      return config.ankle;
  }
}

ConfigurableJoint& ActiveRagdollBuilder::AddJoint(Rigidbody& body, Rigidbody& connected, Vec3 anchor,
                                                  const JointLimitSet& limits) {
  auto& joint = body.Owner().Add<ConfigurableJoint>();
  joint.axis = Forward;         // the bone's z: it bends,
  joint.secondaryAxis = Right;  // its x: it twists
  joint.linearX = joint.linearY = joint.linearZ = JointMotion::Locked;
  joint.angularX = joint.angularY = joint.angularZ = JointMotion::Limited;
  joint.lowAngularX = limits.flexLow;
  joint.highAngularX = limits.flexHigh;
  // Y goes with the secondary axis, which runs along the bone, and so takes the twist; Z is the
  // remaining, sideways axis. Unlike the bend, both have a single limit for either direction.
  joint.angularYLimit = limits.twist;
  joint.angularZLimit = limits.side;
  joint.projectionDistance = 0.05f;
  joint.projectionAngle = 60;
  joint.anchor = anchor;
  joint.SetConnected(&connected);
  joint.SetConnectedAnchor(joint.ConnectedAnchor());  // from now on it stays where this pose has it
  return joint;
}

// Joined parts don't touch anyway.
void ActiveRagdollBuilder::IgnorePairs(const std::vector<RagdollPart>& parts, const ActiveRagdollConfig& config) {
  IgnorePair(parts, PartId::LeftUpperArm, PartId::Torso);
  IgnorePair(parts, PartId::RightUpperArm, PartId::Torso);
  for (const PartPair& pair : config.extraIgnorePairs) IgnorePair(parts, pair.a, pair.b);
}

// Needs the parts in RagdollPartId order and with their bodies set, so it can't run before those
// exist. If either part has no collider, the pair is left alone.
void ActiveRagdollBuilder::IgnorePair(const std::vector<RagdollPart>& parts, RagdollPartId a, RagdollPartId b) {
  const auto colliderOf = [&](RagdollPartId id) {
    return parts[static_cast<std::size_t>(id)].body->Owner().Get<Collider>();
  };
  Collider *one = colliderOf(a), *other = colliderOf(b);
  if (one && other) Physics::IgnorePair(*one, *other);
}

}  // namespace Doduva::ActiveRagdoll
