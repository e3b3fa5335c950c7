// An empty scene for each test, things to put into it, and time stepped by hand.
#pragma once

#include <functional>
#include <vector>

#include <gtest/gtest.h>

#include "engine/core/World.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"

namespace Engine {

// Does what a test says, at any turn of the frame.
struct Script final : Component {
  // Each may stay empty; calling an empty std::function would throw, so every turn asks first.
  std::function<void()> step, frame, late;
  void OnPhysicsStep() override {
    if (step) step();
  }
  void OnFrame() override {
    if (frame) frame();
  }
  void OnLateFrame() override {
    if (late) late();
  }
};

// Remembers the contacts of the body beside it.
struct Witness final : Component {
  struct Seen {
    Ref<Collider> other;
    Ref<Rigidbody> body;
    Vec3 velocity{}, normal{};
    std::size_t points = 0;
    float impulse = 0;
  };
  std::vector<Seen> begins, stays, ends;
  std::function<void()> onFirst;
  // Copies what tests compare out of the contact. Only the first point's normal is kept, and a
  // contact without points gets Zero. The values must stand in the order of Seen's fields.
  static Seen Of(const Contact& contact) {
    return {contact.other,
            contact.otherBody,
            contact.relativeVelocity,
            contact.points.empty() ? Zero : contact.points[0].normal,
            contact.points.size(),
            contact.impulse};
  }
  void OnContactBegin(const Contact& contact) override {
    begins.push_back(Of(contact));
    // The exchange empties onFirst before the call, so it runs once even if it brings about
    // another contact. The contact is already in begins by then.
    if (onFirst) std::exchange(onFirst, nullptr)();
  }
  void OnContactStay(const Contact& contact) override { stays.push_back(Of(contact)); }
  void OnContactEnd(const Contact& contact) override { ends.push_back(Of(contact)); }
};

class Stage : public ::testing::Test {
 protected:
  static constexpr float Step = 0.02f;

  void SetUp() override { World::Reset(); }
  void TearDown() override { World::Reset(); }

  static void Steps(int count) {
    for (int i = 0; i < count; ++i) World::Frame(Step);
  }
  static SceneObject& Thing(Vec3 at, SceneObject* parent = nullptr) {
    auto& object = *new SceneObject("Thing", parent);
    object.SetPosition(at);
    return object;
  }
  // The position is the middle and the size is the full edge, not half of it.
  static BoxCollider& Box(Vec3 at, Vec3 size) {
    auto& box = Thing(at).Add<BoxCollider>();
    box.SetSize(size);
    return box;
  }
  // One metre thick and centred half a metre down, so its top is at y = 0.
  static BoxCollider& Floor() { return Box({0, -0.5f, 0}, {100, 1, 100}); }
  static Rigidbody& Ball(Vec3 at, float radius = 0.5f) {
    auto& object = Thing(at);
    auto& body = object.Add<Rigidbody>();
    object.Add<SphereCollider>().SetRadius(radius);
    return body;
  }
  // Here the collider is there before the body, in Ball the body comes first, so tests use both
  // orders.
  static Rigidbody& Crate(Vec3 at, Vec3 size = One) {
    auto& body = Box(at, size).Owner().Add<Rigidbody>();
    return body;
  }
  // Nothing but contacts and what the test sets should now change its motion. It hands back the
  // same body, so it can be wrapped around Ball or Crate.
  static Rigidbody& Floating(Rigidbody& body) {
    body.SetUseGravity(false);
    body.SetAngularDamping(0);
    return body;
  }
  static Script& When(SceneObject& object) { return object.Add<Script>(); }

  // The tolerance is for the distance between the points, not for each axis: 0.001 off on all
  // three makes 0.0017 and fails.
  static void ExpectNear(Vec3 actual, Vec3 expected, float tolerance = 1e-3f) {
    EXPECT_LE(Distance(actual, expected), tolerance)
        << "is (" << actual.x << ", " << actual.y << ", " << actual.z << "), not (" << expected.x << ", " << expected.y
        << ", " << expected.z << ")";
  }
  static void ExpectTurn(Quat actual, Quat expected, float degrees = 0.1f) {
    // The turn that leads from the expected rotation to the actual one. The length of its x, y, z
    // is the sine of half the angle: 10 degrees apart give 0.087, and twice the arcsine is 10
    // again. A quaternion and its negative count as the same turn, since the length has no sign.
    const Quat turn = Inverse(expected) * actual;
    // Rounding can bring the length just above 1, where asin gives no number.
    EXPECT_LE(2 * std::asin(std::min(1.0f, Length(Vec3(turn.x, turn.y, turn.z)))) * RadToDeg, degrees);
  }
};

}  // namespace Engine
