// A rope that has bound somebody, as it is drawn in this frame.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {
class BolaView;
class RagdollBindable;
}  // namespace Doduva::Bola

struct WoundRope {
  using Person = Doduva::Bola::RagdollBindable;

  Doduva::Bola::BolaView* bola = nullptr;
  std::vector<Engine::Vec3> points;
  std::vector<Person*> people;  // whom it bound, and who are still there
  bool bindsThings = false;     // pillars don't count

  static std::vector<WoundRope> All();
  bool Binds(const Person& person) const;
  float DistanceTo(const Person& person) const;  // m, from the nearest of his joints
  bool LiesOnFloor() const;
};
