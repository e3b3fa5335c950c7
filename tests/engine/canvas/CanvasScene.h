// An empty canvas on a screen of 1080 × 1920 pixels, and frames stepped by hand.
#pragma once

#include <gtest/gtest.h>

#include "engine/canvas/Canvas.h"
#include "engine/core/World.h"
#include "engine/picture/Graphics.h"

namespace Engine {

class CanvasScene : public testing::Test {
 protected:
  CanvasScene() : canvas((World::Reset(), SetScreen({1080, 1920}), (new SceneObject("Canvas"))->Add<Canvas>())) {}
  ~CanvasScene() override { World::Reset(); }

  static void SetScreen(Vec2 size) { Graphics::SetScreenSize(static_cast<int>(size.x), static_cast<int>(size.y)); }
  SceneObject& Make(const char* name, SceneObject* parent = nullptr) {
    return *new SceneObject(name, parent ? parent : &canvas.Owner());
  }
  static void Frame(float seconds = 1.0f / 60) { World::Frame(seconds); }

  Canvas& canvas;
};

}  // namespace Engine
