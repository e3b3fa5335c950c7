/*
 * Draws the links of a magnet with a fixed pool of lines. Show creates the pool once, all lines
 * switched off. After that OnLateFrame updates the links and hands each of them the next
 * perTarget_ lines, which Draw shapes or switches off. The position of a line in strands_
 * therefore decides both its link and its place within it.
 */
#include "game/elements/magnet/MagnetStrandView.h"

#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/magnet/MagnetAttractor.h"
#include "game/elements/magnet/MagnetStrandMath.h"
#include "game/elements/magnet/MagnetTuning.h"

namespace Doduva::Bola {

COMPONENT(MagnetStrandView);

namespace {

std::shared_ptr<Material> MaterialOf(const MagnetTuning& tuning) {
  return tuning.magnetStrandMaterial ? tuning.magnetStrandMaterial
                                     : Assets::Load<Material>("Materials/Bola/Magnet/Strand");
}

// Out of the magnet it comes softly; toward the target it pales.
Gradient ColorsOf(const MagnetTuning& tuning, int strand) {
  const auto& colors = tuning.magnetStrandColors;
  // Colours repeat when there are more strands than colours; an empty list gives cyan.
  const Color color = colors.empty() ? Color(0, 1, 1) : colors[static_cast<std::size_t>(strand) % colors.size()];
  const float alpha = tuning.magnetStrandAlpha;
  const Color tip = Lerp(color, Color(1, 1, 1), Clamp01(tuning.magnetStrandTipWhiten));
  return {.colors = {{0, color}, {0.25f, color}, {1, tip}},
          .alphas = {{0, 0}, {0.12f, alpha}, {1, Clamp01(tuning.magnetStrandTipAlpha) * alpha}}};
}

}  // namespace

void MagnetStrandView::Show(Element element) {
  // Only the first element counts, so the pool is never built twice.
  if (element_) return;
  element_ = std::move(element);
  perTarget_ = std::max(element_->magnet.magnetStrandsPerTarget, 1);
  const int count = std::max(element_->magnet.magnetStrandMaxTotal, 0);
  // Rounded up: 10 strands at 4 for each target make 3 links, the last of which gets only 2.
  links_.SetCapacity((count + perTarget_ - 1) / perTarget_);
  // Two points are the least that MagnetStrandMath::Fill will work with.
  points_.resize(static_cast<std::size_t>(Clamp(element_->magnet.magnetStrandVertexCount, 2, 64)));
  auto& holder = *new SceneObject("MagnetStrands", &Owner());
  for (int i = 0; i < count; ++i) AddStrand(holder, i);
}

void MagnetStrandView::AddStrand(SceneObject& holder, int index) {
  auto& line = (new SceneObject(fmt::format("Strand_{}", index), &holder))->Add<LineRenderer>();
  line.SetMaterial(MaterialOf(element_->magnet));
  line.castShadows = line.receiveShadows = false;
  line.renderLayers |= RenderLayer::Undimmed;
  line.capVertices = 2;
  line.widthCurve =
      Curve::EaseInOut(0, element_->magnet.magnetStrandWidthSource, 1, element_->magnet.magnetStrandWidthTarget);
  // Numbered within its link, so that every target shows the same set of colours.
  line.gradient = ColorsOf(element_->magnet, index % perTarget_);
  line.SetEnabled(false);
  strands_.emplace_back(&line);
}

int MagnetStrandView::ActiveStrandCount() const {
  return static_cast<int>(std::ranges::count_if(strands_, [](const auto& one) { return one && one->IsEnabled(); }));
}

void MagnetStrandView::OnLateFrame() {
  const auto* magnet = Owner().Get<MagnetAttractor>();
  const auto center = magnet ? magnet->TryGetMagnetCenter() : std::nullopt;
  // Until there is both an element and a centre, neither the clock nor the links move on.
  if (!element_ || !center) return;
  time_ += Time::Delta();
  int strand = 0;
  for (const auto& link : links_.Update(*magnet, Time::Delta(), element_->magnet.magnetStrandFadeOutSeconds))
    for (int i = 0; i < perTarget_ && strand < PoolSize(); ++i) Draw(strand++, *center, link);
}

void MagnetStrandView::Draw(int strand, Vec3 center, const MagnetLinks::Link& link) {
  LineRenderer* line = strands_[static_cast<std::size_t>(strand)].get();
  if (!line) return;
  // An unused link only switches its lines off; they stay in the pool for the next target.
  line->SetEnabled(link.IsUsed());
  if (!link.IsUsed()) return;
  // points_ is scratch space that is filled anew for each strand.
  MagnetStrandMath::Fill(center, link.target, strand % perTarget_, perTarget_, time_, element_->magnet, points_);
  line->points = points_;
  // A link that is fading gets thinner: at a quarter faded, the line has 0.75 of its width.
  line->width = 1 - link.faded;
}

}  // namespace Doduva::Bola
