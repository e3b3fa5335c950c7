// A piece of clothing, cut from the skin that it covers: it fits every figure and moves as the skin does.
// docs/figures.md
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "game/people/figure/Figure.h"

namespace Doduva::ActiveRagdoll {

struct GarmentStripes {
  float width = 0.05f;  // m
  Color color;
  FIELDS(width, color)
};

class Garment : public Asset {
 public:
  // How much of a limb is covered.
  struct Cover {
    Vec2 part{0, 1};  // from where to where, as shares of its length; 0 and 1 leave that end open for the next limb
    std::vector<float> thick{0.008f};  // m off the skin, evenly spread along the covered part
    Vec3 toward{};                     // only what lies further this way than `beyond`: x outward, y up, z forward
    float beyond = 0;                  // m from the limb's beginning
    float slit = 0;                    // m wide, open in front
    float strip = 0;                   // m wide, nothing but that in front
    FIELDS(part, thick, toward, beyond, slit, strip)
  };

  Color color;
  std::map<std::string, Cover> covers;  // by the names of limbs
  std::vector<FigureLimb>
      limbs;  // what hangs from it: skirts, hoods. As part of a limb its radii count from that one's skin
  std::optional<GarmentStripes> stripes;
  FIELDS(color, covers, limbs, stripes)
};

}  // namespace Doduva::ActiveRagdoll
