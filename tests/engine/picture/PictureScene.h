// A small scene that is drawn without a window, and its pixels.
#pragma once

#include <gtest/gtest.h>

#include "engine/core/World.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/Renderer.h"

namespace Engine {

class PictureTest : public ::testing::Test {
 protected:
  // Quality is shared by all tests, so it is set back before one sample per pixel is chosen, and
  // this happens before Open(). Where no context can be had, the test is skipped and camera stays
  // null. A black background without bloom lets an empty pixel read as exactly 0.
  void SetUp() override {
    World::Reset();
    Graphics::SetScreenSize(64, 64);
    Graphics::Quality() = {};
    Graphics::Quality().samples = 1;
    Graphics::Open(true);
    if (!Graphics::IsOpen()) GTEST_SKIP() << "no OpenGL ES 3 here";
    camera = &Make("Camera", {0, 0, -5}).Add<Camera>();
    camera->background = Color::Black;
    Look().bloom = 0;
  }
  void TearDown() override { World::Reset(); }

 public:
  // Nothing here deletes the object; the tests leave that to World::Reset() in TearDown().
  static SceneObject& Make(const char* name, Vec3 position = {}) {
    auto& object = *new SceneObject(name);
    object.SetPosition(position);
    return object;
  }
  static std::shared_ptr<Material> Plain(Color color, Blend blend = Blend::Opaque) {
    auto material = std::make_shared<Material>("Unlit");
    material->SetColor("_BaseColor", color);
    material->blend = blend;
    return material;
  }
  static MeshRenderer& Show(std::shared_ptr<Mesh> mesh, Vec3 position, std::shared_ptr<Material> material) {
    auto& renderer = Make("Shown", position).Add<MeshRenderer>();
    renderer.mesh = std::move(mesh);
    renderer.materials = {std::move(material)};
    return renderer;
  }

 protected:
  // The colour at a place counted from the upper left corner, each part 0..255.
  static glm::ivec3 Pixel(int x, int y) {
    const auto pixels = Graphics::ReadPixels();
    // 64 is the width that SetUp() chose, and a pixel takes 4 bytes. The middle (32, 32) starts at
    // byte (32 * 64 + 32) * 4 = 8320.
    const std::size_t at = (static_cast<std::size_t>(y) * 64 + static_cast<std::size_t>(x)) * 4;
    return {pixels[at], pixels[at + 1], pixels[at + 2]};
  }
  static glm::ivec3 Middle() { return Pixel(32, 32); }

  Camera* camera = nullptr;
};

}  // namespace Engine
