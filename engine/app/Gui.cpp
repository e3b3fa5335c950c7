/*
 * Puts Dear ImGui behind a few functions that work only while World::Gui runs. GuiPass::Draw, an
 * overlay of Graphics, opens that span and closes it again. The first Gui::Begin in it starts the
 * library's frame, whose draw lists go to Graphics in DrawBoxes once World::Gui is done;
 * DrawTexture draws at once and so comes before the boxes. The library measures y from the top and
 * the engine from the bottom, so positions are turned over between them.
 */
#include "engine/app/Gui.h"

#include <imgui.h>

#include "engine/app/GuiPass.h"
#include "engine/canvas/CanvasSystem.h"
#include "engine/canvas/Glyphs.h"
#include "engine/core/Time.h"
#include "engine/core/World.h"
#include "engine/picture/Graphics.h"

namespace Engine {
namespace {

constexpr int OverlayOrder = 100;
constexpr float LetterSize = 16;  // pixels

struct Pass {
  bool isRunning = false;  // OnGui is being called
  bool hasBoxes = false;   // the library's frame has begun
  int openBoxes = 0;
  // Stays filled after the pass, until the next one begins, so that touches between two drawn
  // frames meet the boxes last shown.
  std::vector<Rect> boxes;  // of this pass; fingers on them are not the game's
};
Pass pass;

std::shared_ptr<Texture> MakeLetters() {
  ImFontAtlas& fonts = *ImGui::GetIO().Fonts;
  // Without a file the atlas falls back on the library's built-in font when its pixels are
  // fetched.
  if (const char* file = DefaultFontFile())
    fonts.AddFontFromFileTTF(file, LetterSize, nullptr, fonts.GetGlyphRangesJapanese());
  unsigned char* pixels = nullptr;
  int width = 0, height = 0;
  fonts.GetTexDataAsRGBA32(&pixels, &width, &height);
  auto texture = std::make_shared<Texture>(width, height);
  texture->linear = true;
  // Copied, as the buffer belongs to the atlas. The length is that of the texture's own pixels.
  texture->pixels.assign(pixels, pixels + texture->pixels.size());
  texture->Changed();
  return texture;
}

const Texture& Letters() {
  static const std::shared_ptr<Texture> letters = MakeLetters();
  return *letters;
}

void BeginBoxes() {
  // Only the first box of a pass goes on from here; a second NewFrame before Render would be an
  // error.
  if (std::exchange(pass.hasBoxes, true)) return;
  if (!ImGui::GetCurrentContext()) {
    ImGui::CreateContext();
    ImGui::GetIO().IniFilename = nullptr;
  }
  // Needs the context made above, and has to come before NewFrame, which wants a finished font
  // atlas.
  Letters();
  ImGuiIO& io = ImGui::GetIO();
  const Vec2 screen = Graphics::ScreenSize(), pointer = Input::PointerPosition();
  io.DisplaySize = {screen.x, screen.y};
  // The library demands a step above zero, which a first frame may not have.
  io.DeltaTime = std::max(Time::RealDelta(), 0.001f);
  io.MousePos = {pointer.x, screen.y - pointer.y};
  io.MouseDown[0] = Input::IsPointerDown();
  ImGui::NewFrame();
}

void DrawBoxes() {
  // Begin and End must be balanced before Render.
  for (; pass.openBoxes > 0; --pass.openBoxes) ImGui::End();  // of callbacks that failed in between
  ImGui::Render();
  const float top = Graphics::ScreenSize().y;
  std::vector<Graphics::FlatVertex> vertices;
  std::vector<std::uint32_t> triangles;
  const ImDrawData& data = *ImGui::GetDrawData();
  for (int i = 0; i < data.CmdListsCount; ++i) {
    const ImDrawList& list = *data.CmdLists[i];
    vertices.clear();
    for (const ImDrawVert& vertex : list.VtxBuffer) {
      const ImVec4 color = ImGui::ColorConvertU32ToFloat4(vertex.col);
      vertices.push_back(
          {{vertex.pos.x, top - vertex.pos.y}, {vertex.uv.x, vertex.uv.y}, {color.x, color.y, color.z, color.w}});
    }
    for (const ImDrawCmd& command : list.CmdBuffer) {
      triangles.clear();
      // Indices count from the command's first vertex: 5 with a VtxOffset of 100 is vertex 105 of
      // the list.
      for (unsigned n = 0; n < command.ElemCount; ++n)
        triangles.push_back(command.VtxOffset + list.IdxBuffer[static_cast<int>(command.IdxOffset + n)]);
      const ImVec4 cut = command.ClipRect;
      // ClipRect holds two corners, left, top, right, bottom. On a screen 960 high, a cut from 100
      // to 300 becomes a rect that starts at 660 and is 200 high.
      const Rect clip{{cut.x, top - cut.w}, {cut.z - cut.x, cut.w - cut.y}};
      if (!triangles.empty() && clip.size.x > 0 && clip.size.y > 0)
        Graphics::DrawFlat(vertices, triangles, &Letters(), &clip);
    }
  }
}

}  // namespace

// ---- The pass --------------------------------------------------------------------------------

void GuiPass::Install() {
  // The static makes it happen once in a program, however many runs call this; otherwise the
  // overlay would be added again.
  static const bool installed = [] {
    Graphics::AddOverlay(OverlayOrder, Draw);
    CanvasSystem::Get().SetCover([](Vec2 pixel) {
      return std::any_of(pass.boxes.begin(), pass.boxes.end(), [&](const Rect& box) { return box.Contains(pixel); });
    });
    return true;
  }();
  (void)installed;
}

void GuiPass::Draw() {
  pass.boxes.clear();
  pass.isRunning = true;
  World::Gui();
  pass.isRunning = false;
  // Clears the flag for the next pass; if no box was begun, the library has no frame to render.
  if (std::exchange(pass.hasBoxes, false)) DrawBoxes();
}

// ---- What OnGui calls ------------------------------------------------------------------------

void Gui::DrawTexture(Rect pixels, const Texture& texture, Color color) {
  if (!pass.isRunning) return;
  const Vec2 low = pixels.min, high = pixels.Max();
  const Graphics::FlatVertex corners[] = {
      {low, {0, 0}, color}, {{low.x, high.y}, {0, 1}, color}, {high, {1, 1}, color}, {{high.x, low.y}, {1, 0}, color}};
  const std::uint32_t triangles[] = {0, 1, 2, 2, 3, 0};
  Graphics::DrawFlat(corners, triangles, &texture);
}

bool Gui::Begin(std::string_view title, Rect pixels) {
  if (!pass.isRunning) return false;
  BeginBoxes();
  pass.boxes.push_back(pixels);
  // Counted even if the library then says that the box shows nothing, as it wants its End in that
  // case, too.
  ++pass.openBoxes;
  ImGui::SetNextWindowPos({pixels.min.x, Graphics::ScreenSize().y - pixels.Max().y});
  ImGui::SetNextWindowSize({pixels.size.x, pixels.size.y});
  // The library hides what follows ## but uses it to tell windows apart, so two boxes of one title
  // don't merge. The number is the box's place in the pass: the second is "Title##2".
  const std::string name = fmt::format("{}##{}", title, pass.boxes.size());
  const int plain = ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoCollapse |
                    ImGuiWindowFlags_NoSavedSettings;
  return ImGui::Begin(name.c_str(), nullptr, title.empty() ? plain | ImGuiWindowFlags_NoTitleBar : plain);
}

void Gui::Line(std::string_view text) {
  if (pass.openBoxes == 0) return;
  ImGui::PushTextWrapPos(0);
  // With the end given, the text needs no closing zero, and a % in it is not taken for a format.
  ImGui::TextUnformatted(text.data(), text.data() + text.size());
  ImGui::PopTextWrapPos();
}
bool Gui::Button(std::string_view text) { return pass.openBoxes > 0 && ImGui::Button(std::string(text).c_str()); }
bool Gui::Slider(std::string_view text, float& value, float low, float high) {
  return pass.openBoxes > 0 && ImGui::SliderFloat(std::string(text).c_str(), &value, low, high);
}
void Gui::End() {
  // Makes the End after a refused Begin harmless.
  if (pass.openBoxes == 0) return;
  --pass.openBoxes;
  ImGui::End();
}

}  // namespace Engine
