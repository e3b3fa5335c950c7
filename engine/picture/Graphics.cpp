/*
 * Holds the one open Device and draws whole frames with it. DrawFrame has Frame paint the scene,
 * calls the passes in between, and then draws the overlays over the result, on the window or on an
 * offscreen target. Passes draw through FillScreen and DrawWith, overlays through DrawFlat. Screen
 * size, passes and overlays live outside the Device, so they can be set before Open and outlast
 * Close. While nothing is open, the drawing functions return at once and the reading ones give
 * empty results.
 */
#include "engine/picture/Graphics.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "engine/core/Log.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Context.h"
#include "engine/picture/Frame.h"
#include "engine/picture/Png.h"

namespace Engine::Graphics {

namespace {

// An entry of the sorted lists of passes and overlays; Insert keeps them sorted.
template <class What>
struct Ordered {
  int order;
  What what;
};

// Everything that needs a context; gone when it closes.
struct Device {
  // These members free their OpenGL names when the Device goes, so that has to happen while the
  // session still stands.
  Frame frame;
  Target screen;  // instead of a window
  // Carries the texture of a camera that doesn't paint to the screen.
  Gl::Framebuffer cameraTarget;
  GLint window = 0;  // the framebuffer that the window shows
  bool isOffscreen = false, canHdr = false;
  // Bound by FillScreen as well, which draws three vertices without sending any.
  Gl::VertexArray flatArray;
  Gl::Buffer flatVertices, flatTriangles;
  // 0 until DrawFlat first runs in this context.
  GLuint flatProgram = 0;
};

std::unique_ptr<Device> open;
// Counts up and is never set back, so a name from a closed context can't pass for one of the
// current.
int sessions = 0;
int screenWidth = 1080, screenHeight = 1920, refreshRate = 60;
// Empty means that the whole screen may be used.
std::optional<Rect> safeArea;
std::vector<Ordered<std::shared_ptr<Pass>>> passes;
// Made at the first call, because the order in which static objects of different sources are built
// isn't fixed.
std::vector<Ordered<std::function<void()>>>& AllOverlays() {  // static objects of other sources add theirs
  static std::vector<Ordered<std::function<void()>>> overlays;
  return overlays;
}

template <class What>
void Insert(std::vector<Ordered<What>>& list, int order, What what) {
  // Finds the first entry with a higher number, so equal ones keep the order in which they came: a
  // new 10 in 0, 10, 20 lands before the 20.
  const auto after = std::upper_bound(list.begin(), list.end(), order,
                                      [](int value, const auto& entry) { return value < entry.order; });
  list.insert(after, {order, std::move(what)});
}

// Without a graphics chip a window shows plainer pictures, twice as many.
void SpareProcessor() {
  const auto* renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  // Mesa's software renderer reports this name.
  if (!renderer || !std::strstr(renderer, "llvmpipe")) return;
  Quality().samples = 1;
  Quality().shadowSize = 1024;
}

// Requires an open Device; callers check that first.
GLuint Screen() { return open->isOffscreen ? open->screen.framebuffer.Get() : static_cast<GLuint>(open->window); }

}  // namespace

GraphicsQuality& Quality() {
  static GraphicsQuality quality;
  return quality;
}
Vec2 ScreenSize() { return {screenWidth, screenHeight}; }
void SetScreenSize(int width, int height) {
  // The same size again keeps the safe area; a new one drops it below, since it was measured in
  // the old pixels.
  if (width == screenWidth && height == screenHeight) return;
  screenWidth = std::max(1, width);
  screenHeight = std::max(1, height);
  safeArea.reset();
}
Rect SafeArea() { return safeArea.value_or(Rect{{0, 0}, ScreenSize()}); }
void SetSafeArea(Rect pixels) { safeArea = pixels; }
int RefreshRate() { return refreshRate; }
void SetRefreshRate(int perSecond) { refreshRate = perSecond; }
bool IsOpen() { return open != nullptr; }
bool CanHdr() { return open && open->canHdr; }

void AddPass(int order, std::shared_ptr<Pass> pass) { Insert(passes, order, std::move(pass)); }
void RemovePass(const Pass* pass) {
  // Compares addresses, and a pass that isn't in the list changes nothing.
  std::erase_if(passes, [&](const auto& entry) { return entry.what.get() == pass; });
}
void AddOverlay(int order, std::function<void()> draw) { Insert(AllOverlays(), order, std::move(draw)); }

void FillScreen(const Material& material, unsigned sparedLayers) {
  if (!open) return;
  UseMaterial(material, Gl::FullScreen);
  // Set for this one triangle and cleared after it, or later draws would leave out the same
  // layers.
  DrawList::Spare(sparedLayers);
  glDisable(GL_CULL_FACE);
  glDisable(GL_DEPTH_TEST);
  glBindVertexArray(open->flatArray.Get());
  glDrawArrays(GL_TRIANGLES, 0, 3);
  DrawList::Spare(0);
  glEnable(GL_DEPTH_TEST);
}
void DrawWith(unsigned renderLayers, const Material& material, unsigned sparedLayers) {
  if (open) open->frame.List().DrawWith(renderLayers, material, sparedLayers);
}
void DrawTransparentAgain(unsigned renderLayers) {
  if (open) open->frame.List().DrawTransparentAgain(renderLayers);
}

// ---- The program's side ------------------------------------------------------------------------

void Open(bool offscreen) {
  if (open) return;
  // After a failure open stays null, and the program runs on without pictures.
  if (offscreen && !OpenOffscreenContext()) {
    Log::Warning("There is no OpenGL ES 3 here; nothing is drawn");
    return;
  }
  // Comes before the Device, since names note the session in which they are made.
  Gl::SetSession(++sessions);
  // At the program's end the driver may be gone before the last meshes are; nothing needs to be freed then.
  [[maybe_unused]] static const int atEnd = std::atexit([] { Gl::SetSession(0); });
  open = std::make_unique<Device>();
  open->isOffscreen = offscreen;
  if (!offscreen) SpareProcessor();
  // The window's framebuffer isn't number 0 on every platform, so the one bound at this moment is
  // remembered.
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &open->window);
  const auto* extensions = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
  // OpenGL ES 3.0 itself can't paint into float colours; one of these extensions has to allow it.
  open->canHdr = extensions && (std::strstr(extensions, "GL_EXT_color_buffer_half_float") ||
                                std::strstr(extensions, "GL_EXT_color_buffer_float"));
}

