/*
 * Replaces the text beside it, once on creation, if the words hold an entry for the device's
 * language.
 */
#include "game/ui/LocalWord.h"

#include "engine/services/Services.h"

namespace Doduva {

COMPONENT(LocalWord);

void LocalWord::OnCreate() {
  const auto word = words.find(Device::Language());
  if (Text* text = Owner().Get<Text>(); text && word != words.end()) text->SetText(word->second);
}

}  // namespace Doduva
