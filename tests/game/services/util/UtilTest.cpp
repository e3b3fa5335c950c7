/*
 * Checks a bounded priority queue, a thread pool and the saving and loading of files. Queue and
 * pool are driven directly. File work finishes in the background, so those tests run frames until
 * the listeners have noted their answers in a shared list, whose order is then compared. Failing
 * jobs, listeners and paths are mixed in, and what comes after them must still be done.
 */
#include <atomic>
#include <stdexcept>
#include <thread>

#include <gtest/gtest.h>

#include "engine/core/World.h"
#include "game/services/util/FileWriter.h"
#include "game/services/util/PriorityQueue.h"
#include "game/services/util/SaveDataPathUtil.h"
#include "game/services/util/SimpleThreadPool.h"
#include "tests/engine/services/TempFolder.h"

namespace Pelko {
namespace {

using Texts = std::vector<std::string>;

TEST(PriorityQueue, HandsOutInOrderOfRank) {
  const std::vector<int> pushed{5, 1, 3, 9, 1, 7, 2};
  // Squares of 3, 5 and 11 end in 9, 5 and 1, so the order becomes 11, 5, 3.
  const auto byLastDigitOfSquare = [](int x, int y) { return x * x % 10 - y * y % 10; };
  const std::pair<PriorityQueue<int>, std::vector<int>> cases[] = {{{7, 0}, {1, 1, 2, 3, 5, 7, 9}},
                                                                   {{7, 1}, {9, 7, 5, 3, 2, 1, 1}}};
  // Taken by value, as the cases are const and the queue is filled and emptied here.
  for (auto [queue, sorted] : cases) {
    for (const int x : pushed) queue.Push(x);
    EXPECT_EQ(queue.ToArray(), sorted);
    for (const int first : queue) {
      EXPECT_EQ(first, sorted.front());
      break;  // a walk that ends early loses nothing
    }
    EXPECT_EQ(queue.Count(), 7);
    for (const int x : sorted) EXPECT_EQ(queue.Pop(), x);
  }
  PriorityQueue<int> queue(3, byLastDigitOfSquare);
  for (const int x : {3, 5, 11}) queue.Push(x);
  EXPECT_EQ(queue.ToArray(), (std::vector<int>{11, 5, 3}));
  EXPECT_FALSE(queue.Contains(1));  // ranks as 11 does, but is another
}

TEST(PriorityQueue, RefusesTooMuchAndNothing) {
  PriorityQueue<int> queue(1, 0);
  EXPECT_THROW(queue.Pop(), std::out_of_range);
  queue.Push(4);
  EXPECT_THROW(queue.Push(5), std::length_error);
  // The refused push left the queue as it was: 4 is still there.
  EXPECT_EQ(queue.Pop(), 4);
}

TEST(SimpleThreadPool, RunsEveryJobAndOutlivesThoseThatFail) {
  std::atomic<int> done = 0;
  SimpleThreadPool pool(3);
  for (int i = 0; i < 500; ++i)
    pool.AddJob([&, i] {
      // Counted before the throw, so the five failing jobs are among the 500 too.
      ++done;
      if (i % 100 == 0) throw std::runtime_error("a job that fails");
    });
  pool.Wait();
  EXPECT_EQ(done, 500);
  EXPECT_EQ(pool.CountWaiting(), 0);
  EXPECT_THROW(pool.AddJob({}), std::invalid_argument);

  std::atomic<bool> open = false;
  // Holds one thread until open is set. It counts as waiting until it has finished, whether or not
  // a thread has taken it yet.
  pool.AddJob([&] { open.wait(false); });
  EXPECT_EQ(pool.CountWaiting(), 1);
  for (int i = 0; i < 100; ++i) pool.AddJob([&] { ++done; });
  open = true;
  open.notify_all();
  // Finishes the jobs still queued, 500 + 100 = 600. The gate has to be open by now, or its job
  // would never end. As open is declared after the pool and destroyed before it, no job may be
  // left that uses it.
  pool.Dispose();
  EXPECT_EQ(done, 600);
  pool.Dispose();
  EXPECT_THROW(pool.AddJob([] {}), std::logic_error);
}

struct FilesTest : testing::Test {
  // Frames pass no game time, and the yield lets other threads get on. The limit turns an answer
  // that never comes into a failed test instead of an endless one.
  void RunUntil(const std::function<bool()>& reached) {
    for (int i = 0; i < 100000 && !reached(); ++i) {
      World::Frame(0);
      std::this_thread::yield();
    }
    EXPECT_TRUE(reached());
  }
  FileWriter::Saved Note(std::string name) {
    return [this, name](const std::exception* error) { told.push_back(name + (error ? " failed" : "")); };
  }
  TempFolder folder;
  Texts told;
};

TEST_F(FilesTest, WritesInOrderWhateverFailsOnTheWay) {
  const std::string path = SaveDataPathUtil::MakeFullPath("a.txt");
  FileWriter writer;
  // "last" is queued only when "first" is reported, behind the two saves below, and so it is
  // written at the end. Neither the listener's exception nor the folder that doesn't exist may
  // stop the queue.
  writer.SaveAsync(path, "first", [&](const std::exception*) {
    told.push_back(*Files::Read(path));  // the second hasn't begun
    writer.SaveAsync(path, "last", Note("last"));
    throw std::runtime_error("a listener that fails");
  });
  writer.SaveAsync(SaveDataPathUtil::MakeFullPath("nowhere/b.txt"), "lost", Note("nowhere"));
  writer.SaveAsync(path, "", Note("empty"));
  RunUntil([&] { return told.size() == 4; });
  EXPECT_EQ(told, (Texts{"first", "nowhere failed", "empty", "last"}));
  EXPECT_EQ(Files::Read(path), "last");
}

TEST_F(FilesTest, AWriterThatEndsWritesWhatIsLeft) {
  {
    // No frame runs here: leaving the block has to write the three files and tell their listeners.
    FileWriter writer;
    for (const char* name : {"a", "b", "c"}) writer.SaveAsync(SaveDataPathUtil::MakeFullPath(name), name, Note(name));
  }
  EXPECT_EQ(told, (Texts{"a", "b", "c"}));
  EXPECT_EQ(Files::Read(SaveDataPathUtil::MakeFullPath("c")), "c");

  auto own = std::make_unique<FileWriter>();  // ended by the one whom it tells
  // The listener destroys the writer that is calling it, which must neither hang nor crash.
  own->SaveAsync(SaveDataPathUtil::MakeFullPath("d"), "d", [&](const std::exception*) { own.reset(); });
  RunUntil([&] { return !own; });
}

TEST_F(FilesTest, LoadsWholeFilesOrTellsWhyNot) {
  // The length is given because the text begins with a zero byte, at which a plain literal would
  // end.
  const std::string bytes("\0\xff z", 4);
  Files::Replace(folder.path + "/bytes", bytes);
  FileWriter::LoadBinaryAsync(folder.path + "/bytes", [&](const auto& read, const std::exception* error) {
    EXPECT_EQ(read, bytes);
    told.push_back(error ? error->what() : "read");
  });
  FileWriter::LoadBinaryAsync("/nowhere", [&](const auto& read, const std::exception* error) {
    EXPECT_FALSE(read);
    told.push_back(error ? error->what() : "read");
  });
  RunUntil([&] { return told.size() == 2; });
  EXPECT_EQ(told, (Texts{"read", "there is no /nowhere"}));
}

TEST_F(FilesTest, SavedFilesStayInTheirFolder) {
  EXPECT_EQ(SaveDataPathUtil::MakeFullPath("a/b.txt"), folder.path + "/a/b.txt");
  // An absolute path, the parent itself, and a path that goes down one folder but up two.
  for (const char* path : {"/etc/passwd", "..", "a/../../b"})
    EXPECT_THROW(SaveDataPathUtil::MakeFullPath(path), std::invalid_argument);
}

}  // namespace
}  // namespace Pelko
