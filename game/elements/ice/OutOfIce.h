// Somebody stands or lies in a stranger's ice, through which bodies pass: he is thrown out of it, the nearest way where
// neither walls nor other ice are, until he is outside. On people, for as long as that takes.
#pragma once

#include <array>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Collider;
}

namespace Doduva::Bola {

class IceCrystalPresenter;
class RagdollBindable;

class OutOfIce : public Component {
 public:
  static constexpr bool Single = true;

  static bool IsIn(const RagdollBindable& person, const Collider& ice);  // with his hips, his chest or his head

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  using Crystals = std::vector<IceCrystalPresenter*>;
  static constexpr int Ways = 16;  // all round
  struct Way {
    int index = 0;
    Vec3 direction{};  // level, unit
    float length = 0;  // m through the ice
    bool isFree = false;
  };

  bool IsLeftAlone() const;
  bool Passes(const Crystals& around) const;  // the ice flies by, and will have gone before anybody notices
  void ThrowOut(const Crystals& around);
  void GiveWay(const IceCrystalPresenter& crystal) const;
  Way NearestWay() const;
  Way MeasureWay(int index, const Crystals& crystals) const;
  bool IsWayFree(Vec3 direction, float length) const;

  Ref<RagdollBindable> person_;
  std::array<int, Ways> tries_{};
  int throws_ = 0;
  float since_ = 0, nextLook_ = 0;  // s of game time
};

}  // namespace Doduva::Bola
