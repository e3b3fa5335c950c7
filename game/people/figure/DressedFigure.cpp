/*
 * Builds the mesh of a dressed person from the figure's skin. Each garment is measured on the
 * skin's vertices first: how far they are past its hem, and how thick it is there. From that
 * follows what the outer pieces hide of the inner ones and of the skin. The cloth is then cut from
 * copies of the skin mesh, pushed outwards, hemmed, perhaps striped, and joined behind the bare
 * skin. The measurements go by the skin's vertex numbers, so they fit a copy only until it is
 * split.
 */
#include "game/people/figure/DressedFigure.h"

#include <stdexcept>

#include "engine/picture/MeshMaker.h"
#include "engine/picture/MeshSplit.h"
#include "engine/picture/MeshThin.h"
#include "game/people/figure/FigureSkin.h"

namespace Doduva::ActiveRagdoll {

ASSET(Garment);
ASSET(DressedFigure);

namespace {

constexpr float Under = 0.02f;  // m that a hem reaches over what it hides
constexpr float Even = 0.004f;  // m that no eye misses

const MeshMakerOf<DressedFigure> maker("Figure");

// m beyond a hem, below 0 where it covers.
float BeyondHem(const Garment::Cover& cover, const FigureSkin::Touch& touch) {
  // The largest value wins, so a point is covered only where no limit leaves it bare. A part from
  // 0.2 on a limb of 0.5 m begins at 0.1 m; at 0.06 m the result is 0.04, bare. Without limits it
  // stays at −infinity, covered everywhere.
  float beyond = -Infinity;
  if (cover.part.x > 0) beyond = std::max(beyond, cover.part.x * touch.length - touch.along);
  if (cover.part.y < 1) beyond = std::max(beyond, touch.along - cover.part.y * touch.length);
  if (cover.toward != Zero) beyond = std::max(beyond, cover.beyond - Dot(touch.offset, Normalize(cover.toward)));
  // A slit opens the front only: one of 0.1 m leaves a point 0.02 m from the middle 0.03 m beyond
  // the hem. A strip is the reverse and covers nothing but the front.
  if (cover.slit > 0 && touch.offset.z > 0) beyond = std::max(beyond, cover.slit / 2 - std::abs(touch.offset.x));
  if (cover.strip > 0) beyond = std::max({beyond, std::abs(touch.offset.x) - cover.strip / 2, -touch.offset.z});
  return beyond;
}

float ThicknessAt(const Garment::Cover& cover, const FigureSkin::Touch& touch) {
  const float from = cover.part.x * touch.length, to = cover.part.y * touch.length;
  // Spreads the thicknesses evenly over the covered part: halfway between 0.01 and 0.03 it is
  // 0.02. The list mustn't be empty, or its size less one wraps round; Measure treats such covers
  // as none.
  const float at = Clamp01(InverseLerp(from, to, touch.along)) * static_cast<float>(cover.thick.size() - 1);
  const std::size_t first = std::min(static_cast<std::size_t>(at), cover.thick.size() - 1),
                    next = std::min(first + 1, cover.thick.size() - 1);
  return LerpUnclamped(cover.thick[first], cover.thick[next], at - static_cast<float>(first));
}

// The triangles that are hidden with all their corners. Their vertices stay until the mesh is split.
void DropHidden(Mesh& mesh, const std::vector<char>& isHidden) {
  std::vector<std::uint32_t> seen;
  for (std::size_t i = 0; i < mesh.triangles.size(); i += 3) {
    const std::uint32_t* corners = &mesh.triangles[i];
    // One corner in sight keeps the whole triangle, so that what remains reaches under the hem
    // above it instead of ending short of it.
    if (!isHidden[corners[0]] || !isHidden[corners[1]] || !isHidden[corners[2]])
      seen.insert(seen.end(), corners, corners + 3);
  }
  mesh.triangles = std::move(seen);
}

// With skin and colours, into the last part.
void Join(Mesh& mesh, const Mesh& other) {
  const auto before = static_cast<std::uint32_t>(mesh.positions.size());
  // Texture coordinates aren't carried over; BuildMesh sizes them once everything is joined.
  const auto append = [](auto& mine, const auto& others) { mine.insert(mine.end(), others.begin(), others.end()); };
  append(mesh.positions, other.positions);
  append(mesh.normals, other.normals);
  append(mesh.colors, other.colors);
  append(mesh.boneWeights, other.boneWeights);
  // The other mesh counts its corners from 0, so they move on by the vertices that were here
  // before.
  for (const std::uint32_t corner : other.triangles) mesh.triangles.push_back(before + corner);
  if (!mesh.parts.empty()) mesh.parts.back().count = static_cast<int>(mesh.triangles.size()) - mesh.parts.back().first;
}

// Along a seam the cloth turns in to the skin.
void AddHem(Mesh& cloth, const std::vector<std::array<std::uint32_t, 2>>& seam) {
  constexpr float Depth = 0.03f;  // m, well into the skin
  for (const auto& [a, b] : seam) {
    const Vec3 out = DirectionOr(Cross(cloth.positions[b] - cloth.positions[a], cloth.normals[a]), Up);
    const auto first = static_cast<std::uint32_t>(cloth.positions.size());
    // Four new vertices for each edge, a and b at the surface and again in the depth, rather than
    // shared ones: the rim needs a normal of its own to look like an edge.
    for (const std::uint32_t corner : {a, b})
      for (const float depth : {0.0f, Depth}) {
        cloth.positions.push_back(cloth.positions[corner] - cloth.normals[corner] * depth);
        cloth.normals.push_back(out);
        cloth.colors.push_back(cloth.colors[corner]);
        cloth.uvs.push_back(cloth.uvs[corner]);
        cloth.boneWeights.push_back(cloth.boneWeights[corner]);
      }
    cloth.triangles.insert(cloth.triangles.end(), {first + 2, first, first + 1, first + 2, first + 1, first + 3});
  }
}

// Its texture coordinates tell how far along which limb it lies.
Mesh Striped(const Mesh& cloth, float width, Color color) {
  MeshSplit split(cloth, [&](std::uint32_t vertex, std::size_t triangle) {
    const std::uint32_t* corners = &cloth.triangles[triangle * 3];
    const Vec2 a = cloth.uvs[corners[0]], b = cloth.uvs[corners[1]], c = cloth.uvs[corners[2]];
    const bool isOneLimb = a.y == b.y && b.y == c.y;
    // The line is the multiple of the width nearest to the triangle's middle, and the sign flips
    // at each. With 0.04 m, 0.01 and 0.03 m come out above 0 and are striped, 0.05 and 0.07 m
    // below. If the corners lie on different limbs, their lengths can't be compared, and the
    // triangle goes undivided by its first corner.
    const float middle = (isOneLimb ? (a.x + b.x + c.x) / 3 : a.x) / width, line = std::round(middle);
    const float side = static_cast<int>(line) % 2 == 0 ? 1.0f : -1.0f;
    return side * ((isOneLimb ? cloth.uvs[vertex].x / width : middle) - line);
  });
  split.above.colors.assign(split.above.positions.size(), color);
  Join(split.below, split.above);
  return std::move(split.below);
}

}  // namespace

// A garment measured on every vertex of the skin.
struct DressedFigure::Piece {
  const Garment* cut;
  Color color, stripes;
  std::vector<float> beyond;     // m past its hem
  std::vector<float> thickness;  // m
};

DressedFigure::Piece DressedFigure::Measure(const Worn& worn) const {
  const FigureSkin& skin = figure->Skin();
  Piece piece{worn.cut.get(),
              worn.color.value_or(worn.cut->color),
              worn.stripes.value_or(worn.cut->stripes ? worn.cut->stripes->color : Color()),
              {},
              {}};
  std::vector<const Garment::Cover*> covers;  // of each limb, or null
  for (int limb = 0; limb < skin.LimbCount(); ++limb) {
    const auto cover = piece.cut->covers.find(skin.LimbName(limb));
    covers.push_back(cover == piece.cut->covers.end() || cover->second.thick.empty() ? nullptr : &cover->second);
  }
  for (const FigureSkin::Touches& touches : skin.touches) {
    constexpr float Far = 0.05f;  // m
    float beyond = 0, thickness = 0, covered = 0;
    for (const FigureSkin::Touch& touch : touches) {
      const Garment::Cover* cover = covers[static_cast<std::size_t>(touch.limb)];
      // Bare limbs count as 5 cm past the hem, and the clamp stops one limb from outweighing the
      // rest. A vertex with 0.7 on a limb covered deeply and 0.3 on a bare one gets −0.035 + 0.015
      // = −0.02, still covered.
      beyond += touch.share * (cover ? Clamp(BeyondHem(*cover, touch), -Far, Far) : Far);
      if (!cover) continue;
      thickness += touch.share * ThicknessAt(*cover, touch);
      covered += touch.share;
    }
    piece.beyond.push_back(beyond);
    // Averaged over the covered shares alone; otherwise the cloth would grow thin towards a bare
    // limb.
    piece.thickness.push_back(covered > 0 ? thickness / covered : 0);
  }
  return piece;
}

Mesh DressedFigure::Sew(const Piece& piece, const std::vector<char>& isHidden) const {
  const FigureSkin& skin = figure->Skin();
  Mesh cloth = skin.mesh;
  std::vector<char> isAway = isHidden;
  // Triangles across the hem keep a corner inside and so survive, for the split below to cut them
  // exactly at 0.
  for (std::size_t i = 0; i < isAway.size(); ++i) isAway[i] |= piece.beyond[i] >= 0;
  DropHidden(cloth, isAway);
  for (std::size_t i = 0; i < cloth.positions.size(); ++i) {
    Vec3 out = cloth.normals[i];
    if (skin.HasSole(skin.touches[i][0].limb)) out.y = std::max(out.y, 0.0f);  // shoes don't lift who wears them
    cloth.positions[i] += out * piece.thickness[i];
    // Length and limb travel through the split and the hem as texture coordinates, since Striped
    // can no longer look up the touches of vertices that were made there.
    cloth.uvs[i] = {skin.touches[i][0].along, static_cast<float>(skin.touches[i][0].limb)};
  }
  cloth.colors.assign(cloth.positions.size(), piece.color);
  MeshSplit split(cloth, [&](std::uint32_t vertex, std::size_t) { return piece.beyond[vertex]; });
  AddHem(split.below, split.seam);
  constexpr float Finest = 0.001f;  // m, of stripes that one can see
  const bool isStriped = piece.cut->stripes && piece.cut->stripes->width >= Finest;
  return isStriped ? Striped(split.below, piece.cut->stripes->width, piece.stripes) : std::move(split.below);
}

Mesh DressedFigure::BuildMesh() const {
  if (!figure) throw std::runtime_error("it needs a figure");
  const FigureSkin& skin = figure->Skin();
  std::vector<Piece> pieces;
  for (const Worn& worn : wears)
    if (worn.cut) pieces.push_back(Measure(worn));

  // From the outermost piece inwards, each hides what lies under it.
  std::vector<std::vector<char>> hidden(pieces.size() + 1, std::vector<char>(skin.mesh.positions.size()));
  // hidden[i + 1] is what lies hidden from piece i, and hidden[0] what is hidden of the skin. With
  // trousers and a coat, hidden[2] is empty, hidden[1] comes from the coat and hidden[0] from
  // both.
  for (std::size_t i = pieces.size(); i-- > 0;)
    for (std::size_t vertex = 0; vertex < skin.mesh.positions.size(); ++vertex)
      hidden[i][vertex] = hidden[i + 1][vertex] || pieces[i].beyond[vertex] < -Under;

  Mesh mesh;
  mesh.boneNames = skin.mesh.boneNames;
  mesh.bindPoses = skin.mesh.bindPoses;
  mesh.parts.push_back({0, 0, "Skin"});
  Mesh bare = skin.mesh;
  DropHidden(bare, hidden[0]);
  bare.colors.assign(bare.positions.size(), Color());
  Join(mesh, MeshSplit(bare, [](std::uint32_t, std::size_t) {
               return -1.0f;
             }).below);  // without the vertices that nothing uses
  // Has to stand between the joins: the skin's count is known by now, and Join lengthens whichever
  // part is last.
  if (!pieces.empty()) mesh.parts.push_back({mesh.parts[0].count, 0, "Cloth"});
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    Join(mesh, Sew(pieces[i], hidden[i + 1]));
    if (pieces[i].cut->limbs.empty()) continue;
    // Limbs of the garment's own, such as hang from it, are shaped apart from the skin and aren't
    // cut by what is worn over them.
    Mesh hanging = skin.MeshOf(pieces[i].cut->limbs);
    hanging.colors.assign(hanging.positions.size(), pieces[i].color);
    Join(mesh, hanging);
  }
  mesh.uvs.resize(mesh.positions.size());
  Thin(mesh, Even);
  return mesh;
}

}  // namespace Doduva::ActiveRagdoll
