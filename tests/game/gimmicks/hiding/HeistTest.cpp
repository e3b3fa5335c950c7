// The alarm: what sets it off, whom it cages, and that nothing of it outlasts its level.
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/elements/magnet/MagneticMetal.h"
#include "game/gimmicks/hiding/AlarmArtwork.h"
#include "game/gimmicks/hiding/AlarmSirenSynth.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/sound/SeManager.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

// Hits a picture and watches what its alarm does to three thieves who stand at x -2, 0 and 2. The
// picture passes the hit on to the alarm, which after a short wait drops cages one after another
// on those it wants, and a cage binds its man a while after it appears. Red light and a siren go
// with it and have to end with the level. The tests therefore depend on exact times: many look
// between two steps of that course.
struct Heist : GimmickStage {
  AlarmCageTrap& alarm = AddObject("Alarm").Add<AlarmCageTrap>();
  AlarmArtwork& picture = AddArtwork("Picture", {0, 2, 6});
  std::vector<Bola::RagdollBindable*> thieves;
  Heist() {
    for (const float x : {-2.0f, 0.0f, 2.0f}) thieves.push_back(&AddBystander({x, 0, 0}));
    Pass(0.1f);
  }
  AlarmArtwork& AddArtwork(const char* name, Vec3 at) {
    SceneObject& object = AddObject(name, at);
    object.Add<MeshRenderer>().mesh = Mesh::Cube();
    object.Add<BoxCollider>();
    // Kinematic, so the picture hangs still until something lets it go.
    object.Add<Rigidbody>().SetKinematic(true);
    return object.Add<AlarmArtwork>();
  }
  // One sign for each thief from left to right: "x.." means that just the left one is bound.
  std::string Bound() const {
    std::string who;
    for (const auto* thief : thieves) who += thief->IsBound() ? 'x' : '.';
    return who;
  }
};

TEST_F(Heist, CagesWhoeverIsntBoundYetOneAfterTheOther) {
  thieves[1]->MarkBoundExternally();
  picture.OnBolaObstacleHit(Zero, Forward);
  // The first cage comes between 0.46 and 0.56 s after the hit and the second by 0.68 s.
  Pass(0.46f);
  EXPECT_EQ(alarm.Cages().size(), 0u);
  Pass(0.1f);
  EXPECT_EQ(alarm.Cages().size(), 1u);
  Pass(0.12f);
  ASSERT_EQ(alarm.Cages().size(), 2u);
  // Both cages are there but haven't bound anyone yet; the x is the man who was bound before.
  EXPECT_EQ(Bound(), ".x.");
  Pass(0.8f);
  EXPECT_EQ(Bound(), "xxx");
  EXPECT_EQ(alarm.Cages()[1]->Target(), thieves[2]);
  EXPECT_NEAR(alarm.Cages()[1]->Owner().Position().y, 0, 0.01f);
  picture.OnBolaObstacleHit(Zero, Forward);
  Pass(1);
  // The second hit counts as an alarm, but nobody is left for a new cage.
  EXPECT_EQ(alarm.TriggerCount(), 2);
  EXPECT_EQ(alarm.Cages().size(), 2u);
}

TEST_F(Heist, CagesWaitUntilItIsOnAgain) {
  thieves[0]->MarkBoundExternally();
  alarm.Trigger(picture);
  Pass(0.55f);
  ASSERT_EQ(alarm.Cages().size(), 1u);
  alarm.SetEnabled(false);
  Pass(1);
  EXPECT_EQ(alarm.Cages().size(), 1u);
  // Enabled again below an inactive object, the alarm still isn't running; the cage that is due
  // comes once both are on.
  alarm.Owner().SetActive(false);
  alarm.SetEnabled(true);
  Pass(0.1f);
  alarm.Owner().SetActive(true);
  Pass(0.1f);
  EXPECT_EQ(alarm.Cages().size(), 2u);
}

TEST_F(Heist, AnAlarmThatIsntThereYetCagesThemOnceItIs) {
  alarm.Owner().SetActive(false);
  alarm.Trigger(picture);
  Pass(1);
  EXPECT_EQ(alarm.Cages().size(), 0u);
  alarm.Owner().SetActive(true);
  Pass(0.1f);
  // The alarm was remembered, and its waiting time has passed meanwhile: all three cages come
  // within 0.1 s instead of in turn.
  EXPECT_EQ(alarm.Cages().size(), 3u);
}

