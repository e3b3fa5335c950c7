// Somebody bound alone.
#pragma once

#include "game/elements/fire/burning/BurnBounceSequence.h"
#include "game/people/bound/BoundPerson.h"
#include "game/people/face/choice/FaceEmotionTags.h"
#include "game/people/face/reactions/DamageFace.h"

namespace Doduva::Bola {

class RagdollBurnBounceSequence : public BurnBounceSequence {
 public:
  bool Begin(const Element& definition);  // at the bind, or later; in place of the hop that comes with every bind

 private:
  std::optional<Motion> Measure() const override;
  void Launch(float upSpeed, Vec3 push) override;
  void StopRising() override;
  void SlowDown(float keep) override;
  void OnDone() override { face_.End(); }
  template <class Change>
  void ChangeVelocities(Change change) const;

  BoundPerson person_;
  DamageFace face_{FaceEmotionTags::DamageFire};
};

}  // namespace Doduva::Bola
