// Pools of effects by the name of their template. An effect deactivates itself when it is over, and is free again.
#pragma once

#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class EffectControl : public Component {
 public:
  std::vector<Ref<SceneObject>> prefabs;
  FIELDS(prefabs)

  void Initialize();
  SceneObject* GetInstance(std::string_view name);  // a new one, active; null when no template has that name
  void Reserve(std::string_view name, int count);   // so many more free ones
  SceneObject* SetWorld(std::string_view name, Vec3 position);  // shows a free or a new one there
  void HideAll();

  using Pool = std::vector<Ref<SceneObject>>;
  Pool* GetPool(std::string_view name);

 private:
  std::vector<Pool> pools_;  // one for each template
};

}  // namespace Doduva
