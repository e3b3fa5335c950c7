// Draws in what stands off a bound body. Ropes are laid on a person as it was at the bind and follow its trunk; but
// knees stretch, legs kick, and what lay round them would hang in the air. What has sunk into clothes comes out again.
#pragma once

#include <span>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/people/shape/NearestPart.h"
#include "game/throw/targets/IRopedPerson.h"

namespace Engine {
class Collider;
}

namespace Doduva::Bola {

class IClusterBindMember;
class SeenBody;

struct BodyShape {  // a part of a body
  BodyShape(const Collider& collider, const Pose& drawn, const Pose& simulated, float clothes = 0);
  Vec3 ClosestTo(Vec3 point) const;

  const Collider* collider;
  Pose drawn, simulated;  // between two physics steps it is drawn where it hasn't come to yet
  Vec3 centre;            // of a sphere round it, as drawn
  float radius;
  float clothes;  // m that they and a rope on them stand off it
};

class TautCoil {
 public:
  std::vector<BodyShape> body;  // as it is in this frame

  // share: 0..1 of what it stands off the clothes that goes. With an axis every point beside the body keeps its place
  // along it, so that turns which lie side by side don't cross.
  void Draw(std::span<Vec3> coil, float share, Vec3 axis = Vec3(0));

  // The same onto these targets. The rope of a prop alone stays where it is.
  template <class Members>
  void DrawOnto(const Members& members, std::span<Vec3> coil, float share, Vec3 axis = Vec3(0)) {
    body.clear();
    seen_.clear();
    for (const auto& member : members) {
      auto* person = dynamic_cast<IRopedPerson*>(member.get());
      if (person) person->AddBodyShapes(body);
      if (SeenBody* seen = person ? person->Seen() : nullptr) seen_.push_back(seen);
    }
    if (body.empty()) return;
    for (const auto& member : members)
      if (member && !dynamic_cast<IRopedPerson*>(member.get()))
        AddThing(dynamic_cast<IClusterBindMember*>(member.get()));
    Draw(coil, share, axis);
    LayOnClothes(coil, share);
  }

 private:
  struct Way {
    Vec3 toBody{};
    float clothes = 0;  // m at its end
  };
  Way WayToBody(Vec3 point);
  void AddThing(IClusterBindMember* thing);
  void LayOnClothes(std::span<Vec3> coil, float share);
  Vec3 WayOntoClothes(std::size_t i, float seconds) const;

  std::vector<Vec3> shifts_;
  std::vector<Vec3> moves_, laid_;  // of every second point, onto the clothes; where it then lies
  std::vector<Vec3> drawnMoves_;    // go after them calmly
  std::vector<SeenBody*> seen_;     // in this frame
  NearestPart nearest_;             // of the body
  bool isOddFrame_ = false;
};

}  // namespace Doduva::Bola
