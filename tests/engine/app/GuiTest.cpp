// The immediate-mode GUI over a drawn frame.
#include <gtest/gtest.h>

#include "engine/app/Gui.h"
#include "engine/app/GuiPass.h"
#include "engine/canvas/Canvas.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/picture/Graphics.h"

namespace Engine {
namespace {

class Panel : public Component {
 public:
  int pressed = 0;
  float value = 0.5f;
  bool fails = false;
  std::shared_ptr<Texture> cover;
  void OnGui() override {
    // Fills the screen with the texture tinted red, which the failing-callback test looks for in
    // the first pixel.
    if (cover) Gui::DrawTexture({{0, 0}, Graphics::ScreenSize()}, *cover, {1, 0, 0});
    if (Gui::Begin("", {{10, 110}, {360, 280}})) {
      Gui::Line("筋力 MuscleWeight: 0.50");
      // Leaves OnGui with the window still open, because End below is skipped.
      if (fails) throw std::runtime_error("a callback that fails between Begin and End");
      if (Gui::Button("押す")) ++pressed;
      Gui::Slider("強さ", value, 0, 1);
    }
    // Stands outside the condition: End is called whether Begin returned true or false.
    Gui::End();
  }
};

class Finger : public Component, public IPointerDown {
 public:
  int downs = 0;
  void OnPointerDown(const PointerEvent&) override { ++downs; }
};

class GuiTest : public testing::Test {
 protected:
  GuiTest() {
    World::Reset();
    Graphics::SetScreenSize(400, 400);
    Graphics::Open(true);
    GuiPass::Install();
  }
  ~GuiTest() override {
    // The world goes first, so that the components and their textures are gone before the graphics
    // close.
    World::Reset();
    Graphics::Close();
  }
  static void Frame() {
    World::Frame(1.0f / 60);
    Graphics::DrawFrame();
  }
  static void Tap(Vec2 at) {
    // The pointer is moved to the place before it is pressed there, and each step gets a frame of
    // its own, as the GUI handles input frame by frame.
    for (const auto what : {Input::Pointer::Drag, Input::Pointer::Press, Input::Pointer::Release}) {
      Input::Feed(what, at);
      Frame();
    }
  }
};

TEST_F(GuiTest, BoxesAnswerFingersAndKeepThemFromTheGame) {
  Panel& panel = (new SceneObject("Panel"))->Add<Panel>();
  SceneObject& canvas = *new SceneObject("Canvas");
  canvas.Add<Canvas>();
  Image& ground = (new SceneObject("Ground", &canvas))->Add<Image>();
  ground.Area().Stretch();
  Finger& finger = ground.Owner().Add<Finger>();
  Frame();
  // The window reaches from y 110 to 390, so this point is 40 below its upper edge.
  Tap({35, 350});  // the button under the first line
  EXPECT_EQ(panel.pressed, 1);
  // Ground fills the canvas and lies under this point as well, but the window keeps the touch. At
  // (200, 50), below the window, the touch gets through to it.
  EXPECT_EQ(finger.downs, 0);
  Tap({200, 50});
  EXPECT_EQ(finger.downs, 1);
  if (const char* file = std::getenv("GUI_PICTURE")) Graphics::SavePicture(file);
}

TEST_F(GuiTest, AFailingCallbackLeavesTheOthersWhole) {
  Log::SetQuiet(true);
  Panel& failing = (new SceneObject("Failing"))->Add<Panel>();
  failing.fails = true;
  Panel& panel = (new SceneObject("Panel"))->Add<Panel>();
  panel.cover = Texture::White();
  // Two frames, since a window left open by the first could also spoil the next.
  Frame();
  Frame();
  Log::SetQuiet(false);
  const std::vector<std::uint8_t> pixels = Graphics::ReadPixels();
  // The first pixel is a corner outside the window. Red without green there means that the second
  // panel's cover was still drawn after the first panel had thrown.
  EXPECT_EQ(pixels[0], 255);
  EXPECT_EQ(pixels[1], 0);
  EXPECT_FALSE(Gui::Begin("outside of OnGui", {}));
  Gui::End();
}

}  // namespace
}  // namespace Engine
