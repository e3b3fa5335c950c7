// A finger that shows a stroke again and again: it slows down towards the end and fades. Whoever shows it steps it.
#pragma once

#include "engine/canvas/Canvas.h"
#include "game/services/Names.h"

namespace Pelko::HyperCasual {

class Instruction : public Component {
 public:
  Vec2 start{}, end{};     // of the stroke, canvas units from the finger's anchor
  float moveDuration = 1;  // s
  Ref<SceneObject> root;   // shown and hidden with it
  Ref<Image> fingerImage;
  FIELDS(start, end, moveDuration, root, fingerImage)

  bool Visible() const { return root && root->IsActiveInScene(); }
  void Show();
  void Hide();
  void ManualUpdate(float deltaTime);

 private:
  float time_ = 0;  // s since it was shown
};

}  // namespace Pelko::HyperCasual
