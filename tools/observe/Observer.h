// Looks at everybody in a running game, and tells what can't be right. It takes part in nothing: it neither stands in
// the scene nor draws from its chance.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "tools/observe/Movers.h"

namespace Doduva::Bola {
class BolaView;
class RagdollBindable;
}  // namespace Doduva::Bola

struct Finding {
  const char* rule;
  std::string who;
  float time;        // s of the run
  Engine::Vec2 at;   // share of the picture, from its lower left corner
  std::string held;  // by what: " (ice, bundle of 3)"; empty for what is no person
};

class Observer {
 public:
  using Person = Doduva::Bola::RagdollBindable;

  explicit Observer(std::function<void(const Finding&)> tell) : tell_(std::move(tell)) {}
  void Look(float time);  // after every frame

 private:
  struct Rule;
  struct Rope {
    Doduva::Bola::BolaView* bola;
    std::vector<Engine::Vec3> points;
    std::vector<Person*> people;  // whom it bound, and who are still there
    bool boundOthers;             // props, pillars left out
    bool Binds(const Person& person) const;
    float DistanceTo(const Person& person) const;
    bool LiesOnFloor() const;
  };
  struct Seen {  // what is remembered of a person
    Engine::Vec3 hips{}, head{}, rested{};
    bool inPicture = false, wasRoped = false;
    float boundAt = 0, lastLook = -1;
  };

  void WatchJump(Person& person, Seen& seen);
  void WatchRope(const Rope& rope);
  void WatchPerson(Person& person, Seen& seen);
  bool IsRopeLost(const Person& person, Seen& seen) const;
  bool HangsInTheAir(Person& person, Seen& seen) const;
  void WatchMovers();
  void WatchEnd();
  void FindRopes();
  void FindTouching();

  // Tells it once, when it has held for as long as its rule says.
  void Judge(const Rule& rule, bool holds, const Engine::Component& subject, Engine::Vec3 place, const Person* person);
  std::string HeldBy(const Person* person) const;

  std::function<void(const Finding&)> tell_;
  float time_ = 0;
  int frame_ = 0;
  std::vector<Person*> people_;
  std::vector<Rope> ropes_;
  Movers movers_;
  std::map<const Person*, std::vector<const Person*>> touching_;  // null: something that is no person
  std::map<Engine::Ref<Person>, Seen> seen_;
  std::map<std::pair<const Rule*, int>, float> since_;
  std::set<std::pair<const Rule*, int>> told_;
};
