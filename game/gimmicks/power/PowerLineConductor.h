// An overhead wire that shocks everybody whose hands reach it. An electric bola strikes at once, one of water shorts
// the wire a moment later. Poles with a PowerPoleSurge answer for what strikes them.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/gimmicks/StunSchedule.h"

namespace Doduva {

class PowerLineZapDrop;

class PowerLineConductor : public Component, public Bola::IElementFieldListener {
 public:
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  using Person = Bola::RagdollBindable;
  static constexpr bool Single = true;

  Vec3 spanCenter{};              // m from its object: the middle of the band along which the wire runs
  Vec3 spanSize{3.5f, 0.5f, 7};   // m, along the world's axes however it is turned
  float strikeMargin = 0.8f;      // m: nobody has to hit the thin wire itself
  float handReach = 0.5f;         // m over the head; tells those who hold the wire from those on the ground
  float stunSeconds = 2.5f;       // for who doesn't collapse
  float reStrikeCooldown = 0.5f;  // s
  float wetShortDelay = 0.35f;    // s from the water; without it the water itself seems to stun people
  std::shared_ptr<Bola::BolaElementDefinition> electricDef;  // what a short does, sounds and looks like
  Ref<SceneObject> sparkFxPrefab;                            // one a strike
  float sparkFxLifetime = 2;                                 // s
  float sparkFxScale = 1;
  FIELDS(spanCenter, spanSize, strikeMargin, handReach, stunSeconds, reStrikeCooldown, wetShortDelay, electricDef,
         sparkFxPrefab, sparkFxLifetime, sparkFxScale)

  // ---- Boxes that electric things go by
  static Bounds Expand(const Bounds& box, float margin) { return {box.center, box.extents + std::max(margin, 0.0f)}; }
  // The reach widens the band, and makes the body taller.
  static bool IsBodyTouching(const Bounds& band, Vec3 bodyCenter, float bodyHalfHeight, float reach);

  Bounds WorldBounds() const { return {Owner().PointToWorld(spanCenter), spanSize * 0.5f}; }
  Bounds StrikeBounds() const { return Expand(WorldBounds(), strikeMargin); }
  bool ShortPending() const { return shortAt_ > 0; }
  int LastStruckCount() const { return lastStruckCount_; }  // people

  void Strike(Vec3 point, const Element& element);  // unless it has just struck
  // Only people so near the top of a pole, m; at any time.
  void StrikeNear(Vec3 poleTop, float radius, const Element& element, int eventId);
  std::vector<Person*> TouchingPeople() const;  // whom it can shock

  void OnElementReached(Vec3 point, const Element& element) override { React(point, element); }

  void OnEnable() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  void React(Vec3 point, const Element& element);
  bool IsLeftToPole(Vec3 point) const;
  void StrikeBodies(Vec3 point, float radius, const Element& element, int eventId);
  void PlaySpark(Vec3 point, const Element& element) const;

  StunSchedule stuns_{*this};
  Ref<PowerLineZapDrop> zapDrop_;
  float nextStrikeTime_ = 0;  // s of game time
  float shortAt_ = 0;
  Vec3 shortPoint_{};
  Element shortElement_;
  int lastStruckCount_ = 0;
};

}  // namespace Doduva
