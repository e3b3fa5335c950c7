// Something of metal: a barrel, a bin, a knife in somebody's hand. Wherever a magnet binds in its level, it flies there
// as soon as it is free.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::Bola {

class MagneticMetal : public Component, public IElementFieldListener {
 public:
  static constexpr bool Single = true;

  static const std::vector<Ref<MagneticMetal>>& All();  // that are enabled
  Rigidbody* TryGetFreeBody();                          // null while nothing can pull it

  void OnElementBindReaction(BolaView& bola, Vec3 point,
                             const std::shared_ptr<BolaElementDefinition>& element) override;
  void OnElementLanded(BolaView&, Vec3, const std::shared_ptr<BolaElementDefinition>&) override {}

  void OnEnable() override;
  void OnDisable() override;

 private:
  Ref<Rigidbody> body_;
};

}  // namespace Doduva::Bola
