/*
 * Shows all elements side by side in rounds. Begin lays out one row for each element with a line
 * and a stroke look, OnLateFrame keeps the lines in front of the camera, and Throw launches them
 * all after drawSeconds. since_ drives the round. The forced shot element is set anew for each
 * row, both for its look and for its throw, and cleared when the gallery goes.
 */
#include "game/dev/ElementGallery.h"

#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/stroke/StrokeLook.h"

namespace Doduva::Bola {

COMPONENT(ElementGallery);

namespace {
// drawSeconds must not exceed this: since_ goes back to 0 here, and a later throw would never
// come.
constexpr float Round = 3;  // s
}

ElementGallery::ElementGallery() = default;
ElementGallery::~ElementGallery() = default;

void ElementGallery::OnStart() { drawer_ = FindFirst<LineDrawer>(); }

void ElementGallery::OnDestroy() {
  // The looks go first; the forced element must be taken back, or it would outlast the gallery.
  rows_.clear();
  BolaLauncher::ClearForcedShotElement();
}

void ElementGallery::OnLateFrame() {
  const Camera* camera = Camera::Main();
  if (!drawer_ || !drawer_->launcher || !camera) return;
  // Exactly 0 marks the start of a round, which is why the reset below sets 0 and doesn't subtract
  // Round.
  if (since_ == 0) Begin();
  since_ += Time::Delta();
  // Throw empties rows_, so it happens once in a round, and the loop below then has nothing to
  // draw.
  if (since_ >= drawSeconds && !rows_.empty()) Throw();
  if (since_ >= Round) since_ = 0;
  for (const Row& row : rows_) {
    // Strokes are kept in pixels and put on the drawing plane anew each frame, so the lines keep
    // their place on the screen when the camera moves.
    const float distance = drawer_->launcher->config->drawPlaneDistance;
    const LineDrawer::Stroke stroke{BolaLauncher::ToDrawPlane(*camera, row.stroke.front(), distance),
                                    BolaLauncher::ToDrawPlane(*camera, row.stroke.back(), distance)};
    row.line->points = {stroke.start, stroke.end};
    row.look->RefreshPreviewBalls(stroke);
    row.look->Tick(stroke);
  }
}

void ElementGallery::Begin() {
  const Vec2 screen = Graphics::ScreenSize();
  for (std::size_t i = 0; i < elements.size(); ++i) {
    // Rows share the band from 0.86 down to 0.14 of the screen's height, each in the middle of its
    // part. Two elements stand at 0.68 and 0.32.
    const float height =
        screen.y * (0.86f - 0.72f * (static_cast<float>(i) + 0.5f) / static_cast<float>(elements.size()));
    auto& line = (new SceneObject("Line", &Owner()))->Add<LineRenderer>();
    line.width = drawer_->launcher->config->renderWidth;
    line.castShadows = line.receiveShadows = false;
    rows_.push_back({{{screen.x * 0.25f, height}, {screen.x * 0.75f, height}},
                     &line,
                     std::make_unique<StrokeLook>(*drawer_, line)});
    // This must come before the look begins, as the next row sets another element.
    BolaLauncher::SetForcedShotElement(elements[i]);
    rows_.back().look->Begin();
  }
}

void ElementGallery::Throw() {
  for (std::size_t i = 0; i < rows_.size(); ++i) {
    rows_[i].look->End();
    Destroy(&rows_[i].line->Owner());
    // Row i belongs to elements[i], so the list must not change between Begin and Throw.
    BolaLauncher::SetForcedShotElement(elements[i]);
    drawer_->launcher->Launch(rows_[i].stroke);
  }
  rows_.clear();
}

}  // namespace Doduva::Bola
