/*
 * Replays one chosen mood or reaction at a fixed interval, so that it can be watched without
 * playing a level. OnFrame keeps the time and picks the way: reaction Idle leads to ShowMood,
 * which drives the face, and the rest to ShowReaction, which drives the swallow reaction.
 */
#include "game/dev/EatManSampler.h"

#include "engine/core/Time.h"
#include "game/animals/eater/EatManSwallowReaction.h"

namespace Doduva {

COMPONENT(EatManSampler);

using Mood = EatManFace::Mood;

void EatManSampler::OnFrame() {
  auto* face = Owner().Get<EatManFace>();
  // A face is needed even when only reactions are shown. As next_ begins at 0, the first showing
  // comes without a wait.
  if (!face || Time::Now() < next_) return;
  next_ = Time::Now() + every;
  if (reaction == SwallowState::Idle)
    ShowMood(*face);
  else
    ShowReaction();
}

void EatManSampler::ShowMood(EatManFace& face) {
  // The food is made once, one step ahead of the mouth, and stays there as a child of the giant;
  // later showings use it again.
  if (!food_) {
    food_ = new SceneObject("Food", &Owner());
    food_->SetPosition(face.MouthWorldPoint() + Owner().Forward());
  }
  if (mood == Mood::OpenWide) face.NotifyIncoming(food_.get());
  if (mood == Mood::Chewing) face.Swallow();
  if (mood == Mood::Disappointed) face.NotifyInedible(food_.get());
  // Celebrating waits until the last happy mood is over. A mood without a line here, such as
  // GrumpyIdle, leaves the face to itself.
  if (mood == Mood::Happy && face.CurrentMood() != Mood::Happy) face.Celebrate();
}

void EatManSampler::ShowReaction() const {
  using ActiveRagdoll::EatenReactionKind;
  using Bola::BolaElementKind;
  // Any reaction but Idle needs an EatManSwallowReaction on the same object.
  auto& giant = *Owner().Get<EatManSwallowReaction>();
  switch (reaction) {
    case SwallowState::Idle:
      break;
    case SwallowState::Spicy:
      giant.SwallowKind(EatenReactionKind::Spicy);
      break;
    // Combo is both in a row: Spicy first, then it falls through to Explosive.
    case SwallowState::Combo:
      giant.SwallowKind(EatenReactionKind::Spicy);
      [[fallthrough]];
    case SwallowState::Explosive:
      giant.SwallowKind(EatenReactionKind::Explosive);
      break;
    case SwallowState::Shocked:
      giant.Shock();
      break;
    case SwallowState::ElementFire:
      giant.SwallowBoundElement(BolaElementKind::Fire);
      break;
    case SwallowState::ElementZap:
      giant.SwallowBoundElement(BolaElementKind::Electric);
      break;
    case SwallowState::ElementFireHit:
      giant.ElementHit(BolaElementKind::Fire);
      break;
    case SwallowState::ElementZapHit:
      giant.ElementHit(BolaElementKind::Electric);
      break;
  }
}

}  // namespace Doduva
