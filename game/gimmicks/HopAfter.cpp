/*
 * Follows its goal in hops, each an arc with a rocking turn and a landing sound. OnStart sets it
 * down at the goal; from then on OnFrame starts a new way whenever the goal has moved over 1 cm.
 */
#include "game/gimmicks/HopAfter.h"

#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(HopAfter);

void HopAfter::OnEnable() { Level::StateChanged->Add(this, &HopAfter::HandleLevelState); }
void HopAfter::OnDisable() { Level::StateChanged->Remove(this); }

void HopAfter::HandleLevelState(Level& level, Level::State state) {
  // The event tells of every level, so only its own may change the goal.
  if (state == Level::State::Completed && clearGoal && Owner().InParents<Level>() == &level) goal = clearGoal;
}

void HopAfter::OnStart() {
  upright_ = Owner().Rotation();
  from_ = to_ = goal ? goal->Position() : Owner().Position();
  Owner().SetPosition(to_);
}

void HopAfter::OnFrame() {
  if (!goal) return;
  if (Distance(goal->Position(), to_) > 0.01f) {
    // It may be in mid-hop, so the new way starts at the old ground height, not in the air.
    from_ = Flat(Owner().Position()) + Up * to_.y;
    to_ = goal->Position();
    hops_ = 0;
  }
  // Rounded up to whole hops: 2 m at 0.9 gives 3, each 0.67 m long.
  const float count = std::ceil(Distance(from_, to_) / std::max(hopLength, 0.01f));
  if (hops_ >= count) return;
  const float before = std::floor(hops_);
  hops_ = std::min(hops_ + Time::Delta() / std::max(hopSeconds, 0.01f), count);
  const float swing = std::sin(Pi * hops_);  // one way and the other
  Owner().SetPosition(Lerp(from_, to_, hops_ / count) + Up * (hopHeight * std::abs(swing)));
  Owner().SetRotation(AngleAxis(rockDeg * swing, Forward) * upright_);
  // Passing a whole number is a landing.
  if (std::floor(hops_) > before) SeManager::Instance().PlayVaried(landingSe, 0.5f, 0.9f, 1.15f);
}

}  // namespace Doduva
