/*
 * Shows a number, either set at once or counted up while icons fly to it. An increase starts two
 * things side by side: the count, which waits for one flight time, and the launches, one icon for
 * each unit gained. Both read the same timings, which depend on the number of icons, so the count
 * begins as the first icon lands. A direct update stops a running count, so that it can't write
 * over the new number. Initialize must come before the rest, because it records the usual colour
 * and scale.
 */
#include "game/ui/ResourceDisplay.h"

#include "engine/core/Time.h"
#include "engine/picture/Camera.h"

namespace Doduva {

COMPONENT(ResourceDisplay);  // waits for something to collect

namespace {
constexpr float CountStep = 0.06f;  // s between two numbers
constexpr Vec3 PunchScale{0.8f, 0.8f, 0};
constexpr float PunchSeconds = 0.3f;

float ManyShare(int icons) { return Clamp01(static_cast<float>(icons) / ResourceDisplay::ManyIcons); }
}  // namespace

// 5 icons are half of ManyIcons: each flies 0.7 - 0.3 * 0.5 = 0.55 s, and they are spread over
// 0.75 s.
float ResourceDisplay::FlightSeconds(int icons) { return 0.7f - 0.3f * ManyShare(icons); }
float ResourceDisplay::SpreadSeconds(int icons) { return 0.5f + 0.5f * ManyShare(icons); }

void ResourceDisplay::Initialize(int shortageThreshold) {
  shortageThreshold_ = shortageThreshold;
  normalColor_ = text->color;
  normalScale_ = text->Owner().LocalScale();
}

void ResourceDisplay::UpdateNumber(int number) {
  countUp_.Stop();
  number_ = targetNumber_ = number;
  RefreshText();
}

void ResourceDisplay::UpdateNumberWithScaleAnimation(int number) {
  UpdateNumber(number);
  punch_.Kill();  // each begins at the usual size, and ends there
  text->Owner().SetLocalScale(normalScale_);
  punch_ = Tween::PunchScale(text->Owner(), PunchScale, PunchSeconds, 1, 1, true);
}

void ResourceDisplay::RefreshText() {
  text->SetText(std::to_string(number_));
  // The threshold itself counts as too little: with 3, the number 3 is coloured and 4 is not.
  text->SetColor(number_ > shortageThreshold_ ? normalColor_ : PickedFrom(shortageColor));
}

// ---- Counting up -------------------------------------------------------------------------------------

Routine ResourceDisplay::PlayIncreaseAnimation(int afterNumber, Vec3 fromPosition) {
  // Counted from the number shown now, even in the middle of a count. Zero or less launches
  // nothing, and the number is simply set after the delay.
  const int icons = afterNumber - number_;
  const float flight = FlightSeconds(icons), spread = SpreadSeconds(icons);
  targetNumber_ = afterNumber;
  PlayCountUpAnimation(spread, flight);  // it rises when the first icon lands

  float elapsed = 0;
  for (int launched = 0; launched < icons;) {
    // One icon a frame at most, each at its share of the spread: 5 icons over 0.75 s start 0.15 s
    // apart, the last at 0.6 s.
    if (elapsed >= spread / static_cast<float>(icons) * static_cast<float>(launched)) {
      LaunchIcon(fromPosition, flight);
      ++launched;
    }
    co_await NextFrame();
    elapsed += Time::RealDelta();
  }
  // Lets the last icon land. The count may still be running then, as it takes the whole spread.
  co_await RealSeconds(flight);
}

void ResourceDisplay::PlayCountUpAnimation(float duration, float delay) {
  countUp_.Stop();
  countUp_ = Start(CountUp(duration, delay));
}

Routine ResourceDisplay::CountUp(float duration, float delay) {
  co_await RealSeconds(delay);
  const float start = Time::RealNow();
  const int first = number_;
  while (number_ < targetNumber_) {
    co_await RealSeconds(CountStep);
    const float progress = duration > 0 ? Clamp01((Time::RealNow() - start) / duration) : 1;
    // Rounds down, so the target is reached only at full progress: from 10 to 15, halfway gives
    // 12.
    number_ = first + static_cast<int>(static_cast<float>(targetNumber_ - first) * progress);
    RefreshText();
  }
  // Matters when the target lies below the number, since the loop is skipped then.
  number_ = targetNumber_;
  RefreshText();
}

// ---- Icons -------------------------------------------------------------------------------------------

void ResourceDisplay::LaunchIcon(Vec3 fromPosition, float seconds) {
  const Camera* camera = Camera::Main();
  if (!camera || !iconTransform || !iconPrefab) return;
  const Rect counter = iconTransform->Local();
  const Vec3 to{counter.Center().x, counter.min.y, 0};
  SceneObject& icon = GetIcon();
  icon.SetLocalPosition({iconTransform->ScreenToLocal(Vec2(camera->WorldToScreen(fromPosition))), 0});
  // Switching the icon off is what gives it back to the pool. The capture refers to the scene
  // object itself, not to a local variable.
  Tween::LocalMove(icon, to, {.seconds = seconds, .ease = Ease::InQuad, .realTime = true, .ended = [&icon] {
                                icon.SetActive(false);
                              }});
}

SceneObject& ResourceDisplay::GetIcon() {
  const auto free =
      std::find_if(iconPool_.begin(), iconPool_.end(), [](const auto& icon) { return icon && !icon->IsActive(); });
  if (free != iconPool_.end()) {
    (*free)->SetActive(true);
    return **free;
  }
  // Nothing is free, so the pool grows; it ends up as large as the most icons in flight together.
  SceneObject& icon = Instantiate(*iconPrefab, &iconTransform->Owner());
  icon.SetActive(true);
  iconPool_.push_back(&icon);
  return icon;
}

}  // namespace Doduva
