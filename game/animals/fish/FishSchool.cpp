/*
 * Hangs extra fish on the rope of a hooked one and later throws them ashore. OnCreate draws their
 * number and makes them as kinematic bodies without colliders; OnLateFrame then sets their poses
 * along the rope's current points, with the spacing worked out by FishSchoolMath. ReleaseOnLanded
 * ends that for good: it sets released_, hands the bodies to physics and tosses them round the
 * landing point.
 */
#include "game/animals/fish/FishSchool.h"

#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/physics/Physics.h"
#include "game/animals/fish/FishSchoolMath.h"
#include "game/animals/fish/FlopMotion.h"
#include "game/animals/fish/HookedFish.h"
#include "game/gimmicks/GimmickVehicleKit.h"

namespace Doduva {

COMPONENT(FishSchool);

namespace {
constexpr float LookAhead01 = 0.06f;  // of the line
constexpr float TossRise = 0.35f;     // m

void SetColliders(const SceneObject& fish, bool enabled) {
  for (Collider* collider : fish.AllInChildren<Collider>(Search::IncludeInactive)) collider->SetEnabled(enabled);
}
}  // namespace

void FishSchool::OnCreate() {
  if (!line) line = Owner().Get<PhysicsRope>();
  if (const auto* hooked = Owner().Get<HookedFish>()) waterSurfaceY_ = hooked->WaterSurfaceY();
  if (followerPrefabs.empty()) return;
  // The total includes the hooked fish, so the loop makes one fewer: two to four followers for 3
  // to 5. The + 1 lets maxTotal itself be drawn, as Range leaves out its upper end.
  const int total = Random::Range(std::max(minTotal, 1), std::max(maxTotal, minTotal) + 1);
  for (int i = 0; i < total - 1; ++i) AddFollower(i);
}

void FishSchool::AddFollower(int index) {
  const auto& prefab =
      followerPrefabs[static_cast<std::size_t>(Random::Range(0, static_cast<int>(followerPrefabs.size())))];
  if (!prefab) return;
  // Made a sibling of the hooked fish where possible, so that it does not inherit that one's
  // movements.
  SceneObject* parent = Owner().Parent() ? Owner().Parent() : &Owner();
  SceneObject& fish = Instantiate(*prefab, Owner().Position(), Owner().Rotation(), parent);
  fish.SetName(fmt::format("{}_Follower_{}", Owner().Name(), index));
  auto& body = fish.GetOrAdd<Rigidbody>();
  body.SetKinematic(true);
  body.SetUseGravity(false);
  body.SetMass(followerMass);
  SetColliders(fish, false);
  if (auto* animator = fish.InChildren<Animator>(Search::IncludeInactive)) animator->SetBool("isSwimming", true);
  followers_.emplace_back(&body);
}

void FishSchool::OnLateFrame() {
  if (released_ || followers_.empty() || !line || !line->State()) return;
  const std::vector<Vec3>& points = line->State()->cur;
  const int count = static_cast<int>(followers_.size());
  float from =
      FishSchoolMath::ResolveSpan01(count, minSpacing, FishSchoolMath::SampleLength(points), spanFrom01, spanTo01);
  // Water comes before spacing: from may move past what minSpacing asked for, and the fish crowd
  // together. If the line enters the water only beyond spanTo01, or not at all, from stays as it
  // was.
  if (keepBelowWater && waterSurfaceY_)
    if (const float under = FishSchoolMath::SubmergedFrom01(points, *waterSurfaceY_); under < spanTo01)
      from = std::max(from, under);

  for (int i = 0; i < count; ++i) {
    const Rigidbody* fish = followers_[static_cast<std::size_t>(i)].get();
    if (!fish) continue;
    const float t = FishSchoolMath::FollowerArc01(i, count, from, spanTo01);
    const Vec3 at = FishSchoolMath::SampleByArc01(points, t);
    const Vec3 along = FishSchoolMath::SampleByArc01(points, t + LookAhead01) - at;
    // At the very end of the line both samples coincide and give no direction, so the old rotation
    // stays.
    fish->Owner().SetPose(at, Length(along) > 1e-3f ? LookRotation(along) : fish->Owner().Rotation());
  }
}

void FishSchool::ReleaseOnLanded(Vec3 landingPoint, const SceneObject* angler) {
  // Set before anything else, since OnLateFrame would otherwise pull the fish back onto the line.
  if (std::exchange(released_, true)) return;
  const float gravity = std::abs(Physics::Gravity().y);
  for (std::size_t i = 0; i < followers_.size(); ++i) {
    Rigidbody* fish = followers_[i].get();
    if (!fish) continue;
    SetColliders(fish->Owner(), true);
    if (angler) GimmickVehicleKit::PassThrough(fish->Owner(), *angler);
    fish->SetKinematic(false);
    fish->SetUseGravity(true);
    fish->SetAngularVelocity(Zero);
    fish->SetDamping(landedDamping);
    fish->SetAngularDamping(landedAngularDamping);
    const float angle = 2 * Pi * static_cast<float>(i) / static_cast<float>(followers_.size());
    const Vec3 target = FishingMath::CircleSwimPoint(landingPoint, releaseScatterRadius, angle, landingPoint.y);
    fish->SetVelocity(FishSchoolMath::LandingToss(fish->Position(), target, gravity, releaseTossMaxSpeed, TossRise));
    if (auto* flop = fish->Owner().Get<FlopMotion>()) flop->Begin();
  }
}

bool FishSchool::SplashesFor(const Rigidbody& body) const {
  return std::ranges::any_of(followers_, [&](const auto& fish) { return fish.get() == &body; });
}

}  // namespace Doduva
