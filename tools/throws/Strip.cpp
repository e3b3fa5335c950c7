/*
 * Add draws the scene, cuts out a piece round a point and keeps it at half size; Save then joins
 * the pieces from left to right in the order they were added.
 */
#include "tools/throws/Strip.h"

#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/Png.h"

using namespace Engine;

namespace {
constexpr int TileWidth = 220, TileHeight = 300, Finer = 2;
constexpr std::size_t Bytes = 4;  // of a pixel
}  // namespace

// The colours of some pixels are mixed to one.
void Strip::Add(Vec3 middle) {
  Graphics::DrawFrame();
  const std::vector<std::uint8_t> screen = Graphics::ReadPixels();
  const Vec3 at = Camera::Main()->WorldToScreen(middle);
  // The piece is 440 by 600 pixels and is pushed back inside the screen at its edges: a point at x
  // = 100 would start it at -120, so it starts at 0.
  const int left = Clamp(RoundToInt(at.x) - TileWidth * Finer / 2, 0, Width - TileWidth * Finer);
  // The height is turned over, as the point counts from the bottom and the rows from the top.
  const int top = Clamp(Height - RoundToInt(at.y) - TileHeight * Finer / 2, 0, Height - TileHeight * Finer);
  std::vector<std::uint8_t>& tile = tiles_.emplace_back();
  for (int y = 0; y < TileHeight; ++y)
    for (int x = 0; x < TileWidth; ++x)
      for (std::size_t part = 0; part < Bytes; ++part) {
        // Four values of at most 255 add up to 1020, too much for a byte.
        int sum = 0;
        for (int i = 0; i < Finer * Finer; ++i)
          sum += screen[static_cast<std::size_t>((top + y * Finer + i / Finer) * Width + left + x * Finer + i % Finer) *
                            Bytes +
                        part];
        tile.push_back(static_cast<std::uint8_t>(sum / (Finer * Finer)));
      }
}

void Strip::Save(const std::string& file) const {
  if (tiles_.empty()) return;
  constexpr std::size_t Row = TileWidth * Bytes;
  std::vector<std::uint8_t> all;
  // A picture is stored in whole rows, so row y of each tile comes before row y + 1 of the first.
  for (std::size_t y = 0; y < TileHeight; ++y)
    for (const auto& tile : tiles_) {
      const auto row = tile.begin() + static_cast<std::ptrdiff_t>(y * Row);
      all.insert(all.end(), row, row + Row);
    }
  WritePng(file, static_cast<int>(tiles_.size()) * TileWidth, TileHeight, all.data());
}
