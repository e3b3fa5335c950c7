/*
 * Runs a set of rules over the people, wound ropes, machines and the level of a game while it
 * plays, and hands what breaks them to a callback. Look gathers the people in every frame and, in
 * every sixth, also the ropes and contacts, which has to happen before the checks that read them.
 * WatchPlace puts this frame's hips, head and visibility into a person's Memory, and WatchPerson
 * then works from these. The checks answer for the moment; Judge measures how long an answer has
 * held and tells of each pair of rule and subject once.
 */
#include "tools/observe/Observer.h"

#include "engine/core/SceneObject.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Simulation.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/animals/eater/MouthSucker.h"
#include "game/animals/hunters/BoundEnemyDevour.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/elements/ice/OutOfIce.h"
#include "game/gimmicks/water/WaterBody.h"
#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/TipsOver.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/shape/PersonShape.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "game/throw/targets/IWrapTargetGate.h"

using namespace Engine;
using namespace Doduva;
using namespace Doduva::Bola;
using Part = ActiveRagdoll::RagdollPartId;

namespace {

// Judge takes the address of a rule as part of its key, so these have to be passed by reference; a
// copy would get a clock of its own. With 0 seconds a rule is told at the first look at which it
// holds.
constexpr Observer::Rule Jump{"jump", 0};                  // further in a frame than anybody can move
constexpr Observer::Rule RopeAlone{"rope alone", 0.6f};    // a wound rope has nobody in it
constexpr Observer::Rule RopeLost{"rope lost", 0.8f};      // somebody has no rope any more
constexpr Observer::Rule ForeignIce{"in foreign ice", 1};  // is in somebody else's crystal, and doesn't come out
constexpr Observer::Rule Upright{"upright", 3};            // bound long ago, and stands
constexpr Observer::Rule Fast{"fast", 0.2f};
constexpr Observer::Rule Low{"low", 0.2f};            // below the ground
constexpr Observer::Rule Hangs{"hangs", 2};           // on nothing
constexpr Observer::Rule Hidden{"hidden", 1};         // from bolas, in a rope
constexpr Observer::Rule Blocked{"blocked", 4};       // a machine or animal doesn't get past somebody
constexpr Observer::Rule LateClear{"late clear", 6};  // nobody is left to be bound, and the level goes on

// At 60 frames a second the slower checks come every 0.1 s, so a rule of 0.2 s has to hold at
// about three looks in a row; what happens between two looks goes unseen.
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

bool IsInForeignIce(const RagdollBindable& person) {  // whom a rope is winding round is left alone there
  if (IsInIce(person) || person.IsBeingWound()) return false;
  std::vector<IceCrystalPresenter*> crystals;
  FindAll(crystals);
  return std::any_of(crystals.begin(), crystals.end(), [&](const IceCrystalPresenter* crystal) {
    return crystal->BodyCollider() && OutOfIce::IsIn(person, *crystal->BodyCollider());
  });
}

// Nothing is right below his ice but himself.
bool HangsInIce(const RagdollBindable& person, const IceCrystalPresenter& crystal) {
  constexpr float gap = 0.3f;  // m
  const Collider* ice = crystal.BodyCollider();
  if (!ice) return false;
  const Bounds bounds = ice->WorldBounds();
  std::array<Collider*, 64> found;
  // The crystal's box is moved down by 0.3 m, so it reaches that far below the ice, but still
  // meets what is beside it. His own colliders and the crystal's don't count, and if nothing else
  // is found, he hangs.
  const auto near = Physics::OverlapBox(found, bounds.center - Up * gap, bounds.extents, Quat());
  return std::all_of(near.begin(), near.end(), [&](const Collider* other) {
    return other->Owner().InParents<IceCrystalPresenter>() == &crystal || KnockDown::EnemyOf(other) == &person;
  });
}

bool IsEaten(const RagdollBindable& person) {
  const auto* meal = person.Owner().Get<BoundEnemyDevour>();
  const auto* mouthful = person.Owner().Get<MouthSucker>();
  return (meal && meal->IsDevourStarted()) || (mouthful && mouthful->CurrentPhase() == MouthSucker::Phase::Shrinking);
}

// In a cage or a cart, or driven by the jet that he spouts.
bool IsHeldUp(const RagdollBindable& person) {
  constexpr float turning = 1;  // rad/s
  if (person.IsWrapHidden()) return true;
  const Rigidbody* body = person.ClusterAnchorBody();
  return !person.May(&person).straightens &&
         ((body && body->IsKinematic()) || Length(person.AverageAngularVelocity()) > turning);
}

bool IsAtPillar(const RagdollBindable& person) {
  const BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(&person);
  return bundle && bundle->HasPillar();
}

bool CanStillBeBound(const IBindable& target, const BolaGameController& game) {
  if (!BolaGameController::CountsForClear(target) || target.IsBound() || game.IsForfeited(&target)) return false;
  const auto* gate = dynamic_cast<const IWrapTargetGate*>(&target);
  const auto* person = dynamic_cast<const RagdollBindable*>(&target);
  // A target without a gate can be bound. A closed gate rules a target out, except for a person
  // who is hidden from wraps: he still counts as left, so the level isn't called late while he is
  // there.
  return !gate || gate->AcceptsWrap() || (person && person->IsWrapHidden());
}

}  // namespace

