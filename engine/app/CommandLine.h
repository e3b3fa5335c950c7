// The words after the program's name.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

struct CommandOption {
  std::string_view name;   // "--size"
  std::string_view value;  // what its value is called, "WxH"; empty: it has none
  std::string_view help;
  std::function<void(const std::string& value)> take;  // throws std::runtime_error
};

// Throws std::runtime_error with a line for the user, about the first word that is wrong.
void ReadCommandLine(const std::vector<std::string>& words, const std::vector<CommandOption>& options);
std::string HelpFor(const std::vector<CommandOption>& options);

float NumberFrom(const std::string& text);                            // not negative; throws std::runtime_error
std::function<void(const std::string& value)> CountInto(int& count);  // for an option: whole, and at least 1

}  // namespace Engine
