// What is heard of a place when nothing happens there: long loops.
#pragma once

#include "Synth.h"

namespace Sounds {

std::vector<std::pair<std::string, Wave>> Places();  // by name: "Birds"

}  // namespace Sounds
