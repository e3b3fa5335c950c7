/*
 * Decodes UTF-8, opens font faces through FreeType and draws letters on demand into one texture
 * per font. Get looks for a picture by letter, size and thickness; on a miss it picks a face, asks
 * SpacingOf for the sideways shift, renders the outline and copies it to the place that Reserve
 * hands out. Widths come from unscaled metrics as shares of the text's size, so they hold for
 * every pixel size. Whenever an atlas is made, grows or is started afresh, the shared counter
 * moves goes up, which makes the canvases look at their meshes again.
 */
#include <filesystem>
#include <stdexcept>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include "engine/canvas/Glyphs.h"
#include "engine/core/Log.h"

namespace Engine {
namespace {

constexpr int PaperWidth = 1024, FirstPaper = 512, HighestPaper = 2048;  // pixels; higher than any letter
constexpr float SideRoom = 0.055f;  // shares of the text's size on both sides of a letter
constexpr float BlankWidth = 0.33f;
constexpr int Gap = 1;  // between two letters, for smooth edges

// The first that is there gives the look; the others add letters that it lacks.
const char* const Places[] = {
    "/usr/share/fonts/truetype/motoya-l-maruberi/MTLmr3m.ttf",
    "/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf",
    "/usr/share/fonts-droid-fallback/truetype/DroidSansFallback.ttf",
    "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
};

FT_Library Library() {
  // Started once, at first use, and not shut down, so fonts that die at the program's end can
  // still release their faces.
  static const FT_Library library = [] {
    FT_Library made = nullptr;
    if (FT_Init_FreeType(&made)) throw std::runtime_error("the font library can't start");
    return made;
  }();
  return library;
}

FT_Pos PlainAdvance(FT_Face face, char letter) {
  return FT_Load_Char(face, static_cast<FT_ULong>(letter), FT_LOAD_NO_SCALE) ? 0 : face->glyph->metrics.horiAdvance;
}
// Narrow i and wide M with the same advance mean a font of equal widths. Both loads overwrite the
// face's glyph slot.
bool HasEqualLetters(FT_Face face) { return PlainAdvance(face, 'i') == PlainAdvance(face, 'M'); }

// Four bytes a pixel. As rows are stored one after another, this is also the offset at which the
// row of that number starts.
std::size_t Bytes(int paperHeight) {
  return static_cast<std::size_t>(PaperWidth) * static_cast<std::size_t>(paperHeight) * 4;
}

}  // namespace

ASSET(Font);

int Font::Inside::moves = 0;

const char* DefaultFontFile() {
  const auto isThere = [](const char* place) { return std::filesystem::exists(place); };
  const auto found = std::find_if(std::begin(Places), std::end(Places), isThere);
  return found == std::end(Places) ? nullptr : *found;
}

std::u32string Letters(std::string_view utf8) {
  std::u32string letters;
  letters.reserve(utf8.size());
  for (std::size_t i = 0; i < utf8.size();) {
    const auto first = static_cast<unsigned char>(utf8[i++]);
    // The first byte tells how many follow; -1 marks a stray following byte, which can't equal
    // read below and so becomes U+FFFD.
    const int more = first < 0x80 ? 0 : first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : -1;
    // The mask keeps the payload of the first byte. For C3 A9, more is 1, C3 & 1F gives 3, and 3
    // << 6 | 29 gives E9, the letter é.
    char32_t letter = more <= 0 ? first : first & (0x3Fu >> more);
    int read = 0;
    // Stops before a byte that doesn't belong, without consuming it: E3 followed by A gives U+FFFD
    // and then A.
    for (; read < more && i < utf8.size() && (static_cast<unsigned char>(utf8[i]) & 0xC0) == 0x80; ++read)
      letter = letter << 6 | (static_cast<unsigned char>(utf8[i++]) & 0x3Fu);
    letters.push_back(read == more ? letter : U'\uFFFD');
  }
  return letters;
}

void Font::Read(std::string_view bytes) {
  inside = std::make_shared<Inside>();
  // FreeType reads from this memory as long as the face lives and makes no copy, so the bytes are
  // kept here and must not change afterwards.
  inside->bytes = bytes;
  FT_Face face = nullptr;
  if (FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(inside->bytes.data()),
                         static_cast<FT_Long>(bytes.size()), 0, &face))
    throw std::runtime_error("not a font");
  inside->AddFace(face);
}

