/*
 * Plays sounds without speakers and judges them by position, by count of voices or by the recorded
 * mix. Source makes an object that can play a clip; Record runs frames while the output goes to a
 * wav file, then hands the samples back as a Heard, which measures loudness and jumps. The tests
 * move time on with World::Frame, so positions and lengths follow from the seconds passed to it.
 */
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>

#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "tests/engine/core/NewWorld.h"

namespace Engine {
namespace {

// The whole sound output with nobody listening, unless the run says otherwise.
[[maybe_unused]] const int withoutSpeakers = setenv("ALSOFT_DRIVERS", "null", 0);

constexpr int Rate = 44100;

// A sine that peaks at level; a level of 0 gives silence of the same length. The usual rate is
// half that of the output, so clips are resampled on the way.
std::shared_ptr<AudioClip> Wave(float hertz, float seconds, int rate = 22050, float level = 0.5f) {
  std::vector<float> samples;
  for (int i = 0; i < static_cast<int>(seconds * static_cast<float>(rate)); ++i)
    samples.push_back(level * std::sin(2 * Pi * hertz * static_cast<float>(i) / static_cast<float>(rate)));
  return std::make_shared<AudioClip>("Wave", rate, samples);
}

class SoundTest : public testing::Test {
 protected:
  struct Heard {
    std::vector<float> left, right;
    // The root of the mean square, so a sine of peak 0.5 comes out near 0.35. It needs at least
    // two samples.
    static float Loudness(const std::vector<float>& ear) {  // of its second half: what played before is faded in
      float sum = 0;
      for (std::size_t i = ear.size() / 2; i < ear.size(); ++i) sum += ear[i] * ear[i];
      return std::sqrt(sum / static_cast<float>(ear.size() / 2));
    }
    // A click is a step between neighbouring samples that the wave itself would not make.
    float LargestJump() const {
      float jump = 0;
      for (std::size_t i = 1; i < left.size(); ++i) jump = std::max(jump, std::abs(left[i] - left[i - 1]));
      return jump;
    }
  };

  AudioSource& Source(std::shared_ptr<AudioClip> clip) {
    AudioSource& source = (new SceneObject("Source"))->Add<AudioSource>();
    source.clip = std::move(clip);
    return source;
  }
  // What is heard in so many frames; each may change something.
  Heard Record(int frames, float seconds, const std::function<void(int)>& act = {}) {
    // The process id keeps test programs that run at the same time from writing to one file.
    const std::string file = testing::TempDir() + fmt::format("heard{}.wav", getpid());
    EXPECT_TRUE(Sound::Record(file));
    for (int frame = 0; frame < frames; ++frame) {
      // The number is captured by value, so a call that runs later still gets its own frame.
      if (act) World::OnMainThread([&, frame] { act(frame); });
      World::Frame(seconds);
    }
    Sound::StopRecording();
    std::stringstream bytes;
    bytes << std::ifstream(file, std::ios::binary).rdbuf();
    std::filesystem::remove(file);
    // A plain wav header takes 44 bytes; after it come samples of two bytes each, left and right
    // in turn.
    std::vector<std::int16_t> samples((bytes.str().size() - 44) / 2);
    std::memcpy(samples.data(), bytes.str().data() + 44, samples.size() * 2);
    Heard heard;
    for (std::size_t i = 0; i + 1 < samples.size(); i += 2) {
      heard.left.push_back(static_cast<float>(samples[i]) / 32768);
      heard.right.push_back(static_cast<float>(samples[i + 1]) / 32768);
    }
    return heard;
  }

