/*
 * Holds the list of levels with the table that brought each, and reads version numbers out of
 * table names. ParseTableNumber takes only plain names; ParseTableVersion tries that first and
 * then cuts off a sibling's suffix. The two tests at the end are built on the difference between
 * them. Names that don't fit give an empty result or false, not an error.
 */
#include "game/levels/LevelVersionTags.h"

#include <algorithm>
#include <charconv>

#include <fmt/format.h>

namespace Doduva {

constexpr std::array<LevelVersionTags::LevelTag, 28> LevelVersionTags::Levels{
    {{"Levels/Level_013_ZooGorilla", "LT_013"},
     {"Levels/Level_013_ShoppingArcade_Window", "LT_013"},
     {"Levels/Level_013_ConstructionSite_Pipes", "LT_013"},
     {"Levels/Level_013_AquariumJelly", "LT_013"},
     {"Levels/Level_013_Circus_Cannon", "LT_013"},
     {"Levels/Level_013_FountainPlaza_Pigeons", "LT_013"},
     {"Levels/Level_013_CandyFactory_Line", "LT_013"},
     {"Levels/Level_013_Dam_Boom", "LT_013"},
     {"Levels/Level_013_Kindergarten_SeesawTrampoline", "LT_013"},
     {"Levels/Level_013_ConstructionSite_HangingBeam", "LT_013"},
     {"Levels/Level_013_Beach_Bathers", "LT_013"},
     {"Levels/Level_013_TvStudio_Mascot", "LT_013"},
     {"Levels/Level_013_CoffeeCups", "LT_013"},
     {"Levels/Level_013_AquariumSharks", "LT_013"},
     {"Levels/Level_013_Circus_Tightrope", "LT_013"},
     {"Levels/Level_013_Supermarket_Carts", "LT_013"},
     {"Levels/Level_013_GasStation", "LT_013"},
     {"Levels/Level_013_CandyFactory_Mascot", "LT_013"},
     {"Levels/Level_013_RailroadCrossing_Wait", "LT_013"},
     {"Levels/Level_013_ConstructionSite_Scaffold", "LT_013"},
     {"Levels/Level_013_DeptRooftop_Show", "LT_013"},
     {"Levels/Level_013_Dam_Breaker", "LT_013"},
     {"Levels/Level_013_BaggageClaim_Oversize", "LT_013"},
     {"Levels/Level_013_AquariumOrca", "LT_013"},
     {"Levels/Level_013_Circus_Balls", "LT_013"},
     {"Levels/Level_013_Mine_WalkOut", "LT_013"},
     {"Levels/Level_013_CandyFactory_Shipping", "LT_013"},
     {"Levels/Level_013_Beach_BeachBall", "LT_013"}}};

// Pads to three digits but doesn't cut: 7 gives "LT_007", 1234 gives "LT_1234".
std::string LevelVersionTags::TableName(int number) { return fmt::format("{}{:03}", TablePrefix, number); }

std::optional<int> LevelVersionTags::ParseTableNumber(std::string_view tableName) {
  if (!tableName.starts_with(TablePrefix)) return std::nullopt;
  const std::string_view digits = tableName.substr(TablePrefix.size());
  // from_chars alone would stop at the first non-digit and read "LT_015_Legacy" as 15, and it
  // would accept a minus sign.
  if (digits.find_first_not_of("0123456789") != std::string_view::npos) return std::nullopt;
  int number = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  // Catches what the digit check lets through: a bare "LT_" has nothing to convert, and a number
  // too large for int is out of range.
  return error == std::errc() ? std::optional(number) : std::nullopt;
}

std::optional<int> LevelVersionTags::ParseTableVersion(std::string_view tableName) {
  if (const auto number = ParseTableNumber(tableName)) return number;
  // The search starts behind the prefix to skip its own underscore. In "LT_015_Legacy" it finds
  // position 6, and "LT_015" gives 15; "LT_015_" is refused because nothing follows.
  const std::size_t end = tableName.find('_', TablePrefix.size());
  if (end == std::string_view::npos || end + 1 == tableName.size()) return std::nullopt;
  return ParseTableNumber(tableName.substr(0, end));
}

bool LevelVersionTags::IsSiblingTable(std::string_view tableName) {
  // Tests whether a version exists, not its value, so version 0 counts as well.
  return !ParseTableNumber(tableName) && ParseTableVersion(tableName);
}

bool LevelVersionTags::IsDevelopmentTable(std::string_view tableName) {
  const auto version = ParseTableVersion(tableName);
  // LatestShippedTable must stay a plain name, or this dereferences an empty optional. With
  // "LT_011", both "LT_012" and "LT_012_Legacy" are newer, while "LT_011_Legacy" isn't.
  return version && *version > *ParseTableNumber(LatestShippedTable);
}

}  // namespace Doduva
