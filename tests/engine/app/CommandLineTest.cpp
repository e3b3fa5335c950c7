// What a person writes after the program's name, and in a script of touches.
#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/app/CommandLine.h"
#include "engine/app/TouchScript.h"
#include "engine/core/World.h"
#include "engine/picture/Graphics.h"

namespace Engine {
namespace {

// Returns the message of the error thrown while the words are read, or empty text when they are
// accepted. The options are new on each call, so one case cannot colour the next. Only
// std::runtime_error is caught; another kind of exception would end the test.
std::string Problem(const std::vector<std::string>& words) {
  AppOptions options;
  try {
    ReadCommandLine(words, options.CommandLine());
  } catch (const std::runtime_error& problem) {
    return problem.what();
  }
  return {};
}

TEST(CommandLineTest, OptionsAreUnderstood) {
  AppOptions options;
  ReadCommandLine({"--offscreen",
                   "--size",
                   "540x960",
                   "--seconds",
                   "2.5",
                   "--picture",
                   "0.5:a.png",
                   "--picture",
                   "1:b:c.png",
                   "--seed",
                   "18446744073709551615",
                   "--script",
                   "touches.txt",
                   "--record",
                   "heard.wav",
                   "--data",
                   "saved",
                   "--log",
                   "run.log",
                   "--notch",
                   "90,40"},
                  options.CommandLine());
  EXPECT_TRUE(options.offscreen);
  EXPECT_EQ(options.width, 540);
  EXPECT_EQ(options.height, 960);
  EXPECT_EQ(options.seconds, 2.5f);
  EXPECT_EQ(options.notchTop, 90);
  EXPECT_EQ(options.notchBottom, 40);
  // The largest number that 64 unsigned bits hold. It would not survive a detour through a signed
  // integer or a floating-point number.
  EXPECT_EQ(options.seed, 18446744073709551615ull);
  ASSERT_EQ(options.pictures.size(), 2u);
  EXPECT_EQ(options.pictures[1].time, 1);
  // Only the first colon parts the time from the file, so "1:b:c.png" is 1 and "b:c.png".
  EXPECT_EQ(options.pictures[1].file, "b:c.png");
  EXPECT_EQ(options.script + options.sound + options.data + options.log, "touches.txtheard.wavsavedrun.log");
}

TEST(CommandLineTest, WhatIsWrongIsNamed) {
  // Each message need only contain the fragment beside its words. In "540x960x2" the first x ends
  // the width, so what is quoted as wrong is "960x2".
  const struct {
    std::vector<std::string> words;
    const char* named;
  } cases[] = {{{"--offscren"}, "--offscren"},
               {{"level.json"}, "level.json"},
               {{"--offscreen", "--size"}, "--size needs WxH"},
               {{"--data", ""}, "--data needs DIR"},
               {{"--size", "540"}, "--size"},
               {{"--size", "0x960"}, "--size"},
               {{"--size", "540x960x2"}, "'960x2'"},
               {{"--seconds", "-1"}, "'-1'"},
               {{"--seconds", "2s"}, "'2s'"},
               {{"--seconds", "nan"}, "'nan'"},
               {{"--seed", "-1"}, "'-1'"},
               {{"--picture", "a.png"}, "TIME:FILE.png"},
               {{"--picture", "1:"}, "'1:'"}};
  for (const auto& [words, named] : cases)
    EXPECT_NE(Problem(words).find(named), std::string::npos) << named << " in: " << Problem(words);
}

TEST(TouchScriptTest, TouchesComeAtTheirTimesAsSharesOfTheScreen) {
  World::Reset();
  // Shares are multiplied by this size: 0.5 of 200 and 0.25 of 400 both give 100.
  Graphics::SetScreenSize(200, 400);
  TouchScript script("# a stroke\n\n0.5 press 0.5 0.25  # the middle\n0.6 drag 1 0\n0.6 release 1 1\n");
  // Feed takes the time since the start, not a step. At 0.49 the press of 0.5 is not yet due. The
  // frame after each Feed lets Input take in what was fed.
  script.Feed(0.49);
  World::Frame(0.01f);
  EXPECT_FALSE(Input::IsPointerDown());
  script.Feed(0.5);
  World::Frame(0.01f);
  EXPECT_TRUE(Input::IsPointerDown());
  EXPECT_EQ(Input::PointerPosition(), Vec2(100, 100));
  // One late call catches up on both lines of 0.6, in their written order, so the pointer ends
  // where the release puts it.
  script.Feed(7);
  World::Frame(0.01f);
  EXPECT_FALSE(Input::IsPointerDown());
  EXPECT_EQ(Input::PointerPosition(), Vec2(200, 400));
  World::Reset();
}

TEST(TouchScriptTest, WrongLinesAreNamed) {
  // The line under test is the third, after a good one and a blank one, so blank lines must be
  // counted too. The last case is well formed but goes back in time, from 0.5 to 0.1.
  for (const char* line : {"1 press 0.5", "1 tap 0.5 0.5", "x press 0.5 0.5", "1 press 0.5 0.5 0.5", "1 press 0.5 -1",
                           "0.1 press 0.5 0.5"})
    try {
      // The text is read in the constructor, so reaching the next statement means that a wrong
      // line was accepted.
      TouchScript script(std::string("0.5 press 0 0\n\n") + line);
      ADD_FAILURE() << line;
    } catch (const std::runtime_error& problem) {
      EXPECT_TRUE(std::string_view(problem.what()).starts_with("line 3: ")) << problem.what();
    }
}

}  // namespace
}  // namespace Engine
