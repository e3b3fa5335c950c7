/*
 * Renders named cries, laughs, animal calls and a cheering crowd from scripts, each a list of
 * moments with a time, a mouth, a pitch and a strength of voice. Some scripts are written out in
 * tables, others are built sound by sound from rolls of the dice, and Say turns each into a wave
 * for a Speaker. All functions that return a list seed their own Dice, while Cheer goes on with
 * the caller's. Takes draw from one Dice in turn, so adding or moving one changes the rolls of
 * those after it. Scripts start at 0 s, run forward and have no voice at either end.
 */
#include "Voices.h"

namespace Sounds {

namespace {
// Semitones; a scream lies well above what somebody speaks in.
using Script = std::vector<Moment>;

// A row gives seconds, mouth, semitones and strength of voice; where the fifth value is left out,
// Moment's default holds. Rows close together make a leap: in Scream2 the pitch goes from 12 to 19
// between 0.2 and 0.22 s. Two rows without voice make a pause, as in OhNo2 from 0.13 to 0.21 s.
const std::vector<std::pair<const char*, Script>> Lines{
    // "Waaah!", up, held and down again
    {"Scream1",
     {{0, W, 5, 0},
      {0.03f, W, 6, 0.6f},
      {0.12f, A, 16, 1},
      {0.3f, A, 18, 1},
      {0.55f, A, 17, 0.9f},
      {0.78f, Ae, 10, 0.5f},
      {0.88f, Uh, 4, 0}}},
    // "Ya-ha-haaa!", over the break of the voice
    {"Scream2",
     {{0, Y, 9, 0},
      {0.04f, Y, 10, 0.6f},
      {0.1f, A, 13, 1},
      {0.2f, A, 12, 0.9f},
      {0.22f, A, 19, 0.7f, 0.2f},
      {0.32f, A, 20, 1},
      {0.34f, A, 14, 0.7f, 0.2f},
      {0.5f, A, 15, 1},
      {0.72f, A, 9, 0.5f},
      {0.82f, A, 5, 0}}},
    // "Uwaaaooo", as somebody who falls down a well
    {"Scream3",
     {{0, U, 12, 0},
      {0.04f, U, 13, 0.7f},
      {0.14f, A, 19, 1},
      {0.35f, A, 17, 1},
      {0.65f, O, 9, 0.8f},
      {1.0f, U, 0, 0.4f},
      {1.15f, U, -3, 0}}},
    // "Oof!"
    {"Grunt1",
     {{0, U, 3, 0},
      {0.02f, O, 5, 1},
      {0.09f, U, 1, 0.9f},
      {0.14f, U, -3, 0.3f, 0.5f},
      {0.2f, W, -5, 0, 0.35f},
      {0.3f, W, -5, 0, 0}}},
    // "Hngh!", with all its might
    {"Grunt2",
     {{0, Uh, 0, 0, 0.1f},
      {0.05f, Uh, 2, 0.2f, 0.5f},
      {0.1f, N, 4, 0.9f, 0.1f},
      {0.26f, N, 5, 1},
      {0.33f, Uh, 2, 0.8f, 0.2f},
      {0.42f, Uh, -4, 0}}},
    // "Ow-ow!"
    {"Grunt3",
     {{0, A, 7, 0},
      {0.02f, A, 9, 1},
      {0.1f, O, 8, 0.9f},
      {0.16f, U, 4, 0.2f},
      {0.2f, A, 6, 0.3f},
      {0.23f, A, 8, 1},
      {0.34f, O, 4, 0.8f},
      {0.44f, U, -2, 0}}},
    // "Oh no!"
    {"OhNo1",
     {{0, O, 7, 0},
      {0.03f, O, 8, 1},
      {0.17f, U, 7, 0.9f},
      {0.21f, N, 6, 0.4f},
      {0.27f, N, 6, 0.45f},
      {0.31f, O, 9, 1},
      {0.5f, O, 5, 0.95f},
      {0.7f, U, -1, 0.5f},
      {0.82f, U, -4, 0}}},
    // "Uh-oh!"
    {"OhNo2",
     {{0, Uh, 6, 0},
      {0.02f, Uh, 7, 1},
      {0.11f, Uh, 6, 0.9f},
      {0.13f, Uh, 5, 0},
      {0.21f, O, 1, 0},
      {0.23f, O, 2, 1},
      {0.4f, O, 1, 0.9f},
      {0.52f, U, 3, 0.4f},
      {0.6f, U, 3, 0}}},
};

// "Hehehehe", each a little lower.
Script Giggle(Dice& dice, const Mouth& mouth, int count, float high, float fall) {
  Script script{{0, mouth, high, 0, 0.1f}};
  float time = 0;
  for (int i = 0; i < count; ++i) {
    // For a count of 5, a high of 10 and a fall of 1.3 the pitches are 10, 8.7, 7.4, 6.1 and 4.8,
    // each give or take 0.6, and loud goes from 1 down to 0.64. A 13th pulse would make loud
    // negative.
    const float pitch = high - fall * static_cast<float>(i) + dice.Range(-0.6f, 0.6f),
                loud = 1 - 0.09f * static_cast<float>(i);
    // At least 0.107 s for the first pulse and more for later ones, so the row at 0.09 s stays
    // ahead of the one that closes the pulse.
    const float length = 0.115f + 0.008f * static_cast<float>(i) + dice.Range(-0.008f, 0.008f);
    // Here the voice is almost gone and the last value high, and in the next row it is the other
    // way round: the "h" and then the vowel.
    script.push_back({time + 0.035f, mouth, pitch + 1, 0.05f, 0.4f * loud});
    script.push_back({time + 0.055f, mouth, pitch + 2, loud, 0.1f});
    script.push_back({time + 0.09f, mouth, pitch, 0.7f * loud, 0.1f});
    time += length;
    script.push_back({time, mouth, pitch - 1, 0.05f, 0.25f * loud});
  }
  // One step below the last pulse and without a roll: 3.5 in the example of 5 pulses.
  script.push_back({time + 0.06f, mouth, high - fall * static_cast<float>(count), 0, 0});
  return script;
}

// "Mmmf! Mm-mmh!": the rope lies over the mouth.
Script Muffled(Dice& dice, int count, float high) {
  Script script{{0, M, high, 0}};
  float time = 0;
  for (int i = 0; i < count; ++i) {
    // With 0.12 s as the shortest, the peak at 0.6 of the length comes no earlier than 0.072 s,
    // safely after the rise at 0.03 s.
    const float pitch = high + dice.Range(-2, 3), length = dice.Range(0.12f, 0.24f);
    script.push_back({time + 0.03f, M, pitch, 0.9f});
    script.push_back({time + length * 0.6f, M, pitch + dice.Range(1, 4), 1});
    script.push_back({time + length, M, pitch - 2, 0.08f, 0.05f});
    // Together with the 0.03 s before the next rise this leaves 0.05 s at low voice, which keeps
    // the sounds apart.
    time += length + 0.02f;
  }
  script.push_back({time + 0.05f, M, high - 3, 0});
  return script;
}

// "Ayayayayaya!": the voice is shaken as hard as the rest of the body.
Script Shocked(Dice& dice, const Mouth& open, const Mouth& narrow, float seconds, float high) {
  Script script{{0, narrow, high - 4, 0}};
  // Rolled once for the whole cry, so that it shakes evenly: two beats take 0.1 to 0.12 s, some
  // eight to ten shakes a second.
  const float beat = dice.Range(0.05f, 0.06f);
  for (float time = 0.03f; time < seconds; time += 2 * beat) {
    // The voice sinks by up to 3 semitones: halfway through it is 1.5 lower.
    const float tired = 3 * time / seconds;
    script.push_back({time, open, high + dice.Range(0, 2) - tired, 1});
    script.push_back({time + beat, narrow, high - 5 + dice.Range(-1, 1) - tired, 0.45f});
  }
  // The last narrow row can come up to 0.06 s after the given seconds, so 0.08 s keeps this one at
  // the end.
  script.push_back({seconds + 0.08f, narrow, high - 9, 0});
  return script;
}

// "Ah! Ow! Ah! Aaah!", on hot coals, higher from yelp to yelp.
Script Scorched(Dice& dice, const Mouth& open, const Mouth& other, int count, float high) {
  Script script{{0, open, high - 3, 0, 0.1f}};
  float time = 0;
  // Runs once more than count, for the long cry of 0.5 s at the end. A count of 3 and a high of 13
  // give yelps near 13, 14.5 and 16 and a cry near 17.5.
  for (int i = 0; i <= count; ++i) {
    const float pitch = high + 1.5f * static_cast<float>(i) + dice.Range(-0.8f, 0.8f),
                length = i < count ? dice.Range(0.13f, 0.17f) : 0.5f;
    // The mouths take turns, so the long cry has the open one after an even count and the other
    // one after an odd count.
    const Mouth& mouth = i % 2 == 0 ? open : other;
    script.push_back({time + 0.025f, mouth, pitch, 1});
    script.push_back({time + length * 0.5f, mouth, pitch + 2, 0.95f});
    script.push_back({time + length, mouth, pitch - 5, 0.05f, 0.25f});
    time += length + 0.035f;
  }
  script.push_back({time + 0.05f, open, high - 6, 0, 0});
  return script;
}

// "Bla-bla-blo-bla, ble-bla-bla": a syllable every 0.2 s, as the mouths in Speech/Lines_Headmaster have it.
Script Lecture(Dice& dice, std::initializer_list<Mouth> vowels) {
  Script script{{0, M, 0, 0}};
  float time = 0, pitch = 5;
  for (const Mouth& vowel : vowels) {
    // The lips close before and after each vowel; without these rows the vowels would flow into
    // one another.
    script.push_back({time + 0.03f, M, pitch, 0.3f});
    script.push_back({time + 0.07f, vowel, pitch + 1, 1});
    script.push_back({time + 0.15f, vowel, pitch, 0.9f});
    time += 0.2f;
    script.push_back({time, M, pitch - 1, 0.25f});
    // Falls by 0.8 and rises again by up to 1.2, so 5 is followed by 4.2 to 5.4. The floor of 0
    // keeps a long speech from sinking ever deeper.
    pitch = std::max(pitch - 0.8f, 0.0f) + dice.Range(0, 1.2f);
  }
  script.push_back({time + 0.1f, M, -3, 0});
  return script;
}

// Nobody says it in quite the same way.
Script Vary(Script script, Dice& dice) {
  // One pace and one shift for all rows keep the rhythm and the intervals: at a pace of 1.1 a row
  // at 0.3 s moves to 0.33 s. The script is a copy, so Lines stay as they are for the next
  // speaker.
  const float pace = dice.Range(0.92f, 1.1f), pitch = dice.Range(-1.2f, 1.2f);
  for (Moment& moment : script) {
    moment.at *= pace;
    moment.pitch += pitch;
  }
  return script;
}
}  // namespace

// The order matters: Cheer picks the first three by index, which leaves the Giant out. The name
// becomes a folder of the written sounds.
const std::vector<Speaker> Speakers{
    {.name = "Man", .pitch = 135, .mouthSize = 1.05f},
    {.name = "Woman", .pitch = 225, .mouthSize = 1.2f, .breath = 0.08f},
    {.name = "Child", .pitch = 300, .mouthSize = 1.38f, .breath = 0.07f, .wobble = 0.25f},
    {.name = "Giant", .pitch = 88, .mouthSize = 0.88f, .wobble = 0.2f, .growl = 0.25f},
};

std::vector<std::pair<std::string, Wave>> Voices(const Speaker& speaker) {
  // The pitch without its fraction is the seed, so a new pitch also changes how the lines vary,
  // and two speakers of equal pitch would share their rolls.
  Dice dice(static_cast<std::uint32_t>(speaker.pitch));
  std::vector<std::pair<std::string, Wave>> takes;
  const auto add = [&](const char* name, const Script& script) {
    takes.emplace_back(name, Say(speaker, dice, Vary(script, dice)));
  };
  for (const auto& [name, script] : Lines) add(name, script);
  // These vary twice: pulse by pulse while they are built, then as a whole in Vary.
  add("Giggle1", Giggle(dice, E, 5, 10, 1.3f));
  add("Giggle2", Giggle(dice, I, 7, 13, 0.5f));
  add("Muffled1", Muffled(dice, 2, 5));
  add("Muffled2", Muffled(dice, 3, 7));
  return takes;
}

std::vector<std::pair<std::string, Wave>> UnderShock() {
  Dice dice(17);
  const Speaker high{.name = "High", .pitch = 215, .mouthSize = 1.15f, .growl = 0.15f},
      low{.name = "Low", .pitch = 160, .mouthSize = 1.08f, .growl = 0.25f};
  // Braced lists are evaluated from left to right, so the takes use the dice in a fixed order.
  return {{"Shocked1", Say(low, dice, Shocked(dice, A, I, 0.85f, 14))},
          {"Shocked2", Say(high, dice, Shocked(dice, Ae, Uh, 0.7f, 12))},
          {"Shocked3", Say(low, dice, Shocked(dice, O, A, 1.0f, 17))}};
}

std::vector<std::pair<std::string, Wave>> OnFire() {
  Dice dice(23);
  const Speaker high{.name = "High", .pitch = 230, .mouthSize = 1.15f, .breath = 0.1f},
      low{.name = "Low", .pitch = 165, .mouthSize = 1.05f, .growl = 0.15f};
  // The counts leave out the long last cry, so 4, 5 and 3 cries are scripted.
  return {{"Scorched1", Say(low, dice, Scorched(dice, A, O, 3, 13))},
          {"Scorched2", Say(high, dice, Scorched(dice, Ae, A, 4, 10))},
          {"Scorched3", Say(low, dice, Scorched(dice, U, A, 2, 15))}};
}

std::vector<std::pair<std::string, Wave>> Lectures() {
  Dice dice(11);
  const Speaker headmaster{.name = "Headmaster", .pitch = 125, .mouthSize = 1.02f, .wobble = 0.3f};
  // Vary is left out here, for its change of pace would pull the syllables off their 0.2 s.
  return {{"Headmaster/Words1", Say(headmaster, dice, Lecture(dice, {A, A, O, A, E, A, A, O}))},
          {"Headmaster/Words2", Say(headmaster, dice, Lecture(dice, {O, E, A, A, A, O, E, A, A, A}))}};
}

std::vector<std::pair<std::string, Wave>> Animals() {
  const Speaker dog{.name = "Dog", .pitch = 210, .mouthSize = 1.1f, .breath = 0.15f, .growl = 0.35f};
  const Speaker horse{.name = "Horse", .pitch = 300, .mouthSize = 0.8f, .breath = 0.15f, .wobble = 2.4f};
  Dice dice(5);
  std::vector<std::pair<std::string, Wave>> sounds;
  for (const char* name : {"Dog/Bark1", "Dog/Bark2"}) {  // "Wuff!"
    // Both barks share these rows and differ by what Vary rolls for each.
    const Script bark{
        {0, U, 0, 0},    {0.02f, Uh, 5, 0.8f}, {0.05f, A, 12, 1}, {0.1f, O, 5, 0.8f, 0.1f}, {0.14f, U, -3, 0.1f, 0.2f},
        {0.2f, U, -5, 0}};
    sounds.emplace_back(name, Say(dog, dice, Vary(bark, dice)));
  }
  sounds.emplace_back("Horse/Whinny", Say(horse, dice,
                                          {{0, I, 10, 0},
                                           {0.08f, E, 18, 0.8f},
                                           {0.3f, Ae, 20, 1},
                                           {0.8f, E, 13, 0.9f},
                                           {1.15f, Uh, 4, 0.5f, 0.2f},
                                           {1.35f, U, 0, 0}}));
  const Speaker gull{.name = "Gull", .pitch = 620, .mouthSize = 1.5f, .breath = 0.1f, .wobble = 0.2f, .growl = 0.4f};
  for (const int cries : {3, 2}) {  // "Kyaaa, kya, kya!"
    Script calls;
    for (int i = 0; i < cries; ++i) {
      // The first cry lasts 0.4 s; the short ones of 0.14 s start at 0.49 and 0.68 s, so none
      // overlaps the one before.
      const float at = i == 0 ? 0.0f : 0.3f + 0.19f * static_cast<float>(i), length = i == 0 ? 0.4f : 0.14f;
      // Times are shares of a cry here: 0.15 in the second cry becomes 0.49 + 0.15 * 0.14 = 0.511
      // s.
      for (const Moment moment : {Moment{0, I, 4, 0}, {0.15f, I, 9, 0.9f}, {0.4f, Ae, 12, 1}, {1, A, 3, 0}})
        calls.push_back({at + moment.at * length, moment.mouth, moment.pitch, moment.voice});
    }
    // Three cries give Cry1, two give Cry2.
    sounds.emplace_back("Gull/Cry" + std::to_string(4 - cries), Say(gull, dice, Vary(calls, dice)));
  }
  return sounds;
}

Wave Cheer(Dice& dice) {
  Wave crowd;
  for (int i = 0; i < 11; ++i) {
    // A copy, so the rolls below leave Speakers alone. Eleven turns give four men, four women and
    // three children.
    Speaker speaker = Speakers[static_cast<std::size_t>(i % 3)];
    speaker.pitch *= dice.Range(0.85f, 1.2f);
    speaker.mouthSize *= dice.Range(0.95f, 1.05f);
    const float high = dice.Range(8, 12), length = dice.Range(0.75f, 1.15f);
    const bool isYeah = dice.Value() < 0.6f;  // or "wooo"
    const Mouth first = isYeah ? Y : W, middle = isYeah ? Ae : U, last = isYeah ? A : U;
    // With a length of at least 0.75 s, the row at 0.6 of it comes at 0.45 s or later, after the
    // one at 0.18 s.
    const Wave voice = Say(speaker, dice,
                           {{0, first, high - 3, 0},
                            {0.05f, first, high - 2, 0.6f},
                            {0.18f, middle, high + 3, 1},
                            {length * 0.6f, last, high + 1, 1},
                            {length, last, high - 5, 0}});
    Mix(crowd, voice, dice.Range(0, 0.22f), dice.Range(0.5f, 1));
  }
  for (int i = 0; i < 34; ++i) {
    const float strength = dice.Range(0.6f, 1.6f);
    // Short bursts that peak after 0.002 s and are gone at 0.05 s, as sharp as a clap.
    Mix(crowd, Air(dice, 0.05f, dice.Range(900, 1500), 1.5f, {{0, 0}, {0.002f, strength}, {0.05f, 0}}),
        0.15f + dice.Range(0, 1.25f));
  }
  return crowd;
}

}  // namespace Sounds
