// Pictures as files.
#pragma once

#include <cstdint>
#include <string>

namespace Engine {

bool WritePng(const std::string& file, int width, int height, const std::uint8_t* pixels);  // RGBA, rows from the top

}  // namespace Engine
