/*
 * Decides whether a frightened horse starts a stampede, and which one. The level and its keys
 * choose the arm; then either this horse charges alone or all free horses are gathered into a
 * herd. The answer false leaves the horse to its caller, who lets it bolt as usual. A stampede is
 * recognised by its component, which also keeps a second one from starting.
 */
#include "game/animals/ranch/RanchStampedeFeature.h"

#include "engine/core/Log.h"
#include "engine/sound/Sound.h"
#include "game/animals/ranch/RanchCharge.h"
#include "game/animals/ranch/RanchHerd.h"
#include "game/animals/ranch/RanchStampedeTuning.h"
#include "game/animals/riding/HorseRunner.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"

namespace Doduva {

ASSET(RanchStampedeTuning);

bool RanchStampedeFeature::IsRanch(const Component& context) {
  // Inactive parents count too, so the answer does not depend on the level being switched on.
  const Level* level = context.Owner().InParents<Level>(Search::IncludeInactive);
  return level && level->TemplateName() == LevelName;
}

FeatureArm RanchStampedeFeature::ArmFor(const Component& context) {
  // Off the ranch the keys are not even looked at.
  return IsRanch(context) ? ResolveArm(&context) : FeatureArm::None;
}

void RanchStampedeFeature::ApplyOnStart(const HorseRunner& horse) {
  if (ArmFor(horse) == FeatureArm::None) return;
  if (SceneObject* sign = InLevel::RootOf(horse).Descendant(SignNodeName)) sign->SetActive(false);
}

bool RanchStampedeFeature::TryBeginStampede(HorseRunner& horse) {
  const FeatureArm arm = ArmFor(horse);
  if (arm == FeatureArm::None || horse.HasRider()) return false;
  // Has to come before the search of the whole level, which would find this horse's own stampede
  // and answer false.
  if (horse.Owner().Get<RanchStampede>()) return true;            // it runs already
  if (!InLevel::All<RanchStampede>(horse).empty()) return false;  // one is enough, also when it is over
  const auto tuning = Assets::Load<RanchStampedeTuning>(TuningResourcePath);
  // Nothing has been changed up to here, so the horse can still bolt as usual.
  if (!tuning) {
    Log::Warning("[RanchStampedeFeature] Resources/RanchStampedeTuning.asset が無い。" +
                 std::string(arm == FeatureArm::A ? "突進せず従来の暴走にする" : "群れにせず従来の暴走にする"));
    return false;
  }
  if (arm == FeatureArm::B) return TryBeginHerd(horse, tuning);
  horse.Owner().Add<RanchCharge>().Begin(horse, tuning);
  return true;
}

// Those that are bound or stunned stay behind.
bool RanchStampedeFeature::TryBeginHerd(HorseRunner& horse, const std::shared_ptr<const RanchStampedeTuning>& tuning) {
  std::vector<HorseRunner*> horses;
  // Whoever is left out keeps its HorseRunner and gets no lane.
  for (const Ref<HorseRunner>& each : InLevel::All<HorseRunner>(horse, Search::Active))
    if (!each->HasRider() && each->CurrentPhase() == HorseRunner::Phase::Circling) horses.push_back(each.get());
  RanchHerd::Begin(horses, tuning);
  return true;
}

}  // namespace Doduva
