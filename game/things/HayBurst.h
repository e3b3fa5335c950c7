// A hay bale that a storm has thrown up bursts where it comes down: what is left is a heap of straw that hides nobody.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/things/HayWindLift.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

class HayBurst : public Component {
 public:
  using Companions = With<HayWindLift>;

  float burstSpeed = 2.5f;  // m/s at which it comes down
  Ref<SceneObject> burstFx, heap;
  std::shared_ptr<AudioClip> burstSe;
  FIELDS(burstSpeed, burstFx, heap, burstSe)

  void OnContactBegin(const Contact& contact) override;

 private:
  bool burst_ = false;
};

}  // namespace Doduva::Bola
