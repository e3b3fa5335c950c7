/*
 * Checks how the density, the samples and the shadows of the picture are chosen. Some tests call a
 * ResolutionTuning of their own and compare exact results, with the hub never started. The others
 * give the tuning to the hub and play many levels: OnLevelStart may change the setting, the frame
 * times that follow are judged, and the setting may change again. What is in effect is read from
 * Graphics::Quality(), which is shared by the whole process.
 */
#include "game/services/screen/ResolutionTuning.h"

#include <cmath>

#include "engine/picture/Graphics.h"
#include "game/view/style/RenderBudget.h"
#include "game/view/style/RenderBudgetConfig.h"
#include "tests/game/services/HubTest.h"

namespace Pelko::HyperCasual {
namespace {

using Setting = ResolutionTuning::Setting;

class ResolutionTuningTest : public HubTest {
 protected:
  ResolutionTuningTest() {
    Engine::Random::SetClockSeed(1);
    Show(1080, 2400, 400);
  }
  // Quality, screen size and density are global and would leak into later tests, so the values
  // from before this test are put back.
  ~ResolutionTuningTest() override {
    Graphics::Quality() = quality_;
    Graphics::SetScreenSize(static_cast<int>(screen_.x), static_cast<int>(screen_.y));
    Device::Told().screenDpi = dpi_;
  }
  static void Show(int width, int height, float dpi) {
    Graphics::SetScreenSize(width, height);
    Device::Told().screenDpi = dpi;
  }
  void StartTuned() {
    // The tuning has to be in place before Start, so that the run begins with it.
    hub->resolutionTuning = std::make_shared<ResolutionTuning>(hub->resolutionSettings);
    Start();
  }
  Setting Now() const { return {hub->ScreenDpi(), hub->MsaaSamples(), hub->ShadowCascaded()}; }

