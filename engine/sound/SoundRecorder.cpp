/*
 * Mixes voices in software and writes them as a stereo WAV file. A frame runs from BeginFrame
 * through an Add for each voice to EndFrame, which writes the mix; a voice given to Cut fades out
 * in the next EndFrame. A Trace carries a voice's gains and filter over from one frame to the
 * next, so that they don't jump at the seams. Open writes a header of length zero, and Close puts
 * the real one in its place.
 */
#include "engine/sound/SoundRecorder.h"

#include <cstring>

#include "engine/core/Log.h"

namespace Engine {
namespace {

constexpr float CutSeconds = 0.005f;

// The clip's value between its samples; silence beyond its ends unless it loops.
float ValueAt(const AudioClip& clip, double position, bool loop) {
  const auto count = static_cast<std::int64_t>(clip.samples.size());
  const auto index = static_cast<std::int64_t>(std::floor(position));
  const float t = static_cast<float>(position - static_cast<double>(index));
  const auto at = [&](std::int64_t i) {
    if (loop) i = (i % count + count) % count;
    return i < 0 || i >= count ? 0.0f : static_cast<float>(clip.samples[static_cast<std::size_t>(i)]) / 32768.0f;
  };
  // A cubic curve through b and c, with a and d for the slopes. It can swing above the samples: 0,
  // 0.8, 0.8, 0 gives 0.9 halfway.
  const float a = at(index - 1), b = at(index), c = at(index + 1), d = at(index + 2);
  return b + 0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
}

// Loud mixes bend towards a little less than full volume instead of breaking off there.
float Soften(float value) {
  // Up to 0.5 nothing changes; 1.0 becomes 0.5 + 0.47 · tanh(0.5 / 0.47) = 0.87. As 0.97 is never
  // passed, the 16 bits can't overflow.
  constexpr float Free = 0.5f, Loudest = 0.97f;
  const float over = std::abs(value) - Free;
  return over <= 0 ? value : std::copysign(Free + (Loudest - Free) * std::tanh(over / (Loudest - Free)), value);
}

void Put(std::string& bytes, std::uint32_t number, int size) {
  for (int i = 0; i < size; ++i) bytes += static_cast<char>(number >> (8 * i) & 0xff);
}

// 44 bytes whatever the length, so Close can write over the first one without touching a sample.
// One second has 44100 · 4 = 176400 bytes of data.
std::string Header(std::int64_t samples) {
  const auto size = static_cast<std::uint32_t>(samples * 4);
  std::string bytes = "RIFF";
  Put(bytes, 36 + size, 4);
  bytes += "WAVEfmt ";
  Put(bytes, 16, 4);
  Put(bytes, 1, 2);  // plain samples
  Put(bytes, 2, 2);  // channels
  Put(bytes, SoundRecorder::Rate, 4);
  Put(bytes, SoundRecorder::Rate * 4, 4);
  Put(bytes, 4, 2);
  Put(bytes, 16, 2);  // bits
  bytes += "data";
  Put(bytes, size, 4);
  return bytes;
}

}  // namespace

bool SoundRecorder::Open(const std::string& file) {
  Close();
  file_ = std::fopen(file.c_str(), "wb");
  if (!file_) return false;
  const std::string header = Header(0);
  std::fwrite(header.data(), 1, header.size(), file_);
  seconds_ = 0;
  written_ = 0;
  volume_ = 1;
  cut_.clear();
  return true;
}

bool SoundRecorder::Close() {
  if (!file_) return true;
  const std::string header = Header(written_);
  std::rewind(file_);
  std::fwrite(header.data(), 1, header.size(), file_);
  const bool failed = std::ferror(file_) != 0;
  if (std::fclose(std::exchange(file_, nullptr)) == 0 && !failed) return true;
  Log::Error("the sound can't be written to its file");
  return false;
}

// Rounds the sum and not each frame, so errors don't add up: frames of 7 ms, 308.7 samples each,
// give 309, 308 and 309. What the samples are ahead or behind, 0.3 of one after the first frame,
// goes into late_ before the sums move on.
void SoundRecorder::BeginFrame(double seconds) {
  late_ = static_cast<double>(written_) / Rate - seconds_;
  frameSeconds_ = seconds;
  seconds_ += seconds;
  const auto frames = static_cast<std::int64_t>(std::llround(seconds_ * Rate)) - written_;
  written_ += frames;
  mix_.assign(static_cast<std::size_t>(frames) * 2, 0);
}

void SoundRecorder::Add(Trace& trace, const std::shared_ptr<AudioClip>& clip, double position, const Tone& tone) {
  // −1 gives all to the left, 0 gives 0.71 to both, 1 gives all to the right.
  const float side =
      Clamp(tone.direction.x, -1.0f, 1.0f) * Pi / 4 + Pi / 4;  // equal power all the way from left to right
  const float left = tone.gain * std::cos(side), right = tone.gain * std::sin(side);
  if (trace.clip != clip) {
    trace = {clip};
    if (position == 0) {
      trace.left = left;
      trace.right = right;
    }
  }
  trace.position = position;
  trace.tone = tone;
  Mix(trace, left, right, mix_.size() / 2);
  // From here a Cut before the next frame goes on.
  trace.position += frameSeconds_ * tone.pitch * clip->rate;
}

void SoundRecorder::Cut(const Trace& trace) {
  if (IsOpen() && trace.clip && (trace.left != 0 || trace.right != 0)) cut_.push_back(trace);
}

void SoundRecorder::EndFrame(float volume) {
  const std::size_t frames = mix_.size() / 2;
  for (Trace& trace : cut_) Mix(trace, 0, 0, std::min(frames, static_cast<std::size_t>(CutSeconds * Rate)));
  cut_.clear();
  bytes_.resize(mix_.size());
  for (std::size_t i = 0; i < mix_.size(); ++i) {
    const float gain = LerpUnclamped(volume_, volume, static_cast<float>(i / 2 + 1) / static_cast<float>(frames));
    bytes_[i] = static_cast<std::int16_t>(std::lrint(Soften(mix_[i] * gain) * 32767));
  }
  volume_ = volume;
  std::fwrite(bytes_.data(), 2, bytes_.size(), file_);
}

// Gains glide over the frame to their new values.
void SoundRecorder::Mix(Trace& trace, float left, float right, std::size_t frames) {
  if (frames == 0) return;
  // Clip samples for each one written: 0.5 for a clip of 22050 Hz at pitch 1.
  const double step = static_cast<double>(trace.tone.pitch) * trace.clip->rate / Rate;
  const double start = trace.position + late_ * Rate * step;
  // How far the filter moves towards the new value with each sample: 0.51 of the way at 5000 Hz,
  // all of it when open.
  const float taken = trace.tone.lowPass >= Tone::Open ? 1 : 1 - std::exp(-2 * Pi * trace.tone.lowPass / Rate);
  const float byLeft = (left - trace.left) / static_cast<float>(frames),
              byRight = (right - trace.right) / static_cast<float>(frames);
  for (std::size_t i = 0; i < frames; ++i) {
    trace.dampened +=
        taken * (ValueAt(*trace.clip, start + static_cast<double>(i) * step, trace.tone.loop) - trace.dampened);
    trace.left += byLeft;
    trace.right += byRight;
    mix_[i * 2] += trace.dampened * trace.left;
    mix_[i * 2 + 1] += trace.dampened * trace.right;
  }
  // Set outright, as the sum of small steps may miss by a rounding error and Cut compares with
  // exactly 0.
  trace.left = left;
  trace.right = right;
}

}  // namespace Engine
