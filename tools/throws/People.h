// Scenes of one to four people as chance places them.
#pragma once

#include <string>

#include "engine/base/Random.h"

enum class Posture { Stand, Walk, Cower, Lie, Curl, Group, Count };
inline constexpr const char* PostureNames[] = {"stand", "walk", "cower", "lie", "curl", "group"};

std::string MakeLevel(Posture posture, Engine::RandomStream& chance);  // as a level file has it
