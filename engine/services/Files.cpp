/*
 * Reads, writes, moves and lists files on POSIX, and keeps the path of the app's data folder.
 * Failed writes and moves come back as false, a failed read as an empty optional. Replace is the
 * heart of saving: the bytes go to a neighbour file and are flushed, Move renames it over the
 * target, and then the folder is flushed. Write takes that way for regular and new files where the
 * folder allows it, and otherwise writes into what is there. The data folder is settled at its
 * first use unless it was set before.
 */
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include <fcntl.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/services/Services.h"

namespace Engine {
namespace {

std::string& ChosenFolder() {
  static std::string folder;
  return folder;
}

std::string Home() {
  // An empty HOME counts as unset; then the user database is asked, and the current folder is the
  // last resort.
  if (const char* home = std::getenv("HOME"); home && *home) return home;
  const passwd* user = ::getpwuid(::getuid());
  return user && user->pw_dir ? user->pw_dir : ".";
}

std::string UsualFolder() {
  if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return std::string(data) + "/" + Device::AppId();
  return Home() + "/.local/share/" + Device::AppId();
}

bool CanWriteIn(const std::filesystem::path& folder) {
  // Making a name in a folder needs both the right to write and the right to enter. The parent of
  // a bare "a.txt" is empty and stands for the current folder.
  return ::access(folder.empty() ? "." : folder.c_str(), W_OK | X_OK) == 0;
}

// Where links lead in the end, also when nothing is there yet.
std::filesystem::path Followed(std::filesystem::path path) {
  constexpr int MostLinks = 40;  // a ring has no end
  std::error_code error;
  // A relative target counts from the link's own folder: "/a/b" to "../c" becomes "/a/../c". An
  // absolute one replaces the path, as the / operator then drops its left side.
  for (int i = 0; i < MostLinks && std::filesystem::is_symlink(path, error); ++i)
    path = path.parent_path() / std::filesystem::read_symlink(path, error);
  return path;
}

bool WriteAll(int file, std::string_view bytes) {
  // The system may take fewer bytes than offered, so the rest is offered again. An interrupted
  // call has written nothing and is repeated.
  while (!bytes.empty()) {
    const ssize_t written = ::write(file, bytes.data(), bytes.size());
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) return false;
    bytes.remove_prefix(static_cast<std::size_t>(written));
  }
  return true;
}

// A rename or a new name is on the device only once its folder is.
void FlushFolderOf(const std::string& path) {
  const std::filesystem::path folder = std::filesystem::path(path).parent_path();
  const int handle = ::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  // No failure is reported: the rename has already happened by now, and Move's answer speaks of
  // that alone.
  if (handle < 0) return;
  ::fsync(handle);
  ::close(handle);
}

bool WriteFlushed(const std::string& path, std::string_view bytes) {
  const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
  if (file < 0) return false;
  // Flushed before the caller renames it; otherwise a power cut could leave the new name on a file
  // without its bytes. The close counts too, as some file systems report a failed write only
  // there.
  const bool written = WriteAll(file, bytes) && ::fsync(file) == 0;
  const bool closed = ::close(file) == 0;
  if (written && closed) return true;
  ::unlink(path.c_str());
  return false;
}

}  // namespace

bool Files::Exists(const std::string& path) { return ::access(path.c_str(), F_OK) == 0; }

std::optional<std::string> Files::Read(const std::string& path) {
  constexpr int Tries = 10;
  constexpr std::chrono::milliseconds Pause(50);
  int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
  // Only a file that exists is worth waiting for; a missing one fails at once. After the first
  // attempt come up to nine more, so the calling thread is held for about 450 ms at most.
  for (int tries = 1; file < 0 && tries < Tries && Exists(path); ++tries) {
    std::this_thread::sleep_for(Pause);
    file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
  }
  if (file < 0) return std::nullopt;
  std::string bytes;
  char part[65536];
  ssize_t count = 0;
  while ((count = ::read(file, part, sizeof part)) > 0 || (count < 0 && errno == EINTR))
    if (count > 0) bytes.append(part, static_cast<std::size_t>(count));
  ::close(file);
  // An error in the middle discards what was read, so a caller never takes half a file for the
  // whole.
  if (count < 0) return std::nullopt;
  return bytes;
}

