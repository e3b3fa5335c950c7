/*
 * Puts a sign at the left edge, in the middle and at the right edge of the view, and checks that
 * it ends up wholly inside.
 */
#include "game/view/camera/StaysInPicture.h"

#include <gtest/gtest.h>

#include "engine/core/Assets.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Mesh.h"
#include "engine/picture/Renderer.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct StaysInPictureTest : testing::Test, NewWorld {};

TEST_F(StaysInPictureTest, MovesInWhatAnEdgeWouldCut) {
  auto& camera = (new SceneObject("Camera"))->Add<Camera>();
  // Half the width of the view at that distance: half its height there times the aspect.
  const float half = std::tan(camera.fieldOfView * 0.5f * DegToRad) * camera.Aspect() * 10;  // m, 10 m away
  for (const float side : {-1.0f, 0.0f, 1.0f}) {
    auto& sign = *new SceneObject("Sign");
    // At the sides the sign's centre lies right on the edge, so half of it would be cut off.
    sign.SetPosition({side * half, 0, 10});
    sign.Add<MeshRenderer>().mesh = Assets::Load<Mesh>("Meshes/NoSmoking");
    sign.Add<StaysInPicture>();
    Pass(0.1f);
    const Bounds shown = sign.Get<Renderer>()->WorldBounds();
    for (const float edge : {-1.0f, 1.0f}) EXPECT_LT(std::abs(shown.center.x + edge * shown.extents.x), half) << side;
    // What already fits must not move at all.
    if (side == 0) {
      EXPECT_EQ(sign.Position().x, 0);
    }
  }
}

}  // namespace
}  // namespace Doduva
