/*
 * Makes and binds the framebuffers that are painted into off the screen. Target keeps its pictures
 * in textures, which shaders can read; SampledTarget keeps several samples a pixel in
 * renderbuffers, and CopyTo resolves them into a Target. Resize comes first, and returns at once
 * when nothing differs, so it can't be relied on to bind: call Bind before painting. Discard
 * belongs after the last CopyTo, as the contents are undefined from then on.
 */
#include "engine/picture/Targets.h"

namespace Engine {

namespace {

void MakeTexture(GLuint name, int width, int height, GLenum format) {
  const bool isDepth = format == GL_DEPTH_COMPONENT24, hasStencil = format == GL_DEPTH24_STENCIL8,
             isHalf = format == GL_RGBA16F;
  // Works on the unit Gl::Uploading, so that textures bound to other units stay. That unit is
  // still the active one afterwards.
  glActiveTexture(GL_TEXTURE0 + Gl::Uploading);
  glBindTexture(GL_TEXTURE_2D, name);
  // Without data this only reserves memory. Format and type must still suit the internal format,
  // or OpenGL ES refuses the call.
  glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(format), width, height, 0,
               isDepth      ? GL_DEPTH_COMPONENT
               : hasStencil ? GL_DEPTH_STENCIL
                            : GL_RGBA,
               isDepth      ? GL_UNSIGNED_INT
               : hasStencil ? GL_UNSIGNED_INT_24_8
               : isHalf     ? GL_HALF_FLOAT
                            : GL_UNSIGNED_BYTE,
               nullptr);
  // Only level 0 exists, and the default filter would ask for mipmaps and leave the texture
  // incomplete. Depth takes the nearest texel, as OpenGL ES doesn't filter plain depth values
  // linearly.
  const GLint filter = isDepth || hasStencil ? GL_NEAREST : GL_LINEAR;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

}  // namespace

void Target::Resize(int newWidth, int newHeight, GLenum colorFormat, GLenum depthFormat) {
  // Another session forces a rebuild even when size and formats are the same.
  if (session_ == Gl::Session() && width == newWidth && height == newHeight && colorFormat_ == colorFormat &&
      depthFormat_ == depthFormat)
    return;
  session_ = Gl::Session();
  width = newWidth;
  height = newHeight;
  colorFormat_ = colorFormat;
  depthFormat_ = depthFormat;
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Get());
  if (colorFormat) {
    MakeTexture(color.Get(), width, height, colorFormat);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color.Get(), 0);
  }
  if (depthFormat) {
    MakeTexture(depth.Get(), width, height, depthFormat);
    // The joint format has to be attached at the joint point, or its stencil part wouldn't be in
    // use.
    const GLenum place = depthFormat == GL_DEPTH24_STENCIL8 ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT;
    glFramebufferTexture2D(GL_FRAMEBUFFER, place, GL_TEXTURE_2D, depth.Get(), 0);
  }
}

void Target::Bind() {
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Get());
  // The viewport isn't part of a framebuffer, so that of the last target would otherwise remain.
  glViewport(0, 0, width, height);
}

void SampledTarget::Resize(int newWidth, int newHeight, int samples, GLenum colorFormat) {
  if (session_ == Gl::Session() && width == newWidth && height == newHeight && samples_ == samples &&
      colorFormat_ == colorFormat)
    return;
  session_ = Gl::Session();
  width = newWidth;
  height = newHeight;
  // Keeps the number asked for, not the one granted below, so that the same request returns early
  // next time.
  samples_ = samples;
  colorFormat_ = colorFormat;
  GLint most = 1;
  // The driver lists its sample counts from the highest down, so the first one is the most.
  glGetInternalformativ(GL_RENDERBUFFER, colorFormat, GL_SAMPLES, 1, &most);
  // Asking for more than the driver offers is an error: 8 wanted with 4 on offer gives 4. One
  // sample or fewer becomes 0, plain storage.
  const GLsizei count = samples > 1 ? std::min(samples, most) : 0;
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_.Get());
  glBindRenderbuffer(GL_RENDERBUFFER, color_.Get());
  glRenderbufferStorageMultisample(GL_RENDERBUFFER, count, colorFormat, width, height);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color_.Get());
  glBindRenderbuffer(GL_RENDERBUFFER, depth_.Get());
  // Colour and depth need the same count, or the framebuffer is incomplete.
  glRenderbufferStorageMultisample(GL_RENDERBUFFER, count, GL_DEPTH24_STENCIL8, width, height);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, depth_.Get());
}

void SampledTarget::Bind() {
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_.Get());
  glViewport(0, 0, width, height);
}

void SampledTarget::CopyTo(Target& target, GLbitfield what) {
  glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_.Get());
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target.framebuffer.Get());
  // Resolving samples in OpenGL ES needs equal rectangles and matching formats, and depth can only
  // be copied with GL_NEAREST. Both bindings have changed afterwards, so bind again before
  // painting on.
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, what, GL_NEAREST);
}

void SampledTarget::Discard() {
  constexpr GLenum all[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_STENCIL_ATTACHMENT};
  // Bound for reading only, so that the target being painted into stays bound.
  glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_.Get());
  glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 2, all);
}

}  // namespace Engine
