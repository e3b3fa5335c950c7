// Bends a bound coil along with the body it lies on.
//
// At the bind a smooth line is drawn through a few points of the body, and every point of the coil remembers its place
// beside it. After every frame line and coil are built anew. Points that must stick to certain bones are tied to them.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/rope/coil/CylinderSurface.h"
#include "game/throw/targets/ICoilFollowSource.h"

namespace Doduva::Bola {

class CoilFollower {
 public:
  using BonePoseProvider = std::function<std::optional<Pose>(int bone)>;  // world; none: gone for the moment

  static constexpr int StationsPerSegment = 8;
  static constexpr float AxisToleranceDeg = 60;  // between the body and the axis of the wrap
  static constexpr float MinChordLength = 0.5f;  // m from the first point of the body to the last

  // The two places where the loose ends leave the coil, or where the weights hang.
  struct Ends {
    Vec3 a{}, b{};
  };

  // False for a body that is too short, lies across the wrap's axis, or is folded up along it. Then only points that
  // are tied to bones move.
  bool TryBake(std::shared_ptr<ICoilFollowSource> source, const Sim::CylinderSurface& surface,
               std::span<const Vec3> coil, Ends ends);
  // Lays the coil onto the body as it is now; none once the body is gone. recenterWeight: 0..1 of the way from the
  // wrap's axis onto the body; radialCinch: metres nearer to it.
  std::optional<Ends> TryUpdate(float recenterWeight, float radialCinch = 0);

  std::vector<Vec3>& Positions() { return positions_; }  // of the last update, world
  int Count() const { return static_cast<int>(positions_.size()); }

  // Points that move with up to `influences` bones each, −1 for none; returns how many do. The coil is the baked one.
  int SkinVertices(BonePoseProvider provider, std::span<const int> bones, std::span<const float> weights,
                   int influences, std::span<const Vec3> coil);
  int SkinnedCount() const { return skinnedCount_; }

  // Points that slide onto a place fixed to a bone, as attachBlend goes from 0 to 1. They win over skinned ones.
  // Without targets they stay where they are on it.
  int AttachVertices(BonePoseProvider provider, std::span<const int> boneOf, std::span<const Vec3> coil,
                     std::span<const Vec3> targets = {});
  int AttachedBoneOf(int vertex) const;  // −1: none
  int AttachedCount() const { return attachedCount_; }
  float attachBlend = 1;

 private:
  static constexpr int MaxStations = (ICoilFollowSource::MaxNodes - 1) * StationsPerSegment + 1;

  struct Station {  // on the line along the body
    Vec3 position{}, tangent{}, normal{};
  };
  struct Frame {
    Vec3 position{}, tangent{}, normal{}, binormal{};
    Vec3 ToLocal(Vec3 offset) const { return {Dot(offset, tangent), Dot(offset, normal), Dot(offset, binormal)}; }
    Vec3 ToWorld(Vec3 local) const { return tangent * local.x + normal * local.y + binormal * local.z; }
  };
  struct VertexParam {  // of a coil point beside the line
    int station = 0;
    float share = 0;       // 0..1 to the next station
    Vec3 offset{};         // in the frame there
    Vec3 recenterDelta{};  // from the line to the wrap's axis, in the same frame
  };
  struct Axis {  // of the wrap, running the way the body's points do
    Vec3 base{}, direction{};
    std::array<float, ICoilFollowSource::MaxNodes> nodeHeights{};
  };
  struct Influence {
    int bone = -1;
    float weight = 0;
    Vec3 local{};
  };
  struct Attachment {
    int bone = -1;
    Vec3 target{}, from{};  // the place on the bone, and whence the point comes to it; in the bone's space
  };

  void BuildStations(Vec3 firstNormalHint);
  void TurnWithBody();
  Frame EvalFrame(int station, float share) const;
  float GlobalParamFromZ(float z, const Axis& axis) const;
  VertexParam ParameterizeVertex(Vec3 point, const Axis& axis) const;
  Vec3 Reconstruct(const VertexParam& place, float recenterWeight, float radialCinch) const;
  void ApplySkinnedVertices();
  void ApplyAttachedVertices();

  std::shared_ptr<ICoilFollowSource> source_;
  std::array<Vec3, ICoilFollowSource::MaxNodes> nodes_{};
  int nodeCount_ = 0;
  std::array<Station, MaxStations> stations_{};
  int stationCount_ = 0;
  int anchorStation_ = 0;  // whose normal turns with the body's roll
  Vec3 rollRefLocal_{};
  float lastRollPhi_ = 0;  // used again when it can't be measured

  std::vector<Vec3> positions_;
  std::vector<VertexParam> vertexParams_;  // of the coil, then of its two ends

  BonePoseProvider skinPose_;
  int skinInfluences_ = 0;
  std::vector<Influence> skin_;  // so many a point; empty: none is skinned
  int skinnedCount_ = 0;

  BonePoseProvider attachPose_;
  std::vector<Attachment> attachments_;  // one a point; empty: none is attached
  int attachedCount_ = 0;
};

}  // namespace Doduva::Bola
