// A beam, rail, bridge or ring of metal: an electric bola on it shocks everybody who stands on it, and sparks run from
// end to end. Ice may leave a slippery strip along its top.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/gimmicks/SparkTrain.h"
#include "game/gimmicks/StunSchedule.h"

namespace Doduva {

class ConductiveSurface : public Component, public Bola::IElementFieldListener {
 public:
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;

  Vec3 boxCenter{};                     // m from its object, along the world's axes however that is turned
  Vec3 boxSize{0.3f, 0.44f, 39};        // m
  float boxYawDegrees = 0;              // of the box alone
  float strikeHorizontalMargin = 0.9f;  // m beside it, above and below, where a bola strikes it: the middle of one that
  float strikeUpMargin = 2.4f;          // binds somebody up there is high over the metal
  float strikeDownMargin = 0.6f;
  float contactHorizontalMargin = 0.5f;  // m beside it where feet still touch it
  float contactHeightBand = 0.6f;        // m over and below its top
  float ringInset = 0;                   // m: only so wide a band along its edges is metal; 0: all of it
  float stunSeconds = 2.5f;              // for who doesn't collapse
  float reStrikeCooldown = 0.5f;         // s
  bool collapseOnZap = false;            // people lie for collapseSeconds, not for as long as the element says
  float collapseSeconds = 3;
  bool freezeOnIce = false;        // not of one with a yaw
  float freezeEdgeMargin = 0.01f;  // m over its edges: on a wider one those who fall stay on the beam
  Ref<SceneObject> sparkFxPrefab;
  int sparkCount = 5;                // more on a large one
  float sparkTravelSeconds = 0.35f;  // from end to end
  float sparkFxLifetime = 2;         // s
  float sparkFxScale = 1;
  FIELDS(boxCenter, boxSize, boxYawDegrees, strikeHorizontalMargin, strikeUpMargin, strikeDownMargin,
         contactHorizontalMargin, contactHeightBand, ringInset, stunSeconds, reStrikeCooldown, collapseOnZap,
         collapseSeconds, freezeOnIce, freezeEdgeMargin, sparkFxPrefab, sparkCount, sparkTravelSeconds, sparkFxLifetime,
         sparkFxScale)

  // ---- Boxes of everything that people stand on; margins are m, on both sides
  static Bounds Expand(const Bounds& box, float horizontal, float up, float down);
  static Bounds TopBand(const Bounds& box, float horizontal, float band);  // where feet on it are
  // On the band along the edges of a frame, whose hole is that much smaller, too.
  static bool IsPointOnRing(const Bounds& outer, const Bounds& box, float ringInset, float extraInset, Vec3 point);

  // ---- Sparks on top of a box
  static int ResolveSparkCount(int authored, const Bounds& box);
  static Vec3 SparkPosition(const Bounds& box, int index, int count);      // from one end to the other
  static Vec3 RingSparkPosition(const Bounds& box, int index, int count);  // round its edges

  void Strike(Vec3 point, const Element& element);
  int LastStruckCount() const { return lastStruckCount_; }  // people and whatever else felt it

  void OnElementReached(Vec3 point, const Element& element) override { Strike(point, element); }

  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  Pose Frame() const;  // of the box, from its middle
  Bounds Box() const { return {Zero, glm::abs(boxSize) * 0.5f}; }
  bool IsTouchedAt(Vec3 point, float radius) const;
  bool CanFreeze() const;
  void Freeze(Vec3 point, const Element& ice) const;
  void Discharge(Vec3 point, const Element& element);
  void QueueSparks(const Element& element);

  StunSchedule stuns_{*this};
  SparkTrain sparks_;
  float nextStrikeTime_ = 0;  // s of game time
  int lastStruckCount_ = 0;
};

}  // namespace Doduva