std::shared_ptr<Font> Font::Default() {
  static const std::shared_ptr<Font> font = [] {
    auto made = std::make_shared<Font>();
    made->name = "Default";
    made->inside = std::make_shared<Inside>();
    // FreeType returns 0 for success; places that don't open are passed over. Without any face the
    // font still exists, only empty.
    for (const char* place : Places)
      if (FT_Face face = nullptr; !FT_New_Face(Library(), place, 0, &face)) made->inside->AddFace(face);
    if (!made->inside->HasFaces())
      Log::Error("No font found: texts stay empty. Debian's package fonts-motoya-l-maruberi has one.");
    return made;
  }();
  return font;
}

Font::Inside::~Inside() {
  // Runs before the members are destroyed, so the faces go while their bytes are still there.
  for (FT_Face face : faces_) FT_Done_Face(face);
}

// Takes over the face, which the destructor releases. FreeType's descender is negative below the
// baseline: -200 of 1000 units becomes a descent of 0.2.
void Font::Inside::AddFace(FT_Face face) {
  if (faces_.empty()) {
    const auto units = static_cast<float>(std::max<int>(face->units_per_EM, 1));
    ascent = static_cast<float>(face->ascender) / units;
    descent = static_cast<float>(-face->descender) / units;
  }
  faces_.push_back(face);
}

FT_Face Font::Inside::FaceOf(char32_t letter) const {
  for (FT_Face face : faces_)
    if (FT_Get_Char_Index(face, letter)) return face;
  // The first face then supplies its sign for a missing letter; null comes only from a font
  // without faces.
  return faces_.empty() ? nullptr : faces_.front();
}

// A font whose letters are all equally wide is set like any other: every letter as wide as its own strokes. Digits
// stay alike, so that a count doesn't tremble.
Font::Inside::Spacing Font::Inside::SpacingOf(char32_t letter) {
  // Each letter is worked out once. One that can't be loaded keeps its entry of zeros and isn't
  // tried again.
  const auto [entry, isNew] = spacings_.try_emplace(letter);
  Spacing& spacing = entry->second;
  FT_Face face = isNew ? FaceOf(letter) : nullptr;
  if (!face || FT_Load_Glyph(face, FT_Get_Char_Index(face, letter), FT_LOAD_NO_SCALE)) return spacing;
  // A copy, because HasEqualLetters loads other letters into the same slot.
  const FT_Glyph_Metrics metrics = face->glyph->metrics;
  const auto em = static_cast<float>(std::max<int>(face->units_per_EM, 1));
  spacing.advance = static_cast<float>(metrics.horiAdvance) / em;
  const bool isLatin = letter >= U' ' && letter < 0x250 && !(letter >= U'0' && letter <= U'9');
  if (!isLatin || !HasEqualLetters(face)) return spacing;
  if (letter == U' ') {
    spacing.advance = BlankWidth;
  } else {
    // Strokes 200 wide in an em of 1000 give 0.2 + 0.11 = 0.31. With a bearing of 400 the shift is
    // 0.055 - 0.4 = -0.345, which leaves just the side room on the left.
    spacing.advance = static_cast<float>(metrics.width) / em + 2 * SideRoom;
    spacing.shift = SideRoom - static_cast<float>(metrics.horiBearingX) / em;
  }
  return spacing;
}

