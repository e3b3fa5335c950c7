// The root of every level: whether it is still being played, and every switch that the rest of the game reads.
//
// A component finds its level with Owner().InParents<Level>(Search::IncludeInactive).
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/view/style/LevelFogSettings.h"

namespace Engine {
class Material;
}

namespace Doduva {

namespace Emotion {
enum class EmotionBehaviourKind : int;
enum class EmotionLevelReactionMode : int;
}  // namespace Emotion
class VisualStyleDefinition;
struct LevelAbParams;
struct LevelAbParamsMask;

class Level : public Component {
 public:
  enum class State : int { Playing = 0, Completed = 1, Failed = 2 };

  std::shared_ptr<VisualStyleDefinition> visualStyleOverride;  // its own theme; the game's unless set
  LevelFogSettings fog;
  std::shared_ptr<Material> skyboxOverride;  // its own sky; the style's unless set

  // A level table may replace each of these.
  bool testAutoFovFit = false;      // at the start the view widens until every counted target is on the screen
  float autoFovFitMaxFov = 75;      // degrees, 60 to 90
  float autoFovFitMargin = 0.06f;   // share of the screen kept free on each side, 0 to 0.2
  bool headBindFallFix = false;     // a bind around the head is judged on the head's ball, so that such a person falls
  bool cameraShakeEnabled = false;  // when bolas strike and when things land
  bool cameraShakeOnBolaHit = false;  // also at the moment of the hit
  int maxLiveBolas = -1;              // in the air or wrapping; −1: the bola's tuning, 0: no limit
  int bolaElementIndex = -1;          // −1: the bola's tuning, 0: none, n: its n-th element
  int bolaGrantPolicyIndex = -1;      // which shots are special; −1: the bola's tuning, 0: none, n: its n-th policy
  bool bolaMissPhysics = false;       // a repelled bola falls as a rope and stays on the floor
  bool bolaFloorGrace = false;        // a bola that touches the floor slides on and may still wrap
  bool wrapFxV2 = false;

  // A level table always replaces these.
  bool emotionReactionsEnabled = false;   // people feel and act it out
  bool elementFxLightingEnabled = false;  // lights of element effects follow the level's brightness
  bool bolaAmmoEnabled = false;           // special bolas, their ammunition and the shop
  bool shootingRangeEnabled = false;      // the way into the try-out range shows
  bool bolaEquipModeEnabled = false;      // the offer after a clear hands out bolas that stay equipped
  bool bolaWeightAnchorFix = false;       // the weights snap to the wrap when a bind completes
  bool headBindReleaseFix = false;        // a coil that meets no part holds the nearest one
  bool eatManClearOnBind = false;         // giant-eater levels clear at the bind, not after the meal
  bool magnetPropsEnabled = false;        // further props follow the magnet
  bool envInteractionsEnabled = false;    // elements act on the surroundings
  bool zapStunV2Enabled = false;
  bool magnetStrandFxEnabled = false;    // the magnet's pull is drawn
  bool offscreenForfeitEnabled = false;  // unbound people who leave the screen for good drop out of play
  std::vector<std::string> levelFeatureKeys;

  std::vector<Emotion::EmotionBehaviourKind> disabledEmotionBehaviours;  // reactions of the body that never happen here
  Emotion::EmotionLevelReactionMode emotionReactionsMode{};
  bool keepBindDebris = true;        // what flies off bound people stays in the level
  bool countsTowardProgress = true;  // binds earn currency; not in practice levels
  bool consumesBolaAmmo = true;      // shots use up ammunition; not in practice levels
  FIELDS(visualStyleOverride, fog, skyboxOverride, testAutoFovFit, autoFovFitMaxFov, autoFovFitMargin, headBindFallFix,
         cameraShakeEnabled, cameraShakeOnBolaHit, maxLiveBolas, bolaElementIndex, bolaGrantPolicyIndex,
         bolaMissPhysics, bolaFloorGrace, wrapFxV2, emotionReactionsEnabled, elementFxLightingEnabled, bolaAmmoEnabled,
         shootingRangeEnabled, bolaEquipModeEnabled, bolaWeightAnchorFix, headBindReleaseFix, eatManClearOnBind,
         magnetPropsEnabled, envInteractionsEnabled, zapStunV2Enabled, magnetStrandFxEnabled, offscreenForfeitEnabled,
         levelFeatureKeys, disabledEmotionBehaviours, emotionReactionsMode, keepBindDebris, countsTowardProgress,
         consumesBolaAmmo)

  // Of any level; outlives them all: Level::StateChanged->Add(this, &Watcher::OnLevelStateChanged).
  static PerRun<Event<Level&, State>> StateChanged;
  // Enough are bound or out: the clear is certain, though what still happens plays out before the level is Completed.
  static PerRun<Event<Level&>> Won;
  // The play begins and its targets are known. What comes with every level, or with a key, listens from the run's start
  // on:
  //   const AfterFirstScene install([] { Level::Started->Add(&AmbientBed::EnsureFor); });
  static PerRun<Event<Level&>> Started;

  State CurrentState() const { return currentState_; }
  bool IsPlaying() const { return currentState_ == State::Playing; }
  void SetCurrentState(State state);  // tells nobody when it is that already
  void ForceComplete() { SetCurrentState(State::Completed); }
  bool TryFailed();  // not once it is completed
  void ForceFailed() { SetCurrentState(State::Failed); }

  void Initialize();  // publishes its TableGates, unless it is a practice level
  void ApplyAbParams(const LevelAbParams& values, const LevelAbParamsMask& mask);

  // Asks this level alone; FeatureKeys::IsOn asks its table, too.
  bool IsFeatureOn(std::string_view key) const { return ContainsFeatureKey(levelFeatureKeys, key); }
  static bool ContainsFeatureKey(const std::vector<std::string>& keys, std::string_view key);  // never an empty key

  std::string TemplateName() const { return TemplateName(Owner().Name()); }  // "Level_010_Ranch"
  static std::string TemplateName(std::string_view instanceName);  // without "(Clone)" and the blanks around it

 private:
  State currentState_ = State::Playing;
};

}  // namespace Doduva
