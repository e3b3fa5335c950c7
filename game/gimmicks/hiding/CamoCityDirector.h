// Hides some of its people in places that it draws anew every time; the others don't come. They stand in the level
// switched off.
#pragma once

#include <vector>

#include "engine/base/Random.h"
#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/hiding/CamoSlotTable.h"

namespace Doduva {

class CamoCityDirector : public Component {
 public:
  static constexpr int Order = -500;  // before the level looks who is there

  Ref<CamoSlotTable> table;
  std::vector<Ref<SceneObject>> bodies;
  int fixedSeed = 0;  // 0: anew every time
  bool logSelection = true;
  FIELDS(table, bodies, fixedSeed, logSelection)

  int UsedSeed() const { return usedSeed_; }
  void OnCreate() override;

  static void ApplySlot(SceneObject& body, const CamoSlot& slot);

 private:
  std::vector<int> Choose(int bodies, RandomStream& random) const;
  int usedSeed_ = 0;
};

}  // namespace Doduva
