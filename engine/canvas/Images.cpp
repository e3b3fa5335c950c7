// Pictures on a canvas, and the effects that change a mesh.
#include "engine/canvas/CanvasSystem.h"

namespace Engine {
namespace {

constexpr float PixelsPerUnit = 100;  // of a sprite that is shown pixel for unit

// A rectangle between two others' edges, by shares.
Rect Part(Rect of, Vec2 low, Vec2 high) { return {of.min + low * of.size, (high - low) * of.size}; }

// Nine fields: corners keep the border's size, sides stretch one way, the middle both ways. The
// border's x, y, z and w are left, bottom, right and top.
void AddSliced(UiMesh& into, Rect at, Rect uv, Vec4 border, Vec4 uvBorder, Color color) {
  // Four edges make three columns: a width of 100 with borders 20 and 30 gives 0, 20, 70 and 100.
  const float x[] = {at.min.x, at.min.x + border.x, at.Max().x - border.z, at.Max().x};
  const float y[] = {at.min.y, at.min.y + border.y, at.Max().y - border.w, at.Max().y};
  const float u[] = {uv.min.x, uv.min.x + uvBorder.x, uv.Max().x - uvBorder.z, uv.Max().x};
  const float v[] = {uv.min.y, uv.min.y + uvBorder.y, uv.Max().y - uvBorder.w, uv.Max().y};
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) {
      const Vec2 size{x[column + 1] - x[column], y[row + 1] - y[row]};
      // A border of zero, or borders that fill the rectangle, leave fields without extent, which
      // need no quad.
      if (size.x <= 0 || size.y <= 0) continue;
      into.AddQuad({{x[column], y[row]}, size}, {{u[column], v[row]}, {u[column + 1] - u[column], v[row + 1] - v[row]}},
                   color);
    }
}

// Clockwise from the top, as a fan about the centre whose corners lie on the rectangle's edge.
void AddRadial(UiMesh& into, Rect at, Rect uv, float amount, Color color) {
  // Position and texture use the same share, so the picture stays in place while the fan uncovers
  // it.
  const auto vertex = [&](Vec2 share) {
    into.vertices.push_back({at.min + share * at.size, uv.min + share * uv.size, color});
    return static_cast<std::uint32_t>(into.vertices.size() - 1);
  };
  const auto edge = [](float turn) {  // where the hand of a clock leaves the unit square
    const Vec2 hand{std::sin(turn * 2 * Pi), std::cos(turn * 2 * Pi)};
    // Dividing by the longer part stretches the hand to the edge: an eighth of a turn has two
    // equal parts and ends in the corner (1, 1).
    return Vec2(0.5f) + hand * (0.5f / std::max(std::abs(hand.x), std::abs(hand.y)));
  };
  const std::uint32_t centre = vertex(Vec2(0.5f));
  std::uint32_t last = vertex(edge(0));
  // The fan must stop at each corner of the square, or a triangle would cut it off. An amount of
  // 0.3 gives triangles up to 0.125 and 0.3, then ends; a full turn gives five. The caller keeps
  // amount above 0 and at most 1.
  for (const float corner : {0.125f, 0.375f, 0.625f, 0.875f, 1.0f}) {
    const std::uint32_t next = vertex(edge(std::min(corner, amount)));
    into.triangles.insert(into.triangles.end(), {centre, last, next});
    last = next;
    if (corner >= amount) return;
  }
}

// The mesh once more behind itself, moved and in one colour.
void AddCopies(UiMesh& mesh, std::span<const Vec2> offsets, Color color, bool useAlpha) {
  // Taken out first, since the mesh is written anew while its old content is read.
  const UiMesh original = std::move(mesh);
  const auto count = static_cast<std::uint32_t>(original.vertices.size());
  mesh = {};
  mesh.vertices.reserve(original.vertices.size() * (offsets.size() + 1));
  mesh.triangles.reserve(original.triangles.size() * (offsets.size() + 1));
  // The last round adds the original unmoved, so it is painted over its copies. A quad with eight
  // offsets ends with 36 vertices and 54 indices.
  for (std::size_t copy = 0; copy <= offsets.size(); ++copy) {
    for (const std::uint32_t index : original.triangles)
      mesh.triangles.push_back(index + static_cast<std::uint32_t>(copy) * count);
    for (UiVertex vertex : original.vertices) {
      if (copy < offsets.size()) {
        vertex.position += offsets[copy];
        // Alpha 0.5 on a vertex of alpha 0.5 gives 0.25, so a copy fades with its graphic; without
        // useAlpha it keeps its own.
        vertex.color = color.WithAlpha(useAlpha ? color.a * vertex.color.a : color.a);
      }
      mesh.vertices.push_back(vertex);
    }
  }
}

}  // namespace

COMPONENT(Image);
COMPONENT(Outline);
COMPONENT(Shadow);
ASSET(Sprite);

// Exactly what was picked, where that was in 256 steps.
Color PickedFrom(Color linear) {
  Color picked = LinearToGamma(linear);
  // The way through linear values leaves tiny errors, so a part within 0.00001 of a step snaps to
  // it. A true 0.5 lies about 0.002 from 128/255 and stays.
  for (float* part : {&picked.r, &picked.g, &picked.b, &picked.a})
    if (const float step = std::round(*part * 255) / 255; std::abs(step - *part) < 1e-5f) *part = step;
  return picked;
}

