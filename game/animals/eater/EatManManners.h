// How the giant eater behaves at table. Waiting, he bangs fork and knife on the ground, picks whom he would like next
// and licks his lips; and everybody hears what he thinks of his meal.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/eater/EatManFace.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class EatManSwallowReaction;

class EatManManners : public Component {
 public:
  using Clips = std::vector<std::shared_ptr<AudioClip>>;
  static constexpr bool Single = true;
  static constexpr int Order = 1250;  // after the face has moved

  std::vector<Ref<SceneObject>> fists;  // with fork and knife
  float bangHeight = 0.06f;             // in his own size, as large as he is
  // ---- Templates, as large as for a giant of scale 7
  Ref<SceneObject> breath;  // the air that he draws in
  Ref<SceneObject> tears;
  Ref<SceneObject> leftover;  // what he spits out; it has a body
  Clips bangSe, hungrySe, munchSe, sulkSe, happySe, hurtSe, inhaleSe, spitSe;
  FIELDS(fists, bangHeight, breath, tears, leftover, bangSe, hungrySe, munchSe, sulkSe, happySe, hurtSe, inhaleSe,
         spitSe)

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  void Speak();
  void PickDinner();
  void LickLips();
  SceneObject* Make(const Ref<SceneObject>& thing, Vec3 position, Quat rotation) const;
  void ShowWhile(bool on, Ref<SceneObject>& shown, const Ref<SceneObject>& effect, Vec3 position) const;
  void ChewUp();
  void Spit();
  void MoveFists();
  float LiftOf(int fist) const;  // 0..1
  float DroopOf() const;         // degrees that fork and knife hang to the sides

  Ref<EatManFace> face_;
  Ref<EatManSwallowReaction> reaction_;
  EatManFace::Mood mood_ = EatManFace::Mood::GrumpyIdle;
  bool hurts_ = false;
  float since_ = 0;                         // game time at which the mood began
  float nextPick_ = 0, licked_ = Infinity;  // game time; s
  Ref<SceneObject> air_, weeping_;
  bool hasLeftover_ = false;   // in his mouth
  float puckered_ = Infinity;  // s
  std::vector<Pose> rest_;
  std::vector<float> lifts_;
};

}  // namespace Doduva
