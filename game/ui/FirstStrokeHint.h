// Shows a new player the first stroke: a finger draws across somebody again and again, until that works. Those who
// stand are crossed from side to side, those who lie from top to bottom. Place `Ui/FirstStroke` in a level.
#pragma once

#include "engine/canvas/Canvas.h"
#include "game/Names.h"

namespace Doduva {

class TutorialHand;
struct IPlayCounts;

namespace Bola {
class IBindable;
}

class FirstStrokeHint : public Component {
 public:
  Ref<TutorialHand> hand;
  Ref<UiRect> stroke;           // the line behind the finger; its left end is its pivot
  Ref<Bola::IBindable> target;  // who is crossed; the level's first one unless set
  float firstWait = 1.2f;       // s without a finger on the screen, in real time
  float nextWait = 3;           // s after a throw that bound nobody
  float height = 0.68f;         // share of the body's height
  float reach = 0.24f;          // share of the screen's width to each side of the body
  int lastLevel = 0;            // from 0; who has been further knows it
  FIELDS(hand, stroke, target, firstWait, nextWait, height, reach, lastLevel)

  void OnStart() override;
  void OnFrame() override;
  void OnLateFrame() override;

 private:
  bool IsNeeded() const;
  void Draw();
  void Hide();

  void ListenForBinds();

  Ref<IPlayCounts> counts_;
  bool isListening_ = false, hasBound_ = false;
  float idle_ = 0;  // s since the finger was on the screen
  float wait_ = 0;
  float drawnFor_ = -1;  // s; below 0 while nothing shows
  Vec2 from_{};          // pixels
};

}  // namespace Doduva