void Observer::Look(float time) {
  time_ = time;
  const bool looksAround = frame_++ % LookEvery == 0;
  FindAll(people_);
  std::erase_if(people_, [](const Person* person) { return !person->HasParts(); });
  if (looksAround) {
    ropes_ = WoundRope::All();
    FindTouching();
    WatchRopes();
    WatchMovers();
    WatchEnd();
  }
  for (Person* person : people_) {
    Memory& memory = memories_[person];
    WatchPlace(*person, memory);
    if (looksAround) WatchPerson(*person, memory);
  }
}

void Observer::FindTouching() {
  touching_.clear();
  Simulation::Its().contacts.ForPairs([this](const Collider& a, const Collider& b) {
    const Person *one = KnockDown::EnemyOf(&a), *other = KnockDown::EnemyOf(&b);
    // Equal means two colliders of one person, or two things that are both no person. A person's
    // contact with a thing is kept as null in his list, which HangsInTheAir takes as support.
    if (one == other) return;
    touching_[one].push_back(other);
    touching_[other].push_back(one);
  });
}

// ---- Ropes, machines, the level --------------------------------------------------------------------

void Observer::WatchRopes() {
  constexpr float far = 0.7f;  // m
  for (const WoundRope& rope : ropes_) {
    if (rope.bindsThings || rope.people.empty()) continue;
    const bool holdsSomebody = std::any_of(people_.begin(), people_.end(), [&](const Person* person) {
      return person->IsBound() && rope.DistanceTo(*person) < far;
    });
    Judge(RopeAlone, !holdsSomebody && !rope.LiesOnFloor(), *rope.bola, rope.points[rope.points.size() / 2],
          rope.people[0]);
  }
}

void Observer::WatchMovers() {
  movers_.Look();
  movers_.ForEach([this](const Component& machine, bool isBlocked) {
    // The false answers have to go to Judge as well, for they are what stops a machine's clock.
    Judge(Blocked, isBlocked, machine, machine.Owner().Position());
  });
}

void Observer::WatchEnd() {
  const auto* game = FindFirst<BolaGameController>();
  const auto* level = FindFirst<Level>();
  if (!game || !level || game->RequiredCount() == 0) return;
  std::vector<IBindable*> targets;
  FindAll(targets);
  // If there are no targets at all, nobody is left either, and the clock runs while the level
  // plays.
  const bool isAnybodyLeft = std::any_of(targets.begin(), targets.end(),
                                         [&](const IBindable* target) { return CanStillBeBound(*target, *game); });
  Judge(LateClear, level->IsPlaying() && !isAnybodyLeft, *level, Zero);
}

// ---- People ----------------------------------------------------------------------------------------

void Observer::WatchPlace(Person& person, Memory& memory) {
  constexpr float far = 0.5f;  // m in a frame
  const Vec3 hips = person.shape.PartPosition(Part::Hips), head = person.shape.PartPosition(Part::Head);
  // Read before it is overwritten, as a jump needs him in the picture in both frames. That also
  // keeps a new person quiet: his Memory starts with zeros and inPicture false, so the way from
  // the origin to his real place isn't judged.
  const bool wasInPicture = memory.inPicture;
  memory.inPicture = IsInPicture(person);
  const float moved = std::max(Distance(hips, memory.hips), Distance(head, memory.head));
  Judge(Jump, wasInPicture && memory.inPicture && moved > far && !IsEaten(person), person, hips, &person);
  memory.hips = hips;
  memory.head = head;
}

void Observer::WatchPerson(Person& person, Memory& memory) {
  const Vec3 hips = memory.hips;
  if (person.IsBound() && memory.boundAt == 0) memory.boundAt = time_;
  const auto judge = [&](const Rule& rule, bool holds) {
    // Out of the picture the answer turns false and the clock starts anew. The checks themselves
    // still run there, so wasRoped and restsAt are kept up to date.
    Judge(rule, holds && memory.inPicture, person, hips, &person);
  };
  judge(RopeLost, IsRopeLost(person, memory));
  judge(ForeignIce, IsInForeignIce(person));
  judge(Upright, StandsBound(person, memory));
  judge(Fast, Length(person.ClusterAnchorBody()->Velocity()) > 22);
  judge(Low, hips.y < -1.5f && !FloorProbe::Below(hips).collider);
  judge(Hangs, HangsInTheAir(person, memory));
  judge(Hidden, IsHiddenInRope(person));
}

