// A cartoon voice: a throat that hums or breathes, and a mouth that shapes it.
#pragma once

#include "Synth.h"

namespace Sounds {

// How the mouth stands. Hz: where a man's mouth makes the sound stronger.
struct Mouth {
  float first, second, third;
  float closed = 0;  // 1: through the nose
};
inline constexpr Mouth A{750, 1150, 2450}, Ae{680, 1650, 2450}, E{530, 1800, 2500}, I{290, 2200, 2950},
    O{500, 850, 2400}, U{330, 800, 2250}, Uh{600, 1200, 2400}, M{260, 1050, 2200, 1}, N{270, 1500, 2500, 1},
    W{300, 620, 2200}, Y{290, 2100, 2900};

struct Speaker {
  const char* name;
  float pitch;           // Hz
  float mouthSize;       // factor of the frequencies above: children's are higher
  float breath = 0.05f;  // that is heard along with the voice
  float wobble = 0.5f;   // semitones, on held notes
  float growl = 0;       // 0..1
};

// Between two moments everything glides.
struct Moment {
  float at;  // s
  Mouth mouth;
  float pitch;       // semitones over the speaker's own
  float voice;       // 0..1
  float breath = 0;  // 0..1
};

Wave Say(const Speaker& speaker, Dice& dice, const std::vector<Moment>& moments);

}  // namespace Sounds
