/*
 * Dresses the drag line for one stroke at a time. Begin clears the last look, picks a line style
 * from the launcher's current element or, without one, from the level, and adds balls if the style
 * has them. While the stroke lasts, RefreshPreviewBalls moves the balls and Tick drives the
 * element's preview. Whatever a stroke adds to the scene stands below one object, which End
 * destroys.
 */
#include "game/throw/stroke/StrokeLook.h"

#include "engine/picture/Renderer.h"
#include "game/elements/look/BolaLookFeature.h"
#include "game/elements/look/BolaLookProfile.h"
#include "game/flow/Main.h"
#include "game/levels/Level.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bola/PlainBolaLookFeature.h"
#include "game/throw/stroke/IStrokePreview.h"

namespace Doduva::Bola {

StrokeLook::StrokeLook(LineDrawer& drawer, LineRenderer& line)
    : drawer_(drawer), line_(&line), baseWidth_(line.width) {}
StrokeLook::~StrokeLook() = default;

void StrokeLook::Begin() {
  End();
  added_ = new SceneObject("DrawPreviewLook", &drawer_.Owner());
  const StrokeLine look = ChooseLine();
  // The line outlasts the stroke, so the drawer's own material is put back when the style brings
  // none.
  if (const auto& material = look.material ? look.material : drawer_.previewMaterial) line_->SetMaterial(material);
  // Scaled from the base width, not the present one, so that strokes don't add up: after 0.5 a
  // scale of 1 gives the full width again.
  line_->width = baseWidth_ * Clamp(look.widthScale, 0.1f, 1.0f);
  line_->texture = look.tiled ? LineTexture::Tile : LineTexture::Stretch;
  if (look.ballScale > 0) AddBalls(look);
}

StrokeLine StrokeLook::ChooseLine() {
  const auto element = drawer_.launcher ? drawer_.launcher->CurrentElement() : nullptr;
  const Level* level = drawer_.Owner().InParents<Level>(Search::IncludeInactive);
  if (!element) {
    const auto plain = PlainBolaLookFeature::Resolve(level, Main::CurrentLevelTable());
    return plain ? plain->Line() : StrokeLine();
  }
  const auto look = BolaLookFeature::Make({element, level, Main::CurrentLevelTable()});
  // Made before Begin adds the balls, because AddBalls lets the preview dress them.
  preview_ = look->MakePreview(*added_);
  return look->Line();
}

void StrokeLook::AddBalls(const StrokeLine& look) {
  for (const std::size_t i : {0, 1}) {
    auto& ball = (new SceneObject(i == 0 ? "DrawPreviewBallA" : "DrawPreviewBallB", added_.get()))->Add<MeshRenderer>();
    ball.mesh = Mesh::Sphere();
    ball.castShadows = ball.receiveShadows = false;
    ball.renderLayers |= RenderLayer::Undimmed;
    if (look.balls[i])
      ball.SetMaterial(look.balls[i]);
    else if (drawer_.launcher && drawer_.launcher->weightMaterial)
      ball.SetMaterial(drawer_.launcher->weightMaterial);
    ball.Owner().SetLocalScale(look.ballScale);
    if (preview_) preview_->DressBall(ball.Owner());
    balls_[i] = &ball.Owner();
  }
}

void StrokeLook::RefreshPreviewBalls(const LineDrawer::Stroke& stroke) {
  for (const std::size_t i : {0, 1}) {
    if (!balls_[i]) continue;
    const bool isStart = i == 0;
    const Vec3 self = isStart ? stroke.start : stroke.end, other = isStart ? stroke.end : stroke.start;
    balls_[i]->SetPosition(self);
    balls_[i]->SetLocalRotation(preview_ ? preview_->BallRotation(self, other, isStart) : Quat());
  }
}

void StrokeLook::Tick(const LineDrawer::Stroke& stroke) {
  if (preview_) preview_->Show(stroke.start, stroke.end, line_->width);
}

void StrokeLook::End() {
  // The preview goes before the object below which its parts stand. Both steps do nothing when
  // there is no look, so End may be called repeatedly.
  preview_.reset();
  if (added_) DestroyNow(added_.get());
}

}  // namespace Doduva::Bola
