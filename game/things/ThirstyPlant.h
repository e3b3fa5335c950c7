// A plant that has waited for water all summer: where a jet reaches it, or a bola of water binds or lands near it, it
// shoots up.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"

namespace Doduva::Bola {

class ThirstyPlant : public Component, public IElementFieldListener {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr bool Single = true;

  float growth = 3;  // factor of its size
  FIELDS(growth)

  void Drink();  // once
  bool HasDrunk() const { return drunkAt_.has_value(); }

  void OnElementReached(Vec3 point, const Element& element) override { Reach(point, element); }

  void OnEnable() override;
  void OnDisable() override;
  void OnFrame() override;

 private:
  void Reach(Vec3 point, const Element& element);

  std::optional<float> drunkAt_;  // s
  Vec3 dryScale_{1};
};

}  // namespace Doduva::Bola
