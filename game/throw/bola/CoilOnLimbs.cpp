/*
 * Binds points of a baked coil to a person's limbs by handing the coil follower two sets: points
 * attached to one bone, and points skinned to several. Catch sorts points by limb capsules,
 * attaches them and tells the person which limbs are held; Skin asks the person for the caught
 * arms, so Catch has to run first if its result is to count. TieTangle does both in one go for
 * masked points only, and reads the caught arms from the follower instead of the person.
 */
#include "game/throw/bola/CoilOnLimbs.h"

#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "game/people/body/RagdollPartId.h"
#include "game/rope/coil/WrapPath.h"
#include "game/rope/loop/VerticalLoopCatch.h"
#include "game/rope/loop/VerticalLoopSkin.h"
#include "game/throw/bola/CoilFollower.h"
#include "game/throw/targets/IRopedPerson.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollPartId;
using Sim::VerticalLoopTanglePlan;

namespace {

// Two points on an arm don't hold it, three do.
constexpr int CaughtFrom = 3;     // points that hold a limb fast
constexpr int MostSegments = 12;  // seven of the body and two for each caught arm

// The plan's arm counts only while its catch mask has the arm bit; otherwise −1 goes to the search
// for capsules.
int ArmPickOf(const VerticalLoopTanglePlan& plan) {
  return plan.catchMask & VerticalLoopTanglePlan::CatchArm ? plan.armPick : -1;
}

// The follower keeps this function and calls it long after the binding is done, so it holds a Ref
// and checks it at each call. A person who is gone gives no pose, which the follower takes as a
// bone gone for the moment.
CoilFollower::BonePoseProvider PoseOf(IRopedPerson& person) {
  return
      [person = Ref<IRopedPerson>(&person)](int part) { return person ? person->TryGetPartPose(part) : std::nullopt; };
}

// The cast is to a reference and throws for a person that isn't a Component.
const std::string& NameOf(IRopedPerson& person) { return dynamic_cast<Component&>(person).Owner().Name(); }

// How many points of a coil lie on each limb that can be caught.
struct Caught {
  int armL = 0, armR = 0, thighL = 0, thighR = 0;

  // Counts what the follower has attached at this moment, so build it after AttachVertices. The
  // capsules' bone numbers have to be RagdollPartId values for the comparison to work.
  explicit Caught(const CoilFollower& follower) {
    for (int i = 0; i < follower.Count(); ++i) {
      const auto part = static_cast<RagdollPartId>(follower.AttachedBoneOf(i));
      armL += part == RagdollPartId::LeftUpperArm;
      armR += part == RagdollPartId::RightUpperArm;
      thighL += part == RagdollPartId::LeftUpperLeg;
      thighR += part == RagdollPartId::RightUpperLeg;
    }
  }
  bool LeftArm() const { return armL >= CaughtFrom; }
  bool RightArm() const { return armR >= CaughtFrom; }
  // Legs count only as a pair: five points on the left thigh and two on the right hold nothing.
  bool Thighs() const { return thighL >= CaughtFrom && thighR >= CaughtFrom; }
};

// Ties those points of the coil that lie on an arm or a thigh to it; the mask says which may, all without one. Gives
// their number; none for a person without such limbs.
std::optional<int> CatchLimbs(CoilFollower& follower, IRopedPerson& person, std::span<const Vec3> coil,
                              const VerticalLoopTanglePlan& plan, float ropeRadius, const std::vector<bool>* mask) {
  std::array<VerticalLoopCatchCapsule, 4> capsules;
  const auto found = static_cast<std::size_t>(person.CollectVerticalLoopCatchCapsules(ArmPickOf(plan), true, capsules));
  // None is not the same as 0: here the follower is left untouched, with whatever was attached
  // before, and Catch won't report to the person.
  if (found == 0) return std::nullopt;
  std::vector<int> boneOf(coil.size(), -1);
  // Points that nothing catches keep bone −1 and their own place as target.
  std::vector<Vec3> targets(coil.begin(), coil.end());
  for (std::size_t i = 0; i < coil.size(); ++i) {
    // The mask is read by coil index without a check, so it must be at least as long as the coil.
    if (mask && !(*mask)[i]) continue;
    const auto caught = VerticalLoopCatch::Classify(coil[i], std::span(capsules).first(found), ropeRadius);
    if (!caught) continue;
    boneOf[i] = caught->bone;
    targets[i] = caught->target;
  }
  const int attached = follower.AttachVertices(PoseOf(person), boneOf, coil, targets);
  // Has to follow the attaching. At 0 the points are still where the coil was baked, so nothing
  // jumps; nothing here raises the blend again, that is up to whoever runs the follower.
  follower.attachBlend = 0;  // they slide there
  return attached;
}

struct Skinned {
  int points = 0, bones = 0;
};
// Weighs each allowed point against the body's segments and passes the result on as two flat
// tables. The arm flags tell the person which arms' segments to add.
Skinned SkinToLimbs(CoilFollower& follower, IRopedPerson& person, std::span<const Vec3> coil, bool leftArm,
                    bool rightArm, const std::vector<bool>* mask) {
  constexpr std::size_t each = VerticalLoopSkin::MaxInfluences;
  std::array<VerticalLoopSkinBone, MostSegments> segments;
  const int found = person.CollectVerticalLoopSkinBones(leftArm, rightArm, segments);
  // SkinVertices isn't called then, so earlier skinning stays as it was; callers see it by the
  // bone count of 0.
  if (found == 0) return {};
  // The reach of a bone grows with the person: at a bind scale of 0.5 it is half as wide.
  const float falloff = person.BindScale() * VerticalLoopSkin::Falloff;
  // Point i owns the slots from i * each on; with four influences a point, point 2 would have
  // slots 8 to 11. Slots left unused keep bone −1 and weight 0, as do all slots of points outside
  // the mask.
  std::vector<int> bones(coil.size() * each, -1);
  std::vector<float> weights(coil.size() * each, 0);
  for (std::size_t i = 0; i < coil.size(); ++i) {
    if (mask && !(*mask)[i]) continue;
    const auto weighed =
        VerticalLoopSkin::Weigh(coil[i], std::span(segments).first(static_cast<std::size_t>(found)), falloff);
    for (std::size_t j = 0; j < static_cast<std::size_t>(weighed.count); ++j) {
      bones[i * each + j] = weighed.bones[j];
      weights[i * each + j] = weighed.weights[j];
    }
  }
  return {follower.SkinVertices(PoseOf(person), bones, weights, VerticalLoopSkin::MaxInfluences, coil), found};
}

}  // namespace

