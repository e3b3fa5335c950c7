/*
 * Drives a surface shader so that a puddle appears to spread, and tells the caller how much of its
 * radius counts as slippery. Step takes the time since setup, not a frame's length, and works out
 * the spread and the rings from it afresh. While either is still going, Write hands all settings
 * to the surface; after that Finish puts the surface in its final state, and further steps give 1
 * without touching it.
 */
#include "game/elements/water/puddles/WaterPuddleReveal.h"

#include "game/elements/ground/ElementFieldSurfaceFade.h"

namespace Doduva::Bola {

namespace {
constexpr std::string_view RadiusProperty = "_RevealRadius", TipGlowProperty = "_RevealTipGlow",
                           RingAmountProperty = "_RevealRingAmount";
}

bool WaterPuddleReveal::CanDrive(const ElementFieldSurfaceFade& surface) { return surface.Has(RadiusProperty); }

WaterPuddleReveal::WaterPuddleReveal(ElementFieldSurfaceFade& surface, std::shared_ptr<WaterPuddleSpreadProfile> look)
    : surface_(surface), look_(std::move(look)) {}

// ---- How far it has come -------------------------------------------------------------------------

float WaterPuddleReveal::RevealFraction(float t, float start, float fastFraction, float fastSeconds,
                                        float slowSeconds) {
  fastSeconds = std::max(fastSeconds, 0.0f);
  slowSeconds = std::max(slowSeconds, 0.0f);
  if (fastSeconds + slowSeconds <= 0) return 1;
  start = Clamp01(start);
  if (t <= 0) return start;
  // The burst can't end below where it started, or the puddle would shrink.
  const float fast = std::max(std::min(fastFraction, 1.0f), start);
  if (t >= fastSeconds) {
    // The creep slows down as it nears the edge: with a fastFraction of 0.72, half of slowSeconds
    // brings it to 0.93.
    const float left = slowSeconds <= 0 ? 0 : 1 - Clamp01((t - fastSeconds) / slowSeconds);
    return fast + (1 - fast) * (1 - left * left);
  }
  // It leaves the burst at the speed with which the creep goes on.
  const float endTangent = slowSeconds <= 0 ? 0 : fastSeconds * 2 * (1 - fast) / slowSeconds;
  // A cubic curve joins start and fast with a set slope at both ends. A fastSeconds of 0 doesn't
  // get here, as the branch above takes it, so the division holds.
  const float x = t / fastSeconds, x2 = x * x, x3 = x2 * x;
  const float at = start * (2 * x3 - 3 * x2 + 1) + 2 * (fast - start) * (x3 - 2 * x2 + x) + fast * (3 * x2 - 2 * x3) +
                   endTangent * (x3 - x2);
  return Clamp(at, start, fast);
}

float WaterPuddleReveal::JudgeFraction(float reveal01, float softness) {
  // The soft edge begins just outside the middle and ends just past the rim, so its centre runs
  // from -softness / 2 to 1 + softness / 2. With 0.07, a reveal of 0.25 counts as 0.2325.
  softness = std::max(softness, 0.0f);
  return Clamp01(Clamp01(reveal01) * (1 + softness) - softness / 2);
}

float WaterPuddleReveal::Step(float sinceSetup) {
  if (settled_) return 1;
  const WaterPuddleSpreadProfile& look = *look_;
  const float fraction =
      RevealFraction(sinceSetup, look.startFraction, look.fastFraction, look.fastSeconds, look.slowSeconds);
  const float phase = RingPhase(sinceSetup, look.ringSeconds);
  const bool rings = look.tipStyle == TipStyle::Ring && !RingsDone(phase, look.ringCount, look.ringSpacing);
  const float ringAmount = rings ? std::max(look.ringAmount, 0.0f) : 0;
  // Rings may outlast the spread: two of them 0.35 apart at 1.1 s each are done after 1.485 s, and
  // settling sooner would cut them off.
  if (fraction >= 1 && ringAmount <= 0) {
    Finish();
    return 1;
  }
  reveal01_ = fraction;
  Write(phase, ringAmount);
  return JudgeFraction(fraction, look.edgeSoftness);
}

// ---- What the shader is told ---------------------------------------------------------------------

void WaterPuddleReveal::Write(float ringPhase, float ringAmount) {
  const WaterPuddleSpreadProfile& look = *look_;
  surface_.Set(RadiusProperty, reveal01_);
  surface_.Set("_RevealFinger", std::max(look.fingerAmount, 0.0f));
  surface_.Set("_RevealFingerScale", std::max(look.fingerScale, 0.01f));
  surface_.Set("_RevealSoftness", std::max(look.edgeSoftness, 0.001f));
  surface_.Set(TipGlowProperty, look.tipStyle == TipStyle::Glow ? std::max(look.tipGlow, 0.0f) : 0);
  surface_.Set("_RevealTipWidth", std::max(look.tipWidth, 0.001f));
  surface_.Set("_RevealTipColor", look.tipColor);
  surface_.Set(RingAmountProperty, ringAmount);
  // Without a positive ringSeconds the phase is Infinity, which this keeps from the shader.
  surface_.Set("_RevealRingPhase", std::min(ringPhase, 100.0f));
  surface_.Set("_RevealRingCount", look.ringCount < 2 ? 1.0f : 2.0f);
  surface_.Set("_RevealRingSpacing", std::max(look.ringSpacing, 0.0f));
  surface_.Set("_RevealRingWidth", std::max(look.ringWidth, 0.001f));
}

void WaterPuddleReveal::Finish() {
  reveal01_ = 1;
  settled_ = true;
  surface_.Set(RadiusProperty, 1.0f);
  surface_.Set(TipGlowProperty, 0.0f);
  surface_.Set(RingAmountProperty, 0.0f);
}

void WaterPuddleReveal::ApplyRippleWorldScale(float discWorldPerRadius, float standardRadius) {
  // A tiling of 12 on a disc 6 m wide becomes 2 per metre.
  const float meters = discWorldPerRadius * standardRadius, ripples = surface_.Get("_RippleScale");
  if (look_->rippleWorldScale && meters > 0 && ripples > 0) surface_.Set("_RippleWorldTiling", ripples / meters);
}

}  // namespace Doduva::Bola
