// The ice of a skating rink: whoever stands on it falls now and then.
#pragma once

#include "engine/core/Component.h"
#include "game/gimmicks/SlipSchedule.h"

namespace Doduva {

class RinkFloor : public Component {
 public:
  static constexpr bool Single = true;

  Vec3 boxCenter{};                            // m from its object, along the world's axes however that is turned
  Vec3 boxSize{7, 0.15f, 10};                  // m
  float footTolerance = 0.35f;                 // m above or below the ice; who flies over it doesn't slip
  float firstDelayMin = 1, firstDelayMax = 3;  // s from the first step on it to the first fall
  float intervalMin = 2, intervalMax = 4;      // s from getting up to the next one
  float downSeconds = 1.8f;
  float footKickSpeed = 2.2f;  // m/s; 0: they crumple
  float scanInterval = 0.1f;   // s
  FIELDS(boxCenter, boxSize, footTolerance, firstDelayMin, firstDelayMax, intervalMin, intervalMax, downSeconds,
         footKickSpeed, scanInterval)

  Bounds WorldBounds() const { return {Owner().Position() + boxCenter, boxSize * 0.5f}; }
  float TopY() const { return WorldBounds().Max().y; }
  int TrippedCount() const { return trippedCount_; }
  int ArmedCount() const { return schedule_.Count(); }  // who will fall sooner or later

  static bool IsFootOnRink(const Bounds& box, float tolerance, Vec3 foot);
  static float NextTripDelay(float min, float max, float r);  // r: 0..1; the bounds in either order
  static bool IsDue(float now, float scheduledAt) { return now >= scheduledAt; }

  void OnFrame() override;
  void OnDisable() override { schedule_.Clear(); }

 private:
  SlipSchedule schedule_;
  float nextScanTime_ = 0;
  int trippedCount_ = 0;
};

}  // namespace Doduva
