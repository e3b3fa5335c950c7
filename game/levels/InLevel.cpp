/*
 * Finds the object that bounds a component's level and collects the people below it. An inactive
 * Level counts too, so the root stays the same while the level is switched off.
 */
#include "game/levels/InLevel.h"

#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva {

SceneObject& InLevel::RootOf(const Component& context) {
  const Level* level = context.Owner().InParents<Level>(Search::IncludeInactive);
  return level ? level->Owner() : context.Owner().Root();
}

std::vector<Ref<Bola::RagdollBindable>> InLevel::People(const Component& context, Search search) {
  return All<Bola::RagdollBindable>(context, search);
}

}  // namespace Doduva
