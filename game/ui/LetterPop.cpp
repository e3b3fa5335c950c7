/*
 * Moves, turns, scales and tints the letters of a mesh in place. OnFrame advances the clock and
 * marks the graphic dirty; Change works out the pose from that clock alone. It needs four vertices
 * for a letter, in order round it, so that corners 0 and 2 lie opposite.
 */
#include "game/ui/LetterPop.h"

#include "engine/core/Time.h"
#include "engine/core/Tween.h"

namespace Doduva {

COMPONENT(LetterPop);

namespace {
constexpr std::size_t Corners = 4;  // of a letter
constexpr float SwaySeconds = 1.1f;
constexpr float SwayStep = 0.13f;  // turns from one letter to the next
constexpr float LeaveSeconds = 0.18f;
constexpr float LeastSize = 0.2f;  // outlines stay as wide: round a smaller letter they would be dots
}  // namespace

void LetterPop::OnEnable() { time_ = 0; }

void LetterPop::OnFrame() {
  time_ += Time::Delta();
  if (Graphic* graphic = Owner().Get<Graphic>()) graphic->MarkDirty();
}

void LetterPop::Change(UiMesh& mesh) {
  const std::size_t letters = mesh.vertices.size() / Corners;
  for (std::size_t letter = 0; letter < letters; ++letter) {
    const std::span<UiVertex> corners = std::span(mesh.vertices).subspan(letter * Corners, Corners);
    const auto order = static_cast<float>(letter);
    // With no delay, a letterDelay of 0.1 and popSeconds of 0.4, the letter at index 3 starts at
    // 0.3 s and is fully in at 0.7 s.
    const float in = Clamp01((time_ - delay - order * letterDelay) / std::max(popSeconds, 0.001f));
    const float out = 1 - Clamp01((time_ - leaveAfter - order * letterDelay * 0.5f) / LeaveSeconds);
    const float share = letters > 1 ? order / static_cast<float>(letters - 1) * 2 - 1 : 0;  // −1..1 along the word

    // The bow lifts the middle letter most and the two ends not at all; the sway grows with the
    // letter's entrance.
    const float height = bow * (1 - share * share) + (1 - in) * fall +
                         sway * std::sin((time_ / SwaySeconds - order * SwayStep) * 2 * Pi) * in;
    const float angle = (std::fmod(order, 2.0f) == 0 ? tilt : -tilt) - share * bow * 0.12f;
    const float grown = in > 0 ? Eased(Ease::OutBack, in) * out : 0;
    const float size = grown < LeastSize ? 0 : grown;
    const float c = std::cos(angle * DegToRad) * size, s = std::sin(angle * DegToRad) * size;

    const Vec2 middle = (corners[0].position + corners[2].position) * 0.5f;
    // Shifts are counted from the word's middle, −2 to 2 spacings for five letters, so it stays
    // centred.
    const Vec2 place = middle + Vec2(spacing * (order - static_cast<float>(letters - 1) * 0.5f), height);
    for (UiVertex& corner : corners) {
      const Vec2 arm = corner.position - middle;
      corner.position = place + Vec2(arm.x * c - arm.y * s, arm.x * s + arm.y * c);
      if (!colors.empty()) corner.color = PickedFrom(colors[letter % colors.size()]).WithAlpha(corner.color.a);
    }
  }
}

}  // namespace Doduva