// A rope round a bundle may pass its members at some distance.
bool Observer::IsRopeLost(const Person& person, Memory& memory) const {
  // Any rope within reach keeps him roped, even one that binds others, but only one that binds him
  // sets wasRoped, without which no loss is told. With a body radius of 0.3 m the reach is 0.45 m
  // alone and 0.7 m in a bundle.
  const float room = BindClusterRegistry::TryGetBoundCluster(&person) ? 0.4f : 0.15f;  // m
  bool isRoped = false;
  for (const WoundRope& rope : ropes_) {
    if (rope.DistanceTo(person) > person.ClusterBodyRadius() + room) continue;
    isRoped = true;
    memory.wasRoped = memory.wasRoped || rope.Binds(person);
  }
  return memory.wasRoped && !isRoped && !person.IsBeingWound() && !person.BindReleased() && !IsInIce(person) &&
         !IsEaten(person);
}

bool Observer::IsHiddenInRope(const Person& person) const {
  constexpr float near = 0.25f;  // m
  return person.IsWrapHidden() && std::any_of(ropes_.begin(), ropes_.end(), [&](const WoundRope& rope) {
           return rope.Binds(person) && rope.DistanceTo(person) < near;
         });
}

bool Observer::StandsBound(const Person& person, const Memory& memory) const {
  constexpr float settled = 6, low = 0.55f, high = 1.2f;  // s after the bind; m of hips above the floor
  if (!person.IsBound() || time_ < memory.boundAt + settled || person.BindReleased()) return false;
  if (IsInIce(person) || TipsOver::IsTiedToWhatStands(person) || IsEaten(person) || IsHeldUp(person)) return false;
  // Dividing by the scale lets the same limits fit big and small people: hips 0.9 m up at a scale
  // of 1.5 count as 0.6, which lies between 0.55 and 1.2. The last test asks that the line from
  // hips to head leans less than about 32 degrees from upright.
  const float height = (memory.hips.y - FloorProbe::Below(memory.hips).y) / person.BindScale();
  return height > low && height < high && Normalize(memory.head - memory.hips).y > 0.85f;
}

// He is at rest, and neither he nor anybody whom he touches, nor whom they touch, touches anything else.
bool Observer::HangsInTheAir(const Person& person, Memory& memory) const {
  constexpr float still = 0.03f, shallow = 0.2f;  // m
  // restsAt only moves when he has left it by 3 cm, so a slow drift adds up: at 1 cm a look he
  // stops resting after about three looks.
  const bool rests = Distance(memory.hips, memory.restsAt) < still;
  if (!rests) memory.restsAt = memory.hips;
  if (!rests || IsAtPillar(person)) return false;
  if (const auto* crystal = IceCrystalPresenter::TryGetForOwner(&person.Owner())) return HangsInIce(person, *crystal);
  const Rigidbody* body = person.ClusterAnchorBody();
  if (!body || body->IsKinematic()) return false;
  if (WaterBody::TryGetWaterAt(memory.hips - Up * shallow)) return false;
  std::vector<const Person*> group{&person};
  // The group is both the queue and the list of who was seen. It grows while it is walked, hence
  // the index, since push_back may invalidate iterators. If he touches B and B touches the floor,
  // B is added at i = 0, and the null among B's contacts ends the search at i = 1. Without
  // contacts he hangs.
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

// ---- Telling ---------------------------------------------------------------------------------------

void Observer::Judge(const Rule& rule, bool holds, const Component& subject, Vec3 place, const Person* person) {
  const std::pair key{&rule, subject.Id()};
  if (!holds) {
    since_.erase(key);
    return;
  }
  const float since = since_.try_emplace(key, time_).first->second;
  // The insert comes last, so a pair isn't marked as told before its time is up; after that it
  // stays silent for good. A rule of 2 s that first holds at 4 s is told at the first look from 6
  // s on, and a false answer in between starts it over.
  if (time_ - since < rule.seconds || !told_.insert(key).second) return;
  const Camera* camera = Camera::Main();
  const Vec3 at = camera ? camera->WorldToViewport(place) : Zero;
  const std::string& name = (person ? person->Owner() : subject.Owner()).Name();
  tell_({rule.name, name.substr(0, name.find("(Clone)")), time_, {at.x, at.y}, person ? HeldBy(*person) : ""});
}

std::string Observer::HeldBy(const Person& person) const {
  std::string held;
  // The first item opens the bracket and later ones put a comma before them; if there was none,
  // the end of the method writes "(free)" instead.
  const auto add = [&](const std::string& what) { held += (held.empty() ? " (" : ", ") + what; };
  if (IsInIce(person)) add("ice");
  if (const BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(&person))
    add(fmt::format("bundle of {}{}", bundle->Members().size(), bundle->HasPillar() ? " at a pillar" : ""));
  const auto rope = std::find_if(ropes_.begin(), ropes_.end(), [&](const WoundRope& one) { return one.Binds(person); });
  if (rope != ropes_.end()) add(rope->bola->Element() ? ToText(rope->bola->Element()->kind) + " rope" : "rope");
  if (IsEaten(person)) add("eaten");
  return held.empty() ? " (free)" : held + ")";
}
