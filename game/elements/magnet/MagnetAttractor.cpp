/*
 * Draws metal, loose bodies and people to the coil of a bola, one physics step at a time. Targets
 * come in through the Add methods or the repeated level sweep, and seen_ admits each object once.
 * OnPhysicsStep updates the centre and the anchor, then hands every unsettled target the same
 * MagnetPull. EnsureFor has to come before any Add call, because those read bola_. Targets stay
 * listed after they settle, so an index given to a view keeps its meaning.
 */
#include "game/elements/magnet/MagnetAttractor.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/LevelElementInsulation.h"
#include "game/elements/magnet/MagnetPerson.h"
#include "game/elements/magnet/MagnetPullTumble.h"
#include "game/elements/magnet/MagnetTargetFilter.h"
#include "game/elements/magnet/MagnetThing.h"
#include "game/elements/magnet/MagnetTuning.h"
#include "game/elements/magnet/MagneticMetal.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/IClusterBindMember.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

COMPONENT(MagnetAttractor);

namespace {
constexpr float SweepInterval = 0.5f;       // s
constexpr float ScreamStaggerStep = 0.15f;  // s from one person's first scream to the next one's
}  // namespace

MagnetAttractor::MagnetAttractor() = default;
MagnetAttractor::~MagnetAttractor() = default;

MagnetAttractor& MagnetAttractor::EnsureFor(BolaView& bola, const Element& element) {
  auto& attractor = bola.Owner().GetOrAdd<MagnetAttractor>();
  // The tumble profile is resolved on the first call only; later calls renew just the bola and the
  // element.
  if (!attractor.bola_) attractor.tumble_ = MagnetPullTumbleFeature::ResolveProfile(bola);
  attractor.bola_ = &bola;
  attractor.element_ = element;
  return attractor;
}

// ---- Whom and what it pulls ----------------------------------------------------------------------

void MagnetAttractor::AddMetal(MagneticMetal& metal) {
  const bool isHeld = metal.Owner().InParents<RagdollBindable>(Search::IncludeInactive);  // drops, and is free then
  // The bound test comes before the insertion, so something refused as bound is not marked as seen
  // and can be added later.
  if ((!isHeld && MagnetTargetFilter::IsBoundBy(metal, *bola_)) || !seen_.insert(&metal).second) return;
  targets_.push_back(std::make_unique<MagnetThing>(metal));
}

void MagnetAttractor::AddBody(Rigidbody& body) {
  if (MagnetTargetFilter::IsBoundBy(body, *bola_) || !seen_.insert(&body).second) return;
  targets_.push_back(std::make_unique<MagnetThing>(body));
}

void MagnetAttractor::AddEnemy(RagdollBindable& enemy) {
  if (MagnetTargetFilter::IsBoundBy(enemy, *bola_) || !seen_.insert(&enemy).second) return;
  // The count is read before it goes up: the first person screams without extra delay, the second
  // 0.15 s later, the third 0.3 s.
  targets_.push_back(
      std::make_unique<MagnetPerson>(*this, enemy, ScreamStaggerStep * static_cast<float>(personCount_++)));
}

// The entry stays in targets_ and the person in seen_, so a later AddEnemy does not take the same
// person again.
void MagnetAttractor::LetGo(const RagdollBindable& enemy) {
  for (const auto& target : targets_)
    if (auto* one = dynamic_cast<MagnetPerson*>(target.get()); one && one->Person() == &enemy) one->LetGo();
}

void MagnetAttractor::SweepLevel() {
  for (const auto& body : InLevel::All<Rigidbody>(*this, Search::Active))
    if (MagnetTargetFilter::ShouldSweepProp(*body)) AddBody(*body);
  // Insulation keeps only people out of the sweep; loose bodies have been added by now.
  if (LevelElementInsulation::IsInsulated(this, element_->kind)) return;
  for (const auto& person : InLevel::People(*this, Search::Active))
    if (MagnetTargetFilter::ShouldSweepEnemy(*person)) AddEnemy(*person);
}

// ---- Every physics step --------------------------------------------------------------------------

void MagnetAttractor::OnPhysicsStep() {
  if (!bola_ || !element_) return;
  // Time counts even before there is a centre, so a coil that forms late uses up part of the pull
  // delay.
  elapsed_ += Time::Step();
  // When the coil gives no centre in this step, the last known one stays in use.
  if (const auto center = bola_->TryGetCoilCenter()) center_ = center;
  if (!center_) return;
  // This goes before the check for pulling, so the anchor exists by the time MagnetPull
  // dereferences it.
  MoveAnchor();
  if (!IsPulling()) return;
  // The countdown starts at 0 and runs without a sweep too, so the first sweep comes in the first
  // pulling step after BeginLevelSweep unless one ran less than half a second ago.
  untilSweep_ -= Time::Step();
  if (isSweeping_ && untilSweep_ <= 0) {
    untilSweep_ = SweepInterval;
    SweepLevel();
  }
  auto heap = Bearers();
  const std::size_t bearers = heap.size();
  const MagnetPull pull{*center_, *anchor_, element_, tumble_, heap};
  // An index is needed because an insertion may move the vector's storage and invalidate
  // iterators. The size is read anew each time, so a target added meanwhile gets its step in this
  // same pass.
  for (std::size_t i = 0; i < targets_.size(); ++i)  // a bind may add to them
    if (!targets_[i]->IsSettled()) targets_[i]->Step(pull);
  // The heap starts with the bola's own bound members. Only when the steps have added others to it
  // is there a drift to brake.
  if (heap.size() > bearers) StopDrift(heap);
}

