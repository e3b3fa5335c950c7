/*
 * Counts how long the network has been away and shows a window once that exceeds the tolerance.
 * ManualUpdate must run each frame, even while the window is hidden, because it drives both the
 * check timer and the fade. TryShow opens the window; Hide or a check that finds a connection only
 * sets the goal to 0, and ApplyAnimation switches the objects off when the fade is done.
 */
#include "game/services/NoConnectionWindow.h"

#include <charconv>
#include <cmath>

#include "engine/canvas/Canvas.h"
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/services/Services.h"
#include "game/services/phone/PhoneSdks.h"

namespace Pelko {

COMPONENT(NoConnectionWindow);

namespace {
constexpr float Speed = 16;           // share of the way to its goal that the window goes in a second
constexpr float Closed = 1.0f / 512;  // smaller than anybody can see
constexpr float FullScale = 0.75f;
constexpr const char* Digits = "0123456789";

bool IsConnected() { return HyperCasual::PhoneSdks::Current().hasConnection(); }

const char* Message() {
  const std::string language = Device::Language();
  if (language == "zh" || language == "zh-Hans") return "读取数据失败\n请检查您的网络连接状态";
  if (language == "ja") return "データを読み込めません\n接続を確認してください";
  return "Can't load data\nCheck your connection";
}
}  // namespace

NoConnectionWindow* NoConnectionWindow::Instantiate(SceneObject* parent) {
  const SceneObject* window = Assets::Template("Pelko/Prefabs/NoConnectionWindow");
  return window ? Engine::Instantiate(*window, parent).Get<NoConnectionWindow>() : nullptr;
}

// Until this is called the tolerance is the largest float, so TryShow doesn't open the window.
// With the goal at 0, ApplyAnimation hides it here.
void NoConnectionWindow::ManualStart(int torrelanceSeconds) {
  animCurrent_ = 0;
  torrelanceSeconds_ = static_cast<float>(torrelanceSeconds);
  ApplyAnimation();
}

void NoConnectionWindow::ManualUpdate(float unscaledDeltaTime) {
  // At 60 frames a second each frame covers 16/60, about 0.27, of what is left, so closing takes
  // some 21 frames. The cap at 1 stops a long frame from overshooting the goal.
  animCurrent_ += (animGoal_ - animCurrent_) * std::min(unscaledDeltaTime * Speed, 1.0f);
  if (Visible()) ApplyAnimation();
  checkTimer_ += unscaledDeltaTime;
  if (checkTimer_ >= checkInterval) CheckConnection();
}

void NoConnectionWindow::CheckConnection() {
  if (IsConnected())
    animGoal_ = disconnection_ = 0;
  else
    disconnection_ += checkTimer_;
  checkTimer_ = 0;
}

void NoConnectionWindow::ApplyAnimation() {
  if (blackScreen) blackScreen->SetColor({0, 0, 0, 0.5f * animCurrent_});
  if (icon) icon->SetColor({0.5f + 0.25f * (std::sin(Pi * Time::RealNow()) + 1), 0.25f, 0.25f, 1});
  if (frameTransform) frameTransform->SetLocalScale({FullScale * animCurrent_, FullScale * animCurrent_, 1});
  if (animGoal_ != 0 || animCurrent_ >= Closed) return;
  if (blackScreen) blackScreen->SetEnabled(false);
  if (frameTransform) frameTransform->SetActive(false);
}

bool NoConnectionWindow::Visible() const { return frameTransform && frameTransform->IsActive(); }

bool NoConnectionWindow::TryShow() {
  if (IsConnected()) return false;
  Log::Info(fmt::format("CheckConnection : {} <> {}", disconnection_, torrelanceSeconds_));
  if (disconnection_ <= torrelanceSeconds_) return false;
  Show();
  return true;
}

// Also waits when TryShow declined but the window was still open from before.
Routine NoConnectionWindow::CoTryShow() {
  TryShow();
  while (Visible()) co_await NextFrame();
}

void NoConnectionWindow::Show() {
  if (blackScreen) blackScreen->SetEnabled(true);
  if (frameTransform) frameTransform->SetActive(true);
  if (text) text->SetText(Message());
  animGoal_ = 1;
}

void NoConnectionWindow::Hide() { animGoal_ = 0; }

std::array<std::optional<int>, 3> NoConnectionWindow::ExtractVersionNumber(std::string_view version) {
  std::array<std::optional<int>, 3> parts;
  for (std::optional<int>& part : parts) part = ExtractNumber(version);
  return parts;
}

// Skips to the next digits and takes them off along with one character after them: "v2.10b4" gives
// 2, 10 and 4 in three calls. No digits left, or a number too large for int, gives nothing.
std::optional<int> NoConnectionWindow::ExtractNumber(std::string_view& from) {
  from.remove_prefix(std::min(from.find_first_of(Digits), from.size()));
  const std::string_view digits = from.substr(0, from.find_first_not_of(Digits));
  from.remove_prefix(std::min(digits.size() + 1, from.size()));
  int number = 0;
  const auto read = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  return read.ec == std::errc() ? std::optional(number) : std::nullopt;
}

}  // namespace Pelko
