// Something to be seen that flies out of a gun, straight on and through everything.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola::Guns {

class GunProfile;

class GunBullet : public Component {
 public:
  void EnsureTrail(const GunProfile& profile);
  void Launch(Vec3 position, Vec3 direction, float speed, float lifetime, float scale);
  void Retire();

  void OnFrame() override;

 private:
  Vec3 velocity_{};      // m/s
  float remaining_ = 0;  // s
};

}  // namespace Doduva::Bola::Guns
