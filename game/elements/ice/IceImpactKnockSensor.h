// Where the level has IceImpactKnock: heavy things that run into a crystal send it flying, too.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

class BolaElementDefinition;
class IceCrystalKnockback;

using IceImpactKnockFeature = Feature<LevelFeatureKeys::IceImpactKnock>;

class IceImpactKnockSensor : public Component {
 public:
  static constexpr bool Single = true;

  static void AttachIfOn(IceCrystalKnockback& knock, const std::shared_ptr<BolaElementDefinition>& element,
                         SceneObject* owner);
  static bool IsImpactor(const Rigidbody* other, const SceneObject* owner, float minMass);
  static bool IsStrongEnough(Vec3 approach,
                             float minSpeed);  // level speed counts: what falls on it doesn't push it aside

  void OnContactBegin(const Contact& contact) override;

 private:
  std::shared_ptr<BolaElementDefinition> element_;
  Ref<IceCrystalKnockback> knock_;
  Ref<SceneObject> owner_;
};

}  // namespace Doduva::Bola
