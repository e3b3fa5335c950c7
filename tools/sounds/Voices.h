// What people cry when a bola finds them, and how they laugh when it doesn't.
#pragma once

#include "Voice.h"

namespace Sounds {

extern const std::vector<Speaker> Speakers;
std::vector<std::pair<std::string, Wave>> Voices(const Speaker& speaker);  // by name: "Scream1"
std::vector<std::pair<std::string, Wave>> UnderShock();                    // whoever it is
std::vector<std::pair<std::string, Wave>> OnFire();
std::vector<std::pair<std::string, Wave>> Lectures();
std::vector<std::pair<std::string, Wave>> Animals();
Wave Cheer(Dice& dice);  // some people at once

}  // namespace Sounds
