/*
 * Draws a curtain with a round hole whose size follows a countdown. CloseWithin sets the time,
 * OnFrame turns what is left of it into opening_, and Build makes the mesh from opening_ and
 * center_. Once shut, it stays in the closing phase and covers the picture until Open is called.
 */
#include "game/ui/Iris.h"

#include "engine/core/Time.h"
#include "engine/core/Tween.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "engine/sound/Sound.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva {

COMPONENT(Iris);

namespace {
constexpr int Corners = 96;
constexpr float SoftEdge = 3;        // canvas units
constexpr float Face = 0.9f;         // share of the body's length where it is
constexpr float FaceSize = 0.5f;     // m from its middle to the curtain
constexpr float LeastRadius = 130;   // canvas units, round somebody far away
constexpr float UsualHeight = 0.4f;  // share of the screen's height where people stand

// The nearest one who is bound and in the picture.
Bola::IBindable* FindStar(const Camera& camera) {
  const Vec2 screen = Graphics::ScreenSize();
  Bola::IBindable* nearest = nullptr;
  float depth = Infinity;
  SceneObject* level = LevelFx::Root();
  if (!level) return nullptr;
  for (Bola::IBindable* one : level->AllInChildren<Bola::IBindable>()) {
    if (!one->IsBound()) continue;
    const Bola::Sim::CylinderSurface body = one->GetHitSurface();
    const Vec3 at = camera.WorldToScreen(body.AxisPointAt(body.height * Face));
    // Behind the camera, no nearer than the best so far, or with the face outside the picture: not
    // the star.
    if (at.z <= 0 || at.z >= depth || !Rect{{}, screen}.Contains(Vec2(at))) continue;
    nearest = one;
    depth = at.z;
  }
  return nearest;
}
}  // namespace

void Iris::CloseWithin(float seconds) {
  phase_ = Phase::Closing;
  left_ = seconds;
  target_ = nullptr;
  if (seconds <= 0) opening_ = 0;
  MarkDirty();
}

void Iris::Open() {
  if (phase_ != Phase::Closing) return;
  phase_ = Phase::Opening;
  left_ = openSeconds;
  center_ = UsualCenter();
}

Vec2 Iris::UsualCenter() const { return Area().ScreenToLocal(Graphics::ScreenSize() * Vec2(0.5f, UsualHeight)); }

float Iris::FullRadius() const {
  const Rect area = Area().Local();
  // Half the diagonal plus the hole's distance from the middle reaches the farthest corner. An
  // area of 600 × 800 with the hole 80 off its middle gives 500 + 80 = 580.
  return Length(area.size) / 2 + Length(center_ - area.Center());
}

void Iris::LookAt(Bola::IBindable& target) {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Bola::Sim::CylinderSurface body = target.GetHitSurface();
  const Vec3 face = body.AxisPointAt(body.height * Face);
  // A second point, beside the face along the camera's right, shows how large FaceSize looks at
  // that distance.
  const Vec3 beside = face + camera->Owner().Rotation() * Vec3(FaceSize, 0, 0);
  center_ = Area().ScreenToLocal(Vec2(camera->WorldToScreen(face)));
  faceRadius_ = std::max(Length(Area().ScreenToLocal(Vec2(camera->WorldToScreen(beside))) - center_), LeastRadius);
}

void Iris::OnFrame() {
  if (phase_ == Phase::Open) return;
  const float before = left_;
  left_ = std::max(left_ - Time::Delta(), 0.0f);
  MarkDirty();
  if (phase_ == Phase::Opening) {
    opening_ = Eased(Ease::InQuad, 1 - left_ / openSeconds);
    if (left_ <= 0) phase_ = Phase::Open;
    return;
  }

  // With the default times, CloseWithin(2) leaves 2 − 0.47 = 1.53 at first, so nothing moves until
  // left_ has fallen to 0.82.
  const float shrinks = left_ - staySeconds - shutSeconds;  // s, until it waits
  if (shrinks > shrinkSeconds) return;
  // The star is picked at most once in a closing, as the countdown passes the start of the
  // shrinking; later frames only follow it.
  if (before - staySeconds - shutSeconds > shrinkSeconds) {
    const Camera* camera = Camera::Main();
    target_ = camera ? FindStar(*camera) : nullptr;
    faceRadius_ = LeastRadius;
    center_ = UsualCenter();
  }
  if (target_) LookAt(*target_);
  const float face = faceRadius_ / FullRadius();
  // Halfway through the shrinking the eased value is 0.25, a quarter of the way from face to fully
  // open. While it waits, the clamp holds it at face; in the last shutSeconds it falls evenly to
  // 0.
  opening_ =
      shrinks > 0 ? Lerp(face, 1, Eased(Ease::InQuad, shrinks / shrinkSeconds)) : face * Clamp01(left_ / shutSeconds);
  // Only the frame that crosses the mark plays the sound. CloseWithin(0) never crosses it and
  // shuts silently.
  if (before > shutSeconds && left_ <= shutSeconds) SeManager::Instance().Play(shutSe);
}

// A ring from the hole to beyond every edge.
void Iris::Build(UiMesh& into) {
  if (opening_ >= 1) return;
  const float hole = opening_ * FullRadius(), far = 2 * FullRadius();
  for (int i = 0; i < Corners; ++i) {
    const float angle = 2 * Pi * static_cast<float>(i) / Corners;
    const Vec2 way(std::cos(angle), std::sin(angle));
    // The inner rim is clear and fades to full colour over SoftEdge. When shut it takes the full
    // colour too, or a faint dot would stay in the middle.
    into.vertices.push_back({center_ + way * hole, {}, color.WithAlpha(hole > 0 ? 0 : color.a)});
    into.vertices.push_back({center_ + way * (hole + SoftEdge), {}, color});
    into.vertices.push_back({center_ + way * far, {}, color});
  }
  // The remainder joins the last corner to the first: corner 96 is corner 0 again.
  const auto corner = [](int i, int ring) { return static_cast<std::uint32_t>(i % Corners * 3 + ring); };
  for (int i = 0; i < Corners; ++i)
    for (int ring = 0; ring < 2; ++ring)
      for (const std::uint32_t at : {corner(i, ring), corner(i, ring + 1), corner(i + 1, ring), corner(i + 1, ring),
                                     corner(i, ring + 1), corner(i + 1, ring + 1)})
        into.triangles.push_back(at);
}

}  // namespace Doduva
