/*
 * Hub reports go through Strike, which filters them by shot, while the direct bind notice carries
 * no shot and parts of the device call StrikePart. All of them end in Advance, which notes frame
 * and shot, lets the subclass prepare, raises stage_ and hands it to OnStageChanged. PromoteStage
 * raises it too, but leaves those notes and the strike count alone.
 */
#include "game/gimmicks/power/ElementDevice.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/power/PowerLineConductor.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

void ElementDevice::OnEnable() { Bola::ElementFieldHub::Register(this); }
void ElementDevice::OnDisable() { Bola::ElementFieldHub::Unregister(this); }

Bounds ElementDevice::StrikeBounds() const { return PowerLineConductor::Expand(WorldBounds(), strikeMargin); }

// The centre moves by half the growth: 1.6 m around 0.6, stretched by 1, becomes 2.6 around 1.1,
// and the bottom stays at -0.2.
void ElementDevice::StretchBoxUp(float metres) {
  boxSize.y += metres;
  boxCenter.y += metres / 2;
}

void ElementDevice::OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) {
  Strike(bola.ShotId(), point, element, AcceptsElement(element->kind) && BindWrapsDevice(bola));
}

void ElementDevice::OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) {
  Strike(bola.ShotId(), point, element);
}

// Comes before the level is told of the same bind.
void ElementDevice::OnElementBindReaction(const Element& element, Vec3 point) {
  if (IsActiveAndEnabled() && element && AcceptsElement(element->kind) && lastAdvanceFrame_ != Time::Frame())
    Advance(element, point);
}

void ElementDevice::Strike(int shotId, Vec3 point, const Element& element, bool wrapsDevice) {
  if (!IsActiveAndEnabled() || !element || !AcceptsElement(element->kind)) return;
  if (!GimmickVehicleKit::TryClaimShot(handledShotId_, shotId)) return;
  // The direct notice of a bind leaves shot 0 for this frame, so the hub's report of the same bind
  // doesn't raise the stage again.
  const bool wasWrappedNow = lastAdvanceFrame_ == Time::Frame() && lastAdvanceShot_ == 0;
  if (!wasWrappedNow && (wrapsDevice || StrikeBounds().Contains(point))) Advance(element, point, shotId);
}

void ElementDevice::StrikePart(int shotId, Vec3 point, const Element& element) {
  // Asks for the last shot that advanced, not the last one handled: a bola that came down outside
  // the box can still count here.
  if (!IsActiveAndEnabled() || !element || !AcceptsElement(element->kind) || lastAdvanceShot_ == shotId) return;
  handledShotId_ = shotId;
  Advance(element, point, shotId);
}

void ElementDevice::Advance(const Element& element, Vec3 point, int shotId) {
  lastAdvanceFrame_ = Time::Frame();
  lastAdvanceShot_ = shotId;
  // May itself raise stage_, so it has to run before the stage is compared with the top.
  BeforeStrikeAdvance();
  const int top = std::max(maxStage, 1);
  if (stage_ >= top) return OnStageCapped(element, point);
  stage_ = std::min(stage_ + std::max(StagesForStrike(stage_), 1), top);
  ++strikeCount_;
  OnStageChanged(stage_, element, point);
}

bool ElementDevice::PromoteStage(const Element& element, Vec3 point) {
  if (stage_ >= std::max(maxStage, 1)) return false;
  OnStageChanged(++stage_, element, point);
  return true;
}

}  // namespace Doduva
