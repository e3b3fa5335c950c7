// The drag line of a frozen bola: it freezes toward the finger, shard by shard, and glitters. Gems tumble at its ends.
#pragma once

#include <array>
#include <vector>

#include "game/elements/look/FacingMesh.h"
#include "game/throw/stroke/IStrokePreview.h"

namespace Doduva::Bola {

class BolaIceLookProfile;

class IceDragPreview : public IStrokePreview {
 public:
  IceDragPreview(SceneObject& parent, std::shared_ptr<const BolaIceLookProfile> look);

  void Show(Vec3 start, Vec3 end, float lineWidth) override;
  void DressBall(SceneObject& ball) override;
  Quat BallRotation(Vec3 self, Vec3 other, bool isStart) override;
  static Quat GemTurn(bool isFirst, float degrees);  // each gem tumbles about an axis of its own

 private:
  struct Spark {
    Vec3 position, velocity;
    float age = 0, life = 0;  // s
  };
  struct Stroke {
    Vec3 start, along, side;  // the last two of length 1
    float length = 0, frozen = 0;
    Vec3 At(float distance) const { return start + along * distance; }
  };

  float EndClear() const;  // m that shards and stars leave free at both ends, for the gems
  void AddGlow(const Stroke& stroke);
  void AddStrip(const Stroke& stroke, float width, Color color);
  void AddShards(const Stroke& stroke);
  void AddShard(const Stroke& stroke, Vec3 center, float scale, float whiteness, float bob);
  void AddFront(const Stroke& stroke);
  void TickSparks(const Stroke& stroke, float seconds);
  void AddTwinkles(const Stroke& stroke);
  void AddStar(Vec3 center, Vec3 a, Vec3 b, float size, Color color);

  static constexpr std::size_t MaxShards = 64, MaxSparks = 40, MaxTwinkles = 48;

  std::shared_ptr<const BolaIceLookProfile> look_;
  FacingMesh mesh_;
  float clock_ = 0;                        // s of real time
  float revealed_ = 0;                     // m
  std::array<float, MaxShards> frozenAt_;  // by the clock; −1: not yet
  std::vector<Spark> sparks_;
  float sparksOwed_ = 0;
  int sparksMade_ = 0;
};

}  // namespace Doduva::Bola
