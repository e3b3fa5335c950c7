// On a level: what special bolas leave there where they miss is soon over, so that the player sees the people again.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class ElementGroundField;

class BriefPatches : public Component {
 public:
  float seconds = 3;
  FIELDS(seconds)

  void OnEnable() override;
  void OnDisable() override;

 private:
  void Shorten(ElementGroundField& patch);
};

}  // namespace Doduva::Bola
