// The water that a fuse box drives.
#include "engine/core/Time.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/Polyline.h"
#include "game/gimmicks/power/BreakerPanel.h"
#include "game/levels/LevelFx.h"
#include "game/things/explosive/Blast.h"

namespace Doduva {

// The flag is set before the sparks set out, so another hit while they run does not send them
// again. Without cables there is no blast and the water starts at once.
void BreakerPanel::StartSurge() {
  if (surgeStarted_ || Electrified() || surgeCurrents.empty()) return;
  surgeStarted_ = true;
  if (surgeCables.empty()) return Electrify();
  Spark(SparkPoint());
  // The cables run side by side, so the blast waits for the slowest.
  float longest = 0;  // s
  for (const auto& cable : surgeCables)
    longest = std::max(longest, sparks_.Send(Polyline::Of(cable.get()), surgeSpacing, surgeCableSpeed, electricDef));
  After(longest, [this] {
    Blast();
    Electrify();
  });
}

void BreakerPanel::Blast() {
  if (std::exchange(blasted_, true)) return;
  for (const auto& point : surgeBlastPoints) {
    if (!point) continue;
    for (const auto& effect : {surgeBlastFlashFx, surgeBlastFx})
      LevelFx::Spawn(effect.get(), point->Position(), surgeBlastFxScale, surgeBlastFxSeconds);
    Bola::Blast{point->Position()}.GoOff();
  }
  for (const auto& body : surgeBlastBodies) {
    GimmickVehicleKit::MakeDynamic(body.get(), surgeBlastLaunch);
    if (body) body->SetAngularVelocity(Right * 6.0f);
  }
}

void BreakerPanel::Electrify() {
  // Reached from StartSurge and from ApplyElement; a second pass would append the heights again
  // and restart the clock.
  if (Electrified() || surgeCurrents.empty()) return;
  electrifiedAt_ = Time::Now();
  surges_ = true;
  // Missing entries store 0 to keep the indices in step with the lists, which must not change
  // order or length afterwards.
  for (const auto& current : surgeCurrents) surfacesBefore_.push_back(current ? current->Water().SurfaceY() : 0);
  for (const auto& node : surgeRiseNodes) nodesBefore_.push_back(node ? node->Position().y : 0);
  Spark(SparkPoint());
}

void BreakerPanel::StepSurge() {
  const float elapsed = Time::Now() - electrifiedAt_;
  // Halfway through the ramp, at 0.3 of 0.6 s, a strength of 3.5 gives 2.25. A ramp of 0 s gives
  // full strength at once and avoids dividing by it.
  const float strength = Lerp(1, surgeStrength, surgeRampSeconds > 0 ? elapsed / surgeRampSeconds : 1);
  const float rise = surgeRiseMeters * SmoothStep01(surgeRiseSeconds > 0 ? elapsed / surgeRiseSeconds : 1);
  for (std::size_t i = 0; i < surgeCurrents.size(); ++i) {
    if (!surgeCurrents[i]) continue;
    surgeCurrents[i]->SetExternalScale(strength, 1);
    // Set from the stored height, not added to the present one, so the rise does not pile up from
    // frame to frame.
    if (rise > 0) surgeCurrents[i]->Water().SetSurfaceY(surfacesBefore_[i] + rise);
  }
  for (std::size_t i = 0; rise > 0 && i < surgeRiseNodes.size(); ++i) {
    if (!surgeRiseNodes[i]) continue;
    Vec3 at = surgeRiseNodes[i]->Position();
    at.y = nodesBefore_[i] + rise;
    surgeRiseNodes[i]->SetPosition(at);
  }
  // Decided after the values are written, so the last step still sets the final ones. With 0.6 and
  // 1.2 s it ends after 1.2, or after 0.6 if nothing rises.
  surges_ = elapsed < std::max(surgeRampSeconds, surgeRiseMeters > 0 ? surgeRiseSeconds : 0);
}

}  // namespace Doduva
