// Tells whoever makes a level what is missing in it, before it is a black window, a level without end, or a wrong joke.
#pragma once

namespace Doduva {

class Level;

class LevelCheck {
 public:
  static void Tell(const Level& level);  // once it stands, each in a warning that names the object
};

}  // namespace Doduva
