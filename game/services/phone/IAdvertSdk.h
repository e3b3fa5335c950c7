// The phone's advert mediation platform. Units are told by the identifiers that the app has there.
#pragma once

#include <string>

#include "engine/base/Maths.h"
#include "engine/core/Event.h"
#include "game/services/Names.h"

namespace Pelko::HyperCasual {

class IAdvertSdk {
 public:
  enum class Format : int { Interstitial, Rewarded, Banner };

  struct Revenue {
    double amount = 0;  // US dollars
    std::string networkName, adUnitId, placement;
  };

  // Told on the main thread.
  struct Events {
    Event<> Loaded, LoadFailed, DisplayFailed, Hidden, Clicked, RewardReceived;
    Event<const Revenue&> RevenuePaid;
  };
  Events interstitial, rewarded, banner;

  virtual ~IAdvertSdk() = default;
  virtual void Initialize() = 0;
  virtual bool IsInitialized() const = 0;
  virtual std::string CountryCode() const = 0;  // where the player is

  virtual void Load(Format format, const std::string& unitId) = 0;
  virtual bool IsReady(Format format, const std::string& unitId) const = 0;
  virtual void Show(Format format, const std::string& unitId, const std::string& placement) = 0;

  virtual void CreateBanner(const std::string& unitId) = 0;  // at the bottom centre of the screen
  virtual void SetBannerBackgroundColor(const std::string& unitId, Color color) = 0;
  virtual void ShowBanner(const std::string& unitId) = 0;
  virtual void HideBanner(const std::string& unitId) = 0;

  virtual void ShowMediationDebugger() = 0;
  virtual void ShowCreativeDebugger() = 0;
};

}  // namespace Pelko::HyperCasual
