// Special bolas that the player has: how many, how they are refilled, and the menu that shows them.
#pragma once

#include <memory>

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {
class BolaOfferSchedule;
}

namespace Doduva::Bola {

struct ShopTuning {
  bool bolaEquipModeEnabled = false;                     // offers after clears hand out bolas that stay equipped
  std::shared_ptr<BolaOfferSchedule> bolaOfferSchedule;  // none: no offers

  bool bolaAmmoEnabled = false;
  int bolaAmmoInitial = 5;
  int bolaAmmoMax = 99999;
  int bolaAmmoRewardGrant = 5;  // for the first advert, one more for each further one
  int bolaAmmoUnlimitedBindThreshold = 10000;
  bool bolaAmmoRewardDevBypass = false;  // for developers: refills without adverts
  float bolaUiSlowScale = 0.2f;          // time scale while the menu of bolas is open
  float bolaUiSlowRamp = 0.15f;

  std::shared_ptr<AudioClip> purchaseSe;
  float purchaseSeVolume = 1;
  std::shared_ptr<AudioClip> shopSwitchSe;
  float shopSwitchSeVolume = 1;
  std::shared_ptr<AudioClip> shopOpenSe;
  float shopOpenSeVolume = 1;
  FIELDS(bolaEquipModeEnabled, bolaOfferSchedule, bolaAmmoEnabled, bolaAmmoInitial, bolaAmmoMax, bolaAmmoRewardGrant,
         bolaAmmoUnlimitedBindThreshold, bolaAmmoRewardDevBypass, bolaUiSlowScale, bolaUiSlowRamp, purchaseSe,
         purchaseSeVolume, shopSwitchSe, shopSwitchSeVolume, shopOpenSe, shopOpenSeVolume)
};

}  // namespace Doduva::Bola
