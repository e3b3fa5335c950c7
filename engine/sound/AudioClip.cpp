/*
 * Fills a clip with 16-bit samples of one channel, either from floats or from the bytes of a WAV
 * file. Read walks through the chunks, takes the rate from the format and copies the first samples
 * that follow it; what it can't use ends in a std::runtime_error.
 */
#include <cstring>
#include <stdexcept>

#include "engine/sound/SoundDevice.h"

namespace Engine {
namespace {

// Lowest byte first: 0x44 0xAC gives 0xAC44, which is 44100. Nothing is checked here; the caller
// makes sure that the bytes are there.
std::uint32_t Number(std::string_view bytes, std::size_t at, int size) {
  std::uint32_t number = 0;
  for (int i = size - 1; i >= 0; --i)
    number = number << 8 | static_cast<unsigned char>(bytes[at + static_cast<std::size_t>(i)]);
  return number;
}

}  // namespace

AudioClip::AudioClip() = default;
AudioClip::~AudioClip() = default;

AudioClip::AudioClip(std::string clipName, int rate, const std::vector<float>& values) : rate(rate) {
  name = std::move(clipName);
  samples.reserve(values.size());
  // Clamped first, as a louder value would overflow 16 bits. 1 becomes 32767 and -1 becomes
  // -32767.
  for (const float value : values)
    samples.push_back(static_cast<std::int16_t>(std::lrint(Clamp(value, -1.0f, 1.0f) * 32767)));
}

// A RIFF file is a list of chunks: four letters, a size, and that many bytes, padded to an even number.
void AudioClip::Read(std::string_view bytes) {
  if (bytes.size() < 12 || bytes.substr(0, 4) != "RIFF" || bytes.substr(8, 4) != "WAVE")
    throw std::runtime_error("is not a WAV file");
  bool hasFormat = false;
  for (std::size_t at = 12; at + 8 <= bytes.size();) {
    const std::string_view kind = bytes.substr(at, 4);
    // Cut to what the file still has, so a wrong size can't lead past the end and a file cut short
    // gives the samples it has.
    const std::size_t size = std::min<std::size_t>(Number(bytes, at + 4, 4), bytes.size() - at - 8);
    at += 8;
    if (kind == "fmt " && size >= 16) {
      if (Number(bytes, at + 2, 2) != 1 || Number(bytes, at + 14, 2) != 16)
        throw std::runtime_error("needs one channel of 16 bits");
      rate = static_cast<int>(Number(bytes, at + 4, 4));
      hasFormat = rate > 0;
    } else if (kind == "data" && hasFormat && size >= 2) {
      // An odd last byte is dropped: 7 bytes give 3 samples.
      samples.resize(size / 2);
      std::memcpy(samples.data(), bytes.data() + at, samples.size() * 2);
      return;
    }
    // A chunk of 5 bytes takes 6, so the next one begins at an even distance.
    at += size + size % 2;
  }
  throw std::runtime_error("has no samples");
}

ASSET(AudioClip);

}  // namespace Engine
