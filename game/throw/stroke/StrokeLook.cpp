#include "game/throw/stroke/StrokeLook.h"

#include "engine/picture/Renderer.h"
#include "game/Hooks.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/stroke/IStrokePreview.h"
#include "game/throw/bola/PlainBolaLookFeature.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/BolaLookFeature.h"
#include "game/elements/BolaLookProfile.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/Level.h"
#include "game/flow/Main.h"

namespace Doduva::Bola {

namespace {
constexpr float NarrowestLine = 0.1f;  // of its usual width

std::shared_ptr<const BolaLookProfile> ResolveLook(const std::shared_ptr<BolaElementDefinition>& element,
                                                   const Level* level) {
  const LevelTable* table = Main::CurrentLevelTable();
  if (!element) return PlainBolaLookFeature::Resolve(level, table);
  return BolaLookFeature::Make({element, level, table})->Profile();
}
}  // namespace

StrokeLook::StrokeLook(LineDrawer& drawer, LineRenderer& line) : drawer_(drawer), line_(&line), baseWidth_(line.width) {}

void StrokeLook::Begin() {
  const auto element = drawer_.launcher ? drawer_.launcher->CurrentElement() : nullptr;
  look_ = ResolveLook(element, drawer_.Owner().InParents<Level>(Search::IncludeInactive));
  if (auto material = ResolvePreviewMaterial(element.get())) line_->SetMaterial(std::move(material));
  line_->width = baseWidth_ * (look_ ? Clamp(look_->previewLineWidthScale, NarrowestLine, 1.0f) : 1.0f);
  line_->texture = look_ && look_->previewLineTiled ? LineTexture::Tile : LineTexture::Stretch;
  DressMagnetLine(element.get());

  preview_ = look_ ? Hooks::Get().strokePreview(look_, drawer_) : nullptr;
  if (look_ && look_->dragEndBalls) DressBalls();
}

std::shared_ptr<Material> StrokeLook::ResolvePreviewMaterial(const BolaElementDefinition* element) const {
  if (look_ && look_->previewLineMaterial) return look_->previewLineMaterial;
  if (!element) return drawer_.previewMaterial;
  if (element->windWhirlPreviewLineMaterial && FeatureKeys::IsOnFor(LevelFeatureKeys::WindWhirlVisual, &drawer_))
    return element->windWhirlPreviewLineMaterial;
  return element->previewLineMaterial ? element->previewLineMaterial : drawer_.previewMaterial;
}

void StrokeLook::DressMagnetLine(const BolaElementDefinition* element) {
  const auto magnet = Hooks::Get().magnetStroke(drawer_, element);
  isMagnet_ = magnet.has_value();
  if (!magnet) return;
  if (magnet->material) line_->SetMaterial(magnet->material);
  line_->width = baseWidth_ * Clamp(magnet->widthScale, NarrowestLine, 1.0f);
}

// ---- Balls -------------------------------------------------------------------------------------------

MeshRenderer& StrokeLook::MakeBall(const char* name) const {
  auto* object = new SceneObject(name, &drawer_.Owner());
  object->SetActive(false);
  auto& ball = object->Add<MeshRenderer>();
  ball.castShadows = ball.receiveShadows = false;
  ball.renderLayers |= RenderLayer::Undimmed;
  return ball;
}

void StrokeLook::DressBalls() {
  if (!balls_[0]) balls_ = {&MakeBall("DrawPreviewBallA"), &MakeBall("DrawPreviewBallB")};
  const auto material = PlainBolaLookFeature::ResolveDragEndBallMaterial(look_.get(), drawer_.launcher ? drawer_.launcher->weightMaterial : nullptr);
  for (const auto& ball : balls_) {
    SceneObject& object = ball->Owner();
    object.SetLocalScale(std::max(look_->dragEndBallScale, 0.001f));
    if (material) ball->SetMaterial(material);
    ball->mesh = Mesh::Sphere();
    for (SceneObject* added : object.Children()) added->SetActive(false);  // by the element before
    if (preview_) preview_->DressBall(object);
  }
}

void StrokeLook::RefreshPreviewBalls(const LineDrawer::Stroke& stroke) {
  if (!balls_[0] || !look_ || !look_->dragEndBalls) return;
  for (const bool isStart : {true, false}) {
    SceneObject& ball = balls_[isStart ? 0 : 1]->Owner();
    const Vec3 self = isStart ? stroke.start : stroke.end, other = isStart ? stroke.end : stroke.start;
    ball.SetActive(true);
    ball.SetPosition(self);
    ball.SetLocalRotation(preview_ ? preview_->BallRotation(self, other, isStart) : Quat());
  }
}

// ---- Frames ------------------------------------------------------------------------------------------

void StrokeLook::Tick(const LineDrawer::Stroke& stroke) {
  if (preview_) preview_->Show(stroke.start, stroke.end, line_->width);
}

void StrokeLook::End() {
  if (preview_) preview_->Hide();
  for (const auto& ball : balls_)
    if (ball) ball->Owner().SetActive(false);
}

}  // namespace Doduva::Bola
