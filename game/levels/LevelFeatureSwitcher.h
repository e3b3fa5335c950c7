// Shows the second variant of a piece of its level when the level has the feature key. The template holds the first
// one.
#pragma once

#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class LevelFeatureSwitcher : public Component {
 public:
  static constexpr int Order = -100;  // the others start with what it has chosen

  std::string featureKey;                          // one of LevelFeatureKeys
  std::vector<Ref<SceneObject>> activateOnGate;    // inactive in the template
  std::vector<Ref<SceneObject>> deactivateOnGate;  // never its own object nor one above it
  std::vector<Ref<Component>> enableOnGate;        // disabled in the template
  std::vector<Ref<Collider>> enableCollidersOnGate;
  std::vector<Ref<Rigidbody>> wakeOnGate;  // kinematic in the template
  FIELDS(featureKey, activateOnGate, deactivateOnGate, enableOnGate, enableCollidersOnGate, wakeOnGate)

  bool Opened() const { return opened_; }
  void Open();  // whatever the key says
  void OnStart() override;

 private:
  bool opened_ = false;
};

}  // namespace Doduva
