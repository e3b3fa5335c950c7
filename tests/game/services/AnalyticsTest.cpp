#include <thread>

#include "game/services/analytics/AnalyticsSdkWrapper.h"
#include "game/services/analytics/AttributionWrapper.h"
#include "tests/game/services/HubTest.h"

namespace Pelko::HyperCasual {
namespace {

// Writes each call down as one line of text with the values in a fixed order, so a test can
// compare a whole call at once.
struct FakeAttribution : IAttributionSdk {
  Texts calls;
  void Initialize(const Config&) override { calls.push_back("initialize"); }
  void RequestAttribution() override { calls.push_back("request"); }
  std::string MediationSource() const override { return "mediation"; }
  void TrackEvent(const TrackedEvent& event) override {
    calls.push_back(fmt::format("{} {} {} {}", event.token, event.revenue, event.currency, event.deduplicationId));
  }
  void TrackAdRevenue(const AdRevenue& revenue) override {
    calls.push_back(fmt::format("{} {} {} {}", revenue.source, revenue.revenue, revenue.currency, revenue.networkName));
  }
};

class AnalyticsTest : public HubTest {
 protected:
  // The member and the hub's services share one object, so a test can read its calls and also fire
  // its callback. It is set before Start, which initialises it.
  AnalyticsTest() { PhoneSdks::Current().attribution = attribution = std::make_shared<FakeAttribution>(); }
  std::shared_ptr<FakeAttribution> attribution;
};

TEST_F(AnalyticsTest, TextsAreCutAfterWholeCharacters) {
  struct Case {
    std::string text, kept;
  };
  std::string kana;
  // Each of these characters takes three bytes in UTF-8, so the 99 make 297 bytes and are still
  // kept whole. The limit counts characters, and a cut by bytes could split one.
  for (int i = 0; i < 99; ++i) kana += "れ";
  for (const Case& one : {Case{"", ""}, Case{std::string(99, 'a'), std::string(99, 'a')},
                          Case{std::string(120, 'a'), std::string(99, 'a')}, Case{kana + "べる", kana}})
    EXPECT_EQ(Analytics::Param("name", one.text).stringValue, one.kept);
}

TEST_F(AnalyticsTest, EventsReadAsText) {
  const Analytics::Event event{Analytics::EventType::Custom,
                               "tn_play",
                               {{"level", "Street"}, {"throws", 3}, {Analytics::ParamType::Index, 1.5}}};
  EXPECT_EQ(event.ToText(), "Event: tn_play Parameters: level=Street throws=3 Index=1.5 \n");
  // An event without a name of its own takes that of its type.
  EXPECT_EQ((Analytics::Event{Analytics::EventType::LevelStart, {}, {}}).Name(), "LevelStart");
}

TEST_F(AnalyticsTest, KeepsTheOrderOfTwoThreads) {
  constexpr int events = 2000;
  // Holds the queue back: while the adverts are not initialised, nothing is handed on.
  adverts->initialized = false;
  Start();
  const auto add = [&](const char* name) {
    // The running number lets the test check each thread's order afterwards.
    for (int i = 0; i < events; ++i) hub->Analytics()->AddEvent(name, {{"i", i}});
  };
  std::thread other(add, "other");
  add("main");
  other.join();
  // 2000 from each thread and the hub's own pk_first_open make 4001. A lost update between the
  // threads would show here.
  EXPECT_EQ(hub->Analytics()->PendingEventCount(), 2 * events + 1);
  adverts->initialized = true;
  Frame();
  std::map<std::string, std::int64_t> next;
  for (const auto& [name, parameters] : analytics->events) {
    if (name == "pk_first_open") continue;
    // Each name has its own counter from 0, so events of one thread must come without gaps or
    // swaps. How the two threads interleave is left open.
    EXPECT_EQ(std::get<std::int64_t>(parameters.at(0).value), next[name]++);
  }
  EXPECT_EQ(next["main"], events);
  EXPECT_EQ(next["other"], events);
}

TEST_F(AnalyticsTest, OtherThreadsOnlyQueue) {
  Start();
  // Joined at once, so the event is surely queued when the next line looks. It reaches the
  // platform only with the following frame.
  std::thread([&] { hub->Analytics()->AddEvent("elsewhere"); }).join();
  EXPECT_EQ(analytics->Count("elsewhere"), 0);
  Frame();
  EXPECT_EQ(analytics->Count("elsewhere"), 1);
}

TEST_F(AnalyticsTest, OneBadUserPropertyStopsNeitherTheOthersNorTheQueue) {
  AbTestEntries entries;
  for (const char* value : {"a", "a value that is much longer than the platform takes", "refused", "d"})
    entries.push_back(AbTestEntry(static_cast<int>(entries.size()), "T", {value}));
  analytics->failsAt = "test_group_2";
  Start(entries);
  // The last property and the first event still arrive, so neither failure ends the loop or blocks
  // the queue.
  EXPECT_EQ(analytics->told, (Texts{"test_group_0=T_a", "test_group_3=T_d", "pk_first_open"}));
  Frame();
  EXPECT_TRUE(WasLogged("too long value. key=test_group_1"));
}

TEST_F(AnalyticsTest, NothingIsKeptForAPlatformThatWillNeverCome) {
  // Two reasons to give up: the platform reports itself unavailable, or the country is "cn". Both
  // are set before the start, and the queue must then be emptied, as it would otherwise grow for
  // the whole run.
  for (const bool inChina : {false, true}) {
    BeginRun();
    if (inChina)
      adverts->country = "cn";
    else
      analytics->status = IAnalyticsSdk::Status::Unavailable;
    Start();
    EXPECT_EQ(hub->Analytics()->PendingEventCount(), 0);
    EXPECT_EQ(analytics->told, Texts{});
  }
}

TEST_F(AnalyticsTest, StandardEventsAndParametersTakeThePlatformsNames) {
  Start();
  using Type = Analytics::ParamType;
  hub->Analytics()->AddEvent(Analytics::EventType::AppOpen,
                             {{Type::LevelName, "Street"}, {Type::Index, 4}, {"", "nameless"}});
  EXPECT_EQ(analytics->told.back(), "open");
  EXPECT_EQ(analytics->Last(), (Texts{"name=Street", "index=4"}));
}

TEST_F(AnalyticsTest, AttributionIsReportedOncePerRun) {
  Start();
  EXPECT_EQ(attribution->calls, (Texts{"initialize", "request"}));
  // The callback may come without a record, which must be survived and reported as nothing.
  attribution->AttributionChanged(nullptr);
  IAttributionSdk::Record record;
  record.creative = "a picture";
  attribution->AttributionChanged(&record);
  Frame();
  EXPECT_EQ(analytics->Count("pk_attribution"), 0);  // it names neither network nor campaign
  record.network = "net";
  record.costAmount = 0.5;
  attribution->AttributionChanged(&record);
  Frame();
  // The same record again, as a platform may call back more than once. The count stays at one.
  attribution->AttributionChanged(&record);
  Frame();
  EXPECT_EQ(analytics->Count("pk_attribution"), 1);
  EXPECT_EQ(analytics->Last(),
            (Texts{"attr_ad_id=", "attr_network=net", "attr_ad_group=", "attr_campaign=", "attr_creative=a picture",
                   "attr_click_label=", "attr_tracker_name=", "attr_tracker_token=", "attr_cost_type=",
                   "attr_cost_amount=0.5", "attr_cost_currency=", "attr_fb_install_referrer="}));
}

TEST_F(AnalyticsTest, EarningsGoToTheAttributionPlatformToo) {
  auto keys = std::make_shared<AdKeys>();
  // Purchases are tracked under this token, which has to be in the keys before the hub starts.
  keys->attributionPurchaseEventToken = "bought";
  Assets::Put("Pelko/AdKeys", keys);
  Start();
  hub->Analytics()->AddRevenueEvent("banner", 0.25, "net", "unit", "place");
  EXPECT_EQ(attribution->calls.back(), "mediation 0.25 USD net");
  hub->OnPurchase({.id = "hat", .localizedPrice = 120, .currencyCode = "JPY", .transactionId = "t1"});
  // A purchase keeps its own currency, and its transaction id goes along so that the platform can
  // recognise a repeat.
  EXPECT_EQ(attribution->calls.back(), "bought 120 JPY t1");
  EXPECT_EQ(analytics->Last(), (Texts{"id=hat", "price=120", "currency=JPY", "transaction_id=t1"}));
}

}  // namespace
}  // namespace Pelko::HyperCasual
