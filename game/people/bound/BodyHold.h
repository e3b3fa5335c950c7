// What a person's body may still do while somebody holds it.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct BodyHold {
  bool stands = false;       // something may hold its hips up
  bool struggles = false;    // in its rope; it trembles, too
  bool straightens = false;  // arms and legs to attention where the coils hold them
  bool animates = false;     // stands where its animation does, and nothing pushes it
  bool drifts = true;        // storms, jets and magnets may take it along
  bool hidden = false;       // indoors, in a barrel: ropes, storms and blasts pass it by

  static constexpr BodyHold Free() {
    return {.stands = true, .struggles = true, .straightens = true, .animates = true};
  }
  static constexpr BodyHold Hidden() {
    BodyHold may = Free();
    may.hidden = true;
    return may;
  }
};

class BodyHolds {
 public:
  void Put(const Component& owner, BodyHold hold);  // in place of what it asked for before
  void Remove(const Component& owner);
  bool ForgetTheGone();  // whether there were any

  // What all of them leave to it; apart from one, if any.
  BodyHold Left(const Component* except = nullptr) const;
  BodyHold Of(const Component& owner) const;

 private:
  struct Held {
    Ref<const Component> owner;
    BodyHold hold;
  };
  std::vector<Held> holds_;
};

}  // namespace Doduva::Bola
