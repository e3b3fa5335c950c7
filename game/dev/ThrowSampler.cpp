/*
 * Plays one scripted trial as a coroutine and then completes the level. OnStart starts Play, which
 * draws the strokes through the level's launcher, waits for the set time, strikes, rests and sets
 * the state. A counter that outlives the component picks the strike in turn: throw, drop or carts.
 */
#include "game/dev/ThrowSampler.h"

#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/throw/BolaLauncher.h"

namespace Doduva::Bola {

COMPONENT(ThrowSampler);

namespace {
PerRun<int> rounds;
}

void ThrowSampler::OnStart() { Start(Play()); }

Routine ThrowSampler::Play() {
  const int round = (*rounds)++ % 3;
  float now = 0;
  for (const Stroke& stroke : strokes) {
    // Times count from the start, so the wait is the difference: strokes at 1 and 2.5 wait 1 and
    // 1.5 s. The strokes must stand in order of time.
    co_await Seconds(stroke.at - now);
    now = stroke.at;
    Draw(stroke);
  }
  co_await Seconds(at - now);
  Strike(round);
  co_await Seconds(rest);
  if (auto* level = Owner().InParents<Level>()) level->SetCurrentState(Level::State::Completed);
}

void ThrowSampler::Draw(const Stroke& stroke) const {
  const Camera* camera = Camera::Main();
  auto* launcher = InLevel::RootOf(*this).InChildren<BolaLauncher>();
  if (!camera || !launcher || !stroke.from || !stroke.to) return;
  const auto seen = [&](const Ref<SceneObject>& person) {
    const Vec3 point = camera->WorldToScreen(person->Position() + Up * stroke.height);
    return Vec2(point.x, point.y);
  };
  const Vec2 first = seen(stroke.from), last = seen(stroke.to);
  // Overshoot in pixels, from how tall the stroke's height looks at the first person: 200 pixels
  // give 120. It goes left of from and right of to, so from should be the left one on screen.
  const float past = 0.6f * Length(Vec2(0, seen(stroke.from).y - camera->WorldToScreen(stroke.from->Position()).y));
  // Held by the class, not by this launcher, so it is cleared after the launch, or later shots
  // would keep it.
  BolaLauncher::SetForcedShotElement(stroke.element);
  launcher->Launch(std::vector<Vec2>{first - Vec2(past, 0), (first + last) * 0.5f, last + Vec2(past, 0)});
  BolaLauncher::ClearForcedShotElement();
}

void ThrowSampler::Strike(int round) const {
  if (round == 2)
    for (const auto& cart : carts) GimmickVehicleKit::MakeDynamic(cart.get(), cartVelocity);
  if (round == 1 && floor) floor->SetActive(false);
  // In this round the people are left to the carts.
  if (round == 2) return;
  for (const auto& person : InLevel::People(*this, Search::Active))
    if (round == 0)
      GimmickRagdoll::Launch(person.get(), velocity, 90, {.bound = false});
    else
      GimmickRagdoll::Drop(person.get());
}

}  // namespace Doduva::Bola
