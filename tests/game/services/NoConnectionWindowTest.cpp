/*
 * Checks the window that comes up after some time offline and holds an advert break back until the
 * phone is online again. The fixture starts the hub and has it make the window on a canvas; the
 * tests then flip the connection and step frames.
 */
#include "game/services/NoConnectionWindow.h"

#include "tests/game/services/HubTest.h"

namespace Pelko::HyperCasual {
namespace {

class NoConnectionWindowTest : public HubTest {
 protected:
  NoConnectionWindowTest() {
    Start();
    hub->canvasTransform = new SceneObject("Canvas");
    hub->canvasTransform->Add<Canvas>();
    hub->InitNoConnectionWindow(3);
    window = FindFirst<NoConnectionWindow>(Search::IncludeInactive);
  }
  NoConnectionWindow* window = nullptr;
};

TEST_F(NoConnectionWindowTest, HoldsTheAdvertBackUntilThePhoneIsOnline) {
  ASSERT_TRUE(window);
  EXPECT_FALSE(window->Visible());
  connected = false;
  // 2.5 s is less than the 3 given to InitNoConnectionWindow, so TryShow refuses. Two more seconds
  // make 4.5, and the break that starts then has to wait.
  Play(2.5f);
  EXPECT_FALSE(window->TryShow());
  Play(2);
  const RoutineHandle advert = hub->Start(hub->CoTryShowInterstitial(30));
  Play(5);
  EXPECT_TRUE(window->Visible());
  EXPECT_TRUE(advert.IsRunning());
  EXPECT_NEAR(window->frameTransform->LocalScale().x, 0.75f, 0.001f);

  connected = true;
  Play(2);
  EXPECT_FALSE(window->Visible());
  EXPECT_FALSE(advert.IsRunning());
  connected = false;
  EXPECT_FALSE(window->TryShow());  // the time offline begins anew
}

TEST_F(NoConnectionWindowTest, ReadsVersions) {
  using Parts = std::array<std::optional<int>, 3>;
  EXPECT_EQ(NoConnectionWindow::ExtractVersionNumber("1.12.3"), (Parts{1, 12, 3}));
  EXPECT_EQ(NoConnectionWindow::ExtractVersionNumber("v2.0"), (Parts{2, 0, std::nullopt}));
  EXPECT_EQ(NoConnectionWindow::ExtractVersionNumber(""), Parts{});
}

}  // namespace
}  // namespace Pelko::HyperCasual
