// The run's log: to the console, to a file when asked, and to whoever listens.
#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>

#include <fmt/format.h>

#include "engine/base/Maths.h"

namespace Engine {

class Object;

namespace Log {
enum class Level : int { Info, Warning, Error, Exception };

// From any thread. The context is the object that it is about; its name is added to the line.
void Info(std::string_view text, const Object* context = nullptr);
void Warning(std::string_view text, const Object* context = nullptr);
void Error(std::string_view text, const Object* context = nullptr);
void Exception(const std::exception& exception, const Object* context = nullptr);

struct Line {
  Level level = Level::Info;
  std::string text;
  std::string trace;
};
// Told on the main thread at the start of a frame; what a listener logs isn't reported to it again.
int Listen(std::function<void(const Line&)> listener);
void StopListening(int listener);

void ToFile(const std::string& path);  // besides the console; what lay there goes with the first line, or with…
void BeginFile();                      // this
void SetQuiet(bool quiet);             // nothing on the console; listeners and file still get it
}  // namespace Log

// How values read in texts: True or False, (1.00, 2.00, 3.00).
std::string ToText(bool value);
std::string ToText(Vec2 value);
std::string ToText(Vec3 value);

}  // namespace Engine
