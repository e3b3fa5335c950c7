/*
 * Follows a hooked fish from swimming to its end on land or under water, along with the level's
 * gate that it holds shut meanwhile. Hook builds the angler's gear, the line and the fish, and has
 * to come first in tests that use the fixture's fish; binding the angler then sets the catch
 * going. The last two tests leave the catch aside and check how a selector decides which fish are
 * shown.
 */
#include "game/animals/fish/HookedFish.h"

#include "game/animals/fish/FishSchool.h"
#include "game/animals/fish/FishingCatchSelector.h"
#include "game/gimmicks/RagdollRopeTension.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using PartId = Bola::RagdollBindable::PartId;
using Phase = HookedFishPhase;

// Land reaches to x = 1; beyond it the floor lies under water in name only.
struct HookedFishTest : Bola::BindStage {
  Bola::RagdollBindable& angler = AddTarget();
  SceneObject &place = *new SceneObject("Place"), &spot = *new SceneObject("Spot");
  HookedFish* fish = nullptr;

  // Builds the fish under an inactive place and activates that only when all fields are set, so
  // the fish starts with its shore, water and angler known. The half second afterwards lets it
  // settle into swimming.
  HookedFish& Hook(FishKind kind) {
    angler.Owner().Add<RagdollRopeTension>();
    auto& tip = *new SceneObject("Tip", &Part(angler, PartId::RightLowerArm).body->Owner());
    tip.SetPosition({1, 1.4f, 0});
    spot.SetPosition({0.2f, 0.1f, -0.8f});
    place.SetActive(false);
    auto& object = *new SceneObject("Fish", &place);
    object.SetPosition({2, 0.4f, 0});
    object.Add<SphereCollider>().SetRadius(0.1f);
    object.Add<Rigidbody>().SetKinematic(true);
    object.Add<PhysicsRope>().endB.anchor = new SceneObject("Mouth", &object);
    fish = &object.Add<HookedFish>();
    fish->kind = kind;
    // Normal and distance put the shoreline at x = 1 with water on the positive side, so the fish
    // at x = 2 starts 1 out.
    fish->shoreNormal = Right;
    fish->shoreDistance = 1;
    fish->waterSurfaceY = 0.7f;
    fish->waterFloorY = 0;
    fish->idleSwimY = 0.5f;
    fish->landingSpot = &spot;
    fish->ConfigureFisherman(&angler, nullptr, &tip);
    place.SetActive(true);
    Pass(0.5f);
    return *fish;
  }
  float AnglerAt() const { return Part(angler, PartId::Hips).body->Position().x; }
};

TEST_F(HookedFishTest, ASmallOneIsReeledInOntoTheLand) {
  Hook(FishKind::Small);
  EXPECT_EQ(fish->Phase(), Phase::Swimming);
  // An unbitten fish does not keep the level waiting; the gate shuts with the bite.
  EXPECT_TRUE(fish->IsGateOpen());
  Bind(angler, 0.6f, 1.2f);
  EXPECT_EQ(fish->Phase(), Phase::Reeling);
  EXPECT_FALSE(fish->IsGateOpen());
  Pass(2.8f);
  EXPECT_EQ(fish->Phase(), Phase::Landed);
  // On landing the line lets go of the mouth, so the fish is free to lie near the spot.
  EXPECT_FALSE(fish->line->endB.HasPin());
  EXPECT_LT(FishingMath::HorizontalDistance(fish->Owner().Position(), spot.Position()), 0.6f);
  // The gate opens a little after the landing, hence the extra time.
  Pass(0.4f);
  EXPECT_TRUE(fish->IsGateOpen());
}

TEST_F(HookedFishTest, AHeavyOneDragsItsAnglerOutToSea) {
  Hook(FishKind::Heavy);
  Bind(angler, 0.6f, 1.2f);
  EXPECT_EQ(fish->Phase(), Phase::PullOut);
  // Runs the world until the given phase is over and returns how long that took. A phase that is
  // not current gives 0, so calls must follow the order of the phases. After 10 s it stops
  // waiting.
  const auto secondsIn = [&](Phase phase) {
    float seconds = 0;
    for (; fish->Phase() == phase && seconds < 10; seconds += Step) World::Frame(Step);
    return seconds;
  };
  EXPECT_LT(secondsIn(Phase::PullOut), 3);
  // Beyond x = 1 the angler has been pulled off the land.
  EXPECT_GT(AnglerAt(), 1);
  EXPECT_NEAR(secondsIn(Phase::DragSurface), fish->surfaceDragSeconds, 0.1f);
  EXPECT_EQ(fish->Phase(), Phase::DiveDown);
  // The level goes on once the dive begins, without waiting for the fish to be submerged.
  EXPECT_TRUE(fish->IsGateOpen());
}