void UiMesh::AddQuad(Rect at, Rect uv, Color color) {
  // Counted before the corners are added, so quads can pile up in one mesh. Both triangles share
  // the diagonal from corner 0 to corner 2.
  const auto first = static_cast<std::uint32_t>(vertices.size());
  for (const Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)})
    vertices.push_back({at.min + corner * at.size, uv.min + corner * uv.size, color});
  for (const std::uint32_t index : {0u, 1u, 2u, 2u, 3u, 0u}) triangles.push_back(first + index);
}

// ---- Sprites ---------------------------------------------------------------------------------

std::shared_ptr<Sprite> Sprite::Of(std::shared_ptr<Texture> texture, Vec4 border) {
  auto sprite = std::make_shared<Sprite>();
  // Read before the next line moves the texture away.
  if (texture) sprite->name = texture->name;
  sprite->texture = std::move(texture);
  sprite->border = border;
  return sprite;
}

Rect Sprite::Pixels() const {
  // A part without extent stands for the whole texture; with no texture either, the result is
  // empty.
  if (part.size.x > 0 && part.size.y > 0) return part;
  return texture ? Rect{{}, {texture->width, texture->height}} : Rect{};
}

// A picture 64 pixels wide with 200 pixels per unit measures 32; with 100 it stays 64.
Vec2 Sprite::Size() const { return Pixels().size * (PixelsPerUnit / std::max(pixelsPerUnit, 0.001f)); }

// ---- Images ----------------------------------------------------------------------------------

std::shared_ptr<Texture> Image::DrawnTexture() const { return sprite ? sprite->texture : nullptr; }

// The sprite counts by its address, so a change inside the same sprite doesn't show here. Fill
// amounts are told apart in steps of 1/100000.
std::size_t Image::Look() const {
  const auto number = static_cast<std::size_t>(std::lround(fillAmount * 100000));
  return std::hash<const void*>()(sprite.get()) * 31 + number * 16 + static_cast<std::size_t>(fill) * 2 +
         (keepAspect ? 1 : 0);
}

void Image::SetNativeSize() {
  if (!sprite) return;
  UiRect& area = Area();
  area.anchorMax = area.anchorMin;
  area.size = sprite->Size();
}

void Image::Build(UiMesh& into) {
  Rect at = Area().Local();
  if (at.size.x <= 0 || at.size.y <= 0) return;
  // Without a picture only the horizontal fill cuts the rectangle; the other kinds show it whole.
  if (!sprite || !sprite->texture)
    return into.AddQuad(fill == Fill::Horizontal ? Part(at, {0, 0}, {Clamp01(fillAmount), 1}) : at, {}, color);

  const Rect pixels = sprite->Pixels();
  const Vec2 whole(std::max(sprite->texture->width, 1), std::max(sprite->texture->height, 1));
  const Rect uv{pixels.min / whole, pixels.size / whole};
  if (keepAspect && fill != Fill::Sliced && pixels.size.x > 0 && pixels.size.y > 0) {
    // The largest size that fits, with the pivot sharing out what is left over: 50 by 50 in 200 by
    // 100 grows to 100 by 100 and, at pivot 0.5, starts 50 from the left.
    const Vec2 fitting = pixels.size * std::min(at.size.x / pixels.size.x, at.size.y / pixels.size.y);
    at = {at.min + (at.size - fitting) * Area().pivot, fitting};
  }

  switch (fill) {
    case Fill::Simple:
      return into.AddQuad(at, uv, color);
    case Fill::Horizontal:
      // Rectangle and texture are cut by the same share, so the picture is uncovered rather than
      // squeezed.
      return into.AddQuad(Part(at, {0, 0}, {Clamp01(fillAmount), 1}), Part(uv, {0, 0}, {Clamp01(fillAmount), 1}),
                          color);
    case Fill::Radial:
      if (fillAmount > 0) AddRadial(into, at, uv, Clamp01(fillAmount), color);
      return;
    case Fill::Sliced: {
      // Round corners stay round in a rectangle that is smaller than its borders.
      const Vec4 border = sprite->border * (PixelsPerUnit / std::max(sprite->pixelsPerUnit, 0.001f));
      // At most 1, so borders shrink but don't grow: 20 + 20 in a width of 30 gives 0.75, hence 15
      // each and no middle. The texture's borders stay unscaled, so a corner shows its whole
      // picture, only smaller.
      const float fit = std::min(
          {1.0f, at.size.x / std::max(border.x + border.z, 0.001f), at.size.y / std::max(border.y + border.w, 0.001f)});
      return AddSliced(into, at, uv, border * fit, sprite->border / Vec4(whole, whole), color);
    }
  }
}

// ---- Effects ---------------------------------------------------------------------------------

void Outline::Change(UiMesh& mesh) {
  Vec2 round[8];
  // Eight copies, an eighth of a turn apart, on an ellipse whose half axes are distance.x and
  // distance.y.
  for (int i = 0; i < 8; ++i) {
    const float angle = static_cast<float>(i) * Pi / 4;
    round[i] = distance * Vec2(std::cos(angle), std::sin(angle));
  }
  AddCopies(mesh, round, color, useGraphicAlpha);
}

// One copy, with the single distance passed as a span of length 1. Unlike an outline it takes the
// graphic's alpha in every case.
void Shadow::Change(UiMesh& mesh) { AddCopies(mesh, {&distance, 1}, color, true); }

}  // namespace Engine
