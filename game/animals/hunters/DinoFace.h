// What a dinosaur's eyes tell: whom it is after, how it tasted, and that it didn't expect a rope. Beside its
// DinoRunner, with a Face below.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/face/ExpressionType.h"

namespace Doduva {

class DinoRunner;
class Face;

class DinoFace : public Component {
 public:
  static constexpr bool Single = true;
  void OnCreate() override;
  void OnLateFrame() override;

 private:
  ExpressionType Mood() const;
  Ref<DinoRunner> dino_;
  Ref<Face> face_;
  ExpressionType shown_ = ExpressionType::Normal;
};

}  // namespace Doduva
