// A rope between two things that move: leashes, reins, fishing lines, hoses. Taut, it pulls at whatever its ends are
// tied to: a body, or a person who carries a RagdollRopeTension. It meets nothing but a flat floor.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"
#include "game/gimmicks/IRopeTensionReceiver.h"
#include "game/rope/RopeState.h"

namespace Doduva {

enum class RopeEndId : int { A = 0, B = 1 };  // the rope's first and its last point

struct RopeEnd {
  Ref<SceneObject> anchor;     // what the end follows, best an empty object below a bone; none: it hangs free
  Vec3 localOffset{};          // m, in the anchor's space
  Ref<Rigidbody> body;         // what is pulled, unless a receiver is found on the anchor or above it
  float maxTensionAccel = 15;  // m/s²; 0: feels nothing. Dragging somebody limp over a floor takes 12 to 20
  FIELDS(anchor, localOffset, body, maxTensionAccel)

  Ref<IRopeTensionReceiver> receiver;  // found at every Rebuild

  bool HasPin() const { return static_cast<bool>(anchor); }
  Vec3 PinWorld() const { return anchor ? anchor->PointToWorld(localOffset) : Zero; }
};

class PhysicsRope : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 1100;  // its anchors have moved already
  using Companions = With<LineRenderer>;

  RopeEnd endA, endB;
  float restLength = 0;        // m, slack included; 0: as far as the ends are apart, times initialSlack
  float initialSlack = 1.08f;  // 1..1.5: at 1.08 it sags by 17 % of its span, at 1.2 by 27 %
  int pointCount = 12;         // 4..64; 0.1 to 0.2 m apart look best
  int solverIterations = 14;   // at least as many as points, or a taut rope looks stretched
  float damping = 0.98f;       // 0.8..1 of its speed that it keeps every 0.02 s
  float gravityScale = 1;      // 0: a wire
  float ropeRadius = 0.02f;
  bool clampToGround = true;           // lies on a flat floor
  float groundY = 0;                   // at this height
  float groundFriction = 0.35f;        // 0 slides, 1 sticks
  bool enableTension = true;           // off: only to be looked at
  float tensionStiffness = 150;        // m/s² for each m of stretch; at most 150 with steps of 0.02 s
  float tensionDamping = 18;           // m/s² for each m/s at which the ends part
  float tensionSoftKnee = 0.02f;       // m of stretch over which the pull sets in
  float tensionRampTime = 0.3f;        // s from a Rebuild to the full pull
  std::shared_ptr<Material> material;  // the line's own unless set
  float renderWidth = 0.035f;
  bool castShadows = false;
  FIELDS(endA, endB, restLength, initialSlack, pointCount, solverIterations, damping, gravityScale, ropeRadius,
         clampToGround, groundY, groundFriction, enableTension, tensionStiffness, tensionDamping, tensionSoftKnee,
         tensionRampTime, material, renderWidth, castShadows)

  void Attach(RopeEndId id, SceneObject* anchor, Rigidbody* body = nullptr);
  void SetRestLength(float length);  // m
  void DetachEnd(RopeEndId id);      // falls from where it is
  void Rebuild();                    // anew between its present ends

  bool IsTaut() const { return isTaut_; }
  float Stretch() const { return lastStretch_; }            // m; negative when slack
  float TensionAccel() const { return lastTensionAccel_; }  // m/s², in the last step
  float RestLength() const { return restLength; }
  float Radius() const { return ropeRadius; }
  const RopeEnd& EndA() const { return endA; }
  const RopeEnd& EndB() const { return endB; }
  const Bola::Sim::RopeState* State() const { return rope_ ? &*rope_ : nullptr; }  // null before it is created

  static float SagDepth(float span, float length);  // m, in the middle

  void OnCreate() override;
  void OnPhysicsStep() override;
  void OnLateFrame() override;

 private:
  RopeEnd& End(RopeEndId id) { return id == RopeEndId::A ? endA : endB; }
  int PointOf(RopeEndId id) const { return id == RopeEndId::A ? 0 : rope_->count - 1; }
  bool HasJumped(RopeEndId id);
  void LetGoOfHolders(float dt);
  void PinEnd(RopeEndId id);
  void LieOnGround();
  void PullEnds(float dt);
  static void Push(const RopeEnd& end, Vec3 direction, float accel, Vec3 point);
  void ShowEnd(RopeEndId id, int step);
  void StyleLine();

  std::optional<Bola::Sim::RopeState> rope_;
  Ref<LineRenderer> line_;
  std::vector<Vec3> drawn_;
  float rampTimer_ = 0;  // s since the last Rebuild
  float lastStretch_ = 0, lastTensionAccel_ = 0;
  float overstretched_ = 0;  // s
  float lastDt_ = 0;         // 0 before the first step
  bool isTaut_ = false;
  float measuredLoose_ = 0;  // its length as measured before both ends were tied; measured anew when they are
};

}  // namespace Doduva
