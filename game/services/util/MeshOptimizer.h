// Makes flat-shaded meshes simpler: the triangles of each flat face become one polygon, which loses its needless
// corners and is cut into triangles anew. For small meshes: it tells the log every step, and throws above 100
// triangles.
#pragma once

#include <string>
#include <vector>

#include "engine/picture/Mesh.h"
#include "game/services/Names.h"

namespace Pelko {

class MeshOptimizer {
 public:
  // Positions, normals and triangles of the source, without the rest of it. They are rounded to 1 / 2^precisionBits;
  // a corner goes when the outline's turn there has a cosine above parallelThreshold.
  static Mesh Optimize(const Mesh& source, float parallelThreshold, int precisionBits);

  static float QuantizeNumber(float x, int precision);  // to the nearest 1 / precision
  static void QuantizeNumbers(std::vector<Vec3>& numbers, int precisionBits);
  static void MergeVertices(Mesh& mesh);  // of the same position and normal
  static void Count(const Mesh& mesh);    // to the log: vertices, places, places with a normal
  static void DumpMesh(const Mesh& mesh);

  // A polygon; its corners are vertices, counter-clockwise seen from outside.
  class Band {
   public:
    explicit Band(std::vector<int> indices) : indices_(std::move(indices)) {}
    const std::vector<int>& Indices() const { return indices_; }

    bool TryMerge(const Band& other);  // across an edge that both have
    void Simplify();                   // no corner twice in a row, no going there and back
    void RemoveRedundant(const std::vector<Vec3>& positions, float parallelThreshold);
    void Triangulate(const std::vector<Vec3>& positions, std::vector<std::uint32_t>& triangles) const;
    std::string ToText() const;
    std::string ToText(const std::vector<Vec3>& positions) const;

   private:
    Vec3 Normal(const std::vector<Vec3>& positions) const;
    std::vector<int> indices_;
  };
  static std::vector<Band> CreateBands(const Mesh& mesh);
};

}  // namespace Pelko
