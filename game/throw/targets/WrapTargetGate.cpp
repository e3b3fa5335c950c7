#include "game/throw/targets/WrapTargetGate.h"

#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

bool WrapTargetGate::Accepts(const IBindable& target) {
  const auto* gate = dynamic_cast<const IWrapTargetGate*>(&target);
  return !gate || gate->AcceptsWrap();
}

}  // namespace Doduva::Bola
