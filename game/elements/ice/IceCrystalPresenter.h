// A crystal of ice round somebody or something: it grows, has mist round its foot, and can be knocked away.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/elements/ice/CrystalFit.h"

namespace Engine {
class Collider;
class Rigidbody;
}  // namespace Engine

namespace Doduva::Bola {

class BolaElementDefinition;

class IceCrystalPresenter : public Component {
 public:
  static constexpr bool Single = true;

  static PerRun<Event<IceCrystalPresenter&>> PhysicsAttachedEvent;  // it has a collider and a body now

  // Null when the element has no crystal.
  static IceCrystalPresenter* Spawn(const std::shared_ptr<BolaElementDefinition>& element, const CrystalFit& fit, SceneObject* owner);
  static IceCrystalPresenter* TryGetForOwner(const SceneObject* owner);  // null when there is none, or it is being eaten

  void BeginDevour();  // eaten with its owner: from now on somebody else moves it
  void StopMist();
  Rigidbody* Body() const { return body_.get(); }  // null until it is fully grown
  Collider* BodyCollider() const { return bodyCollider_.get(); }

 private:
  Ref<Rigidbody> body_;
  Ref<Collider> bodyCollider_;
};

}  // namespace Doduva::Bola
