/*
 * Draws wavering strips from the things a MagnetAttractor pulls to its centre, once Show has
 * handed over a look. Each late frame OnLateFrame advances clock_ and lets links_ choose the
 * targets, then for each line BuildLine fills path_ and AddStrip turns it into vertices of mesh_.
 * All lines share path_, so each must be added before the next is built. The wave and the dashes
 * both go through Warp and the same clock, so they run toward the magnet together.
 */
#include "game/elements/magnet/MagnetDischargeView.h"

#include "engine/core/Time.h"
#include "game/elements/electric/ElectricArcMath.h"
#include "game/elements/fire/FireRibbonRenderer.h"
#include "game/elements/magnet/BolaMagnetLookProfile.h"
#include "game/elements/magnet/MagnetAttractor.h"
#include "game/elements/magnet/MagnetStrandMath.h"

namespace Doduva::Bola {

COMPONENT(MagnetDischargeView);

namespace {
using Arc = ElectricArcMath;
constexpr float FadeInSeconds = 0.12f;
constexpr float ClockSeconds = 3600;  // then it begins anew
}  // namespace

void MagnetDischargeView::Show(Look look) {
  // The first look stays: the number of links, the points of a path and the mesh's material are
  // all fixed from it here.
  if (look_) return;
  look_ = std::move(look);
  // Lines are shared out by target: 12 lines at 3 for each leave room for 4 targets. There is room
  // for at least one.
  links_.SetCapacity(std::max(look_->attractMaxLines / std::max(look_->attractLinesPerTarget, 1), 1));
  path_.resize(static_cast<std::size_t>(Clamp(look_->attractSegments, 2, 64)) + 1);
  mesh_.emplace("MagnetDischarge", Owner(), look_->attractMaterial, true);
}

float MagnetDischargeView::Warp(float share, float accel) {
  // The slope is 1 - accel * share, and a pattern moves faster where it is smaller. With accel 0.8
  // it falls from 1 at the target to 0.2 at the magnet, so light arrives at five times its first
  // speed. The limit of 0.95 keeps the slope above 0, or the light would stand still or turn back
  // in the pattern.
  return share - Clamp(accel, 0.0f, 0.95f) * share * share / 2;
}

void MagnetDischargeView::OnLateFrame() {
  const auto* magnet = Owner().Get<MagnetAttractor>();
  const auto center = magnet ? magnet->TryGetMagnetCenter() : std::nullopt;
  // Show fills look_ and mesh_ together, so a look also means that there is a mesh.
  if (!look_ || !center) return;
  clock_ = Repeat(clock_ + FireRibbonRenderer::FlameClockAdvance(), ClockSeconds);
  // Cut to a whole number, so the shaking holds one shape for 1 / attractJitterHz seconds and then
  // jumps to another. At 0 Hz the shape stays as it is.
  const auto tremble = static_cast<std::uint32_t>(clock_ * std::max(look_->attractJitterHz, 0.0f)) * 0x9E3779B1u;
  drawnLineCount_ = 0;
  mesh_->Begin();
  std::uint32_t number = 0;
  for (const auto& link : links_.Update(*magnet, Time::Delta(), look_->attractFadeSeconds)) {
    // Counts free links too, so a line keeps its seed and dash offset when a link before it ends.
    ++number;
    if (!link.IsUsed()) continue;
    const float strength = Clamp01(link.age / FadeInSeconds) * (1 - link.faded);
    for (int line = 0; line < std::max(look_->attractLinesPerTarget, 1); ++line) {
      const auto k = static_cast<std::uint32_t>(line);
      BuildLine(*center, link.target, line, tremble ^ (number * 7919 + k * 104729));
      AddStrip(strength, Arc::Unit01(Arc::NextSeed(1 + 31 * number + 7 * k)), Distance(*center, link.target));
    }
  }
  mesh_->End();
}

void MagnetDischargeView::BuildLine(Vec3 magnet, Vec3 target, int line, std::uint32_t seed) {
  const float length = Distance(magnet, target);
  // Too short to have a direction. All points fall together, so the strip has no area.
  if (length < 1e-4f) return void(std::ranges::fill(path_, magnet));
  const Vec3 way = (magnet - target) / length, across = Cross(-mesh_->toCamera, way);
  // Seen along its own length, a line has no sideways direction on the screen, and any one across
  // it will do.
  const Vec3 side = LengthSquared(across) < 1e-8f ? MagnetStrandMath::BuildFrame(way).u : Normalize(across);
  const Vec3 depth = Cross(way, side);

  const int count = look_->attractLinesPerTarget;
  // Runs from -0.5 to 0.5: three lines get -0.5, 0 and 0.5, and a single line runs down the
  // middle.
  const float place = count > 1 ? static_cast<float>(line) / static_cast<float>(count - 1) - 0.5f : 0;  // in the fan
  const Vec3 start = target + side * (place * look_->attractSpread);
  const float phase = 0.4f + 2.1f * static_cast<float>(line), finePhase = 1.3f + 3.7f * static_cast<float>(line);
  for (std::size_t i = 0; i < path_.size(); ++i) {
    const float share = static_cast<float>(i) / static_cast<float>(path_.size() - 1), belly = std::sin(Pi * share);
    const float wave = 2 * Pi * look_->attractWavePerMeter *
                       (length * Warp(share, look_->attractAccel) - clock_ * look_->attractFlowSpeed);
    const float swing = 0.65f * std::sin(phase + wave) + 0.35f * std::sin(finePhase + 1.9f * wave);
    seed = Arc::NextSeed(seed);
    const float shakeSide = Arc::UnitSigned(seed);
    seed = Arc::NextSeed(seed);
    const float shakeDepth = Arc::UnitSigned(seed) * 0.5f;
    // The belly is 0 at both ends and 1 halfway, so bow, wave and shaking leave the ends in place.
    // An outer line bows by length * attractBow: 0.2 m for a length of 2 m and a bow of 0.1.
    path_[i] = Lerp(start, magnet, share) +
               side * (belly * (length * 2 * place * look_->attractBow + look_->attractWaveAmp * swing)) +
               (side * shakeSide + depth * shakeDepth) * (belly * look_->attractJitter);
  }
  // Sets the ends exactly, as the sine of Pi isn't quite 0 in floating point.
  path_.front() = start;
  path_.back() = magnet;
}

void MagnetDischargeView::AddStrip(float strength, float offset, float length) {
  constexpr float endFade = 0.15f;  // share of its length
  const float half = std::max(look_->attractWidth, 0.0f) / 2 * strength;
  const float perMeter = look_->attractDashesPerMeter, run = Repeat(clock_ * look_->attractFlowSpeed * perMeter, 1);
  const Color light = look_->attractColor * std::max(look_->attractIntensity, 0.0f);
  std::uint32_t before = 0;
  for (std::size_t i = 0; i < path_.size(); ++i) {
    // Taken from the neighbours on both sides, or from one at an end, so that neighbouring quads
    // share an edge and bends have no gaps.
    const Vec3 way = path_[std::min(i + 1, path_.size() - 1)] - path_[i > 0 ? i - 1 : 0];
    const Vec3 across = Cross(-mesh_->toCamera, way);
    const Vec3 side = (LengthSquared(across) < 1e-8f ? Up : Normalize(across)) * half;
    const float share = static_cast<float>(i) / static_cast<float>(path_.size() - 1);
    const Color color =
        light.WithAlpha(SmoothStep01(std::min(share, 1 - share) / endFade) * look_->attractColor.a * strength);
    const float along = perMeter * Warp(share, look_->attractAccel) * length - run + offset;
    const std::uint32_t at = mesh_->Add(path_[i] - side, color, {along, 0});
    mesh_->Add(path_[i] + side, color, {along, 1});
    if (i > 0) mesh_->AddQuad(before, at, at + 1, before + 1);
    before = at;
  }
  ++drawnLineCount_;
}

}  // namespace Doduva::Bola
