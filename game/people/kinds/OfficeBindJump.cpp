/*
 * Makes chosen office workers jump when they are bound. ApplyIfOn picks them by name and arm, and
 * Init sets the jump on the person and listens for his binding. HandleBound then notes where his
 * hips were, and in arm B kicks nearby props and throws paper. From then on OnPhysicsStep uses
 * that spot to limit how far he travels, until he is released or joins a cluster.
 */
#include "game/people/kinds/OfficeBindJump.h"

#include "engine/base/Random.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/InLevel.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/kinds/TravelLimit.h"

namespace Doduva::Bola {

ASSET(OfficeBindJumpTuning);
COMPONENT(OfficeBindJump);

void OfficeBindJump::ApplyIfOn(RagdollBindable& person) {
  if (!Faces.Have(person) && !Runners.Have(person)) return;
  const FeatureArm arm = ResolveArm(&person);
  if (arm == FeatureArm::None) return;
  // Without the tuning asset he gets no component, so Init can read the tuning unchecked.
  if (auto tuning = Assets::Load<OfficeBindJumpTuning>("OfficeBindJumpTuning"))
    person.Owner().GetOrAdd<OfficeBindJump>().Init(person, arm, std::move(tuning));
}

void OfficeBindJump::Init(RagdollBindable& owner, FeatureArm arm, std::shared_ptr<const OfficeBindJumpTuning> config) {
  person_ = &owner;
  arm_ = arm;
  tuning_ = std::move(config);
  const auto& t = *tuning_;
  if (arm == FeatureArm::A)
    owner.OverrideBindPop(t.aUpSpeed, t.aHorizSpeed, t.aTumbleDeg, t.aSupportHoldSeconds);
  else
    owner.OverrideBindPop(t.bUpSpeed, t.bHorizSpeed, t.bTumbleDeg, t.bSupportHoldSeconds);
  // One of the two above 0 is enough; with both at 0 no target object is made.
  const bool leans = t.leanBackSpinDeg > 0 || t.leanBackSpeed > 0;
  owner.OverrideBindPopLean(leans ? &EnsureLeanTarget() : nullptr, t.leanBackSpeed, t.leanBackSpinDeg);
  owner.BoundEvent().Add(this, [this](IBindable&) { HandleBound(); });
}

SceneObject& OfficeBindJump::EnsureLeanTarget() const {
  constexpr const char* name = "OfficeBindJumpLeanTarget";
  SceneObject& level = InLevel::RootOf(*this);
  // Found by name, so people in one level share a target, and it stays where the camera looked
  // when the first of them was set up.
  if (SceneObject* present = level.Child(name)) return *present;
  auto& target = *new SceneObject(name, &level);
  const SceneObject* view = Camera::Main() ? &Camera::Main()->Owner() : nullptr;
  target.SetPosition(view ? LeanTargetPosition(view->Position(), view->Forward())
                          : LeanTargetPosition(level.Position(), Forward));
  return target;
}

Vec3 OfficeBindJump::LeanTargetPosition(Vec3 from, Vec3 forward) {
  constexpr float distance = 60;  // m
  // Flattening drops the camera's tilt, so the target lies level with it. A camera that looks
  // straight down leaves no direction, and Forward stands in.
  return from + DirectionOr(Flat(forward), Forward) * distance;
}

// In a bundle nobody jumps.
void OfficeBindJump::HandleBound() {
  // boundAt_ is also the mark that this has run: a second binding neither moves the spot nor
  // throws paper again. Without hips it stays empty, and OnPhysicsStep does nothing.
  if (boundAt_ || person_->InCluster() || !GimmickRagdoll::HipsOf(person_.get())) return;
  boundAt_ = GimmickRagdoll::BodyPoint(person_.get());
  if (arm_ != FeatureArm::B || person_->BindReleased()) return;
  KickProps(*boundAt_);
  ThrowPaper(*boundAt_ + Up * tuning_->paperSpawnUp);
}

void OfficeBindJump::OnPhysicsStep() {
  if (!boundAt_ || !person_ || person_->BindReleased() || person_->InCluster()) return;
  TravelLimit::Step(*person_, *boundAt_, tuning_->maxTravel, tuning_->travelStopRate);
}

void OfficeBindJump::KickProps(Vec3 hips) {
  for (const auto& body : InLevel::All<Rigidbody>(*this, Search::Active)) {
    const Vec3 offset = Flat(body->Position() - hips);
    // The distance is flat, so height doesn't count. Bodies under any RagdollBindable are left
    // out, his own limbs among them.
    if (Length(offset) > tuning_->propRadius || body->IsKinematic() || body->Mass() > tuning_->propMaxMass ||
        body->Owner().InParents<RagdollBindable>())
      continue;
    // Within 1 mm of the hips there is no usable direction; such a body only goes up.
    const Vec3 outward = Length(offset) < 1e-3f ? Zero : Normalize(offset);
    body->Wake();
    // A change of velocity ignores mass: by default a mug of 0.3 kg and a monitor of 5 kg both get
    // 3 m/s up and 1 m/s outward.
    body->AddForce(Up * tuning_->propUpSpeed + outward * tuning_->propOutSpeed, Push::VelocityChange);
    body->AddTorque(Random::OnUnitSphere() * Pi, Push::VelocityChange);
    ++props_;
  }
}

void OfficeBindJump::ThrowPaper(Vec3 from) {
  SceneObject& level = InLevel::RootOf(*this);
  const SceneObject* heap = level.Child(PaperRootName);
  const Rigidbody* sheet = nullptr;
  // The first child with a body serves as the pattern for the copies; without one no paper flies.
  for (const SceneObject* child : heap ? heap->Children() : std::vector<SceneObject*>())
    if (!sheet) sheet = child->Get<Rigidbody>();
  if (!sheet) return;
  for (int i = 0; i < tuning_->paperCount; ++i) {
    const float jitter = Random::Value(), spread = Random::Value(), up = Random::Value();
    SceneObject& copy = Instantiate(sheet->Owner(), from, Random::Rotation(), &level);
    copy.SetName(fmt::format("OfficeBindPaper_{}", i));
    copy.SetActive(true);
    GimmickVehicleKit::PassThrough(copy, person_->Owner());
    auto& body = *copy.Get<Rigidbody>();
    const float spin = tuning_->paperSpinDeg * DegToRad;
    body.SetKinematic(false);
    // The cap is only ever raised, and before the spin is set, which a lower one would cut: 600
    // degrees/s are about 10.5 rad/s.
    body.SetMaxAngularSpeed(std::max(body.MaxAngularSpeed(), spin));
    body.SetDamping(tuning_->paperDrag);
    body.SetAngularDamping(tuning_->paperAngularDrag);
    body.SetVelocity(
        SheetVelocity(i, tuning_->paperCount, tuning_->paperUpSpeed, tuning_->paperSpreadSpeed, jitter, spread, up));
    body.SetAngularVelocity(Random::OnUnitSphere() * spin);
    ++sheets_;
  }
}

Vec3 OfficeBindJump::SheetVelocity(int index, int count, float upSpeed, float spreadSpeed, float jitter, float spread,
                                   float up) {
  // With six sheets a sector is 60 degrees wide: sheet 1 flies at 30 with jitter 0, at 60 with 0.5
  // and at 90 with 1.
  const float turn = (static_cast<float>(index) + Clamp01(jitter) - 0.5f) * 2 * Pi / static_cast<float>(count);
  const float outward = spreadSpeed * (0.5f + 0.5f * Clamp01(spread));
  return {outward * std::cos(turn), upSpeed * (0.75f + 0.5f * Clamp01(up)), outward * std::sin(turn)};
}

}  // namespace Doduva::Bola
