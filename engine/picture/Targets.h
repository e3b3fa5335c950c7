// The pictures that a frame is painted into on its way to the screen.
#pragma once

#include "engine/picture/Gl.h"
#include "engine/picture/Graphics.h"

namespace Engine {

struct Target {
  Gl::Framebuffer framebuffer;
  Gl::TextureName color, depth;
  int width = 0, height = 0;

  // Made anew when something differs. A format of 0 means none.
  void Resize(int newWidth, int newHeight, GLenum colorFormat, GLenum depthFormat);
  void Bind();

 private:
  GLenum colorFormat_ = 0, depthFormat_ = 0;
  int session_ = 0;
};

// With several samples a pixel; a plain picture can be taken of it.
struct SampledTarget {
  void Resize(int newWidth, int newHeight, int samples, GLenum colorFormat);
  void Bind();
  void CopyTo(Target& target, GLbitfield what);  // of the same size
  void Discard();  // what it holds isn't needed any more: phones needn't write it to memory

  int width = 0, height = 0;

 private:
  Gl::Framebuffer framebuffer_;
  Gl::Renderbuffer color_, depth_;
  GLenum colorFormat_ = 0;
  int samples_ = 0, session_ = 0;
};

}  // namespace Engine
