// The window, its fingers and keys.
#pragma once

#include <functional>

struct SDL_Window;
union SDL_Event;

namespace Engine {

class Window {
 public:
  Window(int width, int height);  // 0: as the display suggests; throws std::runtime_error
  ~Window();
  Window(const Window&) = delete;

  bool ReadEvents();       // false when it was closed. Waits while the program is in the background
  void Show(bool inStep);  // the drawn frame, in step with the display or at once

 private:
  void Read(const SDL_Event& event);
  void MeasureScreen();

  SDL_Window* window_ = nullptr;
  void* context_ = nullptr;
  bool isClosed_ = false, isPaused_ = false;
  int interval_ = -1;
  double lastShown_ = 0;
};

}  // namespace Engine
