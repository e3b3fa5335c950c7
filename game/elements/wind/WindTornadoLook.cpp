/*
 * Build hands out the meshes once; BeginAppear and BeginVanish start a phase with its clock at
 * zero. Step then turns elapsed time into a state through WindTornadoLookMath, and Apply writes
 * that state to the funnels and the skirt. Appear ends in Full and Vanish in Gone, and in those
 * two Step does nothing. The debris is let go as the vanishing begins.
 */
#include "game/elements/wind/WindTornadoLook.h"

#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "game/elements/wind/WindTornadoMeshes.h"
#include "game/elements/wind/WindTornadoWrithe.h"

namespace Doduva::Bola {

COMPONENT(WindTornadoLook);

template <class Each>
void WindTornadoLook::EachRenderer(Each each) const {
  for (const auto& funnel : funnelFilters)
    if (funnel) each(*funnel);
  if (skirtFilter) each(*skirtFilter);
}

void WindTornadoLook::Build() {
  // OnCreate and both Begin methods come here, so whichever is first builds.
  if (std::exchange(built_, true)) return;
  for (const auto& funnel : funnelFilters)
    if (funnel) funnel->mesh = WindTornadoMeshes::SharedFunnel(height, bottomRadius, topRadius, profileFlare);
  if (skirtFilter) skirtFilter->mesh = WindTornadoMeshes::SharedSkirt(skirtInnerRadius, skirtOuterRadius, skirtDome);
  if (auto* pieces = debris ? debris->Owner().Get<ParticleRenderer>() : nullptr) {
    const auto& set = WindTornadoMeshes::SharedDebrisSet();
    pieces->meshes.assign(set.begin(), set.end());
  }
  // The product wraps at 32 bits and its top 24 fit a float exactly: id 1 gives 0.618, so 61.8,
  // and id 2 gives 23.6.
  phaseOffset_ = static_cast<float>((static_cast<std::uint32_t>(Id()) * 2654435761u) >> 8) * 0x1p-24f * 100;
  Apply();
}

void WindTornadoLook::Apply() {
  EachRenderer([&](MeshRenderer& renderer) {
    // Starting from the renderer's own block keeps properties that are not written here.
    PropertyBlock block = renderer.Block();
    block.SetFloat("_Reveal", state_.Reveal);
    block.SetFloat("_Width", state_.Width);
    block.SetFloat("_Erosion", state_.Erosion);
    block.SetFloat("_Skirt", state_.Skirt);
    block.SetFloat("_Writhe", state_.Writhe);
    block.SetFloat("_Phase", phaseOffset_);
    block.SetTexture("_FlowTex", WindTornadoMeshes::SharedCurlFlow());
    if (writhe) writhe->WriteTo(block);
    renderer.SetBlock(std::move(block));
  });
}

void WindTornadoLook::ShowRenderers(bool shown) {
  EachRenderer([&](MeshRenderer& renderer) { renderer.forceOff = !shown; });
}

void WindTornadoLook::BeginAppear(float seconds) {
  Build();
  quickAppear_ = quickAppearSeconds > 0;
  appearSeconds_ = quickAppear_ ? quickAppearSeconds : seconds;
  phase_ = Phase::Appear;
  elapsed_ = 0;
  ShowRenderers(true);
  Step(0);
}

void WindTornadoLook::BeginVanish() {
  Build();
  // A second call would start the clock again and throw the pieces anew.
  if (IsVanishing() || IsGone()) return;
  phase_ = Phase::Vanish;
  elapsed_ = 0;
  ReleaseDebris();
  Step(0);
}

void WindTornadoLook::OnLateFrame() { Step(Time::Delta()); }

void WindTornadoLook::Step(float dt) {
  if (!IsAppearing() && !IsVanishing()) return;
  elapsed_ += dt;
  if (IsVanishing()) {
    state_ = WindTornadoLookMath::Vanish(elapsed_, vanishSeconds);
    if (elapsed_ >= vanishSeconds) {
      phase_ = Phase::Gone;
      ShowRenderers(false);
    }
  } else {
    state_ = quickAppear_ ? WindTornadoLookMath::AppearQuick(elapsed_, appearSeconds_)
                          : WindTornadoLookMath::Appear(elapsed_, appearSeconds_);
    if (elapsed_ >= appearSeconds_) phase_ = Phase::Full;
  }
  Apply();
}

void WindTornadoLook::ReleaseDebris() {
  constexpr float leastSeconds = 3;  // to reach the ground
  if (!debris) return;
  if (auto* orbit = debris->Owner().InParents<Animator>()) orbit->SetEnabled(false);
  debris->StopEmitting();
  debris->overLife.velocityOn = debris->overLife.sizeOn = false;
  debris->main.gravity = debrisReleaseGravity;
  debris->collision = {.plane = &Owner(), .bounce = 0, .lifetimeLoss = 1};
  for (Particle& piece : debris->particles) {
    // The present size becomes the start size, since size over life no longer shapes it.
    piece.startSize = piece.size;
    piece.velocity = WindTornadoLookMath::DebrisReleaseVelocity(piece.position, debrisReleaseSpin, debrisReleaseOutward,
                                                                debrisReleaseUp);
    // A piece 4 s old that would end at 5 s now lasts until 7 s; a longer life stays.
    piece.lifetime = std::max(piece.lifetime, piece.age + leastSeconds);
  }
}

}  // namespace Doduva::Bola
