// For developers: every throw carries the next element of a list. Keys 1 to 9 choose one, 0 a plain bola for once.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;

class ElementSampler : public Component {
 public:
  std::vector<std::shared_ptr<BolaElementDefinition>> elements;
  int first = 0;  // of the list, in the run's first level
  FIELDS(elements, first)

  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  void Arm(int index);  // below 0: a plain bola

  int throws_ = 0;  // seen so far
};

}  // namespace Doduva::Bola
