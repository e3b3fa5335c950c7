/*
 * Repeats a drawn stroke across one target until the hint is no longer needed, then disables
 * itself. OnFrame counts idle time and starts drags, Draw fixes the stroke's ends in screen
 * pixels, and OnLateFrame stretches the line to where the hand is by then. They share drawnFor_:
 * below 0 nothing shows, otherwise it is the age of the present drag.
 */
#include "game/ui/FirstStrokeHint.h"

#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/throw/targets/IBindable.h"
#include "game/ui/TutorialHand.h"

namespace Doduva {

COMPONENT(FirstStrokeHint);

namespace {
constexpr float FadeSeconds = 0.25f;  // at both ends of a drag
constexpr float PhoneAspect = 9.0f / 16;
constexpr float Slant = 0.015f;  // share of the screen's height that the stroke rises to each side
}  // namespace

void FirstStrokeHint::OnStart() {
  wait_ = firstWait;
  Hide();
  const Level* level = Owner().InParents<Level>();
  if (!level) return;
  counts_ = level->Owner().InChildren<IPlayCounts>();
  if (target) return;
  for (Bola::IBindable* one : level->Owner().AllInChildren<Bola::IBindable>())
    if (!target && Bola::BolaGameController::CountsForClear(*one)) target = one;
}

// Whoever has bound anybody knows how, also where nobody counts.
void FirstStrokeHint::ListenForBinds() {
  const Level* level = Owner().InParents<Level>();
  // The flag is set even when there is no level, so the handlers are added no more than once.
  if (std::exchange(isListening_, true) || !level) return;
  for (Bola::IBindable* one : level->Owner().AllInChildren<Bola::IBindable>())
    one->BoundEvent().Add(this, [this](Bola::IBindable&) { hasBound_ = true; });
}

bool FirstStrokeHint::IsNeeded() const {
  const PlayData* progress = Main::PlayData();
  return !hasBound_ && hand && target && !target->IsBound() && (!progress || progress->levelIndex <= lastLevel) &&
         (!counts_ || counts_->BoundCount() == 0);
}

void FirstStrokeHint::OnFrame() {
  ListenForBinds();
  if (!IsNeeded()) {
    Hide();
    return SetEnabled(false);
  }
  // A touch hides the hint and restarts the idle time; from then on nextWait applies in place of
  // firstWait.
  if (Input::IsPointerDown()) {
    idle_ = 0;
    wait_ = nextWait;
    return Hide();
  }
  idle_ += Time::RealDelta();
  if (idle_ < wait_) return;
  if (drawnFor_ >= 0) drawnFor_ += Time::RealDelta();
  if (drawnFor_ < 0 || drawnFor_ >= TutorialHand::DragSeconds) Draw();
}

// Afresh each time: people walk on.
void FirstStrokeHint::Draw() {
  const Camera* camera = Camera::Main();
  const Bola::Sim::CylinderSurface body = target->GetHitSurface();
  const Vec3 middle = camera ? camera->WorldToScreen(body.AxisPointAt(body.height * height)) : Vec3();
  // Without a camera the middle stays zero, so this return also protects the use of the camera
  // below. Hide sets drawnFor_ below 0, so the next frame tries again.
  if (middle.z <= 0) return Hide();
  const Vec2 along = Vec2(camera->WorldToScreen(body.AxisPointAt(body.height)) - middle);
  Vec2 screen = Graphics::ScreenSize();
  screen.x = std::min(screen.x, screen.y * PhoneAspect);  // people are no wider on wide screens
  const bool lies = std::abs(along.x) > std::abs(along.y);
  // On 1080 × 1920 pixels the defaults give an arm of 259 across and 29 up; on 1920 × 1080 the
  // width counts as 607.5, which gives 146 across.
  const Vec2 arm = lies ? Vec2(screen.y * Slant, -screen.x * reach) : Vec2(screen.x * reach, screen.y * Slant);
  from_ = Vec2(middle) - arm;
  hand->PlayDrag(from_, Vec2(middle) + arm);
  drawnFor_ = 0;
}

void FirstStrokeHint::Hide() {
  drawnFor_ = -1;
  if (hand) hand->Stop();
  if (stroke) stroke->Owner().SetActive(false);
}

// The finger has moved on: so does the line behind it.
void FirstStrokeHint::OnLateFrame() {
  if (drawnFor_ < 0) return;
  const float left = TutorialHand::DragSeconds - drawnFor_;
  Owner().GetOrAdd<CanvasGroup>().alpha = Clamp01(std::min(drawnFor_, left) / FadeSeconds);
  if (!stroke) return;

  stroke->Owner().SetActive(true);
  // The old turn must go first: ScreenToLocal would otherwise measure the way in axes already
  // turned by the last frame.
  stroke->Owner().SetLocalRotation(Quat());
  stroke->SetScreenPosition(from_);
  const Vec2 way = stroke->ScreenToLocal(Vec2(hand->Owner().Position()));
  const float width = stroke->size.y;
  stroke->size.x = Length(way) + width;
  // The line reaches half its width beyond both ends. A way of 180 with width 20 gives a size of
  // 200 and a pivot at 0.05, which is 10 from the left end.
  stroke->pivot.x = width * 0.5f / stroke->size.x;
  stroke->Owner().SetLocalRotation(Euler(0, 0, std::atan2(way.y, way.x) * RadToDeg));
}

}  // namespace Doduva
