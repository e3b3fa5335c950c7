// What the giant eater's face can do: the blend shapes of his head.
#pragma once

#include <array>
#include <string_view>

#include "game/Names.h"

namespace Engine {
class Mesh;
}

namespace Doduva {

enum class EatManShape {
  MouthClosed,
  MouthOpenWide,
  Ooh,
  SmileR,
  SmileL,
  SadR,
  SadL,
  SneerR,
  SneerL,
  CheekRPuff,
  CheekLPuff,
  BrowRDown,
  BrowRUp,
  BrowLDown,
  BrowLUp
};

struct EatManShapeNames {
  static constexpr int Count = 15;
  static constexpr std::array<std::string_view, Count> RawNames{
      "Mouth closed", "Mouth open wide", "ooh",       "Smile R",     "Smile L",
      "Sad R",        "Sad L",           "Sneer R",   "Sneer L",     "Cheek R Puff",
      "Cheek L Puff", "Brow R down",     "Brow R up", "Brow L down", "Brow L up"};
  static std::string_view Raw(EatManShape shape) { return RawNames[static_cast<int>(shape)]; }

  // Each one's place in the mesh, −1 when it lacks it. A name may stand behind a prefix: "Head.Smile R".
  static std::array<int, Count> ResolveIndices(const Mesh* mesh);
};

}  // namespace Doduva
