// A cage that falls on somebody from above the picture, bounces once and stays. Who is in it is bound without a rope,
// at once or after a moment of panic.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/picture/Material.h"
#include "game/Names.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/people/face/ExpressionType.h"

namespace Engine {
class Collider;
class Mesh;
}  // namespace Engine
namespace Doduva::Bola {
class RagdollBindable;
class RagdollBurnPanic;
}  // namespace Doduva::Bola

namespace Doduva {

// Lengths are metres, times seconds.
struct DropCageSettings {
  // ---- The cage
  std::shared_ptr<Material> cageMaterial;  // Materials/Props/CageBars unless set
  float cageBarRadius = 0.028f, cageBarSpacing = 0.22f;
  float cageMargin = 0.3f;                                // beside the body
  Vec2 cageMinSize{1.1f, 1.1f}, cageMaxSize{2.6f, 2.6f};  // width and depth
  float cageMinHeight = 2.1f, cageHeadroom = 0.3f;
  float cageGravity = 30;       // m/s²
  float cageMinDropHeight = 4;  // from which it falls, or from higher up so that nobody sees it before
  float cageBounceHeight = 0.1f, cageBounceSeconds = 0.18f;
  Ref<SceneObject> cageLandFx;

  // ---- Who is in it
  std::shared_ptr<Bola::BolaElementDefinition>
      capturePanicElement;            // he panics as if that had met him; unset: not at all
  float capturePanicSeconds = 0.75f;  // before he counts as bound
  float captureShakeStrength = 1.6f;  // of the camera as it lands, 1 = as usual; 0: none
  float captureShakeSeconds = 0.5f;
  bool keepPanicAfterCapture = false;
  bool holdCaptureFace = false;  // for good, if he goes on panicking
  ExpressionType captureFace = ExpressionType::Shocked;
  float captureLidOpenDeg = 30;  // that its eyes are further open, 0..90
  bool dropRoleToPanic = false;  // drops what he carries; otherwise who carries something never panics

  FIELDS(cageMaterial, cageBarRadius, cageBarSpacing, cageMargin, cageMinSize, cageMaxSize, cageMinHeight, cageHeadroom,
         cageGravity, cageMinDropHeight, cageBounceHeight, cageBounceSeconds, cageLandFx, capturePanicElement,
         capturePanicSeconds, captureShakeStrength, captureShakeSeconds, keepPanicAfterCapture, holdCaptureFace,
         captureFace, captureLidOpenDeg, dropRoleToPanic)
};

class DropCage : public Component {
 public:
  using Person = Bola::RagdollBindable;
  static constexpr bool Single = true;

  static DropCage& Over(Person& thief, const DropCageSettings& settings, SceneObject& level);

  Person* Target() const { return target_.get(); }
  bool Landed() const { return landed_; }
  bool Panicking() const { return panicking_; }

  static int BarsPerSide(float length, float spacing);                                // corners included
  static std::shared_ptr<Mesh> BuildMesh(Vec3 size, float barRadius, float spacing);  // stands on its origin

 private:
  Bounds BodyBounds() const;  // in the world; none: where he stands
  float StartHeight() const;
  Routine Fall();
  void CloseIn();
  Routine Capture();
  bool StartPanic();
  void DropRole();
  std::string TargetName() const;
  bool IsLeftToRope() const;
  bool IsFlying() const;

  Ref<Person> target_;
  std::vector<Ref<Collider>> bodyColliders_;
  DropCageSettings settings_;
  Vec3 size_{};
  float groundY_ = 0;
  bool landed_ = false, panicking_ = false;
};

}  // namespace Doduva
