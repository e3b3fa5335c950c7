// Tells the player that the game can't reach the network, and goes when it can.
#pragma once

#include <array>
#include <limits>
#include <optional>
#include <string_view>

#include "engine/core/Component.h"
#include "game/services/Names.h"

namespace Engine {
class Image;
class Text;
}  // namespace Engine

namespace Pelko {

class NoConnectionWindow : public Component {
 public:
  Ref<Image> blackScreen;  // dims the game
  Ref<Image> icon;
  Ref<SceneObject> frameTransform;  // active while the window is seen
  Ref<Text> text;
  float checkInterval = 1;  // s
  FIELDS(blackScreen, icon, frameTransform, text, checkInterval)

  static NoConnectionWindow* Instantiate(SceneObject* parent);  // null without its template

  void ManualStart(int torrelanceSeconds);  // for how long the phone may be offline
  void ManualUpdate(float unscaledDeltaTime);
  bool Visible() const;
  bool TryShow();       // whether it was necessary
  Routine CoTryShow();  // ends when the window has closed, at once when it isn't needed
  void Hide();

  static std::array<std::optional<int>, 3> ExtractVersionNumber(std::string_view version);  // major, minor, patch
  static std::optional<int> ExtractNumber(std::string_view& from);  // taken off its front, with what follows the digits

 private:
  void Show();
  void ApplyAnimation();
  void CheckConnection();
  float animGoal_ = 0;  // 1: open
  float animCurrent_ = 0;
  float disconnection_ = 0;  // s
  float torrelanceSeconds_ = std::numeric_limits<float>::max();
  float checkTimer_ = 0;  // s since the last check
};

}  // namespace Pelko
