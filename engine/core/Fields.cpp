/*
 * Cuts the next name off a comma-separated list and trims it, so that repeated calls walk through
 * the list.
 */
#include "engine/core/Fields.h"

namespace Engine {

std::string_view FieldVisitor::NextName(std::string_view& names) {
  // Without a further comma the whole rest is the name, and names becomes empty.
  const std::size_t end = std::min(names.find(','), names.size());
  std::string_view name = names.substr(0, end);
  names.remove_prefix(std::min(end + 1, names.size()));
  while (!name.empty() && name.front() <= ' ') name.remove_prefix(1);
  while (!name.empty() && name.back() <= ' ') name.remove_suffix(1);
  return name;
}

}  // namespace Engine
