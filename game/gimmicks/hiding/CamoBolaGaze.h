// Somebody who hides can't help following the bola that comes for him.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Emotion {
class EnemyEmotionController;
}

namespace Doduva {

class CamoBolaGaze : public Component {
 public:
  static constexpr bool Single = true;
  float lookRefreshSeconds = 0.25f;
  float maxAngleDeg = 55;  // that his head turns; the rest of him keeps still
  FIELDS(lookRefreshSeconds, maxAngleDeg)

  void OnCreate() override;
  void OnFrame() override;

 private:
  Ref<Emotion::EnemyEmotionController> feelings_;
};

}  // namespace Doduva