const Glyph& Font::Inside::Get(char32_t letter, float pixels, float thicker) {
  // In 64ths of a pixel: 12.5 becomes 800. The limits keep both numbers within their 16 bits of
  // the key, below the letter.
  const FT_F26Dot6 size = Clamp(std::lround(pixels * 64), 1L, 0x7FFFL),
                   extra = Clamp(std::lround(thicker * 64), 0L, 0xFFFL);
  const std::uint64_t key = static_cast<std::uint64_t>(letter) << 32 | static_cast<std::uint64_t>(extra) << 16 |
                            static_cast<std::uint64_t>(size);
  if (const auto found = glyphs_.find(key); found != glyphs_.end()) return found->second;

  Glyph glyph;
  FT_Face face = FaceOf(letter);
  // Asked before the glyph is loaded at its size, since SpacingOf may load into the same slot.
  const float shift = SpacingOf(letter).shift;
  // At 72 dots per inch a point is a pixel, so size passes unconverted.
  if (face && !FT_Set_Char_Size(face, 0, size, 72, 72) &&
      !FT_Load_Glyph(face, FT_Get_Char_Index(face, letter), FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) {
    FT_Outline& outline = face->glyph->outline;
    FT_Outline_Embolden(&outline, extra);
    FT_Outline_Translate(&outline, std::lround(shift * static_cast<float>(size)) - extra / 2,
                         -extra / 2);  // it has grown to the right and up
    FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL);
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    glyph.size = Vec2(width, height);
    // From the top edge down to the bottom one: a top of 10 and a height of 13 give -3, below the
    // baseline.
    glyph.offset = Vec2(face->glyph->bitmap_left, face->glyph->bitmap_top - height);
    if (width > 0 && height > 0) {
      glyph.corner = Reserve(width, height);
      // FreeType's rows run downwards, the atlas's upwards. With the corner at 100 and a height of
      // 10, row 0 goes to 109 and the last to 100.
      const int left = static_cast<int>(glyph.corner.x), top = static_cast<int>(glyph.corner.y) + height - 1;
      for (int row = 0; row < height; ++row)
        for (int x = 0; x < width; ++x)
          atlas->pixels[Bytes(top - row) + static_cast<std::size_t>(left + x) * 4 + 3] =
              bitmap.buffer[row * bitmap.pitch + x];
      atlas->Changed();
    }
  }
  // Entered only now, because Reserve may empty glyphs_. Blanks and failures are kept too. The
  // reference holds until the paper is started afresh.
  return glyphs_.emplace(key, glyph).first->second;
}

// Letters stand on shelves, from the bottom up. Full paper doubles its height; the highest is started afresh.
Vec2 Font::Inside::Reserve(int width, int height) {
  if (shelfX_ + width + Gap > PaperWidth) {
    shelfX_ = 0;
    shelfY_ += shelfHeight_;
    shelfHeight_ = 0;
  }
  const int present = atlas ? atlas->height : 0;
  if (shelfY_ + height + Gap > present) {
    // Growth leaves the pixel corners right but not the shares: row 256 is 0.5 of a height of 512
    // and 0.25 of 1024.
    ++moves;
    const bool isFull = present >= HighestPaper;
    if (isFull) {
      glyphs_.clear();
      shelfX_ = shelfY_ = shelfHeight_ = 0;
    }
    if (!atlas) {
      atlas = std::make_shared<Texture>();
      atlas->name = "Letters";
      atlas->width = PaperWidth;
      atlas->linear = true;
    }
    atlas->height = isFull ? present : std::max(present * 2, FirstPaper);
    // Full paper is emptied and refilled blank. Growing paper only gains rows at the end, as its
    // width is fixed and old offsets stay valid.
    atlas->pixels.resize(isFull ? 0 : atlas->pixels.size());
    for (std::size_t i = atlas->pixels.size(); i < Bytes(atlas->height); i += 4)
      atlas->pixels.insert(atlas->pixels.end(), {255, 255, 255, 0});
  }
  const Vec2 corner(shelfX_, shelfY_);
  shelfX_ += width + Gap;
  shelfHeight_ = std::max(shelfHeight_, height + Gap);
  return corner;
}

}  // namespace Engine
