// A jet drives whoever spouts it: they turn like a lawn sprinkler, slide away from it and hop, on a leash round the
// place where it began. Of a bundle that spouts, its first member drives all. Nobody moves before the rope is tied, and
// nobody who is tied to a pillar, dragged by a dog or a fish, or carried off.
#pragma once

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/elements/water/jet/MouthJetProfile.h"

namespace Doduva {
class PictureEdges;
}

namespace Doduva::Bola {

class BindCluster;
class RagdollBindable;

class JetRecoil {
 public:
  static constexpr float RecoilLeashRadius = 1.5f;  // m

  void Begin(const Component& mouth, RagdollBindable* person, const MouthJetProfile& jet);
  // Each physics step: whether they move by themselves. Toward the end they slow down, so that they don't fly off.
  bool Prepare(float dt, float secondsLeft);
  void Drive(Vec3 mouthDirection);  // then this, unless somebody else moves them
  void End();                       // and they struggle as ever
  void PutDown();                   // the same, but they land on their backs

  const BindCluster* Cluster() const { return cluster_.get(); }
  Vec3 BasePosition() const { return base_; }
  float Ramp01() const;
  Vec3 ThrustDirection(Vec3 mouthDirection) const;

  // Along the thrust, unless the leash is taut: then back. 0..1 in length.
  static Vec3 Course(Vec3 thrust, Vec3 position, Vec3 base);
  static float LeashGain(Vec3 position, Vec3 base);  // 0..1 of the thrust, none at the leash's end
  static float HopHeadroom01(float currentY, float baseY, float ceiling);

 private:
  void LetLoose();
  float ThrustSpeed() const;
  Vec3 Slide(Vec3 thrust, Vec3 position) const;  // m/s
  bool LeadsCluster() const;
  void DriveBody(Vec3 thrust) const;
  void DriveCluster(Vec3 thrust) const;

  Ref<const Component> mouth_;
  Ref<RagdollBindable> person_;
  Ref<BindCluster> cluster_;
  Ref<PictureEdges> edges_;
  MouthJetProfile jet_;
  bool isLoose_ = false, isClusterLoose_ = false;
  float elapsed_ = 0, left_ = 0, dt_ = 0;  // s
  Vec3 base_{};                            // where it began
};

}  // namespace Doduva::Bola
