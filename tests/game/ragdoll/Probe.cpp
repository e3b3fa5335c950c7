/*
 * Lets a person of full and one of half size stand for thirty seconds, then prints how five of
 * their parts lie, turn and move; it expects nothing, so the rows must be read.
 */
#include <gtest/gtest.h>
#include "tests/game/ragdoll/Stage.h"
#include "engine/core/Log.h"
namespace Doduva::ActiveRagdoll {
TEST(Probe, All) {
  for (float size : {1.f, .5f}) {
    Stage stage;
    auto& p = stage.AddPerson({}, size);
    stage.Run(0.5f);
    p.EnsureDynamicMode();
    stage.Run(30);
    int i=0;
    // The count rises before it is printed, so the rows are numbered 1, 3, 5.
    stage.Run(2, [&]{ if (i++%2) return; printf("%3d ", i); for (int k : {0,7,8,11,12}) printf("| %d y %.4f z %.4f e %.2f w %.2f v %.3f ", k, p.Parts()[k].body->Position().y, p.Parts()[k].body->Position().z, p.Parts()[k].lastErrorDeg, Length(p.Parts()[k].body->AngularVelocity()), Length(p.Parts()[k].body->Velocity())); puts("");});
  }
}
}
