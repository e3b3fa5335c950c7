/*
 * Each frame it looks at the targets in play through the main camera, has OffscreenForfeitMath run
 * their clocks, and logs and reports whoever is out. EnsureFor supplies controller, tuning and
 * targets. In frames without a controller or a main camera the clocks stand still.
 */
#include "game/levels/clear/OffscreenForfeitWatcher.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "game/levels/clear/ForfeitReasons.h"

namespace Doduva::Bola {

COMPONENT(OffscreenForfeitWatcher);

OffscreenForfeitWatcher::OffscreenForfeitWatcher() = default;
OffscreenForfeitWatcher::~OffscreenForfeitWatcher() = default;

OffscreenForfeitWatcher& OffscreenForfeitWatcher::EnsureFor(BolaGameController& controller,
                                                            std::shared_ptr<const ForfeitTuning> tuning,
                                                            const std::vector<Ref<IBindable>>& targets,
                                                            SceneObject& host) {
  auto& watcher = host.GetOrAdd<OffscreenForfeitWatcher>();
  // Begin is enough for a new start, as this watcher adds no callbacks to its targets.
  watcher.Begin(controller, std::move(tuning), targets);
  return watcher;
}

void OffscreenForfeitWatcher::OnFrame() {
  const Camera* camera = Camera::Main();
  if (!controller_ || !camera) return;
  for (Watched& watched : watched_)
    if (IsInPlay(watched)) Watch(watched, *camera);
}

void OffscreenForfeitWatcher::Watch(Watched& watched, const Camera& camera) {
  // One point stands for the whole body, so a target can count as out of sight while an arm still
  // shows.
  const Vec3 middle = watched.target->GetHitLine().Middle(), eye = camera.Owner().Position();
  const float distance = Distance(eye, middle);
  OffscreenForfeitMath::State& state = watched.state;
  // The tests are independent: with the camera at a height of 12 and a fall depth of 30, a target
  // below -18 counts as fallen even while it is on the screen.
  if (!OffscreenForfeitMath::Step(
          state, OffscreenForfeitMath::IsOnScreen(camera.WorldToViewport(middle), tuning_->offscreenForfeitMargin),
          OffscreenForfeitMath::IsFallen(middle.y, eye.y, tuning_->offscreenForfeitFallDepth),
          OffscreenForfeitMath::IsFar(distance, tuning_->offscreenForfeitFarDistance), Time::Delta(), *tuning_))
    return;

  Log::Info(fmt::format(
      "[OffscreenForfeitWatcher] {} を脱落扱い（画面外 {:.1f}s / 落下 {:.1f}s / 遠方 {:.1f}s・y={:.1f}・カメラから "
      "{:.1f}m）",
      ObjectOf(watched).Name(), state.offscreenSeconds, state.fallSeconds, state.farSeconds, middle.y, distance));
  DropOut(watched, ForfeitReasons::Offscreen);
}

}  // namespace Doduva::Bola
