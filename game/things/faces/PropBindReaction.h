// How a thing with a face takes being bound: it cries out, its head swells, it reddens, and once it is bound it turns
// its head to the player.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/things/BindableProp.h"

namespace Engine {
class AudioClip;
class Renderer;
}  // namespace Engine
namespace Doduva {
class Face;
}

namespace Doduva::Bola {

class PropBindReaction : public Component {
 public:
  using Companions = With<BindableProp>;
  static constexpr int Order = 1400;  // before its eyes

  Ref<SceneObject> head;            // what swells and turns; what the face sits on unless set
  float hitProgress = 0.5f;         // 0..1 of the wrap at which it swells and cries again
  float hitHeadScale = 2;           // to which it swells; 1: it doesn't
  float headScaleDuration = 0.15f;  // s; 0: at once
  bool lookAtCameraOnBound = false;
  float lookTurnSeconds = 0.25f;  // 0: at once
  float maxLookTurnDeg = 180;     // from how its head sat, or it would have its trunk in its face
  std::shared_ptr<AudioClip> bindStartSe, boundSe;
  float volume = 1;
  float pitchJitter = 0.08f;    // 0..0.3, share of the pitch
  float hitRepeatPitch = 1.3f;  // of the second cry
  bool overrideSkinBaseColor = false;
  Color skinBaseColor{0.32f, 0.31f, 0.31f};  // then instead of its material's
  Color skinBoundColor{0.85f, 0.22f, 0.05f};
  std::vector<std::string> skinMaterialNames{"gradient7_URP", "SuitManFaceSkin"};  // what of it reddens
  bool includeEyelids = true;
  bool skipWhenEnemyReskinned = true;  // it keeps its colour where the level's style dresses people itself
  FIELDS(head, hitProgress, hitHeadScale, headScaleDuration, lookAtCameraOnBound, lookTurnSeconds, maxLookTurnDeg,
         bindStartSe, boundSe, volume, pitchJitter, hitRepeatPitch, overrideSkinBaseColor, skinBaseColor,
         skinBoundColor, skinMaterialNames, includeEyelids, skipWhenEnemyReskinned)

  struct Target {
    Ref<Renderer> renderer;
    int slot = -1;  // −1: all of it
    Color from;     // before it reddened
    bool captured = false;
  };
  const std::vector<Target>& Targets() const { return targets_; }

  void OnCreate() override;
  void OnEnable() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  void BuildTargets();
  void AddTarget(Renderer& renderer, int slot);
  bool IsTintAllowed();
  void Tint(float progress01);
  void Cry(const std::shared_ptr<AudioClip>& clip, float pitch) const;
  void HandleBindStarted();
  void HandleBindProgress(float progress01);
  void HandleBindReaction();
  void BeginLookAtCamera();

  Ref<BindableProp> prop_;
  Ref<Face> face_;
  std::vector<Target> targets_;
  bool startVoiced_ = false, hitTriggered_ = false, boundHandled_ = false;
  bool gateEvaluated_ = false, tintSuppressed_ = false;

  struct Look {  // in the head's space
    Quat face;   // looks along the gaze, with the face's up
    Vec3 eyes{};
    Quat start;         // the head's own turn when it began
    float elapsed = 0;  // s
  };
  std::optional<Look> look_;
};

}  // namespace Doduva::Bola
