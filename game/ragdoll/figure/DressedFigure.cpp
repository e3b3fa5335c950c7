/*
 * Builds one skinned mesh of a figure and its clothes from a text record. Each garment is first
 * measured on the vertices of the skin: how far past its hem they lie and how thick the cloth is
 * there. Then the layers are walked from the outermost inwards to find what is hidden, and the
 * skin and the sewn garments are joined. The measurements are indexed by skin vertex, so a layer
 * must keep its vertex numbering until it is split.
 */
#include "game/ragdoll/figure/DressedFigure.h"

#include <stdexcept>

#include "engine/picture/MeshMaker.h"
#include "engine/picture/MeshSplit.h"
#include "game/ragdoll/figure/FigureSkin.h"

namespace Doduva::ActiveRagdoll {

ASSET(Garment);
ASSET(DressedFigure);

namespace {

constexpr float Under = 0.02f;  // m that a hem reaches over what it hides

void MakeFigure(Mesh& into, std::string_view text) {
  std::string problems;
  const auto asset = Assets::FromRecord("DressedFigure", text, [&](const std::string& problem) { problems += problem + "; "; });
  const auto dressed = std::dynamic_pointer_cast<DressedFigure>(asset);
  if (!dressed || !dressed->figure || !problems.empty()) throw std::runtime_error(problems.empty() ? "it needs a figure" : problems);
  Mesh made = dressed->BuildMesh();
  // The asset part of the given mesh is carried over first, so that its identity outlasts the
  // replacement.
  static_cast<Asset&>(made) = into;
  into = std::move(made);
}
const MeshMaker maker("Figure", MakeFigure);

// m beyond a hem, below 0 where it covers.
float BeyondHem(const Garment::Cover& cover, const FigureSkin::Touch& touch) {
  // The limits are signed distances and the largest wins, so a point is covered only within all of
  // them. With no limit set, minus infinity remains: the whole limb is covered. With part.x 0.25
  // on a limb of 0.4 m the hem is at 0.1 m, and a point at 0.08 m is 0.02 m beyond it.
  float beyond = -Infinity;
  if (cover.part.x > 0) beyond = std::max(beyond, cover.part.x * touch.length - touch.along);
  if (cover.part.y < 1) beyond = std::max(beyond, touch.along - cover.part.y * touch.length);
  if (cover.toward != Zero) beyond = std::max(beyond, cover.beyond - Dot(touch.offset, Normalize(cover.toward)));
  if (cover.slit > 0 && touch.offset.z > 0) beyond = std::max(beyond, cover.slit / 2 - std::abs(touch.offset.x));
  if (cover.strip > 0) beyond = std::max({beyond, std::abs(touch.offset.x) - cover.strip / 2, -touch.offset.z});
  return beyond;
}

float ThicknessAt(const Garment::Cover& cover, const FigureSkin::Touch& touch) {
  // The thicknesses are spread evenly over the covered part and blended between neighbours, so at
  // least one is needed. With {0.01, 0.02, 0.04}, three quarters along gives at = 1.5 and so 0.03
  // m.
  const float from = cover.part.x * touch.length, to = cover.part.y * touch.length;
  const float at = Clamp01(InverseLerp(from, to, touch.along)) * static_cast<float>(cover.thick.size() - 1);
  const std::size_t first = std::min(static_cast<std::size_t>(at), cover.thick.size() - 1), next = std::min(first + 1, cover.thick.size() - 1);
  return LerpUnclamped(cover.thick[first], cover.thick[next], at - static_cast<float>(first));
}

// The triangles that are hidden with all their corners. Their vertices stay until the mesh is split.
void DropHidden(Mesh& mesh, const std::vector<char>& isHidden) {
  std::vector<std::uint32_t> seen;
  for (std::size_t i = 0; i < mesh.triangles.size(); i += 3) {
    const std::uint32_t* corners = &mesh.triangles[i];
    if (!isHidden[corners[0]] || !isHidden[corners[1]] || !isHidden[corners[2]]) seen.insert(seen.end(), corners, corners + 3);
  }
  mesh.triangles = std::move(seen);
}

void AddPart(Mesh& mesh, const Mesh& part, const char* name) {
  const int first = static_cast<int>(mesh.triangles.size());
  const auto vertices = static_cast<std::uint32_t>(mesh.positions.size());
  mesh.positions.insert(mesh.positions.end(), part.positions.begin(), part.positions.end());
  mesh.normals.insert(mesh.normals.end(), part.normals.begin(), part.normals.end());
  mesh.colors.insert(mesh.colors.end(), part.colors.begin(), part.colors.end());
  mesh.boneWeights.insert(mesh.boneWeights.end(), part.boneWeights.begin(), part.boneWeights.end());
  for (const std::uint32_t corner : part.triangles) mesh.triangles.push_back(vertices + corner);
  // Parts that follow each other under one name share an entry, so all the cloth after the skin
  // becomes one.
  if (mesh.parts.empty() || mesh.parts.back().name != name) mesh.parts.push_back({first, 0, name});
  mesh.parts.back().count = static_cast<int>(mesh.triangles.size()) - mesh.parts.back().first;
}

}  // namespace

// A garment measured on every vertex of the skin.
struct DressedFigure::Piece {
  const Garment* cut;
  Color color, stripes;
  std::vector<float> beyond;     // m past its hem
  std::vector<float> thickness;  // m
};

// Mixes the limbs that a vertex touches by their shares. A limb that the garment leaves bare
// counts as 0.05 m beyond the hem, and the clamp keeps one limb's minus infinity from swamping the
// rest. With 0.7 on a deeply covered limb and 0.3 on a bare one, the vertex gets -0.035 + 0.015 =
// -0.02 m.
DressedFigure::Piece DressedFigure::Measure(const Worn& worn) const {
  const FigureSkin& skin = figure->Skin();
  Piece piece{worn.cut.get(), worn.color.value_or(worn.cut->color), worn.stripes.value_or(worn.cut->stripes ? worn.cut->stripes->color : Color()), {}, {}};
  for (const FigureSkin::Touches& touches : skin.touches) {
    constexpr float Far = 0.05f;  // m
    float beyond = 0, thickness = 0, covered = 0;
    for (const FigureSkin::Touch& touch : touches) {
      const auto cover = piece.cut->covers.find(skin.LimbName(touch.limb));
      const bool isCovered = cover != piece.cut->covers.end();
      beyond += touch.share * (isCovered ? Clamp(BeyondHem(cover->second, touch), -Far, Far) : Far);
      if (!isCovered) continue;
      thickness += touch.share * ThicknessAt(cover->second, touch);
      covered += touch.share;
    }
    piece.beyond.push_back(beyond);
    // Divided by the covered share alone, or the cloth would thin out towards bare limbs: 0.7 of
    // 0.02 m is 0.014, and over 0.7 that is 0.02 again.
    piece.thickness.push_back(covered > 0 ? thickness / covered : 0);
  }
  return piece;
}

Mesh DressedFigure::Sew(const Piece& piece, const std::vector<char>& isHidden) const {
  const FigureSkin& skin = figure->Skin();
  Mesh cloth = skin.mesh;
  std::vector<char> isAway = isHidden;
  for (std::size_t i = 0; i < isAway.size(); ++i) isAway[i] |= piece.beyond[i] >= 0;
  DropHidden(cloth, isAway);
  for (std::size_t i = 0; i < cloth.positions.size(); ++i) {
    Vec3 out = cloth.normals[i];
    if (skin.HasSole(skin.touches[i][0].limb)) out.y = std::max(out.y, 0.0f);  // shoes don't lift who wears them
    cloth.positions[i] += out * piece.thickness[i];
    // Until the stripes are cut, the uvs carry the place along the limb and the limb's number.
    cloth.uvs[i] = {skin.touches[i][0].along, static_cast<float>(skin.touches[i][0].limb)};
  }
  cloth.colors.assign(cloth.positions.size(), piece.color);
  MeshSplit split(cloth, [&](std::uint32_t vertex, std::size_t) { return piece.beyond[vertex]; });
  Mesh& sewn = split.below;

  // The hem turns in to the skin.
  for (const auto& [a, b] : split.seam) {
    const Vec3 from = sewn.positions[a], to = sewn.positions[b], normal = sewn.normals[a];
    const Vec3 out = DirectionOr(Cross(to - from, normal), Up);
    // Each seam edge gets four vertices of its own, as the turned-in strip needs another normal:
    // a, a sunk by 0.03 m, b, and b sunk.
    const auto first = static_cast<std::uint32_t>(sewn.positions.size());
    for (const std::uint32_t corner : {a, b})
      for (const float depth : {0.0f, 0.03f}) {
        sewn.positions.push_back(sewn.positions[corner] - sewn.normals[corner] * depth);
        sewn.normals.push_back(out);
        sewn.colors.push_back(sewn.colors[corner]);
        sewn.uvs.push_back(sewn.uvs[corner]);
        sewn.boneWeights.push_back(sewn.boneWeights[corner]);
      }
    sewn.triangles.insert(sewn.triangles.end(), {first + 2, first, first + 1, first + 2, first + 1, first + 3});
  }
  if (!piece.cut->stripes) return std::move(sewn);

  const float width = piece.cut->stripes->width;
  // Cuts each triangle at the stripe line nearest its middle. The sign flips from line to line, so
  // bands alternate: at width 0.05, the value is above 0 from 0.10 to 0.15 m, which takes the
  // stripe color, and below 0 from 0.15 to 0.20 m. Places on different limbs can't be compared, so
  // a triangle across limbs gets one value and stays whole.
  MeshSplit striped(sewn, [&](std::uint32_t vertex, std::size_t triangle) {
    const std::uint32_t* corners = &sewn.triangles[triangle * 3];
    const Vec2 a = sewn.uvs[corners[0]], b = sewn.uvs[corners[1]], c = sewn.uvs[corners[2]];
    const bool isOneLimb = a.y == b.y && b.y == c.y;
    const float middle = (isOneLimb ? (a.x + b.x + c.x) / 3 : a.x) / width, line = std::round(middle);
    const float side = static_cast<int>(line) % 2 == 0 ? 1.0f : -1.0f;
    return side * ((isOneLimb ? sewn.uvs[vertex].x / width : middle) - line);
  });
  striped.above.colors.assign(striped.above.positions.size(), piece.stripes);
  const auto before = static_cast<std::uint32_t>(striped.below.positions.size());
  Mesh& all = striped.below;
  const Mesh& others = striped.above;
  all.positions.insert(all.positions.end(), others.positions.begin(), others.positions.end());
  all.normals.insert(all.normals.end(), others.normals.begin(), others.normals.end());
  all.colors.insert(all.colors.end(), others.colors.begin(), others.colors.end());
  all.boneWeights.insert(all.boneWeights.end(), others.boneWeights.begin(), others.boneWeights.end());
  for (const std::uint32_t corner : others.triangles) all.triangles.push_back(before + corner);
  return std::move(all);
}

Mesh DressedFigure::BuildMesh() const {
  const FigureSkin& skin = figure->Skin();
  std::vector<Piece> pieces;
  for (const Worn& worn : wears)
    if (worn.cut) pieces.push_back(Measure(worn));

  Mesh mesh;
  mesh.boneNames = skin.mesh.boneNames;
  mesh.bindPoses = skin.mesh.bindPoses;
  // From the outermost piece inwards, each hides what lies under it.
  std::vector<std::vector<char>> hidden(pieces.size() + 1, std::vector<char>(skin.mesh.positions.size()));
  // The last one worn is the outermost. hidden[i] holds what piece i and those over it hide, so
  // the skin takes hidden[0], piece i takes hidden[i + 1], and the last row stays clear. A vertex
  // 0.03 m inside a hem is hidden; one 0.01 m inside stays as overlap.
  for (std::size_t i = pieces.size(); i-- > 0;)
    for (std::size_t vertex = 0; vertex < skin.mesh.positions.size(); ++vertex)
      hidden[i][vertex] = hidden[i + 1][vertex] || pieces[i].beyond[vertex] < -Under;

  Mesh bare = skin.mesh;
  DropHidden(bare, hidden[0]);
  // The value is below 0 throughout, so nothing is cut; the split only sheds vertices that no
  // triangle uses.
  bare = MeshSplit(bare, [](std::uint32_t, std::size_t) { return -1.0f; }).below;
  bare.colors.assign(bare.positions.size(), Color());
  AddPart(mesh, bare, "Skin");
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    const Piece& piece = pieces[i];
    AddPart(mesh, Sew(piece, hidden[i + 1]), "Cloth");
    if (piece.cut->limbs.empty()) continue;
    Mesh hanging = skin.MeshOf(piece.cut->limbs);
    hanging.colors.assign(hanging.positions.size(), piece.color);
    AddPart(mesh, hanging, "Cloth");
  }
  // AddPart copies no uvs, so the vertices get blank ones here.
  mesh.uvs.resize(mesh.positions.size());
  return mesh;
}

}  // namespace Doduva::ActiveRagdoll