// Bound objects that are no IClusterBindMember are left out, so the result can be shorter than the
// bola's list.
std::vector<IClusterBindMember*> MagnetAttractor::Bearers() const {
  std::vector<IClusterBindMember*> bearers;
  for (const auto& bound : bola_->BoundMembers())
    if (auto* member = dynamic_cast<IClusterBindMember*>(bound.get())) bearers.push_back(member);
  return bearers;
}

// Those who are drawn push the others on and weigh nothing themselves: without this the whole heap would slide out of
// the picture. Whom a mouth draws in with the magnet on him may go there.
void MagnetAttractor::StopDrift(const std::vector<IClusterBindMember*>& heap) const {
  const auto isCarriedOff = [](const IClusterBindMember* one) {
    const auto* person = dynamic_cast<const RagdollBindable*>(one);
    return person && !person->MayDrift();
  };
  if (std::ranges::any_of(heap, isCarriedOff)) return;
  Vec3 momentum{};
  float mass = 0;
  for (const IClusterBindMember* one : heap) {
    const Rigidbody* body = one->ClusterAnchorBody();
    // Members without a body or with a kinematic one do not count toward the mean speed, but they
    // are still handed the brake below.
    if (!body || body->IsKinematic()) continue;
    momentum += Flat(body->Velocity()) * one->ClusterTotalMass();
    mass += one->ClusterTotalMass();
  }
  // If no member counted, there is no mean speed, and the division below would be by zero.
  if (mass <= 0) return;
  // Momentum over mass is the heap's mean velocity. With 60 kg at 1 m/s and 20 kg at rest it is
  // 0.75 m/s; at a pull of 10 m/s² and a step of 0.02 s at most 0.2 m/s of that is taken off.
  // Every member gets the same change, so their motion relative to each other stays.
  const Vec3 brake = -ClampLength(momentum / mass, element_->magnet.magnetPullAccel * Time::Step());
  for (IClusterBindMember* one : heap) one->ApplyClusterRigidField(brake, Zero, Zero);
}

// What sticks to it gives way to nobody. Following every step of whoever carries the magnet, it would push them on
// without end.
void MagnetAttractor::MoveAnchor() {
  constexpr float slack = 0.2f;  // m
  if (anchor_) {
    const Vec3 way = *center_ - anchor_->Position();
    // The anchor trails the centre by up to the slack: at 0.1 m apart it stays where it is, at 0.5
    // m it moves 0.3 m and stops 0.2 m short.
    return anchor_->MoveTo(*center_ - ClampLength(way, slack));
  }
  // The object has no parent, so it does not ride along with the bola, and OnDestroy has to remove
  // it separately.
  auto& object = *new SceneObject("MagnetAnchor");
  object.SetPosition(*center_);
  anchor_ = &object.Add<Rigidbody>();
  anchor_->SetKinematic(true);
}

void MagnetAttractor::OnDestroy() {
  // The targets go first, while the anchor that they are joined to still exists.
  targets_.clear();  // gives back their faces
  if (anchor_) Destroy(&anchor_->Owner());
}

// ---- What its views ask --------------------------------------------------------------------------

bool MagnetAttractor::IsPulling() const { return center_ && element_ && elapsed_ >= element_->magnet.magnetPullDelay; }

int MagnetAttractor::SettledCount() const {
  return static_cast<int>(std::ranges::count_if(targets_, [](const auto& target) { return target->IsSettled(); }));
}

// An index out of range and a target without a position both give nothing, so callers can loop up
// to TargetCount and skip the gaps.
std::optional<MagnetAttractor::Anchor> MagnetAttractor::TryGetEntryAnchor(int index) const {
  if (index < 0 || index >= TargetCount()) return std::nullopt;
  const MagnetTarget& target = *targets_[static_cast<std::size_t>(index)];
  const auto position = target.Position();
  return position ? std::optional(Anchor{*position, target.IsPulled()}) : std::nullopt;
}

// False for everyone until the pull delay is over, even for those already listed.
bool MagnetAttractor::IsPullingEnemy(const RagdollBindable& enemy) const {
  return IsPulling() && std::ranges::any_of(targets_, [&](const auto& target) {
           const auto* one = dynamic_cast<const MagnetPerson*>(target.get());
           return one && one->Person() == &enemy && one->IsPulled();
         });
}

int MagnetAttractor::CapturedEnemyCount() const {
  return static_cast<int>(std::ranges::count_if(targets_, [](const auto& target) {
    const auto* one = dynamic_cast<const MagnetPerson*>(target.get());
    return one && one->IsCaptured();
  }));
}

}  // namespace Doduva::Bola
