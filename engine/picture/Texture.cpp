/*
 * Reads PNG files into pixels of four bytes, lets single pixels be set, and writes PNG files. Read
 * stores the bottom row first and raises the version itself. Set doesn't, so call Changed once
 * after a batch of them. WritePng takes its first row as the top one.
 */
#include <png.h>

#include <cstring>
#include <stdexcept>

#include "engine/core/JsonFields.h"
#include "engine/picture/Material.h"
#include "engine/picture/Png.h"
#include "engine/services/Services.h"

namespace Engine {

ASSET(Texture);

// The pixels start as zeros, which is transparent black.
Texture::Texture(int width, int height)
    : width(width), height(height), pixels(static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4) {}

void Texture::Read(std::string_view bytes) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) throw std::runtime_error(image.message);
  // Only the header has been read so far, so an oversized picture is turned away before memory is
  // taken for its pixels. Leaving here needs png_image_free; png_image_finish_read frees by
  // itself, even when it fails.
  if (image.width > Limits::Pixels || image.height > Limits::Pixels) {
    png_image_free(&image);
    throw std::runtime_error(
        fmt::format("{} × {} pixels are too many: each side ends at {}", image.width, image.height, Limits::Pixels));
  }
  image.format = PNG_FORMAT_RGBA;
  // Read into a vector of its own, so that a failure leaves the texture as it was.
  std::vector<std::uint8_t> read(PNG_IMAGE_SIZE(image));
  // Negative below, the stride makes libpng fill the buffer from its end, so that y = 0 is the
  // bottom row.
  const auto row = static_cast<png_int_32>(PNG_IMAGE_ROW_STRIDE(image));
  if (!png_image_finish_read(&image, nullptr, read.data(), -row, nullptr))
    throw std::runtime_error(image.message);  // upwards
  width = static_cast<int>(image.width);
  height = static_cast<int>(image.height);
  pixels = std::move(read);
  mipmaps = true;
  Changed();
}

// Surfaces are tiled with what lies in Textures; pictures from elsewhere end at their edges.
void Texture::OnLoaded() { repeat = path.starts_with("Textures/"); }

void Texture::Set(int x, int y, Color color) {
  if (x < 0 || y < 0 || x >= width || y >= height) return;
  const float parts[] = {color.r, color.g, color.b, color.a};
  std::uint8_t* pixel =
      &pixels[(static_cast<std::size_t>(y) * static_cast<std::size_t>(width) + static_cast<std::size_t>(x)) * 4];
  // 0.2 is stored as 51, and 1.7 is clamped to 255.
  for (int i = 0; i < 4; ++i) pixel[i] = static_cast<std::uint8_t>(RoundToInt(Clamp01(parts[i]) * 255.0f));
}

void Texture::Changed() { ++version; }

std::shared_ptr<Texture> Texture::White() {
  // Made on the first call and then shared, so a change to it shows wherever it is used.
  static const auto white = [] {
    auto texture = std::make_shared<Texture>(1, 1);
    texture->name = "White";
    texture->Set(0, 0, Color());
    texture->Changed();
    return texture;
  }();
  return white;
}

bool WritePng(const std::string& file, int width, int height, const std::uint8_t* pixels) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(width);
  image.height = static_cast<png_uint_32>(height);
  image.format = PNG_FORMAT_RGBA;
  // An upper bound for the file's size; writing replaces it by the real one, to which the bytes
  // are then cut.
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  std::string bytes(size, 0);
  if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, pixels, 0, nullptr)) return false;
  bytes.resize(size);
  return Files::Write(file, bytes);
}

}  // namespace Engine
