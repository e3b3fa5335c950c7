// Two turn a rope, others skip over it; whoever is bound is swept away.
#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "game/gimmicks/PhysicsRope.h"
#include "game/gimmicks/shows/JumpRopeImpactLauncher.h"
#include "game/gimmicks/shows/JumpRopeJumpSyncer.h"
#include "game/gimmicks/shows/JumpRopeMath.h"
#include "game/gimmicks/shows/JumpRopeSpinner.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/shape/PersonShape.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::PartId;

struct JumpRope : GimmickStage {
  // Members are initialised in the order in which they stand here. The prop has to come before the
  // references into it, and the spinner and launcher before the jumpers, because AddJumper() uses
  // both.
  SceneObject& prop = Instantiate(*Assets::Template("Props/JumpRope"), Zero, Quat(), &level);
  JumpRopeSpinner& spinner = *prop.Get<JumpRopeSpinner>();
  JumpRopeImpactLauncher& launcher = *prop.Get<JumpRopeImpactLauncher>();
  std::vector<Bola::RagdollBindable*> jumpers{&AddJumper(-0.75f), &AddJumper(0.75f)};

  Bola::RagdollBindable& AddJumper(float x) {
    auto& person = AddBystander({x, 0, 0});
    person.controller->TargetRoot()->InChildren<Animator>()->SetController(
        Assets::Load<AnimatorController>("Animators/Skipper"));
    person.Owner().Get<ActiveRagdoll::RagdollWalker>()->locomotionSet =
        Assets::Load<ActiveRagdoll::RagdollLocomotionSet>("People/Locomotion/Skipping");
    person.Owner().Add<JumpRopeJumpSyncer>().spinner = &spinner;
    launcher.targets.emplace_back(&person);
    return person;
  }
  // Takes the rope point whose x is nearest, without interpolating, so the answer is as fine as
  // the rope's own points.
  Vec3 RopeAt(float x) const {
    const auto& points = spinner.rope->State()->cur;
    return *std::ranges::min_element(points, {}, [x](Vec3 point) { return std::abs(point.x - x); });
  }
  // How often the rope came through while a foot was in its way.
  int StumblesIn(float seconds) {
    int stumbles = 0;
    Pass(seconds, [&] {
      // Keeps the rope's z of the frame before. A pass is a change from positive to zero or
      // negative z while the rope is at most 1 m high: from 0.1 to -0.05 near the floor counts,
      // the same change overhead doesn't.
      const float before = std::exchange(ropeZ, RopeAt(0).z);
      if (before <= 0 || ropeZ > 0 || RopeAt(0).y > 1) return;
      ++passes;
      for (const auto* jumper : jumpers)
        for (const PartId foot : {PartId::LeftFoot, PartId::RightFoot})
          if (!jumper->IsBound() && HeightOf(*jumper, foot) < RopeAt(jumper->Owner().Position().x).y + 0.1f) ++stumbles;
    });
    return stumbles;
  }
  int passes = 0;
  float ropeZ = 0;
};

TEST_F(JumpRope, GoesUnderTheirFeetForAMinute) {
  EXPECT_EQ(StumblesIn(60), 0);
  // StumblesIn() counts the passes as it goes, so this has to follow it. One pass more or less
  // depends on where in its turn the rope starts and ends.
  EXPECT_NEAR(static_cast<float>(passes), 60 / spinner.period, 1);
}

TEST_F(JumpRope, SweepsAwayWhoeverIsBoundAndTheOthersGoOn) {
  Pass(1);
  Bind(*jumpers[0], 0.9f, 1.2f);
  EXPECT_TRUE(launcher.IsGateOpen()) << "nobody waits unless asked to";
  launcher.blockLevelCompleteUntilSettled = true;
  // Goes frame by frame, with a limit of 3 s, so that the velocity is read in the very frame of
  // the launch.
  const float since = Time::Now();
  while (!launcher.HasLaunched(*jumpers[0]) && Time::Now() < since + 3) World::Frame(Step);
  ASSERT_TRUE(launcher.HasLaunched(*jumpers[0]));
  EXPECT_FALSE(launcher.IsGateOpen());
  const Vec3 velocity = jumpers[0]->shape.AverageVelocity();
  // Negative z is also the way the rope moves when it comes through below.
  EXPECT_GT(-velocity.z, 9) << "toward the viewer";
  EXPECT_LT(Length(Flat(velocity)), 17);
  Pass(2);
  EXPECT_TRUE(launcher.IsGateOpen());
  EXPECT_FALSE(launcher.HasLaunched(*jumpers[1]));
  EXPECT_EQ(StumblesIn(10), 0);
}

TEST_F(JumpRope, FallsFromTheHandOfABoundTurner) {
  auto &left = AddBystander({-2.4f, 0, 0}), &right = AddBystander({2.4f, 0, 0});
  // Both turners are in place before the spinner is enabled again.
  spinner.SetEnabled(false);
  spinner.turnerA = &left;
  spinner.turnerB = &right;
  spinner.SetEnabled(true);
  Pass(1);
  Bind(left, 0.9f, 1.2f);
  Pass(1);
  EXPECT_TRUE(spinner.IsSpinning());
  // The front of the rope belongs to turnerA and the back to turnerB. One free turner is enough to
  // keep it spinning; binding the second ends that at once, without another frame.
  EXPECT_LT(spinner.rope->State()->cur.front().y, 0.5f);
  EXPECT_GT(spinner.rope->State()->cur.back().y, 0.7f);
  Bind(right, 0.9f, 1.2f);
  EXPECT_FALSE(spinner.IsSpinning());
}

}  // namespace
}  // namespace Doduva
