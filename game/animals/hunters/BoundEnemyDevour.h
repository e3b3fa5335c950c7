// Lets an animal eat somebody who is bound. The animal calls BeginDevour once, and UpdateDevourPoint in every step, so
// that he goes where its mouth is. Those in his bundle are eaten with him.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/Morsel.h"

namespace Doduva {

class BoundEnemyDevour : public Component, public ShrinkSettings {
 public:
  static constexpr bool Single = true;
  enum class Phase { Idle, Shrinking, Done };

  float defaultShrinkSeconds = 0.5f;  // when the animal names no time
  FIELDS_AFTER(ShrinkSettings, defaultShrinkSeconds)

  bool IsDevourStarted() const { return phase_ != Phase::Idle; }
  bool IsDevoured() const { return phase_ == Phase::Done; }  // for good: he can't be seen any more

  void BeginDevour(Vec3 mouthWorldPoint, float seconds);  // 0: the default time; only the first call counts
  void UpdateDevourPoint(Vec3 mouthWorldPoint);
  void MarkDevouredByDriver(Vec3 mouthWorldPoint, float seconds);  // him alone, whatever his bundle

  void OnCreate() override;
  void OnFrame() override;

 private:
  void Advance(float dt);

  Phase phase_ = Phase::Idle;
  Morsel morsel_;
  std::vector<Ref<BoundEnemyDevour>> bundle_;  // those who are eaten with him
};

}  // namespace Doduva