// The order matters: programs and the Device's names are freed while context and session stand,
// then the session becomes 0, and an offscreen context goes last. Meshes that live on hold names
// that no longer count and are made anew after the next Open.
void Close() {
  if (!open) return;
  // Kept aside, because the Device that knows it is gone by the time it is needed.
  const bool wasOffscreen = open->isOffscreen;
  Gl::ForgetPrograms();
  open.reset();
  Gl::SetSession(0);
  if (wasOffscreen) CloseOffscreenContext();
}

void DrawFrame() {
  if (!open) return;
  // Asked at every frame, so the offscreen picture follows SetScreenSize.
  if (open->isOffscreen) open->screen.Resize(screenWidth, screenHeight, GL_RGBA8, 0);
  const auto drawPasses = [](const Camera& camera) {
    // Goes through a copy, so a pass may add or remove passes while it draws, and one just removed
    // lives until the loop ends.
    for (const auto& pass : std::vector(passes))
      if (pass.what->IsWanted(camera)) pass.what->Draw(camera);
  };
  const Camera* camera = Camera::Main();
  if (camera && camera->target) {
    const Texture& target = *camera->target;
    // Sent before it is attached, so that the texture exists with its size when the framebuffer
    // takes it.
    const GLuint name = Gl::Send(target);
    glBindFramebuffer(GL_FRAMEBUFFER, open->cameraTarget.Get());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
    open->frame.Paint(open->cameraTarget.Get(), target.width, target.height, drawPasses);
    // The scene went into the texture, so the screen is cleared to black; otherwise overlays would
    // lie on whatever was there.
    glBindFramebuffer(GL_FRAMEBUFFER, Screen());
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
  } else {
    open->frame.Paint(Screen(), screenWidth, screenHeight, drawPasses);
  }
  for (const auto& overlay : AllOverlays()) {
    // Set again for each overlay, as the one before may have changed any of it.
    glBindFramebuffer(GL_FRAMEBUFFER, Screen());
    glViewport(0, 0, screenWidth, screenHeight);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_BLEND);
    // Alpha is added up separately: 0.5 over 0.5 gives 0.75. With the colours' factors it would
    // stay 0.5.
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    overlay.what();
  }
  // A clip left by the last overlay would also cut the clearing of the next frame.
  glDisable(GL_SCISSOR_TEST);
}

