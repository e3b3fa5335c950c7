// Something that people do with their whole body when they feel something: a component beside EnemyEmotionController,
// which lets one at a time have its way.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/people/feelings/EmotionBehaviourKind.h"
#include "game/people/feelings/EmotionKind.h"
#include "game/people/held/HeldItemKind.h"

namespace Doduva::Emotion {

class EnemyEmotionController;

struct EmotionSnapshot {  // of somebody, at one tick
  EmotionKind kind = EmotionKind::Neutral;
  Vec2 va{};                           // its mood: pleasure and excitement, −1..1
  float bravery = 0, sensitivity = 0;  // −1..1
  bool alert = false;                  // it has noticed that something is going on
  bool hasThreat = false;              // in the last seconds,
  Vec3 threatPoint{};                  // there
  Bola::HeldItemKind heldItems = Bola::HeldItemKind::None;
};

class IEmotionReactionBehaviour {
 public:
  static constexpr float TickInterval = 0.125f;  // s

  virtual ~IEmotionReactionBehaviour() = default;
  virtual EmotionBehaviourKind BehaviourKind() const = 0;  // one of them
  virtual int Priority() const = 0;                        // the higher one interrupts the lower
  virtual bool CanEnter(const EmotionSnapshot& snapshot) const = 0;
  virtual void Enter(EnemyEmotionController& owner) = 0;
  virtual void Tick(const EmotionSnapshot& /*snapshot*/) {}
  virtual void LateApply() {}  // every frame, once the head looks where it should
  virtual bool IsDone() const = 0;
  enum class End { Over, Bound };  // bound: a rope winds round it, and whatever pose it is in remains
  virtual void Exit(End end) = 0;
};

}  // namespace Doduva::Emotion
