/*
 * Opens a connection to the store's install referrer service and is then polled with TryGetResult
 * until the listener is done. The result is handed out a single time, with either the referrer and
 * facts about the device or an error text. Dropping the client marks the end, after a failed start
 * as well as after a result.
 */
#include "game/services/analytics/InstallReferrerWrapper.h"

#include <thread>

#include "engine/core/Log.h"
#include "engine/services/Services.h"

namespace Pelko::HyperCasual {

namespace {

constexpr std::int64_t Gigabyte = std::int64_t{1} << 30;

template <class Reading>
void Read(Reading reading) {  // one fact that can't be had leaves the others alone
  try {
    reading();
  } catch (const std::exception& exception) {
    Log::Exception(exception);
  }
}

}  // namespace

// The client must not be null. If the connection can't be started, TryGetResult gives nothing from
// then on, the same as while waiting.
InstallReferrerWrapper::InstallReferrerWrapper(std::shared_ptr<IInstallReferrerSdk> client)
    : client_(std::move(client)), listener_(std::make_shared<IInstallReferrerSdk::Listener>()) {
  try {
    client_->StartConnection(listener_);
    Log::Info("InstallReferrerWrapper: startConnection called");
  } catch (const std::exception& exception) {
    Log::Error(fmt::format("InstallReferrerWrapper init exception: {}", exception.what()));
    client_.reset();
  }
}

std::optional<InstallReferrerWrapper::Result> InstallReferrerWrapper::TryGetResult() {
  if (!client_ || !listener_->Done()) return std::nullopt;
  Result result;
  try {
    // Assigned as a whole: if reading throws midway, the result holds the error alone and no
    // half-filled fields.
    result = ReadResult();
  } catch (const std::exception& exception) {
    result.error = fmt::format("Exception: {}", exception.what());
  }
  // Closed after reading, which still needs the connection, and through Read, so that a failure to
  // close doesn't lose the result.
  Read([this] { client_->EndConnection(); });
  client_.reset();
  Log::Info("InstallReferrerWrapper done : " + (result.error.empty() ? result.installReferrer : result.error));
  return result;
}

InstallReferrerWrapper::Result InstallReferrerWrapper::ReadResult() {
  Result result;
  // An absent code also differs from 0 and counts as a failure: code 2 gives "ResponseCode: 2",
  // none gives "ResponseCode: ".
  if (listener_->responseCode != 0) {
    result.error = "ResponseCode: " + (listener_->responseCode ? std::to_string(*listener_->responseCode) : "");
    return result;
  }
  const auto details = client_->GetInstallReferrer();
  if (!details) {
    result.error = "ReferrerDetails null";
    return result;
  }
  result.installReferrer = details->referrer;
  result.referrerClickTimestampSeconds = std::to_string(details->clickTime);
  result.installBeginTimestampSeconds = std::to_string(details->installBeginTime);
  result.gaid = client_->AdvertisingId();
  SetAdditionalInfo(result);
  return result;
}

void InstallReferrerWrapper::SetAdditionalInfo(Result& result) {
  result.packageName = Device::AppId();
  result.appVersion = Device::Version();
  // The standard library gives 0 when the number isn't known.
  result.cpuCores = static_cast<int>(std::thread::hardware_concurrency());
  Read([&] { result.osVersion = client_->OsVersion(); });
  Read([&] {
    const std::string manufacturer = client_->Manufacturer();
    result.deviceModel = manufacturer.empty() ? client_->Model() : manufacturer + " " + client_->Model();
  });
  Read([&] { result.locale = client_->Locale(); });
  Read([&] { result.carrier = client_->Carrier(); });
  Read([&] { result.timezone = client_->Timezone(); });
  Read([&] {
    const IInstallReferrerSdk::Display display = client_->GetDisplay();
    result.screenWidth = display.width;
    result.screenHeight = display.height;
    result.screenDensity = display.density;
  });
  Read([&] {
    const IInstallReferrerSdk::Storage storage = client_->GetStorage();
    // Multiplied before dividing, since a block alone is far below a gigabyte and would give 0.
    // 15,000,000 blocks of 4096 bytes are 57.2 GB, stored as 57.
    result.externalStorageTotalGb = static_cast<int>(storage.blockSize * storage.blocks / Gigabyte);
    result.externalStorageFreeGb = static_cast<int>(storage.blockSize * storage.freeBlocks / Gigabyte);
  });
}

}  // namespace Pelko::HyperCasual
