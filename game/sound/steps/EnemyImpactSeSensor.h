// On a part of a person's body: tells the person's voice what it touches.
#pragma once

#include "engine/core/Component.h"
#include "game/sound/steps/EnemyImpactSeVoice.h"

namespace Doduva {

class EnemyImpactSeSensor : public Component {
 public:
  static constexpr bool Single = true;

  Ref<EnemyImpactSeVoice> voice;

  void OnContactBegin(const Contact& contact) override {
    if (voice) voice->ReportContact(contact);
  }
};

}  // namespace Doduva