std::vector<std::uint8_t> ReadPixels() {
  if (!open) return {};
  const std::size_t row = static_cast<std::size_t>(screenWidth) * 4;
  std::vector<std::uint8_t> upwards(row * static_cast<std::size_t>(screenHeight)), pixels(upwards.size());
  glBindFramebuffer(GL_READ_FRAMEBUFFER, Screen());
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glReadPixels(0, 0, screenWidth, screenHeight, GL_RGBA, GL_UNSIGNED_BYTE, upwards.data());
  // OpenGL's first row is the lowest. With three rows, row 0 of the result comes from row 2.
  for (std::size_t y = 0; y < static_cast<std::size_t>(screenHeight); ++y)
    std::copy_n(&upwards[(static_cast<std::size_t>(screenHeight) - 1 - y) * row], row, &pixels[y * row]);
  return pixels;
}

bool SavePicture(const std::string& file) {
  const std::vector<std::uint8_t> pixels = ReadPixels();
  // No pixels means that nothing is open, and no file is written then.
  return !pixels.empty() && WritePng(file, screenWidth, screenHeight, pixels.data());
}

Counts LastFrame() { return open ? Counts{open->frame.List().drawCalls, open->frame.List().triangles} : Counts{}; }
std::vector<PictureCost> CostsOfLastFrame() { return open ? open->frame.List().Costs() : std::vector<PictureCost>{}; }

// ---- Overlays ----------------------------------------------------------------------------------

void DrawFlat(std::span<const FlatVertex> vertices, std::span<const std::uint32_t> triangles, const Texture* texture,
              const Rect* clip) {
  // Draws at once into the bound framebuffer with the blending that is set; a call without
  // triangles changes no state.
  if (!open || triangles.empty()) return;
  // The two attributes below read a vertex as two groups of four floats, which holds just while
  // nothing lies between the members.
  static_assert(sizeof(FlatVertex) == 32);
  // Bound before the pointers and the index buffer are set, since the vertex array remembers both.
  glBindVertexArray(open->flatArray.Get());
  if (!open->flatProgram) {
    const Shader flat = Shader::Parse("Flat", Assets::Text("Shaders/Engine/Flat.glsl"));
    const std::string header = "#version 300 es\nprecision highp float;\n";
    open->flatProgram = Gl::Link(header + flat.common + flat.vertex, header + flat.common + flat.pixel, "Flat");
    glBindBuffer(GL_ARRAY_BUFFER, open->flatVertices.Get());
    // Position and uv travel together as one attribute of four floats.
    glVertexAttribPointer(0, 4, GL_FLOAT, GL_FALSE, sizeof(FlatVertex), nullptr);
    glVertexAttribPointer(1, 4, GL_FLOAT, GL_FALSE, sizeof(FlatVertex),
                          reinterpret_cast<const void*>(offsetof(FlatVertex, color)));
    glEnableVertexAttribArray(0);
    glEnableVertexAttribArray(1);
  }
  glUseProgram(open->flatProgram);
  const GLuint name = texture ? Gl::Send(*texture) : Gl::BuiltTexture("white");  // sending may use another place
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, name);
  glUniform2f(glGetUniformLocation(open->flatProgram, "eSize"), static_cast<float>(screenWidth),
              static_cast<float>(screenHeight));
  // A texture stored as sRGB arrives linear in the shader, while overlays work in gamma colours;
  // the 1 tells the shader so. Without a texture it is 0.
  glUniform1f(glGetUniformLocation(open->flatProgram, "eIsLinear"), texture && !texture->linear ? 1.0f : 0.0f);
  if (clip) {
    // Rounded outward, so pixels cut in part still show: from 10.4 to 20.2 becomes 10 to 21, a
    // width of 11. The max below turns an inverted clip into an empty one, as OpenGL refuses
    // negative sizes.
    const Vec2 low = glm::floor(clip->min), high = glm::ceil(clip->Max());
    glEnable(GL_SCISSOR_TEST);
    glScissor(static_cast<int>(low.x), static_cast<int>(low.y), std::max(0, static_cast<int>(high.x - low.x)),
              std::max(0, static_cast<int>(high.y - low.y)));
  } else {
    glDisable(GL_SCISSOR_TEST);
  }
  glBindBuffer(GL_ARRAY_BUFFER, open->flatVertices.Get());
  // New storage for each call, so that draws still waiting in the driver keep their own data.
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size_bytes()), vertices.data(), GL_STREAM_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, open->flatTriangles.Get());
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(triangles.size_bytes()), triangles.data(),
               GL_STREAM_DRAW);
  glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(triangles.size()), GL_UNSIGNED_INT, nullptr);
}

}  // namespace Engine::Graphics
