// A dance floor that turns with whoever stands on it.
#include "game/gimmicks/shows/DanceFloorTurntable.h"

#include "game/levels/floor/MovingFloorCarrier.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

TEST_F(GimmickStage, ADanceFloorTurnsTheFreeAndTheFrozen) {
  // With no position given for the floor, the riders and the deck are all measured about the
  // world's origin.
  auto& floor = AddObject("Floor").Add<DanceFloorTurntable>();
  auto& deck = AddObject("Deck");
  deck.Add<MovingFloorCarrier>();
  floor.deck = &deck;
  floor.degPerSecond = 45;
  // All three start 2 m from the axis, so the yaw of the hips' position tells how far each has
  // been carried round.
  auto &free = AddBystander({2, 0, 0}), &bound = AddBystander({0, 0, -2}), &frozen = AddBystander({-2, 0, 0});
  floor.riders = {&free, &bound, &frozen};
  const auto yawOf = [](const Bola::RagdollBindable& person) {
    return YawOf(Part(person, Bola::PartId::Hips).body->Position());
  };
  Bind(bound, 0.8f, 1.4f);
  Bind(frozen, 0.8f, 1.4f);
  Freeze(frozen);
  // Read after binding and freezing, so that only the coming second counts: 45 degrees per second
  // for 1 s.
  const float before[] = {yawOf(free), yawOf(bound), yawOf(frozen)}, deckBefore = YawOf(deck.Forward());
  Pass(1);
  EXPECT_NEAR(DeltaAngle(deckBefore, YawOf(deck.Forward())), 45, 1);
  EXPECT_NEAR(DeltaAngle(before[0], yawOf(free)), 45, 3);
  EXPECT_NEAR(DeltaAngle(before[1], yawOf(bound)), 0, 25) << "struggles by himself";
  EXPECT_NEAR(DeltaAngle(before[2], yawOf(frozen)), 45, 3);

  // A negative multiplier halts the floor. Turning backward at double speed would carry the free
  // rider 45 degrees in this half second.
  floor.SetSpeedMultiplier(-2);
  const float still = yawOf(free);
  Pass(0.5f);
  EXPECT_NEAR(DeltaAngle(still, yawOf(free)), 0, 1.5f);
}

}  // namespace
}  // namespace Doduva
