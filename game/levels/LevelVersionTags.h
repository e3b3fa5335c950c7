// What the names of level tables say: "LT_015" is the fifteenth version, "LT_015_Legacy" a sibling of it.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

namespace Doduva {

class LevelVersionTags {
 public:
  static constexpr std::string_view TablePrefix = "LT_";
  static constexpr std::string_view LatestShippedTable = "LT_011";

  struct LevelTag {
    std::string_view loadPath, table;
  };
  static const std::array<LevelTag, 28> Levels;  // the table that brought a level

  static std::string TableName(int number);                                 // "LT_007"
  static std::optional<int> ParseTableNumber(std::string_view tableName);   // of plain names alone
  static std::optional<int> ParseTableVersion(std::string_view tableName);  // of siblings, too
  static bool IsSiblingTable(std::string_view tableName);
  static bool IsDevelopmentTable(std::string_view tableName);  // newer than the latest shipped one
};

}  // namespace Doduva
