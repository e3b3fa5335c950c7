/*
 * Takes a picture of the scene without its background. The scene is drawn on black and then on
 * white, larger than wanted; the two drawings give a layer of colour and alpha, an outline may be
 * laid behind it, and the layer is averaged down and written as a PNG. Colours stay multiplied by
 * their alpha until the averaging is done, so empty pixels add no dark fringe. The screen size and
 * the camera's background stay changed afterwards.
 */
#include "tools/sheet/Cutout.h"

#include <vector>

#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/Png.h"

using namespace Engine;

namespace {

constexpr int Finer = 4;  // it is drawn so many times larger

struct Layer {  // colours times their alpha, 0..1
  int width, height;
  std::vector<Vec4> pixels;
  Vec4& At(int x, int y) { return pixels[static_cast<std::size_t>(y * width + x)]; }
};

std::vector<std::uint8_t> Draw(Camera& camera, Color background) {
  camera.background = background;
  Graphics::DrawFrame();
  return Graphics::ReadPixels();
}

Layer CutOut(Camera& camera, int width, int height) {
  Graphics::SetScreenSize(width, height);
  const std::vector<std::uint8_t> onBlack = Draw(camera, Color::Black), onWhite = Draw(camera, Color::White);
  const auto difference = [&](std::size_t i) { return static_cast<float>(onWhite[i * 4 + 1] - onBlack[i * 4 + 1]); };
  const float nothing = std::max(difference(0), 1.0f);  // a corner is empty
  Layer layer{width, height, std::vector<Vec4>(static_cast<std::size_t>(width * height))};
  for (std::size_t i = 0; i < layer.pixels.size(); ++i) {
    // On black a pixel shows its colour times alpha, which is what Layer holds. On white the rest,
    // 1 - alpha, is added: 60 against 188 with a corner of 255 gives 128 / 255, so alpha is about
    // 0.5.
    const Vec4 color{onBlack[i * 4], onBlack[i * 4 + 1], onBlack[i * 4 + 2], 0};
    layer.pixels[i] = color / 255.0f + Vec4(0, 0, 0, 1 - Clamp01(difference(i) / nothing));
  }
  return layer;
}

// Lays a disc of that radius behind every pixel at an edge.
void Outline(Layer& layer, int radius, Color color) {
  // The discs go into a second layer, as isSolid must go on seeing the picture without them.
  Layer behind{layer.width, layer.height, std::vector<Vec4>(layer.pixels.size())};
  const auto isSolid = [&](int x, int y) {
    return x >= 0 && y >= 0 && x < layer.width && y < layer.height && layer.At(x, y).w > 0.5f;
  };
  for (int y = 0; y < layer.height; ++y)
    for (int x = 0; x < layer.width; ++x) {
      if (!isSolid(x, y)) continue;
      behind.At(x, y) = {color.r, color.g, color.b, 1};
      if (isSolid(x - 1, y) && isSolid(x + 1, y) && isSolid(x, y - 1) && isSolid(x, y + 1)) continue;
      for (int v = std::max(y - radius, 0); v <= std::min(y + radius, layer.height - 1); ++v)
        for (int u = std::max(x - radius, 0); u <= std::min(x + radius, layer.width - 1); ++u)
          if ((u - x) * (u - x) + (v - y) * (v - y) <= radius * radius)
            behind.At(u, v) = {color.r, color.g, color.b, 1};
    }
  for (std::size_t i = 0; i < layer.pixels.size(); ++i) layer.pixels[i] += behind.pixels[i] * (1 - layer.pixels[i].w);
}

}  // namespace

bool SaveCutout(const std::string& file, Camera& camera, int width, int height, float outline, Color outlineColor) {
  Layer layer = CutOut(camera, width * Finer, height * Finer);
  if (outline > 0) Outline(layer, RoundToInt(outline * Finer), outlineColor);

  std::vector<std::uint8_t> pixels;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      Vec4 sum{};
      for (int i = 0; i < Finer * Finer; ++i) sum += layer.At(x * Finer + i % Finer, y * Finer + i / Finer);
      sum /= Finer * Finer;
      // PNG holds colours not multiplied by alpha: a half-covered white pixel averages to 0.5 in
      // all four parts and is written as white at half alpha.
      const Vec4 color = sum.w > 0 ? Vec4(Vec3(sum) / sum.w, sum.w) : Vec4();
      for (int part = 0; part < 4; ++part)
        pixels.push_back(static_cast<std::uint8_t>(RoundToInt(Clamp01(color[part]) * 255)));
    }
  return WritePng(file, width, height, pixels.data());
}
