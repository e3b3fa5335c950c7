/*
 * Throws bodies at the borders of what a camera sees and checks which are held in, which get out
 * and which are turned back. Each test makes the camera first, then the edges, and lets 0.1 s pass
 * before anything is thrown. Where a body ended up is judged by its place in the view or in the
 * world.
 */
#include <gtest/gtest.h>

#include "engine/core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/gimmicks/PictureEdges.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct PictureEdgesTest : testing::Test, NewWorld {};

TEST_F(PictureEdgesTest, KeepPeopleInThePictureAndNothingElse) {
  auto& camera = (new SceneObject("Camera"))->Add<Camera>();
  camera.Owner().SetPose({1, 2.5f, -10}, Euler(8, 20, 0));
  (new SceneObject("Level"))->Add<PictureEdges>();
  Pass(0.1f);

  for (const char* layer : {"Ragdoll", "Default"}) {
    const bool isPerson = layer == std::string_view("Ragdoll");
    for (const Vec3 way : {Vec3(1, 0, 0), Vec3(-1, 0, 0), Vec3(0, 0, 1), Vec3(0, 0, -1)}) {
      auto& thrown = *new SceneObject("Thrown");
      thrown.SetLayer(isPerson ? Layers::Named(layer) : Layers::Default);
      // The forward direction is flattened, so the camera's downward tilt doesn't lower the start;
      // it lies about 7 m ahead at camera height.
      thrown.SetPosition(camera.Owner().Position() + Flat(camera.Owner().Forward()) * 7.0f);
      thrown.Add<SphereCollider>().SetRadius(0.2f);
      auto& body = thrown.Add<Rigidbody>();
      body.SetUseGravity(false);
      body.SetVelocity(camera.Owner().Rotation() * way * 15.0f);
      // Unhindered, 1.5 s at 15 m/s are 22.5 m, enough to leave the picture on each of the four
      // sides.
      Pass(1.5f);
      const Vec3 seen = camera.WorldToViewport(thrown.Position());
      const bool isInside = seen.x > 0 && seen.x < 1 && seen.z > 1 && seen.z < 15;
      // Works both ways: a person must still be inside, and a thing on the default layer must have
      // got out.
      EXPECT_EQ(isInside, isPerson) << ToText(way) << " " << ToText(seen);
      DestroyNow(&thrown);
    }
  }
}

TEST_F(PictureEdgesTest, LetNoPlankLeanOnThem) {
  auto& camera = (new SceneObject("Camera"))->Add<Camera>();
  camera.Owner().SetPose({0, 2.5f, -10}, Euler(8, 0, 0));
  auto& floor = *new SceneObject("Floor");
  floor.SetPosition({0, -0.5f, 0});
  floor.Add<BoxCollider>().SetSize({40, 1, 40});
  auto& edges = (new SceneObject("Level"))->Add<PictureEdges>();
  edges.keepsThings = true;
  Pass(0.1f);
  const Collider* wall = edges.Owner().InChildren<BoxCollider>();
  auto& plank = *new SceneObject("Plank");
  plank.SetLayer(Layers::Named("Debris"));
  // Turned like the wall, the plank stands upright with its broad side to it, and would lean there
  // if the wall held it up.
  plank.SetPose({0, 1, -3}, wall->Owner().Rotation());
  plank.Add<BoxCollider>().SetSize({0.5f, 1.9f, 0.1f});
  plank.Add<Rigidbody>().SetVelocity(wall->Owner().Rotation() * Vec3(0, 0, -12));
  Pass(4);
  // The plank's long axis is its own up: 1 would be standing, 0 lying flat, and 0.3 is about 17
  // degrees off the floor.
  EXPECT_LT(std::abs((plank.Rotation() * Up).y), 0.3f);
}

TEST_F(PictureEdgesTest, TurnBackWhatIsLarge) {
  (new SceneObject("Camera"))->Add<Camera>();
  auto& edges = (new SceneObject("Level"))->Add<PictureEdges>();
  Pass(0.1f);
  const Vec3 middle{0, 0, 8}, outside{-12, 0, 8};
  // Within the picture a velocity comes back unchanged. Outside it is turned inwards, even when it
  // was zero.
  EXPECT_EQ(edges.TurnBack(middle, {-3, 0, 0}), Vec3(-3, 0, 0));
  EXPECT_GT(edges.TurnBack(outside, {-3, 0, 0}).x, 0);
  EXPECT_GT(edges.TurnBack(outside, Zero).x, 0) << "others have pushed it there";
}

TEST_F(PictureEdgesTest, LetWhoeverDrivesPassThem) {
  (new SceneObject("Camera"))->Add<Camera>();
  auto& level = *new SceneObject("Level");
  level.Add<PictureEdges>().keepsThings = true;
  Pass(0.1f);
  for (const bool passes : {false, true}) {
    auto& car = *new SceneObject("Car", &level);
    car.SetPosition({0, 0, 10});
    car.Add<SphereCollider>();
    auto& body = car.Add<Rigidbody>();
    body.SetUseGravity(false);
    body.SetVelocity({0, 0, 10});
    if (passes) PictureEdges::LetPass(body);
    Pass(1);
    // A free run goes from 10 to 20 in one second, so 18 tells the car that was let through from
    // the one that was held.
    EXPECT_EQ(car.Position().z > 18, passes);
    DestroyNow(&car);
  }
}

}  // namespace
}  // namespace Doduva
