// The letters of a font as pictures: drawn when a text first needs them, kept in one growing texture.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/canvas/Canvas.h"

typedef struct FT_FaceRec_* FT_Face;

namespace Engine {

struct Glyph {
  Vec2 offset{};  // pixels from the pen to its lower left corner
  Vec2 size{};    // pixels; none: a blank
  Vec2 corner{};  // in the texture, pixels
};

struct Font::Inside {
  ~Inside();
  void AddFace(FT_Face face);  // the first gives the look, later ones add letters that it lacks
  bool HasFaces() const { return !faces_.empty(); }
  float Advance(char32_t letter) { return SpacingOf(letter).advance; }  // share of the text's size
  const Glyph& Get(char32_t letter, float pixels, float thicker);       // both in pixels

  std::string bytes;                           // of the file, when it isn't read in place
  float ascent = 0.8f, descent = 0.2f;         // shares of the text's size
  std::shared_ptr<Texture> atlas;              // white, with the letters' coverage
  static constexpr float LargestLetter = 400;  // pixels; larger texts stretch it
  static int moves;                            // counts what made earlier shares of an atlas wrong

 private:
  struct Spacing {
    float advance = 0, shift = 0;  // shares of the text's size
  };
  Spacing SpacingOf(char32_t letter);
  FT_Face FaceOf(char32_t letter) const;  // the first that has it, else the first of all
  Vec2 Reserve(int width, int height);

  std::vector<FT_Face> faces_;
  std::unordered_map<char32_t, Spacing> spacings_;
  std::unordered_map<std::uint64_t, Glyph> glyphs_;
  int shelfX_ = 0, shelfY_ = 0, shelfHeight_ = 0;
};

const char* DefaultFontFile();  // null when there is none
std::u32string Letters(std::string_view utf8);

}  // namespace Engine
