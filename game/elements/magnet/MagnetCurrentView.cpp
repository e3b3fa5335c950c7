/*
 * Draws soft quads that drift along a rope, building the whole mesh anew in each Show. Show
 * measures the rope into points_ and cumulative_, advances flow_, then lets At turn each dot's
 * distance along the rope into a place and AddDot append its four vertices. At reads what
 * MeasureRope has just stored, so the measuring has to come first. Positions are worked out in the
 * world and stored relative to the view's own object. Hide switches the renderer off but keeps
 * flow_, so the dots go on from where they were.
 */
#include "game/elements/magnet/MagnetCurrentView.h"

#include "engine/picture/Renderer.h"
#include "game/elements/electric/ElectricArcMath.h"
#include "game/elements/magnet/BolaMagnetLookProfile.h"

namespace Doduva::Bola {

COMPONENT(MagnetCurrentView);

namespace {
constexpr float EndFadeMeters = 0.12f;  // at both ends of the rope
constexpr float FadeInSeconds = 0.15f;
constexpr float Irregular = 0.6f;  // share of the spacing that a dot may be out of line
}  // namespace

MagnetCurrentView* MagnetCurrentView::Create(SceneObject& parent, std::shared_ptr<const BolaMagnetLookProfile> look) {
  if (!look || !look->currentMaterial) return nullptr;
  auto& object = *new SceneObject("MagnetCurrent", &parent);
  auto& view = object.Add<MagnetCurrentView>();
  auto& renderer = object.Add<MeshRenderer>();
  renderer.mesh = view.mesh_ = std::make_shared<Mesh>();
  renderer.castShadows = renderer.receiveShadows = false;
  renderer.renderLayers |= RenderLayer::Undimmed;  // as a bound rope is
  renderer.SetMaterial(look->currentMaterial);
  // Stays off until Show has built at least one dot.
  renderer.SetEnabled(false);
  view.renderer_ = &renderer;
  view.look_ = std::move(look);
  return &view;
}

float MagnetCurrentView::ResolveStrength(float since, float total, float fade) {
  if (since < 0 || since >= total) return 0;
  // Both ramps multiply. With total 2 and fade 0.5, since = 0.075 gives 0.5 from the fade-in, and
  // since = 1.75 gives 0.25 / 0.5 = 0.5 from the fade-out. A fade of 0 ends abruptly at total.
  return Clamp01(since / FadeInSeconds) * (fade > 0 ? Clamp01((total - since) / fade) : 1);
}

void MagnetCurrentView::Hide() {
  drawnDotCount_ = 0;
  if (renderer_) renderer_->SetEnabled(false);
}

void MagnetCurrentView::Show(const LineRenderer* rope, Vec3 cameraPosition, float seconds, float strength) {
  if (!renderer_ || !rope || strength <= 0 || rope->points.size() < 2) return Hide();
  MeasureRope(*rope);
  const float length = cumulative_.back();
  // The divisions below need a length and a dot maximum that aren't zero.
  if (length <= 1e-4f || look_->currentMaxDots < 1) return Hide();

  const float perMeter = look_->currentDotsPerMeter, most = static_cast<float>(look_->currentMaxDots);
  // Dots stand 1 / perMeter apart, or farther when that would take too many. A rope of 3 m with 10
  // dots per metre and at most 20 gets max(0.1, 0.15) = 0.15 m and 20 dots; the clamp catches a
  // ceil that rounding has pushed to 21.
  const float spacing = std::max(perMeter > 0 ? 1 / perMeter : length, length / most);
  const int count = Clamp(static_cast<int>(std::ceil(length / spacing)), 1, look_->currentMaxDots);
  // Wraps after a whole round of all dots rather than after one spacing, because each dot has its
  // own size and brightness and would otherwise seem to swap them with its neighbour.
  flow_ = Repeat(flow_ + std::max(seconds, 0.0f) * look_->currentFlowSpeed, spacing * static_cast<float>(count));

  mesh_->Clear();
  drawnDotCount_ = 0;
  for (int i = 0; i < count; ++i) {  // each dot is a little out of line, and has its own size and brightness
    const auto number = static_cast<std::uint32_t>(i);
    // Seeded by the dot's number alone, so a dot keeps its offset from frame to frame. The offset
    // is at most 0.3 of the spacing either way, which keeps neighbours in order.
    const float shift =
        (ElectricArcMath::Unit01(ElectricArcMath::NextSeed(17 + number * 0x9E3779B1u)) - 0.5f) * Irregular;
    const float arc = Repeat(flow_ + (static_cast<float>(i) + shift) * spacing, spacing * static_cast<float>(count));
    const float edge = SmoothStep01(std::min(arc, length - arc) / EndFadeMeters);
    // The round can be longer than the rope because the count is rounded up. A dot in that surplus
    // has length - arc below 0 and is left out, and the fade at both ends hides the jump from the
    // last place to the first.
    if (edge <= 0) continue;
    const std::uint32_t seed = ElectricArcMath::NextSeed(number * 40503 + 7);
    const float brightness = 0.55f + 0.45f * ElectricArcMath::Unit01(ElectricArcMath::NextSeed(seed));
    AddDot(At(arc), cameraPosition, 0.65f + 0.35f * ElectricArcMath::Unit01(seed), brightness * edge * strength);
  }
  mesh_->RecomputeBounds();
  mesh_->Changed();
  renderer_->SetEnabled(drawnDotCount_ > 0);
}

void MagnetCurrentView::MeasureRope(const LineRenderer& rope) {
  // A copy, since the points may be turned into world space below and the rope's own must stay as
  // they are.
  points_ = rope.points;
  if (!rope.worldSpace)
    for (Vec3& point : points_) point = rope.Owner().PointToWorld(point);
  cumulative_.assign(points_.size(), 0);
  for (std::size_t i = 1; i < points_.size(); ++i)
    cumulative_[i] = cumulative_[i - 1] + Distance(points_[i], points_[i - 1]);
}

MagnetCurrentView::Place MagnetCurrentView::At(float arc) const {
  // The first and last entries are left out of the search, so i runs from 1 to the last index and
  // both i - 1 and i exist. With cumulative_ {0, 1, 3} and arc 2, i is 2 and the place is halfway
  // between points 1 and 2.
  const auto next = std::upper_bound(cumulative_.begin() + 1, cumulative_.end() - 1, arc);
  const auto i = static_cast<std::size_t>(next - cumulative_.begin());
  const Vec3 way = points_[i] - points_[i - 1];
  return {points_[i - 1] + way * InverseLerp(cumulative_[i - 1], cumulative_[i], arc), way};
}

// A soft spot that faces the viewer, longer along the rope than across it.
void MagnetCurrentView::AddDot(const Place& place, Vec3 cameraPosition, float size, float alpha) {
  const float distance = Distance(cameraPosition, place.position);
  const Vec3 toEye = distance < 1e-5f ? -Forward : (cameraPosition - place.position) / distance;
  // Moved toward the viewer so that the rope doesn't cover it, but by no more than 0.9 of the
  // distance, which keeps it in front of the camera.
  const Vec3 middle = place.position + toEye * std::min(look_->currentDepthBias, 0.9f * distance);
  const float halfWidth = std::max(look_->currentDotWidth, 0.0f) * 0.5f * size;
  float halfLength = std::max(look_->currentDotLength, look_->currentDotWidth) * 0.5f * size;
  // Takes out the part of the rope's direction that points at the viewer, so the quad lies flat to
  // the view while its long side still follows the rope.
  Vec3 along = place.way - toEye * Dot(place.way, toEye), side;
  if (LengthSquared(along) < 1e-12f) {  // seen end-on it is round
    side = Normalize(Cross(toEye, Up));
    along = Cross(side, toEye);
    halfLength = halfWidth;
  } else {
    along = Normalize(along);
    side = Cross(toEye, along);
  }

  // Intensity scales the colour alone; the dot's fade and brightness go into alpha.
  const Color light =
      (look_->currentColor * std::max(look_->currentIntensity, 0.0f)).WithAlpha(look_->currentColor.a * alpha);
  // Read before the corners are added, as the triangle indices count from here.
  const auto first = static_cast<std::uint32_t>(mesh_->positions.size());
  for (const Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 0), Vec2(1, 1)}) {
    const Vec3 at = middle + along * (halfLength * (corner.x * 2 - 1)) + side * (halfWidth * (corner.y * 2 - 1));
    mesh_->positions.push_back(Owner().PointToLocal(at));
    mesh_->normals.push_back(toEye);
    mesh_->uvs.push_back(corner);
    mesh_->colors.push_back(light);
  }
  for (const std::uint32_t index : {0u, 2u, 1u, 1u, 2u, 3u}) mesh_->triangles.push_back(first + index);
  ++drawnDotCount_;
}

}  // namespace Doduva::Bola
