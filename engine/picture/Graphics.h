// The picture as a whole: its size, its cost, and passes that the game adds.
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Maths.h"

namespace Engine {

class Camera;
class Material;
class Texture;

struct GraphicsQuality {
  int samples = 4;            // per pixel: 1, 2 or 4
  float renderScale = 1;      // of the screen's size
  int shadowSize = 2048;      // pixels
  float shadowDistance = 40;  // m
  int shadowCascades = 1;     // kept for those who set it: one map that fits what is in sight serves all distances
  bool hdr = true;
  int targetFrameRate = 60;
  int verticalSync = 1;
};

// What one mesh, or else one object, adds to a picture.
struct PictureCost {
  std::string what, where;  // the mesh; the first object that shows it
  int copies = 0, drawCalls = 0;
  int triangles = 0, shadowTriangles = 0;
  float nearest = Infinity;  // m from the viewer
};

namespace Graphics {

GraphicsQuality& Quality();
Vec2 ScreenSize();  // pixels
void SetScreenSize(int width, int height);
Rect SafeArea();                // pixels from the lower left corner, without cut-outs
void SetSafeArea(Rect pixels);  // until the screen's size changes
int RefreshRate();              // of the display, 1/s
void SetRefreshRate(int perSecond);
bool IsOpen();  // false in tests without a picture
bool CanHdr();  // the device keeps colours above 1

// Drawn after the transparent things and before the canvas, in order of their numbers, while they want to.
class Pass {
 public:
  virtual ~Pass() = default;
  virtual bool IsWanted(const Camera& camera) = 0;
  virtual void Draw(const Camera& camera) = 0;  // with the functions below
};
void AddPass(int order, std::shared_ptr<Pass> pass);
void RemovePass(const Pass* pass);
// Both leave out where a solid thing of the spared layers is seen.
void FillScreen(const Material& material, unsigned sparedLayers = 0);  // one triangle over everything
void DrawWith(unsigned renderLayers, const Material& material,
              unsigned sparedLayers = 0);          // every visible renderer that has the bit
void DrawTransparentAgain(unsigned renderLayers);  // with their own materials; they can't be spared

// Over the finished picture, lower orders first: the final framebuffer is bound, its colours are gamma, there is no
// depth. The canvas is 0, the GUI 100. An overlay may use OpenGL directly; the engine sets what it needs anew.
void AddOverlay(int order, std::function<void()> draw);
// For overlays: triangles in pixels from the lower left corner, both sides seen, gamma colours times the texture,
// blended by alpha and cut to a rectangle of pixels.
struct FlatVertex {
  Vec2 position{}, uv{};
  Color color;
};
void DrawFlat(std::span<const FlatVertex> vertices, std::span<const std::uint32_t> triangles,
              const Texture* texture = nullptr, const Rect* clip = nullptr);

// The program's side.
void Open(bool offscreen);  // on the thread that draws: in its current context, or offscreen in one of its own
void DrawFrame();           // scene, passes, canvas and GUI
std::vector<std::uint8_t> ReadPixels();     // RGBA, rows from the top, of the last frame
bool SavePicture(const std::string& file);  // as PNG
void Close();

struct Counts {
  int drawCalls = 0, triangles = 0;
};
Counts LastFrame();
std::vector<PictureCost> CostsOfLastFrame();  // the dearest first; only before anything in the scene changes

}  // namespace Graphics
}  // namespace Engine
