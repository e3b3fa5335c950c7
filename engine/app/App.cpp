/*
 * Carries a game from its options to an exit status. App::Run builds a Run, whose constructor
 * checks the files asked for and opens log, data folder and picture; then start makes the first
 * scene and Play loops. Each turn of the loop takes events or signals, feeds the script, advances
 * World by one frame and shows it. The goal flags and followsClock are shared by the whole file,
 * as the game reaches them through free functions that know no Run. A std::exception on the way is
 * printed and leaves the status at 2.
 */
#include "engine/app/App.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include <poll.h>
#include <unistd.h>

#include "engine/app/GuiPass.h"
#include "engine/app/TouchScript.h"
#include "engine/app/Window.h"
#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/core/World.h"
#include "engine/picture/Graphics.h"
#include "engine/services/Services.h"
#include "engine/sound/Sound.h"

namespace Engine {
namespace {

constexpr float FrameSeconds = 1.0f / 60;  // of runs that don't follow the clock
constexpr int OffscreenWidth = 540, OffscreenHeight = 960;

bool goalReached = false, goalLost = false;
bool followsClock = false;

// A folder for the saved data of a run that must find none and leave none.
class PassingFolder {
 public:
  PassingFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "doduva-XXXXXX").string();
    // mkdtemp writes the final name over the six X's, so path is set only afterwards.
    if (!mkdtemp(name.data())) throw std::runtime_error("no temporary folder can be made");
    path = name;
  }
  ~PassingFolder() {
    std::error_code ignored;
    // With an error code to fill, a failed removal doesn't throw out of the destructor, which
    // would end the program.
    std::filesystem::remove_all(path, ignored);
  }
  PassingFolder(const PassingFolder&) = delete;
  std::string path;
};

// Ctrl-C, a closed terminal and the like end a run offscreen as its last frame would, so that it cleans up behind
// itself. A second one ends it at once.
class Interruptions {
 public:
  static void Await() {
    struct sigaction action = {}, before = {};
    action.sa_handler = [](int signal) { came_ = signal; };
    // SA_RESETHAND restores the default action as the handler is entered, and so lets a second
    // signal of the same kind through.
    action.sa_flags = static_cast<int>(SA_RESETHAND);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
      sigaction(signal, &action, &before);
      if (before.sa_handler == SIG_IGN) std::signal(signal, SIG_IGN);  // started so by nohup, or in the background
    }
    std::signal(SIGPIPE, SIG_IGN);  // it would end the program in the middle of a line
  }
  // Counts a console that nobody reads as SIGPIPE: either a write has failed or poll reports
  // POLLERR. That one is reported without being asked for, hence events of 0, and the timeout of 0
  // keeps the frame from waiting.
  static bool Came() {
    pollfd console{STDOUT_FILENO, 0, 0};  // a pipe without a reader is in error at once
    if (std::ferror(stdout) || (::poll(&console, 1, 0) > 0 && console.revents & POLLERR)) came_ = SIGPIPE;
    return came_ != 0;
  }
  static void EndProgram() {  // as who waits for it expects
    // SIGPIPE is still ignored here, and raise would just return. Dying of the signal itself lets
    // a shell see, for SIGINT, 128 + 2 = 130.
    std::signal(came_, SIG_DFL);
    std::raise(came_);
  }

 private:
  // The handler may interrupt any instruction, so it does no more than store into this type. 0
  // means that none came, as signal numbers start at 1.
  static inline volatile std::sig_atomic_t came_ = 0;
};

void CheckWritable(const std::string& file) {
  if (!file.empty() && !Files::CanWrite(file)) throw std::runtime_error(fmt::format("'{}' can't be written", file));
}

TouchScript ReadScript(const std::string& file) {
  if (file.empty()) return {};
  const std::optional<std::string> text = Files::Read(file);
  if (!text) throw std::runtime_error(fmt::format("'{}' can't be read", file));
  try {
    return TouchScript(*text);
  } catch (const std::runtime_error& problem) {
    throw std::runtime_error(fmt::format("{}, {}", file, problem.what()));
  }
}

