/*
 * Decides between two rival feature keys. A level that names exactly one of them settles it;
 * otherwise level and table are asked together through FeatureKeys, and A wins a tie with a
 * warning. The overload for a component finds the level and the current table, then goes the same
 * way.
 */
#include "game/levels/ExclusiveKeys.h"

#include <set>

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "game/flow/Main.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"

namespace Doduva {

namespace {

// Of pairs that are warned of once a run. The others are each time that somebody asks for them.
constexpr std::pair<std::string_view, const char*> OwnWarnings[] = {
    {LevelFeatureKeys::SoccerHeadKickA,
     "[SoccerHeadFeature] SoccerHeadKickA と SoccerHeadKickB が両方開いている。A を採る"},
    {LevelFeatureKeys::KeeperKoA, "[KeeperKoFeature] KeeperKoA と KeeperKoB が両方開いている。A を採る"},
    {LevelFeatureKeys::CardboardMultiPopA,
     "[CardboardMultiPopFeature] CardboardMultiPopA と CardboardMultiPopB が両方開いている。A を採る"},
    {LevelFeatureKeys::PigeonAttackA, "[PigeonFeederAttack] PigeonAttackA と PigeonAttackB が両方開いている。A を採る"},
    {LevelFeatureKeys::GymMatFloorA, "[GymMatFloorFeature] GymMatFloorA と GymMatFloorB が両方開いている。A を採る"},
    {LevelFeatureKeys::GeneratorTwoHitA,
     "[GeneratorTwoHitFeature] GeneratorTwoHitA と GeneratorTwoHitB が両方開いている。A を採る"},
    {LevelFeatureKeys::SiloDoorA, "[SiloDoorFeature] SiloDoorA と SiloDoorB が両方開いている。A を採る"},
    {LevelFeatureKeys::MouthFitA, "[MouthFit] MouthFitA と MouthFitB が両方 ON。A を採る（排他のキー）"},
    {LevelFeatureKeys::OfficeBindJumpA,
     "[OfficeBindJump] OfficeBindJumpA と OfficeBindJumpB が両方 ON。A を採る（排他のキー）"}};
// Holds views of the keys in OwnWarnings, which are constants, so none of them dangles.
PerRun<std::set<std::string_view>> warned;

// Looks for a text by keyA alone, so keyB needs no row of its own. A pair without a row gets a
// general text, tagged with keyA less its last letter: FooA gives [Foo].
void WarnOfBoth(std::string_view keyA, std::string_view keyB) {
  for (const auto& [key, text] : OwnWarnings)
    if (key == keyA) {
      if (warned->insert(key).second) Log::Warning(text);
      return;
    }
  Log::Warning(
      fmt::format("[{}] キー {} と {} が両方 ON。A を採る（排他のキー）", keyA.substr(0, keyA.size() - 1), keyA, keyB));
}

}  // namespace

FeatureArm ResolveFeatureArm(std::string_view keyA, std::string_view keyB, const Level* level,
                             const LevelTable* table) {
  // If the level names B and the table names A, the result is B, without a warning. If the level
  // names both or neither, this step decides nothing.
  const bool ownA = level && level->IsFeatureOn(keyA), ownB = level && level->IsFeatureOn(keyB);
  if (ownA != ownB) return ownA ? FeatureArm::A : FeatureArm::B;
  const bool a = FeatureKeys::IsOn(keyA, level, table), b = FeatureKeys::IsOn(keyB, level, table);
  if (a && b) WarnOfBoth(keyA, keyB);
  return a ? FeatureArm::A : b ? FeatureArm::B : FeatureArm::None;
}

FeatureArm ResolveFeatureArm(std::string_view keyA, std::string_view keyB, const Component* context) {
  // Without a context or a level the table can still switch an arm on.
  const Level* level = context ? context->Owner().InParents<Level>(Search::IncludeInactive) : nullptr;
  return ResolveFeatureArm(keyA, keyB, level, Main::CurrentLevelTable());
}

}  // namespace Doduva
