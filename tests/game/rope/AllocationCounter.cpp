/*
 * Replaces the global new and delete with malloc and free and counts each request on the way. The
 * throwing form calls the other one, so it must not count again itself.
 */
#include "tests/game/rope/AllocationCounter.h"

#include <cstdlib>
#include <new>

namespace Doduva::Bola::Sim {

static int allocations = 0;

int Allocations() { return allocations; }

}  // namespace Doduva::Bola::Sim

void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
  ++Doduva::Bola::Sim::allocations;
  return std::malloc(size);
}
void* operator new(std::size_t size) {
  if (void* memory = operator new(size, std::nothrow)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
