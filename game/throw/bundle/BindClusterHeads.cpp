// Faces are what the player has thrown for: in a bundle necks lean apart, so that no head stands inside another.
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

void BindCluster::LeanHeadsApart() const {
  constexpr float radius = 0.19f;                 // m, with hair
  constexpr float stiffness = 900, damping = 15;  // 1/s², 1/s
  struct Head {
    Rigidbody* body;
    float radius;
  };
  std::vector<Head> heads;
  for (const RagdollBindable* person : People()) {
    if (!person->HasParts()) continue;
    Rigidbody& body = *person->controller->Part(RagdollBindable::PartId::Head)->body;
    if (!body.IsKinematic()) heads.push_back({&body, radius * person->BindScale()});
  }
  for (std::size_t one = 0; one < heads.size(); ++one)
    for (std::size_t other = 0; other < one; ++other) {
      Rigidbody &a = *heads[one].body, &b = *heads[other].body;
      const Vec3 between = a.WorldCenterOfMass() - b.WorldCenterOfMass();
      const float inside = heads[one].radius + heads[other].radius - Length(between);
      if (inside <= 0) continue;
      const Vec3 apart = DirectionOr(between, Right);
      const float speed = Dot(a.Velocity() - b.Velocity(), apart);
      const Vec3 force = apart * (std::max(stiffness * inside - damping * speed, 0.0f) * std::min(a.Mass(), b.Mass()));
      a.AddForce(force);
      b.AddForce(-force);
    }
}

}  // namespace Doduva::Bola
