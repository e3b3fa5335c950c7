// Somebody whom a magnet pulls. They scream until they are there, and count as bound then, or when time is up; the
// magnet holds them a little longer, or they would fly past it.
#pragma once

#include "engine/core/Object.h"
#include "game/elements/magnet/MagnetTarget.h"
#include "game/people/face/choice/FaceEmotionTags.h"
#include "game/people/face/reactions/DamageFace.h"

namespace Engine {
class Component;
}
namespace Doduva::Bola {

class RagdollBindable;

class MagnetPerson : public MagnetTarget {
 public:
  // Screams so many seconds after it is pulled.
  MagnetPerson(const Component& magnet, RagdollBindable& person, float firstScream);
  ~MagnetPerson() override { face_.End(); }

  void Step(const MagnetPull& pull) override;
  void LetGo();
  std::optional<Vec3> Position() const override;
  const RagdollBindable* Person() const { return person_.get(); }
  bool IsCaptured() const { return isCaptured_; }

 private:
  void LoseFooting(Vec3 center);
  void Topple(Vec3 toMagnet);
  Vec3 Goal(Vec3 center, const Rigidbody& hips) const;
  void Scream(const BolaElementDefinition& element);
  void Capture();

  const Component& magnet_;  // to which this belongs
  Ref<RagdollBindable> person_;
  DamageFace face_{FaceEmotionTags::DamageMagnet};
  float nextScream_;  // at that many seconds of pull
  bool isCaptured_ = false;
};

}  // namespace Doduva::Bola
