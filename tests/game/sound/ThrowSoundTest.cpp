// What is heard of the game's levels while somebody clears them.
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>

#include <gtest/gtest.h>

#include "engine/app/TouchScript.h"
#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/picture/Graphics.h"
#include "engine/sound/Sound.h"
#include "game/flow/GameManager.h"
#include "game/levels/Level.h"
#include "game/levels/LevelTable.h"
#include "tests/engine/services/TempFolder.h"

namespace Doduva {
namespace {

namespace fs = std::filesystem;

std::string TextOf(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// Both ears in turn, from the first stroke to the clear and its party.
std::vector<std::int16_t> Record(SceneObject* level, const std::string& strokes, const std::string& file) {
  World::Reset();
  Random::Seed(1);
  Random::SetClockSeed(1);
  Instantiate(*Assets::Template("Scenes/Game")).InChildren<GameManager>()->onlyLevel = level;
  bool isCleared = false;
  Level::StateChanged->Add([&](Level&, Level::State state) { isCleared |= state == Level::State::Completed; });
  TouchScript script(strokes);
  Sound::Record(file);
  float party = 0;
  for (int i = 0; i < 60 * 25 && party < 1.5f; ++i) {
    script.Feed(i / 60.0);
    World::Frame(1 / 60.0f);
    if (isCleared) party += 1 / 60.0f;
  }
  Sound::StopRecording();
  constexpr std::size_t header = 44;
  const std::string bytes = TextOf(file);
  std::vector<std::int16_t> samples((std::max(bytes.size(), header) - header) / 2);
  std::memcpy(samples.data(), bytes.data() + header, samples.size() * 2);
  return samples;
}

// The longest step between two samples that the sound round it doesn't explain, as one made by a cut does.
int LongestClick(const std::vector<std::int16_t>& samples) {
  constexpr std::size_t around = 400, quiet = 4;  // samples to each side; as many times the usual step
  const auto step = [&](std::size_t i) { return std::abs(samples[i] - samples[i - 2]); };
  int longest = 0;
  for (std::size_t i = around + 2; i + around < samples.size(); ++i) {
    if (step(i) <= longest) continue;
    int sum = 0;
    for (std::size_t k = i - around; k <= i + around; ++k) sum += step(k);
    if (step(i) > static_cast<int>(quiet) * sum / static_cast<int>(2 * around)) longest = step(i);
  }
  return longest;
}

TEST(ThrowSound, NeitherClicksNorClips) {
  Log::SetQuiet(true);
  const Engine::TempFolder folder;
  const fs::path scripts = fs::path(Assets::ShippedRoot()).parent_path() / "tests/levels";
  Graphics::SetScreenSize(540, 960);
  for (const auto& entry : Assets::Load<LevelTable>("LevelTables/LT_cpi")->levelMetaDataList) {
    const std::string name = fs::path(entry.loadPath).filename();
    const auto samples =
        Record(Assets::Template(entry.loadPath), TextOf(scripts / (name + ".txt")), folder.path + "/heard.wav");
    ASSERT_GT(samples.size(), 3 * 2 * 44100u) << name;
    int peak = 0;
    for (const std::int16_t sample : samples) peak = std::max(peak, std::abs(sample));
    EXPECT_GT(peak, 8000) << name;
    EXPECT_LT(peak, 32000) << name;
    EXPECT_LT(LongestClick(samples), 9000) << name;  // clacks stay below
  }
  World::Reset();
}

}  // namespace
}  // namespace Doduva
