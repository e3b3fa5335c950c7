// What happens when all is over, for those who still watch: some things appear, others are gone or go off. What appears
// may be animated, and begins from its start; what stands there already starts to move.
#pragma once

#include "engine/animation/Animator.h"
#include "engine/core/Component.h"
#include "game/elements/fire/ignition/IExternallyIgnitable.h"
#include "game/levels/Level.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class ClearSurprise : public Component {
 public:
  std::vector<Ref<SceneObject>> appear, vanish;
  std::vector<Ref<SceneObject>> appearNearest;  // on a ride that turns: only one of them,
  Ref<SceneObject> place;                       // the nearest to this
  std::vector<Ref<Animator>> start;             // those that aren't enabled
  std::vector<Ref<Bola::IExternallyIgnitable>> ignite;
  float delaySeconds = 0.6f;  // after the last bind
  std::shared_ptr<AudioClip> se;
  FIELDS(appear, vanish, appearNearest, place, start, ignite, delaySeconds, se)

  void OnEnable() override;
  void OnDisable() override;

 private:
  void Surprise() const;
  SceneObject* Nearest() const;  // of appearNearest; null without any
};

}  // namespace Doduva
