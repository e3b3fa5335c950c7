// Stars that circle over the head of somebody who has fainted, until a bola binds them after all.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::Bola {

class RagdollBindable;
struct ForfeitTuning;

class StunRing : public Component {
 public:
  static constexpr bool Single = true;
  static const Quat Tilt;  // rings stand upright in their templates

  // The tuning's stars, below the parent. Null without stars or without a person.
  static StunRing* Attach(RagdollBindable* person, const ForfeitTuning* tuning, SceneObject* parent);
  void Remove();
  RagdollBindable* Target() const { return target_.get(); }

  void OnLateFrame() override;

 private:
  static Rigidbody* HeadOf(const RagdollBindable& person);
  static Vec3 Anchor(RagdollBindable& person, const Rigidbody* head);  // its middle; the top of whoever has no head

  Ref<RagdollBindable> target_;
  Ref<Rigidbody> head_;
  float height_ = 0;  // m above the head
};

}  // namespace Doduva::Bola