void ListCosts(const std::string& picture) {
  const Graphics::Counts all = Graphics::LastFrame();
  fmt::print("{}: {} triangles in {} draw calls\n{:>9} {:>9} {:>6} {:>6} {:>6}\n", picture, all.triangles,
             all.drawCalls, "triangles", "in shadow", "calls", "copies", "m away");
  for (const PictureCost& cost : Graphics::CostsOfLastFrame())
    fmt::print("{:9} {:9} {:6} {:6} {:6.1f}  {:32} {}\n", cost.triangles, cost.shadowTriangles, cost.drawCalls,
               cost.copies, cost.nearest, cost.what, cost.where);
}

class Run {
 public:
  explicit Run(const AppOptions& options) : options_(options), script_(ReadScript(options.script)) {
    // A window alone isn't enough: with --seconds it takes fixed steps, too, and Window::Show
    // doesn't wait for the display.
    followsClock = !options.offscreen && !IsFinite(options.seconds);
    for (const auto& picture : options.pictures) CheckWritable(picture.file);
    CheckWritable(options.sound);
    CheckWritable(options.log);
    if (IsEndless() && !options.sound.empty())
      throw std::runtime_error("--record needs --seconds when nobody can close a window");
    if (options.offscreen) Interruptions::Await();
    if (!options.log.empty()) Log::ToFile(options.log);
    // taken_ walks through the pictures once, so they must be in order of time. Being stable, the
    // sort keeps those of one time as they were given.
    std::stable_sort(options_.pictures.begin(), options_.pictures.end(),
                     [](const auto& a, const auto& b) { return a.time < b.time; });
    if (options.seed) {
      Random::Seed(*options.seed);
      Random::SetClockSeed(*options.seed);
    }
    ChooseDataFolder();
    OpenPicture();
  }

  // Also runs when start or Play throws, and then it is this StopRecording that ends the sound.
  // The window and the passing folder are members and go after this body, so the window's GL
  // context still exists in Graphics::Close.
  ~Run() {
    followsClock = false;
    World::Reset();
    Sound::StopRecording();
    Graphics::Close();
  }
  Run(const Run&) = delete;

  int Play() {
    Log::BeginFile();  // only now that there is something to play does it replace an older one
    if (!options_.sound.empty() && !Sound::Record(options_.sound)) hasFailed_ = true;
    double last = Time::RealSinceStart();
    while (!(options_.untilGoal && (goalReached || goalLost)) && !IsOver()) {
      if (window_ ? !window_->ReadEvents() : Interruptions::Came()) break;
      script_.Feed(time_);
      const double now = Time::RealSinceStart();
      const float seconds = followsClock ? static_cast<float>(now - last) : FrameSeconds;
      last = now;
      World::Frame(seconds);
      Show();
      // Added after Show, which thus sees the time at which the frame began: a picture for 0 shows
      // the first frame, one for 0.5 at fixed steps the 31st.
      time_ += seconds;
      if (options_.afterFrame && !options_.afterFrame(time_)) break;
    }
    // With --seconds 1 and a picture for 1, the loop ends before that picture is due within it; it
    // is taken here.
    if (taken_ < options_.pictures.size()) Show();  // of the very end
    for (; taken_ < options_.pictures.size(); ++taken_)
      Log::Warning(fmt::format("the run was over before '{}'", options_.pictures[taken_].file));
    World::Pause(true);  // as on a phone: first put away, which saves, then ended
    // StopRecording stands on the left so that it is called even if something has failed already.
    // A failed write outranks the goal.
    if (!Sound::StopRecording() || hasFailed_) return 2;
    return goalLost || (options_.untilGoal && !goalReached) ? 1 : 0;
  }

 private:
  bool IsOver() const {
    // Tested before a frame: with --seconds 1 at fixed steps, 60 frames bring time_ to 1 and no
    // other follows.
    if (time_ >= options_.seconds) return true;
    const bool onlyForPictures =
        options_.offscreen && !IsFinite(options_.seconds) && !options_.untilGoal && !options_.pictures.empty();
    return onlyForPictures && taken_ == options_.pictures.size();
  }