// ---- Ropes over head and legs ------------------------------------------------------------------------------

void CoilOnLimbs::Catch(CoilFollower& follower, IRopedPerson& person, Coil coil, const Sim::VerticalLoopPath& loop) {
  if (!loop.tanglePlan) return;
  const std::optional<int> attached =
      CatchLimbs(follower, person, coil, *loop.tanglePlan, loop.section->ropeRadius, nullptr);
  if (!attached) return;
  const Caught caught(follower);
  // Skin reads these flags back later to decide whether the arms' segments take part.
  person.SetVerticalLoopCaught(caught.LeftArm(), caught.RightArm(), caught.Thighs());
  Log::Info(fmt::format("[VerticalLoopCatch] {} catch={} attached={}/{} armL={} armR={} thighL={} thighR={}",
                        NameOf(person), loop.tanglePlan->catchMask, *attached, follower.Count(), caught.armL,
                        caught.armR, caught.thighL, caught.thighR));
}

void CoilOnLimbs::Skin(CoilFollower& follower, IRopedPerson& person, Coil coil) {
  const bool leftArm = person.IsVerticalLoopCaught(static_cast<int>(RagdollPartId::LeftUpperArm));
  const bool rightArm = person.IsVerticalLoopCaught(static_cast<int>(RagdollPartId::RightUpperArm));
  const Skinned skinned = SkinToLimbs(follower, person, coil, leftArm, rightArm, nullptr);
  if (skinned.bones == 0) return;
  Log::Info(fmt::format("[VerticalLoopSkin] {} skinned={}/{} bones={}", NameOf(person), skinned.points,
                        follower.Count(), skinned.bones));
}

// ---- Tangled ends of slanted coils ---------------------------------------------------------------------------

void CoilOnLimbs::TieTangle(CoilFollower& follower, IRopedPerson& person, Coil coil, const Sim::WrapPath& wrap,
                            const std::vector<bool>& isTangle) {
  const auto count = std::count(isTangle.begin(), isTangle.end(), true);
  if (count == 0) return;
  // Without a plan that catches, no limb is searched for, but the tangle is still skinned below.
  const VerticalLoopTanglePlan* plan = wrap.BlendCatches() ? wrap.BlendPlan() : nullptr;
  const int attached =
      plan ? CatchLimbs(follower, person, coil, *plan, wrap.BlendFrame()->ropeRadius, &isTangle).value_or(0) : 0;
  // Must come after CatchLimbs, since the arms it finds held decide which segments the skinning
  // may use.
  const Caught caught(follower);
  const Skinned skinned = SkinToLimbs(follower, person, coil, caught.LeftArm(), caught.RightArm(), &isTangle);
  Log::Info(fmt::format(
      "[TiltBlendSkin] {} w={:.2f} tangle={}/{} skinned={} catch={} attached={} armL={} armR={} thighL={} thighR={}",
      NameOf(person), wrap.BlendW(), count, follower.Count(), skinned.points, plan ? plan->catchMask : 0, attached,
      caught.armL, caught.armR, caught.thighL, caught.thighR));
}

}  // namespace Doduva::Bola
