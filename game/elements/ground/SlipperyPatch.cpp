#include "game/elements/ground/SlipperyPatch.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/LevelSlipPatchSkin.h"
#include "game/elements/RagdollSlipReaction.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(SlipperyPatch);

SlipperyPatch* SlipperyPatch::TryPlace(const Element& element, Vec3 origin) {
  return dynamic_cast<SlipperyPatch*>(ElementGroundField::TryPlace(element, origin));
}
SlipperyPatch* SlipperyPatch::PlaceAt(const Element& element, const Spot& spot) {
  return dynamic_cast<SlipperyPatch*>(ElementGroundField::PlaceAt(element, spot, true));
}

void SlipperyPatch::OnSetup(const Element& element) {
  element_ = element;
  LevelSlipPatchSkin::Apply(Owner(), element->kind);
  fade_.emplace(Owner());
}

bool SlipperyPatch::ApplyFadeOut(float visible01) {
  if (!fade_ || !fade_->Any()) return false;
  fade_->Apply(visible01);
  return true;
}

bool SlipperyPatch::Affect(RagdollBindable& person, Vec3 /*point*/, int eventId) {
  return RagdollSlipReaction::Trip(&person, std::max(element_->slipDownSeconds, 0.1f),
                                   std::max(element_->slipFootKickSpeed, 0.0f), eventId, element_->slipPoseIndex);
}

}  // namespace Doduva::Bola
