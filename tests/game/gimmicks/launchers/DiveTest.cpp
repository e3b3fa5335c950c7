/*
 * Binds people who stand in front of a pool and checks when they dive, where they land and how
 * water then carries them. The launcher works through a gate that closes when a bind begins a dive
 * and opens again after the landing. Dives may also have to wait for a magnet or take over from an
 * electric shock. The water tests set up a body of water themselves and let a person go in it.
 */
#include "engine/picture/Renderer.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/electric/RagdollZapReaction.h"
#include "game/elements/electric/ZapTuning.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/elements/magnet/MagnetAttractor.h"
#include "game/gimmicks/launchers/BoundDiveLauncher.h"
#include "game/gimmicks/water/Buoyancy.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::RagdollBindable;

struct DiveTest : GimmickStage {
  // The pool below is created before this body runs, although it is declared after it.
  DiveTest() { dive.minLaunchDistance = 1; }
  BoundDiveLauncher& dive = AddObject("Pool", {0, 0.4f, -4}).Add<BoundDiveLauncher>();
};

TEST_F(DiveTest, TheBoundDiveAsTheyStandInTheirRow) {
  RagdollBindable &left = AddBystander({-1, 0, 0}), &inPool = AddBystander({1, 0, -4});
  Pass(0.1f);
  EXPECT_TRUE(dive.IsGateOpen());
  Bind(left, 0.7f, 1.1f);
  // He is bound as well, but stands at the pool's own z, so the launch count stays at one.
  inPool.MarkBoundExternally();
  EXPECT_FALSE(dive.IsGateOpen());
  Pass(1.25f);
  const Vec3 landed = left.ClusterCenterOfMass();
  // The jump goes to the pool's z of -4 and keeps his own x of -1, so people arrive in the row in
  // which they stood.
  EXPECT_NEAR(landed.x, -1, 0.4f);
  EXPECT_NEAR(landed.z, -4, 0.6f);
  EXPECT_FALSE(dive.IsGateOpen());
  Pass(0.6f);
  EXPECT_TRUE(dive.IsGateOpen());
  EXPECT_EQ(dive.LaunchCount(), 1) << "who is there already stays";
}

TEST_F(DiveTest, WhomElectricityBindsDivesToo) {
  RagdollBindable& person = AddBystander({0, 0, 0});
  Pass(0.1f);
  auto element = ElementOf();
  element->zap.launchSequenceEnabled = true;
  element->zap.launchUpSpeed = 5;
  element->zap.freezeRiseHeight = 1;
  // The shock would hold him for 3 s, but he has to be in the pool 1.4 s after the bind.
  element->zap.shockDuration = 3;
  Wind(person, 0.7f, 1.1f);
  // The reaction is attached between winding and the end of the bind, so it is already at work
  // when the bind completes.
  Bola::ElementReactionApplier::AttachZap(&person, true, 1)->OnElementBindReaction(element, Zero);
  EndBind(person, 0.7f);
  Pass(1.4f);
  EXPECT_LT(person.ClusterCenterOfMass().z, -3) << "instead of hanging in the air";
}

TEST_F(DiveTest, WaitsForThoseWhomAMagnetFetches) {
  RagdollBindable &first = AddBystander({0, 0, 0}), &last = AddBystander({1, 0, 0});
  // While a magnet is about, the first one bound has to wait. A second after his bind nobody has
  // jumped; once the last is bound, both go within 0.2 s.
  AddObject("Coil").Add<Bola::MagnetAttractor>();
  Pass(0.1f);
  Bind(first, 0.7f, 1.1f);
  Pass(1);
  EXPECT_EQ(dive.LaunchCount(), 0);
  last.MarkBoundExternally();
  Pass(0.2f);
  EXPECT_EQ(dive.LaunchCount(), 2);
}

TEST_F(DiveTest, InWaterThatKeepsThemHeadFirstOnlyTheirFeetLookOut) {
  RagdollBindable& person = AddBystander({0, 0, -4});
  Pass(0.1f);
  auto& water = AddObject("Water", {0, 0, -4});
  water.Add<Buoyancy>().headFirst = true;
  // The box reaches from the floor to 3 m, where the surface is. The water body comes with the
  // buoyancy and needs no Add of its own.
  water.Get<WaterBody>()->boxCenter = {0, 1.5f, 0};
  water.Get<WaterBody>()->boxSize = {6, 3, 6};
  water.Get<WaterBody>()->waterSurfaceY = 3;
  Bind(person, 0.7f, 1.1f);
  GimmickRagdoll::Drop(&person);
  Pass(6);
  const auto heightOf = [&](ActiveRagdoll::RagdollPartId id) {
    return person.controller->Part(id)->body->Position().y;
  };
  EXPECT_GT(heightOf(ActiveRagdoll::RagdollPartId::LeftFoot), 3);
  EXPECT_LT(heightOf(ActiveRagdoll::RagdollPartId::Head), 2.4f);
}

TEST_F(DiveTest, IceFloatsWithWhoeverIsInIt) {
  RagdollBindable& person = AddBystander({0, 0, -4});
  Pass(0.1f);
  Freeze(person);
  auto& water = AddObject("Water", {0, 3, -4});
  water.Add<Buoyancy>();
  // Here the object sits at the surface, so the centre lies 1.5 m below it; the water again fills
  // 0 to 3 m.
  water.Get<WaterBody>()->boxCenter = {0, -1.5f, 0};
  water.Get<WaterBody>()->boxSize = {6, 3, 6};
  water.Get<WaterBody>()->waterSurfaceY = 3;
  GimmickRagdoll::Drop(&person);
  Pass(6);
  // The frozen person starts on the floor and has to rise to the surface, to within 0.6 m of it.
  EXPECT_NEAR(GimmickRagdoll::BodyPoint(&person).y, 3, 0.6f);
}

}  // namespace
}  // namespace Doduva
