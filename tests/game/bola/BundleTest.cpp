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
  BolaView& bola = Throw(820);
  BindCluster* cluster = nullptr;
  for (int i = 0; i < 260; ++i) {
    Pass(Step);
    if (i % 20 == 0) for (auto* p : people) {
      using Id = RagdollBindable::PartId;
      fmt::print("   {} torso {:.2f} hips {:.2f} head {:.2f} arm {:.2f} leg {:.2f} balance {:.2f} y {:.2f}\n", p->Owner().Name(), p->GetBindTargetLevel(Id::Torso), p->GetBindTargetLevel(Id::Hips), p->GetBindTargetLevel(Id::Head), p->GetBindTargetLevel(Id::LeftUpperArm),
                 p->GetBindTargetLevel(Id::LeftUpperLeg), p->controller->BalanceAssist(), p->ClusterAnchorBody()->Position().y);
    }
    cluster = cluster ? cluster : root->InChildren<BindCluster>();
    if (!cluster) continue;
    float hips = 0, up = 0, com = 0; 
    for (auto* p : people) { hips += p->ClusterAnchorBody()->Position().y / 3; up += p->ClusterAnchorBody()->Velocity().y / 3; com += p->ClusterCenterOfMass().y / 3; }
    Vec3 c = *cluster->TryGetBundleCenterOfMass();
    Rigidbody* a = cluster->AnchorBody();
    fmt::print("{:3} {} prog {:.2f} com {:.3f} {:.3f} {:.3f} hips {:.3f} v {:.2f} | anchor {:.3f} v {:.2f} up {:.2f} | widest {:.2f} baked {}\n", i, cluster->JointsCreated(), cluster->PullProgress(), c.x, com, c.z, hips, up,
               a->Position().y, a->Velocity().y, cluster->Owner().Up().y, Distance(people[0]->ClusterAnchorBody()->Position(), people[2]->ClusterAnchorBody()->Position()), bola.IsBaked());
  }
}

}  // namespace
}  // namespace Doduva::Bola
