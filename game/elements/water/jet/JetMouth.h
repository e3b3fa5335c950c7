// Where a jet leaves somebody's mouth, and which way. It is aimed once; from then on the head carries it along.
#pragma once

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva::Bola {

class JetMouth {
 public:
  void Aim(const Component& person, float downTiltDeg);
  bool IsGone() const { return !head_; }
  Vec3 Origin() const { return lips_ ? lips_->Position() : Zero; }
  Vec3 Direction() const { return head_ ? head_->DirectionToWorld(localDirection_) : Forward; }

 private:
  Ref<SceneObject> head_;
  Ref<SceneObject> lips_;  // the head itself for somebody without a mouth
  Vec3 localDirection_{Forward};
};

}  // namespace Doduva::Bola
