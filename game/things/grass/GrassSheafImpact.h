// On a sheaf of grass that has jumped: tells when it is down again.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class GrassSheafImpact : public Component {
 public:
  Event<> LandedEvent;  // once

  void OnContactBegin(const Contact& contact) override { Touch(contact); }
  void OnContactStay(const Contact& contact) override { Touch(contact); }

 private:
  void Touch(const Contact& contact);
  bool landed_ = false;
};

}  // namespace Doduva::Bola
