// The store's service that knows from where the app was installed, and what the phone tells of itself. All of it may
// throw.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace Pelko::HyperCasual {

class IInstallReferrerSdk {
 public:
  struct Listener {                   // told on the main thread
    std::optional<int> responseCode;  // 0: connected
    bool disconnected = false;
    bool Done() const { return responseCode || disconnected; }
  };
  struct Details {
    std::string referrer;
    std::int64_t clickTime = 0, installBeginTime = 0;  // s since 1970
  };
  struct Display {
    int width = 0, height = 0;  // pixels
    float density = 0;          // 1: as dense as the first phones
  };
  struct Storage {
    std::int64_t blockSize = 0, blocks = 0, freeBlocks = 0;  // bytes
  };

  virtual ~IInstallReferrerSdk() = default;
  virtual void StartConnection(std::shared_ptr<Listener> listener) = 0;
  virtual std::optional<Details> GetInstallReferrer() = 0;
  virtual void EndConnection() = 0;

  virtual std::string AdvertisingId() = 0;  // empty: the player doesn't give it
  virtual std::string OsVersion() = 0;
  virtual std::string Manufacturer() = 0;
  virtual std::string Model() = 0;
  virtual std::string Locale() = 0;   // "ja_JP"
  virtual std::string Carrier() = 0;  // empty without telephony
  virtual std::string Timezone() = 0;
  virtual Display GetDisplay() = 0;
  virtual Storage GetStorage() = 0;
};

}  // namespace Pelko::HyperCasual
