// For developers: shows one mood or one reaction of the giant eater beside it, over and over.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/eater/EatManFace.h"
#include "game/animals/eater/SwallowTimeline.h"

namespace Doduva {

class EatManSampler : public Component {
 public:
  EatManFace::Mood mood = EatManFace::Mood::GrumpyIdle;  // when he has no reaction
  SwallowState reaction = SwallowState::Idle;
  float every = 4;  // s
  FIELDS(mood, reaction, every)

  void OnFrame() override;

 private:
  void ShowMood(EatManFace& face);
  void ShowReaction() const;

  float next_ = 0;  // game time
  Ref<SceneObject> food_;
};

}  // namespace Doduva
