/*
 * Answers questions about the machine and the running app through POSIX and Linux calls. What the
 * app must tell about itself lies in one static record; the small getters copy from it and give
 * its defaults until it is filled in. The rest is asked of the system at each call, so a changed
 * network shows at once. Files builds its data folder from the app id kept here, and Model in turn
 * reads through Files.
 */
#include <cstdlib>
#include <thread>

#include <fcntl.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/services/Services.h"

extern char** environ;

namespace Engine {
namespace {

// "ja_JP.UTF-8" as "ja"; Chinese keeps its script.
std::string LanguageOf(std::string_view locale) {
  // "de_AT.UTF-8" is cut to "de", and the list "fr:en" to its first entry "fr". Without any of
  // these marks the whole text is the language.
  const std::string_view language = locale.substr(0, locale.find_first_of("_.@:-"));
  if (language.empty() || language == "C" || language == "POSIX") return {};
  if (language != "zh") return std::string(language);
  // Searched in the whole locale, since the language is only "zh" by now: "zh_TW.UTF-8" gives
  // "zh-Hant", "zh_CN.UTF-8" gives "zh-Hans".
  const bool traditional = locale.find("TW") != locale.npos || locale.find("HK") != locale.npos ||
                           locale.find("MO") != locale.npos || locale.find("Hant") != locale.npos;
  return traditional ? "zh-Hant" : "zh-Hans";
}

}  // namespace

Device::Facts& Device::Told() {
  static Facts facts;
  return facts;
}

std::string Device::ProductName() { return Told().productName; }
std::string Device::AppId() { return Told().appId; }
std::string Device::Version() { return Told().version; }
float Device::ScreenDpi() { return Told().screenDpi; }

std::string Device::Language() {
  // The first variable that yields a language wins. LC_ALL=C yields none, so LANG=ja_JP.UTF-8
  // behind it still gives "ja".
  for (const char* variable : {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"})
    if (const char* locale = std::getenv(variable))
      if (std::string language = LanguageOf(locale); !language.empty()) return language;
  return "en";
}

bool Device::HasConnection() {
  ifaddrs* list = nullptr;
  if (getifaddrs(&list) != 0) return false;
  bool connected = false;
  for (const ifaddrs* entry = list; entry; entry = entry->ifa_next) {
    // An interface without an address has a null ifa_addr, so that is tested before the family is
    // read.
    const bool addressed =
        entry->ifa_addr && (entry->ifa_addr->sa_family == AF_INET || entry->ifa_addr->sa_family == AF_INET6);
    connected |= addressed && (entry->ifa_flags & IFF_RUNNING) && !(entry->ifa_flags & IFF_LOOPBACK);
  }
  freeifaddrs(list);
  return connected;
}

bool Device::CanVibrate() { return false; }
void Device::Vibrate(int /*milliseconds*/) {}

bool Device::OpenLink(const std::string& url) {
  const bool printable = std::all_of(url.begin(), url.end(), [](unsigned char c) { return c > ' ' && c != 127; });
  if (!url.starts_with("https://") || url.size() == 8 || !printable) return false;

  posix_spawn_file_actions_t silent;
  posix_spawn_file_actions_init(&silent);
  posix_spawn_file_actions_addopen(&silent, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
  posix_spawn_file_actions_addopen(&silent, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
  // No shell lies between: the link reaches xdg-open as one argument, whatever characters it has.
  const char* const arguments[] = {"xdg-open", url.c_str(), nullptr};
  pid_t process = 0;
  const int error =
      posix_spawnp(&process, arguments[0], &silent, nullptr, const_cast<char* const*>(arguments), environ);
  posix_spawn_file_actions_destroy(&silent);
  if (error != 0) return false;
  // A child that nobody waits for stays as a zombie. The wait has its own thread so that the
  // caller goes on at once.
  std::thread([process] { waitpid(process, nullptr, 0); }).detach();
  return true;
}

std::string Device::Model() {
  // The text ends in a line break, which is trimmed. If nothing is left, the kernel's name and
  // machine type answer instead.
  if (auto model = Files::Read("/sys/devices/virtual/dmi/id/product_name"); model && !model->empty()) {
    while (!model->empty() && model->back() <= ' ') model->pop_back();
    if (!model->empty()) return *model;
  }
  utsname system{};
  return uname(&system) == 0 ? fmt::format("{} {}", system.sysname, system.machine) : std::string("unknown");
}

Event<>& Device::LowMemory() {
  static Event<> event;
  return event;
}

int Device::MemoryMegabytes() {
  // Widened before the product, which may pass 32 bits: 2,097,152 pages of 4096 bytes are 2^33
  // bytes, and shifted by 20 that gives 8192.
  const long long bytes = static_cast<long long>(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE);
  return static_cast<int>(bytes >> 20);
}

}  // namespace Engine
