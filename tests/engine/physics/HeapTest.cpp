// What levels are full of: loose things that fly, roll, lie in heaps and come to rest.
#include "engine/base/Random.h"
#include "engine/picture/Mesh.h"
#include "tests/engine/physics/Stage.h"

namespace Engine {
namespace {

class HeapTest : public Stage {
 protected:
  static Rigidbody& Barrel(Vec3 at, float radius, float height) {
    auto& object = Thing(at);
    // The scale fits a cylinder mesh of radius 0.5 and height 2 to the wanted measures.
    object.SetLocalScale({radius * 2, height * 0.5f, radius * 2});
    auto& body = object.Add<Rigidbody>();
    object.Add<MeshCollider>().SetMesh(Mesh::Cylinder(), true);
    return body;
  }
  static Rigidbody& Roll(Vec3 at, float radius, float length) {  // lies along z
    auto& object = Thing(at);
    auto& body = object.Add<Rigidbody>();
    auto& capsule = object.Add<CapsuleCollider>();
    capsule.SetAxis(2);
    capsule.SetRadius(radius);
    capsule.SetHeight(length);
    return body;
  }
  // Reads the world bounds, so it holds for every shape and turn.
  static float Lowest(const Rigidbody& body) { return body.Owner().Get<Collider>()->WorldBounds().Min().y; }
};

TEST_F(HeapTest, WhatRollsStops) {
  for (const bool mesh : {false, true}) {
    // Clears the first round's floor and things, which would otherwise stand in the same places.
    World::Reset();
    if (mesh)
      Thing({}).Add<MeshCollider>().SetMesh(Mesh::Plane(), false);
    else
      Floor();
    auto& lying = Barrel({0, 0.1f, 2}, 0.1f, 0.3f);
    // Lays the barrel's axis along z, so that it rolls along x like the others.
    lying.SetRotation(AngleAxis(90, Right));
    const std::vector<Rigidbody*> things{&Ball({0, 0.25f, 0}, 0.25f), &Ball({0, 0.08f, 1}, 0.08f), &lying,
                                         &Roll({0, 0.1f, 3}, 0.1f, 0.5f)};
    Steps(5);
    for (Rigidbody* thing : things) thing->SetVelocity({0.5f, 0, 0});
    for (int i = 0; i < 200; ++i) {
      Steps(1);
      // Rolling resistance may only slow things: a push from the floor that added speed would show
      // here, whatever the end looks like.
      for (const Rigidbody* thing : things) ASSERT_LT(Length(thing->Velocity()), 0.51f) << i;
    }
    for (const Rigidbody* thing : things) {
      EXPECT_FALSE(thing->IsAwake());
      // It has to roll some way first, so that sticking to the spot doesn't pass for coming to
      // rest.
      EXPECT_GT(thing->Position().x, 0.08f);
    }
  }
}

TEST_F(HeapTest, ABallStillRollsDownASlope) {
  Floor().Owner().SetRotation(AngleAxis(-5, Forward));
  auto& ball = Ball({0, 0.3f, 0}, 0.25f);
  Steps(150);
  // A solid ball gains 5/7 of g * sin 5° a second, about 1.8 in 3 s. Resistance may take part of
  // that but must not hold the ball.
  EXPECT_GT(ball.Velocity().x, 0.8f);
}

TEST_F(HeapTest, BarrelsStandOnEachOther) {
  Floor();
  std::vector<Rigidbody*> pile;
  for (int i = 0; i < 4; ++i) pile.push_back(&Barrel({0, 0.2f + static_cast<float>(i) * 0.4f, 0}, 0.2f, 0.4f));
  Steps(100);
  for (std::size_t i = 0; i < pile.size(); ++i) {
    EXPECT_FALSE(pile[i]->IsAwake());
    // The centres belong at 0.2, 0.6, 1 and 1.4. The 2 cm hold for each from the ground up, so
    // sinking mustn't add up toward the top.
    ExpectNear(pile[i]->Position(), {0, 0.2f + static_cast<float>(i) * 0.4f, 0}, 0.02f);
  }
}

TEST_F(HeapTest, ThirtyThingsDroppedInAHeapComeToRest) {
  for (const int seed : {1, 2, 3}) {
    World::Reset();
    Random::Seed(seed);
    Floor();
    std::vector<Rigidbody*> heap;
    for (int i = 0; i < 30; ++i) {
      // Starting 0.3 apart in height, up to 9.2, they arrive one after another and hit a heap that
      // is still moving.
      const Vec3 at(Random::Range(-0.3f, 0.3f), 0.5f + static_cast<float>(i) * 0.3f, Random::Range(-0.3f, 0.3f));
      const float size = Random::Range(0.1f, 0.3f);
      Rigidbody& thing = i % 5 == 0   ? Crate(at, Vec3(size, size * 0.7f, size) * 1.5f)
                         : i % 5 == 1 ? Barrel(at, size / 2, size * 1.5f)
                         : i % 5 == 2 ? Ball(at, size / 2)
                         : i % 5 == 3 ? Roll(at, size / 3, size * 2)
                                      : Crate(at, {1.2f, 0.04f, 0.15f});  // a board
      thing.SetRotation(AngleAxis(Random::Range(0.0f, 360.0f), Random::OnUnitSphere()));
      // Up to forty times as heavy as its neighbour, and a heavy thing on a light one is the
      // hardest to bring to rest.
      thing.SetMass(Random::Range(0.5f, 20.0f));
      heap.push_back(&thing);
    }
    Steps(500);
    for (const Rigidbody* thing : heap) {
      EXPECT_FALSE(thing->IsAwake()) << seed;
      // Asleep isn't enough, as something pressed into the floor could sleep too; 2 cm is the most
      // it may sink.
      EXPECT_GT(Lowest(*thing), -0.02f) << seed;
    }
  }
}

}  // namespace
}  // namespace Engine
