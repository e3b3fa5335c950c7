/*
 * Turns the opaque part of a picture into a closed, curved solid. Pixels become a grid of kept
 * cells, small islands can be cleared from it, and the builder then makes a front, a back and
 * walls from what is left. The builder works in that order: the back mirrors all that exists so
 * far, and walls added before it would be mirrored too. Pruning must come before the mesh is
 * built, because the walls follow the borders of the kept cells.
 */
#include "game/people/head/MaskMeshMath.h"

#include <array>

namespace Doduva::ActiveRagdoll {

namespace {

struct Step {
  int x, y;
};
// In the order of Side, whose values index this table and the ends in AddWall; all three must
// change together.
constexpr std::array<Step, 4> Neighbours{{{-1, 0}, {1, 0}, {0, -1}, {0, 1}}};  // by side

struct Grid {
  int width, height;
  bool Has(int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
  std::size_t IndexOf(int x, int y) const { return static_cast<std::size_t>(y * width + x); }
};

// Height of the ball's surface over its centre. The limit keeps the root's argument above zero:
// from 0.999 of the radius outwards the height stays at about 0.045 of the radius instead of
// becoming NaN.
float HeightOverCenter(float px, float py, float radius) {
  const float edge = 0.999f * radius;  // what is farther out is held there
  return std::sqrt(radius * radius - std::min(px * px + py * py, edge * edge));
}
float LeastRadius(float radius) { return std::max(radius, 0.01f); }

class Builder {
 public:
  Builder(Grid grid, Vec2 size, float radius, float thickness)
      : grid_(grid),
        size_(size),
        radius_(radius),
        thickness_(thickness),
        corners_(static_cast<std::size_t>((grid.width + 1) * (grid.height + 1)), -1) {}

  // Neighbouring cells share their corner vertices. Both triangles run counterclockwise as seen
  // from +z, so that the front faces that way.
  void AddFront(int x, int y) {
    const int a = Corner(x, y), b = Corner(x + 1, y), c = Corner(x, y + 1), d = Corner(x + 1, y + 1);
    AddTriangle(a, b, d);
    AddTriangle(a, d, c);
    ++data.keptCellCount;
  }

  // Copies each front vertex inwards along the ball's normal. Vertex i of the front thus has its
  // twin at i + count, which is all that the triangles need. Swapping their last two corners turns
  // them to face backwards.
  void AddBack() {
    const int count = data.frontVertexCount = data.backVertexCount = static_cast<int>(data.vertices.size());
    for (int i = 0; i < count; ++i) {
      const auto front = static_cast<std::size_t>(i);
      Add(Behind(data.vertices[front]), data.uvs[front]);
    }
    // The end is taken beforehand because the loop itself appends triangles.
    for (std::size_t i = 0, end = data.triangles.size(); i < end; i += 3)
      AddTriangle(data.triangles[i] + count, data.triangles[i + 2] + count, data.triangles[i + 1] + count);
  }

  // Closes the gap between front and back along one side of a cell. It gets four vertices of its
  // own, as its picture coordinates differ from those of the front at the same points. The two
  // ends are listed so that the wall faces out of the mask.
  void AddWall(const MaskMeshMath::Edge& edge, float inset) {
    constexpr std::array<std::array<Step, 2>, 4> ends{
        {{{{0, 1}, {0, 0}}}, {{{1, 0}, {1, 1}}}, {{{0, 0}, {1, 0}}}, {{{1, 1}, {0, 1}}}}};
    const Step out = Neighbours[edge.side];
    // Points away from the missing neighbour. With an inset of 1 and 24 cells across, a wall on
    // the −x side reads the picture 1/24 further to the right.
    const Vec2 inward{-static_cast<float>(out.x) * inset / static_cast<float>(grid_.width),
                      -static_cast<float>(out.y) * inset / static_cast<float>(grid_.height)};
    const int first = static_cast<int>(data.vertices.size());
    for (const bool back : {false, true})
      for (const Step end : ends[edge.side]) {
        const Vec2 uv = UvOf(edge.x + end.x, edge.y + end.y);
        const Vec3 front = PointAt(uv);
        Add(back ? Behind(front) : front, uv + inward);
      }
    const int a = first, b = first + 1, backA = first + 2, backB = first + 3;
    AddTriangle(a, backB, b);
    AddTriangle(a, backA, backB);
    ++data.boundaryEdgeCount;
  }

  MaskMeshMath::MaskMeshData data;

 private:
  Vec2 UvOf(int gx, int gy) const {
    return {static_cast<float>(gx) / static_cast<float>(grid_.width),
            static_cast<float>(gy) / static_cast<float>(grid_.height)};
  }
  Vec3 PointAt(Vec2 uv) const {
    return MaskMeshMath::CurvePoint((uv.x - 0.5f) * size_.x, (uv.y - 0.5f) * size_.y, radius_);
  }
  Vec3 Behind(Vec3 front) const { return front - MaskMeshMath::CurveNormal(front.x, front.y, radius_) * thickness_; }

  // Creates a vertex when a corner is first used and returns the same one from then on. A row has
  // one corner more than it has cells, hence width + 1.
  int Corner(int gx, int gy) {
    int& corner = corners_[static_cast<std::size_t>(gy * (grid_.width + 1) + gx)];
    if (corner < 0) corner = Add(PointAt(UvOf(gx, gy)), UvOf(gx, gy));
    return corner;
  }
  int Add(Vec3 point, Vec2 uv) {
    data.vertices.push_back(point);
    data.uvs.push_back(uv);
    return static_cast<int>(data.vertices.size()) - 1;
  }
  void AddTriangle(int a, int b, int c) { data.triangles.insert(data.triangles.end(), {a, b, c}); }

