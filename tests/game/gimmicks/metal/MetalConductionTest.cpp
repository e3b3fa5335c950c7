// A metal floor carries heat, frost and magnetism to whoever stands on it.
#include "game/gimmicks/metal/MetalConduction.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/elements/magnet/MagneticMetal.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/Level.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/throw/bola/BolaView.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using Bola::BolaElementKind;
using Bola::RagdollBindable;

// Sets a metal plate into the floor of the binding tests' stage, inside a level that has the
// feature switched on. Strikes are reported directly to the field hub, with no throw.
struct MetalFloors : Bola::BindStage {
  Level& level = (new SceneObject("Level"))->Add<Level>();
  MetalConduction* metal = nullptr;
  Bola::BolaView& bola = (new SceneObject("Bola"))->Add<Bola::BolaView>();

  MetalFloors() {
    level.levelFeatureKeys = {std::string(LevelFeatureKeys::MetalConduction)};
    SceneObject& plate = Instantiate(*Assets::Template("Props/MetalPlate"), {0, -0.12f, 0}, Quat(), &level.Owner());
    metal = plate.Get<MetalConduction>();  // its top is the stage's floor
  }
  RagdollBindable& AddGuest(float x, float z = 0) {
    RagdollBindable& person = AddTarget({x, 0, z});
    person.Owner().SetParent(&level.Owner());
    // An idle gait keeps guests on their spot, so their distance from a strike is known.
    person.Owner().Add<ActiveRagdoll::RagdollWalker>().gait = ActiveRagdoll::Gait::Idle;
    return person;
  }
  Rigidbody& AddCan(float x) {
    auto& can = *new SceneObject("Can", &level.Owner());
    // Half its height above the floor, the can rests on the plate from the start.
    can.SetPosition({x, 0.1f, 0});
    can.Add<BoxCollider>().size = Vec3(0.2f);
    auto& body = can.Add<Rigidbody>();
    can.Add<Bola::MagneticMetal>();
    return body;
  }
  void Strike(Vec3 point, BolaElementKind kind) {
    auto element = std::make_shared<Bola::BolaElementDefinition>();
    element->kind = kind;
    // Each strike names the same bola, so several in one test belong to one throw.
    Bola::ElementFieldHub::NotifyLanded(bola, point, element);
  }
};

TEST_F(MetalFloors, OnlyWhatStrikesItNearItsTopCounts) {
  // The case that heats stands last, since its heat would stay and spoil the ones after it. The
  // plate ends at 2.2 m, so a strike 0.8 m outside and 2 m up still counts, while 1 m outside or
  // 2.5 m up doesn't.
  const struct {
    Vec3 at;
    BolaElementKind kind;
    bool heats;
  } cases[] = {{{3.2f, 0, 0}, BolaElementKind::Fire, false},
               {{0, 2.5f, 0}, BolaElementKind::Fire, false},
               {{0, 0, 0}, BolaElementKind::Electric, false},
               {{0, 0, 0}, BolaElementKind::Water, false},
               {{3, 2, 0}, BolaElementKind::Fire, true}};
  for (const auto& one : cases) {
    Strike(one.at, one.kind);
    EXPECT_EQ(metal->HeatIntensity() > 0, one.heats) << one.at.x << ' ' << one.at.y;
  }

  // Switching the plate off and on clears the heat of the strike before.
  metal->SetEnabled(false);
  metal->SetEnabled(true);
  metal->boxYawDegrees = 45;  // a corner lies where a side was
  // A corner of the turned plate reaches 2.2 × √2 = 3.11 m along x, so 3.6 is 0.49 m outside.
  // Unturned, it would be 1.4 m outside and too far.
  Strike({3.6f, 0, 0}, BolaElementKind::Fire);
  EXPECT_GT(metal->HeatIntensity(), 0);

  metal->SetEnabled(false);
  metal->SetEnabled(true);
  // The keys go after the plate has been enabled again, so a plate that looked at them just then
  // would still heat up and fail here.
  level.levelFeatureKeys.clear();
  Strike({0, 0, 0}, BolaElementKind::Fire);
  EXPECT_EQ(metal->HeatIntensity(), 0) << "the level doesn't have it";
}

