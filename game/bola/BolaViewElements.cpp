// How special bolas look.
#include "game/bola/BolaView.h"

#include "game/bola/BolaConfig.h"
#include "game/elements/BolaElementDefinition.h"

namespace Doduva::Bola {

// Replaces the element and applies its look at once, so it may also come after the hit:
// hitOccurred_ then asks for the bound rope.
void BolaView::SetElement(std::shared_ptr<BolaElementDefinition> element) {
  element_ = std::move(element);
  ApplyElementVisuals();
}

const BolaLookProfile* BolaView::CurrentLook() const { return nullptr; }
// The whirl's rope has precedence; the element's own is asked for only if there is none.
std::shared_ptr<Material> BolaView::ElementRope(bool bound) const {
  if (auto whirl = ResolveWhirlRope(element_.get(), windWhirlVisual_, bound)) return whirl;
  return ResolveElementRope(element_.get(), CurrentLook(), bound);
}

// Without an element the materials stay as they are.
void BolaView::ApplyElementVisuals() {
  if (!element_) return;
  std::shared_ptr<Material> rope = ElementRope(hitOccurred_);
  // After a hit the element may have no rope for the bound state; the one for flight then stays
  // on. The weight below keeps its material if the element brings none.
  SetRopeMaterial(rope ? rope : ElementRope(false));
  if (std::shared_ptr<Material> weight = ResolveElementWeight(element_.get(), CurrentLook())) SetWeightMaterial(weight);
}

void BolaView::StopWeightElementFx() {}
void BolaView::ApplyMagnetLook() {}
void BolaView::ApplyIceLook() {}
void BolaView::StartIceFrost() {}
void BolaView::TickElementLooks() {}
bool BolaView::RefreshElementWeightAppearance() { return false; }

// The element's colour counts only with its override flag set; otherwise config_ is read and must
// be there.
Color BolaView::WeightEmissionPeak() const {
  return element_ && element_->overrideWeightEmission ? element_->weightEmissionColor : config_->weightEmissionColor;
}

// The prefab goes out as a bare pointer, and the element keeps owning it.
BolaView::BindFx BolaView::ResolveBindFx() const {
  if (!element_) return {};
  return {element_->bindFxPrefab.get(), element_->bindFxScale};
}

}  // namespace Doduva::Bola
