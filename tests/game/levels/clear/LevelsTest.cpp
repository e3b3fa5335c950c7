// Every packaged level can be cleared.
#include <filesystem>

#include <gtest/gtest.h>

#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/clear/IEndsLevel.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

namespace fs = std::filesystem;

// Why nobody could ever clear it; empty when they can.
std::string FaultOf(const SceneObject& level) {
  const Yard yard;
  const SceneObject& root = Instantiate(level);
  Yard::Pass(0.1f);
  // An IEndsLevel anywhere in the level, even on an inactive object, settles the matter before the
  // controller is looked at, so such a level may lack both a controller and targets.
  if (root.InChildren<IEndsLevel>(Search::IncludeInactive)) return "";
  const auto* controller = root.InChildren<BolaGameController>();
  if (!controller) return "nobody counts its targets";
  return controller->RequiredCount() > 0 ? "" : "it has no target that counts";
}

TEST(Levels, CanBeCleared) {
  Assets::SetRoot(Assets::ShippedRoot());
  const fs::path folder = fs::path(Assets::ShippedRoot()) / "Levels";
  for (const auto& entry : fs::recursive_directory_iterator(folder)) {
    const fs::path file = fs::relative(entry.path(), folder);
    // Folders come up in the walk too and drop out here for want of the extension. Dev is compared
    // with the first step of the relative path: Dev/Try.json is skipped, Park/Dev.json is not.
    if (file.extension() != ".json" || *file.begin() == "Dev") continue;
    // Asset names carry no extension: Park/One.json becomes Levels/Park/One.
    const SceneObject* level = Assets::Template("Levels/" + file.parent_path().append(file.stem().string()).string());
    ASSERT_TRUE(level) << file;
    if (!level->Get<Level>()) continue;  // a part of levels
    EXPECT_EQ(FaultOf(*level), "") << file;
  }
}

class Director : public Component, public IEndsLevel {};
COMPONENT(Director);

// FaultOf itself is tried here on levels that must give each of its three texts, so that the sweep
// above cannot pass just because no fault is ever found.
TEST(Levels, ThoseWithNobodyToBindNeedADirector) {
  const char* controlled = R"({ "Level": {}, "BolaGameController": {} })";
  EXPECT_EQ(FaultOf(*Assets::TemplateFromText(R"({ "Level": {} })", "Empty")), "nobody counts its targets");
  EXPECT_EQ(FaultOf(*Assets::TemplateFromText(controlled, "Lonely")), "it has no target that counts");
  EXPECT_EQ(FaultOf(*Assets::TemplateFromText(R"({ "Level": {}, "Director": {} })", "Directed")), "");
}

}  // namespace
}  // namespace Doduva::Bola
