/*
 * Prints each logged line at once to the console and to a file if one was asked for, and queues it
 * for the listeners. Write does this for all four levels, on whichever thread logs. Deliver later
 * empties the queue and calls the listeners. One lock guards the shared state, but it isn't held
 * while listeners run, so they may log, listen or stop listening themselves.
 */
#include "engine/core/Log.h"

#include <cstdio>
#include <mutex>
#include <vector>

#if __has_include(<execinfo.h>)
#include <execinfo.h>
#endif

#include "engine/core/Component.h"
#include "engine/core/LogLines.h"
#include "engine/core/Scheduler.h"
#include "engine/core/World.h"

namespace Engine {

namespace {
struct Listener {
  int id;
  std::function<void(const Log::Line&)> told;
};
struct Waiting {
  Log::Line line;
  int from;  // the listener that logged it; 0 for everybody else
};

// Recursive because Write holds it while it calls BeginFile, which locks again. It is never
// deleted, so destructors that run at exit can still log.
std::recursive_mutex& Lock() {
  static auto& lock = *new std::recursive_mutex;
  return lock;
}
struct State {
  std::vector<Waiting> waiting;
  std::vector<Listener> listeners;
  int lastListener = 0;
  std::string path;  // of a file that hasn't been begun
  std::FILE* file = nullptr;
  bool quiet = false;
};
State& Its() {
  static State& state = *new State;
  return state;
}
// One for each thread: a line from another thread counts as 0 even while a listener runs on this
// one.
thread_local int told = 0;  // the listener that runs now

// A component "Light" owned by "Lamp" gives "Lamp, Light". Null and other kinds of object give an
// empty text, and Write then adds nothing.
std::string NameOf(const Object* context) {
  if (const auto* object = dynamic_cast<const SceneObject*>(context)) return object->Name();
  if (const auto* component = dynamic_cast<const Component*>(context))
    return fmt::format("{}, {}", component->Owner().Name(), component->Type().name);
  return {};
}

// Skips the three innermost calls: of 10 captured, 7 are listed. Without execinfo.h the text stays
// empty.
std::string Trace() {
  std::string text;
#if __has_include(<execinfo.h>)
  void* calls[24];
  const int count = backtrace(calls, 24), own = 3;
  if (char** names = backtrace_symbols(calls, count)) {
    for (int i = own; i < count; ++i) text += fmt::format("{}\n", names[i]);
    // The names lie in the same block as the array, so this one call frees them all.
    std::free(names);
  }
#endif
  return text;
}

void Write(Log::Level level, std::string_view text, const Object* context) {
  static constexpr const char* marks[] = {"", "warning: ", "error: ", "exception: "};
  Log::Line line{level, std::string(text), {}};
  if (const std::string name = NameOf(context); !name.empty()) line.text += fmt::format(" ({})", name);
  if (level >= Log::Level::Error) line.trace = Trace();

  const std::lock_guard guard(Lock());
  State& state = Its();
  const std::string printed = fmt::format("{}{}\n", marks[static_cast<int>(level)], line.text);
  if (!state.quiet) std::fputs(printed.c_str(), level == Log::Level::Info ? stdout : stderr);
  Log::BeginFile();
  if (state.file) {
    std::fputs(printed.c_str(), state.file);
    // Flushed line by line, so that a crash loses none of what was logged before. After a failure
    // the file is null and later lines pass it by.
    if (std::fflush(state.file) != 0) {
      std::fputs("error: the log can't be written to its file any more\n", stderr);
      std::fclose(std::exchange(state.file, nullptr));
    }
  }
  // Without listeners nothing is queued, so one that comes later isn't told of earlier lines.
  if (!state.listeners.empty()) state.waiting.push_back({std::move(line), told});
}
}  // namespace

void Log::Info(std::string_view text, const Object* context) { Write(Level::Info, text, context); }
void Log::Warning(std::string_view text, const Object* context) { Write(Level::Warning, text, context); }
void Log::Error(std::string_view text, const Object* context) { Write(Level::Error, text, context); }
void Log::Exception(const std::exception& exception, const Object* context) {
  Write(Level::Exception, exception.what(), context);
}

int Log::Listen(std::function<void(const Line&)> listener) {
  const std::lock_guard guard(Lock());
  Its().listeners.push_back({++Its().lastListener, std::move(listener)});
  return Its().lastListener;
}

void Log::StopListening(int listener) {
  const std::lock_guard guard(Lock());
  std::erase_if(Its().listeners, [&](const Listener& one) { return one.id == listener; });
}

// Only remembers the path. An empty one just ends writing to the present file.
void Log::ToFile(const std::string& path) {
  const std::lock_guard guard(Lock());
  if (Its().file) std::fclose(std::exchange(Its().file, nullptr));
  Its().path = path;
}

void Log::BeginFile() {
  const std::lock_guard guard(Lock());
  // Taking the path out makes further calls do nothing, so the file is emptied only once. If it
  // can't be opened, it isn't tried again.
  if (const std::string path = std::exchange(Its().path, {}); !path.empty()) Its().file = std::fopen(path.c_str(), "w");
}

void Log::SetQuiet(bool quiet) {
  const std::lock_guard guard(Lock());
  Its().quiet = quiet;
}

void LogLines::Deliver() {
  std::vector<Waiting> lines;
  std::vector<Listener> listeners;
  {
    const std::lock_guard guard(Lock());
    if (Its().waiting.empty()) return;
    // Lines that listeners log from here on go to the emptied queue and wait for the next call, so
    // this one ends.
    lines.swap(Its().waiting);
    listeners = Its().listeners;
  }
  for (const Listener& listener : listeners) {
    told = listener.id;
    for (const Waiting& line : lines)
      if (line.from != listener.id) World::Guarded(nullptr, [&] { listener.told(line.line); });
  }
  told = 0;
}

// The last listener's number is kept, so an old number can't stop a new listener.
void LogLines::Reset() {
  const std::lock_guard guard(Lock());
  Its().waiting.clear();
  Its().listeners.clear();
}

std::string ToText(bool value) { return value ? "True" : "False"; }
std::string ToText(Vec2 value) { return fmt::format("({:.2f}, {:.2f})", value.x, value.y); }
std::string ToText(Vec3 value) { return fmt::format("({:.2f}, {:.2f}, {:.2f})", value.x, value.y, value.z); }

}  // namespace Engine
