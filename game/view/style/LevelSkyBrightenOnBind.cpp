/*
 * Counts the bound events of the targets in its level and, at the required count, fades sky,
 * ambient light and ground to brighter colours. The start values are captured at that moment, and
 * the fade works on copies of the materials, so that the shared originals keep their colours.
 * OnFrame then blends from the captured values until the time is up. OnDestroy puts back what
 * still shows this component's work.
 */
#include "game/view/style/LevelSkyBrightenOnBind.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/levels/Level.h"
#include "game/throw/targets/IBindable.h"
#include "game/view/style/VisualStyleManager.h"

namespace Doduva {

COMPONENT(LevelSkyBrightenOnBind);

namespace {
constexpr const char *SkyTop = "_Color1", *SkyHorizon = "_Color2";
constexpr const char *GroundInner = "_InnerColor", *GroundOuter = "_OuterColor";
}  // namespace

void LevelSkyBrightenOnBind::OnStart() {
  const Level* level = Owner().InParents<Level>(Search::IncludeInactive);
  // Outside a level, the whole tree that the object stands in is searched.
  const SceneObject& root = level ? level->Owner() : Owner().Root();
  for (Bola::IBindable* target : root.AllInChildren<Bola::IBindable>()) {
    target->BoundEvent().Add(this, &LevelSkyBrightenOnBind::HandleBound);
    subscribed_.push_back(target);
  }
}

void LevelSkyBrightenOnBind::HandleBound() {
  // The order matters: once triggered nothing is counted, and the sky is captured at the required
  // count at the earliest. If that fails, triggered_ stays false and the next bound target tries
  // again.
  if (triggered_ || ++boundCount_ < std::max(requiredBoundCount, 1) || !CaptureSky()) return;
  CaptureGround();
  triggered_ = brightening_ = true;
  StopListening();
}

// Runs at the trigger and again in OnDestroy; the emptied list makes the second run do nothing.
// Targets that are gone by then are skipped.
void LevelSkyBrightenOnBind::StopListening() {
  for (const auto& target : subscribed_)
    if (target) target->BoundEvent().Remove(this);
  subscribed_.clear();
}

LevelSkyBrightenOnBind::Brightened LevelSkyBrightenOnBind::MakeCopy(const std::shared_ptr<Material>& original,
                                                                    const char* first, const char* second) {
  auto copy = original->Copy();
  copy->name = original->name + " (Runtime Brighten)";
  return {std::move(copy), original, original->GetColor(first), original->GetColor(second)};
}

bool LevelSkyBrightenOnBind::CaptureSky() {
  const std::shared_ptr<Material> sky = Look().sky;
  if (!sky) return Log::Warning("[LevelSkyBrightenOnBind] Skybox が無いので明転しない", this), false;
  if (!sky->Has(SkyTop) || !sky->Has(SkyHorizon)) {
    Log::Warning(
        fmt::format(
            "[LevelSkyBrightenOnBind] Skybox '{}' に _Color1/_Color2 が無い（Skybox/Gradient Skybox 前提）。明転しない",
            sky->name),
        this);
    return false;
  }
  // Taken before the first frame of the fade writes to it, since both the blend and the way back
  // start from this value.
  originalAmbient_ = Look().ambientSky;
  sky_ = MakeCopy(sky, SkyTop, SkyHorizon);
  Look().sky = sky_.copy;
  return true;
}

// The ground is optional: without a renderer or the two colours, ground_ stays empty and the sky
// brightens alone.
void LevelSkyBrightenOnBind::CaptureGround() {
  const auto material = groundRenderer ? groundRenderer->FirstMaterial() : nullptr;
  if (!material || !material->Has(GroundInner) || !material->Has(GroundOuter)) return;
  ground_ = MakeCopy(material, GroundInner, GroundOuter);
  groundRenderer->SetMaterial(ground_.copy);
}

float LevelSkyBrightenOnBind::EvaluateBrighten01(float elapsed, float duration) {
  // A duration of 0 or less ends the fade in its first frame and avoids a division by zero.
  return duration <= 0 ? 1 : SmoothStep01(elapsed / duration);
}

void LevelSkyBrightenOnBind::OnFrame() {
  if (!brightening_) return;
  elapsed_ += Time::Delta();
  const float t = EvaluateBrighten01(elapsed_, brightenSeconds);
  // Blends from the captured colour, not from the one of the last frame, so the result depends on
  // the elapsed time and not on the frame rate.
  sky_.copy->SetColor(SkyTop, Lerp(sky_.first, skyTopColor, t));
  sky_.copy->SetColor(SkyHorizon, Lerp(sky_.second, skyHorizonColor, t));
  if (alsoRaiseAmbient) {
    Look().ambientSky = Lerp(originalAmbient_, ambientTarget, t);
    // A later ApplyAmbient raises the count, and OnDestroy then sees that the ambient light is no
    // longer this component's.
    ambientRevisionAtLastWrite_ = VisualStyleManager::AmbientRevision();
  }
  if (ground_.copy) {
    ground_.copy->SetColor(GroundInner, Lerp(ground_.first, groundInnerTarget, t));
    ground_.copy->SetColor(GroundOuter, Lerp(ground_.second, groundOuterTarget, t));
  }
  // Cleared after the writes, so the frame that reaches 1 still sets the full target colours.
  brightening_ = t < 1;
}

// What a visual style has changed since then stays.
void LevelSkyBrightenOnBind::OnDestroy() {
  StopListening();
  if (ground_.copy && groundRenderer && groundRenderer->FirstMaterial() == ground_.copy)
    groundRenderer->SetMaterial(ground_.original);
  // Without a sky copy it never triggered, and originalAmbient_ holds nothing worth putting back.
  if (!sky_.copy) return;
  if (Look().sky == sky_.copy) Look().sky = sky_.original;
  if (alsoRaiseAmbient && ambientRevisionAtLastWrite_ == VisualStyleManager::AmbientRevision())
    Look().ambientSky = originalAmbient_;
}

}  // namespace Doduva
