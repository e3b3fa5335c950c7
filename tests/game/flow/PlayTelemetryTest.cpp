// What is told of a play.
#include <gtest/gtest.h>

#include "game/flow/telemetry/PlayTelemetrySession.h"

namespace Doduva {
namespace {

using Bola::BolaElementKind;
using Texts = std::vector<std::string>;

TEST(TnEventsTest, ListsAreCutAtWholeItems) {
  // The 0 and the second 1 add no name, so five kinds give three.
  EXPECT_EQ(TnEvents::KindNames({6, 1, 0, 1, 3}), (Texts{"electric", "magnet", "ice"}));
  EXPECT_EQ(TnEvents::JoinWithin({"", "a", "", "b"}, 99), "a,b");
  // "abc,de" would be 6 long, so the list ends there; the later "f" isn't tried, though "abc,f"
  // would fit.
  EXPECT_EQ(TnEvents::JoinWithin({"abc", "de", "f"}, 5), "abc");
  EXPECT_EQ(TnEvents::JoinWithin({"abc", "d"}, 5), "abc,d");
  EXPECT_EQ(TnEvents::JoinWithin({std::string(100, 'x'), "a"}, 99), "");
  TnEvents::SendShopOpen(1, 2);  // goes nowhere before the boot
}

TEST(PlayTelemetryTest, CountsOnePlay) {
  PlayTelemetrySession play;
  // Comes before Begin and must not count, hence the single throw below.
  play.CountThrow();
  play.Begin("Yard", 7, 3, PlayTelemetrySession::NextAttempt(1, 7, 7), BolaElementKind::Fire, {2}, 10);
  play.CountThrow();
  play.CountElementThrow(BolaElementKind::Fire);
  // No element, so only two of these three count.
  play.CountElementThrow(BolaElementKind::None);
  play.CountElementThrow(BolaElementKind::Fire);
  play.CountBound(3);
  play.CountBound(1);
  // Begun at 10 and ended at 12.5 makes 2.5 s. The cluster is the largest, 3, not the sum. The
  // same level again makes attempt 1 + 1, another level starts at 1.
  const TnEvents::PlaySummary told = play.Summarize(TnEvents::OutcomeClear, 12.5f);
  EXPECT_EQ(told.Throws, 1);
  EXPECT_EQ(told.ThrowsElement, 2);
  EXPECT_EQ(told.Elements, std::vector<int>{2});
  EXPECT_EQ(told.ClusterMax, 3);
  EXPECT_EQ(told.Attempt, 2);
  EXPECT_EQ(told.PlaySec, 2.5);
  EXPECT_EQ(PlayTelemetrySession::NextAttempt(0, 7, 7), 1);
  EXPECT_EQ(PlayTelemetrySession::NextAttempt(4, 7, 8), 1);

  EXPECT_FALSE(play.TryLeave(true, true));    // an advert, not the player
  EXPECT_FALSE(play.TryLeave(false, false));  // the level is over
  // A play closes once; after that neither leaving nor closing succeeds.
  EXPECT_TRUE(play.TryClose());
  EXPECT_FALSE(play.TryLeave(true, false));
  EXPECT_FALSE(play.TryClose());
}

}  // namespace
}  // namespace Doduva
