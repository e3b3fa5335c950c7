// What the device gives: saved values, files, the network, facts about itself.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/Event.h"

namespace Engine {

// Small values that outlive the program. An unreadable store is kept beside a new one and logged; it comes back when it
// can be read after all.
namespace Preferences {
bool Has(std::string_view key);
int GetInt(std::string_view key, int fallback = 0);
void SetInt(std::string_view key, int value);
std::string GetString(std::string_view key, std::string_view fallback = {});
void SetString(std::string_view key, std::string_view value);
void Delete(std::string_view key);
bool Save();        // to disk, in one piece
void Reload();      // from disk; for tests, and after DataFolder changed
void ForgetKept();  // the unreadable ones
}  // namespace Preferences

namespace Files {
bool Exists(const std::string& path);
std::optional<std::string> Read(const std::string& path);  // a device that refuses for a moment is asked again
bool Replace(const std::string& path,
             std::string_view bytes);  // written beside as PATH.tmp, flushed, then renamed over
// What somebody has named for a result: a file is replaced in one piece, also behind a link; a pipe or device is
// written to and stays.
bool Write(const std::string& path, std::string_view bytes);
bool CanWrite(const std::string& path);                     // by its permissions; touches nothing
bool Move(const std::string& from, const std::string& to);  // replaces what is there, in one step
bool Delete(const std::string& path);
// An unreadable file goes out of the way of the next one, as "NAME.unreadable-1.EXTENSION"; its new path.
std::optional<std::string> PutAside(const std::string& path);
std::vector<std::string> AllPutAside(const std::string& path);  // of that name, with any extension
bool CreateFolder(const std::string& path);
std::vector<std::string> List(const std::string& folder);           // names of what lies in it, sorted
std::optional<std::int64_t> CreationTime(const std::string& path);  // s since 1970, UTC
std::string DataFolder();                                           // where the app keeps its files; it is there
void SetDataFolder(std::string folder);
}  // namespace Files

namespace Crypto {
std::string HmacSha256(std::string_view key, std::string_view text);  // 64 lower-case hex digits
bool SameInFixedTime(std::string_view a, std::string_view b);
std::string RandomGuid();  // 8-4-4-4-12 lower-case hex digits
std::string RandomBytes(int count);
}  // namespace Crypto

namespace Http {
struct Result {
  bool ok = false;
  int status = 0;
  std::string text;  // the answer, or what went wrong
};
// Only https, certificates checked. Told on the main thread, at the start of a frame.
void Post(std::string url, std::string body, std::vector<std::pair<std::string, std::string>> headers,
          std::function<void(const Result&)> done);
void SetCertificates(std::string file);  // of the authorities to trust; the system's unless set
}  // namespace Http

namespace Device {
// What the program and its window know of themselves; main() fills it in first.
struct Facts {
  std::string productName = "Doduva";
  std::string appId = "jp.pelko.doduva";
  std::string version = "1.0.0";
  float screenDpi = 0;
};
Facts& Told();

std::string ProductName();
std::string AppId();
std::string Version();
std::string Language();  // "ja", "en", "zh-Hans", …
bool HasConnection();
float ScreenDpi();  // 0: unknown
bool CanVibrate();
void Vibrate(int milliseconds);
bool OpenLink(const std::string& url);  // https only
std::string Model();
int MemoryMegabytes();
Event<>& LowMemory();  // raised when the device is running out of it
}  // namespace Device

}  // namespace Engine
