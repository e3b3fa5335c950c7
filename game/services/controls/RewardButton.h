// An offer that is free, or costs watching an advert: then a film stands on it.
#pragma once

#include "game/services/controls/OfferButton.h"

namespace Pelko::HyperCasual {

class RewardButton : public OfferButton {
 public:
  Ref<Image> movieIcon;
  Ref<Text> text;
  bool useInactiveColorWhenLocked = false;  // dim as long as it costs an advert
  FIELDS_AFTER(OfferButton, movieIcon, text, useInactiveColorWhenLocked)

  void ManualStart(std::function<void(int id)> onFire, bool free, const std::string& textOverride, int id,
                   SoundManager* soundManager);
  void ManualUpdate(bool rewardedReady, float deltaTime);
  void ToFree();
  int Id() const { return number_; }
  bool Free() const { return !movieIcon || !movieIcon->Owner().IsActive(); }

 private:
  Color movieColor_;
};

}  // namespace Pelko::HyperCasual
