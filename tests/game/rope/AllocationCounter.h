// Counts what the whole test program takes from the heap.
#pragma once

namespace Doduva::Bola::Sim {

int Allocations();

}  // namespace Doduva::Bola::Sim
