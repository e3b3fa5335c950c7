// Looks at everybody in a running game, and tells what can't be right. It takes part in nothing: it neither stands in
// the scene nor draws from its chance.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "tools/observe/Movers.h"
#include "tools/observe/WoundRope.h"

struct Finding {
  const char* rule;
  std::string who;
  float time;        // s of the run
  Engine::Vec2 at;   // share of the picture, from its lower left corner
  std::string held;  // by what: " (ice, bundle of 3)"; empty for what is no person
};

class Observer {
 public:
  struct Rule {
    const char* name;
    float seconds;  // for which it has to hold without a break
  };

  explicit Observer(std::function<void(const Finding&)> tell) : tell_(std::move(tell)) {}
  void Look(float time);  // after every frame

 private:
  using Person = Doduva::Bola::RagdollBindable;
  struct Memory {  // of a person
    Engine::Vec3 hips{}, head{}, restsAt{};
    bool inPicture = false, wasRoped = false;
    float boundAt = 0;  // s of the run; 0: not yet
  };

  void WatchPlace(Person& person, Memory& memory);
  void WatchPerson(Person& person, Memory& memory);
  void WatchRopes();
  void WatchMovers();
  void WatchEnd();
  void FindTouching();

  bool IsRopeLost(const Person& person, Memory& memory) const;
  bool IsHiddenInRope(const Person& person) const;
  bool StandsBound(const Person& person, const Memory& memory) const;
  bool HangsInTheAir(const Person& person, Memory& memory) const;

  // Tells of it once, when it has held for as long as its rule says.
  void Judge(const Rule& rule, bool holds, const Engine::Component& subject, Engine::Vec3 place,
             const Person* person = nullptr);
  std::string HeldBy(const Person& person) const;

  std::function<void(const Finding&)> tell_;
  float time_ = 0;  // s of the run
  int frame_ = 0;
  std::vector<Person*> people_;
  std::vector<WoundRope> ropes_;
  Movers movers_;
  std::map<const Person*, std::vector<const Person*>> touching_;  // null: something that is no person
  std::map<Engine::Ref<Person>, Memory> memories_;
  std::map<std::pair<const Rule*, int>, float> since_;
  std::set<std::pair<const Rule*, int>> told_;
};
