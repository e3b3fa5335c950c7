/*
 * Finds the piece of a polyline that holds an arc length, by binary search over its running
 * totals.
 */
#include "game/rope/coil/ArcLengths.h"

#include <algorithm>

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

ArcLengths::Place ArcLengths::Locate(float arc) const {
  // Leaving out both end entries keeps the piece valid for any arc: with totals 0, 1, 3 an arc of
  // 5 still gives piece 1.
  const auto next = std::upper_bound(toPoint_.begin() + 1, toPoint_.end() - 1, arc);
  const int piece = static_cast<int>(next - toPoint_.begin()) - 1;
  const float length = Piece(piece);
  return {piece, length > 1e-9f ? Engine::Clamp01((arc - toPoint_[piece]) / length) : 0.0f};
}

}  // namespace Doduva::Bola::Sim
