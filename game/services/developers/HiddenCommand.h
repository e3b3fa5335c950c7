// A tap code that only developers know. The screen counts as the digits of a telephone turned upside down:
//   7 8 9
//   4 5 6
//   1 2 3
#pragma once

#include <functional>
#include <string>

#include "engine/canvas/Canvas.h"
#include "game/services/Names.h"

namespace Pelko {

class HiddenCommand : public Component, public IRaycaster {
 public:
  std::string password;  // its digits, one for a tap; without any nobody gets in
  FIELDS(password)

  std::function<void()> onMatch;

  void OnCreate() override { word_.assign(password.size(), ' '); }
  SceneObject* PointerTarget(const PointerEvent& event) override;  // only listens, and never stands in a finger's way

 private:
  void Tap(Vec2 pixels);
  std::string word_;  // the last taps, as many as the code has
  bool down_ = false;
};

}  // namespace Pelko
