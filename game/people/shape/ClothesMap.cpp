/*
 * Turns the points of one body part into a grid of distances from a line through its middle, and
 * reads that grid back between cells. The constructor lays the line, keeps the farthest point per
 * cell and fills the empty cells; Find then measures a point against the result. Both go through
 * Locate, so a point is looked up where it would have been stored.
 */
#include "game/people/shape/ClothesMap.h"

namespace Doduva::Bola {

namespace {
constexpr float Ends = 0.25f;  // of the cells along the line, for each of its round ends
constexpr float Unknown = -1;

// 0..4 once round, a quarter for each quadrant. Grows with the angle, and needs no arctangent.
float Turn(float x, float y) {
  // (1, 1) gives 0.5, (-1, 0) gives 2 and (0, -1) gives 3; x < 0 is asked first, as it covers the
  // second and third quadrants.
  const float sum = std::abs(x) + std::abs(y);
  if (sum == 0) return 0;
  const float share = y / sum;
  return x < 0 ? 2 - share : y < 0 ? 4 + share : share;
}
}  // namespace

ClothesMap::ClothesMap(const std::vector<Vec3>& points) {
  if (points.size() < 8) return;
  Bounds box{points.front(), Zero};
  for (const Vec3 point : points) box.Include(point);
  const Vec3 half = box.extents;
  const int longest = half.x >= half.y && half.x >= half.z ? 0 : half.y >= half.z ? 1 : 2;
  along_ = longest == 0 ? Right : longest == 1 ? Up : Forward;
  side_ = longest == 0 ? Up : Right;
  const float thick = (half.x + half.y + half.z - half[longest]) * 0.5f;
  length_ = 2 * std::max(half[longest] - thick, 0.0f);
  from_ = box.center - along_ * (length_ * 0.5f);

  reach_.assign(static_cast<std::size_t>(Along * Around), Unknown);
  for (const Vec3 point : points) {
    const Cell cell = Locate(point);
    // Rounding can yield Around itself, which is cell 0 again.
    float& reach = At(Clamp(RoundToInt(cell.along), 0, Along - 1), RoundToInt(cell.around) % Around);
    reach = std::max(reach, cell.distance);
  }
  FillGaps();
  radius_ = length_ * 0.5f + *std::max_element(reach_.begin(), reach_.end());
}

ClothesMap::Cell ClothesMap::Locate(Vec3 point) const {
  const float height = Dot(point - from_, along_), onLine = Clamp(height, 0.0f, length_);
  const Vec3 away = point - from_ - along_ * onLine;
  Cell cell{.distance = Length(away), .out = DirectionOr(away, side_)};
  const float x = Dot(cell.out, side_), y = Dot(cell.out, Cross(along_, side_)), up = Dot(cell.out, along_);
  const float rise = up / (std::abs(up) + std::sqrt(x * x + y * y));  // −1..1 over the ends
  const float share = length_ > 0 ? onLine / length_ : 0.5f;
  cell.along = (rise < 0   ? Ends * (1 + rise)
                : rise > 0 ? 1 - Ends * (1 - rise)
                           : Lerp(Ends, 1 - Ends, share)) *
               (Along - 1);
  // The ends share all the rows, instead of leaving the middle half to a line of 2 cm.
  if (length_ <= 0.02f) cell.along = (rise + 1) * 0.5f * (Along - 1);  // a ball
  cell.around = Repeat(Turn(x, y) / 4 * Around, Around);
  return cell;
}

// Cells without a point of their own take the mean of those beside them.
void ClothesMap::FillGaps() {
  for (bool hasFilled = true; hasFilled;) {
    hasFilled = false;
    // Reading from a copy lets a pass spread by one cell, whatever the order of the loops.
    const ClothesMap before = *this;
    for (int i = 0; i < Along; ++i)
      for (int j = 0; j < Around; ++j) {
        if (At(i, j) != Unknown) continue;
        float sum = 0, count = 0;
        for (const auto& [di, dj] : {std::pair{0, 1}, {0, Around - 1}, {1, 0}, {-1, 0}}) {
          const int beside = i + di;
          if (beside < 0 || beside >= Along) continue;
          if (const float reach = before.At(beside, (j + dj) % Around); reach != Unknown) sum += reach, ++count;
        }
        if (count == 0) continue;
        At(i, j) = sum / count;
        hasFilled = true;
      }
  }
}

ClothesMap::Place ClothesMap::Find(Vec3 point) const {
  if (IsEmpty()) return {};
  const Cell cell = Locate(point);
  // Stopping at Along - 2 keeps row i + 1 inside the grid; at the very tip, up becomes 1.
  const int i = Clamp(FloorToInt(cell.along), 0, Along - 2), j = FloorToInt(cell.around) % Around,
            next = (j + 1) % Around;
  const float up = Clamp01(cell.along - static_cast<float>(i)), round = cell.around - std::floor(cell.around);
  const float reach = Lerp(Lerp(At(i, j), At(i, next), round), Lerp(At(i + 1, j), At(i + 1, next), round), up);
  return {cell.distance - reach, cell.out};
}

}  // namespace Doduva::Bola
