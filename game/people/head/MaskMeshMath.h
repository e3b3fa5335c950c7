// Cuts a mask out of a picture: what isn't transparent becomes a thin solid, bent onto a ball so that it fits in front
// of a head. It lies round the origin, looks along +z and bends back towards −z.
//
// The picture is divided into a grid of cells, stored row by row from the first row of pixels on.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

class MaskMeshMath {
 public:
  enum Side { DirNegX = 0, DirPosX = 1, DirNegY = 2, DirPosY = 3 };
  using Occupancy = std::vector<bool>;  // a cell each: is there mask?
  struct Edge {
    int x, y;  // of the cell
    Side side;
  };
  struct MaskMeshData {
    std::vector<Vec3> vertices;  // of the front, of the back, of the walls between them
    std::vector<Vec2> uvs;       // 0..1 over the whole picture
    std::vector<int> triangles;
    int frontVertexCount = 0, backVertexCount = 0;
    int keptCellCount = 0, boundaryEdgeCount = 0;
  };

  // A cell counts as soon as one of its pixels is opaque enough. Pixels are RGBA.
  static Occupancy BuildOccupancy(std::span<const std::uint8_t> pixels, int texW, int texH, int cellsX, int cellsY,
                                  int alphaThreshold);
  // Clears groups of fewer cells, which are but specks; returns how many cells that were.
  static int PruneIslands(Occupancy& occupancy, int cellsX, int cellsY, int minCells);
  static std::vector<Edge> CollectBoundaryEdges(const Occupancy& occupancy, int cellsX, int cellsY);

  static Vec3 CurvePoint(float px, float py, float radius);
  static Vec3 CurveNormal(float px, float py, float radius);
  // Its walls take their colour from so many cells further inside: at the very edge the picture may be transparent.
  static MaskMeshData BuildMeshData(const Occupancy& occupancy, int cellsX, int cellsY, float width, float height,
                                    float curvatureRadius, float thickness, float rimUvInsetCells);
};

}  // namespace Doduva::ActiveRagdoll
