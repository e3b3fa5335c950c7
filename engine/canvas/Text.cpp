// Texts: lines, their places, and one quad a letter.
#include "engine/canvas/CanvasSystem.h"
#include "engine/canvas/Glyphs.h"

namespace Engine {
namespace {

constexpr float SizeStep = 1.25f;  // a growing text has its letters drawn anew at every such step

struct Line {
  std::size_t first = 0, last = 0;  // letters, the last one not included
  float width = 0;                  // shares of the text's size
};

bool IsSpace(char32_t letter) { return letter == U' ' || letter == U'\t'; }

// Scripts without spaces may break between any two letters...
bool IsIdeographic(char32_t letter) {
  return (letter >= 0x2E80 && letter <= 0x9FFF) || (letter >= 0xF900 && letter <= 0xFAFF) ||
         (letter >= 0xFF00 && letter <= 0xFFEF);
}
// ...but none of these begins a line.
bool StaysWithTheLast(char32_t letter) {
  return std::u32string_view(U"、。，．・：；？！ー）」』】〉》ぁぃぅぇぉっゃゅょァィゥェォッャュョ,.!?)]")
             .find(letter) != std::u32string_view::npos;
}

bool CanBreakBefore(const std::u32string& letters, std::size_t i) {
  if (IsSpace(letters[i - 1])) return !IsSpace(letters[i]);
  return !StaysWithTheLast(letters[i]) && (IsIdeographic(letters[i]) || IsIdeographic(letters[i - 1]));
}

// Lines of the text, no wider than that where it can be broken.
std::vector<Line> Break(Font::Inside& font, const std::u32string& letters, float widest) {
  std::vector<Line> lines{{}};
  std::size_t breakAt = 0;
  float breakWidth = 0;
  const auto next = [&](std::size_t end, std::size_t start, float width) {
    lines.back().last = end;
    lines.back().width = width;
    lines.push_back({start, start, 0});
    breakAt = start;
  };
  float width = 0;
  for (std::size_t i = 0; i < letters.size(); ++i) {
    if (letters[i] == U'\n') {
      next(i, i + 1, width);
      width = 0;
      continue;
    }
    if (i > lines.back().first && CanBreakBefore(letters, i)) {
      breakAt = i;
      breakWidth = width;
    }
    const float advance = font.Advance(letters[i]);
    if (width + advance > widest && breakAt > lines.back().first && !IsSpace(letters[i])) {
      next(breakAt, breakAt, breakWidth);
      width -= breakWidth;
    }
    width += advance;
  }
  lines.back().last = letters.size();
  lines.back().width = width;
  for (Line& line : lines)  // blanks at a line's end take no room
    while (line.last > line.first && IsSpace(letters[line.last - 1])) line.width -= font.Advance(letters[--line.last]);
  return lines;
}

Font::Inside& FontOf(const Text& text) {
  return *(text.font && text.font->inside ? text.font : Font::Default())->inside;
}

std::vector<Line> LinesOf(const Text& text, const std::u32string& letters) {
  return Break(FontOf(text), letters,
               text.wrap && text.size > 0 ? text.Area().Size().x / text.size + 0.001f : Infinity);
}

// Pixels for a canvas unit at which its letters are drawn: what the screen shows, in steps while it grows or shrinks.
float DrawnScale(const Text& text) {
  const Vec3 scale = text.Owner().Scale();
  const float shown = std::max(std::abs(scale.x), std::abs(scale.y));
  const float plain = 1 / CanvasUnitsPerPixel();
  if (!(shown > 0)) return plain;
  return plain * std::pow(SizeStep, std::ceil(std::log(shown / plain) / std::log(SizeStep) - 0.001f));
}

// The size at which its letters are drawn, pixels.
float LetterSize(const Text& text) { return std::min(text.size * DrawnScale(text), Font::Inside::LargestLetter); }

}  // namespace

COMPONENT(Text);

std::shared_ptr<Texture> Text::DrawnTexture() const { return FontOf(*this).atlas; }

std::size_t Text::Look() const {
  std::size_t look = std::hash<std::string>()(text);
  const auto add = [&](std::size_t value) { look = look * 1099511628211ull + value; };
  add(std::hash<const void*>()(font.get()));
  add(std::hash<float>()(size));
  add(std::hash<float>()(weight));
  add(std::hash<float>()(lineSpacing));
  add(static_cast<std::size_t>(align) * 2 + (wrap ? 1 : 0));
  add(std::hash<float>()(LetterSize(*this)));
  add(static_cast<std::size_t>(Font::Inside::moves));
  return look;
}

float Text::PreferredWidth() const {
  float widest = 0;
  for (const Line& line : Break(FontOf(*this), Letters(text), Infinity)) widest = std::max(widest, line.width);
  return widest * size;
}

float Text::PreferredHeight() const {
  const Font::Inside& inside = FontOf(*this);
  const auto lines = static_cast<float>(LinesOf(*this, Letters(text)).size());
  return (inside.ascent + inside.descent) * size * (1 + (lines - 1) * lineSpacing);
}

void Text::Build(UiMesh& into) {
  if (text.empty() || !(size > 0)) return;
  Font::Inside& inside = FontOf(*this);
  const std::u32string letters = Letters(text);
  const std::vector<Line> lines = LinesOf(*this, letters);

  const Rect room = Area().Local();
  const float lineHeight = (inside.ascent + inside.descent) * size * lineSpacing;
  const float height = lineHeight * static_cast<float>(lines.size() - 1) + (inside.ascent + inside.descent) * size;
  const Vec2 share = ShareOf(align);
  const float letterSize = LetterSize(*this);
  const float unit = size / letterSize;  // canvas units for a pixel of a letter

  float baseline = room.Max().y - share.y * (room.size.y - height) - inside.ascent * size;
  for (const Line& line : lines) {
    float pen = room.min.x + share.x * (room.size.x - line.width * size);
    for (std::size_t i = line.first; i < line.last; ++i) {
      const Glyph& glyph = inside.Get(letters[i], letterSize, weight * letterSize);
      if (glyph.size.x > 0) {
        // On whole pixels, so that the letters' edges stay sharp.
        const Vec2 corner = (glm::round(Vec2(pen, baseline) / unit) + glyph.offset) * unit;
        const Vec2 paper(inside.atlas->width, inside.atlas->height);
        into.AddQuad({corner, glyph.size * unit}, {glyph.corner / paper, glyph.size / paper}, color);
      }
      pen += inside.Advance(letters[i]) * size;
    }
    baseline -= lineHeight;
  }
}

}  // namespace Engine
