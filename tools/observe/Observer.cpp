#include "tools/observe/Observer.h"

#include "engine/core/SceneObject.h"
#include "engine/physics/Simulation.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/animals/eater/MouthSucker.h"
#include "game/animals/hunters/BoundEnemyDevour.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/water/WaterBody.h"
#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/shape/PersonShape.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "game/throw/bundle/IStaticBindAnchor.h"
#include "game/throw/targets/IWrapTargetGate.h"

using namespace Engine;
using namespace Doduva;
using namespace Doduva::Bola;
using Part = ActiveRagdoll::RagdollPartId;

struct Observer::Rule {
  const char* name;
  float seconds;  // for which it has to hold without a break
};

namespace {

constexpr int LookEvery = 6;  // frames; only jumps need each of them

bool IsVisible(const RagdollBindable& person) {  // who was eaten is still there, though nobody sees him
  const auto parts = person.Owner().AllInChildren<SkinnedMeshRenderer>();
  return std::any_of(parts.begin(), parts.end(), [](const auto* part) { return part->IsEnabled(); });
}

bool IsInPicture(const RagdollBindable& person) {
  const Camera* camera = Camera::Main();
  if (!camera || !IsVisible(person)) return false;
  const Vec3 at = camera->WorldToViewport(person.shape.PartPosition(Part::Hips));
  return at.z > 0 && at.x > 0 && at.x < 1 && at.y > 0 && at.y < 1;
}

bool IsInIce(const RagdollBindable& person) { return IceCrystalPresenter::TryGetForOwner(&person.Owner()); }

bool IsEaten(const RagdollBindable& person) {
  const auto* meal = person.Owner().Get<BoundEnemyDevour>();
  const auto* mouthful = person.Owner().Get<MouthSucker>();
  return (meal && meal->IsDevourStarted()) || (mouthful && mouthful->CurrentPhase() == MouthSucker::Phase::Shrinking);
}

bool IsAtPillar(const RagdollBindable& person) {
  const BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(&person);
  return bundle && bundle->HasPillar();
}

}  // namespace

float Observer::Rope::DistanceTo(const Person& person) const {
  float nearest = Infinity;
  for (int part = 0; part < ActiveRagdoll::RagdollPartCount; ++part) {
    const Vec3 joint = person.shape.PartPosition(static_cast<Part>(part));
    for (const Vec3 point : points) nearest = std::min(nearest, Distance(point, joint));
  }
  return nearest;
}

bool Observer::Rope::Binds(const Person& person) const {
  return std::find(people.begin(), people.end(), &person) != people.end();
}

bool Observer::Rope::LiesOnFloor() const {
  constexpr float high = 0.35f;  // m
  const Vec3 top = *std::max_element(points.begin(), points.end(), [](Vec3 a, Vec3 b) { return a.y < b.y; });
  return top.y - FloorProbe::Below(top).y < high;
}

void Observer::Look(float time) {
  time_ = time;
  const bool looksAround = frame_++ % LookEvery == 0;
  FindAll(people_);
  std::erase_if(people_, [](const Person* person) { return !person->HasParts(); });
  if (looksAround) {
    FindRopes();
    FindTouching();
    for (const Rope& rope : ropes_) WatchRope(rope);
    WatchMovers();
    WatchEnd();
  }
  for (Person* person : people_) {
    Seen& seen = seen_[person];
    WatchJump(*person, seen);
    if (looksAround) WatchPerson(*person, seen);
  }
}

void Observer::FindRopes() {
  ropes_.clear();
  std::vector<BolaView*> bolas;
  FindAll(bolas);
  for (BolaView* bola : bolas) {
    const LineRenderer* line = bola->Rope();
    if (!bola->Sim() || bola->Sim()->State() != Sim::BolaState::Bound || !line || !line->IsActiveAndEnabled()) continue;
    Rope& rope = ropes_.emplace_back(Rope{bola, {}, {}, false});
    for (int i = 0; i < static_cast<int>(line->points.size()); ++i) rope.points.push_back(bola->RopePointWorld(i));
    for (const auto& member : bola->BoundMembers())
      if (auto* person = dynamic_cast<Person*>(member.get()))
        rope.people.push_back(person);
      else if (!dynamic_cast<IStaticBindAnchor*>(member.get()))
        rope.boundOthers = true;
  }
}

