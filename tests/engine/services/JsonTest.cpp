/*
 * Turns records into JSON text and back, guided by the fields that FIELDS names. Reading goes into
 * a record that already exists, so its old values matter: an absent field keeps its value, null
 * empties it, and a failure leaves the record as it was. Round trips are compared as text, which
 * spares the records an equality of their own.
 */
#include <gtest/gtest.h>

#include "engine/services/Json.h"

namespace Engine {
namespace {

enum class Colour : int { Red, Green };

struct Level {
  std::string name;
  int stars = 1;
  FIELDS(name, stars)
};

struct Record {
  std::string player;
  int level = 1;
  std::int64_t seconds = 0;
  double spent = 0;
  bool sound = true;
  Colour colour = Colour::Red;
  std::vector<std::string> keys;
  std::vector<Level> levels;
  FIELDS(player, level, seconds, spent, sound, colour, keys, levels)
};

TEST(Json, WritesFieldsInTheirOrderAndReadsThemBack) {
  // 9007199254740993 is 2^53 + 1, which a double can't hold; passing through one would turn it
  // into ...992.
  Record record{"ボーラ \"3\"", -4, 9007199254740993, 0.1, false, Colour::Green, {"a", ""}, {{"L1", 3}, {"L2", 0}}};
  const std::string text = Json::ToText(record);
  EXPECT_EQ(text,
            "{\"player\":\"ボーラ \\\"3\\\"\",\"level\":-4,\"seconds\":9007199254740993,\"spent\":0.1,\"sound\":false,"
            "\"colour\":\"Green\",\"keys\":[\"a\",\"\"],\"levels\":[{\"name\":\"L1\",\"stars\":3},{\"name\":\"L2\","
            "\"stars\":0}]}");
  Record read;
  Json::FromText(text, read);
  EXPECT_EQ(Json::ToText(read), text);
  // The record is full by now, so lists must be replaced: adding to them would give four keys
  // instead of two.
  Json::FromText(Json::ToText(record, true), read);
  EXPECT_EQ(Json::ToText(read), text);
}

TEST(Json, KeepsDefaultsAndPassesOverTheUnknown) {
  Record record;
  record.player = "old";
  record.keys = {"old"};
  Json::FromText(R"({ "unknown": {"a": [1]}, "level": 7, "player": null, "keys": null, "levels": [{"stars": 2}] })",
                 record);
  EXPECT_EQ(record.level, 7);
  EXPECT_TRUE(record.sound);
  EXPECT_EQ(record.player, "");
  EXPECT_TRUE(record.keys.empty());
  ASSERT_EQ(record.levels.size(), 1u);
  EXPECT_EQ(record.levels[0].stars, 2);
}

TEST(Json, LeavesTheRecordAloneWhenItFails) {
  // In three of these the level of 5 stands before the fault, yet the record still has 1
  // afterwards: nothing may be stored until the whole text has proved good.
  for (const char* text :
       {"", "{\"level\": 5", "[1]", "{\"level\": 5, \"sound\": \"loud\"}", "{\"level\": 5, \"levels\": 3}"}) {
    Record record;
    EXPECT_THROW(Json::FromText(text, record), std::runtime_error) << text;
    EXPECT_EQ(record.level, 1) << text;
  }
}

}  // namespace
}  // namespace Engine
