// Moves a mouth whose mesh has the shapes of speech: viseme_a, _i, _u, _e, _o and _sil.
#pragma once

#include <array>
#include <string>

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/people/face/lips/LipSyncTimeline.h"

namespace Engine {
class SkinnedMeshRenderer;
}

namespace Doduva {

class LipSyncMouthBinding {
 public:
  std::string Apply(SkinnedMeshRenderer* mouth);  // what is missing; empty when it can speak
  void SetVisemeWeights(const LipSyncWeights& weights);

 private:
  Ref<SkinnedMeshRenderer> mouth_;  // none: it can't
  std::array<int, 6> shapes_{};
};

}  // namespace Doduva
