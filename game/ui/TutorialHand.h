// The finger that shows where to tap and how to draw. It moves in real time, however slow the game is.
//
// Places are pixels from the lower left corner of the screen. What plays goes on until the next call or Stop.
#pragma once

#include <functional>
#include <memory>

#include "engine/canvas/Canvas.h"
#include "engine/core/Tween.h"
#include "game/Names.h"

namespace Doduva {

class TutorialHand : public Component {
 public:
  using Companions = With<UiRect>;

  Ref<Image> image;                    // beside it or below it
  std::shared_ptr<Sprite> tapSprite1;  // lifted
  std::shared_ptr<Sprite> tapSprite2;  // pressed
  std::shared_ptr<Sprite> dragSprite;
  FIELDS(image, tapSprite1, tapSprite2, dragSprite)

  Tween PlayTap(Vec2 point);                              // taps there again and again
  Tween PlayTapOnce(std::function<void()> pressed = {});  // where the player's finger is
  Tween PlayTapOnce(Vec2 point, std::function<void()> pressed = {});
  static constexpr float DragSeconds = 1.8f;
  Tween PlayDrag(Vec2 from, Vec2 to);  // again and again
  void ShowDragStatic(float scale);
  void MoveTo(Vec2 point);
  void ChangeTapSprite1();  // lifted
  void ChangeTapSprite2();  // pressed
  void Stop();              // hides it

  bool IsShown() const { return image && image->IsEnabled(); }

 private:
  void Show(const std::shared_ptr<Sprite>& sprite, Vec2 fingertip);

  Tween tween_;
};

}  // namespace Doduva
