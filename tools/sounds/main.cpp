// Writes the game's sounds anew. They are kept with the project, so this is only needed to change them:
//
//   g++ -std=c++20 -O2 tools/sounds/*.cpp -o /tmp/sounds && /tmp/sounds assets/Sounds
#include <cstdio>
#include <exception>

#include "Places.h"
#include "Things.h"
#include "Voices.h"

namespace {
// Places lie 5 dB below the voices and a crowd 1 dB; each of the Things brings its own loudness.
constexpr float VoiceLoudness = -18, CrowdLoudness = -19, PlaceLoudness = -23;  // dB

void Tell(const Sounds::Written& file) {
  std::printf("%-24s %5.2f s  peak %5.1f dB  loudness %5.1f dB\n", file.name.c_str(), file.seconds, file.peak,
              file.loudness);
}
}  // namespace

int main(int count, char** words) {
  // The folder is the one word wanted. Without it the result is 2, after an exception 1, otherwise
  // 0.
  if (count != 2) {
    std::fprintf(stderr, "%s FOLDER\n", words[0]);
    return 2;
  }
  const std::string folder = words[1];
  try {
    for (const auto& thing : Sounds::Things())
      Tell(Sounds::Write(folder, thing.name, thing.wave, thing.loudness, thing.loops));
    // The last argument marks a loop, as thing.loops does above.
    for (const auto& [name, wave] : Sounds::Places())
      Tell(Sounds::Write(folder, "Places/" + name, wave, PlaceLoudness, true));
    // Makes paths such as Voices/Man/Scream1.
    for (const auto& speaker : Sounds::Speakers)
      for (const auto& [name, wave] : Sounds::Voices(speaker))
        Tell(Sounds::Write(folder, "Voices/" + std::string(speaker.name) + "/" + name, wave, VoiceLoudness));
    // Both lists are complete before the first of their files is written.
    for (const auto& takes : {Sounds::UnderShock(), Sounds::OnFire()})
      for (const auto& [name, wave] : takes) Tell(Sounds::Write(folder, "Elements/" + name, wave, VoiceLoudness));
    for (const auto& takes : {Sounds::Lectures(), Sounds::Animals()})
      for (const auto& [name, wave] : takes) Tell(Sounds::Write(folder, "Voices/" + name, wave, VoiceLoudness));
    // Shared by both cheers, so that the second goes on with new rolls; a Dice made inside the
    // loop would give the same cheer twice.
    Sounds::Dice dice(3);
    for (const char* name : {"Voices/Crowd/Cheer1", "Voices/Crowd/Cheer2"})
      Tell(Sounds::Write(folder, name, Sounds::Cheer(dice), CrowdLoudness));
  } catch (const std::exception& problem) {
    std::fprintf(stderr, "%s\n", problem.what());
    return 1;
  }
}
