// Office workers who jump as they are bound, and fall on their backs in the picture. Some send paper flying, and
// whatever lies about on the desks.
#pragma once

#include <memory>

#include "engine/core/Assets.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/kinds/NamedPeople.h"

namespace Doduva::Bola {

class OfficeBindJumpTuning : public Asset {
 public:
  // Speeds are m/s, turns degrees/s.
  float aUpSpeed = 6, aHorizSpeed = 0.3f, aTumbleDeg = 120;
  float aSupportHoldSeconds = 0.3f;                            // in which he can't stand; at least the whole flight
  float bUpSpeed = 3.5f, bHorizSpeed = 0.3f, bTumbleDeg = 90;  // with paper
  float bSupportHoldSeconds = 0.3f;
  float leanBackSpinDeg = 80;  // away from the camera, or he would land on his head
  float leanBackSpeed = 0.4f;
  float maxTravel = 1;        // m from where he was bound; 0: any
  float travelStopRate = 20;  // 1/s

  int paperCount = 6;
  float paperUpSpeed = 4.5f;      // a quarter more or less
  float paperSpreadSpeed = 1.8f;  // half of it to all
  float paperSpinDeg = 600;
  float paperDrag = 6, paperAngularDrag = 0.3f;  // 1/s
  float paperSpawnUp = 0.35f;                    // m above the hips
  float propRadius = 1.5f;                       // m round them, along the ground
  float propUpSpeed = 3, propOutSpeed = 1;
  float propMaxMass = 5;  // kg: monitors and mugs fly, desks and chairs stay
  FIELDS(aUpSpeed, aHorizSpeed, aTumbleDeg, aSupportHoldSeconds, bUpSpeed, bHorizSpeed, bTumbleDeg, bSupportHoldSeconds,
         leanBackSpinDeg, leanBackSpeed, maxTravel, travelStopRate, paperCount, paperUpSpeed, paperSpreadSpeed,
         paperSpinDeg, paperDrag, paperAngularDrag, paperSpawnUp, propRadius, propUpSpeed, propOutSpeed, propMaxMass)
};

class OfficeBindJump : public Component,
                       public ExclusiveKeys<LevelFeatureKeys::OfficeBindJumpA, LevelFeatureKeys::OfficeBindJumpB> {
 public:
  static constexpr NamedPeople Faces{"Level_Office", "EnemyRagdoll_Face"};
  static constexpr NamedPeople Runners{"Level_Office", "EnemyRagdoll_DoorRunner"};
  static constexpr std::string_view PaperRootName = "Env_PaperV2";  // in the level: its first body is a sheet
  static constexpr bool Single = true;

  static void ApplyIfOn(RagdollBindable& person);
  void Init(RagdollBindable& owner, FeatureArm arm, std::shared_ptr<const OfficeBindJumpTuning> config);
  int SheetsSpawned() const { return sheets_; }
  int PropsKicked() const { return props_; }

  static Vec3 LeanTargetPosition(Vec3 from, Vec3 forward);  // far behind the scene, as the camera sees it
  // Sheets fan out evenly, each somewhere in its own sector. The last three are chances, 0..1.
  static Vec3 SheetVelocity(int index, int count, float upSpeed, float spreadSpeed, float jitter, float spread,
                            float up);

  void OnPhysicsStep() override;

 private:
  SceneObject& EnsureLeanTarget() const;
  void HandleBound();
  void KickProps(Vec3 hips);
  void ThrowPaper(Vec3 from);

  Ref<RagdollBindable> person_;
  std::shared_ptr<const OfficeBindJumpTuning> tuning_;
  FeatureArm arm_ = FeatureArm::None;
  std::optional<Vec3> boundAt_;
  int sheets_ = 0, props_ = 0;
};

}  // namespace Doduva::Bola
