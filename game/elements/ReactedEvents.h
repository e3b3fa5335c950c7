// To which throws and strikes a person has reacted. Each gets one reaction, however often it is told; the last few are
// remembered, so that somebody between two burning patches isn't lit by both in turn.
//
// An event's id is positive for a throw (BolaView::ShotId), negative for what the level does
// (ElementReactionApplier::ClaimFieldEventId), and 0 for neither.
#pragma once

#include <algorithm>
#include <array>

namespace Doduva::Bola {

class ReactedEvents {
 public:
  bool IsEmpty() const { return count_ == 0; }
  bool Has(int id) const {
    const auto end = ids_.begin() + std::min(count_, Remembered);
    return std::find(ids_.begin(), end, id) != end;
  }
  // Id 0 only as the first of all.
  bool ShouldReact(int id) const { return IsEmpty() || (id != 0 && !Has(id)); }
  void Add(int id) { ids_[static_cast<std::size_t>(count_++ % Remembered)] = id; }

 private:
  static constexpr int Remembered = 8;
  std::array<int, Remembered> ids_{};
  int count_ = 0;  // of all so far
};

}  // namespace Doduva::Bola
