// Boots the game behind a black cover, and is the way to everything that there is once.
//
// Everything answers null or false before the boot, and in scenes without it.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Texture;
}
namespace Pelko::HyperCasual {
class Analytics;
class CpiTestKit;
class SystemService;
}  // namespace Pelko::HyperCasual

namespace Doduva {

class AbTests;
class GameManager;
class GameSettings;
class LevelTable;
class PlayData;

class Main : public Component {
 public:
  static Doduva::GameManager* GameManager();
  static Doduva::GameSettings* GameSettings();
  static Doduva::PlayData* PlayData();
  static LevelTable* CurrentLevelTable();
  static Doduva::AbTests* AbTests();
  static Pelko::HyperCasual::SystemService* SystemService();
  static Pelko::HyperCasual::CpiTestKit* CpiTestKit();
  static Pelko::HyperCasual::Analytics* Analytics();
  static bool AdPlaying();

  static void RefetchAbTests();  // reads the arms that the service hub has drawn
  void SimulateNewInstall();     // for developers: no progress, new arms

  Ref<Doduva::GameManager> gameManager;
  Ref<Pelko::HyperCasual::SystemService> systemService;
  Ref<Pelko::HyperCasual::CpiTestKit> cpiTestKit;
  std::shared_ptr<Doduva::GameSettings> gameSettings;
  FIELDS(gameManager, systemService, cpiTestKit, gameSettings)

  Main();
  ~Main() override;
  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnGui() override;
  void OnDestroy() override;

 private:
  Routine BootSequence();
  void StartServices();
  void WireDeveloperMenu();
  void RemoveCover();

  std::unique_ptr<Doduva::AbTests> abTests_;
  bool booted_ = false;
  Ref<SceneObject> bootCover_;
  std::shared_ptr<Texture> bootCoverTexture_;  // null once the cover is gone
};

}  // namespace Doduva
