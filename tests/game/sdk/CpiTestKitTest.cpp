/*
 * Runs a CpiTestKit in the HubTest scene with the phone's services replaced, so that each event it
 * would post lands in a list the test can read. The fixture puts a gateway file into a temporary
 * asset root, and BeginRun plays a fresh start of the app: new kit, empty list, but the stored
 * preferences stay. Tests call the kit or let frames pass, then compare the event names, bodies
 * and log lines, and may answer a request by hand through its kept callback.
 */
#include <filesystem>

#include "engine/services/Json.h"
#include "game/sdk/CpiTestKit.h"
#include "game/sdk/CpiTestKitLauncher.h"
#include "game/sdk/phone/IInstallReferrerReader.h"
#include "tests/game/sdk/HubTest.h"

namespace Pelko::HyperCasual {
namespace {

// Must equal the key the kit itself uses, because one test plants broken records under it and
// another looks for the record there.
constexpr const char* RecordKey = "Pelko.HyperCasual.CpiTestKit.SaveData";

// A request as the kit handed it over. Nothing answers it until a test calls done, so the test
// chooses the outcome and the moment.
struct Posted {
  std::string url, body;
  std::vector<std::pair<std::string, std::string>> headers;
  std::function<void(const Http::Result&)> done;
};

// An empty result stands for an answer that has not come yet. Tests fill it in between two frames.
struct FakeReferrer : IInstallReferrerReader {
  std::optional<Result> result;
  std::optional<Result> TryGetResult() override { return result; }
};

class CpiTestKitTest : public HubTest {
 protected:
  // The asset root is global, so the earlier one is remembered here and put back by the destructor
  // for the tests that follow.
  CpiTestKitTest() : root(Assets::Root()) {
    std::filesystem::create_directory(folder.path + "/Pelko");
    Assets::SetRoot(folder.path);
    WriteGateway(R"({ "address": "https://gate.example.test:8443", "apiKey": "the-key" })");
    BeginRun();
  }
  ~CpiTestKitTest() override { Assets::SetRoot(root); }

  void WriteGateway(std::string_view text) { Files::Replace(folder.path + "/Pelko/Gateway.json", text); }
  void BeginRun() {
    HubTest::BeginRun();
    posted.clear();
    // The kit posts only where no analytics platform is present, so absence is the normal state
    // for these tests.
    PhoneSdks::Current().analytics = std::make_shared<Absent>();
    PhoneSdks::Current().post = [this](std::string url, std::string body, auto headers, auto done) {
      posted.push_back({std::move(url), std::move(body), std::move(headers), std::move(done)});
    };
    PhoneSdks::Current().readInstallReferrer = [this] { return referrer; };
    kit = &(new SceneObject("Kit"))->Add<CpiTestKit>();
  }
  Texts Sent() const {
    Texts names;
    for (const Posted& one : posted) names.push_back(Body(one).eventName);
    return names;
  }
  static CpiTestKit::EventBody Body(const Posted& one) {
    CpiTestKit::EventBody body;
    Json::FromText(one.body, body);
    return body;
  }

  struct Absent : FakeAnalytics {
    Absent() { status = Status::Absent; }
    bool IsPresent() const override { return false; }
  };
  std::string root;
  std::vector<Posted> posted;
  // Member initialisers run before the constructor's body, so the reader exists when BeginRun
  // first hands it out. The same object serves the later runs too.
  std::shared_ptr<FakeReferrer> referrer = std::make_shared<FakeReferrer>();
  CpiTestKit* kit = nullptr;
};

TEST_F(CpiTestKitTest, PostsToTheGatewayWithItsKey) {
  kit->appNamePostfix = "b";
  // One call gives three requests: on a new installation first_open and session_start go ahead of
  // the event itself.
  kit->OnLevelStart();
  ASSERT_EQ(Sent(), (Texts{"first_open", "session_start", "level_start"}));
  EXPECT_EQ(posted[2].url, "https://gate.example.test:8443/send-event");
  EXPECT_EQ(posted[2].headers, (std::vector<std::pair<std::string, std::string>>{{"Content-Type", "application/json"},
                                                                                 {"x-api-key", "the-key"}}));
  const std::string user = Body(posted[2]).userId;
  EXPECT_EQ(user.size(), 36u);
  // Compared as plain text, so the order of the fields counts as well. Doubled braces are how fmt
  // writes a single one.
  EXPECT_EQ(posted[2].body,
            fmt::format(R"({{"userId":"{}","applicationName":"{}_b","eventName":"level_start","parameters":""}})", user,
                        Device::ProductName()));

  // The second run finds the stored record: the user stays the same and first_open is not sent
  // again.
  BeginRun();
  kit->appNamePostfix = "c";  // what it was at the first start stays
  kit->OnLevelEnd(true);
  EXPECT_EQ(Sent(), (Texts{"session_start", "level_end", "level_loop"}));
  EXPECT_EQ(Body(posted[0]).userId, user);
  EXPECT_TRUE(Body(posted[0]).applicationName.ends_with("_b"));
}

TEST_F(CpiTestKitTest, SendsNothingWithoutAGatewayOrBesideAnAnalyticsPlatform) {
  // With a present platform the kit stays silent, yet it still writes its record.
  PhoneSdks::Current().analytics = analytics;
  kit->OnLevelStart();
  EXPECT_EQ(Sent(), Texts{});
  EXPECT_TRUE(Preferences::Has(RecordKey));

  // An empty file and one that is no valid JSON, as the key lacks quotes. The second contains the
  // key, so a log line quoting the bad text would fail the test.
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
  // Without an HTTP answer the message is logged with the host masked. With one, only the code is
  // logged, as the text of an answer may repeat the key.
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
  // The first text breaks off in the middle, the second parses but has no user. Both lead to a new
  // user, and the further run shows that the new record was stored.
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
  // 599 frames make 29.95 s and two more make 30.05 s, so the event falls due at 30 s. The frame
  // to spare on each side absorbs rounding in the sum.
  for (int i = 0; i < 599; ++i) World::Frame(0.5f);  // each counts for 0.05 s
  EXPECT_EQ(engagements(), 0);
  for (int i = 0; i < 2; ++i) World::Frame(0.5f);
  EXPECT_EQ(engagements(), 1);
}

TEST_F(CpiTestKitTest, TheInstallReferrerIsSentOnce) {
  kit->OnLevelStart();
  Frame();
  // An error counts as an answer but is not posted, so the level event stays the last one.
  referrer->result = IInstallReferrerReader::Result{"ResponseCode: 2", ""};
  Frame();
  EXPECT_EQ(Sent().back(), "level_start");

  BeginRun();  // after an error it is tried again
  referrer->result = IInstallReferrerReader::Result{"", "{\"gaid\":\"\"}"};
  Frame();
  // A second frame with the same result must not post it again.
  Frame();
  EXPECT_EQ(Sent(), (Texts{"session_start", "install_referrer"}));
  EXPECT_EQ(Body(posted[1]).parameters, "{\"gaid\":\"\"}");

  // The reader still holds its result, but the stored record says it was sent. No request was
  // answered here, so posting alone is enough for that.
  BeginRun();
  Frame();
  EXPECT_EQ(Sent(), Texts{"session_start"});
}

TEST_F(CpiTestKitTest, TheLauncherBringsAKitWhereThereIsNone) {
  Assets::SetRoot(root);
  (new SceneObject("Launcher"))->Add<CpiTestKitLauncher>();
  // The fixture's kit is already there, so the first launcher must not add a second one.
  World::Frame(0.1f);
  const auto kits = [] { std::vector<CpiTestKit*> found; FindAll(found); return found.size(); };
  EXPECT_EQ(kits(), 1u);
  // From here on the kit pointer must not be used. The one kit counted below can only come from a
  // launcher.
  DestroyNow(&kit->Owner());
  (new SceneObject("Launcher"))->Add<CpiTestKitLauncher>();
  World::Frame(0.1f);
  EXPECT_EQ(kits(), 1u);
}

TEST_F(CpiTestKitTest, TakesTheQueuesEventsWhenThereIsNoPlatform) {
  hub->ManualStart({}, {}, kit);
  hub->OnLevelStart("Street", true, false, false);
  // The first two come from the kit's own start, the other two from the hub's queue, which keeps
  // its own names: LevelStart, not level_start.
  EXPECT_EQ(Sent(), (Texts{"first_open", "session_start", "pk_first_open", "LevelStart"}));
}

}  // namespace
}  // namespace Pelko::HyperCasual
