/*
 * Matches a person by his level's template name and his object's name; someone under no level
 * matches nothing.
 */
#include "game/people/kinds/NamedPeople.h"

#include "game/levels/Level.h"

namespace Doduva {

bool NamedPeople::Have(const Component& someone) const {
  const auto* where = someone.Owner().InParents<Level>(Search::IncludeInactive);
  return where && Match(where->TemplateName(), someone.Owner().Name());
}

bool NamedPeople::Match(std::string_view levelName, std::string_view personName) const {
  if (levelName != level) return false;
  // "Swimmer_*" takes "Swimmer_2", but without the star only "Swimmer_" itself.
  return person.ends_with('*') ? personName.starts_with(person.substr(0, person.size() - 1)) : personName == person;
}

}  // namespace Doduva
