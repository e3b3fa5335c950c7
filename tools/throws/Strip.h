// The pictures of one throw side by side.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Maths.h"

class Strip {
 public:
  static constexpr int Width = 960, Height = 1704;  // pixels of the screen that is drawn

  void Add(Engine::Vec3 middle);             // what is seen now round a point of the scene
  void Save(const std::string& file) const;  // nothing without pictures

 private:
  std::vector<std::vector<std::uint8_t>> tiles_;  // RGBA
};
