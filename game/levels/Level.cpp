/*
 * Keeps a level's play state and announces its changes, publishes the level's switches as the
 * current TableGates, and takes over single values from a table. It also holds the helpers that
 * compare feature keys and clean up instance names.
 */
#include "game/levels/Level.h"

#include "engine/picture/Material.h"
#include "game/levels/LevelAbParams.h"
#include "game/levels/TableGates.h"
#include "game/people/feelings/EmotionBehaviourKind.h"
#include "game/people/feelings/EmotionLevelReactionMode.h"
#include "game/view/style/VisualStyleDefinition.h"

namespace Doduva {

COMPONENT(Level);

PerRun<Event<Level&, Level::State>> Level::StateChanged;
PerRun<Event<Level&>> Level::Started, Level::Won;
PerRun<TableGates> TableGates::Current;

void Level::SetCurrentState(State state) {
  // Repeating a state raises no event. The new state is stored before the event, so listeners
  // already read it from the level.
  if (state == currentState_) return;
  currentState_ = state;
  (*StateChanged)(*this, state);
}

// Also returns true for a level that has failed already, but then no second event goes out.
bool Level::TryFailed() {
  if (currentState_ == State::Completed) return false;
  SetCurrentState(State::Failed);
  return true;
}

void Level::Initialize() {
  // A level that uses up no ammunition leaves the gates as they were. The values below go by
  // position, so their order must match the members of TableGates.
  if (!consumesBolaAmmo) return;
  *TableGates::Current = {shootingRangeEnabled, bolaAmmoEnabled, bolaWeightAnchorFix, bolaEquipModeEnabled};
}

// A new value needs a line here as well as a member in both structs, or the table's value never
// arrives.
void Level::ApplyAbParams(const LevelAbParams& values, const LevelAbParamsMask& mask) {
  if (mask.testAutoFovFit) testAutoFovFit = values.testAutoFovFit;
  if (mask.autoFovFitMaxFov) autoFovFitMaxFov = values.autoFovFitMaxFov;
  if (mask.autoFovFitMargin) autoFovFitMargin = values.autoFovFitMargin;
  if (mask.headBindFallFix) headBindFallFix = values.headBindFallFix;
  if (mask.cameraShakeEnabled) cameraShakeEnabled = values.cameraShakeEnabled;
  if (mask.cameraShakeOnBolaHit) cameraShakeOnBolaHit = values.cameraShakeOnBolaHit;
  if (mask.bolaMissPhysics) bolaMissPhysics = values.bolaMissPhysics;
  if (mask.bolaFloorGrace) bolaFloorGrace = values.bolaFloorGrace;
  if (mask.wrapFxV2) wrapFxV2 = values.wrapFxV2;
}

bool Level::ContainsFeatureKey(const std::vector<std::string>& keys, std::string_view key) {
  return !key.empty() && std::find(keys.begin(), keys.end(), key) != keys.end();
}

std::string Level::TemplateName(std::string_view instanceName) {
  constexpr std::string_view Clone = "(Clone)", Blanks = " \t\r\n";
  std::string name(instanceName);
  // Removes every "(Clone)", wherever it stands. " Level_010_Ranch(Clone) (Clone)" becomes "
  // Level_010_Ranch ", and the two trims below leave "Level_010_Ranch".
  for (std::size_t at; (at = name.find(Clone)) != std::string::npos;) name.erase(at, Clone.size());
  // In a name of nothing but blanks the search gives npos; min turns that into the full length, so
  // all of it goes.
  name.erase(0, std::min(name.find_first_not_of(Blanks), name.size()));
  // On an empty name npos + 1 wraps to 0, which is still a valid position to erase from.
  name.erase(name.find_last_not_of(Blanks) + 1);
  return name;
}

}  // namespace Doduva
