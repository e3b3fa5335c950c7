// How a stack of boxes, melons or cakes is piled up that somebody carries in both hands: tier upon tier. The same
// recipe gives the same stack.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"
#include "game/Names.h"
#include "game/people/held/HeldItemDropCollision.h"

namespace Doduva::Bola {

enum class CargoColliderShape : int { Box = 0, Sphere = 1 };  // balls roll away

struct CargoTier {
  std::vector<Ref<SceneObject>> prefabPool;  // whose mesh it shows, shuffled
  int count = 2;
  float footprint = 0;    // m of each piece's longer side; 0: the recipe's
  float spreadX = 0.22f;  // m from one to the next
  Vec2 driftXZ{};         // m aside: 25 to 40 % of the footprint, and it topples when it drops
  float yawDeg = 0, yawJitterDeg = 6;
  float posJitter = 0.012f;  // m
  CargoColliderShape colliderShape = CargoColliderShape::Box;
  float massPerPiece = 2;         // kg
  float massJitterRatio = 0.15f;  // 0..0.5
  FIELDS(prefabPool, count, footprint, spreadX, driftXZ, yawDeg, yawJitterDeg, posJitter, colliderShape, massPerPiece,
         massJitterRatio)
};

class CargoStackRecipe : public Asset {
 public:
  std::vector<CargoTier> tiers;  // from the bottom up
  float defaultFootprint = 0.3f;
  float clearance = 0.02f;            // m between neighbours
  float colliderInset = 0.01f;        // m on every side
  Vec3 gripLocalOffset{0, 0, 0.09f};  // as HeldItem's, and so are those below
  float gripPalmOffset = 0.04f;
  Vec3 gripLocalEuler{};
  std::shared_ptr<PhysicsMaterial> pieceMaterial;
  float angularDamping = 0.15f;
  bool continuousCollision = false;  // for pieces thinner than 7 cm
  HeldItemDropCollision dropCollision = HeldItemDropCollision::HitRagdollExceptArms;
  float releasePopSpeed = 1.8f;        // m/s
  float releaseTorqueImpulse = 0.05f;  // N·m·s
  bool collideBetweenPieces = true;
  float armCollisionRestoreDelay = 0.45f;
  float maxDepenetrationVelocity = 1.5f;
  float totalMassCap = 14;  // kg
  bool gateLevelCompleteUntilLanded = true;
  float landedSpeed = 0.45f;
  float gateTimeoutSeconds = 3;
  int seed = 20260807;
  FIELDS(tiers, defaultFootprint, clearance, colliderInset, gripLocalOffset, gripPalmOffset, gripLocalEuler,
         pieceMaterial, angularDamping, continuousCollision, dropCollision, releasePopSpeed, releaseTorqueImpulse,
         collideBetweenPieces, armCollisionRestoreDelay, maxDepenetrationVelocity, totalMassCap,
         gateLevelCompleteUntilLanded, landedSpeed, gateTimeoutSeconds, seed)

  struct Piece {
    const SceneObject* prefab = nullptr;
    CargoColliderShape shape = CargoColliderShape::Box;
    Vec3 at{};      // m from the stack's foot, of the mesh's origin
    float yaw = 0;  // degrees
    float scale = 1;
    float mass = 1;  // kg
  };
  std::vector<Piece> Pile() const;
};

}  // namespace Doduva::Bola
