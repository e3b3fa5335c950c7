// What the water of a tank does, however that broke: it gushes out, runs over the floor from where it lands, and takes
// people off their feet, who are then out of play.
#pragma once

#include <memory>
#include <unordered_set>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/gimmicks/water/tanks/WaterGushRibbon.h"
#include "game/gimmicks/water/tanks/WaterSpreadSheet.h"

namespace Engine {
class AudioClip;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

struct FloodSettings {
  Ref<WaterGushRibbon> gush;                     // inactive at first, as is the sheet
  Ref<WaterSpreadSheet> sheet;                   // on the floor
  float startHalfWidth = 0.5f;                   // m where it lands,
  float spreadLength = 3;                        // m from there until it is as wide as it gets
  float frontBulge = 0.7f;                       // by so many half widths its tip is ahead of its edges
  float floodSeconds = 0.9f;                     // until its front has come to the end
  float surgeSeconds = 3;                        // until the water stands
  float floodFallbackSeconds = 1.5f;             // after which it runs, even if no gush has landed
  float sheetScrollSpeed = 1.6f;                 // m/s
  float sheetLift = 0.01f;                       // m above the floor
  float footMargin = 0.25f;                      // m: half the length of a foot
  float knockSpeed = 2.6f, knockUpSpeed = 1.4f;  // m/s
  float knockSpinRadPerSec = 3;                  // feet downstream
  bool forfeitOnKnock = true;                    // or the level waits for whoever lies there
  std::shared_ptr<AudioClip> pourSe, knockScream;
  FIELDS(gush, sheet, startHalfWidth, spreadLength, frontBulge, floodSeconds, surgeSeconds, floodFallbackSeconds,
         sheetScrollSpeed, sheetLift, footMargin, knockSpeed, knockUpSpeed, knockSpinRadPerSec, forfeitOnKnock, pourSe,
         knockScream)
};

class TankFlood {
 public:
  using Person = Bola::RagdollBindable;

  TankFlood(const Component& tank, const FloodSettings& settings) : tank_(tank), settings_(settings) {}

  void Pour(Vec3 direction, float ground);           // m in the world
  bool HasArrived() const;                           // on the floor: now Run is due
  void Run(const WaterTongue& tongue, float reach);  // m that its front gets ahead
  bool IsRunning() const { return runsSince_ >= 0; }
  float Elapsed() const;  // s that it runs
  const WaterTongue& Tongue() const { return tongue_; }
  int KnockedCount() const { return static_cast<int>(knocked_.size()); }

  Event<Person&> Knocked;

  void OnFrame();

  static float FrontDistance(float elapsed, float seconds, float length);  // m

 private:
  void Show(float elapsed) const;
  void KnockPeople();

  const Component& tank_;
  const FloodSettings& settings_;
  WaterTongue tongue_;
  float reach_ = 0;
  float poursSince_ = -1, runsSince_ = -1;  // s of game time; below 0: not yet
  std::unordered_set<Ref<Person>> knocked_;
};

}  // namespace Doduva