TEST_F(MetalFloors, HeatSpreadsAndBurnsEverybodyOnceForEachStrike) {
  RagdollBindable &near = AddGuest(-1.5f, -1.5f), &far = AddGuest(1.5f, 1.5f), &beside = AddGuest(3.2f);
  Pass(0.1f);
  // The strike is in a corner. The near guest is about 1 m away and burns within the first second,
  // the far one 5.2 m away and has to wait for the heat to spread.
  Strike({-2.2f, 0, -2.2f}, BolaElementKind::Fire);
  Pass(1);
  EXPECT_EQ(metal->BurnedCount(), 1);
  EXPECT_TRUE(near.Owner().Get<Bola::RagdollBurnReaction>());
  EXPECT_FALSE(far.Owner().Get<Bola::RagdollBurnReaction>());
  Pass(2.85f);
  EXPECT_EQ(metal->BurnedCount(), 2);
  EXPECT_NEAR(metal->HeatRadius(), 4.4f * std::sqrt(2.0f), 0.1f) << "the far corner";
  // At 3.2 he stands off the plate, and no heat reaches him although its radius has grown past
  // him.
  EXPECT_FALSE(beside.Owner().Get<Bola::RagdollBurnReaction>());
  // The heat is still there 9.05 s after the strike and gone by 9.55 s. The count stays at two, so
  // standing in it doesn't burn anybody again.
  Pass(5.2f);
  EXPECT_GT(metal->HeatIntensity(), 0);
  Pass(0.5f);
  EXPECT_EQ(metal->HeatIntensity(), 0);
  EXPECT_EQ(metal->BurnedCount(), 2);
}

TEST_F(MetalFloors, FrostTripsUntilFireMeltsItAsLargeAsItIs) {
  AddGuest(0);
  Pass(0.1f);
  Strike({0, 0, 0}, BolaElementKind::Ice);
  Pass(0.85f);
  EXPECT_EQ(metal->TrippedCount(), 1);

  // From the moment fire strikes, the frost must stop growing; it fades at the size it had.
  const float radius = metal->FrostRadius();
  Strike({2, 0, 2}, BolaElementKind::Fire);
  Pass(1);
  EXPECT_NEAR(metal->FrostRadius(), radius, 0.05f);
  // One second has taken 0.4, so all of it is gone after 2.5 s; the second look comes at 2.7 s.
  EXPECT_NEAR(metal->FrostIntensity(), 0.6f, 0.03f);
  EXPECT_EQ(metal->HeatIntensity(), 1);
  Pass(1.7f);
  EXPECT_EQ(metal->FrostIntensity(), 0);
}

TEST_F(MetalFloors, AMagnetDragsPeopleAndMetalToOneSpotOnceAThrow) {
  // The plate ends at 2.2 m, so the guest at 2 is drawn in and the one at -4 isn't.
  RagdollBindable &guest = AddGuest(2), &far = AddGuest(-4);
  Rigidbody &can = AddCan(-1.5f), &fixed = AddCan(1);
  // A kinematic can doesn't give way to a pull, so it must not be counted among the pulled props.
  fixed.SetKinematic(true);
  Pass(0.1f);
  Strike({0, 0, 0}, BolaElementKind::Magnet);
  Pass(1.5f);
  EXPECT_EQ(metal->Magnet().PulledEnemyCount(), 1);
  EXPECT_EQ(metal->Magnet().PulledPropCount(), 1);
  // Half the pull is over after 1.5 s, so the whole takes 3 s.
  EXPECT_NEAR(metal->Magnet().Phase(), 0.5f, 0.03f);
  EXPECT_LT(Distance(GimmickRagdoll::BodyPoint(&guest), Zero), 1);
  EXPECT_LT(Distance(can.Position(), Zero), 0.9f);
  EXPECT_GT(Distance(GimmickRagdoll::BodyPoint(&far), Zero), 3.5f);

  // The second strike comes from the same bola in the middle of the pull. At 3.15 s the first pull
  // must be over, not prolonged or moved to the new spot.
  Strike({2, 0, 0}, BolaElementKind::Magnet);
  Pass(1.65f);
  EXPECT_FALSE(metal->Magnet().IsActive()) << "the same throw doesn't begin again";
  EXPECT_EQ(metal->Magnet().Phase(), 1);
  Pass(3);
  EXPECT_GT(HeightOf(guest, Bola::PartId::Hips), 0.7f);
  EXPECT_LT(Length(Flat(GimmickRagdoll::BodyPoint(&guest))), 1.3f) << "they get up where they lie";
}

TEST_F(MetalFloors, ItsPictureCoversTheTopHoweverItsObjectIsScaled) {
  // The picture is a child of the scaled object, so it has to undo that scale to show the 4.4 m of
  // the plate in the world.
  metal->Owner().SetLocalScale({2, 1, 0.5f});
  Strike({0, 0, 0}, BolaElementKind::Fire);
  Pass(0.5f);
  const SceneObject* picture = metal->Owner().Child("MetalConductionOverlay");
  ASSERT_TRUE(picture);
  const Bounds shown = picture->Get<Renderer>()->WorldBounds();
  EXPECT_LT(Distance(shown.Size(), {4.4f, 0, 4.4f}), 0.01f);
  // The picture lies 0.03 m above the floor, clear of the plate's top.
  EXPECT_NEAR(shown.center.y, 0.03f, 1e-3f);
  EXPECT_TRUE(picture->IsActive());
  // Nine seconds after a strike in the middle there is nothing left to show, so the picture is
  // switched off instead of staying on invisibly.
  Pass(8.5f);
  EXPECT_FALSE(picture->IsActive());
}

}  // namespace
}  // namespace Doduva
