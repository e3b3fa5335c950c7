/*
 * Flattens the trees under the canvases into one list, shown_, that runs from the bottom up and
 * serves both eye and finger. Draw gathers it, rebuilds the meshes whose look has changed and
 * joins neighbours of equal texture and clip into one call, while TopmostAt searches the same list
 * from its end. The list holds borrowed pointers and is filled anew by each Gather, so nothing may
 * rely on it after a scene has changed. Drawing doesn't arrange: it counts on OnAfterLate having
 * done so.
 */
#include "engine/canvas/CanvasSystem.h"

#include "engine/canvas/Glyphs.h"

namespace Engine {
namespace {

constexpr int OverlayOrder = 0;
constexpr int MostRebuilds = 3;  // letters that find no room any more move those before them

// Rectangles that lie apart give size zero, not a negative one: 0 to 10 and 20 to 30 give 10 - 20,
// raised to 0.
Rect Overlap(Rect a, Rect b) {
  const Vec2 low = glm::max(a.min, b.min);
  return {low, glm::max(glm::min(a.Max(), b.Max()) - low, Vec2(0))};
}

// The upright rectangle on the screen round an area.
Rect PixelsOf(const UiRect& area, Rect local) {
  const Mat4& toScreen = area.Owner().LocalToWorld();
  Vec2 low(Infinity), high(-Infinity);
  // All four corners count, since in a turned area any of them may be the outermost.
  for (const Vec2 corner :
       {local.min, local.Max(), Vec2(local.min.x, local.Max().y), Vec2(local.Max().x, local.min.y)}) {
    const Vec2 pixel(toScreen * Vec4(corner, 0, 1));
    low = glm::min(low, pixel);
    high = glm::max(high, pixel);
  }
  return {low, high - low};
}

bool SameRect(Rect a, Rect b) { return a.min == b.min && a.size == b.size; }

}  // namespace

CanvasSystem::CanvasSystem() : System(100) {
  Graphics::AddOverlay(OverlayOrder, [this] { Draw(); });
}

// Built during static initialisation, so the constructor can't lean on anything that main sets up.
static CanvasSystem theCanvases;
CanvasSystem& CanvasSystem::Get() { return theCanvases; }

void CanvasSystem::Add(Canvas& canvas) { canvases_.push_back(&canvas); }
void CanvasSystem::Remove(Canvas& canvas) { std::erase(canvases_, &canvas); }

void CanvasSystem::OnReset() {
  canvases_.clear();
  shown_.clear();
}

void CanvasSystem::OnAfterLate(float /*seconds*/) { Arrange(); }

// ---- What is shown ---------------------------------------------------------------------------

void CanvasSystem::Gather() {
  const auto isLower = [](const Canvas* a, const Canvas* b) { return a->sortingOrder < b->sortingOrder; };
  // A stable sort keeps canvases of equal order in the order in which they were added.
  if (!std::is_sorted(canvases_.begin(), canvases_.end(), isLower))
    std::stable_sort(canvases_.begin(), canvases_.end(), isLower);

  pressedObject_ = nullptr;
  if (pressed_ && pressed_->interactable)
    pressedObject_ = pressed_->target ? &pressed_->target->Owner() : &pressed_->Owner();
  shown_.clear();
  // A canvas below another UiRect is left to the walk from its parent; starting there too would
  // show it twice.
  for (Canvas* canvas : canvases_)
    if (const SceneObject* parent = canvas->Owner().Parent(); !canvas->IsAside() && (!parent || !parent->Get<UiRect>()))
      GatherFrom(canvas->Owner(), {.clip = {{}, Graphics::ScreenSize()}});
}

// The state comes by value, so what an object changes reaches its descendants but not its
// siblings. An object without area or inactive ends the walk for its whole branch.
void CanvasSystem::GatherFrom(SceneObject& object, Above above) {
  UiRect* area = object.Get<UiRect>();
  if (!area || !object.IsActive()) return;
  if (const CanvasGroup* group = object.Get<CanvasGroup>(); group && group->IsEnabled()) {
    // Groups multiply: 0.5 within 0.5 gives 0.25. One group that lets taps through does so for all
    // below it.
    above.alpha *= Clamp01(group->alpha);
    above.blocksTaps &= group->blocksTaps;
  }
  Graphic* graphic = object.Get<Graphic>();
  if (&object == pressedObject_) {
    above.zoomAbout = PixelsOf(*area, area->Local()).Center();
    above.zoom = pressed_->pressedScale;
  }
  if (graphic && graphic->IsActiveAndEnabled()) shown_.push_back({graphic, area, above});
  // Narrowed only after the object's own graphic was listed: a mask clips its children, not
  // itself.
  if (const RectMask* mask = object.Get<RectMask>(); mask && mask->IsEnabled())
    above.clip = Overlap(above.clip, PixelsOf(*area, area->Local()));
  for (SceneObject* child : object.Children()) GatherFrom(*child, above);
}

SceneObject* CanvasSystem::TopmostAt(Vec2 pixels) {
  Arrange();
  Gather();
  // From the end, so the first hit is the one painted last; graphics that catch no taps let them
  // through.
  for (auto shown = shown_.rbegin(); shown != shown_.rend(); ++shown)
    if (shown->graphic->catchesTaps && shown->above.blocksTaps && shown->above.clip.Contains(pixels) &&
        shown->area->ContainsScreen(pixels))
      return &shown->graphic->Owner();
  return nullptr;
}

// ---- Drawing ---------------------------------------------------------------------------------

void CanvasSystem::Rebuild(Graphic& graphic, const UiRect& area) {
  // A hash of what the mesh depends on; whatever it leaves out must set dirty_ to be seen.
  // Position is absent because AddTriangles applies it.
  std::size_t look = graphic.Look();
  const auto add = [&](std::size_t value) { look = look * 1099511628211ull + value; };
  for (const float value : {area.actualSize_.x, area.actualSize_.y, area.pivot.x, area.pivot.y, graphic.color.r,
                            graphic.color.g, graphic.color.b, graphic.color.a})
    add(std::hash<float>()(value));
  for (const auto& component : graphic.Owner().Components())
    if (const auto* effect = dynamic_cast<const MeshEffect*>(component.get())) add(effect->IsEnabled() ? 1 : 0);
  if (!graphic.dirty_ && look == graphic.builtLook_) return;

  // Noted before building, so a Build that fails isn't repeated at every draw, and a dirty_ set
  // meanwhile survives.
  graphic.dirty_ = false;
  graphic.builtLook_ = look;
  graphic.mesh_.vertices.clear();
  graphic.mesh_.triangles.clear();
  World::Guarded(&graphic, [&] {
    graphic.Build(graphic.mesh_);
    for (MeshEffect* effect : graphic.Owner().GetAll<MeshEffect>())
      if (effect->IsEnabled()) effect->Change(graphic.mesh_);
  });
}

void CanvasSystem::Draw() {
  Gather();
  // Building a text can move the atlas and spoil meshes built earlier in the same pass. If the
  // counter goes from 4 to 5 during a pass, another follows; if it stays, the loop ends. The -1
  // lets the first pass run.
  for (int i = 0, moves = -1; i < MostRebuilds && moves != Font::Inside::moves; ++i) {
    moves = Font::Inside::moves;
    for (const Shown& shown : shown_) Rebuild(*shown.graphic, *shown.area);
  }

  for (std::size_t i = 0; i < shown_.size(); ++i) {
    const std::shared_ptr<Texture> texture = shown_[i].graphic->DrawnTexture();
    const Rect clip = shown_[i].above.clip;
    AddTriangles(shown_[i]);
    // Only neighbours are joined, as the order of painting must hold. The last entry has no
    // successor and so flushes the rest.
    if (i + 1 < shown_.size() && shown_[i + 1].graphic->DrawnTexture() == texture &&
        SameRect(shown_[i + 1].above.clip, clip))
      continue;
    if (!triangles_.empty() && clip.size.x > 0 && clip.size.y > 0)
      Graphics::DrawFlat(vertices_, triangles_, texture.get(), &clip);
    vertices_.clear();
    triangles_.clear();
  }
}

void CanvasSystem::AddTriangles(const Shown& shown) {
  const Above& above = shown.above;
  const Mat4& toScreen = shown.area->Owner().LocalToWorld();
  Vec2 right(toScreen[0]), up(toScreen[1]), origin(toScreen[3]);
  if (shown.graphic->IsText() && right.y == 0 && up.x == 0) origin = glm::round(origin);  // sharp letters
  right *= above.zoom;
  up *= above.zoom;
  // Scaling about a point: with the centre at 100, an origin at 60 and zoom 0.9 it lands at 64.
  origin = above.zoomAbout + (origin - above.zoomAbout) * above.zoom;

  // A mesh counts its vertices from 0; behind a quad already in the batch, its index 0 becomes 4.
  const auto first = static_cast<std::uint32_t>(vertices_.size());
  for (const UiVertex& vertex : shown.graphic->mesh_.vertices)
    vertices_.push_back({right * vertex.position.x + up * vertex.position.y + origin, vertex.uv,
                         vertex.color.WithAlpha(vertex.color.a * above.alpha)});
  for (const std::uint32_t index : shown.graphic->mesh_.triangles) triangles_.push_back(first + index);
}

}  // namespace Engine
