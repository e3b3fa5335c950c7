// For messages about a name that isn't there.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

bool IsSameWord(std::string_view a, std::string_view b);  // in whatever case

// The known names that are most like it: ", but gait, target". Nothing when none are known.
std::string ButAlike(std::string_view name, std::vector<std::string> known);

}  // namespace Engine
