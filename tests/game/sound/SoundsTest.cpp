/*
 * Checks two sound players by asking for sounds, letting time pass in small frames and looking at
 * which voices play. The first group reads the voices on the effects manager's own object; the
 * second turns the voices below its manager into a text of clip names and decibels. The clips are
 * made in memory with known lengths, so a test can tell when one must have run out.
 */
#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/services/sound/SoundManager.h"
#include "tests/engine/core/NewWorld.h"
#include "tests/game/sound/Heard.h"

namespace Doduva {
namespace {

using Clip = std::shared_ptr<AudioClip>;

struct SoundsTest : testing::Test, NewWorld {
  static Clip Make(std::string name, float seconds = 2) { return MakeClip(std::move(name), seconds); }
  static void Pass(float seconds) { NewWorld::Pass(seconds, 0.05f); }
};

// ---- The game's sounds ---------------------------------------------------------------------------

struct SeManagerTest : SoundsTest {
  SeManager& manager = SeManager::Instance();
  std::vector<AudioSource*> Voices() const { return manager.Owner().GetAll<AudioSource>(); }
};

TEST_F(SeManagerTest, TheOldestSoundGivesWayAndLoopsNeverDo) {
  const Clip clip = Make("clip"), late = Make("late"), later = Make("later");
  // Fills the pool, so the next sound finds no free voice and takes the first, which has been on
  // longest.
  for (int i = 0; i < SeManager::MaxVoiceCount; ++i) manager.Play(clip);
  ASSERT_EQ(Voices().size(), 32u);
  manager.Play(late);
  EXPECT_EQ(Voices()[0]->clip, late);
  EXPECT_EQ(Voices()[1]->clip, clip);

  const int loop = manager.PlayLoop(late);  // takes the second
  // One voice loops and 31 remain, so this goes once round the others and leaves the loop alone.
  for (int i = 0; i < 31; ++i) manager.Play(later);
  EXPECT_EQ(Voices()[0]->clip, later);
  EXPECT_EQ(Voices()[1]->clip, late);
  EXPECT_EQ(Voices().size(), 32u);

  std::vector<int> loops{loop};
  for (int i = 0; i < 31; ++i) loops.push_back(manager.PlayLoop(clip));
  EXPECT_EQ(manager.LoopVoiceCount(), 32);
  // With 32 loops there is nothing that could give way, and 0 stands for no loop.
  EXPECT_EQ(manager.PlayLoop(clip), 0);
  manager.StopLoop(loops[5]);
  // Stopping a loop twice frees one voice, not two: 31 loops and the new sound make 32.
  manager.StopLoop(loops[5]);
  manager.Play(later);
  EXPECT_EQ(Sound::VoicesPlaying(), 32);
  manager.StopAllLoops();
  EXPECT_EQ(Sound::VoicesPlaying(), 1);
}

TEST_F(SeManagerTest, SomeSoundsComeOnceAFrame) {
  const Clip turn = Make("turn"), scream = Make("scream");
  for (int i = 0; i < 3; ++i) manager.PlayOncePerFrame(turn);
  // Repeats are counted by clip, so a scream in the same frame as the turns still gets a voice.
  manager.PlayOncePerFrame(scream);
  EXPECT_EQ(Sound::VoicesPlaying(), 2);
  Pass(0.05f);
  manager.PlayOncePerFrame(turn);
  EXPECT_EQ(Sound::VoicesPlaying(), 3);
}

TEST_F(SeManagerTest, LoopsFadeInRealTime) {
  // Game time stands still at scale 0, so a fade that moves must run on real time: from 0.8 over 2
  // s, one second leaves 0.4.
  Time::SetScale(0);
  const int siren = manager.PlayLoop(Make("siren"), 0.8f), fire = manager.PlayLoop(Make("fire"));
  AudioSource& voice = *Voices()[0];
  manager.StopLoopFade(siren, 2);
  Pass(1);
  EXPECT_NEAR(voice.volume, 0.4f, 1e-4f);
  manager.StopLoopFade(siren, 1);  // from here
  Pass(0.5f);
  EXPECT_NEAR(voice.volume, 0.2f, 1e-4f);
  EXPECT_EQ(manager.FadingVoiceCount(), 1);
  Pass(0.6f);
  EXPECT_FALSE(voice.IsPlaying());
  EXPECT_EQ(manager.FadingVoiceCount(), 0);
  EXPECT_EQ(manager.LoopVoiceCount(), 1);
  manager.StopLoopFade(fire, 0);
  EXPECT_EQ(manager.LoopVoiceCount(), 0);
}

// ---- The maker's sounds --------------------------------------------------------------------------

struct SoundManagerTest : SoundsTest {
  SoundManagerTest() : manager((new SceneObject("Hub"))->Add<Pelko::SoundManager>()) {
    manager.ManualStart();
    for (const char* name : {"a", "b", "c", "d", "e"}) Assets::Put(name, Make(name));
    Assets::Put("short", Make("short", 0.5f));
  }
  void Play(float seconds) {
    // Rounding keeps a product such as 0.7 * 20 from losing a frame when it falls just short of
    // 14.
    for (int i = 0; i < RoundToInt(seconds * 20); ++i) {
      World::Frame(0.05f);
      manager.ManualUpdate(0.05f);
    }
  }
  // Clips that are heard, with their levels in whole decibels: "a -6, b 0".
  std::string Heard() const {
    std::string heard;
    for (const auto* voice : manager.Owner().AllInChildren<AudioSource>()) {
      const int level = RoundToInt(Pelko::SoundManager::ToDecibel(voice->volume));
      if (voice->IsPlaying()) heard += fmt::format("{}{} {}", heard.empty() ? "" : ", ", voice->clip->name, level);
    }
    return heard;
  }
  Pelko::SoundManager& manager;
};

TEST_F(SoundManagerTest, EffectsFindTheirChannel) {
  EXPECT_EQ(manager.PlaySe("a"), 0);
  EXPECT_EQ(manager.PlaySe("short"), 1);
  EXPECT_EQ(manager.PlaySe("b", -6, true), 2);
  EXPECT_EQ(manager.PlaySe("missing"), std::nullopt);
  EXPECT_EQ(manager.PlaySe("short"), 1);  // takes its own place
  EXPECT_EQ(manager.PlaySe("c"), 3);
  EXPECT_EQ(manager.PlaySe("missing"), std::nullopt);
  EXPECT_EQ(Heard(), "a 0, short 0, b -6, c 0");
  EXPECT_EQ(manager.PlaySe("d"), 1);  // that one would have ended first

  // Here e finds no place, b at -10 is quieter than the -6 it already plays at, and b at its
  // default level replaces itself on channel 2.
  EXPECT_EQ(manager.PlaySeIfLouder("e"), std::nullopt);
  EXPECT_EQ(manager.PlaySeIfLouder("b", -10), std::nullopt);
  EXPECT_EQ(manager.PlaySeIfLouder("b"), 2);
  EXPECT_EQ(Heard(), "a 0, d 0, b 0, c 0");

  // Fades run evenly in decibels down to -80, so half of 0.5 s leaves d at -40.
  manager.StopSe("d", 0.5f);
  manager.SetSeVolume(0, -80);
  manager.StopSe(0, 0.5f);  // is silent already
  Play(0.25f);
  EXPECT_EQ(Heard(), "d -40, b 0, c 0");
  Play(2);
  EXPECT_EQ(Heard(), "");
}

TEST_F(SoundManagerTest, MusicFadesFromOneTrackIntoTheNext) {
  manager.PlayBgm({.name = "a", .volume = -20, .fadeInDuration = 1});
  Play(0.5f);
  EXPECT_EQ(Heard(), "a -50");
  Play(1);
  EXPECT_EQ(Heard(), "a -20");  // not beyond

  // The fade of a takes 1 s and b starts 0.25 s before its end, at 0.75 s. After 0.7 s a is at -20
  // - 60 * 0.7 = -62, and b is already the named track but not yet heard.
  manager.PlayBgm({.name = "b"}, 1, 0.25f);
  Play(0.7f);
  EXPECT_EQ(manager.BgmName(), "b");
  EXPECT_EQ(Heard(), "a -62");
  Play(0.15f);
  EXPECT_EQ(Heard(), "a -71, b 0");

  manager.ReserveBgm({.name = "c"});
  manager.ReserveBgm({.name = "d"});
  manager.StopBgm(1);  // what is heard, not what waits
  Play(0.5f);
  EXPECT_EQ(Heard(), "b -40");
  Play(1);
  EXPECT_EQ(Heard(), "");

  manager.PlayBgm({.name = "short", .loop = false});
  manager.ReserveBgm({.name = "d"});
  Play(0.4f);
  EXPECT_EQ(Heard(), "short 0");
  // The short clip lasts 0.5 s and doesn't loop, so by 0.7 s the reserved track has taken over.
  Play(0.3f);
  EXPECT_EQ(Heard(), "d 0");
}

TEST_F(SoundManagerTest, TheWholeFadesToSilence) {
  manager.PlaySe("a", 0, true);
  manager.FadeMasterVolume(-80, 0.5f);
  Play(0.25f);
  EXPECT_EQ(Heard(), "a -40");
  Play(0.5f);
  EXPECT_EQ(manager.MasterVolume(), -80);
  // The sound ran on unheard at -80, so raising the master level brings it back without another
  // PlaySe.
  manager.SetMasterVolume(0);
  Play(0.1f);
  EXPECT_EQ(Heard(), "a 0");
}

}  // namespace
}  // namespace Doduva
