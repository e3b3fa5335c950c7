// Whom a robot vacuum drags along: it has swallowed a weight of the rope that binds them, and pulls at it.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/picture/Material.h"
#include "game/Names.h"
#include "game/gimmicks/PhysicsRope.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {
class BolaView;
}

namespace Doduva {

class RobotVacuum;

struct LeashSettings {
  float captureRadius = 0.55f;              // m from the nozzle, over the floor, to a weight
  float captureMaxHeight = 0.6f;            // m above the floor
  float leashLength = 1.1f;                 // m
  std::shared_ptr<Material> leashMaterial;  // that of the bola's rope unless set
  float leashWidth = 0.035f;                // m
  int maxLeashes = 4;
  FIELDS(captureRadius, captureMaxHeight, leashLength, leashMaterial, leashWidth, maxLeashes)
};

class VacuumLeashes {
 public:
  using Person = Bola::RagdollBindable;

  explicit VacuumLeashes(RobotVacuum& vacuum) : vacuum_(vacuum) {}

  int Count() const { return static_cast<int>(tethers_.size()); }
  bool Any() const { return !tethers_.empty(); }
  bool HasRoom() const;
  bool IsLeashing(const Person* person) const;
  bool MayLeash(const Person& person) const;  // bound alone, not frozen, and on nobody's leash
  std::vector<Person*> People() const;

  bool TryCapture();  // the nearest weight that lies at its nozzle
  void LetGoOfFrozen();
  bool HoldsBack(Vec3 heading) const;  // somebody has caught on something
  Vec3 Middle() const;                 // of those whom it drags

  struct Weight {
    Ref<SceneObject> object;
    Ref<Bola::BolaView> bola;
    float distance = Infinity;  // m over the floor
  };
  Weight NearestFloorWeight(Person& person, float most = Infinity) const;  // of the ropes that bind him

 private:
  struct Tether {
    Ref<Person> person;
    Ref<PhysicsRope> rope;
    Ref<SceneObject> weight, swallowed;
  };
  void Capture(Person& person, const Weight& weight);
  SceneObject* ShowSwallowed(const SceneObject& weight) const;
  static void Hide(const SceneObject& weight, bool hide);

  RobotVacuum& vacuum_;
  std::vector<Tether> tethers_;  // in the order in which it took them
};

}  // namespace Doduva
