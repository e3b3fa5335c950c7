// A festive ball that hangs from a bar. Bound, it swings open, a banner unrolls and confetti rains out. Fire burns the
// confetti, wind blows it about.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/IElementFieldListener.h"
#include "game/things/BindableProp.h"

namespace Engine {
class AudioClip;
class ParticleSystem;
}  // namespace Engine

namespace Doduva::Bola {

class Kusudama : public Component, public IElementFieldListener, public IElementBindReceiver {
 public:
  using Companions = With<BindableProp>;
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr bool Single = true;

  Ref<SceneObject> ball;                 // its middle; its own object unless set
  Ref<SceneObject> leftHalf, rightHalf;  // hinges at its top, with a half below each
  Vec3 hingeAxisLocal{0, 0, 1};          // toward the viewer
  float openDegrees = 80;                // above 90 the halves would swing into the bar
  Ref<SceneObject> banner;               // hangs down from its origin
  float bannerDelay = 0.12f, bannerSeconds = 0.7f;
  Ref<ParticleSystem> confetti;                    // in world space
  std::vector<std::shared_ptr<AudioClip>> openSe;  // all at once
  float reactRadius = 3;                           // m across the floor
  Color burnColorA{1, 0.55f, 0.1f}, burnColorB{1, 0.85f, 0.25f}, ashColor{0.12f, 0.11f, 0.1f};
  float burnFxScale = 0.25f;
  float scatterSpeedMin = 3, scatterSpeedMax = 6;  // m/s
  FIELDS(ball, leftHalf, rightHalf, hingeAxisLocal, openDegrees, banner, bannerDelay, bannerSeconds, confetti, openSe,
         reactRadius, burnColorA, burnColorB, ashColor, burnFxScale, scatterSpeedMin, scatterSpeedMax)

  bool Opened() const { return opened_; }
  bool Burned() const { return burned_; }
  bool Scattered() const { return scattered_; }

  static float OpenAngle(float seconds, float maxDegrees);  // swings past its end and settles there
  static float BannerScale(float seconds, float duration);  // 0..1

  void OnElementBindReaction(const Element& element, Vec3) override;  // of the bola that binds it
  void OnElementBindReaction(BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementLanded(BolaView& bola, Vec3 point, const Element& element) override;

  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  void Hang();
  void Open(const Element& element);
  void DropRope();
  void ShowBanner(float share) const;  // how much of it has unrolled
  Routine SwingOpen();
  void ReactNear(BolaView& bola, Vec3 point, const Element& element);
  void ReactTo(const Element& element, float fireDelay, float windDelay);
  Routine BurnConfetti(Element element, float delay);
  Routine ScatterConfetti(float delay);

  Ref<BindableProp> prop_;
  Quat leftBase_, rightBase_;
  long cueFrame_ = -1;   // in which it was wrapped up; −1: not since it last opened
  Element wrapElement_;  // of the bola that did it
  int handledShotId_ = 0;
  bool opened_ = false, burned_ = false, scattered_ = false;
};

}  // namespace Doduva::Bola
