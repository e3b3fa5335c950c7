// A thing that a magnet pulls, and that sticks to it. Metal in somebody's hand is waited for.
#pragma once

#include "engine/core/Object.h"
#include "game/elements/magnet/MagnetTarget.h"

namespace Engine {
class Collider;
}

namespace Doduva::Bola {

class MagneticMetal;

class MagnetThing : public MagnetTarget {
 public:
  explicit MagnetThing(MagneticMetal& metal);
  explicit MagnetThing(Rigidbody& body);

  void Step(const MagnetPull& pull) override;
  std::optional<Vec3> Position() const override;
  bool IsPulled() const override { return isPulled_ && !IsSettled(); }
  const MagneticMetal* Metal() const { return metal_.get(); }  // null when it isn't known as such

 private:
  Rigidbody* FreeBody() const;
  static bool HasReached(const Rigidbody& body, const MagnetPull& pull);
  void Draw(Rigidbody& body, const MagnetPull& pull);
  static void Weld(Rigidbody& body, const MagnetPull& pull);
  static void IgnoreFromNowOn(Rigidbody& body);

  // ---- How it turns on its way
  void FindTumbleCollider(const Rigidbody& body, float magnetizationScale);
  Vec3 PullPoint(const Rigidbody& body, const MagnetPull& pull);

  Ref<MagneticMetal> metal_;
  Ref<Rigidbody> body_;
  bool isPulled_ = false;
  bool isMeasured_ = false;
  Ref<Collider> collider_;  // whose nearest side goes first; null: it doesn't turn
  Vec3 magnetization_{};    // m off it, in the body's space
};

}  // namespace Doduva::Bola
