// Through which people notice what happens around them. Whatever flies, binds, hurts or bursts tells the hub; everybody
// who feels something hears of it.
//
//   EmotionPerceptionHub::NotifyHazardBurst(barrel.Position());
#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"

namespace Doduva::Bola {
class BolaView;
class IBindable;
}  // namespace Doduva::Bola

namespace Doduva::Emotion {

class EmotionHazardSource;
class EnemyEmotionController;

class EmotionPerceptionHub {
 public:
  static void NotifyBolaSweep(Bola::BolaView& bola, Vec3 from, Vec3 to);  // it has flown that far in one physics step
  static void NotifyBolaMissed(Bola::BolaView& bola, Vec3 position);
  static void NotifyAllyBound(Bola::IBindable& target);
  static void NotifyAllyHarmed(Bola::IBindable& victim);  // struck by lightning, or set on fire
  static void NotifyHazardBurst(Vec3 position);           // an explosion, a jet of flame

  // Who is there. Those that are gone read as null.
  static const std::vector<Ref<EnemyEmotionController>>& Listeners();
  static const std::vector<Ref<EmotionHazardSource>>& Hazards();

  // By themselves, as they come and go.
  static void Register(EnemyEmotionController* controller);
  static void Unregister(EnemyEmotionController* controller);
  static void RegisterHazard(EmotionHazardSource* hazard);
  static void UnregisterHazard(EmotionHazardSource* hazard);
};

}  // namespace Doduva::Emotion