bool Files::Replace(const std::string& path, std::string_view bytes) {
  // In the same folder as the target, since a rename can't cross from one file system to another.
  const std::string beside = path + ".tmp";
  if (!WriteFlushed(beside, bytes)) return false;
  if (Move(beside, path)) return true;
  ::unlink(beside.c_str());
  return false;
}

bool Files::Write(const std::string& path, std::string_view bytes) {
  const std::filesystem::path file = Followed(path);
  std::error_code error;
  // A path where nothing stands yet counts as a file. Links were followed first, so that the
  // rename replaces their target and not the link.
  const bool isFile = !Exists(file) || std::filesystem::is_regular_file(file, error);
  if (isFile && CanWriteIn(file.parent_path())) return Replace(file, bytes);
  // A pipe that nobody reads would wait.
  const int open = ::open(file.c_str(), O_WRONLY | O_TRUNC | O_NONBLOCK | O_CLOEXEC);
  // Without O_CREAT, only what exists is opened. A pipe without a reader fails here; after that
  // the flag is cleared, so that writes wait for a slow reader instead of failing.
  if (open < 0) return false;
  ::fcntl(open, F_SETFL, 0);
  const bool written = WriteAll(open, bytes);
  return ::close(open) == 0 && written;
}

bool Files::CanWrite(const std::string& path) {
  const std::filesystem::path file = Followed(path);
  std::error_code error;
  // A path such as "out/" has no file name and can't be written.
  if (std::filesystem::is_directory(file, error) || !file.has_filename()) return false;
  return Exists(file) ? ::access(file.c_str(), W_OK) == 0 : CanWriteIn(file.parent_path());
}

bool Files::Move(const std::string& from, const std::string& to) {
  if (::rename(from.c_str(), to.c_str()) != 0) return false;
  FlushFolderOf(to);
  return true;
}

// This also removes a folder, if it is empty.
bool Files::Delete(const std::string& path) { return ::remove(path.c_str()) == 0; }

std::optional<std::string> Files::PutAside(const std::string& path) {
  const std::filesystem::path from(path);
  std::string to;
  // Takes the first free number: "save.json" becomes "save.unreadable-1.json", or
  // "save.unreadable-2.json" if that is taken.
  for (int i = 1; to.empty() || Exists(to); ++i)
    to = from.parent_path() / fmt::format("{}.unreadable-{}{}", from.stem().string(), i, from.extension().string());
  if (!Move(path, to)) return std::nullopt;
  return to;
}

std::vector<std::string> Files::AllPutAside(const std::string& path) {
  const std::filesystem::path from(path);
  std::vector<std::string> kept;
  // In the order of List, which sorts as text: number 10 comes before number 2.
  for (const std::string& name : List(from.parent_path()))
    if (name.starts_with(from.stem().string() + ".unreadable")) kept.push_back(from.parent_path() / name);
  return kept;
}

bool Files::CreateFolder(const std::string& path) {
  std::error_code error;
  std::filesystem::create_directories(path, error);
  // create_directories returns false for a folder that was already there, so the result is asked
  // for separately.
  return std::filesystem::is_directory(path, error);
}

std::vector<std::string> Files::List(const std::string& folder) {
  std::vector<std::string> names;
  std::error_code error;
  // With the error code passed in, an unreadable folder gives an empty list instead of an
  // exception.
  for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
    names.push_back(entry->path().filename().string());
  std::sort(names.begin(), names.end());
  return names;
}

std::optional<std::int64_t> Files::CreationTime(const std::string& path) {
  struct statx facts = {};
  if (::statx(AT_FDCWD, path.c_str(), 0, STATX_BTIME | STATX_MTIME, &facts) != 0) return std::nullopt;
  // Not every file system records a birth time. The mask tells whether it was filled in; if not,
  // the last change stands in.
  return facts.stx_mask & STATX_BTIME ? facts.stx_btime.tv_sec : facts.stx_mtime.tv_sec;
}

std::string Files::DataFolder() {
  // UsualFolder needs the app id, so Device::Told() must be filled in before the first call; a
  // later id no longer changes the folder.
  if (ChosenFolder().empty()) SetDataFolder(UsualFolder());
  return ChosenFolder();
}

void Files::SetDataFolder(std::string folder) {
  CreateFolder(folder);
  ChosenFolder() = std::move(folder);
}

}  // namespace Engine
