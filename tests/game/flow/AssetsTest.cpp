// Everything below assets/ is read and set up without a complaint: no unknown field, no missing asset, no loose wire.
#include <filesystem>

#include <gtest/gtest.h>

#include "engine/base/Random.h"
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/picture/Graphics.h"
#include "game/Names.h"
#include "game/flow/LevelRun.h"
#include "game/levels/LevelTable.h"
#include "game/sound/AmbientBedSettings.h"
#include "tests/engine/services/TempFolder.h"

namespace Doduva {
namespace {

namespace fs = std::filesystem;

// What lies where; the first path that fits counts. All other files are templates.
constexpr std::pair<std::string_view, const char*> Kinds[] = {
    {"AmbientBedSettings", "AmbientBedSettings"},
    {"Animators/", "AnimatorController"},
    {"BodyBigHeadTuning", "BodyBigHeadTuning"},
    {"BolaLooks/BolaMagnetLook", "BolaMagnetLookProfile"},
    {"BolaLooks/BolaPlainLook", "BolaPlainLookProfile"},
    {"BolaLooks/Electric", "BolaElectricLookProfile"},
    {"BolaLooks/Fire", "BolaFireLookProfile"},
    {"BolaLooks/FrostSpread", "WaterPuddleSpreadProfile"},
    {"BolaLooks/Ice", "BolaIceLookProfile"},
    {"BolaLooks/PuddleSpread", "WaterPuddleSpreadProfile"},
    {"BolaLooks/Water", "BolaWaterLookProfile"},
    {"BolaLooks/Wind", "BolaWindLookProfile"},
    {"BoxingCrowdThrashTuning", "BoxingCrowdThrashTuning"},
    {"CarBlastConfig", "CarBlastConfig"},
    {"Clips/", "Clip"},
    {"DogParkPoliceLaunchTuning", "DogParkPoliceLaunchTuning"},
    {"Elements/", "BolaElementDefinition"},
    {"EnemyCandyPalette", "EnemyCandyPalette"},
    {"EnemyFootstepSettings", "EnemyFootstepSettings"},
    {"EnemyImpactSeConfig", "EnemyImpactSeConfig"},
    {"FaceExpressions/FaceExpressionRuntimeLink", "FaceExpressionRuntimeLink"},
    {"FaceExpressions/Library", "FaceExpressionLibrary"},
    {"FaceExpressions/Pool", "FaceIdentityPool"},
    {"FaceExpressions/Rules", "FaceSelectionPolicy"},
    {"FaceExpressions/Settings", "FaceExpressionSettings"},
    {"FaceExpressions/Tags", "FaceExpressionTagCatalog"},
    {"FaceExpressions/", "FaceIdentityProfile"},
    {"FallReactConfig", "FallReactConfig"},
    {"KeeperKoTuning", "KeeperKoTuning"},
    {"LevelCameraPoses/", "LevelCameraPoseSet"},
    {"LevelTables/", "LevelTable"},
    {"MagnetPull/", "MagnetPullTumbleProfile"},
    {"Materials/", "Material"},
    {"Meshes/", "Mesh"},
    {"Motions/", "MotionLeaf"},
    {"Motions", "MotionTree"},
    {"MouthFitTuning", "MouthFitTuning"},
    {"OfficeBindJumpTuning", "OfficeBindJumpTuning"},
    {"Pelko/AdKeys", "AdKeys"},
    {"People/BodyColors", "RagdollBodyColorSet"},
    {"People/Cargo/", "CargoStackRecipe"},
    {"People/Characters/", "PersonalityProfile"},
    {"People/Clothes/", "Garment"},
    {"People/Expressions", "FaceExpressionSet"},
    {"People/Feelings/", "EmotionReactionSet"},
    {"People/Figures/", "Figure"},
    {"People/Flowers/All", "RagdollHeadFlowerSet"},
    {"People/Food/All", "RagdollHeadFoodSet"},
    {"People/Food/Balls", "RagdollHeadFoodSet"},
    {"People/Food/Remains", "RagdollHeadFoodSet"},
    {"People/Locomotion/", "RagdollLocomotionSet"},
    {"People/Looks/", "Mesh"},
    {"People/Masks/All", "MaskMeshSet"},
    {"People/Roles/", "EnemyRole"},
    {"Props/Faced/Set", "PropFaceSet"},
    {"RenderBudgetConfig", "RenderBudgetConfig"},
    {"SoccerHeadKickTuning", "SoccerHeadKickTuning"},
    {"Speech/Lines", "VoiceLineLibrary"},
    {"Speech/Rules", "VoiceSelectionPolicy"},
    {"Speech/SpeechSettings", "SpeechSettings"},
    {"Sprites/", "Sprite"},
    {"Tuning/ActiveRagdoll", "ActiveRagdollConfig"},
    {"Tuning/BicycleRideATuning", "BicycleRideATuning"},
    {"Tuning/BindReactions/", "BindReactionSet"},
    {"Tuning/Bola", "BolaConfig"},
    {"Tuning/ClusterPunchTuning", "ClusterPunchTuning"},
    {"Tuning/GameSettings", "GameSettings"},
    {"Tuning/Offers", "BolaOfferSchedule"},
    {"Tuning/Popgun", "GunProfile"},
    {"Tuning/RanchStampedeTuning", "RanchStampedeTuning"},
    {"Tuning/ShootingRange", "ShootingRangeConfig"},
    {"Tuning/Strides/", "TreadmillSpeedProfile"},
    {"VisualStyle/LevelLightingTable", "LevelLightingTable"},
    {"VisualStyle/", "VisualStyleDefinition"},
    {"WaterEntrySplash/", "WaterEntrySplashProfile"},
};

// Worn, held or filled in by others, without which they would complain.
constexpr std::string_view Parts[] = {"People/Bodies/", "People/Costumes/", "Props/Animals/", "Props/Faced/Prop",
                                      "Props/Held/"};

// Decides how TryOut treats a file: the name of a record type means that its fields are read as
// that type, and nullptr means that it is a template to be played. Paths carry no extension here.
// The first row of Kinds whose text begins the path wins, so a narrow entry has to stand above a
// wider one: "FaceExpressions/Library" before "FaceExpressions/", and "Motions/" before "Motions",
// which would catch the files of that folder too.
const char* KindOf(const std::string& path) {
  // This folder holds both meshes and templates, so the path cannot tell them apart and the text
  // has to. Kinds has no row for the folder, and without this check its meshes would be played as
  // templates.
  if (path.starts_with("People/Face/") && Assets::Text(path + ".json").find("\"shapes\"") != std::string::npos)
    return "Mesh";
  const auto kind =
      std::find_if(std::begin(Kinds), std::end(Kinds), [&](const auto& one) { return path.starts_with(one.first); });
  return kind == std::end(Kinds) ? nullptr : kind->second;
}

// Levels are played for a moment, other templates stand in an empty scene.
void TryOut(const std::string& path) {
  // Each path starts with an empty world and the same seed, so a complaint does not depend on
  // which files came before it.
  World::Reset();
  Random::Seed(1);
  Log::Listen([&](const Log::Line& line) {
    // A warning is already a failure here, and the path in the message tells which file caused it.
    if (line.level >= Log::Level::Warning) ADD_FAILURE() << path << ": " << line.text;
  });
  // Records report their problems through the callback while they are read; templates show theirs
  // through the log, when they are built and in the frames that follow.
  if (const char* kind = KindOf(path))
    Assets::FromRecord(kind, Assets::Text(path + ".json"),
                       [&](const std::string& problem) { ADD_FAILURE() << path << ": " << problem; });
  else
    LevelRun::PlayLevel(path);
  // 30 frames of 0.02 s are 0.6 s, enough for complaints that come only once components have
  // started and run.
  for (int i = 0; i < 30; ++i) World::Frame(0.02f);
}

// Walks the whole folder, so a new file is covered without being listed. If it is neither a
// template nor matched by a row of Kinds, it needs a new row there, or it will be played as a
// template. What belongs on or in something else goes into Parts.
TEST(AllAssets, AreInOrder) {
  const Engine::TempFolder saved;
  Assets::SetRoot(Assets::ShippedRoot());
  Graphics::SetScreenSize(1080, 1920);
  // The listener in TryOut still gets its lines while the log is quiet.
  Log::SetQuiet(true);
  for (const auto& entry : fs::recursive_directory_iterator(Assets::Root())) {
    // Turns a file's full path into the name that assets are loaded by: Elements/Water.json below
    // the root becomes "Elements/Water", which KindOf then finds under "Elements/".
    const std::string path = fs::relative(entry.path(), Assets::Root()).replace_extension().string();
    const bool isPart =
        std::any_of(std::begin(Parts), std::end(Parts), [&](std::string_view part) { return path.starts_with(part); });
    // Folders and other kinds of file fall out by their extension, and parts because they would
    // complain when tried alone.
    if (entry.path().extension() == ".json" && !isPart) TryOut(path);
  }
  // The last template is still in the world after the loop and is cleared away here, before the
  // temporary folder goes.
  World::Reset();
}

TEST(AllAssets, EachLevelHasTheSoundOfItsPlace) {
  Assets::SetRoot(Assets::ShippedRoot());
  const auto sounds = Assets::Load<AmbientBedSettings>("AmbientBedSettings");
  const auto table = Assets::Load<LevelTable>("LevelTables/LT_cpi");
  // Each level of LT_cpi is looked up by the name of its template, not by its path in the table.
  // Whoever adds a level to this table has to give AmbientBedSettings a row that matches; levels
  // in other tables are not checked here.
  for (int i = 0; i < table->Count(); ++i) {
    const std::string& level = table->LoadPrefab(i)->Name();
    EXPECT_TRUE(sounds->FindRow(level)) << level;
  }
  World::Reset();
}

}  // namespace
}  // namespace Doduva
