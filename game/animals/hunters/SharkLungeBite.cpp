/*
 * Lets a group of sharks loose once and hands each a person to leap at. The breaking glass or,
 * with triggerOnBind, the first bound person leads to Trigger, which assigns targets and staggered
 * start times; from then on each LeapingShark runs itself from the frame and physics steps passed
 * on here. Their state is read back to hold the level open and to tell whose splashes are theirs.
 */
#include "game/animals/hunters/SharkLungeBite.h"

#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/animals/hunters/SharkLungeMath.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/water/RagdollSurfaceFloat.h"
#include "game/gimmicks/water/tanks/ShatterGlassPane.h"
#include "game/levels/InLevel.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(SharkLungeBite);

void SharkLungeBite::OnCreate() {
  for (const auto& shark : sharks) runs_.emplace_back(*this, *this, shark);
}

void SharkLungeBite::OnEnable() {
  if (glass) glass->Broken.Add(this, [this](ShatterGlassPane&, Vec3, Vec3) { Trigger(); });
}
void SharkLungeBite::OnDisable() {
  if (glass) glass->Broken.Remove(this);
}
void SharkLungeBite::OnDestroy() {
  // Runs for every shark, whether or not it has leapt.
  for (LeapingShark& shark : runs_) shark.LetGo();
}

std::vector<Ref<SharkLungeBite::Person>> SharkLungeBite::Prey() const {
  return prey.empty() ? InLevel::People(*this, Search::Active) : prey;
}

void SharkLungeBite::OnFrame() {
  if (triggerOnBind || floatBoundInWater) WatchBound();
  for (LeapingShark& shark : runs_) shark.OnFrame();
}

void SharkLungeBite::OnPhysicsStep() {
  for (LeapingShark& shark : runs_) shark.OnPhysicsStep();
}

// ---- At the beach ------------------------------------------------------------------------------------

void SharkLungeBite::WatchBound() {
  // The list is kept once it has somebody in it, so people who appear later aren't watched. While
  // it is empty it is asked for again each frame.
  if (watched_.empty()) watched_ = Prey();
  for (const auto& person : watched_) {
    if (!person || !person->IsBound()) continue;
    if (floatBoundInWater && !floating_.contains(person)) FloatInWater(*person);
    // Comes round every frame while somebody is bound; Trigger ignores all calls after the first.
    if (triggerOnBind) Trigger();
  }
}

// He may be bound ashore, and fall in later.
void SharkLungeBite::FloatInWater(Person& person) {
  const WaterBody* water = LeapingShark::WaterUnder(LeapingShark::TargetPoint(person));
  // Leaving before the insert means that he is tried again next frame, until there is water under
  // him and the drop succeeds.
  if (!water || !GimmickRagdoll::Drop(&person)) return;
  floating_.insert(&person);
  auto& floating = person.Owner().GetOrAdd<RagdollSurfaceFloat>();
  floating.Configure(water->SurfaceY(), shoreNormal, shoreDistance);
  floating.Begin();
}

// ---- They are loose ----------------------------------------------------------------------------------

void SharkLungeBite::Trigger() {
  if (std::exchange(broken_, true)) return;
  const auto* game = GimmickVehicleKit::GameOf(this);
  const std::vector<Ref<Person>> people = Prey();
  std::vector<SharkLungeMath::Prey> points;
  for (const auto& person : people) {
    // A missing person still gets an entry, because the targets are indices that have to fit both
    // points and people.
    if (!person)
      points.push_back({.isAvailable = false});
    else
      points.push_back({LeapingShark::TargetPoint(*person), person->IsBound(),
                        person->IsActiveAndEnabled() && !(game && game->IsForfeited(person.get()))});
  }
  std::vector<Vec3> mouths;
  for (const LeapingShark& shark : runs_) mouths.push_back(shark.Mouth());
  const std::vector<int> targets = SharkLungeMath::AssignTargets(mouths, points);
  float at = Time::Now() + firstDelay;
  for (std::size_t i = 0; i < runs_.size(); ++i) {
    // A shark without a target or body takes up no time: if the second of three is skipped, the
    // others leap after 0.35 and 0.65 s.
    if (targets[i] < 0 || !runs_[i].Body()) continue;
    runs_[i].GoFor(*people[static_cast<std::size_t>(targets[i])], at);
    at += stagger;
  }
}

bool SharkLungeBite::IsGateOpen() const {
  return std::ranges::none_of(runs_, [this](const LeapingShark& shark) {
    // Also open before the glass breaks, as long as no shark is busy. Each bite closes it for
    // holdClearSeconds, so the latest one decides.
    return shark.IsBusy() || (shark.HasBitten() && Time::Now() - shark.BiteTime() < holdClearSeconds);
  });
}

bool SharkLungeBite::SplashesFor(const Rigidbody& body) const {
  const Person* person = GimmickRagdoll::OwnerOf(&body);
  return person && std::ranges::any_of(
                       runs_, [&](const LeapingShark& shark) { return shark.HasBitten() && shark.Target() == person; });
}

}  // namespace Doduva
