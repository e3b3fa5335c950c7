// What looks wrong and is as it should be.
#pragma once

#include <string_view>

// An entry excuses a finding when all three of its first fields fit. The reason is there for
// people to read and takes no part in the comparison.
struct ExpectedFinding {
  std::string_view rule, level, who;  // level and name in part; empty: any
  std::string_view why;
};

inline constexpr ExpectedFinding ExpectedFindings[] = {
    {"jump", "OfficeSurprise", "DoorRunner", "he leaps from behind his wall"},
    {"low", "HarborBarrels", "Foreman", "he falls into the sea"},
    {"late clear", "IntervalTraining", "", "the dinosaur eats one after the other"},
    {"late clear", "LeashDuty", "", "the dog drags its owner through the park"},
    {"late clear", "LightBulb", "", "whoever has fallen off the wire is shocked again, and has to come down first"},
    {"late clear", "WhaleBeach", "", "the whale comes for everybody"},
    {"late clear", "FishingContest", "", "the sharks drag their anglers along the quay"},
    {"warning", "FishingContest", "関門", "the same"},
};

// The rule must be the same word for word, while level and name need just contain the entry's
// text, in the same case. An empty text is found in any name, so such an entry holds for everybody
// in the level.
constexpr bool IsExpected(std::string_view rule, std::string_view level, std::string_view who) {
  for (const ExpectedFinding& one : ExpectedFindings)
    if (one.rule == rule && level.find(one.level) != level.npos && who.find(one.who) != who.npos) return true;
  return false;
}
