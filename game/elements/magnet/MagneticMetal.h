// Something of metal that a magnet attracts: a barrel, a bin, a knife in somebody's hand.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::Bola {

class RagdollBindable;

class MagneticMetal : public Component {
 public:
  static constexpr bool Single = true;

  static const std::vector<Ref<MagneticMetal>>& All();  // that are enabled
  RagdollBindable* Holder() const { return holder_.get(); }  // who has it in hand; null: nobody
  Rigidbody* TryGetFreeBody();  // null while nothing can pull it

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  Ref<RagdollBindable> holder_;
  Ref<Rigidbody> body_;
};

}  // namespace Doduva::Bola
