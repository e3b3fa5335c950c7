// What else there is in a component's level, below the level's root. Without a level it is the tree that the component
// stands in.
//
//   for (const auto& person : InLevel::People(*this)) …
#pragma once

#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class InLevel {
 public:
  static SceneObject& RootOf(const Component& context);

  // In the order of the tree; inactive ones, too, unless asked for Search::Active.
  static std::vector<Ref<Bola::RagdollBindable>> People(const Component& context,
                                                        Search search = Search::IncludeInactive);
  template <class T>
  static std::vector<Ref<T>> All(const Component& context, Search search = Search::IncludeInactive) {
    const std::vector<T*> found = RootOf(context).AllInChildren<T>(search);
    return {found.begin(), found.end()};
  }
};

}  // namespace Doduva
