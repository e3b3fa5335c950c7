// What somebody chases and never gets: as soon as he comes near, it is elsewhere. It lets him close in and brace
// himself first when it dwells, and stays once he is bound.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva {

class WaypointCycler : public Component {
 public:
  Ref<SceneObject> follower;    // the person who chases it
  std::vector<Vec3> waypoints;  // m, in its parent's space
  float advanceRadius = 1.3f;   // m over the ground at which he is near
  int startIndex = 0;
  bool randomOrder = false;  // then best to one that is further from him
  Vec2 dwellRange{0, 0};     // s
  FIELDS(follower, waypoints, advanceRadius, startIndex, randomOrder, dwellRange)

  void OnCreate() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  void HandleBound(Bola::IBindable&) { SetEnabled(false); }
  void GoTo(int index);
  void Advance();
  int PickOther() const;
  float DistanceToFollower(Vec3 point) const;

  Ref<SceneObject> probe_;  // where he is
  Ref<Bola::RagdollBindable> chaser_;
  int current_ = 0;
  float dwellTimer_ = 0;  // s
  bool dwelling_ = false;
};

}  // namespace Doduva
