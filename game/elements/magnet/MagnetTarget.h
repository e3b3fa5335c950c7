// Something that a magnet pulls. It settles once the magnet has it, or has given up.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::Bola {

class BolaElementDefinition;
class IClusterBindMember;
class MagnetPullTumbleProfile;

struct MagnetPull {   // in one physics step
  Vec3 center{};      // of the magnet
  Rigidbody& anchor;  // stays there; what sticks is joined to it
  std::shared_ptr<BolaElementDefinition> element;
  std::shared_ptr<const MagnetPullTumbleProfile> tumble;  // null: things don't turn
  std::vector<IClusterBindMember*>& heap;                 // who is there already; those who carry the magnet first
};

class MagnetTarget {
 public:
  virtual ~MagnetTarget() = default;
  virtual void Step(const MagnetPull& pull) = 0;     // until it has settled
  virtual std::optional<Vec3> Position() const = 0;  // none once it is gone
  virtual bool IsPulled() const { return !isSettled_; }
  bool IsSettled() const { return isSettled_; }

 protected:
  void Settle() { isSettled_ = true; }
  bool Tire(const MagnetPull& pull);  // true once it has been pulled for too long

  float elapsed_ = 0;  // s that it has been pulled

 private:
  bool isSettled_ = false;
};

}  // namespace Doduva::Bola
