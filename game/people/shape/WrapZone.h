// A stretch of a person's height with one thickness, for people without radius curves.
#pragma once

#include <string>

#include "engine/base/Maths.h"
#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct WrapZone {
  std::string name;
  float startFrac = 0, endFrac = 1;  // shares of the height, from the toes up
  float radius = 0;                  // m
  Color gizmoColor;                  // in developer drawings
  FIELDS(name, startFrac, endFrac, radius, gizmoColor)

  float CenterFrac() const { return (startFrac + endFrac) * 0.5f; }
};

}  // namespace Doduva::Bola
