// The two weights of a bola: what they are made of, their trails in flight, their glow once somebody is wrapped up.
#pragma once

#include <array>
#include <memory>

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Material;
class MeshRenderer;
class SceneObject;
class TrailRenderer;
}  // namespace Engine

namespace Doduva::Bola {

class BolaLook;
struct WeightTuning;

class BolaWeights {
 public:
  struct Weight {
    Ref<SceneObject> object;
    Ref<MeshRenderer> renderer;
    Ref<TrailRenderer> trail;  // null without trails
  };

  BolaWeights(SceneObject& bola, const WeightTuning& tuning);

  const std::array<Weight, 2>& Both() const { return weights_; }
  void Place(Vec3 a, Vec3 b);
  void SetScale(float scale);  // beside their usual size
  float Scale() const { return scale_; }
  float Radius() const;  // m
  void EndTrails();
  void DrawPlainly();  // with fewer triangles, for those that lie about

  void SetMaterial(std::shared_ptr<Material> material);  // null: the one that they have
  void SetLook(const BolaLook* look) { look_ = look; }   // of a special bola; seen from the next change on
  void StartGlow();
  void Tick();  // every frame

 private:
  Weight Create(SceneObject& bola, const char* name) const;
  Ref<TrailRenderer> AddTrail(SceneObject& weight) const;

  void RefreshColors();
  void ShineOnly();
  void WriteColor(const Weight& weight, Color albedo, Color channel, bool needsBlock) const;
  Color RestingColor(Color channelBase) const;
  Color GlowingColor(Color channelBase, Color rest) const;
  float Wave01(float u) const;

  const WeightTuning& tuning_;
  const BolaLook* look_ = nullptr;
  std::array<Weight, 2> weights_;
  float scale_ = 1;

  Color baseColor_;
  Color baseEmission_{0, 0, 0, 1};
  bool usesEmission_ = false;  // the glow lies on the emission of a material that has one, else on its colour

  bool isGlowing_ = false;
  bool hasSettled_ = false;                     // the glow has ended on a colour of its own
  float glowTime_ = 0;                          // real seconds
  const float glowPhase01_, glowFrequencyMul_;  // no two bolas glow in time
};

}  // namespace Doduva::Bola
