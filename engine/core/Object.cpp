#include "engine/core/Object.h"

#include "engine/core/Ids.h"

namespace Engine {

namespace {
// Stored objects outlive runs, so theirs are counted from the other end.
std::uint32_t inScene = 0, stored = 0;
bool storing = false;

// A different, scattered number for every other one, and 0 only for 0.
std::uint32_t Scatter(std::uint32_t count) {
  count ^= count >> 16;
  count *= 0x7feb352du;
  count ^= count >> 15;
  count *= 0x846ca68bu;
  return count ^ count >> 16;
}
int NextId() { return static_cast<int>(Scatter(storing ? 0u - ++stored : ++inScene)); }
}  // namespace

void Ids::Restart() { inScene = 0; }
Ids::Storing::Storing() : before_(std::exchange(storing, true)) {}
Ids::Storing::~Storing() { storing = before_; }

Object::Object() : life_(new Life{this, NextId()}) {}

Object::~Object() {
  EndLife();
  if (--life_->references == 0) delete life_;
}

void Object::EndLife() { life_->object = nullptr; }

}  // namespace Engine
