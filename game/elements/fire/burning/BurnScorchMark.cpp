/*
 * Looks at the burnable each frame until it has burnt out, then shows the mark once.
 */
#include "game/elements/fire/burning/BurnScorchMark.h"

namespace Doduva::Bola {

COMPONENT(BurnScorchMark);

void BurnScorchMark::OnFrame() {
  const auto* burnable = Owner().Get<GrassBurnable>();
  if (revealed_ || !burnable || !burnable->IsBurntOut()) return;
  revealed_ = true;
  if (mark) mark->SetActive(true);
}

}  // namespace Doduva::Bola
