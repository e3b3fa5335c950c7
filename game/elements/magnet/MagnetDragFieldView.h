// The drag line of a magnet: field lines leave its red pole and run into the blue one, with dots of light on them.
#pragma once

#include "game/elements/look/FacingMesh.h"
#include "game/elements/magnet/MagnetFieldLineMath.h"
#include "game/throw/stroke/IStrokePreview.h"

namespace Doduva::Bola {

class BolaMagnetLookProfile;

class MagnetDragFieldView : public IStrokePreview {
 public:
  MagnetDragFieldView(SceneObject& parent, std::shared_ptr<const BolaMagnetLookProfile> look);
  void Show(Vec3 start, Vec3 end, float lineWidth) override;
  Quat BallRotation(Vec3 self, Vec3 other, bool isStart) override;  // their caps look at each other

 private:
  // As far as it stays within so many metres of the middle.
  void AddHalfLine(const MagnetFieldLineMath::HalfLine& line, Vec3 middle, Vec3 axis, Vec3 side, float reach,
                   bool isNorth);

  std::shared_ptr<const BolaMagnetLookProfile> look_;
  FacingMesh mesh_;
  std::vector<MagnetFieldLineMath::HalfLine> lines_;
  float flow_ = 0;  // dots
};

}  // namespace Doduva::Bola
