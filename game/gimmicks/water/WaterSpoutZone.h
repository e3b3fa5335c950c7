// A stretch of sea: where a wind bola lands in it, a waterspout rises, whirls whoever is near and some fish, and in the
// end rains them on the shore, where they flop. Its sea needs a Buoyancy for those whom it throws back into it.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/gimmicks/water/WaterBody.h"

namespace Engine {
class Rigidbody;
}
namespace Doduva::Bola {
class WindTornadoField;
}

namespace Doduva {

class WaterSpoutZone : public Component, public Bola::IElementFieldListener {
 public:
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;
  static constexpr int Order = 100;  // its forces go over those of the bodies, as other tornadoes' do

  Ref<WaterBody> water;            // the one beside it unless set
  float strikeVerticalMargin = 1;  // m above the water: a bola's middle lies higher than its rope
  float spinUpSeconds = 0.35f, spoutSeconds = 2.2f;
  float cooldownSeconds = 3;   // from one to the next
  float columnFxScale = 1.8f;  // times the element's own tornado

  // ---- What it sucks up
  std::vector<Ref<SceneObject>> fishPrefabs;                             // each with a Rigidbody and a FlopMotion
  int fishCount = 6, maxLiveFish = 18;                                   // a time; in all, the oldest go
  float spawnRadius = 0.55f, spawnDepth = 0.45f;                         // m round the column, below the water
  float riseSpeed = 5, riseSpread = 0.8f;                                // m/s up, outward
  float columnHeight = 2.6f;                                             // m above the water where they whirl
  float columnLiftKp = 9, columnLiftKd = 3.5f, columnLiftMaxAccel = 30;  // 1/s², 1/s, m/s²

  // ---- Where it rains them
  Vec3 shoreNormal{1, 0, 0};                                  // from land to sea
  float shoreDistance = 0;                                    // m along it
  float rainInlandDistance = 0.9f, rainScatterRadius = 0.7f;  // m
  float rainGroundY = 0;                                      // m in the world
  float rainMaxHorizontalSpeed = 7;                           // m/s
  float flopBeginHeight = 0.2f;                               // m above the ground; higher, they stop in mid-air
  float landedDamping = 3, landedAngularDamping = 6;          // 1/s, or they roll far inland
  FIELDS(water, strikeVerticalMargin, spinUpSeconds, spoutSeconds, cooldownSeconds, columnFxScale, fishPrefabs,
         fishCount, maxLiveFish, spawnRadius, spawnDepth, riseSpeed, riseSpread, columnHeight, columnLiftKp,
         columnLiftKd, columnLiftMaxAccel, shoreNormal, shoreDistance, rainInlandDistance, rainScatterRadius,
         rainGroundY, rainMaxHorizontalSpeed, flopBeginHeight, landedDamping, landedAngularDamping)

  bool IsSpouting() const { return spouting_; }
  int LiveFishCount() const { return static_cast<int>(fish_.size()); }

  // On the line so far inland that is nearest to the column.
  static Vec3 RainCenter(Vec3 column, Vec3 shoreNormal, float shoreDistance, float inland, float groundY);

  void OnElementBindReaction(Bola::BolaView&, Vec3, const Element&) override {}
  void OnElementLanded(Bola::BolaView&, Vec3 point, const Element& element) override;

  WaterSpoutZone();
  ~WaterSpoutZone() override;
  void OnCreate() override;
  void OnEnable() override;
  void OnPhysicsStep() override;
  void OnDisable() override;

 private:
  struct Fish {
    Ref<Rigidbody> body;
    enum { Whirled, Tossed, Landed } state = Whirled;
  };
  void Begin(Vec3 point, const Element& element);
  void ShowColumn(const Bola::BolaElementDefinition& element);
  void HideColumn();
  void SpawnFish();
  void Lift(float ramp) const;
  void End();
  void Rain();
  void Land();

  std::unique_ptr<Bola::WindTornadoField> field_;  // a new one each time: the last remembers whom it had
  std::vector<Fish> fish_;                         // the oldest first
  Ref<SceneObject> column_;
  Vec3 foot_{};  // of the column, on the water
  bool spouting_ = false;
  float elapsed_ = 0, nextSpoutTime_ = 0;  // s
};

}  // namespace Doduva
