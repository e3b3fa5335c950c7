#include "Things.h"

#include <algorithm>
#include <cmath>

namespace Sounds {

namespace {
using Points = std::initializer_list<std::pair<float, float>>;

// ---- The bola ----------------------------------------------------------------------------------

// The rope goes by: once for every half turn in the air.
Wave Spin(Dice& dice) {
  Wave wave = Air(dice, 0.26f, Points{{0, 320}, {0.12f, 980}, {0.26f, 380}}, 1.6f,
                  Points{{0, 0}, {0.09f, 0.8f}, {0.13f, 1}, {0.26f, 0}});
  Mix(wave,
      Air(dice, 0.24f, Points{{0, 900}, {0.12f, 2100}, {0.24f, 900}}, 2, Points{{0, 0}, {0.12f, 0.25f}, {0.24f, 0}}));
  return wave;
}

// One turn of the rope round somebody, a dry "tok". The game plays it higher with every turn.
Wave Wrap(Dice& dice) {
  Wave wave = Strike({{392, 0.07f, 1}, {784, 0.045f, 0.35f}, {1180, 0.025f, 0.3f}, {1960, 0.012f, 0.12f}});
  Mix(wave, Air(dice, 0.03f, 1500, 1.2f, Points{{0, 0}, {0.001f, 0.7f}, {0.03f, 0}}));
  Mix(wave, Air(dice, 0.07f, Points{{0, 700}, {0.07f, 1100}}, 3, Points{{0, 0}, {0.03f, 0.25f}, {0.07f, 0}}));
  return wave;
}

// "Boyoyoing": off something hard.
Wave Bounce(Dice& dice) {
  Wave wave = Silence(0.55f);
  double phase = 0;
  for (std::size_t i = 0; i < wave.size(); ++i) {
    const float time = static_cast<float>(i) / Rate, fade = std::exp(-6.5f * time);
    phase += 2 * Pi * 235 *
             (1 + 0.42f * std::exp(-5 * time) * std::sin(2 * Pi * 12.5f * time) + 0.25f * std::exp(-40 * time)) / Rate;
    wave[i] = static_cast<float>(std::sin(phase) + 0.45 * std::sin(2 * phase) + 0.16 * std::sin(3 * phase)) * fade *
              std::min(time / 0.003f, 1.0f);
  }
  Mix(wave, Air(dice, 0.03f, 900, 1, Points{{0, 0}, {0.001f, 0.9f}, {0.03f, 0}}));
  return wave;
}

// Time slows down while the player draws: the world sinks away.
Wave Slow(Dice& dice) {
  Wave wave = Tone(0.55f, Points{{0, 330}, {0.3f, 165}, {0.55f, 120}},
                   Points{{0, 0}, {0.05f, 1}, {0.25f, 0.6f}, {0.55f, 0}}, {0.12f});
  Mix(wave, Air(dice, 0.5f, Points{{0, 1300}, {0.35f, 380}, {0.5f, 300}}, 1.4f,
                Points{{0, 0}, {0.06f, 0.6f}, {0.2f, 0.35f}, {0.5f, 0}}));
  return wave;
}

// ---- Bodies ------------------------------------------------------------------------------------

// Somebody lands: belly first, then an arm or a leg.
Wave Thud(Dice& dice) {
  const auto bump = [&](float pitch, float gain) {
    Wave wave = Tone(0.2f, Points{{0, 190 * pitch}, {0.03f, 105 * pitch}, {0.2f, 58 * pitch}},
                     Points{{0, 0}, {0.004f, gain}, {0.06f, gain * 0.5f}, {0.2f, 0}}, {0.35f, 0.15f});
    Mix(wave, Air(dice, 0.1f, Points{{0, 620 * pitch}, {0.1f, 240 * pitch}}, 0.8f,
                  Points{{0, 0}, {0.003f, gain * 0.9f}, {0.03f, gain * 0.35f}, {0.1f, 0}}));
    return wave;
  };
  Wave wave = bump(dice.Range(0.9f, 1.1f), 1);
  Mix(wave, bump(dice.Range(1.3f, 1.7f), 0.4f), dice.Range(0.07f, 0.11f));
  Mix(wave, bump(dice.Range(1.5f, 2), 0.22f), dice.Range(0.15f, 0.19f));
  return wave;
}

// A cork, or a shoe that flies off a foot.
Wave Pop(Dice& dice) {
  const float pitch = dice.Range(0.7f, 1.3f);
  Wave wave = Tone(0.09f, Points{{0, 300 * pitch}, {0.055f, 1050 * pitch}, {0.09f, 1200 * pitch}},
                   Points{{0, 0}, {0.004f, 1}, {0.045f, 0.7f}, {0.075f, 0}}, {0.12f});
  Mix(wave, Air(dice, 0.02f, 1400, 1, Points{{0, 0}, {0.001f, 0.5f}, {0.02f, 0}}));
  return wave;
}

// ---- Floors ------------------------------------------------------------------------------------

// Many small blades and grains, strewn over the time that a sole takes to come down.
Wave Grains(Dice& dice, int count, float seconds, float lowest, float highest, float length) {
  Wave wave = Silence(seconds);
  for (int i = 0; i < count; ++i) {
    const float at = seconds * std::pow(dice.Value(), 1.4f), loud = dice.Range(0.25f, 1) * (1 - at / (seconds * 1.25f));
    Mix(wave, Air(dice, length, dice.Range(lowest, highest), 1.5f, Points{{0, 0}, {length * 0.2f, loud}, {length, 0}}),
        at);
  }
  return wave;
}

Wave Sole(Dice& dice, float pitch, float gain) {
  return Tone(0.07f, Points{{0, 210 * pitch}, {0.07f, 95 * pitch}},
              Points{{0, 0}, {0.004f, gain * dice.Range(0.8f, 1.1f)}, {0.07f, 0}}, {0.3f});
}

Wave Grass(Dice& dice) {
  Wave wave = Grains(dice, 26, 0.13f, 900, 3300, 0.018f);
  Mix(wave, Sole(dice, dice.Range(0.85f, 1.1f), 0.8f), 0.01f);
  return wave;
}

Wave Asphalt(Dice& dice) {
  Wave wave = Grains(dice, 15, 0.08f, 700, 2300, 0.01f);
  Mix(wave, Sole(dice, dice.Range(1.1f, 1.4f), 1.3f));
  Mix(wave, Air(dice, 0.06f, dice.Range(480, 650), 1, Points{{0, 0}, {0.002f, 1.1f}, {0.06f, 0}}));
  return wave;
}

// Heel, then toes.
Wave Tile(Dice& dice) {
  const auto tap = [&](float pitch) {
    Wave wave = Strike({{540, 0.035f, 1}, {1210, 0.022f, 0.45f}, {1980, 0.012f, 0.15f}}, pitch);
    Mix(wave, Sole(dice, 1.5f * pitch, 0.6f));
    Mix(wave, Air(dice, 0.015f, 1300 * pitch, 1, Points{{0, 0}, {0.001f, 0.5f}, {0.015f, 0}}));
    return wave;
  };
  const float pitch = dice.Range(0.9f, 1.12f);
  Wave wave = tap(pitch);
  Mix(wave, tap(pitch * 1.25f), dice.Range(0.05f, 0.075f), dice.Range(0.3f, 0.5f));
  return wave;
}

// ---- Menus -------------------------------------------------------------------------------------

Wave Click(Dice&) { return Strike({{880, 0.03f, 1}, {1760, 0.018f, 0.3f}, {2640, 0.01f, 0.1f}}); }

Wave Bars(std::initializer_list<float> notes, float every) {  // of a marimba
  Wave wave;
  float at = 0;
  for (const float note : notes) {
    Mix(wave, Strike({{note, 0.26f, 1}, {note * 3.9f, 0.05f, 0.22f}, {note * 2, 0.08f, 0.1f}}, 1, 0.002f), at);
    at += every;
  }
  return wave;
}

Wave Switch(Dice&) { return Bars({659, 880}, 0.06f); }

// "Ka-ching": the drawer, then the bell.
Wave Till(Dice& dice) {
  Wave wave = Air(dice, 0.05f, 750, 1, Points{{0, 0}, {0.002f, 1}, {0.05f, 0}});
  Mix(wave, Strike({{310, 0.05f, 0.8f}, {690, 0.03f, 0.5f}}));
  Mix(wave, Air(dice, 0.06f, 1100, 1.2f, Points{{0, 0}, {0.002f, 0.7f}, {0.06f, 0}}), 0.08f);
  Mix(wave, Strike({{1568, 0.55f, 0.7f}, {2093, 0.5f, 0.5f}, {3136, 0.22f, 0.14f}, {4300, 0.08f, 0.07f}}, 1, 0.002f),
      0.1f);
  return wave;
}

// A map is unfolded.
Wave Unfold(Dice& dice) {
  Wave wave = Grains(dice, 40, 0.22f, 800, 2600, 0.02f);
  Mix(wave, Bars({523, 784}, 0.09f), 0.12f, 0.5f);
  return wave;
}

// "Ta-da-da-daaa!": a present.
Wave Fanfare(Dice&) {
  Wave wave = Bars({523, 659, 784}, 0.085f);
  for (const float note : {784.0f, 1047.0f, 1319.0f}) Mix(wave, Bars({note, note}, 0.11f), 0.3f, 0.6f);
  Mix(wave, Strike({{2093, 0.5f, 0.5f}, {3136, 0.3f, 0.2f}}, 1, 0.002f), 0.41f, 0.5f);
  return wave;
}

// ---- Fire, water, wind and the rest --------------------------------------------------------------

// "Boomf", with pieces that come down.
Wave Explosion(Dice& dice) {
  Wave wave = Tone(0.7f, Points{{0, 150}, {0.08f, 72}, {0.7f, 38}},
                   Points{{0, 0}, {0.005f, 1.3f}, {0.2f, 0.7f}, {0.7f, 0}}, {0.4f, 0.2f});
  Mix(wave, Air(dice, 0.9f, Points{{0, 1500}, {0.15f, 480}, {0.9f, 160}}, 0.7f,
                Points{{0, 0}, {0.004f, 1.6f}, {0.25f, 0.7f}, {0.9f, 0}}));
  Mix(wave, Grains(dice, 22, 0.7f, 400, 1500, 0.03f), 0.2f, 0.5f);
  return wave;
}

Wave Drops(Dice& dice, int count, float seconds, float gain) {  // each a small rising note
  Wave wave = Silence(seconds);
  for (int i = 0; i < count; ++i) {
    const float pitch = dice.Range(380, 1300), length = dice.Range(0.02f, 0.06f), loud = gain * dice.Range(0.2f, 1);
    Mix(wave, Tone(length, Points{{0, pitch}, {length, pitch * 1.5f}}, Points{{0, 0}, {0.003f, loud}, {length, 0}}),
        seconds * dice.Value());
  }
  return wave;
}

Wave Splash(Dice& dice) {
  Wave wave = Air(dice, 0.6f, Points{{0, 500}, {0.1f, 1500}, {0.6f, 700}}, 0.8f,
                  Points{{0, 0}, {0.015f, 1}, {0.15f, 0.6f}, {0.6f, 0}});
  Mix(wave, Tone(0.18f, Points{{0, 240}, {0.18f, 90}}, Points{{0, 0}, {0.005f, 0.9f}, {0.18f, 0}}));
  Mix(wave, Drops(dice, 26, 0.6f, 0.35f), 0.12f);
  return wave;
}

Wave Shatter(Dice& dice) {  // glass, from some way off
  Wave wave = Air(dice, 0.08f, 1700, 0.8f, Points{{0, 0}, {0.001f, 1}, {0.08f, 0}});
  for (int i = 0; i < 30; ++i)
    Mix(wave, Strike({{dice.Range(1300, 3600), dice.Range(0.03f, 0.13f), dice.Range(0.08f, 0.4f)}}),
        0.5f * std::pow(dice.Value(), 2.0f));
  return wave;
}

Wave Zap(Dice& dice) {  // a buzz that stumbles
  Wave wave = Silence(0.5f);
  double phase = 0;
  float jump = 1, gate = 1;
  Filter filter;
  for (std::size_t i = 0; i < wave.size(); ++i) {
    const float time = static_cast<float>(i) / Rate;
    if (i % 900 == 0) jump = dice.Range(0.8f, 1.35f), gate = dice.Range(0.35f, 1);
    phase += 2 * Pi * 118 * jump / Rate;
    filter.Run(static_cast<float>(std::tanh(4 * std::sin(phase)) + 0.5 * std::tanh(3 * std::sin(7.03 * phase))) +
                   0.3f * dice.Noise(),
               1900, 0.8f);
    wave[i] = filter.low * gate * std::min(time / 0.004f, 1.0f) * (1 - time / 0.5f);
  }
  return wave;
}

Wave Ignite(Dice& dice) {  // "fwoomp"
  Wave wave = Air(dice, 0.5f, Points{{0, 240}, {0.12f, 720}, {0.5f, 280}}, 0.8f,
                  Points{{0, 0}, {0.09f, 1}, {0.2f, 0.5f}, {0.5f, 0}});
  Mix(wave, Tone(0.3f, Points{{0, 70}, {0.1f, 130}, {0.3f, 80}}, Points{{0, 0}, {0.08f, 0.6f}, {0.3f, 0}}));
  return wave;
}

void Crackle(Wave& wave, Dice& dice, int count, float lowest, float highest, float gain) {
  constexpr float length = 0.012f;  // s
  const float last = static_cast<float>(wave.size()) / Rate - length;
  for (int i = 0; i < count; ++i)
    Mix(wave,
        Air(dice, length, dice.Range(lowest, highest), 1.5f,
            Points{{0, 0}, {0.001f, gain * dice.Range(0.15f, 1)}, {length, 0}}),
        dice.Range(0, last));
}

Wave Fire(Dice& dice) {
  Wave wave = Air(dice, 2.4f, 330, 0.7f, 0.5f);
  Crackle(wave, dice, 60, 700, 2600, 1.4f);
  return Looped(wave, 0.3f);
}

Wave Fuse(Dice& dice) {
  Wave wave = Air(dice, 1.3f, 1900, 1, 0.4f);
  Crackle(wave, dice, 90, 1200, 2900, 1);
  return Looped(wave, 0.2f);
}

Wave Jet(Dice& dice) {  // water under pressure
  Wave wave = Air(dice, 1.8f, 1100, 0.7f, 0.7f);
  Mix(wave, Drops(dice, 90, 1.7f, 0.28f));
  return Looped(wave, 0.3f);
}

Wave Storm(Dice& dice) {  // goes up and down twice
  Wave wave =
      Air(dice, 3.4f, Points{{0, 420}, {0.75f, 760}, {1.5f, 420}, {2.25f, 820}, {3, 420}, {3.4f, 600}}, 3.5f, 1);
  Mix(wave, Air(dice, 3.4f, 240, 0.8f, 0.4f));
  return Looped(wave, 0.4f);
}

Wave Gust(Dice& dice) {  // whirls up and is past
  Wave wave = Air(dice, 0.8f, Points{{0, 260}, {0.3f, 1300}, {0.8f, 380}}, 1.6f,
                  Points{{0, 0}, {0.25f, 1}, {0.4f, 0.7f}, {0.8f, 0}});
  Mix(wave, Air(dice, 0.7f, Points{{0, 700}, {0.3f, 1750}, {0.7f, 820}}, 9, Points{{0, 0}, {0.28f, 1.6f}, {0.7f, 0}}),
      0.04f);
  return wave;
}

Wave Magnet(Dice& dice) {  // a hum that swells until metal meets metal
  Wave wave =
      Tone(0.34f, Points{{0, 88}, {0.34f, 176}}, Points{{0, 0}, {0.3f, 0.7f}, {0.34f, 0}}, {0.6f, 0.45f, 0.3f, 0.2f});
  for (const float at : {0.3f, 0.37f})
    Mix(wave,
        Strike({{512, 0.3f, 0.8f}, {1236, 0.2f, 0.6f}, {2115, 0.12f, 0.35f}, {3340, 0.05f, 0.2f}},
               dice.Range(0.9f, 1.1f)),
        at, at < 0.35f ? 1 : 0.45f);
  return wave;
}

Wave Freeze(Dice& dice) {  // crystals grow
  Wave wave = Grains(dice, 30, 0.3f, 1200, 2900, 0.012f);
  float note = 1046;
  for (int i = 0; i < 7; ++i, note *= 1.122f)
    Mix(wave, Strike({{note, 0.22f, 0.5f}, {note * 2.76f, 0.07f, 0.1f}}, 1, 0.002f), 0.045f * static_cast<float>(i));
  return wave;
}

Wave Encase(Dice& dice) {  // ice shoots up, cracks, and rings when it stands
  Wave wave = Grains(dice, 46, 0.2f, 1800, 4200, 0.008f);
  for (const float at : {0.0f, 0.06f, 0.11f, 0.15f})
    Mix(wave, Strike({{dice.Range(1500, 2100), 0.012f, 1}, {dice.Range(3100, 4300), 0.008f, 0.7f}}, 1), at, 0.5f);
  Mix(wave, Strike({{196, 0.07f, 0.9f}, {1568, 0.5f, 0.4f}, {2637, 0.38f, 0.25f}, {4186, 0.2f, 0.12f}}, 1), 0.2f, 1.1f);
  return wave;
}

Wave Creak(Dice& dice) {  // wood that gives way: small knocks, ever faster
  Wave wave;
  float at = 0, gap = 0.05f;
  while (at < 0.65f) {
    Mix(wave, Strike({{260 + 260 * at, 0.02f, 1}, {690 + 500 * at, 0.014f, 0.5f}}, dice.Range(0.95f, 1.05f)), at,
        dice.Range(0.5f, 1));
    at += gap *= dice.Range(0.84f, 1.0f);
    gap = std::max(gap, 0.009f);
  }
  return wave;
}

Wave Crash(Dice& dice) {  // boards and boxes, one after the other
  Wave wave = Thud(dice);
  for (int i = 0; i < 12; ++i)
    Mix(wave, Strike({{330, 0.05f, 0.8f}, {770, 0.03f, 0.5f}, {1450, 0.015f, 0.2f}}, dice.Range(0.6f, 1.5f)),
        0.6f * std::pow(dice.Value(), 1.5f), dice.Range(0.3f, 1));
  return wave;
}

Wave Piano(Dice& dice) {  // falls on its face: all keys at once, and a few more
  Wave wave = Crash(dice);
  for (int i = 0; i < 16; ++i) {
    const float note = 82.4f * std::exp2(static_cast<float>(std::floor(dice.Range(0, 36))) / 12);
    Mix(wave,
        Strike({{note, 0.7f, 1}, {note * 2.003f, 0.45f, 0.5f}, {note * 3.01f, 0.25f, 0.3f}, {note * 4.03f, 0.1f, 0.2f}},
               1, 0.003f),
        i < 10 ? dice.Range(0, 0.03f) : dice.Range(0.1f, 0.7f), dice.Range(0.5f, 1));
  }
  return wave;
}

// A pot that tips over, a gnome that loses its footing: hollow, and it rocks once more.
Wave Clay(Dice& dice) {
  const float pitch = dice.Range(0.9f, 1.15f);
  const auto knock = [&](float higher) {
    Wave wave =
        Strike({{410, 0.05f, 1}, {1090, 0.045f, 0.55f}, {1730, 0.03f, 0.3f}, {2640, 0.015f, 0.12f}}, pitch * higher);
    Mix(wave, Air(dice, 0.02f, 900, 1, Points{{0, 0}, {0.001f, 0.6f}, {0.02f, 0}}));
    return wave;
  };
  Wave wave = knock(1);
  Mix(wave, knock(1.12f), dice.Range(0.08f, 0.12f), 0.35f);
  return wave;
}

// Chairs, crates and barrels.
Wave Wood(Dice& dice) {
  Wave wave = Strike({{210, 0.06f, 1}, {530, 0.035f, 0.6f}, {1010, 0.02f, 0.3f}}, dice.Range(0.85f, 1.2f));
  Mix(wave, Air(dice, 0.04f, Points{{0, 700}, {0.04f, 350}}, 1, Points{{0, 0}, {0.001f, 0.8f}, {0.04f, 0}}));
  Mix(wave, Strike({{330, 0.04f, 1}, {770, 0.02f, 0.5f}}, dice.Range(0.9f, 1.3f)), dice.Range(0.06f, 0.1f), 0.4f);
  return wave;
}

Wave Punch(Dice& dice) {  // a glove
  Wave wave = Air(dice, 0.07f, Points{{0, 1100}, {0.07f, 420}}, 0.9f, Points{{0, 0}, {0.002f, 1.3f}, {0.07f, 0}});
  Mix(wave, Tone(0.12f, Points{{0, 230}, {0.12f, 80}}, Points{{0, 0}, {0.003f, 1}, {0.12f, 0}}, {0.3f}));
  return wave;
}

Wave Burst(Dice& dice) {  // a beach ball: the bang, and its skin that flutters while the last air leaves
  Wave wave = Silence(0.42f);
  Mix(wave,
      Air(dice, 0.07f, Points{{0, 1900}, {0.07f, 500}}, 0.6f, Points{{0, 0}, {0.001f, 2}, {0.02f, 0.7f}, {0.07f, 0}}));
  Mix(wave, Tone(0.12f, Points{{0, 210}, {0.12f, 90}}, Points{{0, 0}, {0.002f, 1}, {0.12f, 0}}));
  for (int i = 0; i < 9; ++i) {
    const float loud = 0.5f * (1 - static_cast<float>(i) / 9);
    Mix(wave, Air(dice, 0.03f, 620 - 30 * static_cast<float>(i), 2, Points{{0, 0}, {0.006f, loud}, {0.03f, 0}}),
        0.07f + 0.034f * static_cast<float>(i));
  }
  return wave;
}
// A flock that takes off.
Wave Motor(Dice& dice) {  // of a vacuum cleaner, small and busy
  Wave wave = Tone(1.4f, 176, 0.5f, {0.5f, 0.35f, 0.2f, 0.12f});
  Mix(wave, Air(dice, 1.4f, 1150, 1.1f, 0.55f));
  return Looped(wave, 0.2f);
}

Wave Engine(Dice& dice) {            // a small one: putt, putt
  constexpr float beat = 1 / 15.0f;  // s
  Wave wave = Silence(1.2f);
  for (int i = 0; i < 18; ++i) {
    const float loud = i % 3 == 0 ? 1 : 0.8f;
    Mix(wave, Tone(0.06f, Points{{0, 150}, {0.06f, 74}}, Points{{0, 0}, {0.004f, loud}, {0.06f, 0}}, {0.5f, 0.3f}),
        beat * static_cast<float>(i));
    Mix(wave, Air(dice, 0.05f, 640, 0.9f, Points{{0, 0}, {0.004f, 0.6f * loud}, {0.05f, 0}}),
        beat * static_cast<float>(i));
  }
  return Looped(wave, 0.2f);
}

Wave Horn(Dice&) {  // twice, the second time in earnest
  Wave wave = Silence(0.75f);
  for (const auto& [begin, seconds] : Points{{0, 0.14f}, {0.22f, 0.5f}})
    for (const float pitch : {415.0f, 523.0f})
      Mix(wave,
          Tone(seconds, pitch, Points{{0, 0}, {0.012f, 1}, {seconds - 0.03f, 0.9f}, {seconds, 0}},
               {0.8f, 0.6f, 0.35f, 0.2f}),
          begin);
  return wave;
}

Wave Slurp(Dice& dice) {  // something goes up a pipe, and drops into the bag
  Wave wave = Air(dice, 0.3f, Points{{0, 420}, {0.3f, 2300}}, 3, Points{{0, 0}, {0.2f, 1}, {0.3f, 0}});
  Mix(wave, Tone(0.28f, Points{{0, 190}, {0.28f, 760}}, Points{{0, 0}, {0.2f, 0.5f}, {0.28f, 0}}, {0.4f, 0.2f}));
  Mix(wave, Strike({{210, 0.07f, 1}, {430, 0.04f, 0.5f}}, dice.Range(0.9f, 1.1f), 0.003f), 0.3f);
  return wave;
}

Wave Wings(Dice& dice) {
  Wave wave;
  for (int bird = 0; bird < 5; ++bird) {
    const float beat = dice.Range(0.075f, 0.1f), pitch = dice.Range(420, 800), begin = dice.Range(0, 0.12f);
    for (int i = 0; i < 10; ++i) {
      const float loud = dice.Range(0.6f, 1) * (1 - 0.09f * static_cast<float>(i));
      Mix(wave, Air(dice, 0.06f, pitch, 1.2f, Points{{0, 0}, {0.015f, loud}, {0.06f, 0}}),
          begin + beat * static_cast<float>(i));
    }
  }
  return wave;
}

}  // namespace

std::vector<Thing> Things() {
  struct Recipe {
    const char* name;
    std::uint32_t seed;  // never changes, or the file sounds different when it is written anew
    Wave (*make)(Dice&);
    float loudness;  // dB
    int takes = 1;
    bool loops = false;
  };
  constexpr bool Loops = true;
  static constexpr Recipe recipes[] = {
      {"Bola/Spin", 1, Spin, -26},
      {"Bola/Wrap", 2, Wrap, -22},
      {"Bola/Bounce", 3, Bounce, -21},
      {"Body/Thud", 4, Thud, -19, 3},
      {"Body/Punch", 5, Punch, -20, 2},
      {"Body/Pop", 6, Pop, -23, 3},
      {"Steps/Grass", 7, Grass, -27, 8},
      {"Steps/Tile", 8, Tile, -26, 8},
      {"Steps/Asphalt", 9, Asphalt, -26, 8},
      {"Menu/Click", 10, Click, -27},
      {"Menu/Switch", 11, Switch, -24},
      {"Menu/Open", 12, Unfold, -23},
      {"Menu/Till", 13, Till, -22},
      {"Props/Explosion", 14, Explosion, -16},
      {"Props/Crash", 15, Crash, -18},
      {"Props/Piano", 16, Piano, -18},
      {"Props/Shatter", 16, Shatter, -21},
      {"Props/Creak", 17, Creak, -23},
      {"Props/Fuse", 19, Fuse, -29, 1, Loops},
      {"Elements/Zap", 20, Zap, -22},
      {"Elements/Ignite", 21, Ignite, -21},
      {"Elements/Fire", 22, Fire, -27, 1, Loops},
      {"Elements/Freeze", 23, Freeze, -22},
      {"Elements/Encase", 24, Encase, -20},
      {"Elements/Splash", 24, Splash, -20, 2},
      {"Elements/Jet", 25, Jet, -26, 1, Loops},
      {"Elements/Storm", 26, Storm, -24, 1, Loops},
      {"Bola/Slow", 27, Slow, -27},
      {"Elements/Gust", 28, Gust, -21},
      {"Elements/Magnet", 29, Magnet, -21},
      {"Props/Clay", 30, Clay, -22, 3},
      {"Props/Wood", 31, Wood, -22, 3},
      {"Props/Burst", 33, Burst, -20},
      {"Menu/Fanfare", 35, Fanfare, -21},
      {"Props/Wings", 35, Wings, -23, 2},
      {"Props/Motor", 36, Motor, -30, 1, Loops},
      {"Props/Slurp", 37, Slurp, -22, 2},
      {"Props/Engine", 38, Engine, -28, 1, Loops},
      {"Props/Horn", 40, Horn, -22},
      {"Elements/GroundFire", 40, Fire, -15, 1, Loops},  // played at a third of it, under birds and voices
  };
  std::vector<Thing> things;
  for (const Recipe& recipe : recipes) {
    Dice dice(recipe.seed);
    for (int take = 1; take <= recipe.takes; ++take)
      things.push_back({recipe.name + (recipe.takes > 1 ? std::to_string(take) : ""), recipe.make(dice),
                        recipe.loudness, recipe.loops});
  }
  return things;
}

}  // namespace Sounds
