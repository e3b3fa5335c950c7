/*
 * Runs the store's review in two steps, each polled until its operation is done: a request, then
 * the launch. A failed request ends the flow before the launch; failures are logged and not passed
 * on. RequestReview runs this as a routine of the host.
 */
#include "game/services/StoreReview.h"

#include "engine/core/Log.h"
#include "game/services/phone/IReviewSdk.h"
#include "game/services/phone/PhoneSdks.h"

namespace Pelko {

using HyperCasual::IReviewSdk;
using HyperCasual::PhoneSdks;

void StoreReview::RequestReview(Component& host, std::function<void()> onComplete) {
  host.Start(CoRequestReview(std::move(onComplete)));
}

// The callback is taken by value so that it lives in the coroutine across the waits. It runs after
// a failed request or launch too.
Routine StoreReview::CoRequestReview(std::function<void()> onComplete) {
  co_await CoRequestReviewImpl();
  if (onComplete) onComplete();
}

Routine StoreReview::CoRequestReviewImpl() {
  const std::shared_ptr<IReviewSdk> service = PhoneSdks::Current().review;
  const std::shared_ptr<const IReviewSdk::Operation> request = service->RequestReviewFlow();
  // By reference: GCC 12 destroys what a lambda inside co_await has copied once too often.
  co_await Until([&request] { return request->done; });
  Log::Info("CoAndroidReview: RequestReviewFlow()");
  if (request->failed) {
    Log::Error("RequestReviewFlow Error: " + request->code);
    co_return;
  }

  const std::shared_ptr<const IReviewSdk::Operation> launch = service->LaunchReviewFlow();
  Log::Info("CoAndroidReview: LauncheReviewFlow()");
  co_await Until([&launch] { return launch->done; });
  if (launch->failed) Log::Error("LaunchReviewFlow Error: " + launch->code);
  Log::Info("CoAndroidReview end : " + launch->code);
}

}  // namespace Pelko
