/*
 * Places a hand picture on the screen and animates it by tweens that move it or swap its sprite.
 * Each Play method ends the tween before it, sets the starting place and picture, and keeps the
 * new tween in tween_, so one at most drives the hand. Show makes the image visible, and Stop
 * hides it.
 */
#include "game/ui/TutorialHand.h"

namespace Doduva {

COMPONENT(TutorialHand);

namespace {
// Where the fingertip lies in the pictures, in shares of their size.
constexpr Vec2 TapFingertip{0.1f, 0.5f}, DragFingertip{0.45f, 0.9f};

constexpr float TapSeconds = 0.5f;         // lifted, and as long pressed
constexpr float SingleLiftSeconds = 0.1f;  // before a single tap
constexpr float SinglePressSeconds = 0.3f;
}  // namespace

void TutorialHand::Show(const std::shared_ptr<Sprite>& sprite, Vec2 fingertip) {
  if (!image) return;
  // With the pivot on the fingertip, MoveTo puts the fingertip, not the picture's middle, on the
  // point.
  image->Area().pivot = fingertip;
  image->SetSprite(sprite);
  image->SetNativeSize();
  image->SetEnabled(true);
}

void TutorialHand::ChangeTapSprite1() { Show(tapSprite1, TapFingertip); }
void TutorialHand::ChangeTapSprite2() { Show(tapSprite2, TapFingertip); }
void TutorialHand::MoveTo(Vec2 point) { Owner().SetPosition({point, 0}); }

Tween TutorialHand::PlayTap(Vec2 point) {
  tween_.Kill();
  MoveTo(point);
  ChangeTapSprite1();
  // Runs on every step but swaps the sprite only when the half changes: lifted below 0.5, pressed
  // from there on, and lifted again when the loop starts over.
  const auto tap = [this, isDown = false](float share) mutable {
    if (isDown == (share >= 0.5f)) return;
    isDown = !isDown;
    isDown ? ChangeTapSprite2() : ChangeTapSprite1();
  };
  return tween_ = Tween::Value(this, 0, 1, tap,
                               {.seconds = 2 * TapSeconds, .ease = Ease::Linear, .realTime = true, .loops = -1});
}

Tween TutorialHand::PlayTapOnce(std::function<void()> pressed) {
  // The pointer is read once, here; the hand doesn't follow it afterwards.
  return PlayTapOnce(Input::PointerPosition(), std::move(pressed));
}

Tween TutorialHand::PlayTapOnce(Vec2 point, std::function<void()> pressed) {
  Stop();
  MoveTo(point);
  ChangeTapSprite1();
  constexpr float seconds = SingleLiftSeconds + SinglePressSeconds;
  // The tweened value is the time in seconds, from 0 to 0.4. At 0.1 the hand goes down and the
  // callback runs, once thanks to isDown, even if there is no image.
  const auto tap = [this, isDown = false, pressed = std::move(pressed)](float time) mutable {
    if (isDown || time < SingleLiftSeconds) return;
    isDown = true;
    ChangeTapSprite2();
    if (pressed) pressed();
  };
  return tween_ =
             Tween::Value(this, 0, seconds, tap,
                          {.seconds = seconds, .ease = Ease::Linear, .realTime = true, .ended = [this] { Stop(); }});
}

Tween TutorialHand::PlayDrag(Vec2 from, Vec2 to) {
  tween_.Kill();
  MoveTo(from);
  Show(dragSprite, DragFingertip);
  const auto drag = [this, from, to](float share) { MoveTo(Lerp(from, to, share)); };
  return tween_ = Tween::Value(this, 0, 1, drag,
                               {.seconds = DragSeconds, .ease = Ease::InOutQuad, .realTime = true, .loops = -1});
}

void TutorialHand::ShowDragStatic(float scale) {
  tween_.Kill();
  // The scale stays on the owner afterwards, and the place is left as it was; the other methods
  // here don't touch the scale.
  Owner().SetLocalScale(scale);
  Show(dragSprite, DragFingertip);
}

void TutorialHand::Stop() {
  tween_.Kill();
  if (image) image->SetEnabled(false);
}

}  // namespace Doduva
