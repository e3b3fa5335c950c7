/*
 * Chooses the arm for a water element from the level's setting and hands it the element's own
 * profile, where null leaves the arm its default. A puddle slip gets an arm just for that call, so
 * whatever must last longer is kept in components of the person.
 */
#include "game/elements/water/rampage/WaterRampageFeature.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/water/WaterTuning.h"
#include "game/elements/water/rampage/WaterRampageArmA.h"
#include "game/elements/water/rampage/WaterRampageArmB.h"
#include "game/elements/water/rampage/WaterRampageFaint.h"
#include "game/elements/water/rampage/WaterRampageProfile.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/RagdollSlipReaction.h"

namespace Doduva::Bola {

std::unique_ptr<IWaterRampageArm> WaterRampageFeature::CreateFor(const BolaElementDefinition* element,
                                                                 const Component& context) {
  if (!element || element->kind != BolaElementKind::Water) return nullptr;
  switch (ResolveArm(&context)) {
    case FeatureArm::A:
      return std::make_unique<WaterRampageArmA>(element->water.waterRampageArmA);
    case FeatureArm::B:
      return std::make_unique<WaterRampageArmB>(element->water.waterRampageArmB);
    case FeatureArm::None:
      break;
  }
  return nullptr;
}

const WaterRampageProfile& WaterRampageFeature::ResolveCommon(const BolaElementDefinition& element) {
  // Static, so a reference to the fallback stays valid after the call, as WaterRampage keeps one.
  static const auto usual = std::make_shared<WaterRampageProfile>();
  return element.water.waterRampageCommon ? *element.water.waterRampageCommon : *usual;
}

bool WaterRampageFeature::HandlePuddleTrip(RagdollBindable& target, const BolaElementDefinition& element, int eventId,
                                           const Component& puddle) {
  const auto arm = CreateFor(&element, puddle);
  auto* slip = target.Owner().Get<RagdollSlipReaction>();
  if (!arm || !slip || !slip->IsDown()) return false;
  WaterRampageFaint& faint = WaterRampageFaint::For(target);
  // Asked before anything moves: somebody watched or fainted already isn't thrown again.
  // BeginTripWatch comes last, since it would make this check fail.
  if (!faint.CanBeginTripWatch()) return false;
  const WaterRampageProfile& common = ResolveCommon(element);
  arm->OnTrip({target, eventId, common});
  slip->HoldDown();
  faint.BeginTripWatch(common);
  return true;
}

}  // namespace Doduva::Bola
