// The tuning of people's physics bodies. Lengths, masses and gains hold for a person of scale 1;
// RagdollScaleLaw carries them over to other sizes.
#pragma once

#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/people/body/JointLimitSet.h"
#include "game/people/body/PartPair.h"
#include "game/people/body/PidGains.h"
#include "game/people/body/RagdollEffectorId.h"
#include "game/people/body/RagdollGroup.h"

namespace Doduva::ActiveRagdoll {

class ActiveRagdollConfig : public Asset {
 public:
  float totalMass = 60;              // kg, of all parts together
  float muscleWeight = 1;            // 0..1; 0 is limp
  float relaxDuration = 0.25f;       // s for the muscles to go limp, or to recover
  float spawnMuscleRampTime = 0.3f;  // s for them to set in after creation

  // An invisible string from the hips to where the animation has them.
  float balanceAssist = 1;     // 0..1
  float hipsPosKp = 100;       // 1/s²
  float hipsPosKd = 20;        // 1/s
  float hipsPosMaxAccel = 50;  // m/s²; a stronger push breaks the string

  // Muscles: kp, ki, kd, integral clamp, output clamp.
  PidGains hips{600, 60, 50, 12.5f, 2500};
  PidGains spine{400, 40, 40, 11.3f, 1500};
  PidGains head{250, 25, 25, 12, 1000};
  PidGains arm{250, 25, 20, 14.4f, 1200};
  PidGains leg{450, 45, 40, 13.3f, 2000};
  PidGains foot{150, 15, 12, 12, 600};

  PidGains effectorHand{550, 0, 48, 0, 180};
  PidGains effectorHead{200, 0, 25, 0, 40};
  PidGains effectorFoot{420, 0, 42, 0, 150};
  float effectorRotationCoupling = 0.15f;  // 0..1 of the muscles that an arm keeps while its hand is fully pulled
  float effectorLegCoupling = 0.05f;       // the same for a leg and its foot
  float effectorWeightRampTime = 0.08f;    // s

  // Standing to attention.
  Vec3 attentionHandOffset{0.18f, -0.1f, 0.03f};  // of the right hand: right, up, forward of the hips, m
  float attentionLegAdductDeg = 20;               // each leg turns inward at the hip
  float attentionStanceHalfWidth = 0.08f;         // m from the middle to each foot
  float attentionFootFriction = 0.1f;             // lets the feet slide together

  float limbRadiusFactor = 0.13f;  // of the limb's length,
  float limbRadiusMin = 0.03f;     // m, but never thinner than this
  float limbRadiusMax = 0.055f;    // m, nor thicker than this
  float headRadius = 0.12f;        // m
  float handExtension = 0.07f;     // m that a lower arm is longer for its hand
  float bodyFriction = 0.6f;
  float footFriction = 0.9f;

  // Least moments of inertia, kg·m². Thin limbs would droop for good under their own weight.
  float inertiaFloorHips = 2;
  float inertiaFloorSpine = 2.5f;
  float inertiaFloorHead = 0.3f;
  float inertiaFloorArm = 0.05f;
  float inertiaFloorLeg = 0.3f;
  float inertiaFloorFoot = 0.05f;

  float maxAngularVelocity = 30;       // rad/s; arms swing at 10 to 20
  int solverIterations = 10;           // a chain of seven parts, the heaviest nine times the lightest, needs them
  int solverVelocityIterations = 2;    // without effect: every iteration here settles velocities
  float maxDepenetrationVelocity = 5;  // m/s
  float targetAngVelClamp = 25;        // rad/s that a target is believed to turn at; animations may jump
  float angularDrag = 1;               // 1/s

  // What remains of the animated motion when a body turns dynamic.
  float bindLinearVelocityScale = 0.4f;
  float bindMaxLinearVelocity = 2;  // m/s
  float bindAngularVelocityScale = 0.5f;

  // Joints: least and greatest bend, twist, sideways. A limit of exactly 0 makes them jitter.
  JointLimitSet waist{-25, 35, 20, 20};
  JointLimitSet neck{-40, 30, 40, 25};
  JointLimitSet shoulder{-80, 130, 60, 70};
  JointLimitSet elbow{-5, 140, 10, 10};
  JointLimitSet hip{-25, 110, 25, 45};
  JointLimitSet knee{-5, 140, 8, 8};
  JointLimitSet ankle{-35, 25, 10, 15};

  std::vector<PartPair> extraIgnorePairs;  // besides joined parts and the upper arms with the torso
  bool applyCounterTorque = false;         // muscles push the parent part back
  bool syncNonSimulatedBones = true;       // fingers, shoulders and such follow the animation of a dynamic person

  FIELDS(totalMass, muscleWeight, relaxDuration, spawnMuscleRampTime, balanceAssist, hipsPosKp, hipsPosKd,
         hipsPosMaxAccel, hips, spine, head, arm, leg, foot, effectorHand, effectorHead, effectorFoot,
         effectorRotationCoupling, effectorLegCoupling, effectorWeightRampTime, attentionHandOffset,
         attentionLegAdductDeg, attentionStanceHalfWidth, attentionFootFriction, limbRadiusFactor, limbRadiusMin,
         limbRadiusMax, headRadius, handExtension, bodyFriction, footFriction, inertiaFloorHips, inertiaFloorSpine,
         inertiaFloorHead, inertiaFloorArm, inertiaFloorLeg, inertiaFloorFoot, maxAngularVelocity, solverIterations,
         solverVelocityIterations, maxDepenetrationVelocity, targetAngVelClamp, angularDrag, bindLinearVelocityScale,
         bindMaxLinearVelocity, bindAngularVelocityScale, waist, neck, shoulder, elbow, hip, knee, ankle,
         extraIgnorePairs, applyCounterTorque, syncNonSimulatedBones)

  const PidGains& GainsFor(RagdollGroup group) const;
  const PidGains& GainsForEffector(RagdollEffectorId id) const;
  float InertiaFloorFor(RagdollGroup group) const;
};

}  // namespace Doduva::ActiveRagdoll
