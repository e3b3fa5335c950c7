// Draws at people as chance has it; often at somebody who was hit a moment ago, for that is when features meet.
#pragma once

#include <fstream>
#include <string>
#include <vector>

#include "engine/app/TouchScript.h"
#include "engine/base/Random.h"
#include "engine/core/Object.h"
#include "game/Names.h"

namespace Doduva::Bola {
class RagdollBindable;
}

class Strokes {
 public:
  Strokes(std::uint64_t seed, const std::string& file) : chance_(seed), script_(file) {}
  void Feed(double time);  // after every frame: what is due in the next one

 private:
  using Person = Doduva::Bola::RagdollBindable;
  const Person* ChooseTarget();
  std::string Draw(const Person& target, double time);

  Engine::RandomStream chance_;  // its own: the game's stays as it is
  Engine::TouchScript touches_;
  std::ofstream script_;                  // all touches so far, also of a run that breaks off
  double next_ = 1;                       // s of the run
  std::vector<Engine::Ref<Person>> hit_;  // the latest last
};
