/*
 * Checks the two ends of an A/B test: how declared tests become a list of entries, and how a
 * stored draw is read back. An entry's place is the number of the enum constant with its name, and
 * a stored draw is the entry's prefix, an underscore and the value. The reading tests build their
 * lists directly and need no entries created before.
 */
#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "game/services/analytics/AbTestValueList.h"
#include "game/services/analytics/AbTestsBase.h"

namespace Pelko::HyperCasual {
namespace {

// The numbers are the indices: 1 is a gap, 3 has two names, 99 is the last index accepted and 100
// the first one refused.
enum class Groups : int { LT = 0, Gate = 2, Lean = 3, AlsoLean = 3, Last = 99, Beyond = 100 };

struct Tests : AbTestsBase {
  std::vector<std::pair<std::string, std::vector<std::string>>> declared;
  void OnCreateEntries() override {
    for (const auto& [name, values] : declared) Set<Groups>(name, values);
  }
  void FetchAssigned(const AbTestValueList&) override {}
  // Gives the prefix at each index, with an empty text where no entry lies. It reads declared anew
  // on each call, so a test may change that in between.
  std::vector<std::string> Created() {
    std::vector<std::string> names;
    for (const auto& entry : CreateEntries()) names.push_back(entry ? entry->prefix : "");
    return names;
  }
};

TEST(AbTests, EntriesLieAtTheIndicesOfTheirNames) {
  Log::SetQuiet(true);
  Tests tests;
  // "lt" fails because case matters, and the second "Gate" loses to the first, whose default "0"
  // stays. "Lean" has no values, so it gets an entry but no default.
  tests.declared = {{"Gate", {"0"}}, {"LT", {"a", "b"}}, {"lt", {"a"}}, {"Gate", {"1", "2"}}, {"Lean", {}}};
  EXPECT_EQ(tests.Created(),
            (std::vector<std::string>{"LT", "", "Gate", "Lean"}));  // unknown and second ones are passed over
  EXPECT_EQ(tests.GetDefaultValue("LT"), "a");
  EXPECT_EQ(tests.GetDefaultValue("Gate"), "0");
  EXPECT_EQ(tests.GetDefaultValue("Lean"), std::nullopt);
  EXPECT_EQ(tests.GetDefaultValue("None"), std::nullopt);
  tests.declared = {{"Last", {"a"}}};
  EXPECT_EQ(tests.Created().size(), 100u);
  // One index of 100 empties the whole list, the valid entry at 99 included.
  tests.declared = {{"Last", {"a"}}, {"Beyond", {"a"}}};
  EXPECT_EQ(tests.Created().size(), 0u);
}

enum class First : int { Fixed = 0, Running = 1 };
// Its numbers overlap those of First, so that entries from two enums compete for one index.
enum class Second : int { Running2 = 0, Fixed2 = 1, Running3 = 1 };

TEST(AbTests, ARunningTestGoesBeforeAFixedOneOfTheSameIndex) {
  struct Both : Tests {
    void OnCreateEntries() override {
      // A test with more than one value is running. At index 0 the later Running2 replaces Fixed,
      // while at index 1 the later Fixed2 does not replace Running.
      Set<First>("Fixed", {"a"});
      Set<First>("Running", {"a", "b"});
      Set<Second>("Running2", {"a", "b"});
      Set<Second>("Fixed2", {"a"});
    }
  } tests;
  EXPECT_EQ(tests.Created(), (std::vector<std::string>{"Running2", "Running"}));
}

AbTestValueList List(std::vector<std::string> values) {
  return AbTestValueList(std::make_shared<const std::vector<std::string>>(std::move(values)));
}

TEST(AbTests, ReadsWhatWasDrawn) {
  // "7" is the first value and so the default, read whenever the stored text does not belong to
  // this entry.
  const AbTestEntry entry(0, "LT", {"7", "8"});
  struct Case {
    std::string stored;
    std::optional<std::string> text;  // what is read of it as drawn
    // Empty where the drawn text is no whole number. Spaces around it and one sign are accepted;
    // two signs, a fraction or a value beyond int are not.
    std::optional<int> number;
    bool on;
  };
  const Case cases[] = {{"LT_b", "b", {}, false},       {"LT_", "", {}, false},
                        {"LT_null", "null", {}, false}, {"LT_ON", "ON", {}, true},
                        {"LT_Off", "Off", {}, false},   {"LT_1", "1", 1, false},
                        {"LT_ 12 ", " 12 ", 12, false}, {"LT_+12", "+12", 12, false},
                        {"LT_-3", "-3", -3, false},     {"LT_12.5", "12.5", {}, false},
                        {"LT_+-1", "+-1", {}, false},   {"LT_99999999999", "99999999999", {}, false},
                        {"LTX_b", {}, 7, false},        {"DCAM_b", {}, 7, false},
                        {"LT", {}, 7, false},           {"", {}, 7, false}};
  for (const Case& one : cases) {
    const AbTestValueList list = List({one.stored});
    EXPECT_EQ(list.HasTestGroupValue(entry), one.text.has_value()) << one.stored;
    EXPECT_EQ(list.GetTestGroupStringValue(entry), one.text.value_or("7")) << one.stored;
    EXPECT_EQ(list.GetTestGroupStringValue(0, "LT", "none"), one.text.value_or("none")) << one.stored;
    EXPECT_EQ(list.GetTestGroupIntNullableValue(entry), one.number) << one.stored;
    // The fallback differs: a drawn text that is no number gives 0, whereas a draw that is missing
    // gives the default 7.
    EXPECT_EQ(list.GetTestGroupIntValue(entry), one.number.value_or(0)) << one.stored;
    EXPECT_EQ(list.GetTestGroupBoolValue(entry), one.on) << one.stored;
  }
  // A list without a vector and one with an empty vector: index 0 lies past the end in both, and
  // the default is read.
  for (const AbTestValueList& list : {AbTestValueList(), List({})}) EXPECT_EQ(list.GetTestGroupStringValue(entry), "7");
}

}  // namespace
}  // namespace Pelko::HyperCasual