  // True when no time, goal or last picture would end the run.
  bool IsEndless() const {
    return options_.offscreen && !IsFinite(options_.seconds) && !options_.untilGoal && options_.pictures.empty();
  }

  // Runs that are to be repeated neither find nor leave anything saved.
  void ChooseDataFolder() {
    if (options_.data.empty() && !options_.offscreen && !options_.seed) return;
    // A folder named with --data is used even offscreen or with a seed; only without one is a
    // passing folder made. Preferences are reloaded last, when the new folder is in place.
    if (options_.data.empty()) passing_.emplace();
    const std::string folder = passing_ ? passing_->path : options_.data;
    if (!Files::CreateFolder(folder)) throw std::runtime_error(fmt::format("the folder '{}' can't be made", folder));
    Files::SetDataFolder(folder);
    Preferences::Reload();
  }

  void OpenPicture() {
    if (options_.offscreen) {
      // OpenAL Soft reads this as it starts, so it has to be set before Sound::HasDevice below.
      setenv("ALSOFT_DRIVERS", "null", 1);
      Graphics::SetScreenSize(options_.width > 0 ? options_.width : OffscreenWidth,
                              options_.height > 0 ? options_.height : OffscreenHeight);
    } else {
      window_.emplace(options_.width, options_.height);
    }
    const Vec2 screen = Graphics::ScreenSize();
    if (options_.notchTop + options_.notchBottom >= screen.y)
      throw std::runtime_error(fmt::format("--notch leaves nothing of a picture {} pixels high", screen.y));
    // Counted from the lower left corner: 960 pixels with 40 off the top and 20 off the bottom
    // leave 900, starting at 20.
    if (options_.notchTop + options_.notchBottom > 0)
      Graphics::SetSafeArea(
          {{0, options_.notchBottom}, {screen.x, screen.y - options_.notchTop - options_.notchBottom}});
    Graphics::Open(options_.offscreen);
    Sound::HasDevice();  // opening it takes several frames, which the first sound can't wait
    GuiPass::Install();
  }

  void Show() {
    const auto isDue = [this] { return taken_ < options_.pictures.size() && options_.pictures[taken_].time <= time_; };
    // Offscreen, only frames that a picture is due in are drawn at all; the others just advance
    // the world.
    if (options_.offscreen && !isDue()) return;
    Graphics::DrawFrame();
    for (; isDue(); ++taken_) {
      const std::string& file = options_.pictures[taken_].file;
      if (!Graphics::SavePicture(file)) {
        Log::Error(fmt::format("'{}' can't be written", file));
        hasFailed_ = true;
      }
      if (options_.listCosts) ListCosts(file);
    }
    if (window_) window_->Show(followsClock);
  }

  AppOptions options_;
  TouchScript script_;
  std::optional<PassingFolder> passing_;
  std::optional<Window> window_;
  double time_ = 0;  // s of the run
  // The next picture in order of time; those before it have been tried, written or not.
  std::size_t taken_ = 0;
  bool hasFailed_ = false;  // to write what was asked for
};

}  // namespace

int App::Run(const AppOptions& options, const std::function<void()>& start) {
  goalReached = goalLost = false;
  int status = 2;
  try {
    Engine::Run run(options);
    start();
    status = run.Play();
  } catch (const std::exception& problem) {
    if (*problem.what()) fmt::print(stderr, "{}\n", problem.what());
  }
  // Must follow the try block, whose end has destroyed run: the signal ends the program without
  // destructors, and the passing folder would stay behind.
  if (options.offscreen && Interruptions::Came()) Interruptions::EndProgram();
  return status;
}

bool App::FollowsClock() { return followsClock; }
void App::GoalReached() { goalReached = true; }
void App::GoalLost() { goalLost = true; }

}  // namespace Engine
