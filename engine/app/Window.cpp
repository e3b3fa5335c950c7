/*
 * Opens an SDL window with an OpenGL ES 3.0 context, passes its events on and shows finished
 * frames. ReadEvents empties the queue into Read, which tells Input of touches and keys and World
 * of pause and focus. Closing only sets isClosed_, which the main loop learns from ReadEvents'
 * result. Show swaps the buffers and, for runs that follow the clock, keeps the pace.
 */
#include "engine/app/Window.h"

#include <SDL.h>

#include <cstdlib>
#include <stdexcept>
#include <thread>

#include "engine/canvas/Canvas.h"
#include "engine/core/Time.h"
#include "engine/core/World.h"
#include "engine/picture/Graphics.h"
#include "engine/services/Services.h"

namespace Engine {
namespace {

constexpr float PhoneAspect = 9.0f / 16;
constexpr float ShareOfDisplay = 0.85f;  // of its height
constexpr int MousePointer = 0;          // fingers count from 1

[[noreturn]] void Fail(const char* what) { throw std::runtime_error(fmt::format("{}: {}", what, SDL_GetError())); }

// Without a display the library falls back on drivers that show nothing. Asked for by name, they are fine.
bool ShowsWindows() {
  const std::string_view driver = SDL_GetCurrentVideoDriver();
  return (driver != "offscreen" && driver != "dummy") || std::getenv("SDL_VIDEODRIVER");
}

Key KeyOf(SDL_Scancode code) {
  // Relies on both enumerations running without gaps: D lies 3 after A in each. The digit 0 is
  // handled apart because SDL puts it after 9.
  const auto from = [&](SDL_Scancode first, Key key) { return static_cast<Key>(static_cast<int>(key) + code - first); };
  if (code >= SDL_SCANCODE_A && code <= SDL_SCANCODE_Z) return from(SDL_SCANCODE_A, Key::A);
  if (code >= SDL_SCANCODE_1 && code <= SDL_SCANCODE_9) return from(SDL_SCANCODE_1, Key::Digit1);
  switch (code) {
    case SDL_SCANCODE_0:
      return Key::Digit0;
    case SDL_SCANCODE_SPACE:
      return Key::Space;
    case SDL_SCANCODE_RETURN:
      return Key::Enter;
    case SDL_SCANCODE_ESCAPE:
    case SDL_SCANCODE_AC_BACK:
      return Key::Escape;
    case SDL_SCANCODE_BACKSPACE:
      return Key::Backspace;
    case SDL_SCANCODE_LSHIFT:
    case SDL_SCANCODE_RSHIFT:
      return Key::Shift;
    case SDL_SCANCODE_LEFT:
      return Key::Left;
    case SDL_SCANCODE_RIGHT:
      return Key::Right;
    case SDL_SCANCODE_UP:
      return Key::Up;
    case SDL_SCANCODE_DOWN:
      return Key::Down;
    default:
      return Key::None;
  }
}

}  // namespace

Window::Window(int width, int height) {
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // a finger is no mouse as well
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");
  // SDL_Init gives 0 on success, and only then is ShowsWindows asked: before that SDL has no
  // driver to name, and a string_view can't be made from null.
  if (SDL_Init(SDL_INIT_VIDEO) || !ShowsWindows())
    throw std::runtime_error("there is no display; --offscreen needs none");
  SDL_DisplayMode display{};
  SDL_GetDesktopDisplayMode(0, &display);
  // Without a height the width is derived as well: a display 1080 high gives 918 by 516. On small
  // displays the height stays at 480 or more.
  if (height <= 0) {
    height = std::max(static_cast<int>(static_cast<float>(display.h) * ShareOfDisplay), 480);
    width = static_cast<int>(static_cast<float>(height) * PhoneAspect);
  }

  // These must be set before the window is made, as SDL chooses its pixel format by them.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  window_ = SDL_CreateWindow(Device::ProductName().c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width,
                             height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  if (!window_) Fail("no window");
  context_ = SDL_GL_CreateContext(window_);
  if (!context_) Fail("no OpenGL ES 3 in this window");

  SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(window_), &Device::Told().screenDpi, nullptr, nullptr);
  // SDL gives 0 when it doesn't know the rate.
  if (display.refresh_rate > 0) Graphics::SetRefreshRate(display.refresh_rate);
  MeasureScreen();
}

// In this order: the context belongs to the window, and both need SDL running.
Window::~Window() {
  if (context_) SDL_GL_DeleteContext(context_);
  if (window_) SDL_DestroyWindow(window_);
  SDL_Quit();
}

// Asks for the drawable's pixels, which on displays of high density are more than the window's own
// units.
void Window::MeasureScreen() {
  int width = 0, height = 0;
  SDL_GL_GetDrawableSize(window_, &width, &height);
  if (width > 0 && height > 0) Graphics::SetScreenSize(width, height);
}

