// The stunt yard's ten barrels: one is bound with two men, and each lights only the next.
#include <map>

#include <gtest/gtest.h>

#include "engine/app/TouchScript.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/flow/GameManager.h"
#include "game/things/explosive/BindExplosive.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

// Plays the real level inside the whole game, from the finger's stroke to the last blast. Begin
// starts each play anew, and yard is the parent of the barrels in the play that runs.
struct BarrelRowTest : testing::Test, WholeGame {
  SceneObject* yard = nullptr;

  // Everything is seeded before the scene is made, so a seed gives the same play again. onlyLevel
  // must be set before the first frame, and the barrels can be found only after some frames have
  // run. The reset makes pointers from the play before worthless.
  void Begin(int seed) {
    World::Reset();
    Random::Seed(seed);
    Random::SetClockSeed(seed);
    Instantiate(*Assets::Template("Scenes/Game")).InChildren<GameManager>()->onlyLevel =
        Assets::Template("Levels/Level_035_StuntYard");
    Pass(0.1f);
    yard = FindObject("Barrel 1")->Parent();
  }
  // Gathered afresh on each call, because bodies may turn from kinematic to loose as the play goes
  // on.
  std::vector<Rigidbody*> Loose() const {
    std::vector<Rigidbody*> bodies = yard->AllInChildren<Rigidbody>();
    std::erase_if(bodies, [](const Rigidbody* body) { return body->IsKinematic(); });
    return bodies;
  }
  // Asks whether the body's centre of mass lies inside something fixed. Colliders with a body of
  // their own don't count, nor do those that exclude the layer of this body and so wouldn't stop
  // it.
  static bool IsInWall(const Rigidbody& body) {
    std::array<Collider*, 64> room;
    return std::ranges::any_of(Physics::OverlapSphere(room, body.WorldCenterOfMass(), 0.01f), [&](const Collider* met) {
      const bool isStopped = !(met->ExcludedLayers() >> body.Owner().Layer() & 1u);
      return !met->Body() && isStopped;
    });
  }
};

TEST_F(BarrelRowTest, EachLightsOnlyTheNextAndNobodyEndsInAWall) {
  constexpr float step = 0.02f;
  const struct {
    int seed, width, height;  // pixels
    float stroke;             // share of the height
  } plays[] = {{1, 1080, 1920, 0.304f},
               {2, 1080, 2340, 0.33f},
               {3, 1536, 2048, 0.27f},
               {4, 1920, 1080, 0.304f},
               {5, 2340, 1080, 0.36f}};
  for (const auto& play : plays) {
    SCOPED_TRACE(play.seed);
    Graphics::SetScreenSize(play.width, play.height);
    Begin(play.seed);
    // All three lines share one height, so the finger draws a level stroke from 0.15 to 0.85
    // across the screen, between 1 s and 1.3 s.
    TouchScript finger(fmt::format("1 press 0.15 {0}\n1.1 drag 0.4 {0}\n1.3 release 0.85 {0}\n", play.stroke));
    std::vector<std::pair<std::string, float>> blasts;  // whose, and when
    for (BindExplosive* barrel : yard->AllInChildren<BindExplosive>())
      barrel->Exploded().Add([&, barrel](Vec3) { blasts.emplace_back(barrel->Owner().Name(), Time::Now()); });
    std::map<std::string, float> stood, rise;  // m: how high each crate stands, and flies above that
    // 11 / 0.02 may come out slightly off 550, hence the rounding.
    for (int i = 0; i < RoundToInt(11 / step); ++i) {
      finger.Feed(static_cast<float>(i) * step);
      World::Frame(step);
      for (const Rigidbody* body : Loose()) {
        const std::string& name = body->Owner().Name();
        const float height = body->Position().y;
        ASSERT_LT(Length(body->Velocity()), 20) << name;
        ASSERT_LT(height, 8) << name;
        if (name.starts_with("Crate"))
          rise[name] = std::max(rise[name], height - stood.emplace(name, height).first->second);
      }
    }

    ASSERT_EQ(blasts.size(), 10u);
    float last = 0;
    // The blasts are listed as they happened, so counting up the names checks both the order and
    // that none is skipped.
    for (int number = 1; const auto& [barrel, time] : blasts) {
      EXPECT_EQ(barrel, fmt::format("Barrel {}", number++));
      // exchange hands back the time of the blast before and stores this one for the next round.
      // The first blast is compared with 0.
      EXPECT_GT(time - std::exchange(last, time), 0.5f) << "seen and heard apart";
    }
    EXPECT_EQ(rise.size(), 4u);
    for (const auto& [crate, height] : rise) EXPECT_GT(height, 0.6f) << crate << " doesn't fly";
    for (const Rigidbody* body : Loose()) {
      EXPECT_GT(body->WorldCenterOfMass().y, 0) << body->Owner().Name();
      EXPECT_FALSE(IsInWall(*body)) << body->Owner().Name();
    }
  }
}

}  // namespace
}  // namespace Doduva::Bola
