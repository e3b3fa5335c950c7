/*
 * Builds the carried stack: OnStart asks the recipe's Pile() for the layout, and Hand() makes a
 * scene object below this component's owner for each piece. The object only borrows the mesh and
 * materials of the prefab and gets a disabled collider and a HeldItem of its own. Nothing ties the
 * pieces to one another. They stay a stack because they share both grip bones and differ in offset
 * and yaw, and each drops by itself.
 */
#include "game/people/held/CargoStack.h"

#include "engine/picture/Mesh.h"
#include "engine/picture/Renderer.h"
#include "game/people/held/HeldItem.h"

namespace Doduva::Bola {

COMPONENT(CargoStack);

void CargoStack::OnStart() {
  if (!recipe) return;
  for (const auto& piece : recipe->Pile()) Hand(piece);
}

void CargoStack::Hand(const CargoStackRecipe::Piece& piece) {
  auto& object = *new SceneObject(piece.prefab->Name(), &Owner());
  // Stays inactive until its fields are filled: HeldItem::OnCreate looks for a bone of its own
  // when gripBoneA is still null.
  object.SetActive(false);
  object.SetLocalScale(piece.scale);
  const auto* original = piece.prefab->Get<MeshRenderer>();
  auto& shown = object.Add<MeshRenderer>();
  shown.mesh = original->mesh;
  shown.SetMaterials(original->Materials());

  const Bounds bounds = original->mesh->bounds;
  // The collider is sized in mesh space, so the inset is divided by the scale: 0.01 m at scale 0.5
  // takes off 0.04 there, which is 0.02 m in the world, 0.01 on either side.
  const Vec3 size = bounds.Size() - Vec3(2 * recipe->colliderInset / piece.scale);
  if (piece.shape == CargoColliderShape::Sphere) {
    auto& ball = object.Add<SphereCollider>();
    ball.SetCenter(bounds.center);
    ball.SetRadius(std::min({size.x, size.y, size.z}) * 0.5f);
    ball.SetEnabled(false);
  } else {
    auto& box = object.Add<BoxCollider>();
    box.SetCenter(bounds.center);
    box.SetSize(size);
    box.SetEnabled(false);
  }

  auto& item = object.Add<HeldItem>();
  item.kind = HeldItemKind::Cargo;
  item.gripBoneA = gripBoneA;
  item.gripBoneB = gripBoneB;
  item.gripPalmOffset = recipe->gripPalmOffset;
  item.gripLocalOffset = recipe->gripLocalOffset + piece.at;
  item.gripLocalEuler = recipe->gripLocalEuler + Vec3{0, piece.yaw, 0};
  item.mass = piece.mass;
  item.dropUpSpeed = recipe->releasePopSpeed;
  item.dropTorqueImpulse = recipe->releaseTorqueImpulse;
  item.dropCollision = recipe->dropCollision;
  item.dropAngularDamping = recipe->angularDamping;
  item.dropMaxDepenetrationVelocity = recipe->maxDepenetrationVelocity;
  item.dropPhysicsMaterial = recipe->pieceMaterial;
  item.continuousCollision = recipe->continuousCollision;
  item.enableCollidersOnRelease = true;
  item.ignoreSiblingHeldItems = !recipe->collideBetweenPieces;
  item.armCollisionRestoreDelay = recipe->armCollisionRestoreDelay;
  item.gateLevelCompleteUntilLanded = recipe->gateLevelCompleteUntilLanded;
  item.landedSpeed = recipe->landedSpeed;
  item.gateTimeoutSeconds = recipe->gateTimeoutSeconds;
  object.SetActive(true);
}

}  // namespace Doduva::Bola