void Observer::FindTouching() {
  touching_.clear();
  Simulation::Its().contacts.ForPairs([this](const Collider& a, const Collider& b) {
    const Person *one = GimmickVehicleKit::EnemyOf(&a), *other = GimmickVehicleKit::EnemyOf(&b);
    if (one == other) return;
    touching_[one].push_back(other);
    touching_[other].push_back(one);
  });
}

void Observer::WatchJump(Person& person, Seen& seen) {
  static constexpr Rule jump{"jump", 0};
  constexpr float far = 0.5f;  // m in a frame
  const Vec3 hips = person.shape.PartPosition(Part::Hips), head = person.shape.PartPosition(Part::Head);
  const bool isInPicture = IsInPicture(person);
  const bool known = frame_ > 1 && seen.lastLook >= 0;
  Judge(jump,
        known && isInPicture && seen.inPicture && std::max(Distance(hips, seen.hips), Distance(head, seen.head)) > far,
        person, hips, &person);
  seen.hips = hips;
  seen.head = head;
  seen.inPicture = isInPicture;
  seen.lastLook = time_;
}

void Observer::WatchRope(const Rope& rope) {
  static constexpr Rule alone{"rope alone", 0.6f};
  constexpr float far = 0.7f;  // m
  if (rope.boundOthers || rope.people.empty() || rope.points.empty()) return;
  const bool holdsSomebody = std::any_of(people_.begin(), people_.end(), [&](const Person* person) {
    return person->IsBound() && rope.DistanceTo(*person) < far;
  });
  Judge(alone, !holdsSomebody && !rope.LiesOnFloor(), *rope.bola, rope.points[rope.points.size() / 2], rope.people[0]);
}

void Observer::WatchMovers() {
  static constexpr Rule blocked{"blocked", 4};
  movers_.Look();
  movers_.ForEach([this](const Component& machine, bool isBlocked) {
    Judge(blocked, isBlocked, machine, machine.Owner().Position(), nullptr);
  });
}

// Nobody is left whom one could bind, and still the level goes on.
void Observer::WatchEnd() {
  static constexpr Rule lateClear{"late clear", 5};
  const auto* game = FindFirst<BolaGameController>();
  const auto* level = FindFirst<Level>();
  if (!game || !level || game->RequiredCount() == 0) return;
  std::vector<IBindable*> targets;
  FindAll(targets);
  const bool isAnybodyLeft = std::any_of(targets.begin(), targets.end(), [&](const IBindable* target) {
    const auto* gate = dynamic_cast<const IWrapTargetGate*>(target);
    const auto* person = dynamic_cast<const Person*>(target);
    const bool canBeBound = !gate || gate->AcceptsWrap() || (person && person->IsWrapHidden());
    return canBeBound && BolaGameController::CountsForClear(*target) && !target->IsBound() &&
           !game->IsForfeited(target);
  });
  Judge(lateClear, level->IsPlaying() && !isAnybodyLeft, *level, Zero, nullptr);
}

