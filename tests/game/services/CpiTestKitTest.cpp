#include <filesystem>

#include "engine/services/Json.h"
#include "game/services/analytics/InstallReferrerWrapper.h"
#include "game/services/developers/CpiTestKit.h"
#include "game/services/developers/CpiTestKitLauncher.h"
#include "tests/game/services/HubTest.h"

namespace Pelko::HyperCasual {
namespace {

// Shared by agreement with the kit, which stores its user and progress here. A different key would
// leave the broken records below unread.
constexpr const char* RecordKey = "Pelko.HyperCasual.CpiTestKit.SaveData";

struct Posted {
  std::string url, body;
  std::vector<std::pair<std::string, std::string>> headers;
  // Called by the test in place of the network. A request whose done is not called stays
  // unanswered.
  std::function<void(const Http::Result&)> done;
};

// Plays the phone's referrer service and device data. It never answers by itself: it keeps the
// listener, and the test writes the response into it.
struct FakeReferrer : IInstallReferrerSdk {
  std::shared_ptr<Listener> listener;
  std::optional<Details> details = Details{"utm_source=street", 1700000000, 1700000060};
  void StartConnection(std::shared_ptr<Listener> told) override { listener = std::move(told); }
  std::optional<Details> GetInstallReferrer() override { return details; }
  // Dropping the listener lets a test see whether a later run has connected again.
  void EndConnection() override { listener.reset(); }
  std::string AdvertisingId() override { return "secret-id"; }
  std::string OsVersion() override { return "14"; }
  std::string Manufacturer() override { return ""; }
  std::string Model() override { return "Phone 3"; }
  std::string Locale() override { return "ja_JP"; }
  // Device data may fail to be read. The one field must then stay empty while the rest is still
  // sent.
  std::string Carrier() override { throw std::runtime_error("no telephony"); }
  std::string Timezone() override { return "Asia/Tokyo"; }
  Display GetDisplay() override { return {1080, 2400, 2.5f}; }
  // 2^18 blocks of 4096 bytes are 1 GB, so the total lies one block under 64 GB and whole
  // gigabytes come to 63. A result of 64 would mean rounding up.
  Storage GetStorage() override { return {4096, (std::int64_t{64} << 18) - 1, 1 << 18}; }  // a block less than 64 GB
};

class CpiTestKitTest : public HubTest {
 protected:
  CpiTestKitTest() : root(Assets::Root()) {
    std::filesystem::create_directory(folder.path + "/Pelko");
    // Changed for the whole process, so the destructor has to restore it even when a test fails.
    Assets::SetRoot(folder.path);
    WriteGateway(R"({ "address": "https://gate.example.test:8443", "apiKey": "the-key" })");
    BeginRun();
  }
  ~CpiTestKitTest() override { Assets::SetRoot(root); }

  void WriteGateway(std::string_view text) { Files::Replace(folder.path + "/Pelko/Gateway.json", text); }
  // Hides the base's method and calls it first, then sets what this fixture needs on top. Called
  // from the constructor for the first run and by tests for each further one, after they have
  // changed the files or preferences it should find.
  void BeginRun() {
    HubTest::BeginRun();
    posted.clear();
    PhoneSdks::Current().analytics = std::make_shared<Absent>();
    // Stores the request and returns at once, so the kit goes on as if the network were slow.
    PhoneSdks::Current().post = [this](std::string url, std::string body, auto headers, auto done) {
      posted.push_back({std::move(url), std::move(body), std::move(headers), std::move(done)});
    };
    PhoneSdks::Current().installReferrer = referrer;
    kit = &(new SceneObject("Kit"))->Add<CpiTestKit>();
  }
  Texts Sent() const {
    Texts names;
    for (const Posted& one : posted) names.push_back(Body(one).eventName);
    return names;
  }
  // Reads the posted JSON back into the kit's own type, so tests can check single fields without
  // comparing whole texts.
  static CpiTestKit::EventBody Body(const Posted& one) {
    CpiTestKit::EventBody body;
    Json::FromText(one.body, body);
    return body;
  }

  // Absent by its status and by IsPresent, so whichever the code asks gives the same answer.
  struct Absent : FakeAnalytics {
    Absent() { status = Status::Absent; }
    bool IsPresent() const override { return false; }
  };
  std::string root;
  std::vector<Posted> posted;
  std::shared_ptr<FakeReferrer> referrer = std::make_shared<FakeReferrer>();
  CpiTestKit* kit = nullptr;
};

TEST_F(CpiTestKitTest, PostsToTheGatewayWithItsKey) {
  // Set before the first event, because the name built from it is stored then and later values are
  // ignored.
  kit->appNamePostfix = "b";
  kit->OnLevelStart();
  ASSERT_EQ(Sent(), (Texts{"first_open", "session_start", "level_start"}));
  EXPECT_EQ(posted[2].url, "https://gate.example.test:8443/send-event");
  EXPECT_EQ(posted[2].headers, (std::vector<std::pair<std::string, std::string>>{{"Content-Type", "application/json"},
                                                                                 {"x-api-key", "the-key"}}));
  const std::string user = Body(posted[2]).userId;
  EXPECT_EQ(user.size(), 36u);
  EXPECT_EQ(posted[2].body,
            fmt::format(R"({{"userId":"{}","applicationName":"{}_b","eventName":"level_start","parameters":""}})", user,
                        Device::ProductName()));

  BeginRun();
  kit->appNamePostfix = "c";  // what it was at the first start stays
  // Ending a level with true gives two events, level_end and level_loop.
  kit->OnLevelEnd(true);
  EXPECT_EQ(Sent(), (Texts{"session_start", "level_end", "level_loop"}));
  EXPECT_EQ(Body(posted[0]).userId, user);
  EXPECT_TRUE(Body(posted[0]).applicationName.ends_with("_b"));
}

TEST_F(CpiTestKitTest, SendsNothingWithoutAGatewayOrBesideAnAnalyticsPlatform) {
  PhoneSdks::Current().analytics = analytics;
  kit->OnLevelStart();
  EXPECT_EQ(Sent(), Texts{});
  // The record is made even though nothing is posted.
  EXPECT_TRUE(Preferences::Has(RecordKey));

  // Without a readable address there is nowhere to post to. The kit must go on quietly and keep
  // the text of the file out of the log.
  for (const char* gateway : {"", R"({ "apiKey": the-key })"}) {
    WriteGateway(gateway);
    BeginRun();
    kit->OnLevelStart();
    Frame();
    EXPECT_EQ(Sent(), Texts{});
    EXPECT_FALSE(WasLogged("the-key"));
  }
}

TEST_F(CpiTestKitTest, FailuresAreLoggedWithoutTheAddress) {
  kit->OnLevelStart();
  // The messages contain the host and the key on purpose: the first is logged with the host
  // masked, the second is replaced by its HTTP code.
  posted[0].done({false, 0, "Could not resolve host: gate.example.test"});
  posted[1].done({false, 403, "x-api-key the-key"});
  posted[2].done({true, 200, ""});
  Frame();
  EXPECT_TRUE(WasLogged("Error: Could not resolve host: ***"));
  EXPECT_TRUE(WasLogged("Error: HTTP 403"));
  EXPECT_FALSE(WasLogged("gate.example"));
  EXPECT_FALSE(WasLogged("the-key"));
}

TEST_F(CpiTestKitTest, AnUnreadableRecordIsMadeAnew) {
  // A torn record and an empty object. Neither gives a user id, so the kit starts over as on a new
  // installation, and only in the first of the two runs.
  for (const char* text : {"{\"userId\": ", "{}"}) {
    Preferences::SetString(RecordKey, text);
    Preferences::Save();
    BeginRun();
    kit->OnLevelStart();
    EXPECT_EQ(Sent().front(), "first_open") << text;
    EXPECT_EQ(Body(posted[0]).userId.size(), 36u) << text;
    BeginRun();
    kit->OnLevelStart();
    EXPECT_EQ(Sent().front(), "session_start") << text;
  }
}

TEST_F(CpiTestKitTest, TellsOfEngagementByShortFrames) {
  const auto engagements = [this] {
    const Texts sent = Sent();
    return std::count(sent.begin(), sent.end(), "engagement");
  };
  // Were the frames counted in full, 599 of them would be almost 300 s. Held to 0.05 s each they
  // are 29.95 s, just short of the 30 s at which the event is sent.
  for (int i = 0; i < 599; ++i) World::Frame(0.5f);  // each counts for 0.05 s
  EXPECT_EQ(engagements(), 0);
  for (int i = 0; i < 2; ++i) World::Frame(0.5f);
  EXPECT_EQ(engagements(), 1);
}

TEST_F(CpiTestKitTest, TheInstallReferrerIsSentUntilTheGatewayHasIt) {
  // Plays one exchange with the service: the first frame lets the kit connect, then the response
  // is written, and the second frame lets the kit act on it. No code means that the connection was
  // lost.
  const auto answer = [this](std::optional<int> code) {
    Frame();
    ASSERT_TRUE(referrer->listener);
    referrer->listener->responseCode = code;
    referrer->listener->disconnected = !code;
    Frame();
  };
  // An error code and a lost connection, which has no code to show after the colon. Both are
  // logged, nothing is posted, and the next run connects afresh.
  for (const auto& [code, told] :
       {std::pair(std::optional(2), "ResponseCode: 2"), std::pair(std::optional<int>(), "ResponseCode: ")}) {
    answer(code);
    Frame();
    EXPECT_NE(Sent().back(), "install_referrer");
    EXPECT_TRUE(WasLogged(std::string("InstallReferrerWrapper done : ") + told));
    BeginRun();
  }

  answer(0);
  // The newest request is the referrer. The gateway refuses it, so it must not be marked as
  // delivered, and the run after this posts it again.
  posted.back().done({false, 500, ""});
  BeginRun();
  answer(0);
  EXPECT_EQ(Sent(), (Texts{"session_start", "install_referrer"}));
  InstallReferrerWrapper::Result sent;
  // The parameters are JSON within the JSON of the body, so they need a second reading.
  Json::FromText(Body(posted[1]).parameters, sent);
  EXPECT_EQ(sent.installReferrer, "utm_source=street");
  // The service gives seconds as a number, but they are sent as text.
  EXPECT_EQ(sent.referrerClickTimestampSeconds, "1700000000");
  EXPECT_EQ(sent.gaid, "secret-id");
  EXPECT_EQ(sent.deviceModel, "Phone 3");
  EXPECT_EQ(sent.carrier, "");
  EXPECT_EQ(sent.externalStorageTotalGb, 63);
  EXPECT_EQ(sent.timezone, "Asia/Tokyo");
  Frame();
  // The advertising id belongs in the request and must not show up in the log.
  EXPECT_FALSE(WasLogged("secret-id"));
  // This success ends the matter: in the next run the kit posts its session_start and no referrer.
  posted.back().done({true, 200, ""});

  BeginRun();
  Frame();
  EXPECT_EQ(Sent(), Texts{"session_start"});
}

TEST_F(CpiTestKitTest, TheLauncherBringsAKitWhereThereIsNone) {
  Assets::SetRoot(root);
  (new SceneObject("Launcher"))->Add<CpiTestKitLauncher>();
  World::Frame(0.1f);
  const auto kits = [] {
    // FindAll fills the list it is given, so each count starts with a new one.
    std::vector<CpiTestKit*> found;
    FindAll(found);
    return found.size();
  };
  EXPECT_EQ(kits(), 1u);
  // Takes away the fixture's kit, leaving its pointer dangling. The next launcher finds none and
  // has to create one.
  DestroyNow(&kit->Owner());
  (new SceneObject("Launcher"))->Add<CpiTestKitLauncher>();
  World::Frame(0.1f);
  EXPECT_EQ(kits(), 1u);
}

TEST_F(CpiTestKitTest, TakesTheQueuesEventsWhenThereIsNoPlatform) {
  // The kit is passed as the receiver of the hub's events, which it posts under the queue's own
  // names after its two opening ones.
  hub->ManualStart({}, {}, kit);
  hub->OnLevelStart("Street", true, false, false);
  EXPECT_EQ(Sent(), (Texts{"first_open", "session_start", "pk_first_open", "LevelStart"}));
}

}  // namespace
}  // namespace Pelko::HyperCasual
