// The drag line of a bola of wind: streaks wind round it, and a dark ball with a turning spiral stands at each end.
#pragma once

#include "game/elements/wind/WindGlowLayer.h"
#include "game/throw/stroke/IStrokePreview.h"

namespace Doduva::Bola {

class WindDragPreview : public IStrokePreview {
 public:
  WindDragPreview(SceneObject& parent, std::shared_ptr<const BolaWindLookProfile> look);
  void Show(Vec3 start, Vec3 end, float lineWidth) override;

 private:
  void AddLine(Vec3 start, Vec3 end, float width);
  void AddOrb(Vec3 center, float radius, float rotation);

  std::shared_ptr<const BolaWindLookProfile> look_;
  WindGlowLayer back_, front_;  // of the line
};

}  // namespace Doduva::Bola
