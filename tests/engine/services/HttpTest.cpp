/*
 * Posts through Http to a real https server, an openssl process on this machine, and checks both
 * the answers and the refusals. What the client sends is read from the text the server prints, and
 * the answer goes back to it through a named pipe. Posted keeps what the callback is told, and its
 * Wait runs frames until that has come, since the callback is expected on the main thread.
 */
#include <chrono>
#include <cstdio>
#include <thread>

#include <sys/stat.h>

#include <gtest/gtest.h>

#include "engine/core/World.h"
#include "tests/engine/services/TempFolder.h"

namespace Engine {
namespace {

// An https server on this machine for one connection, with a certificate that nobody has signed.
class LocalServer {
 public:
  explicit LocalServer(const std::string& folder) : certificate(folder + "/cert.pem") {
    const std::string keys = fmt::format("-nodes -keyout {0}/key.pem -out {0}/cert.pem", folder);
    // The name localhost is in the certificate because the address used below is checked against
    // it. Without an openssl program the command fails, and the tests skip themselves.
    ready_ = std::system(("openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 " + keys +
                          " -subj /CN=localhost -addext subjectAltName=DNS:localhost >/dev/null 2>&1")
                             .c_str()) == 0;
    if (!ready_) return;
    const std::string pipe = folder + "/answer";
    mkfifo(pipe.c_str(), 0600);
    // Port 0 lets the system choose a free one, so that servers running side by side don't
    // collide.
    const char* server = "openssl s_server -accept 0 -naccept 1 -key {0}/key.pem -cert {0}/cert.pem <{0}/answer 2>&1";
    // This has to come before the pipe is opened for writing: that open blocks until somebody
    // reads, and the reader is the shell started here.
    received_ = popen(fmt::format(fmt::runtime(server), folder).c_str(), "r");
    answer_ = std::fopen(pipe.c_str(), "w");
    const std::string accept = ReadUntil("ACCEPT");
    // The port follows the last colon, since an address may hold colons itself: "[::]:40123" gives
    // 40123.
    url = "https://localhost:" + accept.substr(accept.rfind(':') + 1);
    url.pop_back();  // the line's end
  }
  ~LocalServer() {
    if (!ready_) return;
    // Closing the pipe ends the server's input; pclose then waits until the process is gone.
    std::fclose(answer_);
    pclose(received_);
  }
  bool IsReady() const { return ready_; }
  // Lines passed over are lost, so callers must ask for parts in the order in which they are
  // printed. It blocks while the server is silent and gives an empty string once the output has
  // ended.
  std::string ReadUntil(std::string_view part) {  // the line that holds it
    char line[4096];
    while (std::fgets(line, sizeof line, received_))
      if (std::string_view(line).find(part) != std::string_view::npos) return line;
    return {};
  }
  void Answer(std::string_view text) {
    std::fwrite(text.data(), 1, text.size(), answer_);
    std::fflush(answer_);
  }

  std::string certificate, url;

 private:
  bool ready_ = false;
  std::FILE* received_ = nullptr;
  std::FILE* answer_ = nullptr;
};

struct Posted {
  std::optional<Http::Result> result;
  bool onMainThread = false;

  void Send(const std::string& url) {
    // The callback writes into this object, so it has to live until the answer has come.
    Http::Post(url, "{\"level\":3}\n", {{"Content-Type", "application/json"}}, [this](const Http::Result& told) {
      result = told;
      onMainThread = World::IsMainThread();
    });
  }
  void Wait() {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!result && std::chrono::steady_clock::now() < end) {
      World::Frame(0);
      std::this_thread::yield();
    }
    ASSERT_TRUE(result.has_value());
    EXPECT_TRUE(onMainThread);
  }
};

TEST(Http, PostsAndTellsTheAnswer) {
  const TempFolder folder;
  LocalServer server(folder.path);
  if (!server.IsReady()) GTEST_SKIP() << "no openssl program here";
  // Makes the server's own certificate a known one; without it the post would end as in the next
  // test.
  Http::SetCertificates(server.certificate);
  Posted posted;
  posted.Send(server.url + "/events");
  EXPECT_NE(server.ReadUntil("POST"), "");
  EXPECT_NE(server.ReadUntil("Content-Type: application/json"), "");
  // The body closes with a line end, so fgets returns it at once instead of waiting for more.
  EXPECT_EQ(server.ReadUntil("level"), "{\"level\":3}\n");
  server.Answer("HTTP/1.1 201 Created\r\nContent-Length: 4\r\n\r\nfine");
  posted.Wait();
  EXPECT_TRUE(posted.result->ok);
  EXPECT_EQ(posted.result->status, 201);
  EXPECT_EQ(posted.result->text, "fine");
  Http::SetCertificates("");
}

TEST(Http, RefusesUnknownCertificates) {
  const TempFolder folder;
  LocalServer server(folder.path);
  if (!server.IsReady()) GTEST_SKIP() << "no openssl program here";
  Posted posted;
  posted.Send(server.url);
  posted.Wait();
  EXPECT_FALSE(posted.result->ok);
  // The handshake fails before any HTTP is spoken, so there is no status to tell.
  EXPECT_EQ(posted.result->status, 0);
  EXPECT_NE(posted.result->text.find("certificate"), std::string::npos) << posted.result->text;
}

TEST(Http, RefusesEverythingButHttps) {
  // Another protocol, a local file and no address at all: the callback must still come, with a
  // reason in its text.
  for (const char* url : {"http://localhost:1/", "file:///etc/hostname", "nonsense"}) {
    Posted posted;
    posted.Send(url);
    posted.Wait();
    EXPECT_FALSE(posted.result->ok) << url;
    EXPECT_NE(posted.result->text, "") << url;
  }
}

}  // namespace
}  // namespace Engine
