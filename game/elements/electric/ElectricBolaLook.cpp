/*
 * Draws electric arcs on the line while the player drags, and on the bola's rope from the throw
 * until some time after the hit. The preview and the bola each get an ElectricArcRenderer of their
 * own and refill it on every draw. OnLateFrame chooses between flight, bound and done; DrawArcs
 * then picks stretches of rope by seed and joins their ends with arcs.
 */
#include "game/elements/electric/ElectricBolaLook.h"

#include "engine/picture/Renderer.h"
#include "game/elements/electric/BolaElectricLookProfile.h"
#include "game/elements/electric/ElectricArcMath.h"
#include "game/elements/electric/ElectricArcRenderer.h"
#include "game/elements/look/BolaLookFeature.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/stroke/IStrokePreview.h"

namespace Doduva::Bola {

namespace {

class Preview : public IStrokePreview {
 public:
  Preview(ElectricArcRenderer& arcs, const BolaElectricLookProfile& look)
      : arcs_(&arcs), count_(look.dragArcCount), amplitude_(look.dragArcAmplitude) {}

  void Show(Vec3 start, Vec3 end, float /*lineWidth*/) override {
    arcs_->Begin();
    // These arcs share both ends; they differ because the renderer gives each place in the pool
    // its own seed.
    for (int i = 0; i < count_; ++i) arcs_->Add(start, end, amplitude_);
    arcs_->End();
  }

 private:
  Ref<ElectricArcRenderer> arcs_;
  int count_;
  float amplitude_;  // m
};

}  // namespace

std::unique_ptr<BolaLook> ElectricBolaLook::Make(const BolaLookRequest& request) {
  return request.Make<ElectricBolaLook>(LevelFeatureKeys::ElectricBolaLook, request.element->electricLookV2);
}

// The base gets a copy of the pointer. It is built before profile_, so the move comes last and
// leaves nothing empty that is still needed.
ElectricBolaLook::ElectricBolaLook(Element element, Profile profile)
    : BolaLook(std::move(element), profile), profile_(std::move(profile)) {}

std::unique_ptr<IStrokePreview> ElectricBolaLook::MakePreview(SceneObject& parent) const {
  constexpr float fineness = 0.25f;  // the line is close to the eye
  auto* arcs = ElectricArcRenderer::Create("DrawPreviewArcs", parent, profile_.get(), profile_->dragArcCount, true);
  // Create gives null without an arc material or with a count below 1; there is no preview then.
  if (!arcs) return nullptr;
  arcs->SetWidthScale(fineness);
  return std::make_unique<Preview>(*arcs, *profile_);
}

// Done is final: a miss, or boundArcSeconds after the hit, sets isDone_, and later frames return
// at once. The clock ticks only after the hit, so a long flight uses up none of that time.
void ElectricBolaLook::OnLateFrame(BolaView& bola) {
  if (isDone_) return;
  if (bola.HasHit()) sinceHit_.Tick();
  if (bola.Sim()->State() == Sim::BolaState::MissedFall || sinceHit_.seconds >= profile_->boundArcSeconds) {
    isDone_ = true;
    return Finish(arcs_);
  }
  const int count = bola.HasHit() ? profile_->boundArcCount : profile_->flightArcCount;
  // Made on the first frame that needs it, with room for the larger of the two counts, since one
  // pool serves both phases. With 5 arcs in flight and 4 when bound, End hides the fifth after the
  // hit.
  if (!arcs_ && count > 0)
    arcs_ = ElectricArcRenderer::Create("ElectricArcs", bola.Owner(), profile_.get(),
                                        std::max(profile_->boundArcCount, profile_->flightArcCount));
  if (!arcs_) return;
  // An arc needs two different rope points. This check is also what lets DrawArcs use the result
  // of PickSpan without testing it.
  if (count > 0 && bola.Rope()->points.size() >= 2)
    DrawArcs(bola, count);
  else
    arcs_->HideAll();
}

void ElectricBolaLook::DrawArcs(const BolaView& bola, int count) {
  const BolaElectricLookProfile& look = *profile_;
  const bool hasHit = bola.HasHit();
  const int points = static_cast<int>(bola.Rope()->points.size());
  // Halfway between the rope's two ends. After the hit, the arcs' ends are pushed outward as seen
  // from here.
  const Vec3 center = (bola.RopePointWorld(0) + bola.RopePointWorld(points - 1)) * 0.5f;
  const auto end = [&](int point) {
    const Vec3 at = bola.RopePointWorld(point);
    return hasHit ? at + BolaView::OutwardOffset(center, at, look.boundArcOutward) : at;
  };

  arcs_->SetCoreTint(hasHit ? Color::White : look.flightArcTint);
  arcs_->Begin();
  for (int i = 0; i < count; ++i) {
    const float share = hasHit ? look.boundArcSpan : look.flightArcSpan;
    // On a rope of 21 points, a share of 0.1 spans 2 steps and one of 0.5 spans 10. The seed holds
    // between jumps, so an arc keeps to its stretch of rope while that moves.
    const auto span = ElectricArcMath::PickSpan(points, share, arcs_->SeedFor(i));
    arcs_->Add(end(span->a), end(span->b), hasHit ? look.boundArcAmplitude : look.flightArcAmplitude);
  }
  arcs_->End();
}

}  // namespace Doduva::Bola