TEST_F(Heist, CagesOnlyWhoIsAfterItWhereTheLevelSaysSo) {
  alarm.cageAllOnAlarm = false;
  alarm.lookouts = {thieves[2]};
  picture.OnBolaObstacleHit(Zero, Forward);
  Pass(1.6f);
  EXPECT_EQ(Bound(), "..x");
  // Those who are after this picture are caged besides the lookouts. The right one is bound
  // already, so the left one is what's new.
  picture.targetedBy = {thieves[0], thieves[2]};
  picture.OnBolaObstacleHit(Zero, Forward);
  Pass(1.6f);
  EXPECT_EQ(Bound(), "x.x");
}

TEST_F(Heist, LeavesToTheRopeWhomItWindsRound) {
  picture.OnBolaObstacleHit(Zero, Forward);
  // By now his cage has appeared but not yet bound him. Once a rope has begun on him the cage must
  // leave him alone, and as this rope never finishes he stays unbound.
  Pass(0.8f);
  thieves[0]->OnBindStarted({-2, 1, 0}, Forward);
  Pass(1);
  EXPECT_EQ(Bound(), ".xx");
}

TEST_F(Heist, WhoIsBlownAwayGetsAnotherCage) {
  picture.OnBolaObstacleHit(Zero, Forward);
  Pass(0.9f);
  GimmickRagdoll::Launch(thieves[0], {0, 9, 4}, 0);
  Pass(0.6f);
  EXPECT_EQ(Bound(), ".xx");
  Pass(5);
  EXPECT_EQ(Bound(), "xxx");
  // Three from the alarm and one more for him; the cage that missed him isn't removed.
  EXPECT_EQ(level.AllInChildren<DropCage>().size(), 4u);
}

TEST_F(Heist, APanicEndsBeforeTheCapture) {
  alarm.capturePanicElement = ElementOf(Kind::Fire);
  // Only he gets this locomotion set, so only he can panic before he is bound.
  thieves[1]->Owner().Get<ActiveRagdoll::RagdollWalker>()->locomotionSet =
      Assets::Load<ActiveRagdoll::RagdollLocomotionSet>("People/Locomotion/Normal");
  picture.OnBolaObstacleHit(Zero, Forward);
  Pass(1.4f);
  EXPECT_EQ(Bound(), "x.x") << "who can't panic is bound at once";
  EXPECT_TRUE(alarm.Cages()[1]->Panicking());
  Pass(0.8f);
  EXPECT_EQ(Bound(), "xxx");
  // The panic locks his movement and has to give it back, or the lock would outlast it.
  EXPECT_FALSE(thieves[1]->Owner().Get<ActiveRagdoll::RagdollWalker>()->IsMoveLocked());
}

TEST_F(Heist, NothingIsRedOrLoudInTheNextLevel) {
  // The sun has no parent, so it outlives the level and can be looked at afterwards.
  auto& sun = (new SceneObject("Sun"))->Add<Light>();
  sun.kind = LightKind::Sun;
  sun.color = {1, 0.9f, 0.8f};
  SceneLook& look = Look();
  look.fog = FogKind::Linear;
  look.sky = std::make_shared<Material>("Sky");
  const SceneLook before = look;
  picture.OnBolaObstacleHit(Zero, Forward);
  Pass(0.5f);
  for (const Color color : {sun.color, look.ambientSky, look.fogColor, look.sky->GetColor("_Color2")})
    EXPECT_GT(color.r, color.b * 1.5f);
  EXPECT_EQ(SeManager::Instance().LoopVoiceCount(), 1);
  // The red takes over again, but the white isn't lost: it is what must come back at the end, not
  // the colour from before the alarm.
  look.ambientGround = Color::White;  // another gimmick
  Pass(0.1f);
  EXPECT_FALSE(SameColor(look.ambientGround, Color::White));

  alarm.SetEnabled(false);
  EXPECT_EQ(sun.color, Color(1, 0.9f, 0.8f));
  alarm.SetEnabled(true);
  Pass(0.1f);
  EXPECT_GT(sun.color.r, sun.color.b * 1.5f) << "for good";

  DestroyNow(&level);
  // Voices that fade out count as well, so the siren must stop at once and not die away into the
  // next level.
  EXPECT_EQ(SeManager::Instance().LoopVoiceCount() + SeManager::Instance().FadingVoiceCount(), 0);
  EXPECT_EQ(sun.color, Color(1, 0.9f, 0.8f));
  EXPECT_EQ(look.ambientSky, before.ambientSky);
  EXPECT_EQ(look.ambientGround, Color::White);
  EXPECT_EQ(look.fogColor, before.fogColor);
  // The pointer is compared: the old sky material itself has to be back in place.
  EXPECT_EQ(look.sky, before.sky);
}

