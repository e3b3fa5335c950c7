// Lets bound people below it lie still once they have toppled over.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class FallenBoundRelaxer : public Component {
 public:
  float fallenUpDot = 0.7f;   // cosine of the lean from which somebody has fallen; 0: nobody ever does
  float scanInterval = 0.2f;  // s
  FIELDS(fallenUpDot, scanInterval)

  int RelaxedCount() const { return relaxedCount_; }

  FallenBoundRelaxer();
  ~FallenBoundRelaxer() override;
  void OnStart() override;
  void OnPhysicsStep() override;

 private:
  std::vector<Ref<Bola::RagdollBindable>> struggling_;  // or not yet bound
  float nextScan_ = 0;                                  // s of game time
  int relaxedCount_ = 0;
};

}  // namespace Doduva