TEST_F(HookedFishTest, SwimsOffWhenItsAnglerLetsGo) {
  Hook(FishKind::Heavy);
  Bind(angler, 0.6f, 1.2f);
  // End B is at the fish's mouth, so A is the angler's end. Losing it in the middle of the pull
  // takes the fish back to swimming.
  fish->line->DetachEnd(RopeEndId::A);
  Pass(0.1f);
  EXPECT_TRUE(fish->IsGateOpen());
  EXPECT_EQ(fish->Phase(), Phase::Swimming);
}

TEST_F(HookedFishTest, CurrentReachesItsAnglerAndTurnsItBellyUp) {
  Hook(FishKind::Small);
  // The fish swims near x = 2: the first box is far away, the second lies around it.
  const Bounds elsewhere{{9, 0, 0}, One}, water{{3, 0, 0}, {2, 2, 2}};
  EXPECT_EQ(fish->ConductedBody(elsewhere), nullptr);
  // Nobody has been bound here; the line alone is enough to lead the current to the angler.
  EXPECT_EQ(fish->ConductedBody(water), &angler);
  fish->OnWaterShock(elsewhere);
  EXPECT_FALSE(fish->IsShockFloating());
  fish->OnWaterShock(water);
  Pass(1.5f);
  EXPECT_LT(fish->Owner().Up().y, -0.9f);
  // It floats just below the surface at 0.7, higher than the 0.5 at which it swims idly.
  EXPECT_NEAR(fish->Owner().Position().y, 0.6f, 0.05f);
}

TEST_F(HookedFishTest, OneCatchIsChosenAtEachSpot) {
  FishingCatchSelector::Spot spots[2];
  std::vector<HookedFish*> all;
  // This name hides the fixture's landing spot. Each spot gets three small fish followed by a
  // heavy one, and the string below is read in that order.
  for (auto& spot : spots)
    for (int i = 0; i < 4; ++i) {
      all.push_back(&(new SceneObject("Fish"))->Add<HookedFish>());
      if (i < 3)
        spot.smallVariants.emplace_back(all.back());
      else
        spot.heavyCatch = all.back();
    }
  auto& selector = (new SceneObject("Selector"))->Add<FishingCatchSelector>();
  selector.spots = {spots[0], spots[1]};
  // The first spot shows its heavy catch, so its 2 has no effect. The second shows a small one; 7
  // is past the end and gives the last variant, index 2.
  selector.Apply({true, false}, {2, 7});
  std::string shown;
  for (const HookedFish* one : all) shown += one->Owner().IsActive() ? 'x' : '.';
  EXPECT_EQ(shown, "...x..x.");
}

TEST_F(HookedFishTest, WhereOnlyOneKindIsItBites) {
  for (unsigned seed = 0; seed < 5; ++seed) {
    // The choice is drawn at random, so several seeds are tried: a draw for the kind that a spot
    // lacks must still show the fish it has.
    Random::SetClockSeed(seed);
    place.SetActive(false);
    auto& selector = (new SceneObject("Selector", &place))->Add<FishingCatchSelector>();
    std::vector<const SceneObject*> all;
    for (int i = 0; i < 6; ++i) {
      auto& object = *new SceneObject("Fish");
      object.SetActive(false);
      all.push_back(&object);
      // The reference points into the vector, and the next emplace_back may move its elements, so
      // it is used within this pass only.
      FishingCatchSelector::Spot& spot = selector.spots.emplace_back();
      if (i < 3)
        spot.smallVariants.emplace_back(&object.Add<HookedFish>());
      else
        spot.heavyCatch = &object.Add<HookedFish>();
    }
    // Apply is not called here; activating the place makes the selector choose by itself.
    place.SetActive(true);
    for (const SceneObject* fish : all) EXPECT_TRUE(fish->IsActive()) << seed;
  }
}

}  // namespace
}  // namespace Doduva