  Grid grid_;
  Vec2 size_;
  float radius_, thickness_;
  std::vector<int> corners_;  // the vertex at each corner of the grid; −1: none yet
};

}  // namespace

// ---- The silhouette --------------------------------------------------------------------------------

MaskMeshMath::Occupancy MaskMeshMath::BuildOccupancy(std::span<const std::uint8_t> pixels, int texW, int texH,
                                                     int cellsX, int cellsY, int alphaThreshold) {
  if (cellsX <= 0 || cellsY <= 0) return {};
  const Grid cells{cellsX, cellsY}, picture{std::max(texW, 0), std::max(texH, 0)};
  Occupancy occupancy(static_cast<std::size_t>(cellsX * cellsY));
  // Four bytes a pixel: with fewer than width × height × 4 of them no cell is marked, rather than
  // reading past the end.
  if (pixels.size() < 4 * picture.IndexOf(0, picture.height)) return occupancy;
  const auto isOpaque = [&](int x, int y) { return pixels[4 * picture.IndexOf(x, y) + 3] >= alphaThreshold; };
  for (int y = 0; y < cellsY; ++y)
    for (int x = 0; x < cellsX; ++x)
      for (int row = texH * y / cellsY; row < texH * (y + 1) / cellsY; ++row)
        for (int column = texW * x / cellsX; column < texW * (x + 1) / cellsX; ++column)
          if (isOpaque(column, row)) occupancy[cells.IndexOf(x, y)] = true;
  return occupancy;
}

// Floods each group of cells that touch by their sides. Two cells that meet just at a corner are
// two islands of one, so a minimum of 2 clears both.
int MaskMeshMath::PruneIslands(Occupancy& occupancy, int cellsX, int cellsY, int minCells) {
  if (minCells <= 1) return 0;
  const Grid cells{cellsX, cellsY};
  Occupancy visited(occupancy.size());
  int removed = 0;
  for (int y = 0; y < cellsY; ++y)
    for (int x = 0; x < cellsX; ++x) {
      std::vector<Step> island;
      const auto visit = [&](int cx, int cy) {
        if (!cells.Has(cx, cy) || !occupancy[cells.IndexOf(cx, cy)] || visited[cells.IndexOf(cx, cy)]) return;
        visited[cells.IndexOf(cx, cy)] = true;
        island.push_back({cx, cy});
      };
      visit(x, y);
      // The island is also the queue: visit appends to it while this loop walks along. The cell is
      // copied because appending may move the vector's storage.
      for (std::size_t next = 0; next < island.size(); ++next) {
        const Step from = island[next];
        for (const Step step : Neighbours) visit(from.x + step.x, from.y + step.y);
      }
      // Starting from an empty or visited cell gives an island of size 0, which passes here and
      // removes nothing.
      if (static_cast<int>(island.size()) >= minCells) continue;
      for (const Step cell : island) occupancy[cells.IndexOf(cell.x, cell.y)] = false;
      removed += static_cast<int>(island.size());
    }
  return removed;
}

std::vector<MaskMeshMath::Edge> MaskMeshMath::CollectBoundaryEdges(const Occupancy& occupancy, int cellsX, int cellsY) {
  const Grid cells{cellsX, cellsY};
  // Outside the grid counts as empty, so a mask that touches the picture's border gets walls there
  // as well. A single cell has 4 edges, two side by side have 6.
  const auto isKept = [&](int x, int y) { return cells.Has(x, y) && occupancy[cells.IndexOf(x, y)]; };
  std::vector<Edge> edges;
  for (int y = 0; y < cellsY; ++y)
    for (int x = 0; x < cellsX; ++x)
      for (const Side side : {DirNegX, DirPosX, DirNegY, DirPosY})
        if (isKept(x, y) && !isKept(x + Neighbours[side].x, y + Neighbours[side].y)) edges.push_back({x, y, side});
  return edges;
}

// ---- The solid -------------------------------------------------------------------------------------

Vec3 MaskMeshMath::CurvePoint(float px, float py, float radius) {
  const float r = LeastRadius(radius);
  return {px, py, HeightOverCenter(px, py, r) - r};
}

Vec3 MaskMeshMath::CurveNormal(float px, float py, float radius) {
  return Normalize(Vec3(px, py, HeightOverCenter(px, py, LeastRadius(radius))));
}

// One kept cell yields 4 front, 4 back and 16 wall vertices with 12 triangles. No kept cells give
// an empty mesh.
MaskMeshMath::MaskMeshData MaskMeshMath::BuildMeshData(const Occupancy& occupancy, int cellsX, int cellsY, float width,
                                                       float height, float curvatureRadius, float thickness,
                                                       float rimUvInsetCells) {
  const Grid cells{cellsX, cellsY};
  Builder mask(cells, {width, height}, curvatureRadius, thickness);
  for (int y = 0; y < cellsY; ++y)
    for (int x = 0; x < cellsX; ++x)
      if (occupancy[cells.IndexOf(x, y)]) mask.AddFront(x, y);
  mask.AddBack();
  for (const Edge& edge : CollectBoundaryEdges(occupancy, cellsX, cellsY)) mask.AddWall(edge, rimUvInsetCells);
  return std::move(mask.data);
}

}  // namespace Doduva::ActiveRagdoll