  NewWorld world;
};

TEST_F(SoundTest, PlaysInRealTimeAndEndsByItself) {
  // If sound followed the scaled time, every position below would be a tenth as far along.
  Time::SetScale(0.1f);
  AudioSource& source = Source(Wave(440, 1));
  EXPECT_FALSE(source.IsPlaying());
  source.pitch = 2;
  EXPECT_TRUE(source.Play());
  World::Frame(0.125f);
  // 0.125 s at pitch 2 is 0.25 s of the clip, a quarter of its 22050 samples.
  EXPECT_EQ(source.PositionInSamples(), 22050 / 4);
  EXPECT_FLOAT_EQ(source.Position(), 0.25f);
  source.mute = true;
  source.SetPosition(0.5f);
  // From 0.5 s this leads to 0.9 s at pitch 2, just short of the end; the next 0.1 s goes past it.
  World::Frame(0.2f);
  EXPECT_TRUE(source.IsPlaying()) << "muted, but running on";
  World::Frame(0.1f);
  EXPECT_FALSE(source.IsPlaying());

  source.loop = true;
  source.pitch = 1;
  source.Play();
  // Two whole rounds of the one-second clip and a quarter of the third.
  World::Frame(2.25f);
  EXPECT_NEAR(source.Position(), 0.25f, 1e-3f);
  Sound::SetPaused(true);
  World::Frame(0.5f);
  EXPECT_NEAR(source.Position(), 0.25f, 1e-3f);
  Sound::SetPaused(false);
  // A restart of the output must not lose the place: 0.25 s before it and 0.5 s after it make 0.75
  // s.
  Sound::Restart();
  World::Frame(0.5f);
  EXPECT_NEAR(source.Position(), 0.75f, 1e-3f);
  source.Owner().SetActive(false);
  EXPECT_FALSE(source.IsPlaying());
  // Being active again doesn't resume what was stopped; it takes playOnEnable, as below.
  source.Owner().SetActive(true);
  EXPECT_FALSE(source.IsPlaying());
  source.playOnEnable = true;
  source.SetEnabled(false);
  source.SetEnabled(true);
  EXPECT_TRUE(source.IsPlaying());
  // The source was still sounding, so the failed Play also has to give its voice back.
  source.clip = nullptr;
  EXPECT_FALSE(source.Play());
  EXPECT_EQ(Sound::VoicesPlaying(), 0);
}

TEST_F(SoundTest, SaysWhenAllVoicesAreTaken) {
  const auto clip = Wave(440, 1);
  std::vector<AudioSource*> sources;
  for (int i = 0; i < Sound::Voices; ++i) {
    sources.push_back(&Source(clip));
    EXPECT_TRUE(sources.back()->Play());
  }
  AudioSource& late = Source(clip);
  EXPECT_FALSE(late.Play());
  EXPECT_FALSE(late.IsPlaying());
  EXPECT_TRUE(sources[3]->Play()) << "its own voice is free for it";
  sources[7]->Stop();
  // Takes the voice that the seventh index has just given up, so all are in use again before one
  // owner is destroyed.
  EXPECT_TRUE(late.Play());
  DestroyNow(&sources[0]->Owner());
  EXPECT_EQ(Sound::VoicesPlaying(), Sound::Voices - 1);
}

struct LastWord : Component {
  // The owner still has its AudioSource at this moment. A voice started now would be left without
  // a source.
  void OnDestroy() override { EXPECT_FALSE(Owner().Get<AudioSource>()->Play()); }
};

TEST_F(SoundTest, NothingPlaysOnWhatIsBeingDestroyed) {
  AudioSource& source = Source(Wave(440, 1));
  source.Owner().Add<LastWord>();
  Destroy(&source.Owner());
  World::Frame(0);
  EXPECT_EQ(Sound::VoicesPlaying(), 0);
}

TEST_F(SoundTest, RecordsExactlyAsLongAsTheFrames) {
  AudioSource& source = Source(Wave(1, 0.25f, Rate, 0));
  // One loud sample, 16000 / 32768 or about 0.49, at the head of 0.25 s of silence marks where
  // each start falls.
  source.clip->samples[0] = 16000;
  const Heard heard = Record(30, 1.0f / 60, [&](int frame) {
    if (frame % 10 == 0) source.Play();
  });
  // A frame of 1/60 s is 735 samples, so starts ten frames apart lie 7350 samples apart.
  ASSERT_EQ(heard.left.size(), 30u * 735);
  for (std::size_t i = 0; i < heard.left.size(); ++i)
    EXPECT_TRUE(heard.left[i] < 0.1f || i % 7350 == 0) << "a sound begins with the frame that plays it, not at " << i;
  // Without this a silent recording would pass the loop above.
  EXPECT_GT(heard.left[7350], 0.1f);
  // One such frame is 1468.53 samples. Rounding each by itself would give 7 * 1469 = 10283, so the
  // fraction must be carried from frame to frame.
  EXPECT_EQ(Record(7, 0.0333f).left.size(), 10280u);  // 0.2331 s
}

TEST_F(SoundTest, IsHeardWhereTheCameraSeesIt) {
  SceneObject& camera = *new SceneObject("Camera");
  camera.Add<AudioListener>();
  camera.SetPose({0, 0, -10}, LookRotation(Right));  // sees −z on its right
  AudioSource& source = Source(Wave(440, 1));
  source.loop = true;
  source.spatial = 1;
  source.Play();
  struct Case {
    Vec3 place;
    float left, right;
  };
  // The yardstick: with spatial at 0 the place doesn't count, and dividing by this loudness takes
  // the wave's own out of the results.
  const float full = Heard::Loudness(Record(6, 0.1f, [&](int) { source.spatial = 0; }).left);
  source.spatial = 1;
  // Power is kept: 1 + 1 in two ears is the square of √2 in one.
  const float aside = std::sqrt(2.0f);  // all of it in one ear
  // The first two lie 3 to the side, the others 3, 17 and 31 straight ahead. 17 is halfway from 3
  // to 31 and has half the loudness, as in a straight fall from full to nothing.
  for (const Case& one : {Case{{0, 0, -13}, 0, aside},
                          {{0, 0, -7}, aside, 0},
                          {{3, 0, -10}, 1, 1},
                          {{17, 0, -10}, 0.5f, 0.5f},
                          {{31, 0, -10}, 0, 0}}) {
    source.Owner().SetPosition(one.place);
    // Lets the change of place fade in before anything is recorded.
    World::Frame(0.1f);
    const Heard heard = Record(6, 0.1f);
    EXPECT_NEAR(Heard::Loudness(heard.left) / full, one.left, 0.02f) << ToText(one.place);
    EXPECT_NEAR(Heard::Loudness(heard.right) / full, one.right, 0.02f) << ToText(one.place);
  }
}

TEST_F(SoundTest, RecordsWithoutClicksOfItsOwn) {
  AudioSource& source = Source(Wave(441, 1));
  source.loop = true;
  const Heard heard = Record(90, 1.0f / 60, [&](int frame) {
    if (frame == 1) source.Play();
    // Jumps between 1 and 0.2 every ten frames, while the pitch climbs to 1.06 and drops back
    // every seven. Together with the seek, the pause and the stop, these are the moments at which
    // a hard change would click.
    source.volume = frame / 10 % 2 ? 0.2f : 1.0f;
    source.pitch = 1 + 0.01f * static_cast<float>(frame % 7);
    if (frame == 40) source.SetPosition(0.3f);
    if (frame == 50) Sound::SetPaused(true);
    if (frame == 55) Sound::SetPaused(false);
    if (frame == 70) source.Stop();
  });
  // The steepest slope of the wave itself, a little faster, and what rounding off a cut adds.
  const float wave = 0.5f * 2 * Pi * 441 / Rate * 1.07f;
  // The wave's own steepest step is about 0.034, so the limit is near 0.044; a cut at its peak
  // would jump by 0.5.
  EXPECT_LT(heard.LargestJump(), wave + 0.01f);
  // Silence has no clicks either. The half that is measured begins at frame 45 and still holds
  // sound before the pause and after it.
  EXPECT_GT(Heard::Loudness(heard.left), 0.05f);

  // Forty loud voices bend instead of breaking off.
  for (int i = 0; i < Sound::Voices; ++i) Source(Wave(441, 1, 22050, 0.9f)).Play();
  // Started together, the waves run in step, and their peaks would add up to 40 * 0.9 = 36.
  const Heard loud = Record(10, 1.0f / 60);
  EXPECT_LT(*std::max_element(loud.left.begin(), loud.left.end()), 1.0f);
}

TEST_F(SoundTest, DampensWhatLiesAboveTheLowPass) {
  AudioSource& source = Source(Wave(4000, 1, Rate));
  source.loop = true;
  source.Play();
  const float open = Heard::Loudness(Record(10, 0.05f).left);
  source.lowPass = 400;
  World::Frame(0.1f);
  // The tone lies at ten times the limit, where a simple low pass lets about a tenth through: 1 /
  // √(1 + 10²).
  EXPECT_NEAR(Heard::Loudness(Record(10, 0.05f).left) / open, 0.1f, 0.03f);
}

TEST(AudioClip, ReadsOneChannelOf16Bits) {
  // Builds a tiny wav file around two samples, 1 and -1. Lengths are given with the text because
  // it is full of zero bytes, and numbers have their low byte first: 40 1f is 0x1f40, a rate of
  // 8000.
  const auto wav = [](int channels, int bits, std::string_view before = {}) {
    std::string text = fmt::format("RIFF....WAVE{}fmt ", before);
    text.append("\x10\0\0\0\x01\0", 6).append({static_cast<char>(channels), '\0'}).append("\x40\x1f\0\0....\x02\0", 10);
    text.append({static_cast<char>(bits), '\0'}).append("data\x04\0\0\0\x01\0\xff\xff", 12);
    return text;
  };
  AudioClip clip;
  // The extra chunk says 3 bytes but takes 4, since chunks are padded to an even length. A reader
  // that forgets the padding would miss "fmt ".
  clip.Read(wav(1, 16, std::string_view("LIST\x03\0\0\0abc\0", 12)));
  EXPECT_EQ(clip.rate, 8000);
  EXPECT_EQ(clip.samples, (std::vector<std::int16_t>{1, -1}));
  EXPECT_FLOAT_EQ(clip.Length(), 2.0f / 8000);
  // Two channels, 8 bits, another format, and a file that breaks off inside its "fmt " chunk.
  for (const std::string& wrong : {wav(2, 16), wav(1, 8), std::string("OggS"), wav(1, 16).substr(0, 30)})
    EXPECT_THROW(clip.Read(wrong), std::runtime_error);
}

}  // namespace
}  // namespace Engine
