// People whom nothing but their names tells from others, in a level of a certain name.
//
//   static constexpr NamedPeople Who{"Level_010_PoolParty", "Swimmer_*"};
//   if (Who.Have(person)) …
#pragma once

#include <string_view>

#include "game/Names.h"

namespace Engine {
class Component;
}

namespace Doduva {

struct NamedPeople {
  std::string_view level;   // Level::TemplateName
  std::string_view person;  // that of the person's object; ends in a * where it only begins so

  bool Have(const Component& person) const;
  bool Match(std::string_view levelName, std::string_view personName) const;
};

}  // namespace Doduva
