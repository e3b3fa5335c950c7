// One throw at people whom chance places, and what comes of it.
#pragma once

#include <string>

#include "tools/throws/People.h"

enum class Slant { Level, Slanted, Upright, Count };
inline constexpr const char* SlantNames[] = {"level", "slanted", "upright"};

struct Outcome {  // shared between processes: plain values only
  bool wasPlayed = false;
  Posture posture{};
  Slant slant{};
  int bound = 0;                     // people
  float hitStep = 0;                 // m, the longest way of a weight in one frame from the hit to the bind
  float bindStep = 0;                // m, the same in the frames of the bind, as seen from the body
  float moved = 0;                   // m that somebody bound got away from 3 to 13 s after the bind
  float turned = 0;                  // degrees in that time, seen from above
  int standing = 0;                  // people, 13 s after the bind
  int hitFrame = 0, boundFrame = 0;  // 0: neither
  Engine::Vec3 hitPlace{};           // of those who were hit, in the middle
};

// The same number gives the same throw. Writes NUMBER.json and NUMBER.txt, its level and touches, into the folder; with
// strips also NUMBER.png: five frames from the hit on, two at the bind, one 5 s later.
Outcome PlayThrow(int number, const std::string& folder, bool withStrip);
