/*
 * Poses riders on their bicycles after the frame's other motion, by turning their animation bones
 * until palms and feet meet grips and pedals. OnStart builds a rig for each entry whose bones and
 * bicycle parts are all found, and OnLateFrame poses those whose mount still follows. Pose works
 * from the trunk outwards, because turning a bone carries along whatever hangs from it: trunk
 * upright, then lean, head, arms and legs.
 */
#include "game/animals/bicycles/BicycleRidePoseDriver.h"

#include "engine/core/Log.h"
#include "game/animals/riding/RagdollMountRider.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/body/TwoBoneIkMath.h"
#include "game/people/held/HeldItemHandIk.h"

namespace Doduva {

COMPONENT(BicycleRidePoseDriver);

using ActiveRagdoll::ActiveRagdollController;
using ActiveRagdoll::RagdollPartId;

// ---- Who rides what ----------------------------------------------------------------------------

void BicycleRidePoseDriver::OnStart() {
  float phase = 0;
  for (const Entry& entry : entries) {
    auto* rider = entry.rider ? entry.rider->InChildren<ActiveRagdollController>(Search::IncludeInactive) : nullptr;
    // Past this check both the rider and the bicycle of the entry exist, which the later branches
    // rely on.
    if (!rider || !entry.bike || rider->Parts().empty()) {
      Log::Warning("[BicycleRidePose] 騎手か自転車が名前で見つからない（姿勢を作らない）", this);
    } else if (const auto rig = Build(*rider, *entry.bike)) {
      rigs_.push_back(*rig);
    } else {
      Log::Warning(
          fmt::format("[BicycleRidePose] {} の骨か自転車の部品が欠けている（姿勢を作らない）", entry.rider->Name()),
          this);
    }
    // The shaft is turned even when no rig was built, and the phase moves on with every entry, so
    // one that fails doesn't shift the others: 0°, 120°, 240° and so on.
    if (SceneObject* shaft = entry.bike ? entry.bike->Descendant(PedalShaftName) : nullptr)
      shaft->SetLocalRotation(shaft->LocalRotation() * AngleAxis(phase, Right));
    phase += pedalPhaseStepDeg;
  }
}

std::optional<BicycleRidePoseDriver::Rig> BicycleRidePoseDriver::Build(const ActiveRagdollController& rider,
                                                                       SceneObject& bike) {
  const auto bone = [&](RagdollPartId part) { return rider.Part(part)->animBone; };
  const auto hand = [](const Ref<SceneObject>& arm) -> SceneObject* {
    return arm && !arm->Children().empty() ? arm->Children().front() : nullptr;
  };
  Rig rig{.bike = &bike,
          .torso = bone(RagdollPartId::Torso),
          .head = bone(RagdollPartId::Head),
          .mount = rider.Owner().InParents<RagdollMountRider>(Search::IncludeInactive)};
  rig.arms[0] = {bone(RagdollPartId::LeftUpperArm), bone(RagdollPartId::LeftLowerArm), nullptr,
                 bike.Descendant(HandPointLeftName)};
  rig.arms[1] = {bone(RagdollPartId::RightUpperArm), bone(RagdollPartId::RightLowerArm), nullptr,
                 bike.Descendant(HandPointRightName)};
  // The hand is taken to be the first child of the lower arm. Without one the limb isn't whole and
  // the rig is dropped.
  for (Limb& arm : rig.arms) arm.end = hand(arm.lower);
  rig.legs[0] = {bone(RagdollPartId::LeftUpperLeg), bone(RagdollPartId::LeftLowerLeg), bone(RagdollPartId::LeftFoot),
                 bike.Descendant(PedalLeftName)};
  rig.legs[1] = {bone(RagdollPartId::RightUpperLeg), bone(RagdollPartId::RightLowerLeg), bone(RagdollPartId::RightFoot),
                 bike.Descendant(PedalRightName)};
  const auto isWhole = [](const Limb& limb) { return limb.IsWhole(); };
  // The mount is not asked for here; OnLateFrame passes over a rig that has none.
  const bool isComplete = rig.torso && rig.head && std::all_of(rig.arms, rig.arms + 2, isWhole) &&
                          std::all_of(rig.legs, rig.legs + 2, isWhole);
  return isComplete ? std::optional(rig) : std::nullopt;
}

// ---- The pose ----------------------------------------------------------------------------------

// Also while a rope winds round somebody: he keeps his seat until it is tied.
void BicycleRidePoseDriver::OnLateFrame() {
  for (const Rig& rig : rigs_)
    if (rig.bike && rig.torso && rig.mount && rig.mount->IsFollowing()) Pose(rig);
}

void BicycleRidePoseDriver::Pose(const Rig& rig) const {
  const Vec3 forward = Normalize(Flat(rig.bike->Forward())), right = Cross(Up, forward);
  // A bicycle that points straight up or down has no level forward, and so no side to bend the
  // limbs to.
  if (forward == Zero) return;
  const auto turn = [](SceneObject& bone, Quat by) { bone.SetRotation(by * bone.Rotation()); };

  // Takes out whatever bend the animation gave the trunk. LeanToGrips measures from this upright
  // pose, so it has to come first.
  turn(*rig.torso, FromToRotation(rig.head->Position() - rig.torso->Position(), Up));
  const float lean = LeanToGrips(rig, right);
  turn(*rig.torso, AngleAxis(lean, right));
  // The head takes back up to 35° of the lean: at 20° it stays level, at 55° it still tips 20°
  // forward.
  turn(*rig.head, AngleAxis(-std::min(lean, headLiftDeg), right));

  for (int side = 0; side < 2; ++side) {
    const Limb &arm = rig.arms[side], &leg = rig.legs[side];
    // The first pass uses the palm's offset from before the arm moved. The second measures it anew
    // and takes out most of the error that the turning hand brought in.
    for (int i = 0; i < 2; ++i) {  // the palm comes to the grip, and it turns with the arm
      const Vec3 palm = Bola::HeldItemHandIk::PalmCenter(*arm.end) - arm.end->Position();
      arm.Reach(arm.target->Position() - palm, Hint(elbowHint, side, right, forward));
    }
    leg.Reach(leg.target->Position() + Up * ankleAbovePedal - forward * ankleBehindPedal,
              Hint(kneeHint, side, right, forward));
    // The foot's first child gives the direction of its toes, which is turned forward and about 9°
    // down. This follows Reach, since that turns the foot along with the leg.
    if (!leg.end->Children().empty())
      turn(*leg.end,
           FromToRotation(leg.end->Children().front()->Position() - leg.end->Position(), forward - Up * 0.15f));
  }
}

// Mirrors the outward part for the left side, which is side 0: an elbow hint of (1, -0.6, -0.6)
// points left, down and back there, and right, down and back on the other.
Vec3 BicycleRidePoseDriver::Hint(Vec3 hint, int side, Vec3 right, Vec3 forward) const {
  return right * (side == 0 ? -hint.x : hint.x) + Up * hint.y + forward * hint.z;
}

// The least at which slightly bent arms are long enough, from an upright trunk.
float BicycleRidePoseDriver::LeanToGrips(const Rig& rig, Vec3 right) const {
  constexpr float reachShare = 0.92f, step = 1;  // of the arm; degrees
  const auto middle = [](const Ref<SceneObject>& a, const Ref<SceneObject>& b) {
    return (a->Position() + b->Position()) * 0.5f;
  };
  const Limb& arm = rig.arms[0];
  const float reach = reachShare * (Distance(arm.upper->Position(), arm.lower->Position()) +
                                    Distance(arm.lower->Position(), arm.end->Position()));
  const Vec3 pivot = rig.torso->Position(), shoulders = middle(rig.arms[0].upper, rig.arms[1].upper) - pivot;
  const Vec3 grips = middle(rig.arms[0].target, rig.arms[1].target) - pivot;
  float lean = 0;
  while (lean < torsoLeanDeg && Distance(AngleAxis(lean, right) * shoulders, grips) > reach) lean += step;
  return lean;
}

void BicycleRidePoseDriver::Limb::Reach(Vec3 place, Vec3 pole) const {
  const auto turns =
      ActiveRagdoll::TwoBoneIkMath::Solve(upper->Position(), lower->Position(), end->Position(), place, pole);
  // Both turns were solved from the pose before either bone moved. The upper bone carries the
  // lower one along, so the order matters.
  lower->SetRotation(turns.lowerDelta * lower->Rotation());
  upper->SetRotation(turns.upperDelta * upper->Rotation());

  // Elbow or knee swings round the line from its root to its end until it points along the pole.
  const Vec3 line = Normalize(end->Position() - upper->Position());
  // Only the parts square to the line count. Swinging round that line leaves the end where it is,
  // because the end lies on the axis.
  const Vec3 bend = ProjectOnPlane(lower->Position() - upper->Position(), line), wanted = ProjectOnPlane(pole, line);
  // A straight limb, or a pole along the line, gives no side to swing to, and the angle would mean
  // nothing.
  if (LengthSquared(bend) < 1e-6f || LengthSquared(wanted) < 1e-6f) return;
  upper->SetRotation(AngleAxis(SignedAngle(bend, wanted, line), line) * upper->Rotation());
}

}  // namespace Doduva
