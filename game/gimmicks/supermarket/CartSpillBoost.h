// Has the goods of these carts fly further.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class CartPushLoop;

class CartSpillBoost : public Component {
 public:
  std::vector<Ref<CartPushLoop>> carts;
  float spillUpSpeed = 4.8f, spillOutSpeed = 2.6f, hitUpSpeed = 1.5f;  // m/s
  FIELDS(carts, spillUpSpeed, spillOutSpeed, hitUpSpeed)

  void OnCreate() override;
};

}  // namespace Doduva