// First takes what is waiting. While paused it then sleeps in SDL_WaitEvent until an event ends
// the pause or closes the window, so no frame is played and the processor rests.
bool Window::ReadEvents() {
  SDL_Event event;
  while (SDL_PollEvent(&event)) Read(event);
  while (isPaused_ && !isClosed_ && SDL_WaitEvent(&event)) Read(event);
  return !isClosed_;
}

void Window::Read(const SDL_Event& event) {
  const auto pause = [this](bool paused) {
    // Several events can report the same change, such as minimizing and going to the background;
    // only the first of them reaches World.
    if (std::exchange(isPaused_, paused) == paused) return;
    World::Pause(paused);
    if (paused) Input::LetGo();
  };
  const auto mouse = [this](Input::Pointer what, int x, int y) {
    int width = 1, height = 1;
    SDL_GetWindowSize(window_, &width, &height);
    // The mouse comes in window units from the top, so it goes through shares of the window to
    // pixels of the screen. The half aims at a unit's middle: y = 0 of 960 gives 1 - 0.5 / 960,
    // just inside the upper edge.
    const Vec2 share((static_cast<float>(x) + 0.5f) / static_cast<float>(width),
                     1 - (static_cast<float>(y) + 0.5f) / static_cast<float>(height));
    Input::Feed(what, share * Graphics::ScreenSize(), MousePointer);
  };
  const auto finger = [&](Input::Pointer what) {
    // SDL already gives fingers as shares from 0 to 1. The number ends up between 1 and 65536 and
    // so never meets MousePointer.
    Input::Feed(what, Vec2(event.tfinger.x, 1 - event.tfinger.y) * Graphics::ScreenSize(),
                static_cast<int>(event.tfinger.fingerId & 0xFFFF) + 1);
  };

  switch (event.type) {
    case SDL_QUIT:
      isClosed_ = true;
      break;
    case SDL_APP_WILLENTERBACKGROUND:
      pause(true);
      break;
    case SDL_APP_DIDENTERFOREGROUND:
      pause(false);
      break;
    case SDL_APP_LOWMEMORY:
      Device::LowMemory()();
      break;
    case SDL_WINDOWEVENT:
      switch (event.window.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
          MeasureScreen();
          break;
        case SDL_WINDOWEVENT_MINIMIZED:
          pause(true);
          break;
        case SDL_WINDOWEVENT_RESTORED:
          pause(false);
          break;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
          World::Focus(true);
          break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
          World::Focus(false);
          Input::LetGo();
          break;
      }
      break;
    case SDL_MOUSEBUTTONDOWN:
      if (event.button.button == SDL_BUTTON_LEFT) mouse(Input::Pointer::Press, event.button.x, event.button.y);
      break;
    case SDL_MOUSEBUTTONUP:
      if (event.button.button == SDL_BUTTON_LEFT) mouse(Input::Pointer::Release, event.button.x, event.button.y);
      break;
    case SDL_MOUSEMOTION:
      // Motion is passed on with no button held as well, so a Drag may come without a Press before
      // it.
      mouse(Input::Pointer::Drag, event.motion.x, event.motion.y);
      break;
    case SDL_MOUSEWHEEL:
      Input::FeedWheel({event.wheel.preciseX, event.wheel.preciseY});
      break;
    case SDL_FINGERDOWN:
      finger(Input::Pointer::Press);
      break;
    case SDL_FINGERMOTION:
      finger(Input::Pointer::Drag);
      break;
    case SDL_FINGERUP:
      finger(Input::Pointer::Release);
      break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      // Held keys repeat SDL_KEYDOWN; only the real press and release go on. Keys without a match
      // arrive as Key::None.
      if (!event.key.repeat) Input::FeedKey(KeyOf(event.key.keysym.scancode), event.type == SDL_KEYDOWN);
      break;
  }
}

void Window::Show(bool inStep) {
  const GraphicsQuality& quality = Graphics::Quality();
  const int interval = inStep ? quality.verticalSync : 0;
  // SDL is told only when the interval changes. Out of step it is 0, and the swap doesn't wait for
  // the display.
  if (std::exchange(interval_, interval) != interval) SDL_GL_SetSwapInterval(interval);
  if (inStep && quality.targetFrameRate > 0) {  // displays are faster than that, or don't wait at all
    // Sleeps a little less than a whole frame: for 30 a second until 32.3 ms after the last one
    // instead of 33.3. The swap's own wait covers the rest; a full sleep could just miss a refresh
    // and lose another.
    const double due = lastShown_ + 0.97 / quality.targetFrameRate - Time::RealSinceStart();
    if (due > 0) std::this_thread::sleep_for(std::chrono::duration<double>(due));
  }
  SDL_GL_SwapWindow(window_);
  // Taken after the swap, so the time it waited counts towards the next frame.
  lastShown_ = Time::RealSinceStart();
}

}  // namespace Engine
