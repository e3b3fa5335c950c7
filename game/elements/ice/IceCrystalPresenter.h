// A crystal of ice round somebody or something: it grows, has mist round its foot, and can be knocked away. It goes
// with its owner.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/elements/ice/CrystalFit.h"

namespace Engine {
class Collider;
class Mesh;
class MeshRenderer;
class Rigidbody;
}  // namespace Engine

namespace Doduva::Bola {

class BolaElementDefinition;
class IceCrystalKnockback;

class IceCrystalPresenter : public Component {
 public:
  static constexpr bool Single = true;

  // For bodies of which only the size is known; one is picked by the place. None: a straight crystal.
  std::vector<std::shared_ptr<Mesh>> variantMeshes;
  FIELDS(variantMeshes)

  static PerRun<Event<IceCrystalPresenter&>> PhysicsAttachedEvent;  // it has a collider and a body now

  // Null when the element has no crystal.
  static IceCrystalPresenter* Spawn(const std::shared_ptr<BolaElementDefinition>& element, const CrystalFit& fit,
                                    SceneObject* owner);
  static IceCrystalPresenter* TryGetForOwner(
      const SceneObject* owner);  // null when there is none, or it is being eaten

  void BeginDevour();  // eaten with its owner: from now on somebody else moves it
  void StopMist();
  SceneObject* Frozen() const { return owner_.get(); }  // who or what is inside
  Rigidbody* Body() const { return body_.get(); }       // null until it is fully grown
  Collider* BodyCollider() const { return bodyCollider_.get(); }
  IceCrystalKnockback* Knockback() const { return knockback_.get(); }

  static Vec3 GrowthAt(float t);  // shares of its full size; shoots up a little too far
  static float IceOuterRadiusFor(float fitRadius, float radiusMargin);  // of its corners
  static float ApexHeightFor(float height, float heightMargin);

  void OnCreate() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  void Setup(const std::shared_ptr<BolaElementDefinition>& element, const CrystalFit& fit);
  void Shape(const CrystalFit& fit);
  void SpawnBirthFx(Vec3 foot) const;
  void SpawnMist(const CrystalFit& fit);
  SceneObject* SpawnMistAt(Vec3 position, Vec3 foot, float scale) const;
  void AttachPhysics();

  std::shared_ptr<BolaElementDefinition> element_;
  Ref<SceneObject> owner_;
  Vec3 fullScale_{1, 1, 1};
  float grownFor_ = 0;  // s
  bool growing_ = false, devouring_ = false;
  Ref<SceneObject> mist_, tipMist_;
  Ref<Rigidbody> body_;
  Ref<Collider> bodyCollider_;
  Ref<IceCrystalKnockback> knockback_;
};

}  // namespace Doduva::Bola
