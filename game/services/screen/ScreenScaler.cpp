/*
 * Creates a texture of the scaled screen size at the start, lets the main camera draw into it and
 * hands it to the image as its sprite. Either of the two may be absent.
 */
#include "game/services/screen/ScreenScaler.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/Canvas.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "engine/services/Services.h"

namespace Pelko {

COMPONENT(ScreenScaler);  // waits for a screen of the old kind

void ScreenScaler::ManualStart() {
  const Vec2 screen = Graphics::ScreenSize();
  const double dpi = Device::ScreenDpi();
  // 1080 x 1920 at 400 dpi with the default fields gives 0.25 and thus 270 x 480. Without a known
  // dpi the scale is at least 1.
  const double scale =
      std::max(dpi > 0 ? requestDpi / dpi : 1.0, static_cast<double>(minVMin) / std::min(screen.x, screen.y));
  scaledWidth_ = static_cast<int>(std::ceil(scale * screen.x));
  scaledHeight_ = static_cast<int>(std::ceil(scale * screen.y));

  const auto texture = std::make_shared<Texture>(scaledWidth_, scaledHeight_);
  texture->name = fmt::format("RT_{}x{}", scaledWidth_, scaledHeight_);
  texture->linear = true;  // a finished picture
  if (mainCamera) mainCamera->target = texture;
  if (blitDestination) blitDestination->SetSprite(Sprite::Of(texture));
}

}  // namespace Pelko
