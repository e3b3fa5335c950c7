// Touches from a text, one a line: TIME press|drag|release X Y. X and Y are shares of the screen from its lower left
// corner, TIME is in seconds of the run. Blank lines and what follows a # are passed over.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/Canvas.h"

namespace Engine {

class TouchScript {
 public:
  TouchScript() = default;
  explicit TouchScript(std::string_view text);  // throws std::runtime_error with the line that is wrong
  void Feed(double time);                       // what is due and hasn't been fed

 private:
  struct Touch {
    float time;
    Input::Pointer what;
    Vec2 share;
  };
  std::vector<Touch> touches_;
  std::size_t next_ = 0;
};

}  // namespace Engine
