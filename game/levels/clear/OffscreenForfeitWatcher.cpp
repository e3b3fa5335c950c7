#include "game/levels/clear/OffscreenForfeitWatcher.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "game/throw/BolaConfig.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

COMPONENT(OffscreenForfeitWatcher);

OffscreenForfeitWatcher::OffscreenForfeitWatcher() = default;
OffscreenForfeitWatcher::~OffscreenForfeitWatcher() = default;

OffscreenForfeitWatcher& OffscreenForfeitWatcher::EnsureFor(BolaGameController& controller, std::shared_ptr<BolaConfig> config,
                                                            const std::vector<Ref<IBindable>>& targets, SceneObject& host) {
  auto& watcher = host.GetOrAdd<OffscreenForfeitWatcher>();
  watcher.controller_ = &controller;
  watcher.config_ = std::move(config);
  watcher.forfeitedCount_ = 0;
  watcher.watched_.clear();
  for (const auto& target : targets)
    if (target && BolaGameController::CountsForClear(*target)) watcher.watched_.push_back({target, {}});
  return watcher;
}

float OffscreenForfeitWatcher::MaxOffscreenSeconds() const {
  float longest = 0;
  for (const Watched& watched : watched_) longest = std::max(longest, watched.state.offscreenSeconds);
  return longest;
}

void OffscreenForfeitWatcher::OnFrame() {
  const Camera* camera = Camera::Main();
  if (!controller_ || !camera) return;
  const auto params = OffscreenForfeitMath::Params::Of(config_.get());
  for (Watched& watched : watched_)
    if (!watched.state.forfeited && watched.target && !watched.target->IsBound()) Watch(watched, *camera, params);
}

void OffscreenForfeitWatcher::Watch(Watched& watched, const Camera& camera, const OffscreenForfeitMath::Params& params) {
  const Sim::CylinderSurface surface = watched.target->GetHitSurface();
  const Vec3 middle = surface.AxisPointAt(surface.height * 0.5f), eye = camera.Owner().Position();
  const float distance = Distance(eye, middle);
  OffscreenForfeitMath::State& state = watched.state;
  if (!OffscreenForfeitMath::Step(state, OffscreenForfeitMath::IsOnScreen(camera.WorldToViewport(middle), params.margin),
                                  OffscreenForfeitMath::IsFallen(middle.y, eye.y, params.fallDepth),
                                  OffscreenForfeitMath::IsFar(distance, params.farDistance), Time::Delta(), params))
    return;

  ++forfeitedCount_;
  Log::Info(fmt::format("[OffscreenForfeitWatcher] {} を脱落扱い（画面外 {:.1f}s / 落下 {:.1f}s / 遠方 {:.1f}s・y={:.1f}・カメラから {:.1f}m）",
                        dynamic_cast<Component&>(*watched.target).Owner().Name(), state.offscreenSeconds, state.fallSeconds,
                        state.farSeconds, middle.y, distance));
  controller_->NotifyForfeit(watched.target.get(), ForfeitReasons::Offscreen);
}

}  // namespace Doduva::Bola