void Observer::WatchPerson(Person& person, Seen& seen) {
  static constexpr Rule lost{"rope lost", 0.8f}, foreignIce{"in foreign ice", 1}, upright{"upright", 3},
      fast{"fast", 0.2f}, low{"low", 0.2f}, hangs{"hangs", 2}, hidden{"hidden", 1};
  const Vec3 hips = seen.hips;
  if (person.IsBound() && seen.boundAt == 0) seen.boundAt = time_;
  const auto judge = [&](const Rule& rule, bool holds) { Judge(rule, holds && seen.inPicture, person, hips, &person); };

  judge(lost, IsRopeLost(person, seen));
  std::vector<IceCrystalPresenter*> crystals;
  FindAll(crystals);
  judge(foreignIce, !IsInIce(person) && std::any_of(crystals.begin(), crystals.end(), [&](const auto* crystal) {
          const Collider* ice = crystal->BodyCollider();
          return ice && Distance(ice->ClosestPoint(hips), hips) < 0.001f;
        }));

  constexpr float settled = 6;  // s after the bind
  const bool isUpright = Normalize(seen.head - hips).y > 0.85f;
  judge(upright, person.IsBound() && time_ > seen.boundAt + settled && isUpright && !IsInIce(person) &&
                     !IsAtPillar(person) && !IsEaten(person) && !person.BindReleased() &&
                     hips.y - FloorProbe::Below(hips).y > 0.55f * person.BindScale());
  judge(fast, Length(person.ClusterAnchorBody()->Velocity()) > 22);
  judge(low, hips.y < -1.5f && !FloorProbe::Below(hips).collider);
  judge(hangs, HangsInTheAir(person, seen));
  judge(hidden, person.IsWrapHidden() && std::any_of(ropes_.begin(), ropes_.end(), [&](const Rope& rope) {
                  return std::find(rope.people.begin(), rope.people.end(), &person) != rope.people.end() &&
                         rope.DistanceTo(person) < 0.25f;
                }));
}

// A rope round a bundle may pass its members at some distance.
bool Observer::IsRopeLost(const Person& person, Seen& seen) const {
  const float near =
      person.ClusterBodyRadius() + (BindClusterRegistry::TryGetBoundCluster(&person) ? 0.4f : 0.15f);  // m
  bool isRoped = false;
  for (const Rope& rope : ropes_) {
    if (rope.DistanceTo(person) > near) continue;
    isRoped = true;
    seen.wasRoped = seen.wasRoped || rope.Binds(person);
  }
  return seen.wasRoped && !isRoped && !person.BindReleased() && !IsInIce(person) && !IsEaten(person);
}

// He is at rest, and neither he nor anybody whom he touches, nor whom they touch, touches anything else.
bool Observer::HangsInTheAir(Person& person, Seen& seen) const {
  constexpr float still = 0.03f;  // m
  const bool rests = Distance(seen.hips, seen.rested) < still;
  if (!rests) seen.rested = seen.hips;
  const Rigidbody* body = person.ClusterAnchorBody();
  if (!rests || !body || body->IsKinematic() || IsAtPillar(person)) return false;
  if (WaterBody::TryGetWaterAt(seen.hips - Up * 0.2f)) return false;
  std::vector<const Person*> group{&person};
  for (std::size_t i = 0; i < group.size(); ++i) {
    const auto found = touching_.find(group[i]);
    if (found == touching_.end()) continue;
    for (const Person* other : found->second) {
      if (!other) return false;
      if (std::find(group.begin(), group.end(), other) == group.end()) group.push_back(other);
    }
  }
  return true;
}

void Observer::Judge(const Rule& rule, bool holds, const Component& subject, Vec3 place, const Person* person) {
  const std::pair key{&rule, subject.Id()};
  if (!holds) {
    since_.erase(key);
    return;
  }
  const float since = since_.try_emplace(key, time_).first->second;
  if (time_ - since < rule.seconds || !told_.insert(key).second) return;
  const Camera* camera = Camera::Main();
  const Vec3 at = camera ? camera->WorldToViewport(place) : Zero;
  tell_({rule.name, person ? person->Owner().Name() : subject.Owner().Name(), time_, {at.x, at.y}, HeldBy(person)});
}

std::string Observer::HeldBy(const Person* person) const {
  if (!person) return "";
  std::string held;
  const auto add = [&](const std::string& what) { held += (held.empty() ? " (" : ", ") + what; };
  if (IsInIce(*person)) add("ice");
  if (const BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(person))
    add(fmt::format("bundle of {}{}", bundle->Members().size(), bundle->HasPillar() ? " at a pillar" : ""));
  const auto rope = std::find_if(ropes_.begin(), ropes_.end(), [&](const Rope& one) { return one.Binds(*person); });
  if (rope != ropes_.end()) add(rope->bola->Element() ? ToText(rope->bola->Element()->kind) + " rope" : "rope");
  if (IsEaten(*person)) add("eaten");
  return held.empty() ? " (free)" : held + ")";
}
