// People who sit on each other's heads, three high or more, and whoever is lowest walks with all the others. Bound or
// knocked over one leaves the tower, and those above him come down a seat; who reaches the ground walks on.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {
class RagdollLocomotionSet;
class RagdollWalker;
}  // namespace Doduva::ActiveRagdoll
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva::Totem {

class EnemyTotemStack : public Component {
 public:
  static constexpr int Order = -10;  // before their bodies follow

  std::vector<Ref<SceneObject>> layerRoots;  // the lowest first; their gaits go on whatever they feel
  float stackHeight = 1.5f;                  // m from seat to seat, where it isn't measured
  bool autoMeasureSeatPitch = true;
  float seatSink = 0.7f;              // 1: sits on top of the head, 0: in its middle
  float headSphereRadius = 0.33f;     // m
  float seatedForwardOffset = 0.05f;  // m ahead of who walks
  float fallGravity = 20;             // m/s²: they come down hard
  std::shared_ptr<ActiveRagdoll::RagdollLocomotionSet> carrierLocomotionSet;  // of whoever comes to walk
  FIELDS(layerRoots, stackHeight, autoMeasureSeatPitch, seatSink, headSphereRadius, seatedForwardOffset, fallGravity,
         carrierLocomotionSet)

  int AliveCount() const;    // who are still in it
  int CarrierIndex() const;  // who walks, or is on his way down to; −1: nobody

  struct Fall {
    float height = 0, speed = 0;  // m, m/s
    bool landed = false;
  };
  static Fall StepFall(Fall from, float target, float gravity, float seconds);
  static float SeatPitch(float headOffsetY, float headRadius, float seatSink, float hipsOffsetY);

  void OnStart() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  struct Layer {
    Ref<Bola::RagdollBindable> person;
    Ref<ActiveRagdoll::RagdollWalker> walker;
    bool isIn = true, walks = false, isBeingWound = false, hasSlidOff = false;
    Fall fall;
  };
  bool Fail(std::string_view why);
  void Leave(Layer& layer);
  void PartFromOthers(const Layer& layer) const;
  void DropIce(Layer& layer) const;
  bool MeasureSeats();  // false in the first frame
  void ReadAnchor(const Layer& walking);
  void Place(Layer& layer, float target);
  float MeasurePitch() const;

  std::vector<Layer> layers_;
  Pose anchor_;      // of who walks
  float pitch_ = 0;  // m; 0: not yet measured
  bool isPosed_ = false;
};

}  // namespace Doduva::Totem
