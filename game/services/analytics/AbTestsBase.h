// A game's set of A/B tests. The game derives from it, declares its tests and reads what was drawn:
//
//   enum class TestGroups : int { LT = 0, WrapFx = 3 };  // the index of each test's stored value
//   void OnCreateEntries() override {
//     Set<TestGroups>("LT", arms);
//     Set<TestGroups>("WrapFx", {"0"});
//   }
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/EnumNames.h"
#include "game/services/Names.h"
#include "game/services/analytics/AbTestEntry.h"

namespace Pelko::HyperCasual {

class AbTestValueList;

class AbTestsBase {
 public:
  virtual ~AbTestsBase() = default;

  virtual void FetchAssigned(const AbTestValueList& values) = 0;
  virtual void OnCreateEntries() = 0;

  AbTestEntries CreateEntries();                                              // asks the game's set for its tests anew
  std::optional<std::string> GetDefaultValue(std::string_view prefix) const;  // the test's first candidate

 protected:
  const AbTestEntry* Entry(std::string_view prefix) const;  // null when there is no such test

  // The name must be a member of T; what can't be added is logged and passed over.
  template <class T>
  void Set(const std::string& prefix, std::vector<std::string> values,
           AbTestEntry::RequiredFeature requiredFeature = AbTestEntry::RequiredFeature::None) {
    const std::optional<T> member = Engine::FromText<T>(prefix);
    Add(member ? std::optional<int>(static_cast<int>(*member)) : std::nullopt, prefix, std::move(values),
        requiredFeature);
  }

 private:
  void Add(std::optional<int> index, const std::string& prefix, std::vector<std::string> values,
           AbTestEntry::RequiredFeature requiredFeature);

  std::vector<AbTestEntry> entries_;  // in the order in which they were declared
  bool created_ = false;              // the entries have been asked for
};

}  // namespace Pelko::HyperCasual
