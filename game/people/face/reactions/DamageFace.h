// The face of somebody who burns, falls or is under shock, and back.
#pragma once

#include <string_view>

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/people/face/ExpressionType.h"

namespace Engine {
class SceneObject;
}
namespace Doduva {
class RagdollFaceExpression;
}

namespace Doduva::Bola {

class DamageFace {
 public:
  explicit DamageFace(std::string_view tag) : tag_(tag) {}  // one of FaceEmotionTags' Damage…
  // Without effect while it is shown. seconds: that it may last; 0: unknown. isHeard: they scream already.
  void Show(SceneObject& person, ExpressionType type, float seconds, bool isHeard);
  void Change(ExpressionType type);  // while it is shown
  void End();
  void Leave();  // to whoever shows another one there by now
  bool IsShown() const { return shown_; }

 private:
  void Put(ExpressionType type);

  std::string_view tag_;
  Ref<RagdollFaceExpression> face_;
  int request_ = 0;  // 0: there is one face for each occasion
  bool shown_ = false;
};

}  // namespace Doduva::Bola
