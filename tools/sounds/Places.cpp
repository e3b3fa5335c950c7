/*
 * Builds the background sound of nine places out of noise, sliding tones and struck notes. The
 * small makers at the top return single calls, songs or gusts; a place starts from a bed of noise
 * or from silence and mixes such sounds in at fixed or diced times. Places runs the makers in the
 * order of its table, each with dice of its own, and folds the end of each wave into its
 * beginning. So a wave has to be longer than its loop by that overlap.
 */
#include "Places.h"

#include <array>
#include <tuple>

#include "Voices.h"

namespace Sounds {

namespace {
using Points = std::initializer_list<std::pair<float, float>>;
// A place of 10 s becomes a loop of 9.2 s; one whose loop should last 8 s is made 8 + Overlap
// long.
constexpr float Overlap = 0.8f;  // s in which the end flows into the beginning: nothing begins there

// Sent back by walls and trees some way off.
Wave Distant(const Wave& wave, float gain) {
  // The sound itself and three weaker echoes 61, 113 and 187 ms later, so the result is 0.187 s
  // longer than what went in.
  Wave far;
  Mix(far, wave, 0, gain);
  Mix(far, wave, 0.061f, gain * 0.35f);
  Mix(far, wave, 0.113f, gain * 0.22f);
  Mix(far, wave, 0.187f, gain * 0.12f);
  return far;
}

// Comes and goes as it likes, between two loudnesses.
Wave Breeze(Dice& dice, float seconds, float lowest, float highest, float q, float quiet, float loud) {
  // Gusts overlap by 1 s: one of length 2 swells until 1 s, holds until 2 s and dies away until 3
  // s, while the next begins at 2 s. Neighbours share one diced loudness, passed on in from, so
  // their strengths stay related. A length has to stay above 1 s, or the points of the loudness
  // would be out of order.
  Wave wave;
  float from = quiet;
  for (float at = 0; at < seconds;) {
    const float length = dice.Range(1.3f, 2.4f), to = dice.Range(quiet, loud), middle = dice.Range(lowest, highest);
    Mix(wave,
        Air(dice, length + 1, Points{{0, lowest}, {length * 0.6f, middle}, {length + 1, lowest}}, q,
            Points{{0, 0}, {1, from + to}, {length, from + to}, {length + 1, 0}}),
        at);
    from = to;
    at += length;
  }
  // The last gust runs past the end and is cut off there; Looped hides that by fading it into the
  // beginning, which swells from silence.
  wave.resize(static_cast<std::size_t>(Samples(seconds)));
  return wave;
}

// ---- Animals -----------------------------------------------------------------------------------

Wave Tweet(Dice& dice, float pitch) {
  const float length = dice.Range(0.06f, 0.11f), high = pitch * dice.Range(1.1f, 1.35f);
  return Tone(length, Points{{0, pitch}, {length * 0.4f, high}, {length, pitch * 0.92f}},
              Points{{0, 0}, {0.012f, 1}, {length * 0.6f, 0.7f}, {length, 0}}, {0.06f});
}

Wave Song(Dice& dice, float pitch, int notes) {
  Wave song;
  float at = 0;
  for (int i = 0; i < notes; ++i) {
    Mix(song, Tweet(dice, pitch * (i % 2 ? 1.12f : 1.0f)), at, dice.Range(0.6f, 1));
    // A step is at least as long as the longest tweet, 0.11 s, so the notes don't run into each
    // other.
    at += dice.Range(0.11f, 0.19f);
  }
  return song;
}

Wave Cuckoo() {
  Wave wave =
      Tone(0.22f, Points{{0, 660}, {0.22f, 650}}, Points{{0, 0}, {0.03f, 1}, {0.14f, 0.8f}, {0.22f, 0}}, {0.08f});
  Mix(wave, Tone(0.3f, Points{{0, 528}, {0.3f, 518}}, Points{{0, 0}, {0.03f, 1}, {0.18f, 0.8f}, {0.3f, 0}}, {0.08f}),
      0.36f);
  return wave;
}

Wave Gull(Dice& dice) {
  Wave wave;
  for (int i = 0; i < 3; ++i) {
    const float pitch = dice.Range(0.92f, 1.05f), length = 0.26f;
    Mix(wave,
        Tone(length, Points{{0, 820 * pitch}, {0.07f, 1240 * pitch}, {length, 860 * pitch}},
             Points{{0, 0}, {0.04f, 1}, {0.16f, 0.7f}, {length, 0}}, {0.4f, 0.18f}),
        0.32f * static_cast<float>(i), 1 - 0.2f * static_cast<float>(i));
  }
  return wave;
}

Wave Cricket(Dice& dice, float pitch, float every, float seconds) {
  Wave wave;
  // Each chirp is three pulses 37 ms apart, and the interval between chirps varies by 3 % either
  // way.
  for (float at = 0; at < seconds; at += every * dice.Range(0.97f, 1.03f))
    for (int i = 0; i < 3; ++i)
      Mix(wave, Tone(0.026f, pitch, Points{{0, 0}, {0.008f, 1}, {0.026f, 0}}), at + 0.037f * static_cast<float>(i));
  wave.resize(static_cast<std::size_t>(Samples(seconds)));
  return wave;
}

Wave Owl() {
  Wave wave = Tone(0.2f, Points{{0, 340}, {0.2f, 350}}, Points{{0, 0}, {0.05f, 0.7f}, {0.2f, 0}}, {0.1f});
  Mix(wave,
      Tone(0.55f, Points{{0, 345}, {0.2f, 372}, {0.55f, 335}}, Points{{0, 0}, {0.08f, 1}, {0.35f, 0.7f}, {0.55f, 0}},
           {0.1f}),
      0.34f);
  return wave;
}

// ---- Places ------------------------------------------------------------------------------------

Wave Birds(Dice& dice) {
  Wave wave = Breeze(dice, 10, 500, 900, 0.8f, 0.05f, 0.12f);
  // Mix lengthens the wave if a sound runs past its end, and the loop would grow with it. The
  // calls here are over by about 8.6 s of the 10, so no cut is needed.
  Mix(wave, Distant(Song(dice, 2300, 5), 0.2f), 1.1f);
  Mix(wave, Distant(Song(dice, 1750, 3), 0.13f), 2.9f);
  Mix(wave, Distant(Cuckoo(), 0.1f), 4.1f);
  Mix(wave, Distant(Song(dice, 2500, 6), 0.12f), 5.2f);
  Mix(wave, Distant(Cuckoo(), 0.1f), 5.4f);
  Mix(wave, Distant(Song(dice, 2250, 4), 0.2f), 7.1f);
  Mix(wave, Distant(Song(dice, 1800, 2), 0.14f), 8.1f);
  return wave;
}

// Cars behind the houses, and a bicycle.
Wave Town(Dice& dice) {
  Wave wave = Air(dice, 10, 170, 0.7f, 0.42f);
  for (const auto& [at, pitch, gain] : {std::tuple{0.3f, 1.0f, 0.3f}, {3.2f, 1.25f, 0.22f}, {5.6f, 0.9f, 0.32f}})
    Mix(wave,
        Air(dice, 3.6f, Points{{0, 330 * pitch}, {1.7f, 520 * pitch}, {3.6f, 290 * pitch}}, 1,
            Points{{0, 0}, {1.6f, gain}, {2, gain}, {3.6f, 0}}),
        at);
  for (const float ring : {2.3f, 2.42f, 2.62f, 2.74f})
    Mix(wave, Strike({{1980, 0.16f, 0.05f}, {2640, 0.1f, 0.025f}}, 1, 0.003f), ring);
  Mix(wave, Distant(Tone(0.16f, 392, Points{{0, 0}, {0.02f, 0.09f}, {0.13f, 0.08f}, {0.16f, 0}}, {0.5f, 0.3f}), 1),
      6.4f);
  Mix(wave, Distant(Tone(0.24f, 392, Points{{0, 0}, {0.02f, 0.09f}, {0.2f, 0.08f}, {0.24f, 0}}, {0.5f, 0.3f}), 1),
      6.65f);
  wave.resize(static_cast<std::size_t>(Samples(10)));
  return wave;
}

Wave Wind(Dice& dice) {
  Wave wave = Breeze(dice, 9, 330, 620, 3, 0.2f, 0.5f);
  Mix(wave, Breeze(dice, 9, 180, 300, 1, 0.2f, 0.35f));
  return wave;
}

// Two waves run up the beach and back.
Wave Sea(Dice& dice) {
  Wave wave = Air(dice, 10, 240, 0.7f, 0.2f);
  for (const auto& [at, gain] : {std::pair{0.4f, 0.5f}, {4.8f, 0.42f}}) {
    Mix(wave,
        Air(dice, 4.6f, Points{{0, 260}, {1.5f, 760}, {2.2f, 900}, {4.6f, 520}}, 0.7f,
            Points{{0, 0}, {1.5f, gain}, {2.1f, gain * 0.7f}, {4.6f, 0}}),
        at);
    Mix(wave, Air(dice, 2.6f, Points{{0, 1500}, {2.6f, 2100}}, 0.9f, Points{{0, 0}, {0.7f, gain * 0.2f}, {2.6f, 0}}),
        at + 1.6f);
  }
  Mix(wave, Distant(Gull(dice), 0.05f), 3.6f);
  wave.resize(static_cast<std::size_t>(Samples(10)));
  return wave;
}

Wave Night(Dice& dice) {
  Wave wave = Breeze(dice, 9, 300, 500, 1, 0.08f, 0.16f);
  Mix(wave, Cricket(dice, 2750, 0.52f, 9), 0, 0.085f);
  Mix(wave, Cricket(dice, 2480, 0.71f, 9), 0, 0.045f);
  Mix(wave, Distant(Owl(), 0.09f), 3.4f);
  return wave;
}

// Rolls on behind the clouds, now and then louder.
Wave Thunder(Dice& dice) {
  Wave wave;
  // Each roll is 5 to 32 % weaker than the one before and starts at a lower pitch, 420 Hz at
  // first, until the gain is down to 0.15. How many rolls that takes is up to the dice, so the
  // length varies.
  for (float at = 0, gain = 1; gain > 0.15f; at += dice.Range(0.16f, 0.4f), gain *= dice.Range(0.68f, 0.95f))
    Mix(wave,
        Air(dice, 1, Points{{0, 330 * gain + 90}, {1, 110}}, 0.8f,
            Points{{0, 0}, {0.05f, gain}, {0.3f, gain / 2}, {1, 0}}),
        at);
  return wave;
}

// It pours, and drips from a roof.
Wave Rain(Dice& dice) {
  constexpr float seconds = 10;
  Wave wave = Air(dice, seconds, 2600, 0.5f, 0.3f);
  Mix(wave, Air(dice, seconds, 700, 0.6f, 0.16f));
  // A drip rings for 3 * 0.05 = 0.15 s, so one that begins before 9.8 s ends inside the 10 s.
  for (float at = 0.1f; at < seconds - 0.2f; at += dice.Range(0.12f, 0.5f))
    Mix(wave, Strike({{900, 0.05f, 0.12f}, {1700, 0.03f, 0.05f}}, dice.Range(0.8f, 1.5f), 0.003f), at,
        dice.Range(0.3f, 1));
  Mix(wave, Thunder(dice), 1.3f, 2.2f);
  Mix(wave, Thunder(dice), 5.6f, 1.1f);
  // The second thunder may roll on past the end, which would lengthen the loop.
  wave.resize(static_cast<std::size_t>(Samples(seconds)));
  return wave;
}

// Six rockets behind the house, just when Effects/SkyFireworks shows their flowers.
Wave Fireworks(Dice& dice) {
  constexpr float seconds = 8 + Overlap, soundIsSlow = 0.12f;
  Wave wave = Silence(seconds);
  for (const float at : {0.5f, 1.8f, 3.1f, 4.6f, 5.9f, 7.0f}) {
    // The bang follows the flower by 0.12 s, as sound is slower than light.
    const float pitch = dice.Range(0.85f, 1.2f), bang = at + soundIsSlow;
    // The whistle starts 0.45 s ahead of the flower and stops 0.05 s before it. The first one
    // begins at 0.05 s; a rocket earlier than 0.45 s would give Mix a negative time, which it
    // can't place.
    Mix(wave, Tone(0.4f, Points{{0, 900 * pitch}, {0.4f, 1500 * pitch}}, Points{{0, 0}, {0.2f, 0.05f}, {0.4f, 0}}),
        at - 0.45f);
    Mix(wave,
        Tone(0.6f, Points{{0, 130 * pitch}, {0.1f, 66 * pitch}, {0.6f, 40}},
             Points{{0, 0}, {0.006f, 0.8f}, {0.2f, 0.35f}, {0.6f, 0}}),
        bang);
    Mix(wave,
        Air(dice, 0.8f, Points{{0, 800}, {0.8f, 150}}, 0.7f, Points{{0, 0}, {0.006f, 0.8f}, {0.2f, 0.3f}, {0.8f, 0}}),
        bang);
    for (int i = 0; i < 14; ++i)  // and its stars crackle
      Mix(wave, Strike({{2600, 0.012f, 0.1f}, {4100, 0.008f, 0.06f}}, dice.Range(0.7f, 1.4f), 0.001f),
          bang + dice.Range(0.15f, 0.85f), dice.Range(0.3f, 1));
  }
  wave.resize(static_cast<std::size_t>(Samples(seconds)));
  return wave;
}

// Somebody says something, too far away to be understood.
Wave Mumble(Dice& dice) {
  constexpr std::array mouths{A, E, O, U, Uh, M, N};
  Speaker speaker = Speakers[dice.Value() < 0.5f ? 0 : 1];
  speaker.pitch *= dice.Range(0.8f, 1.15f);
  std::vector<Moment> moments{{0, Uh, 3, 0}};
  float time = 0;
  for (int syllables = static_cast<int>(dice.Range(3, 8)); syllables > 0; --syllables) {
    // The 0.01 keeps the number below 7, so cutting it to a whole one gives 0 to 6.
    const Mouth& mouth = mouths[static_cast<std::size_t>(dice.Range(0, mouths.size() - 0.01f))];
    // syllables counts down, so apart from the dice the pitch sinks by 0.4 with each one and the
    // phrase falls towards its end.
    const float length = dice.Range(0.11f, 0.22f), pitch = 0.4f * static_cast<float>(syllables) + dice.Range(-1.5f, 2);
    // Each syllable has two moments: loudest at 30 % of its length and nearly silent at its end.
    moments.push_back({time + 0.3f * length, mouth, pitch, dice.Range(0.6f, 1)});
    moments.push_back({time += length, mouth, pitch - 0.5f, 0.15f});
  }
  moments.push_back({time + 0.08f, Uh, -2, 0});
  Wave words = Say(speaker, dice, moments);
  Filter wall;
  for (float& value : words) {
    // What lies above 750 Hz is mostly lost, and with it much of what tells words apart.
    wall.Run(value, 750);
    value = wall.low;
  }
  return words;
}

// Guests talk, glasses clink, and next door they play a waltz.
Wave Party(Dice& dice) {
  constexpr float seconds = 10;
  constexpr int beats = 18;  // of the waltz until it begins anew
  struct Bar {
    float bass, low, high, tune;  // Hz
  };
  constexpr std::array<Bar, beats / 3> waltz{{{131, 330, 392, 659},
                                              {110, 330, 440, 523},
                                              {175, 349, 440, 698},
                                              {98, 294, 392, 587},
                                              {131, 330, 392, 784},
                                              {98, 294, 349, 587}}};
  Wave wave = Air(dice, seconds, 260, 0.7f, 0.05f);
  // A beat lasts (10 - 0.8) / 18 = 0.511 s, so 18 beats fill the 9.2 s of the loop. Beats 18 and
  // 19 play the first two again, so in the overlap the waltz is blended with the same notes.
  for (int i = 0; static_cast<float>(i) * (seconds - Overlap) / beats < seconds; ++i) {
    const Bar& bar = waltz[static_cast<std::size_t>(i / 3 % 6)];
    const float at = static_cast<float>(i) * (seconds - Overlap) / beats;
    if (i % 3 == 0)
      Mix(wave, Strike({{bar.bass, 0.3f, 0.1f}, {bar.tune, 0.35f, 0.06f}, {bar.tune * 2, 0.12f, 0.01f}}, 1, 0.01f), at);
    else
      Mix(wave, Strike({{bar.low, 0.14f, 0.035f}, {bar.high, 0.14f, 0.035f}}, 1, 0.008f), at);
  }
  for (int i = 0; i < 26; ++i)
    Mix(wave, Distant(Mumble(dice), dice.Range(0.03f, 0.09f)), dice.Range(0, seconds - 1.8f));
  for (const float clink : {2.1f, 2.22f, 6.8f})
    Mix(wave, Distant(Strike({{2350, 0.18f, 0.03f}, {3570, 0.09f, 0.015f}}, dice.Range(0.9f, 1.1f), 0.002f), 1), clink);
  wave.resize(static_cast<std::size_t>(Samples(seconds)));
  return wave;
}

// Bass drum, clap and cymbals, and four chords that come round again and again.
Wave Disco(Dice& dice) {
  // This makes 120 beats a minute; 16 beats are four bars of four and last 8 s. Beats 16 and 17
  // fall into the overlap and repeat the first chord.
  constexpr float beat = 0.5f, seconds = 16 * beat + Overlap;
  struct Chord {
    float root, third;  // Hz, and beside the root
  };
  // 1.2 makes a minor third and 1.25 a major one; the 1.5 further down is the fifth.
  constexpr std::array<Chord, 4> bars{{{110, 1.2f}, {87.3f, 1.25f}, {130.8f, 1.25f}, {98, 1.25f}}};
  Wave wave = Air(dice, seconds, 260, 0.7f, 0.03f);
  for (int i = 0; static_cast<float>(i) * beat < seconds; ++i) {
    const float at = static_cast<float>(i) * beat;
    const auto [root, third] = bars[static_cast<std::size_t>(i / 4 % 4)];
    Mix(wave, Tone(0.22f, Points{{0, 130}, {0.05f, 58}, {0.22f, 46}}, Points{{0, 0}, {0.004f, 0.5f}, {0.22f, 0}}), at);
    Mix(wave, Strike({{root, 0.25f, 0.3f}, {root * 2, 0.16f, 0.14f}}, 1, 0.006f), at);
    Mix(wave, Strike({{root * 2, 0.2f, 0.3f}, {root * 4, 0.14f, 0.1f}}, 1, 0.006f), at + beat / 2);
    Mix(wave, Air(dice, 0.08f, 7000, 0.8f, Points{{0, 0}, {0.003f, 0.22f}, {0.08f, 0}}), at + beat / 2);
    if (i % 2 == 1) Mix(wave, Air(dice, 0.14f, 1500, 0.9f, Points{{0, 0}, {0.004f, 0.4f}, {0.14f, 0}}), at);
    if (i % 4 != 3)
      for (const float tone : {1.0f, third, 1.5f})
        Mix(wave, Strike({{root * 4 * tone, 0.18f, 0.09f}}, 1, 0.01f), at + beat / 2);
  }
  for (int i = 0; i < 10; ++i)
    Mix(wave, Distant(Mumble(dice), dice.Range(0.03f, 0.07f)), dice.Range(0, seconds - 1.8f));
  wave.resize(static_cast<std::size_t>(Samples(seconds)));
  return wave;
}
}  // namespace

std::vector<std::pair<std::string, Wave>> Places() {
  std::vector<std::pair<std::string, Wave>> places;
  // Seeds run from 41 in table order. A place keeps its sound when another one's maker is changed,
  // but an entry put in between shifts the seeds after it and so changes those places; at the end
  // of the table it leaves them alone.
  std::uint32_t seed = 40;
  constexpr std::pair<const char*, Wave (*)(Dice&)> all[] = {
      {"Birds", Birds}, {"Town", Town}, {"Wind", Wind},           {"Sea", Sea},    {"Night", Night},
      {"Party", Party}, {"Rain", Rain}, {"Fireworks", Fireworks}, {"Disco", Disco}};
  for (const auto& [name, make] : all) {
    Dice dice(++seed);
    places.emplace_back(name, Looped(make(dice), Overlap));
  }
  return places;
}

}  // namespace Sounds
