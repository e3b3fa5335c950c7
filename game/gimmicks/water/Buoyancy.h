// Beside a WaterBody: who is bound, or was thrown into it, doesn't drown. They come up again and stay there, head above
// the water, shivering where it is cold; and ice floats, with whoever is in it.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/water/WaterBody.h"

namespace Doduva::ActiveRagdoll {
struct RagdollPart;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class Buoyancy : public Component {
 public:
  using Companions = With<WaterBody>;
  static constexpr bool Single = true;

  float shiverHz = 0;      // 0: the water is warm
  bool headFirst = false;  // they stay as they dived in: only their feet look out
  FIELDS(shiverHz, headFirst)

  void OnPhysicsStep() override;

 private:
  void FindSwimmers();
  void FindIce();
  enum Posture { Upright, OnBack, HeadFirst };
  Posture PostureOf(const Bola::RagdollBindable& person) const;
  static void Lift(const ActiveRagdoll::RagdollPart& part, float surfaceY, Posture posture);
  static void TurnFaceUp(const Bola::RagdollBindable& person);
  static void Float(Rigidbody& ice, float surfaceY);

  std::vector<Ref<Bola::RagdollBindable>> swimmers_;
  std::vector<Ref<Rigidbody>> ice_;
  float nextSearchTime_ = 0;  // s of game time
};

}  // namespace Doduva
