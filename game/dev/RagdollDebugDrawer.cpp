/*
 * Redraws a ragdoll's two skeletons and its effectors into one DebugPicture in the late frame.
 * OnLateFrame begins the picture, then two draw methods add to it from the controller's parts and
 * effectors, which they only read. Without a controller or parts nothing is begun, and OnDisable
 * removes what was drawn.
 */
#include "game/dev/RagdollDebugDrawer.h"

#include "engine/core/SceneObject.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Doduva::ActiveRagdoll::Debugging {

COMPONENT(RagdollDebugDrawer);

namespace {
constexpr Color Green{0, 1, 0}, Magenta{1, 0, 1}, Red{1, 0, 0}, Yellow{1, 0.83f, 0.0012f}, Cyan{0, 1, 1},
    ClearCyan{0, 1, 1, 0.35f};
}

void RagdollDebugDrawer::OnLateFrame() {
  if (!controller || controller->Parts().empty()) return;
  picture_.Begin("RagdollDebug");
  DrawParts();
  DrawEffectors();
}

void RagdollDebugDrawer::OnDisable() { picture_.Remove(); }

void RagdollDebugDrawer::DrawParts() {
  for (const RagdollPart& part : controller->Parts()) {
    // A part without a parent has no line to draw, and isn't checked for lag either.
    if (!part.parent) continue;
    picture_.Line(part.animBone->Position(), part.animParentBone->Position(), Green);
    picture_.Line(part.physBone->Position(), part.parent->physBone->Position(), Magenta);
    if (part.lastErrorDeg > errorHighlightDeg) picture_.Ball(part.physBone->Position(), 0.03f, Red);
  }
}

void RagdollDebugDrawer::DrawEffectors() {
  for (const RagdollEffector& effector : controller->Effectors()) {
    // An effector that is nearly let go, with a weight of 0.005 say, is left out.
    if (effector.weight < 0.01f || !effector.controlPoint) continue;
    const Vec3 point = effector.controlPoint->Position(), target = effector.lastResolvedTarget;
    picture_.Ball(point, 0.035f, Yellow);
    picture_.Ball(target, 0.05f, ClearCyan);
    picture_.Line(point, target, Cyan);
  }
}

}  // namespace Doduva::ActiveRagdoll::Debugging
