// Who gets a shock on a power line lets go a moment later, falls past the perch and is out. The shock runs along the
// wire from the first, nearest first. Its wire adds it where PowerLineZapDrop is on.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Collider;
}
namespace Doduva::Bola {
class BolaElementDefinition;
class RagdollBindable;
}  // namespace Doduva::Bola

namespace Doduva {

class PowerLineZapDrop : public Component {
 public:
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  using Person = Bola::RagdollBindable;
  static constexpr bool Single = true;

  float chainStepSeconds = 0.15f;      // from one to the next along the wire
  float dropDelaySeconds = 0.5f;       // from the shock
  float pushSpeed = 1.2f;              // m/s toward the viewer
  float upSpeed = 0.4f;                // m/s
  float landedHipsY = 0.7f;            // m in the world: lower ones have landed
  float perchReach = 0.8f;             // m: nearer perches let them pass
  float forfeitTimeoutSeconds = 2.5f;  // for who stays hanging somewhere
  FIELDS(chainStepSeconds, dropDelaySeconds, pushSpeed, upSpeed, landedHipsY, perchReach, forfeitTimeoutSeconds)

  int DroppedCount() const { return droppedCount_; }

  void OnBodyStruck(Person& person, const Element& element, int eventId);  // by the wire
  void OnFrame() override;

 private:
  struct Due {
    Ref<Person> person;
    float time;  // s of game time
    Element element;
    int eventId = 0;
  };
  void StartChain(const Person& first, const Element& element, int eventId);
  void Drop(Person& person);
  void PassPerches(const Person& person) const;

  std::set<Ref<Person>> marked_;  // have had their shock
  std::vector<Due> shocks_, drops_, falling_;
  bool chainStarted_ = false;
  int droppedCount_ = 0;
};

}  // namespace Doduva
