// Leaves a patch on the ground where a special bola binds or lands, one a throw, in levels where elements act on the
// surroundings.
#pragma once

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"

namespace Doduva::Bola {

class ElementGroundField;

class ElementGroundFieldSpawner : public Object, public IElementFieldListener {
 public:
  static ElementGroundFieldSpawner& Install();  // once a run; the same one from then on

  void OnElementBindReaction(BolaView& bola, Vec3 point,
                             const std::shared_ptr<BolaElementDefinition>& element) override;
  void OnElementLanded(BolaView& bola, Vec3 point, const std::shared_ptr<BolaElementDefinition>& element) override;

  void Adopt(ElementGroundField& field, BolaView& bola);  // also one that somebody else has placed
  ElementGroundField* LastField() const { return lastField_.get(); }
  int PlacedCount() const { return placedCount_; }

 private:
  bool MayPlace(BolaView& bola, const BolaElementDefinition* element);  // once a throw
  bool TryClaimShot(int shotId);

  int handledShotId_ = 0;  // a throw that has landed may be bound later
  int placedCount_ = 0;
  Ref<ElementGroundField> lastField_;
};

}  // namespace Doduva::Bola
