/*
 * Sends POST requests over https on a background thread, so that the game doesn't wait for the
 * network. Post packs a Request, the Sender queues it under its mutex, and its thread takes one at
 * a time and runs it through libcurl. The result travels back through World::OnMainThread, where
 * the caller's function is called. The Sender is made by the first Post and destroyed with the
 * program's statics; what still waits then is dropped without a word to its caller.
 */
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include <curl/curl.h>

#include "engine/core/World.h"
#include "engine/services/Services.h"

namespace Engine {
namespace {

// Connecting counts within the whole time. Since requests go one by one, a dead server can hold up
// the next for 30 seconds.
constexpr long ConnectSeconds = 10, WholeSeconds = 30;
constexpr std::size_t LongestAnswer = 1 << 20;

struct Request {
  std::string url, body, certificates;
  std::vector<std::pair<std::string, std::string>> headers;
  std::function<void(const Http::Result&)> done;
};

std::size_t TakeAnswer(char* bytes, std::size_t size, std::size_t count, void* into) {
  auto& text = *static_cast<std::string*>(into);
  // Taking fewer bytes than offered makes curl end the transfer with an error. The limit is
  // 1,048,576 bytes: with 1,000,000 held, a part of 48,576 still fits and one more byte doesn't.
  if (text.size() + size * count > LongestAnswer) return 0;
  text.append(bytes, size * count);
  return size * count;
}

// Anything but 0 makes curl give up. It asks regularly, also while no bytes flow, so the program's
// end needn't wait for the timeout.
int AskWhetherToStop(void* ending, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
  return static_cast<const std::atomic<bool>*>(ending)->load();
}

Http::Result Send(const Request& request, std::atomic<bool>& ending) {
  Http::Result result;
  CURL* transfer = curl_easy_init();
  if (!transfer) return {false, 0, "no network library"};
  curl_slist* headers = nullptr;
  for (const auto& [name, value] : request.headers) headers = curl_slist_append(headers, (name + ": " + value).c_str());
  // Empty at first, so that it shows afterwards whether curl had more to say than its general text
  // for the code.
  char error[CURL_ERROR_SIZE] = "";

  curl_easy_setopt(transfer, CURLOPT_URL, request.url.c_str());
  curl_easy_setopt(transfer, CURLOPT_PROTOCOLS_STR, "https");
  curl_easy_setopt(transfer, CURLOPT_SSL_VERIFYPEER, 1L);
  curl_easy_setopt(transfer, CURLOPT_SSL_VERIFYHOST, 2L);
  if (!request.certificates.empty()) curl_easy_setopt(transfer, CURLOPT_CAINFO, request.certificates.c_str());
  curl_easy_setopt(transfer, CURLOPT_POST, 1L);
  // Curl doesn't copy the body; the request must live until the transfer is over. The size is
  // given, so zero bytes within the body don't end it.
  curl_easy_setopt(transfer, CURLOPT_POSTFIELDS, request.body.data());
  curl_easy_setopt(transfer, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
  curl_easy_setopt(transfer, CURLOPT_HTTPHEADER, headers);
  curl_easy_setopt(transfer, CURLOPT_CONNECTTIMEOUT, ConnectSeconds);
  curl_easy_setopt(transfer, CURLOPT_TIMEOUT, WholeSeconds);
  curl_easy_setopt(transfer, CURLOPT_NOSIGNAL, 1L);  // signals would hit the game's threads
  curl_easy_setopt(transfer, CURLOPT_ERRORBUFFER, error);
  curl_easy_setopt(transfer, CURLOPT_WRITEFUNCTION, TakeAnswer);
  curl_easy_setopt(transfer, CURLOPT_WRITEDATA, &result.text);
  // Despite its name this must be 0, or curl never calls AskWhetherToStop.
  curl_easy_setopt(transfer, CURLOPT_NOPROGRESS, 0L);
  curl_easy_setopt(transfer, CURLOPT_XFERINFOFUNCTION, AskWhetherToStop);
  curl_easy_setopt(transfer, CURLOPT_XFERINFODATA, &ending);

  const CURLcode code = curl_easy_perform(transfer);
  long status = 0;
  curl_easy_getinfo(transfer, CURLINFO_RESPONSE_CODE, &status);
  result.status = static_cast<int>(status);
  // An answer of 404 is a finished transfer: not ok, but with its status and the server's text.
  // Only when curl itself fails is the text replaced by the reason.
  result.ok = code == CURLE_OK && status >= 200 && status < 300;
  if (code != CURLE_OK) result.text = *error ? error : curl_easy_strerror(code);
  curl_slist_free_all(headers);
  curl_easy_cleanup(transfer);
  return result;
}

// One thread that sends requests in their order. It gives up what is under way when the program ends.
class Sender {
 public:
  Sender() {
    // Before the thread starts, since curl must be set up before anything else uses it.
    curl_global_init(CURL_GLOBAL_DEFAULT);
    thread_ = std::thread([this] { Run(); });
  }
  ~Sender() {
    {
      // The flag is atomic, yet set under the lock: otherwise it could change between the thread's
      // test and its sleep, and the wake-up would be lost.
      const std::lock_guard lock(mutex_);
      ending_ = true;
    }
    changed_.notify_one();
    // The thread uses the members, so they may go only after it has ended.
    thread_.join();
  }
  void Add(Request request) {
    {
      const std::lock_guard lock(mutex_);
      waiting_.push_back(std::move(request));
    }
    changed_.notify_one();
  }

 private:
  void Run() {
    for (;;) {
      Request request;
      {
        std::unique_lock lock(mutex_);
        changed_.wait(lock, [this] { return ending_ || !waiting_.empty(); });
        // Tested before the queue, so an ending program doesn't begin another request.
        if (ending_) return;
        request = std::move(waiting_.front());
        waiting_.pop_front();
      }
      // The mutex is free by now, so Add doesn't wait for the network.
      Http::Result result = Send(request, ending_);
      if (ending_) return;
      if (request.done)
        World::OnMainThread([done = std::move(request.done), result = std::move(result)] { done(result); });
    }
  }

  std::mutex mutex_;
  std::condition_variable changed_;
  std::deque<Request> waiting_;
  std::atomic<bool> ending_ = false;
  // Started in the constructor's body, when the mutex, the queue and the flag already exist.
  std::thread thread_;
};

std::string& Certificates() {
  static std::string file;
  return file;
}

}  // namespace

void Http::SetCertificates(std::string file) { Certificates() = std::move(file); }

void Http::Post(std::string url, std::string body, std::vector<std::pair<std::string, std::string>> headers,
                std::function<void(const Result&)> done) {
  static Sender sender;
  // The certificate path is copied into each request on the caller's thread. A later
  // SetCertificates affects only later posts, and the sending thread never touches the shared
  // text.
  sender.Add({std::move(url), std::move(body), Certificates(), std::move(headers), std::move(done)});
}

}  // namespace Engine