TEST_F(Heist, TheSirenEndsAndComesAgain) {
  const auto ring = [&] { picture.OnBolaObstacleHit(Zero, Forward); };
  const SeManager& sounds = SeManager::Instance();
  ring();
  Pass(3.9f);
  ring();
  // 7.8 s after the first alarm and 3.9 s after the second; without a fresh start the siren would
  // have ended at 4 s.
  Pass(3.9f);
  EXPECT_EQ(sounds.LoopVoiceCount(), 1) << "it rings 4 s from the last alarm on";
  Pass(0.2f);
  EXPECT_EQ(sounds.LoopVoiceCount(), 0);
  ring();
  EXPECT_EQ(sounds.LoopVoiceCount(), 1);
  const auto siren = AlarmSirenSynth::GetClip();
  EXPECT_EQ(siren->Length(), 1);
  EXPECT_NEAR(AlarmSirenSynth::Sample(0), AlarmSirenSynth::Sample(1), 0.02f) << "or it clicks";
}

TEST_F(Heist, SpecialBolasSetItOffNearByAndMagnetsFromAfar) {
  struct Case {
    const char* what;
    Vec3 at;
    bool toFloor, rings;
  };
  for (const Case& one :
       {Case{"on the floor before it", {0, 0, 5}, true, true}, Case{"too far before it", {0, 0, 4.8f}, true, false},
        Case{"on the floor, which isn't part of it", {0, 0, 5}, false, false},
        Case{"beside it", {1, 2, 6}, false, true}}) {
    const int before = alarm.TriggerCount();
    picture.reachToFloor = one.toFloor;
    Land(one.at, Kind::Fire);
    // The difference is compared with a bool, so a hit that rings must count exactly once.
    EXPECT_EQ(alarm.TriggerCount() - before, one.rings) << one.what;
  }
  const int before = alarm.TriggerCount();
  const auto bindMagnet = [&] {
    // The magnet acts 15 m away in z alone, far beyond the reach of the hits above.
    Bola::ElementFieldHub::NotifyBindReaction(NewBola(), {9, 0, -9}, ElementOf(Kind::Magnet));
  };
  picture.Owner().Add<Bola::MagneticMetal>();
  bindMagnet();
  EXPECT_EQ(alarm.TriggerCount(), before) << "it hangs firmly";
  // Metal that hangs firmly doesn't answer a magnet; once its body is free to move it does.
  picture.Owner().Get<Rigidbody>()->SetKinematic(false);
  bindMagnet();
  EXPECT_EQ(alarm.TriggerCount(), before + 1);
}

TEST_F(Heist, APictureFallsOffItsWallTopFirst) {
  picture.dropOnHit = true;
  picture.OnBolaObstacleHit(Zero, Forward);
  Pass(0.3f);
  EXPECT_LT(picture.Owner().Position().z, 5.9f);
  EXPECT_LT(picture.Owner().Position().y, 1.8f);
  // Its upper edge has tipped into the room, towards negative z.
  EXPECT_LT(picture.Owner().Up().z, -0.2f);
}

TEST(DropCages, HaveBarsAllRound) {
  // 1.1 / 0.22 is 5 gaps, so 6 bars. 2.5 and 1.5 gaps both become 2, which makes 3 bars, and
  // without a usable spacing the two corner bars remain.
  EXPECT_EQ(DropCage::BarsPerSide(1.1f, 0.22f), 6);
  EXPECT_EQ(DropCage::BarsPerSide(1, 0.4f), 3);
  EXPECT_EQ(DropCage::BarsPerSide(0.3f, 0.2f), 3);
  EXPECT_EQ(DropCage::BarsPerSide(2, 0), 2);
  const auto cage = DropCage::BuildMesh({2.6f, 2.1f, 2.6f}, 0.028f, 0.22f);
  // 2.6 / 0.22 is about 11.8, so 12 gaps on a side. The four sides share their corner bars, which
  // makes 4 * 12 = 48 bars of 18 points.
  EXPECT_EQ(cage->positions.size(), 48u * 18 + 9 * 24);
  EXPECT_NEAR(cage->bounds.Min().y, 0, 1e-4f);
  EXPECT_NEAR(cage->bounds.Max().y, 2.1f, 1e-4f);
  for (std::size_t i = 0; i < cage->triangles.size(); i += 3) {
    const auto corner = [&](std::size_t k) { return cage->positions[cage->triangles[i + k]]; };
    // The order of the corners decides which side is drawn, so the cross product of two edges must
    // point the same way as the stored normal.
    const Vec3 front = Cross(corner(1) - corner(0), corner(2) - corner(0));
    ASSERT_GT(Dot(front, cage->normals[cage->triangles[i]]), 0) << "a bar that one sees from within, at " << i;
  }
}

}  // namespace
}  // namespace Doduva
