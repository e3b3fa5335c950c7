/*
 * Checks what Device tells about the machine and its language, and how it hands links to the
 * system. The tests steer it through environment variables, which belong to the whole process.
 */
#include <cstdlib>

#include <sys/stat.h>

#include <gtest/gtest.h>

#include "tests/engine/services/TempFolder.h"

namespace Engine {
namespace {

TEST(Device, NamesTheLanguageWithItsScript) {
  struct Case {
    const char *locale, *language;
  };
  // Chinese needs the script, which follows from the region; of a list such as "de:en" the first
  // entry counts.
  for (const Case& one : {Case{"ja_JP.UTF-8", "ja"},
                          {"en_GB.UTF-8", "en"},
                          {"zh_CN.UTF-8", "zh-Hans"},
                          {"zh_TW", "zh-Hant"},
                          {"de:en", "de"},
                          {"C", "en"},
                          {"", "en"}}) {
    // Cleared so that only LANGUAGE can decide, whatever the machine running the test has set.
    for (const char* other : {"LC_ALL", "LC_MESSAGES", "LANG"}) unsetenv(other);
    setenv("LANGUAGE", one.locale, 1);
    EXPECT_EQ(Device::Language(), one.language) << one.locale;
  }
}

TEST(Device, OpensOnlySecureLinksAndWithoutAShell) {
  for (const char* url :
       {"http://example.org", "file:///etc/passwd", "-https://example.org", "https://", "https://a b", ""})
    EXPECT_FALSE(Device::OpenLink(url)) << url;

  // A stand-in for the system's opener that tells what it was given.
  const TempFolder folder;
  const std::string opener = folder.path + "/xdg-open", told = folder.path + "/told";
  Files::Replace(opener, "#!/bin/sh\nprintf '%s' \"$1\" > " + told + "\n");
  chmod(opener.c_str(), 0700);
  // Reading a named pipe waits until the script has written and closed it, so the test needs no
  // delay.
  mkfifo(told.c_str(), 0600);
  const std::string path = std::getenv("PATH");
  // The folder goes in front, so its xdg-open is found before the system's.
  setenv("PATH", (folder.path + ":" + path).c_str(), 1);
  // A shell would expand $(id) and the backquotes and end the command at the semicolon. Arriving
  // unchanged shows that the link was passed as a single argument.
  const std::string url = "https://example.org/?a=$(id)&b=`id`;id";
  ASSERT_TRUE(Device::OpenLink(url));
  EXPECT_EQ(Files::Read(told), url);  // waits for it
  setenv("PATH", path.c_str(), 1);
}

TEST(Device, KnowsItself) {
  EXPECT_FALSE(Device::Model().empty());
  EXPECT_GT(Device::MemoryMegabytes(), 100);
  EXPECT_FALSE(Device::AppId().empty());
}

}  // namespace
}  // namespace Engine
