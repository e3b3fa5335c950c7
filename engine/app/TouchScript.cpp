/*
 * Reads the whole text at once, stopping at the first bad line, and later hands the touches to
 * Input as their times come. Feed goes forward only and stops at the first touch that isn't due,
 * which works because times may not fall from line to line.
 */
#include "engine/app/TouchScript.h"

#include <sstream>
#include <stdexcept>

#include "engine/app/CommandLine.h"
#include "engine/picture/Graphics.h"

namespace Engine {

TouchScript::TouchScript(std::string_view text) {
  std::istringstream lines{std::string(text)};
  std::string line;
  for (int number = 1; std::getline(lines, line); ++number) {
    std::istringstream words(line.substr(0, line.find('#')));
    std::string time, what, x, y, more;
    if (!(words >> time)) continue;
    words >> what >> x >> y;
    if (!what.empty()) what[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(what[0])));
    const auto pointer = FromText<Input::Pointer>(what);
    try {
      // y is read last, so it is empty whenever a word is lacking.
      if (!pointer || y.empty() || words >> more) throw std::runtime_error("not TIME press|drag|release X Y");
      touches_.push_back({NumberFrom(time), *pointer, {NumberFrom(x), NumberFrom(y)}});
    } catch (const std::runtime_error& problem) {
      throw std::runtime_error(fmt::format("line {}: {}", number, problem.what()));
    }
    if (touches_.size() > 1 && touches_.back().time < touches_[touches_.size() - 2].time)
      throw std::runtime_error(fmt::format("line {}: earlier than the line before it", number));
  }
}

void TouchScript::Feed(double time) {
  for (; next_ < touches_.size() && touches_[next_].time <= time; ++next_)
    Input::Feed(touches_[next_].what, touches_[next_].share * Graphics::ScreenSize());
}

}  // namespace Engine
