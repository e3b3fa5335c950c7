/*
 * Scripts how the other shoppers go down once somebody is bound. Break sorts them by distance and
 * gives each a Runner with a start time, somebody to trip over and perhaps a shelf. OnFrame hands
 * those who are not done to Run, which starts a runner when his time comes and calls Impact on
 * arrival or at the deadline. Impact ends the run, makes him faint and throws him, and a shelf
 * follows a moment later. Finished runners stay in runners_ with isDone set, so RunnerCount
 * includes them.
 */
#include "game/gimmicks/supermarket/CartPanicChoreo.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "game/gimmicks/supermarket/CartPanicRampage.h"
#include "game/gimmicks/supermarket/ToppleOnImpact.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

COMPONENT(CartPanicChoreo);

using ActiveRagdoll::Gait;

void CartPanicChoreo::Break(Person& bound, const std::vector<Person*>& others) {
  // Both components would hold and steer the same walkers, so an active rampage in this level wins
  // and nothing is set up here.
  for (const Ref<CartPanicRampage>& rampage : InLevel::All<CartPanicRampage>(*this, Search::Active))
    if (rampage->IsActiveAndEnabled())
      return Log::Warning("[SupermarketChaosB] 案A が同じ面で起きているので振付は出さない（キーの二重登録）", this);

  const auto distance = [](Vec3 a, Vec3 b) { return FlatDistance(a, b); };
  std::vector<Person*> order = others;
  // The order decides role, start and whom he trips over: with the default stagger, number 0 goes
  // after 0.3 s and trips over the bound one, number 1 after 0.6 s into a shelf, number 2 after
  // 0.9 s over number 1.
  std::ranges::stable_sort(order, {}, [&](const Person* person) {
    return distance(GimmickRagdoll::BodyPoint(&bound), GimmickRagdoll::BodyPoint(person));
  });
  std::vector<Ref<ToppleOnImpact>> shelves = InLevel::All<ToppleOnImpact>(*this, Search::Active);
  std::erase_if(shelves, [](const Ref<ToppleOnImpact>& shelf) { return shelf->Toppled(); });
  for (int i = 0; i < std::ssize(order); ++i) {
    Runner runner{order[i], i > 0 ? order[i - 1] : &bound, {}, Time::Now() + startStagger * static_cast<float>(i + 1)};
    // Once the shelves have run out, an odd number keeps an empty shelf, and that alone makes him
    // trip over the one before him.
    if (RoleOf(i) == Role::Shelf && !shelves.empty()) {
      const auto nearest = std::ranges::min_element(shelves, {}, [&](const Ref<ToppleOnImpact>& shelf) {
        return distance(GimmickRagdoll::BodyPoint(order[i]), shelf->Owner().Position());
      });
      runner.shelf = *nearest;
      // No two runners may share a shelf. The copy above has to come first, as erasing invalidates
      // the iterator.
      shelves.erase(nearest);
    }
    LoseHead(*order[i]);
    WalkerOf(*order[i]).Hold(*this);
    runners_.push_back(runner);
  }
  Log::Info(fmt::format("[SupermarketChaosB] {} が縛られて振付開始: {}", bound.Owner().Name(), Plan()), this);
}

std::string CartPanicChoreo::Plan() const {
  std::string plan;
  for (const Runner& runner : runners_)
    plan += fmt::format("{}={}>{} start={:.1f}s dist={:.1f} x{:.2f};", runner.person->Owner().Name(), runner.RoleName(),
                        runner.shelf ? runner.shelf->Owner().Name() : runner.tripOver->Owner().Name(),
                        runner.startAt - Time::Now(), runner.distance, runner.hurry);
  return plan;
}

// ---- The dash ----------------------------------------------------------------------------------

CartPanicChoreo::Face CartPanicChoreo::AisleFacePoint(const Bounds& shelf, Vec3 from, float aisleX, float inset) {
  // The face towards the aisle: a shelf at x -2 with extent 0.4 and the aisle at 0 gives x -1.6
  // and a normal along +x.
  const float side = shelf.center.x <= aisleX ? 1.0f : -1.0f;
  // Never negative, or the clamp's lower bound would exceed its upper one; a shelf shorter than
  // the inset is met at its middle.
  const float reach = std::max(shelf.extents.z - inset, 0.0f);
  return {
      {shelf.center.x + side * shelf.extents.x, from.y, Clamp(from.z, shelf.center.z - reach, shelf.center.z + reach)},
      Right * side};
}

CartPanicChoreo::Face CartPanicChoreo::TargetOf(const Runner& runner) const {
  const Vec3 from = GimmickRagdoll::BodyPoint(runner.person.get());
  // With nobody left to trip over, the target is his own place, so the distance is 0 and he falls
  // at once.
  if (!runner.shelf) return {runner.tripOver ? GimmickRagdoll::BodyPoint(runner.tripOver.get()) : from, Zero};
  const SceneObject& shelf = runner.shelf->Owner();
  const auto* shape = shelf.Get<Collider>();
  return AisleFacePoint(shape ? shape->WorldBounds() : Bounds{shelf.Position(), Vec3(0.5f)}, from,
                        InLevel::RootOf(*this).Position().x, faceInset);
}

