/*
 * Exercises file operations and a store of preferences against real files in a temporary folder.
 * Each test makes a TempFolder first: its constructor points the data folder at the new place and
 * reloads the preferences, so values held from an earlier test don't leak in. The preference tests
 * then set, save and reload, and a reload keeps just what had been saved before it.
 */
#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "tests/engine/services/TempFolder.h"

namespace Engine {
namespace {

TEST(Files, AreReplacedMovedAndDeleted) {
  const TempFolder folder;
  const std::string file = folder.path + "/record";
  EXPECT_EQ(Files::Read(file), std::nullopt);
  EXPECT_EQ(Files::Read(folder.path), std::nullopt);
  EXPECT_FALSE(Files::Replace(folder.path + "/missing/record", "x"));

  // The length is given because a plain literal would end at the zero byte: 5 letters, the zero,
  // \r and \n make 8. Reading it back unchanged also rules out any translation of line ends.
  const std::string bytes("first\0\r\n", 8);
  EXPECT_TRUE(Files::Replace(file, bytes));
  EXPECT_EQ(Files::Read(file), bytes);

  EXPECT_TRUE(Files::Replace(file, "third"));
  EXPECT_TRUE(Files::Replace(folder.path + "/other", ""));
  // Names come without their folder, and the comparison is strict about their order.
  EXPECT_EQ(Files::List(folder.path), (std::vector<std::string>{"other", "record"}))
      << "nothing may be left beside them";
  // The target exists already and is empty; a move takes its place instead of failing.
  EXPECT_TRUE(Files::Move(file, folder.path + "/other"));
  EXPECT_FALSE(Files::Exists(file));
  EXPECT_EQ(Files::Read(folder.path + "/other"), "third");

  EXPECT_TRUE(Files::Delete(folder.path + "/other"));
  EXPECT_FALSE(Files::Delete(folder.path + "/other"));
  EXPECT_TRUE(Files::CreateFolder(folder.path + "/a/b"));
  // A folder that is there already counts as success.
  EXPECT_TRUE(Files::CreateFolder(folder.path + "/a/b"));
  EXPECT_TRUE(Files::CreationTime(folder.path + "/a").has_value());
}

TEST(Files, AFailedReplaceLeavesTheOldFile) {
  const TempFolder folder;
  const std::string file = folder.path + "/record";
  Files::Replace(file, "old");
  Files::CreateFolder(file + ".tmp");  // in the way of what is written beside
  EXPECT_FALSE(Files::Replace(file, "new"));
  EXPECT_EQ(Files::Read(file), "old");
}

TEST(Preferences, OutliveTheProgramOnceSaved) {
  const TempFolder folder;
  EXPECT_FALSE(Preferences::Has("Level"));
  EXPECT_EQ(Preferences::GetInt("Level", 7), 7);
  Preferences::SetInt("Level", -12);
  Preferences::SetString("Record", "{\"name\":\"ボーラ\"}");
  EXPECT_TRUE(Preferences::Save());
  // Never saved, so the reload must drop 99 and bring back -12.
  Preferences::SetInt("Level", 99);
  Preferences::Reload();
  EXPECT_EQ(Preferences::GetInt("Level"), -12);
  EXPECT_EQ(Preferences::GetString("Record"), "{\"name\":\"ボーラ\"}");
  EXPECT_EQ(Preferences::GetString("Level", "none"), "none") << "a value of another kind isn't there";
  EXPECT_EQ(Preferences::GetInt("Record", 3), 3);

  Preferences::Delete("Level");
  Preferences::Delete("NeverSet");
  Preferences::Save();
  Preferences::Reload();
  EXPECT_FALSE(Preferences::Has("Level"));
  EXPECT_TRUE(Preferences::Has("Record"));
}

TEST(Preferences, AnUnreadableStoreIsKeptBesideANewOne) {
  Log::SetQuiet(true);
  const TempFolder folder;
  const std::string store = folder.path + "/preferences.json";
  // The first is cut off, the second is sound JSON but not an object. The save in each round
  // writes a good store again, so each broken text gets a numbered copy of its own.
  for (const char* broken : {"{\"Level\": 12", "[1, 2]"}) {
    Files::Replace(store, broken);
    Preferences::Reload();
    EXPECT_FALSE(Preferences::Has("Level"));
    Preferences::SetInt("Level", 1);
    EXPECT_TRUE(Preferences::Save());
  }
  EXPECT_EQ(Files::Read(folder.path + "/preferences.unreadable-1.json"), "{\"Level\": 12");
  EXPECT_EQ(Files::Read(folder.path + "/preferences.unreadable-2.json"), "[1, 2]");
  Preferences::Reload();
  EXPECT_EQ(Preferences::GetInt("Level"), 1);
  Log::SetQuiet(false);
}

}  // namespace
}  // namespace Engine
