/*
 * Reads clips from JSON text and checks the keys, flags and tracks that come out, how a clip
 * changes a base, what is said about faulty text and how names of one side become those of the
 * other. The tests go through Read, apart from the one on names, which needs no clip. Clips made
 * here are not played; only their data is looked at.
 */
#include <stdexcept>

#include <gtest/gtest.h>

#include "engine/animation/Clip.h"

namespace Engine {
namespace {

// Lets the exception of a faulty text through, on which SaysWhatIsWrong relies.
std::shared_ptr<Clip> Read(std::string_view text) {
  auto clip = std::make_shared<Clip>();
  clip->Read(text);
  return clip;
}

TEST(Clip, ReadsKeysAndHeldValues) {
  // A bare triple is a value held throughout and becomes a single key. A scale may be one number
  // for all three axes: 1.5 is read as (1.5, 1.5, 1.5).
  const auto clip = Read(R"({
    "length": 2, "loop": false,  // once
    "bones": { "Arm": [[0, 10,20,30], [1.5, -5,0,0]], "Head": [1, 2, 3] },
    "positions": { "Arm": [0, 0.5, 0] },
    "scales": { "Head": [[0, 1], [1, 1.5]] },
    "signs": [[0.5, "Step"]]
  })");
  EXPECT_EQ(clip->length, 2);
  EXPECT_FALSE(clip->loop);
  // Rotations, positions and scales of one bone share a track, so five entries for Arm and Head
  // would still make two.
  ASSERT_EQ(clip->tracks.size(), 2u);
  ASSERT_EQ(clip->TrackOf("Arm")->rotations.size(), 2u);
  EXPECT_EQ(clip->TrackOf("Arm")->rotations[1].time, 1.5f);
  EXPECT_EQ(clip->TrackOf("Arm")->rotations[1].value, Vec3(-5, 0, 0));
  EXPECT_EQ(clip->TrackOf("Arm")->positions[0].value, Vec3(0, 0.5f, 0));
  EXPECT_EQ(clip->TrackOf("Head")->rotations[0].value, Vec3(1, 2, 3));
  EXPECT_EQ(clip->TrackOf("Head")->scales[1].value, Vec3(1.5f));
  EXPECT_EQ(clip->signs[0].name, "Step");
}

TEST(Clip, ChangesABase) {
  const auto base =
      Read(R"({ "length": 3, "bones": { "Arm": [[0, 1,0,0], [1, 2,0,0]], "Leg": [5,0,0], "Tail": [6,0,0] } })");
  // Put under its name first, because Read looks the base up while it reads.
  Assets::Put("Clips/Base", base);
  const auto clip = Read(
      R"({ "base": "Clips/Base", "length": 1.5, "mirrored": true, "bones": { "Leg": [7,0,0], "Tail": null }, "add": { "Arm": [0,0,9], "Head": [1,0,0] } })");
  EXPECT_EQ(clip->length, 1.5f);
  // The base's keys are squeezed into the new length: 1 s of 3 becomes 0.5 s of 1.5.
  EXPECT_EQ(clip->TrackOf("Arm")->rotations[1].time, 0.5f) << "plays twice as fast";
  EXPECT_TRUE(clip->mirrored);
  // What stands under add is summed with each key: (2, 0, 0) and (0, 0, 9). Head has no key in the
  // base, so its sum starts from nothing.
  EXPECT_EQ(clip->TrackOf("Arm")->rotations[1].value, Vec3(2, 0, 9));
  EXPECT_EQ(clip->TrackOf("Leg")->rotations[0].value, Vec3(7, 0, 0));
  // Null empties the rotations, but the track itself is still there to be asked.
  EXPECT_TRUE(clip->TrackOf("Tail")->rotations.empty());
  EXPECT_EQ(clip->TrackOf("Head")->rotations[0].value, Vec3(1, 0, 0));
  EXPECT_EQ(base->TrackOf("Leg")->rotations[0].value, Vec3(5, 0, 0)) << "the base stays as it was";
}

TEST(Clip, SaysWhatIsWrong) {
  struct Case {
    const char *text, *told;
  };
  // Each text has one fault, and told is a piece that the message must contain, so that whoever
  // wrote the clip can find the place.
  for (const Case& one : {Case{R"({ "bones": { "Arm": [[0, 1,2]] } })", "bones/Arm"},
                          {R"({ "bones": { "Arm": [[0, 1,2,3], [5, 1,2,3]] } })", "outside"},
                          {R"({ "bones": { "Arm": [[0.5, 1,2,3], [0.2, 1,2,3]] } })", "out of order"},
                          {R"({ "bones": { "Arm": "up" } })", "bones/Arm"},
                          {R"({ "bone": {} })", "bone"},
                          {R"({ "length": 0 })", "length"},
                          {R"({ "base": "Clips/Nowhere" })", "Clips/Nowhere"},
                          {R"({ "signs": [[0.5]] })", "signs"}}) {
    try {
      Read(one.text);
      // Reached only if nothing was thrown.
      ADD_FAILURE() << one.text;
    } catch (const std::runtime_error& error) {
      EXPECT_NE(std::string(error.what()).find(one.told), std::string::npos) << error.what();
    }
  }
  // Text that isn't JSON at all may fail with another type of exception, so only the common base
  // is asked for.
  EXPECT_THROW(Read("{ broken"), std::exception);
}

TEST(Clip, KnowsTheOtherSide) {
  struct Case {
    const char *name, *other;
  };
  // The side is changed in every part of a path, as in Leg.R/toe.R, and a name without a side
  // comes back unchanged.
  for (const Case& one : {Case{"Left_Hand", "Right_Hand"},
                          {"Eyes/RightEye/RightEye_Ball", "Eyes/LeftEye/LeftEye_Ball"},
                          {"toe.L", "toe.R"},
                          {"Leg.R/toe.R", "Leg.L/toe.L"},
                          {"Head", "Head"}})
    EXPECT_EQ(Clip::OtherSide(one.name), one.other);
}

}  // namespace
}  // namespace Engine
