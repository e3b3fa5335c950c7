// The values of GlobalShader, as the programs read them.
#pragma once

#include <map>
#include <string>

#include "engine/base/Maths.h"
#include "engine/core/PerRun.h"

namespace Engine {

struct GlobalValues {
  std::map<std::string, Mat4, std::less<>> values;  // a number or vector lies in the first column
  int version = 1;
};
GlobalValues& Globals();

}  // namespace Engine
