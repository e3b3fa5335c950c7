// A text in the player's language: written beside it as soon as it is made.
#pragma once

#include <map>
#include <string>

#include "engine/canvas/Canvas.h"
#include "game/Names.h"

namespace Doduva {

class LocalWord : public Component {
 public:
  std::map<std::string, std::string> words;  // by language: "ja", "en"; everybody else reads the text's own
  FIELDS(words)

  void OnCreate() override;
};

}  // namespace Doduva
