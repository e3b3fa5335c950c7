// A person on a floor, and a rope that winds round it as a thrown bola would have it.
#pragma once

#include <gtest/gtest.h>

#include "engine/base/Random.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/rope/coil/WrapCoverage.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollPart;
using PartId = RagdollBindable::PartId;

struct BindStage : testing::Test, ActiveRagdoll::Stage {
  BindStage() { Random::Seed(1); }

  RagdollBindable& AddTarget(Vec3 position = {}) { return AddPerson(position).Owner().Add<RagdollBindable>(); }

  // Heights of the coils over the floor, m. Winding takes half a second.
  void Wind(RagdollBindable& person, float low, float high) {
    person.OnBindStarted({0, low, 0.2f}, {0, 0, -6});
    for (int i = 1; i <= 25; ++i) {
      person.OnBindProgress(static_cast<float>(i) / 25);
      person.OnWrapCoverage(Coverage(low, high));
      World::Frame(Step);
    }
  }
  void Bind(RagdollBindable& person, float low, float high) {
    Wind(person, low, high);
    EndBind(person, low);
  }
  void EndBind(RagdollBindable& person, float low) {
    person.OnBindReactionCue();
    person.OnBound({0, low, 0.2f}, {0, 0, -6}, Up);
  }
  static Sim::WrapCoverage Coverage(float low, float high) {
    return {Sim::CylinderSurface(Zero, Up, 0.2f, 2), low, high, 1};
  }

  static const RagdollPart& Part(const RagdollBindable& person, PartId part) { return *person.controller->Part(part); }
  static float HeightOf(const RagdollBindable& person, PartId part) { return Part(person, part).body->Position().y; }
};

}  // namespace Doduva::Bola
