// Beside a rope bridge: what special bolas do to it, and to whoever is on it. Fire runs along the rails until it
// breaks, wind makes it sway and electricity or ice have people leave it, all away from where it was struck; a magnet
// rolls it over toward there, and water comes down the valley, which also puts the fire out.
#pragma once

#include <array>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/gimmicks/towers/RopeBridgeDeck.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class RopeBridgeReactor : public Component, public Bola::IElementFieldListener {
 public:
  using Companions = With<RopeBridgeDeck>;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;

  // Where a strike counts, m beyond the deck; people are bound 1 to 2 m above it
  float strikeHorizontalMargin = 0.9f, strikeUpMargin = 2.4f, strikeDownMargin = 0.6f;
  float contactHorizontalMargin = 0.5f;  // m beyond the deck where feet still stand on it,
  float contactHeightBand = 0.6f;        // and over and below its top
  float reactCooldown = 0.8f;            // s, for each element

  float burnSeconds = 2.2f;  // until it breaks
  int flameCount = 5;        // to each side, with the first one
  int flameStride = 2;       // planks from one to the next
  float flameSpreadSeconds = 1.2f;
  float flameFxScale = 0.7f;

  Ref<SceneObject> gustFxPrefab;
  float gustFxScale = 1.6f;
  float gustFxLifetime = 2;                                                // s
  float swayAmplitude = 0.3f, swayDuration = 2.2f;                         // m, s
  float tiltDegrees = 38, tiltRise = 0.5f, tiltHold = 1.4f, tiltFall = 1;  // s

  // How people leave it: after so many s, at so many m/s. Without the upward ones they come to rest on the planks.
  float gustPushSpeed = 1.1f, gustUpSpeed = 0.35f;
  float zapDropDelay = 0.45f, zapDropSpeed = 1.4f, zapDropUp = 0.35f;
  float iceSlideDelay = 0.9f, iceSlideSpeed = 1.6f, iceSlideUp = 0.35f;
  float tiltSlideDelay = 0.35f, tiltSlideSpeed = 1.2f, tiltSlideUp = 0.35f;
  float floodLaunchDelay = 0.45f, floodPushSpeed = 2.2f, floodUpSpeed = 0.5f;

  Ref<SceneObject> floodPlane;  // the water, out of sight at first
  float floodRestY = -8.6f, floodPeakY = 0.4f;
  float floodRise = 0.6f, floodHold = 1, floodFall = 2.5f;  // s
  Vec3 floodDirection{1, 0, 0};                             // downstream
  FIELDS(strikeHorizontalMargin, strikeUpMargin, strikeDownMargin, contactHorizontalMargin, contactHeightBand,
         reactCooldown, burnSeconds, flameCount, flameStride, flameSpreadSeconds, flameFxScale, gustFxPrefab,
         gustFxScale, gustFxLifetime, swayAmplitude, swayDuration, tiltDegrees, tiltRise, tiltHold, tiltFall,
         gustPushSpeed, gustUpSpeed, zapDropDelay, zapDropSpeed, zapDropUp, iceSlideDelay, iceSlideSpeed, iceSlideUp,
         tiltSlideDelay, tiltSlideSpeed, tiltSlideUp, floodLaunchDelay, floodPushSpeed, floodUpSpeed, floodPlane,
         floodRestY, floodPeakY, floodRise, floodHold, floodFall, floodDirection)

  void React(Vec3 point, const Element& element);
  void Douse();  // puts a fire out before the bridge breaks

  bool IsBurning() const { return burn_.IsRunning(); }
  bool IsFlooding() const { return floodStart_ >= 0; }
  int LastDroppedCount() const { return lastDropped_; }  // by the last push
  Bounds StrikeBounds() const;                           // in the deck's space

  static float FloodHeight(float t, float rise, float hold, float fall, float restY, float peakY);

  void OnElementReached(Vec3 point, const Element& element) override { React(point, element); }

  void OnCreate() override { deck_ = Owner().Get<RopeBridgeDeck>(); }
  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  std::vector<Ref<Bola::RagdollBindable>> PeopleOnDeck() const;
  void ThrowOff(float delay, Vec3 velocity);
  void Ignite(Vec3 point, const Element& element);
  void AddFlames(int plank, const SceneObject* flame);
  void BreakAt(int plank);
  void Gust(Vec3 point);
  void Flood();

  Ref<RopeBridgeDeck> deck_;
  std::array<float, 8> nextReactTime_{};  // s of game time, by element
  std::vector<Ref<SceneObject>> flames_;
  RoutineHandle burn_;
  float floodStart_ = -1;  // s of game time; below 0: there is none
  int lastDropped_ = 0;
};

}  // namespace Doduva
