// Ground that keeps a scorch mark wherever it has burnt: below fires, bounced flames and grass. Where FlammableGround
// is on; the oldest marks go first.
#pragma once

#include <deque>
#include <vector>

#include "engine/core/Component.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"
#include "game/elements/fire/ground/GroundScorchMark.h"
#include "game/elements/ground/ElementGroundField.h"

namespace Doduva {

namespace Bola {
class GrassBurnable;
}

class FlammableGround : public Component {
 public:
  static constexpr bool Single = true;

  Ref<Bola::GroundScorchMark> markPrefab;
  std::vector<Ref<Renderer>> grounds;  // what can be scorched
  int maxMarks = 16;
  float revealSeconds = 1.2f;      // from when its fire has come to rest
  float fieldRadiusScale = 1.05f;  // of a pool of fire; a little more than the flames reach
  float spotRadius = 0.8f;         // m, below a flame that bounced
  float grassRadiusScale = 1.3f;   // of a patch of grass,
  float grassMinRadius = 0.5f;     // m at least
  float boundsMargin = 0.25f;      // m beside a ground that still count as on it
  float boundsYTolerance = 1;      // m above or below it: flames on a post scorch nothing
  FIELDS(markPrefab, grounds, maxMarks, revealSeconds, fieldRadiusScale, spotRadius, grassRadiusScale, grassMinRadius,
         boundsMargin, boundsYTolerance)

  int MarkCount() const { return static_cast<int>(marks_.size()); }
  const Renderer* GroundAt(Vec3 point) const;

  void OnEnable() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  struct Mark {
    Ref<Bola::GroundScorchMark> mark;
    Ref<Bola::ElementGroundField> field;  // whose size and place it follows
    float yaw = 0;                        // degrees
    float reveal = 0;                     // 0..1
  };

  void ScorchBelow(Bola::ElementGroundField& field);
  void ScorchBelow(const Bola::GrassBurnable& grass);
  Mark* Scorch(Vec3 floorPoint, float radius);
  bool Follow(Mark& mark) const;  // false: its fire has come to rest

  std::deque<Mark> marks_;  // the oldest first
};

}  // namespace Doduva
