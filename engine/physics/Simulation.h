// The physical world of the present run and its turns in the frame.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/physics/Contacts.h"
#include "engine/physics/Dynamics.h"
#include "engine/physics/Inside.h"

namespace Engine {

class Simulation {
 public:
  static Simulation& Its();    // the one in play
  static void ChangePlaces();  // with the one that is set aside
  static void BeginRun();
  void Reset();

  std::unique_ptr<Dynamics> world;
  Contacts contacts;
  std::vector<Rigidbody::Inside*> bodies;  // in the world, parents before what lies below them
  std::vector<Collider::Inside*> solids;   // colliders in the world
  std::vector<Joint::Inside*> joints;      // enabled ones, in order of creation
  Vec3 gravity{};
  int serials = 0;
  bool unsorted = false;   // the bodies' order is to be found again
  bool ungrouped = false;  // who is dynamic is, too
  bool changed = false;    // something is to be refreshed
  bool moved = false;      // a step has moved bodies since their rough bounds were taken

  // The bodies that aren't kinematic, and joints that hold one. In a crowd that stands on its animation they are few.
  const std::vector<Rigidbody::Inside*>& Dynamic();
  const std::vector<Joint::Inside*>& Strained();

  bool LayersCollide(int a, int b) const { return layers_[static_cast<std::size_t>(a)] >> b & 1u; }
  void SetLayersCollide(int a, int b, bool collide);

  template <class Inside>
  static void Forget(const Inside& gone) {
    InPlay()->contacts.Forget(gone);
    if (Aside()) Aside()->contacts.Forget(gone);
  }

  void Refresh();  // whatever was changed is in the world as it should be
  void Sync();     // and moved transforms are too

  // Turns in the frame.
  void BeforeStep();
  void TakeWritten();
  void Step(float seconds);
  void ShowPoses(float share);

 private:
  Simulation() { Reset(); }
  static std::unique_ptr<Simulation>&InPlay(), &Aside();
  void Sort();
  void Group();
  void BreakJoints();
  std::vector<Rigidbody::Inside*> dynamic_;
  std::vector<Joint::Inside*> strained_;
  std::array<unsigned, 32> layers_{};
};

}  // namespace Engine
