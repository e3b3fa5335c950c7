// A number with an icon: what the player has of something. It counts up while small icons fly into it out of the scene.
// All of it moves in real time, however slow the game is.
#pragma once

#include <vector>

#include "engine/canvas/Canvas.h"
#include "engine/core/Tween.h"
#include "game/Names.h"

namespace Doduva {

class ResourceDisplay : public Component {
 public:
  Ref<Text> text;
  Color shortageColor{1, 0.08f, 0.06f};  // of the number when there is too little
  Ref<UiRect> iconTransform;             // where the icons fly; they lie below it
  Ref<SceneObject> iconPrefab;           // one of them
  FIELDS(text, shortageColor, iconTransform, iconPrefab)

  void Initialize(int shortageThreshold = -1);  // so many and fewer are too little; first of all
  int Number() const { return number_; }
  void UpdateNumber(int number);
  void UpdateNumberWithScaleAnimation(int number);
  Routine PlayIncreaseAnimation(int afterNumber, Vec3 fromPosition);  // out of a place in the scene
  void PlayCountUpAnimation(float duration, float delay);             // s; to the number of the last call above

  static constexpr int ManyIcons = 10;  // from here on they fly fastest
  static float FlightSeconds(int icons);
  static float SpreadSeconds(int icons);  // from the first icon to the last

 private:
  SceneObject& GetIcon();
  void LaunchIcon(Vec3 fromPosition, float seconds);
  void RefreshText();
  Routine CountUp(float duration, float delay);

  int number_ = 0, targetNumber_ = 0;
  int shortageThreshold_ = -1;
  Color normalColor_;
  Vec3 normalScale_{1, 1, 1};
  Tween punch_;
  std::vector<Ref<SceneObject>> iconPool_;  // inactive ones are free
  RoutineHandle countUp_;
};

}  // namespace Doduva
