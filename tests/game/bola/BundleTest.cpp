// Several people bound by one throw.
#include <gtest/gtest.h>

#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/binding/RagdollBindable.h"
#include "game/bola/BindCluster.h"
#include "game/bola/BindClusterRegistry.h"
#include "game/flow/Level.h"
#include "game/flow/LevelFx.h"
#include "tests/game/bola/Yard.h"

namespace Doduva::Bola {
namespace {

// Builds a level in which several people can be bound by one throw. AddPerson collects them and
// Throw hands the whole list to the launcher, so everybody has to be added before it. The test
// then prints, step by step, where the middle of the rope lies on each body and how long that body
// is from hips to head.
struct BundleTest : testing::Test, Yard {
  SceneObject* root;
  Level* level;
  BolaLauncher* launcher;
  std::vector<RagdollBindable*> people;

  BundleTest() {
    root = new SceneObject("Level");
    level = &root->Add<Level>();
    level->wrapFxV2 = true;
    LevelFx::SetLevelRoot(root);
    launcher = &root->Add<BolaLauncher>();
    launcher->config = Assets::Load<BolaConfig>("Tuning/Bola");
  }
  RagdollBindable& AddPerson(Vec3 position, const char* look = "People/Person") {
    people.push_back(&Instantiate(*Assets::Template(look), position, Euler(0, 180, 0), root).Add<RagdollBindable>());
    return *people.back();
  }
  BolaView& Throw(float height = 900) {
    launcher->SetTargets({people.begin(), people.end()});
    Pass(0.1f);
    return *launcher->Launch(std::vector<Vec2>{{340, height}, {740, height}});
  }
};

TEST_F(BundleTest, Scratch) {
  AddPerson({-0.6f, 0, 0}, "People/Man");
  AddPerson({0, 0, 0.3f}, "People/Stickman");
  AddPerson({0.6f, 0, 0}, "People/Woman");
  BolaView& bola = Throw(920);
  BindCluster* cluster = nullptr;
  for (int i = 0; i < 160; ++i) {
    Pass(Step);
    // The cluster comes into being some time after the throw; it is looked for until found and
    // then kept.
    cluster = cluster ? cluster : root->InChildren<BindCluster>();
    if (!cluster || !bola.IsBaked()) continue;
    using Id = RagdollBindable::PartId;
    Vec3 hips{}, torso{}, head{}, lean{};
    const auto at = [](RagdollBindable* p, Id id) { return p->controller->Part(id)->body->Position(); };
    for (auto* p : people) hips += at(p, Id::Hips) / 3.0f, torso += at(p, Id::Torso) / 3.0f, head += at(p, Id::Head) / 3.0f;
    const auto frame = cluster->TryGetFollowTables()->frame;
    // Halfway between the first and the last row of the coil, measured along the axis of the
    // bundle.
    const float z = (frame.zRows->front() + frame.zRows->back()) / 2;
    fmt::print("{:3} ", i);
    for (auto* p : people) {
      const auto drawn = [&](Id id) { return p->controller->Part(id)->physBone->Position(); };
      // Heights of hips and head above that middle. With a = -0.2 and b = 0.6 the printed share is
      // 0.2 / 0.8 = 0.25: the rope's middle is a quarter of the way from hips to head.
      const float a = Dot(drawn(Id::Hips) - frame.basePoint, frame.axis) - z, b = Dot(drawn(Id::Head) - frame.basePoint, frame.axis) - z;
      fmt::print(" at {:.2f} of {:.2f} ", -a / (b - a), Distance(drawn(Id::Hips), drawn(Id::Head)));
    }
    fmt::print("\n");
  }
}

}  // namespace
}  // namespace Doduva::Bola
