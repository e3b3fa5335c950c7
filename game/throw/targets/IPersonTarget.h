// What throws and drop-outs ask of a person, beyond what they ask of every target.
#pragma once

#include <memory>
#include <optional>

#include "engine/base/Maths.h"
#include "engine/core/Event.h"
#include "game/Names.h"

namespace Doduva::Bola {

namespace Sim {
struct CylinderSurface;
class IVerticalLoopBoneSource;
class VerticalLoopSection;
}  // namespace Sim

class IPersonTarget {
 public:
  using LoopSection = std::shared_ptr<const Sim::VerticalLoopSection>;

  virtual ~IPersonTarget() = default;

  // Cross-sections of the body for ropes that run lengthwise or slanted; null when it has none.
  virtual LoopSection TryBuildVerticalLoopSection(Vec3 wrapAxis, float ropeRadius, std::optional<Vec3> pivot) = 0;
  virtual LoopSection TryBuildTiltBlendFrame(Vec3 drawnAxis, Vec3 fallbackLateral, float ropeRadius) = 0;
  virtual LoopSection TryBuildClusterTiltBlendFrame(const Sim::CylinderSurface& cluster, Vec3 drawnAxis,
                                                    Vec3 fallbackLateral, float ropeRadius) = 0;
  virtual std::shared_ptr<const Sim::IVerticalLoopBoneSource> LoopBones() = 0;  // the limbs that such ropes follow

  virtual bool StandingSupportSuppressed() const = 0;  // can't get up any more
  virtual bool MayDrift() const = 0;                   // neither he nor any of his bundle is being carried off
  virtual Event<>& BindStarted() = 0;                  // a rope begins to wrap the person
};

}  // namespace Doduva::Bola
