// What other subsystems do around strokes, throws and binds. Whoever does it puts itself in once, when the program
// loads; what nobody does stays undone.
//
//   static const bool hooked = [] { return BolaHooks::Get().shotLaunched = &BolaElementGrant::NotifyShotLaunched, true; }();
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Event.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/flow/DrawCameraFxMode.h"

namespace Engine {
class Component;
class Material;
class SceneObject;
}  // namespace Engine
namespace Doduva {
class Level;
class LevelTable;
class PlayData;
}  // namespace Doduva

namespace Doduva::Bola {

class BolaConfig;
class BolaElementDefinition;
class BolaElementGrantPolicy;
class BolaLookProfile;
class BolaView;
class IBindable;
class IStrokePreview;
class LineDrawer;

struct BolaHooks {
  using Element = std::shared_ptr<BolaElementDefinition>;

  // ---- game/elements ----
  std::function<Element(const BolaElementGrantPolicy* policy, Element fallback)> peekNextShot;  // the fallback without it
  std::function<void()> shotLaunched;
  std::function<void()> targetBound;  // one that counts
  std::function<std::shared_ptr<BolaLookProfile>(const BolaElementDefinition&, const Level*, const LevelTable*)> resolveElementLook;
  std::function<void(BolaView& bola, const BolaElementDefinition& element, const Level*)> giveLooks;  // before it gets the element
  std::function<void(Component& launcher, const Level*, const BolaConfig&)> publishElementLighting;  // for this throw's effects
  // The one for this look, below the drag line's object: made when first needed, then kept. Null: it has none.
  std::function<IStrokePreview*(const std::shared_ptr<BolaLookProfile>& look, LineDrawer& drawer)> strokePreview;
  struct MagnetLine {
    std::shared_ptr<Material> material;  // null: the line keeps its own
    float widthScale = 1;                // 0.1..1
  };
  std::function<std::optional<MagnetLine>(LineDrawer& drawer, const BolaElementDefinition* element)> magnetStroke;  // none: no magnet
  std::function<bool(const SceneObject& person)> isSlipping;  // lies after a slip, or is getting up from it

  // ---- game/ui ----
  std::function<Element(const BolaConfig&, const PlayData&)> peekArmedElement;
  std::function<bool(const BolaConfig&, PlayData&)> consumeArmedElement;  // false: none left
  std::function<void(const Level*)> earnBind;                             // the currency

  // ---- game/faces ----
  std::function<void(IBindable& target)> allyBound;
  std::function<void(SceneObject& person)> showHurtFace;

  // ---- game/binding ----
  std::function<void(SceneObject& person)> dropLimp;
  std::function<void(SceneObject& person)> showBoundTint;
  std::function<SceneObject*(SceneObject& person, const BolaConfig&, SceneObject& parent)> attachStars;  // over the head; null: none

  // ---- game/presentation ----
  std::function<void(Level&)> applyVisualStyle;
  std::function<void(Component& target)> keepBright;  // over the drag dim, with an outline
  std::vector<std::function<void(Level&)>> levelStarted;  // speech, footsteps, ambience, splashes: each by its own key

  // While the player draws. Ramps are real seconds.
  std::function<void(float scale, float ramp)> slowDown;
  std::function<void(float fovDelta, float vignetteAlpha, float rampIn, float rampOut)> emphasize;
  std::function<void(bool on, float alpha, Color color, float widthPx1080, float depthBias)> setOutline;
  std::function<void(float amount, Color color, float rampIn, float rampOut)> dim;
  std::function<void(const BolaConfig&, DrawCameraFxMode mode)> leanCamera;
  std::function<void(Vec2 screenPoint)> aimCamera;
  std::function<float()> cameraTrackOffset;  // m that it has slid sideways
  std::function<void()> endDrawEffects;      // all of them

  static PerRun<Event<>> CameraPoseFinalized;  // raised by the camera rig, once a frame

  static BolaHooks& Get();
};

}  // namespace Doduva::Bola
