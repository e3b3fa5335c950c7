/*
 * Cuts a mesh where a caller's value changes sign and fills one mesh for each side. The
 * constructor goes through the triangles once: where the corners agree, a triangle goes whole to
 * its side, and otherwise it becomes one triangle on one side and two on the other. A Taker for
 * each side copies vertices when they are first needed and makes new ones on cut edges, so
 * neighbouring triangles share both.
 */
#include "engine/picture/MeshSplit.h"

#include <unordered_map>

namespace Engine {

namespace {

// Adds up the weights of the same bone, so up to eight bones can come out. Halfway between bone 2
// alone and bones 2 and 5 at 0.5 each lie 0.75 for bone 2 and 0.25 for bone 5.
Mesh::BoneWeights Between(const Mesh::BoneWeights& a, const Mesh::BoneWeights& b, float share) {
  std::vector<std::pair<float, int>> all;
  const auto add = [&](const Mesh::BoneWeights& from, float part) {
    for (int i = 0; i < 4; ++i) {
      if (from.weights[i] * part <= 0) continue;
      const auto same =
          std::find_if(all.begin(), all.end(), [&](const auto& one) { return one.second == from.bones[i]; });
      if (same == all.end())
        all.emplace_back(from.weights[i] * part, from.bones[i]);
      else
        same->first += from.weights[i] * part;
    }
  };
  add(a, 1 - share);
  add(b, share);
  // Heaviest first, so that the cut to four drops the lightest. Shorter lists are filled up with
  // weight 0.
  std::sort(all.rbegin(), all.rend());
  all.resize(4);
  const float sum = all[0].first + all[1].first + all[2].first + all[3].first;
  Mesh::BoneWeights mixed;
  for (std::size_t i = 0; i < 4; ++i) {
    mixed.bones[i] = all[i].second;
    mixed.weights[i] = all[i].first / sum;
  }
  return mixed;
}

// One of the two parts: takes over vertices as they are needed.
struct Taker {
  const Mesh& from;
  Mesh& into;
  std::vector<int> places;
  std::unordered_map<std::uint64_t, std::uint32_t> cuts;  // of edges

  Taker(const Mesh& from, Mesh& into) : from(from), into(into), places(from.positions.size(), -1) {}

  std::uint32_t Vertex(std::uint32_t index) {
    if (places[index] >= 0) return static_cast<std::uint32_t>(places[index]);
    places[index] = static_cast<int>(into.positions.size());
    into.positions.push_back(from.positions[index]);
    if (!from.normals.empty()) into.normals.push_back(from.normals[index]);
    if (!from.uvs.empty()) into.uvs.push_back(from.uvs[index]);
    if (!from.colors.empty()) into.colors.push_back(from.colors[index]);
    if (!from.boneWeights.empty()) into.boneWeights.push_back(from.boneWeights[index]);
    return static_cast<std::uint32_t>(places[index]);
  }

  // Two triangles may name the ends of their common edge in opposite order, so the ends are sorted
  // and the share turned with them: 0.25 from 7 to 3 is 0.75 from 3 to 7. A later call for the
  // same edge gets the first one's vertex, whatever its share.
  std::uint32_t Cut(std::uint32_t a, std::uint32_t b, float share) {
    if (a > b) {
      std::swap(a, b);
      share = 1 - share;
    }
    const auto [place, isNew] =
        cuts.emplace(std::uint64_t{a} << 32 | b, static_cast<std::uint32_t>(into.positions.size()));
    if (!isNew) return place->second;
    into.positions.push_back(glm::mix(from.positions[a], from.positions[b], share));
    if (!from.normals.empty()) into.normals.push_back(Normalize(glm::mix(from.normals[a], from.normals[b], share)));
    if (!from.uvs.empty()) into.uvs.push_back(glm::mix(from.uvs[a], from.uvs[b], share));
    if (!from.colors.empty()) into.colors.push_back(Lerp(from.colors[a], from.colors[b], share));
    if (!from.boneWeights.empty()) into.boneWeights.push_back(Between(from.boneWeights[a], from.boneWeights[b], share));
    return place->second;
  }
};

}  // namespace

MeshSplit::MeshSplit(const Mesh& mesh, const std::function<float(std::uint32_t, std::size_t)>& value) {
  Taker low(mesh, below), high(mesh, above);
  for (std::size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
    std::uint32_t corners[3];
    float values[3];
    int under = 0;
    for (std::size_t corner = 0; corner < 3; ++corner) {
      corners[corner] = mesh.triangles[i + corner];
      values[corner] = value(corners[corner], i / 3);
      // A value of exactly 0 counts as above.
      under += values[corner] < 0;
    }
    if (under == 0 || under == 3) {
      Taker& taker = under ? low : high;
      for (const std::uint32_t corner : corners) taker.into.triangles.push_back(taker.Vertex(corner));
      continue;
    }
    // One corner lies alone on its side.
    std::size_t lone = 0;
    while ((values[lone] < 0) != (under == 1)) ++lone;
    const std::size_t next = (lone + 1) % 3, last = (lone + 2) % 3;
    // One value is below 0 and the other isn't, so the divisor can't be 0. Values of -1 and 3 give
    // -1 / -4, a quarter of the way from the lone corner.
    const float toNext = values[lone] / (values[lone] - values[next]),
                toLast = values[lone] / (values[lone] - values[last]);
    Taker &own = under == 1 ? low : high, &other = under == 1 ? high : low;
    const std::uint32_t a = own.Cut(corners[lone], corners[next], toNext),
                        b = own.Cut(corners[lone], corners[last], toLast);
    own.into.triangles.insert(own.into.triangles.end(), {own.Vertex(corners[lone]), a, b});
    const std::uint32_t c = other.Cut(corners[lone], corners[next], toNext),
                        d = other.Cut(corners[lone], corners[last], toLast);
    const std::uint32_t e = other.Vertex(corners[next]), f = other.Vertex(corners[last]);
    // Both halves of the quad keep the winding of the source triangle.
    other.into.triangles.insert(other.into.triangles.end(), {c, e, f, c, f, d});
    if (under == 1)
      seam.push_back({a, b});
    else
      seam.push_back({d, c});
  }
}

}  // namespace Engine