 private:
  // These initializers run before the constructor's body calls Show, so they hold the values from
  // before the change.
  GraphicsQuality quality_ = Graphics::Quality();
  Vec2 screen_ = Graphics::ScreenSize();
  float dpi_ = Device::Told().screenDpi;
};

TEST_F(ResolutionTuningTest, PicturesAreAsFineAsAskedWithinWhatTheScreenHas) {
  struct Case {
    int width, height;
    float screenDpi, asked, inEffect, scale;
    int shadowSize;
  };
  // The scale is the density in effect over that of the screen: 250 / 400 = 0.625. 150 is raised
  // to 177.8, where the short side has 1080 * 0.4444 = 480 pixels, and 900 is cut to the screen's
  // 400. A screen that tells 0 counts as 96. The shadow sizes agree with the longer side rounded
  // up to a power of two, at most 4096: 2400 * 0.625 = 1500 gives 2048.
  for (const Case& c : {Case{1080, 2400, 400, 250, 250, 0.625f, 2048},
                        Case{1080, 2400, 400, 150, 177.8f, 0.4444f, 2048}, Case{1080, 2400, 400, 900, 400, 1, 4096},
                        Case{2160, 5000, 400, 400, 400, 1, 4096}, Case{540, 960, 0, 250, 96, 1, 1024}}) {
    Show(c.width, c.height, c.screenDpi);
    ResolutionTuning tuning(hub->resolutionSettings);
    EXPECT_NEAR(tuning.ApplyResolution(c.asked, 3, false), c.inEffect, 0.1f) << c.asked;
    EXPECT_NEAR(Graphics::Quality().renderScale, c.scale, 0.001f) << c.asked;
    EXPECT_EQ(Graphics::Quality().shadowSize, c.shadowSize) << c.asked;
    // Three samples are asked for in each case, and one is what takes effect.
    EXPECT_EQ(Graphics::Quality().samples, 1);
  }
  hub->resolutionSettings.urpAssets.clear();
  EXPECT_THROW(ResolutionTuning(hub->resolutionSettings).ApplyResolution(250, 1, false), std::runtime_error);
}

TEST_F(ResolutionTuningTest, WhatTheBudgetForcesStays) {
  const auto budget = std::make_shared<Doduva::RenderBudgetConfig>();
  budget->msaa = Doduva::RenderSwitch::ForceOn;
  budget->shadowDistanceOverride = 15;
  Assets::Put("RenderBudgetConfig", budget);
  ResolutionTuning tuning(hub->resolutionSettings);
  for (const int samples : {1, 4}) {
    tuning.ApplyResolution(400, samples, false);
    EXPECT_EQ(Graphics::Quality().samples, samples);
  }
  tuning.SetShadowDistanceOverride(30);
  // The 30 is remembered while the budget holds the distance at 15, and it takes effect when the
  // budget lets go. Restoring the distance found at the beginning would lose it.
  EXPECT_EQ(Graphics::Quality().shadowDistance, 15);
  Doduva::RenderBudget::RestoreAll();
  EXPECT_EQ(Graphics::Quality().shadowDistance, 30);
}

// A device whose frames take as long as they have pixels.
TEST_F(ResolutionTuningTest, ASlowDeviceGetsFasterFromLevelToLevel) {
  Show(1080, 2400, 0);  // and doesn't tell how dense its screen is
  StartTuned();
  EXPECT_TRUE(hub->HasHighPerformance());
  const auto frameTime = [] {
    const GraphicsQuality& quality = Graphics::Quality();
    // One sample at full scale takes 0.1 s, and four samples take 1.3 times as long. Half the
    // scale has a quarter of the pixels, so 0.025 s; no frame is shorter than 1/60 s.
    const float share = quality.renderScale * quality.renderScale * (0.9f + 0.1f * static_cast<float>(quality.samples));
    return std::max(0.1f * share, 1.0f / 60);
  };
  const float atFirst = frameTime();
  const ResolutionTuning& tuning = *hub->resolutionTuning;
  const auto isOneDown = [&](Setting to, Setting from) {
    // With the same samples a step down lowers the density by less than a factor of 1.11: from 96
    // it stays above 86.4. If the samples change, the result must be just what DownResolution
    // gives.
    return to.msaa == from.msaa ? to.dpi < from.dpi && to.dpi > from.dpi / 1.11f : to == tuning.DownResolution(from);
  };
  for (int level = 0; level < 20; ++level) {
    const Setting before = Now();
    hub->OnLevelStart("Level", false, false, false);
    const Setting begun = Now();
    // Between levels the setting may stay or go one step up or down. During a level, as checked
    // below, it may only stay or go down.
    EXPECT_TRUE(begun == before || begun == tuning.UpResolution(before) || isOneDown(begun, before)) << level;
    // The frame time is worked out anew for each frame, so a coarser picture makes the very next
    // frames shorter.
    for (float time = 0; time < 10; time += frameTime()) Frame(frameTime());
    EXPECT_TRUE(Now() == begun || isOneDown(Now(), begun)) << level;
  }
  EXPECT_LT(frameTime(), atFirst * 0.8f);
  EXPECT_FALSE(hub->HasHighPerformance());
}

TEST_F(ResolutionTuningTest, AFastDeviceMostlyHasAFinePictureAndKeepsIt) {
  StartTuned();
  int fine = 0;
  for (int level = 0; level < 40; ++level) {
    hub->OnLevelStart("Level", false, false, false);
    // 540 frames of 1/60 s make a level of 9 s.
    for (int i = 0; i < 540; ++i) Frame(1.0f / 60);
    if (hub->HasHighPerformance() && hub->MsaaSamples() > 1) ++fine;
  }
  EXPECT_GE(fine, 10);
  const Setting reached = Now();
  hub->OnLevelStart("Short", false, false, false);  // what is learned is saved
  BeginRun();
  StartTuned();
  // The new run may begin one step below what was reached, but no lower; starting from nothing
  // would not show that the record was read.
  EXPECT_GE(hub->ScreenDpi(), reached.dpi / 1.11f);
  EXPECT_NEAR(Graphics::Quality().renderScale, hub->ScreenDpi() / 400, 0.001f);
}

TEST_F(ResolutionTuningTest, FinerShadowsGoBeforeAnythingElse) {
  hub->resolutionSettings.resolutionPremium = 0;  // only the frame rate counts
  ResolutionTuning tuning(hub->resolutionSettings);
  SystemService::SaveData record{.urpDpi = 400, .msaa = 4, .shadowCascadeEnabled = true, .dFpsPerReso = -10};
  EXPECT_TRUE(tuning.TryChangeResolution(record, 100, true));
  // The record is changed in place and by one thing only: the cascades go, while density and
  // samples stay.
  EXPECT_EQ((Setting{record.urpDpi, record.msaa, record.shadowCascadeEnabled}), (Setting{400, 4, false}));
}

TEST_F(ResolutionTuningTest, OnlyLongLevelsCount) {
  StartTuned();
  // A decision leaves a log line that starts with "Physical ", so counting these lines counts the
  // decisions.
  const auto decisions = [this] {
    return std::count_if(log.begin(), log.end(), [](const std::string& line) { return line.starts_with("Physical "); });
  };
  // Five seconds are too short to be judged, so the next level begins without a decision. Twelve
  // more bring one while the level still runs, and the level start after it brings the second.
  Play(5);
  hub->OnLevelStart("Next", false, false, false);
  Frame();
  EXPECT_EQ(decisions(), 0);
  Play(12);
  EXPECT_EQ(decisions(), 1);
  hub->OnLevelStart("Next", false, false, false);
  Frame();
  EXPECT_EQ(decisions(), 2);
}

}  // namespace
}  // namespace Pelko::HyperCasual
