// The curtain between two levels.
#include "game/ui/Iris.h"

#include "tests/game/ui/SpecialBolaGame.h"

namespace Doduva {
namespace {

struct IrisTest : SpecialBolaGame {
  IrisTest() : SpecialBolaGame(R"("bolaEquipModeEnabled": false)") {}
};

TEST_F(IrisTest, ItIsShutWhenTheLevelsChangeAndOpenWhilePlaying) {
  const Iris& iris = *FindFirst<Iris>();
  // This reference turns false when the old level is destroyed, which ends the loop below; the
  // limit is 1000 frames, or 10 s.
  const Ref<Level> first = &level();
  FindFirst<Bola::Post>()->Bind();
  first->ForceComplete();
  float last = 1;
  for (int frame = 0; first && frame < 1000; ++frame) {
    // Read before the frame runs, so the value left over is that of the moment just before the
    // level went.
    last = iris.Opening();
    World::Frame(0.01f);
  }
  EXPECT_FALSE(first);
  EXPECT_LT(last, 0.02f);
  Pass(0.5f);
  EXPECT_EQ(iris.Opening(), 1);

  Main::GameManager()->OnRetryButton();
  Pass(0.05f);
  EXPECT_EQ(iris.Opening(), 1) << "who tries again needn't wait";
}

}  // namespace
}  // namespace Doduva
