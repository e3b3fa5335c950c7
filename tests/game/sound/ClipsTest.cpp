// The recordings that the game comes with.
#include <gtest/gtest.h>

#include "engine/core/Assets.h"
#include "engine/sound/Sound.h"
#include "game/Names.h"

namespace Doduva {
namespace {

TEST(Clips, AreSoftAndBeginAndEndWithoutAClick) {
  const auto clips = Assets::LoadAll<AudioClip>("Sounds");
  EXPECT_GT(clips.size(), 50u);
  for (const auto& clip : clips) {
    ASSERT_FALSE(clip->samples.empty()) << clip->path;
    int peak = 0, jump = 0;
    for (std::size_t i = 0; i < clip->samples.size(); ++i)
      peak = std::max(peak, std::abs(static_cast<int>(clip->samples[i])));
    jump = std::abs(clip->samples.front() - clip->samples.back());  // a loop goes on from there
    EXPECT_LT(peak, 30000) << clip->path;
    EXPECT_LT(jump, 1500) << clip->path;
    EXPECT_LT(clip->Length(), clip->path.starts_with("Sounds/Places/") ? 10 : 4) << clip->path;
  }
}

}  // namespace
}  // namespace Doduva
