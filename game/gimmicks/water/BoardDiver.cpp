/*
 * Runs an endless coroutine: he waits on the board, leaps along an arc and goes under, after lying
 * on the ice first if there is any. Dive awaits Leap and LieOnIce, so each is over before the next
 * step moves him. Whether the pool is frozen is asked on landing, then frame by frame until it
 * thaws.
 */
#include "game/gimmicks/water/BoardDiver.h"

#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/water/FreezableWater.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(BoardDiver);

bool BoardDiver::IsFrozen() const { return pool && pool->IsFrozen(); }

Routine BoardDiver::Dive() {
  constexpr float outOfSight = 4;  // m down
  auto& animator = *Owner().Get<Animator>();
  // Taken once, since each round starts from here again after the later steps have moved him away.
  const Pose board{Owner().Position(), Owner().Rotation()};
  for (;;) {
    Owner().SetPose(board.position, board.rotation);
    animator.Play("Wait");
    co_await Seconds(waitSeconds);
    animator.Play("Jump");
    co_await Leap(board);
    if (IsFrozen()) co_await LieOnIce();
    LevelFx::Spawn(splashFx.get(), Owner().Position());
    SeManager::Instance().PlayVaried(splashSe, 0.5f, 0.95f, 1.1f);
    Owner().SetPosition(Owner().Position() - Up * outOfSight);
    co_await Seconds(underSeconds);
  }
}

Routine BoardDiver::Leap(Pose board) {
  for (float passed = 0; passed < leapSeconds;) {
    passed += Time::Delta();
    const float share = Clamp01(passed / leapSeconds);
    // With the default values he is 0.5 - 1.3 × 0.25 = 0.175 m above the board halfway; at share 1
    // the arc is 0 and he is exactly at leap.
    Owner().SetPosition(board.position + leap * Vec3(share, share * share, share) +
                        Up * (4 * leapHeight * share * (1 - share)));
    co_await NextFrame();
  }
}

Routine BoardDiver::LieOnIce() {
  constexpr float thickness = 0.13f, headHeight = 1.5f;  // m
  Owner().Get<Animator>()->Play("Flat");
  Owner().SetPose(Owner().Position() + Up * thickness, LookRotation(-Up, Right));
  SeManager::Instance().PlayVaried(thudSe, 1, 0.95f, 1.05f);
  const Ref<SceneObject> stars = LevelFx::Spawn(stunFx.get(), Owner().Position() + Right * headHeight + Up * 0.4f);
  while (IsFrozen()) co_await NextFrame();
  if (stars) Destroy(stars.get());
}

}  // namespace Doduva
