/*
 * Turns the words of a command line into calls. ReadCommandLine looks a word up in a list of
 * CommandOption and gives its take the next word if the option has a value.
 * AppOptions::CommandLine makes such a list, whose functions write straight into that AppOptions.
 * What is wrong travels up as std::runtime_error and gains the option's name on the way.
 */
#include "engine/app/CommandLine.h"

#include <charconv>
#include <stdexcept>

#include "engine/app/App.h"
#include "engine/base/Maths.h"

namespace Engine {
namespace {

// The text must be a number from end to end: "12px" stops early and is refused, as are an empty
// text, leading blanks, a plus sign and a number too large for the type.
template <class Number>
Number Parse(const std::string& text, const char* wanted) {
  Number number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size())
    throw std::runtime_error(fmt::format("'{}' is not {}", text, wanted));
  return number;
}

AppOptions::Picture PictureFrom(const std::string& text) {
  // The first colon separates, so the file's name may hold more of them: "1.5:a:b.png" is 1.5 and
  // "a:b.png".
  const std::size_t colon = text.find(':');
  if (colon == std::string::npos || colon + 1 == text.size())
    throw std::runtime_error(fmt::format("'{}' is not TIME:FILE.png", text));
  return {NumberFrom(text.substr(0, colon)), text.substr(colon + 1)};
}

}  // namespace

float NumberFrom(const std::string& text) {
  const float number = Parse<float>(text, "a number");
  // std::from_chars also reads "nan" and "inf". Written as !(number >= 0), the test catches the
  // first, as NaN compares false with everything.
  if (!(number >= 0) || !IsFinite(number)) throw std::runtime_error(fmt::format("'{}' is not a time or share", text));
  return number;
}

// Keeps a reference, so count must outlive the function. Fractions are cut off and 1 is the least:
// "2.9" gives 2, "0.5" gives 1.
std::function<void(const std::string& value)> CountInto(int& count) {
  return [&count](const std::string& text) { count = std::max(static_cast<int>(NumberFrom(text)), 1); };
}

// Options take effect one by one, so those before a wrong word have already been applied when it
// throws.
void ReadCommandLine(const std::vector<std::string>& words, const std::vector<CommandOption>& options) {
  for (std::size_t i = 0; i < words.size(); ++i) {
    const auto option =
        std::find_if(options.begin(), options.end(), [&](const CommandOption& one) { return one.name == words[i]; });
    if (option == options.end())
      throw std::runtime_error(fmt::format("unknown option '{}'; --help lists them", words[i]));
    if (option->value.empty()) {
      option->take({});
      continue;
    }
    // The next word is the value whatever it looks like: after "--script", "--costs" is a file's
    // name.
    if (++i == words.size() || words[i].empty())
      throw std::runtime_error(fmt::format("{} needs {}", option->name, option->value));
    try {
      option->take(words[i]);
    } catch (const std::runtime_error& problem) {
      throw std::runtime_error(fmt::format("{}: {}", option->name, problem.what()));
    }
  }
}

std::string HelpFor(const std::vector<CommandOption>& options) {
  std::string text;
  for (const CommandOption& option : options)
    text += fmt::format("  {:<30}{}\n", fmt::format("{} {}", option.name, option.value), option.help);
  return text;
}

// The functions hold this object's address, so it must stay where it is for as long as the list is
// used.
std::vector<CommandOption> AppOptions::CommandLine() {
  return {
      {"--offscreen", "", "needs no display and no sound device; runs as fast as it can",
       [this](const std::string&) { offscreen = true; }},
      {"--size", "WxH", "size of the picture in pixels",
       [this](const std::string& text) {
         // Without an x the whole text is read as the width, and the empty height is then refused.
         const std::size_t x = text.find('x');
         width = Parse<int>(text.substr(0, x), "a width in pixels");
         height = Parse<int>(x == std::string::npos ? "" : text.substr(x + 1), "a height in pixels");
         if (width < 16 || height < 16 || width > 8192 || height > 8192)
           throw std::runtime_error("16x16 to 8192x8192 pixels can be drawn");
       }},
      {"--notch", "TOP,BOTTOM", "pixels that the screen's edges take away, as on a phone",
       [this](const std::string& text) {
         const std::size_t comma = text.find(',');
         notchTop = NumberFrom(text.substr(0, comma));
         // One number alone is the top: "40" takes 40 pixels there and none at the bottom.
         notchBottom = comma == std::string::npos ? 0 : NumberFrom(text.substr(comma + 1));
       }},
      {"--seconds", "S", "ends after so many seconds of the run, as fast as it can",
       [this](const std::string& text) { seconds = NumberFrom(text); }},
      {"--seed", "N", "the same run again, anywhere",
       [this](const std::string& text) { seed = Parse<std::uint64_t>(text, "a whole number"); }},
      {"--script", "FILE", "touches, one a line: TIME press|drag|release X Y",
       [this](const std::string& text) { script = text; }},
      {"--picture", "T:FILE.png", "the frame at that second; may be given often",
       [this](const std::string& text) { pictures.push_back(PictureFrom(text)); }},
      {"--costs", "", "lists what takes the triangles and draw calls of each of these pictures",
       [this](const std::string&) { listCosts = true; }},
      {"--record", "FILE.wav", "what is heard", [this](const std::string& text) { sound = text; }},
      {"--data", "DIR", "keeps saved data there", [this](const std::string& text) { data = text; }},
      {"--log", "FILE", "writes the log there as well", [this](const std::string& text) { log = text; }},
  };
}

}  // namespace Engine
