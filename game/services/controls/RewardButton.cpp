/*
 * No flag tells free offers from those that cost an advert: the icon's active state is itself the
 * record, which ToFree clears and Free() reads.
 */
#include "game/services/controls/RewardButton.h"

namespace Pelko::HyperCasual {

COMPONENT(RewardButton);  // waits for a shop with adverts

void RewardButton::ManualStart(std::function<void(int id)> onFire, bool free, const std::string& textOverride, int id,
                               SoundManager* soundManager) {
  Begin(std::move(onFire), id, soundManager);
  if (free) ToFree();
  if (text && !textOverride.empty()) text->SetText(textOverride);
  // Kept as the colour to return to, since ManualUpdate goes on to recolour the icon.
  if (movieIcon) movieColor_ = movieIcon->color;
}

void RewardButton::ToFree() {
  if (movieIcon) movieIcon->Owner().SetActive(false);
}

void RewardButton::ManualUpdate(bool rewardedReady, float deltaTime) {
  ShowState(!Free() && !rewardedReady, deltaTime);
  if (Free()) return;
  // Free() was false, so movieIcon is set here.
  if (IsDim())
    Tint(*movieIcon);
  else
    movieIcon->SetColor(movieColor_);
  if (useInactiveColorWhenLocked && baseImage) Tint(*baseImage);
}

}  // namespace Pelko::HyperCasual
