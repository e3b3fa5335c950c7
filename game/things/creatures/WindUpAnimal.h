// A toy animal with a key in its back. It stiffens with fright when a rope hits; bound it fights until its spring has
// run down.
//
// It hears of the rope from the BindableCurveRegions on it, and moves by the Animator beside it.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/ice/IPropFreezeReceiver.h"
#include "game/people/face/ExpressionType.h"

namespace Engine {
class Animator;
class AudioClip;
}  // namespace Engine
namespace Doduva {
class Face;
}

namespace Doduva::Bola {

class BindableCurveRegion;

class WindUpAnimal : public Component, public IPropFreezeReceiver {
 public:
  static constexpr bool Single = true;

  float frightSpeed = 0.03f;                                        // of its movement while the rope winds
  float panicSpeed = 2.5f;                                          // once it is bound
  float runDownSeconds = 6;                                         // from the bind until it stands still
  std::shared_ptr<AudioClip> hitSe, tickledSe, boundSe, runDownSe;  // the last one when it stands still
  float volume = 0.9f;
  FIELDS(frightSpeed, panicSpeed, runDownSeconds, hitSe, tickledSe, boundSe, runDownSe, volume)

  bool HasRunDown() const { return sinceBound_ && *sinceBound_ >= runDownSeconds; }
  void OnPropFrozen(const std::shared_ptr<BolaElementDefinition>& element) override;

  void OnCreate() override;
  void OnEnable() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  void HandleHit();
  void HandleBound(BindableCurveRegion& region);
  void Show(ExpressionType type, float speed, const std::shared_ptr<AudioClip>& cry);
  void RunDown();

  std::vector<Ref<BindableCurveRegion>> regions_;
  Ref<Animator> animator_;
  Ref<Face> face_;                   // some have none
  std::optional<float> sinceBound_;  // s
};

}  // namespace Doduva::Bola
