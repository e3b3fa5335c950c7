/*
 * Runs one water jet: its path, the puddles where it lands, and its effect on those it hits and on
 * its bearer. Aim comes first, because it sets the origin, direction, range and path that the
 * other steps read; it also cuts the path at a wall and notes a landing on floor. TryPlacePuddle
 * uses that landing, Weight measures a body against the path, and Strike adds such weights up
 * until the victim faints. What a hit or the recoil does to a body is left to the arm.
 */
#include "game/elements/water/rampage/WaterRampage.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Physics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ground/ElementGroundField.h"
#include "game/elements/water/jet/JetRecoil.h"
#include "game/elements/water/jet/WaterJetMath.h"
#include "game/elements/water/rampage/WaterRampageFaint.h"
#include "game/elements/water/rampage/WaterRampageFeature.h"
#include "game/elements/water/rampage/WaterRampageProfile.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

namespace {

// People, loose things, ropes and puddles don't.
bool StopsStream(const Hit& hit) {
  const SceneObject& thing = hit.collider->Owner();
  // A hit without a body, or with a kinematic one, can stop the stream, unless it belongs to one
  // of these three.
  return !(hit.body && !hit.body->IsKinematic()) && !thing.InParents<RagdollBindable>() &&
         !thing.InParents<BolaView>() && !thing.InParents<ElementGroundField>();
}

}  // namespace

std::unique_ptr<WaterRampage> WaterRampage::TryBegin(const Element& element, const Component& bearer, int shotId) {
  auto arm = WaterRampageFeature::CreateFor(element.get(), bearer);
  return arm ? std::unique_ptr<WaterRampage>(new WaterRampage(element, std::move(arm), shotId)) : nullptr;
}

WaterRampage::WaterRampage(Element element, std::unique_ptr<IWaterRampageArm> arm, int shotId)
    : element_(std::move(element)),
      arm_(std::move(arm)),
      common_(WaterRampageFeature::ResolveCommon(*element_)),
      rng_(static_cast<std::uint64_t>(shotId)) {}

void WaterRampage::Narrow(SceneObject* effect) const {
  if (!effect) return;
  const float width = Clamp(common_.jetWidthScale, 0.01f, 1.0f);
  // The factors multiply what is there, so narrowing the same effect twice with 0.5 leaves a
  // quarter of the radius.
  for (ParticleSystem* drops : effect->AllInChildren<ParticleSystem>(Search::IncludeInactive)) {
    drops->main.startSize.Scale(width);
    drops->shape.radius *= width;
    drops->shape.angle *= width;
  }
}

// ---- The stream ----------------------------------------------------------------------------------

void WaterRampage::Aim(Vec3 origin, Vec3 direction, float range) {
  // The path runs on past the range so that the stream can still reach the floor; Weight gives 0
  // out there.
  constexpr float reach = 1.5f;                  // times the range
  constexpr float segment = 0.75f, maxDrop = 4;  // m
  origin_ = origin;
  direction_ = direction;
  range_ = range;
  const float gravity = Length(Physics::Gravity()) * common_.jetGravityScale;
  pathCount_ = static_cast<std::size_t>(WaterJetMath::BuildJetPath(origin, direction * common_.jetSpeed, gravity,
                                                                   {range * reach, segment, maxDrop}, path_, lengths_));
  CutAtFirstWall();
}

void WaterRampage::CutAtFirstWall() {
  constexpr float floorNormal = 0.6f;
  // A landing from the last Aim must not leave a puddle where the stream no longer falls.
  landing_.reset();
  std::array<Hit, 16> buffer;
  for (std::size_t i = 1; i < pathCount_; ++i) {
    const Vec3 way = path_[i] - path_[i - 1];
    const auto hits = Physics::RayAll(buffer, path_[i - 1], way, Length(way), Layers::All);
    const auto wall = std::ranges::find_if(hits, StopsStream);
    if (wall == hits.end()) continue;
    path_[i] = wall->point;
    lengths_[i] = lengths_[i - 1] + wall->distance;
    // The wall becomes the last point, which also ends the loop.
    pathCount_ = i + 1;
    // A normal of 0.6 allows slopes up to about 53 degrees; anything steeper stops the stream but
    // gets no puddle.
    if (wall->normal.y >= floorNormal) landing_ = wall->point;
  }
}

void WaterRampage::TryPlacePuddle() {
  constexpr float apart = 1.7f;   // times a puddle's radius: they hardly overlap
  constexpr float above = 0.05f;  // m
  if (!landing_ ||
      !WaterJetMath::ShouldPlaceJetPuddle(puddles_, common_.maxPuddlesPerJet, *landing_, element_->fieldRadius * apart))
    return;
  if (const auto* puddle = ElementGroundField::TryPlace(element_, *landing_ + Up * above))
    puddles_.push_back(puddle->Owner().Position());
}

float WaterRampage::Weight(Vec3 target, float halfHeight) const {
  // The body counts as an upright line around target. Points beyond pathCount_ are left over from
  // before the cut and must stay out.
  return WaterJetMath::TubeWeight(std::span(path_).first(pathCount_), lengths_, target - Up * halfHeight,
                                  target + Up * halfHeight, common_.jetHitRadius, range_);
}

// ---- People --------------------------------------------------------------------------------------

void WaterRampage::Strike(RagdollBindable& victim, float weight, float dt) {
  const auto [entry, isFirst] = exposure_.try_emplace(&victim, 0.0f);
  if (!victim.IsBound() && !WaterRampageFaint::IsFainted(victim)) {
    // Exposure adds up over separate strikes: at a weight of 0.5, a jetFaintSeconds of 1 takes 2 s
    // in the jet. People who are bound or have fainted gain none.
    entry->second += weight * dt;
    if (WaterJetMath::ShouldCapture(entry->second, common_.jetFaintSeconds))
      WaterRampageFaint::Faint(victim, "水流の直撃");
  }
  // The arm hears of bound victims as well. Fainting is asked again here because the lines above
  // may just have caused it.
  arm_->OnJetHit({victim, direction_, Distance(origin_, victim.ClusterCenterOfMass()), range_, isFirst,
                  WaterRampageFaint::IsFainted(victim), common_});
}

void WaterRampage::Drive(RagdollBindable& bearer, const JetRecoil& recoil, const MouthJetProfile& jet,
                         float jetElapsed) {
  // rng_ goes along by reference, so the arm's draws carry on from step to step instead of
  // repeating.
  arm_->ApplyBoundRecoil({bearer, origin_, direction_, recoil.ThrustDirection(direction_), recoil.Ramp01(), jetElapsed,
                          recoil.BasePosition(), rng_, jet});
}

}  // namespace Doduva::Bola
