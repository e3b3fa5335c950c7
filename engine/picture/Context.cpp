/*
 * Opens a context of OpenGL ES 3 on a machine that may have no screen, and closes it again. The
 * display, context and surface are shared by the whole process, so there is one such context at a
 * time, and it is current on the thread that opened it.
 */
#include "engine/picture/Context.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>

namespace Engine {

namespace {

EGLDisplay display = EGL_NO_DISPLAY;
EGLContext context = EGL_NO_CONTEXT;
EGLSurface surface = EGL_NO_SURFACE;

EGLDisplay FindDisplay() {
  constexpr EGLenum surfaceless = 0x31DD;  // EGL_PLATFORM_SURFACELESS_MESA
  const auto forPlatform =
      reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
  // Knowing the function doesn't mean that the platform is there, so the display is tried as well
  // before the default one gets its turn.
  if (forPlatform) {
    const EGLDisplay found = forPlatform(surfaceless, EGL_DEFAULT_DISPLAY, nullptr);
    if (found != EGL_NO_DISPLAY && eglInitialize(found, nullptr, nullptr)) return found;
  }
  const EGLDisplay found = eglGetDisplay(EGL_DEFAULT_DISPLAY);
  return found != EGL_NO_DISPLAY && eglInitialize(found, nullptr, nullptr) ? found : EGL_NO_DISPLAY;
}

}  // namespace

bool OpenOffscreenContext() {
  display = FindDisplay();
  if (display == EGL_NO_DISPLAY || !eglBindAPI(EGL_OPENGL_ES_API)) return false;
  const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE};
  EGLConfig config = nullptr;
  EGLint count = 0;
  if (!eglChooseConfig(display, wanted, &config, 1, &count) || count == 0) return false;
  const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 0, EGL_NONE};
  context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
  if (context == EGL_NO_CONTEXT) return false;
  // Nothing needs to fit into this surface; it is there so that the context has one to be made
  // current with.
  const EGLint size[] = {EGL_WIDTH, 1, EGL_HEIGHT, 1, EGL_NONE};
  surface = eglCreatePbufferSurface(display, config, size);
  if (eglMakeCurrent(display, surface, surface, context)) return true;
  CloseOffscreenContext();
  return false;
}

void CloseOffscreenContext() {
  if (display == EGL_NO_DISPLAY) return;
  // Let go first: a context that is still current would only be marked for destruction.
  eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
  if (surface != EGL_NO_SURFACE) eglDestroySurface(display, surface);
  if (context != EGL_NO_CONTEXT) eglDestroyContext(display, context);
  surface = EGL_NO_SURFACE;
  context = EGL_NO_CONTEXT;
  display = EGL_NO_DISPLAY;
}

}  // namespace Engine
