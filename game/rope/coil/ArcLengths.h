// Lengths along a polyline, to find the piece on which an arc length lies.
#pragma once

#include <vector>

namespace Doduva::Bola::Sim {

class ArcLengths {
 public:
  struct Place {
    int piece;  // from this point to the next
    float t;    // 0..1 on it
  };

  explicit ArcLengths(std::size_t pieces = 0) { toPoint_.reserve(pieces + 1); }
  void Add(float pieceLength) { toPoint_.push_back(Total() + pieceLength); }

  float Total() const { return toPoint_.back(); }
  float At(Place place) const { return toPoint_[place.piece] + place.t * Piece(place.piece); }
  Place Locate(float arc) const;  // needs a piece; beyond the ends it is the nearest one

 private:
  float Piece(int piece) const { return toPoint_[piece + 1] - toPoint_[piece]; }

  std::vector<float> toPoint_{0.0f};  // from the first point to each
};

}  // namespace Doduva::Bola::Sim
