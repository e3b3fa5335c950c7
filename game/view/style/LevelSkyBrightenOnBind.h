// Day breaks over a night level once enough people are bound: sky, ambient light and ground brighten. With the level it
// all becomes as it was.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Material;
class Renderer;
}  // namespace Engine
namespace Doduva::Bola {
class IBindable;
}

namespace Doduva {

class LevelSkyBrightenOnBind : public Component {
 public:
  static constexpr bool Single = true;

  int requiredBoundCount = 1;  // at least 1
  float brightenSeconds = 1.6f;
  Color skyTopColor = GammaToLinear({0.16f, 0.26f, 0.52f});
  Color skyHorizonColor = GammaToLinear({0.55f, 0.62f, 0.85f});
  bool alsoRaiseAmbient = true;
  Color ambientTarget = GammaToLinear({0.3f, 0.32f, 0.4f});
  Ref<Renderer> groundRenderer;  // an unlit ground would stay black below a bright sky
  Color groundInnerTarget = GammaToLinear({0.34f, 0.34f, 0.38f});
  Color groundOuterTarget = GammaToLinear({0.17f, 0.17f, 0.21f});
  FIELDS(requiredBoundCount, brightenSeconds, skyTopColor, skyHorizonColor, alsoRaiseAmbient, ambientTarget,
         groundRenderer, groundInnerTarget, groundOuterTarget)

  static float EvaluateBrighten01(float elapsed, float duration);

  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  struct Brightened {  // a material of this level's own, and what it stands for
    std::shared_ptr<Material> copy, original;
    Color first, second;  // its colours at the start
  };
  static Brightened MakeCopy(const std::shared_ptr<Material>& original, const char* first, const char* second);

  void HandleBound();
  bool CaptureSky();
  void CaptureGround();
  void StopListening();

  std::vector<Ref<Bola::IBindable>> subscribed_;
  Brightened sky_, ground_;  // empty until it brightens
  Color originalAmbient_;
  int ambientRevisionAtLastWrite_ = -1;
  int boundCount_ = 0;
  float elapsed_ = 0;  // s
  bool brightening_ = false, triggered_ = false;
};

}  // namespace Doduva
