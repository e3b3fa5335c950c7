// What is seen of an offer after a clear, beside the shop's card and buttons: "NEW BOLA!", the element's name, and rays
// that turn behind its card.
#pragma once

#include "game/Names.h"
#include "game/ui/hud/ElementPicture.h"
#include "game/ui/hud/HudWidgets.h"

namespace Doduva::UI {

class BolaOfferView {
 public:
  using Element = Bola::BolaElementDefinition;
  static constexpr float Height = 208;  // canvas units of title and name

  void Build(SceneObject& root, const HudWidgets& widgets);  // before the shop, which lies over the rays
  void ApplyLayout(float bannerReserve, float shopCenterX);
  void Apply(bool visible, const Element* element);

 private:
  Ref<UiRect> title_;
  Ref<Image> rays_;
  Ref<Text> name_;
};

}  // namespace Doduva::UI
