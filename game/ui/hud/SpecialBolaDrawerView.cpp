/*
 * Builds the sliding drawer and its scrim from canvas objects and poses them for a given progress
 * between 0 and 1. ApplyTile decides what a tile shows, whether it is active and where its middle
 * ends up; ApplyDrawerProgress then reads those flags and targets to size the cushion, place the
 * tiles and fade everything. BuildScrim and Build must have run before the other methods, which
 * use the references they store. Nothing here keeps time or decides whether the drawer is open:
 * progress, visibility and tile states come in from outside.
 */
#include "game/ui/hud/SpecialBolaDrawerView.h"

#include "game/ui/hud/SpecialBolaHudMath.h"
#include "game/ui/hud/UiSpriteFactory.h"

namespace Doduva::UI {

using Rules = SpecialBolaHudMath;
using Colors = HudColors;

namespace {
constexpr float Cluster = 198, Middle = Cluster / 2;  // of the chip that it comes out of
constexpr float Height = Rules::DrawerCushionHeight, TileDiameter = 135, TileIcon = 85, TileShadowDrop = 7;
constexpr float BadgeSize = 56, BadgeLock = 34;
constexpr float TrackHeight = 8, TrackBottom = 14, TrackAlpha = 0.14f, ThumbAlpha = 0.55f;
constexpr Vec2 FadeSize(96, 154);
constexpr float QuietRing = 0.25f;  // alpha of tiles that aren't armed
}  // namespace

// ---- Built once ----------------------------------------------------------------------------------------

void SpecialBolaDrawerView::BuildScrim(SceneObject& root) {
  scrim_ = &HudWidgets::NewImage("Scrim", root, UiSpriteFactory::White1x1(), Colors::Scrim);
  scrim_->Area().Stretch();
  scrimButton_ = &HudWidgets::MakeButton(scrim_->Owner());
  // The scrim fills its whole parent, and a scale of 1 keeps it from shrinking under a finger.
  scrimButton_->pressedScale = 1;
}

void SpecialBolaDrawerView::Build(SceneObject& chipCluster, const HudWidgets& widgets, int tileCount) {
  // Placed at the corner of the chip's cluster, so that for the drawer's children a coordinate of
  // Middle is the middle of the chip.
  drawer_ = &HudWidgets::NewRect("Drawer", chipCluster).Place({0, 0}, {0, 0}, {}, {});
  SceneObject& drawer = drawer_->Owner();
  drawerGroup_ = &drawer.Add<CanvasGroup>();

  cushion_ = &HudWidgets::NewRect("Cushion", drawer)
                  .Place({0, 0}, {0, 0.5f}, {0, Middle}, {Rules::DrawerCushionClosedWidth, Height});
  cushionGroup_ = &cushion_->Owner().Add<CanvasGroup>();
  HudWidgets::AddCushionLayers(cushion_->Owner());

  const Vec2 view(Rules::DrawerViewportWidth(Cluster), Height);
  viewport_ = &HudWidgets::NewRect("Viewport", drawer).Place({0, 0}, {0, 0.5f}, Vec2(Middle), view);
  viewport_->Owner().Add<RectMask>();
  content_ = &HudWidgets::NewRect("Content", viewport_->Owner()).Place({0, 0}, {0, 0.5f}, {}, {view.x, 0});
  // Anchored to the bottom and the top of the viewport, so only the width is left for
  // ApplyDrawerProgress to set.
  content_->anchorMax = {0, 1};
  scroll_ = &drawer.Add<ScrollView>();
  scroll_->content = content_;

  // A tile's place in tiles_ is the index that ApplyTile and TileClicked take. Tiles are appended,
  // so Build may run once only.
  for (int i = 0; i < tileCount; ++i) tiles_.push_back(BuildTile(i, widgets));
  BuildScrollHint();
}

SpecialBolaDrawerView::Tile SpecialBolaDrawerView::BuildTile(int index, const HudWidgets& widgets) {
  Tile tile;
  tile.rect = &HudWidgets::Center(HudWidgets::NewRect(fmt::format("Tile{}", index), content_->Owner()),
                                  Vec2(TileDiameter), {0, Height / 2});
  SceneObject& object = tile.rect->Owner();
  tile.group = &object.Add<CanvasGroup>();
  tile.disc = HudWidgets::AddDisc(object, TileDiameter, Rules::TileRingInset / 2, TileIcon, TileShadowDrop);
  // Counted from the tile's corner: with half its size, 28, the badge reaches 115 + 28 = 143 on a
  // tile of 135, and 20 - 28 = -8 the other way, so it juts out by 8 on two sides.
  tile.badge = &HudWidgets::Center(HudWidgets::NewRect("Badge", object), Vec2(BadgeSize), {115, 20});
  SceneObject& badge = tile.badge->Owner();
  tile.badgeFill = HudWidgets::AddPillLayers(badge, Colors::Ink, Colors::White, Colors::Ink).fill;
  tile.badgeText = &widgets.NewText("Value", badge, 33, Colors::Cream);
  tile.badgeText->Area().Stretch();
  tile.badgeLock = &HudWidgets::NewImage("Lock", badge, UiSpriteFactory::Padlock(128), Colors::Cream);
  HudWidgets::Center(tile.badgeLock->Area(), Vec2(BadgeLock), Vec2(BadgeSize / 2));
  tile.button = &HudWidgets::MakeButton(object);
  return tile;
}

// More tiles lie to the right: they fade out there, and a bar shows how many.
void SpecialBolaDrawerView::BuildScrollHint() {
  SceneObject& drawer = drawer_->Owner();
  // In the cushion's own colour, so that tiles seem to sink into the cushion instead of being cut
  // off at the mask.
  fadeRight_ = &HudWidgets::NewImage("FadeRight", drawer, UiSpriteFactory::HorizontalFade(64), Colors::CushionFill);
  fadeRight_->Area().Place({0, 0}, {1, 0.5f}, {}, FadeSize);
  const auto bar = [](std::string name, SceneObject& parent) {
    Image& image = HudWidgets::NewImage(std::move(name), parent, UiSpriteFactory::RoundedRect(4));
    image.fill = Image::Fill::Sliced;
    image.Area().Place({0, 0}, {0, 0.5f}, {0, TrackHeight / 2}, {0, TrackHeight});
    return &image;
  };
  scrollTrack_ = bar("ScrollTrack", drawer);
  // The cushion is centred on the height of the chip's middle, which makes Middle - Height / 2 its
  // lower edge. The thumb keeps the position from the lambda, half a track's height up, and so
  // lies centred in the track.
  scrollTrack_->Area().position = {Middle, Middle - Height / 2 + TrackBottom};
  scrollThumb_ = bar("Thumb", scrollTrack_->Owner());
}

// ---- Shown ---------------------------------------------------------------------------------------------

void SpecialBolaDrawerView::SetDrawerVisible(bool visible) {
  scrim_->Owner().SetActive(visible);
  drawer_->Owner().SetActive(visible);
}

// Apart from SetDrawerVisible, so that the drawer can be on the screen and yet let taps through.
void SpecialBolaDrawerView::SetScrimInteractable(bool on) { scrim_->catchesTaps = drawerGroup_->blocksTaps = on; }

void SpecialBolaDrawerView::ResetDrawerScroll() {
  // Motion stops first, or what is left of a fling could carry the content away from 0 again.
  scroll_->StopMotion();
  content_->position.x = 0;
}

void SpecialBolaDrawerView::ApplyDrawerProgress(float progress) {
  const auto isShown = [](const Tile& tile) { return tile.rect->Owner().IsActive(); };
  // Only active tiles take up room, so ApplyTile must have set the flags before. Three of them
  // need 504 plus four gaps: half the chip, 99, and 3 * 135.
  const int shown = static_cast<int>(std::count_if(tiles_.begin(), tiles_.end(), isShown));
  const float tiles = Rules::DrawerContentWidth(shown, Cluster, TileDiameter, Rules::DrawerGap);
  cushion_->size.x = Rules::DrawerCushionWidth(progress, Middle + tiles + Rules::DrawerViewportRightInset);
  cushionGroup_->alpha = Rules::DrawerCushionAlpha(progress);
  // The viewport begins at the chip's middle. While the cushion is still narrow the difference can
  // fall below 0, hence the floor.
  viewport_->size.x = std::max(0.0f, cushion_->size.x - Middle - Rules::DrawerViewportRightInset);
  // At least as wide as the viewport, so that a few tiles leave nothing to scroll.
  content_->size.x = std::max(viewport_->size.x, tiles);

  // Tiles are placed within the content, which moves as it scrolls, while the chip stands still.
  // Content at -300 puts the chip at 300 in its coordinates.
  const float chip = -content_->position.x;                                             // scrolled on by so much
  // Scrolled on by two tiles, the count starts at -2: the first two tiles and the third all get
  // slot 0 below, the fourth gets 1. The stagger thus begins with what can be seen, not with tiles
  // that are out of sight.
  int slot = -static_cast<int>(std::lround(chip / (TileDiameter + Rules::DrawerGap)));  // from the first in sight
  for (const Tile& tile : tiles_) {
    if (!isShown(tile)) continue;
    const float way = Rules::DrawerTileProgress(progress, std::max(slot++, 0), shown);
    tile.rect->position.x = Lerp(chip, tile.targetX, Rules::EaseOutCubic(way));
    tile.group->alpha = way;
  }
  ApplyScrollHint(progress, viewport_->size.x, content_->size.x);
  scrim_->color.a = Rules::DrawerScrimAlpha(progress);
}

void SpecialBolaDrawerView::ApplyScrollHint(float progress, float viewportWidth, float contentWidth) {
  constexpr float AtTheEnd = 0.99f;
  // Measured against the open drawer's viewport, not the present one, which is narrow during the
  // slide and would make the bar flash up for content that fits in the end.
  const bool isLonger = viewportWidth > 0 && contentWidth > Rules::DrawerViewportWidth(Cluster);  // also when open
  const float place = isLonger ? scroll_->NormalizedPosition().x : 0, alpha = Rules::DrawerCushionAlpha(progress);

  scrollTrack_->Owner().SetActive(isLonger);
  fadeRight_->Owner().SetActive(isLonger && place < AtTheEnd);
  if (!isLonger) return;
  const float thumb = viewportWidth * Rules::ScrollThumbFraction(viewportWidth, contentWidth);
  scrollTrack_->Area().size.x = viewportWidth;
  scrollTrack_->color.a = alpha * TrackAlpha;
  scrollThumb_->Area().size.x = thumb;
  scrollThumb_->Area().position.x = Rules::ScrollThumbOffsetX(place, viewportWidth, thumb);
  scrollThumb_->color.a = alpha * ThumbAlpha;
  constexpr float Overlap = 2;  // the edges of both may lie within a pixel
  fadeRight_->Area().position = {viewportWidth + Middle + Overlap, Middle};
  // Fades out as the scroll nears the end, so little is left to vanish when AtTheEnd switches it
  // off.
  fadeRight_->color.a = alpha * (1 - place);
}

void SpecialBolaDrawerView::ApplyTile(int index, const SpecialBolaTileState& state, const Element* element,
                                      const ElementPicture& pictures, int slot, bool suppressUnlimitedBadge) {
  Tile& tile = tiles_[static_cast<std::size_t>(index)];
  tile.rect->Owner().SetActive(slot >= 0);
  // An inactive tile keeps its old look and target. Neither is read until a call with a slot of 0
  // or more has renewed them.
  if (slot < 0) return;
  tile.targetX = Rules::DrawerContentTileCenterX(slot, Cluster, TileDiameter, Rules::DrawerGap);

  // The plain bola and unlimited elements don't live on a count, so a count of 0 must not dim
  // them.
  const bool isEmpty = state.count < 1 && !state.locked && !state.isNormal && !state.unlimited,
             isDim = isEmpty || state.locked;
  const ElementPicture::Colors colors = ElementPicture::ColorsOf(element, isDim);
  tile.disc.fill->color = state.locked ? Colors::LockedSlate : colors.main;
  tile.disc.shadow->color = state.locked ? Colors::LockedSlateShadow : colors.shadow;
  tile.disc.ring->color.a = state.armed ? 1 : QuietRing;
  tile.disc.SetDiameter(Rules::TileRingDiameter(TileDiameter, state.armed));
  pictures.ShowIcon(*tile.disc.icon, element, isDim, colors.icon);
  ApplyTileBadge(tile, state, suppressUnlimitedBadge);
}

void SpecialBolaDrawerView::ApplyTileBadge(const Tile& tile, const SpecialBolaTileState& state,
                                           bool suppressUnlimited) {
  using Kind = SpecialBolaBadgeKind;
  const Kind kind = Rules::ResolveBadgeKind(state, suppressUnlimited);
  tile.badge->Owner().SetActive(kind != Kind::None);
  if (kind == Kind::None) return;
  tile.badgeLock->SetEnabled(kind == Kind::Locked);
  tile.badgeText->SetEnabled(kind != Kind::Locked);
  HudWidgets::SetText(*tile.badgeText, Rules::FormatAmmoBadge(state.count, kind == Kind::Unlimited, true));
  // Refill swaps the colours, dark on gold, to make its "+" stand out from a plain count.
  tile.badgeFill->color = kind == Kind::Refill ? Colors::RefillGold : Colors::Ink;
  tile.badgeText->color = kind == Kind::Refill ? Colors::Ink : Colors::Cream;
}

}  // namespace Doduva::UI