float CartPanicChoreo::SpeedMultiplierFor(float distance, float runSpeed, float dashSeconds, float maxMultiplier) {
  if (runSpeed <= 0 || dashSeconds <= 0) return 1;
  // At 2.4 m/s and 1.2 s he covers 2.88 m: 4.8 m gives x1.67, 2 m stays at x1, and 10 m is cut to
  // 2.2.
  return Clamp(distance / (runSpeed * dashSeconds), 1.0f, std::max(maxMultiplier, 1.0f));
}

void CartPanicChoreo::StartRunning(Runner& runner) {
  const Vec3 target = TargetOf(runner).point;
  // The goal also marks that he has started: Run calls this as long as there is none.
  runner.goal = new SceneObject("ChoreoGoal_" + runner.person->Owner().Name(), &Owner());
  runner.goal->SetPosition(target);
  Walker& walker = WalkerOf(*runner.person);
  walker.SetLocomotion(runSet, Gait::Run);
  runner.distance = FlatDistance(GimmickRagdoll::BodyPoint(runner.person.get()), target);
  runner.hurry = SpeedMultiplierFor(runner.distance, runSet ? runSet->For(Gait::Run).moveSpeed : 2.4f, dashSeconds,
                                    maxSpeedMultiplier);
  walker.Hold(*this, {.lock = false, .speed = runner.hurry, .toward = runner.goal, .turnSpeed = turnSpeedDeg});
}

void CartPanicChoreo::OnFrame() {
  for (Runner& runner : runners_)
    if (!runner.isDone) Run(runner);
}

void CartPanicChoreo::Run(Runner& runner) {
  // Comes before the start time, so somebody knocked out while he still waits never sets off.
  if (IsOut(runner.person.get())) return End(runner);
  if (Time::Now() < runner.startAt) return;
  if (!runner.goal) StartRunning(runner);
  const Face target = TargetOf(runner);
  // A shelf runner's goal stays where it was set, but his distance is measured to the point of the
  // face nearest to him now.
  if (!runner.shelf) runner.goal->SetPosition(target.point);  // he may be moving
  const float left = FlatDistance(GimmickRagdoll::BodyPoint(runner.person.get()), target.point);
  if (left <= (runner.shelf ? shelfRadius : tripRadius))
    Impact(runner, target, true);
  else if (Time::Now() - runner.startAt >= dashDeadline)
    Impact(runner, target, runner.shelf && left <= shelfLateRadius);
}

void CartPanicChoreo::End(Runner& runner) const {
  runner.isDone = true;
  Destroy(runner.goal.get());
  if (runner.person) WalkerOf(*runner.person).LetGo(*this);
}

void CartPanicChoreo::Impact(Runner& runner, const Face& target, bool reached) {
  Person& person = *runner.person;
  // Taken before he is thrown; if he stands right on the target, the way he faces decides.
  const Vec3 way = DirectionOr(Flat(target.point - GimmickRagdoll::BodyPoint(&person)), Flat(person.Owner().Forward()));
  const std::string why = fmt::format("{}:{}", runner.RoleName(), reached ? "着いた" : "締め切り");
  // He is let go even if Faint then refuses, so he gets no second try.
  End(runner);
  if (!Faint(person, why)) return;
  if (runner.shelf && reached) {
    GimmickRagdoll::Launch(&person, target.normal * shelfBounceSpeed + Up * shelfBounceUpSpeed, shelfTumbleDeg);
    // Shelf and normal are captured by value, since the target is a local of Run and gone by the
    // time this fires.
    After(shelfFallDelay, [this, shelf = runner.shelf, normal = target.normal] {
      if (!shelf) return;
      // Asked before Topple, for the log; the count goes up in either case.
      const bool hasFallen = shelf->Toppled();
      shelf->Topple(normal);
      ++toppledCount_;
      Log::Info(
          fmt::format("[SupermarketChaosB] 棚 {} {}（{:.2f}s・向き ({:.2f}, {:.2f}, {:.2f})）", shelf->Owner().Name(),
                      hasFallen ? "は体が触れて先に倒れていた" : "を倒した", Elapsed(), normal.x, normal.y, normal.z),
          this);
    });
  } else {
    // Also for a shelf runner who was still too far away at the deadline: he falls forward and his
    // shelf is left alone.
    GimmickRagdoll::Launch(&person, way * tripForwardSpeed + Up * tripUpSpeed, tripTumbleDeg);
  }
  Log::Info(fmt::format("[SupermarketChaosB] {} が気絶（{}・{}・{:.2f}s・走った距離 {:.1f}m・速さ x{:.2f}）",
                        person.Owner().Name(), runner.RoleName(), reached ? "着いた" : "締め切り", Elapsed(),
                        runner.distance, runner.hurry),
            this);
}

}  // namespace Doduva
