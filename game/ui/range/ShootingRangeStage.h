// Keeps the targets of the try-out range coming: whoever is bound, or lies there for good, is followed by another one
// in the same place.
//
// Below the level's root, "Targets" holds a place for each common target, and "Targets_Ice" those for one element; each
// place holds the "Template…" of who stands there.
#pragma once

#include <map>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Doduva::Bola {
class BolaLauncher;
class IBindable;
}  // namespace Doduva::Bola

namespace Doduva {

class ShootingRangeConfig;

// On the targets of one element.
class ShootingRangeElementSet : public Component {
 public:
  bool replacesCommon = false;  // the common ones go meanwhile
  FIELDS(replacesCommon)
};

class ShootingRangeStage : public Component {
 public:
  static constexpr std::string_view CommonHolderName = "Targets", ElementHolderPrefix = "Targets_";

  std::shared_ptr<ShootingRangeConfig> rangeConfig;  // as usual unless set
  Ref<Bola::BolaLauncher> launcher;                  // the one beside it unless set
  Ref<SceneObject> arrivalFx;                        // round somebody who takes another one's place
  FIELDS(rangeConfig, launcher, arrivalFx)

  // The player tries out another element: everybody is new, and the element's own targets appear, once nothing flies.
  void RequestReload(Bola::BolaElementKind kind);
  Bola::BolaElementKind ActiveTargetSet() const { return activeSet_; }
  int TargetCount() const;  // that can be thrown at

  void OnStart() override;
  void OnFrame() override;

 private:
  struct Slot {
    Bola::BolaElementKind set{};  // none: common
    Ref<SceneObject> spawn, original, current;
    Ref<Bola::IBindable> target;  // of the current one
    std::optional<float> doneAt;  // real seconds: bound, or down for good; until the next one comes
  };
  void CollectSlots(SceneObject& root);
  void CollectGroup(SceneObject& holder, Bola::BolaElementKind set);
  bool IsShown(Bola::BolaElementKind set) const;
  void Fill(Slot& slot);
  void Place(const Slot& slot) const;
  void HandleBound(Bola::IBindable& target);
  static void WatchFallen(Slot& slot);
  static void Empty(Slot& slot);
  void ApplyReload();
  void HandOverTargets();

  std::vector<Slot> slots_;
  struct ElementSet {
    Ref<SceneObject> holder;
    bool replacesCommon = false;
  };
  std::map<Bola::BolaElementKind, ElementSet> elementSets_;
  Bola::BolaElementKind activeSet_{};
  std::optional<Bola::BolaElementKind> requested_;
  bool reloadPending_ = false;
};

}  // namespace Doduva
