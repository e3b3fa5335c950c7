// A tornado that stands where a bola of wind has missed, or has bound nothing but things. At its end it throws off all
// that it has swept up. When the level is over it lets them drop instead, for the player to see whom he has bound.
#pragma once

#include <span>

#include "game/elements/ground/ElementGroundField.h"
#include "game/elements/wind/WindTornadoField.h"

namespace Doduva {
class Level;
}
namespace Doduva::Bola {

class IBindable;
class WindTornadoLook;

class WindGroundField : public ElementGroundField {
 public:
  static constexpr int Order = 100;  // its forces go over those of the bodies, as other tornadoes' do

  void KeepWrappedInPlace(std::span<const Ref<IBindable>> members);  // only what is round them is swept up
  bool KeepsInPlace(Rigidbody* body) const { return field_.IsExcluded(body); }
  int SweptCount() const { return field_.SweptCount(); }
  int CapturedEnemyCount() const { return field_.CapturedEnemyCount(); }
  float MaxVictimLiftHeight() const { return field_.MaxVictimLiftHeight(); }  // m above the floor

  void OnPhysicsStep() override;

 protected:
  bool TracksBola() const override { return false; }
  bool PerceivedAsHazard() const override { return true; }
  bool HidesMeshesOnFold() const override { return !look_; }  // it breaks up by itself
  void OnSetup(const Element& element) override;
  void OnFold() override;
  void OnDisposed() override;
  void ApplyVisualScale(float /*radiusX*/, float /*radiusZ*/) override {}
  bool Affect(RagdollBindable& /*person*/, Vec3 /*point*/, int /*eventId*/) override { return false; }

 private:
  bool IsLevelOver() const;

  Element element_;
  WindTornadoField field_;
  float elapsed_ = 0;  // s
  Ref<Level> level_;
  Ref<WindTornadoLook> look_;
};

}  // namespace Doduva::Bola
