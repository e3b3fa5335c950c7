// Why which targets of a level dropped out, in the order in which they did.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Doduva::Bola {

class IBindable;

class ForfeitReasonLog {
 public:
  void Add(IBindable& target, std::string_view reason);  // the first reason stays
  void Remove(const IBindable& target);                  // bound after all
  std::vector<std::string> Reasons() const;              // each once

 private:
  struct Entry {
    Ref<IBindable> target;
    std::string reason;
  };
  std::vector<Entry> entries_;
};

}  // namespace Doduva::Bola
