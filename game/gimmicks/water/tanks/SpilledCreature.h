// A fish or a jellyfish in an aquarium. When that breaks it is washed out: fish flop about on the floor, weaker and
// weaker, jellyfish go splat.
#pragma once

#include <string>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Animator;
class Rigidbody;
}  // namespace Engine

namespace Doduva {

class SpilledCreature : public Component {
 public:
  static constexpr bool Single = true;
  enum class Kind : int { Flop, Splat };

  Kind kind = Kind::Flop;
  float mass = 0.3f;  // kg

  // ---- Fish
  float flopSeconds = 5;
  float flopUpSpeed = 2.2f;        // m/s at first, half of it in the end
  Vec2 flopInterval{0.25f, 0.6f};  // s from hop to hop, longer when it is tired
  float flopAnimSpeed = 3;         // how fast its tail beats meanwhile

  // ---- Jellyfish
  float splatHeight = 0.3f, splatWidth = 1.45f;  // shares of its size once it lies flat
  float splatSeconds = 0.25f;
  float settleSeconds = 1.2f;  // until it stays where it is
  std::string layerName = "Debris";
  FIELDS(kind, mass, flopSeconds, flopUpSpeed, flopInterval, flopAnimSpeed, splatHeight, splatWidth, splatSeconds,
         settleSeconds, layerName)

  void Release(Vec3 velocity);  // m/s
  bool IsReleased() const { return body_ != nullptr; }
  bool HasLanded() const { return landedAt_ >= 0; }

  static float FlopStrength(float since, float seconds);  // 1..0
  static Vec3 SplatScale(float progress, float width, float height);
  static bool IsGround(const Contact& contact);  // and not something that flies itself

  void OnContactBegin(const Contact& contact) override { Feel(contact); }
  void OnContactStay(const Contact& contact) override { Feel(contact); }
  void OnPhysicsStep() override;
  void OnFrame() override;

 private:
  void Feel(const Contact& contact);
  void FitCollider();
  void Flop(float strength);
  float NextPause() const;

  Ref<Rigidbody> body_;  // from its release on
  Ref<Animator> animator_;
  Vec3 baseScale_{1, 1, 1};
  float landedAt_ = -1, nextFlop_ = 0;  // s of game time
  bool isSettled_ = false;
};

}  // namespace Doduva
