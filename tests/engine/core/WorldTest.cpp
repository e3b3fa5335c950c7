// The frame: clocks, steps, turns of the engine's parts, and what reports from elsewhere.
#include <thread>

#include "engine/core/EnumNames.h"
#include "engine/core/Time.h"
#include "tests/engine/core/Telling.h"

using namespace Engine;

namespace {

class WorldTest : public SceneTest {};

// Tells of its turns while a test wants it to.
struct TellingSystem : System {
  explicit TellingSystem(int order, std::string name) : System(order), name(std::move(name)) {}
  std::string name;
  // The systems below live as long as the program, so without this switch they would add their
  // lines to what every other test in it is told.
  static inline bool isOn = false;
  void Tell(const char* what) const {
    if (isOn) told.push_back(name + what);
  }
  void OnBeginFrame() override { Tell(" begins"); }
  void OnBeforeStep() override { Tell(" before step"); }
  void OnAnimateStep(float) override { Tell(" animates step"); }
  void OnSimulate(float) override { Tell(" simulates"); }
  void OnShowPoses(float) override { Tell(" shows poses"); }
  void OnPointer() override { Tell(" points"); }
  void OnAnimate(float) override { Tell(" animates"); }
  void OnAfterLate(float) override { Tell(" after late"); }
};
// Made in the opposite order to their numbers, so that the test sees the number decide and not
// which was made first.
TellingSystem second(2, "Second"), first(1, "First");

struct Waiting : Plain {
  Routine Wait() {
    co_await NextFrame();
    Tell("routine");
    Owner().Add<Late>();
    // The object stays until the end of the frame: both components still get their late turn
    // before they are disabled and destroyed.
    Destroy(&Owner());
  }
  void OnEnable() override { Start(Wait()); }
};

TEST_F(WorldTest, AFrameRunsInOrder) {
  Make("A").Add<Waiting>();
  // Drops what was told while the object was made, so that the list begins with the frame.
  Told();
  TellingSystem::isOn = true;
  // Exactly one step long, so each of the step's turns comes once. The component added by the
  // routine is created, enabled and started within the same frame, in time for its late turn.
  World::Frame(0.02f);
  TellingSystem::isOn = false;
  Texts own = Told();
  std::erase_if(own, [](const std::string& text) { return text.starts_with("Second"); });
  EXPECT_EQ(own, (Texts{"First begins",    "First before step", "A start",      "A step",         "First animates step",
                        "First simulates", "First shows poses", "First points", "A frame",        "A routine",
                        "A create",        "A enable",          "A start",      "First animates", "A late",
                        "A late",          "First after late",  "A disable",    "A disable",      "A destroy",
                        "A destroy"}));
  TellingSystem::isOn = true;
  World::Frame(0);
  TellingSystem::isOn = false;
  // Second's lines were left out above; this checks that its turn comes right after First's.
  EXPECT_EQ(Told()[1], "Second begins");
}

struct Clocks : Component {
  std::vector<float> steps, deltas;
  float frame = 0, previous = 0;
  void OnPhysicsStep() override {
    steps.push_back(Time::Now());
    EXPECT_GT(Time::Now(), previous);  // both clocks lie on one axis
    // Shared by steps and frames: a step must lie later than the frame before it, and a frame no
    // earlier than its last step.
    previous = Time::Now();
    EXPECT_FLOAT_EQ(Time::Delta(), Time::Step());
  }
  void OnFrame() override {
    EXPECT_GE(Time::Now(), previous);
    frame = previous = Time::Now();
    deltas.push_back(Time::Delta());
  }
  // Empties the list, so each call counts the steps since the one before.
  std::size_t Steps() { return std::exchange(steps, {}).size(); }
};

TEST_F(WorldTest, FramesHoldAsManyStepsAsAreDue) {
  auto& clocks = Make("A").Add<Clocks>();
  // A step is 0.02 seconds. Two frames of 0.01 make the first one due; 0.05 then holds two and
  // leaves 0.01 over for later frames.
  World::Frame(0.01f);
  EXPECT_EQ(clocks.Steps(), 0u);
  World::Frame(0.01f);
  EXPECT_EQ(clocks.Steps(), 1u);
  World::Frame(0.05f);
  ASSERT_EQ(clocks.steps.size(), 2u);
  EXPECT_NEAR(clocks.steps[1] - clocks.steps[0], 0.02f, 1e-6f);
  clocks.Steps();
  for (int i = 0; i < 600; ++i) World::Frame(1 / 60.0f);
  // Ten seconds hold 500 steps; one more or less is allowed for the rounding of 1/60.
  EXPECT_NEAR(clocks.Steps(), 500, 1);

  World::Frame(3);  // counts for a tenth of a second, but real time runs on
  EXPECT_FLOAT_EQ(clocks.deltas.back(), Time::LongestFrame());
  EXPECT_EQ(clocks.Steps(), 5u);
  EXPECT_FLOAT_EQ(Time::RealDelta(), 3);
  // All real time since the start: 0.01 + 0.01 + 0.05 + 10 + 3.
  EXPECT_NEAR(Time::RealNow(), 13.07f, 1e-3f);
}

TEST_F(WorldTest, TimeScaleSlowsAndStopsTheGame) {
  auto& clocks = Make("A").Add<Clocks>();
  Time::SetScale(0);
  for (int i = 0; i < 5; ++i) World::Frame(0.02f);
  EXPECT_EQ(clocks.Steps(), 0u);
  EXPECT_EQ(clocks.deltas, std::vector<float>(5, 0));
  EXPECT_EQ(Time::Frame(), 5);
  Time::SetScale(0.05f);
  // The step shrinks with the scale. Each frame of 0.02 real seconds is 0.001 in the game, which
  // is one step, so 50 frames give 50 steps and 0.05 seconds.
  Time::SetStep(0.02f * 0.05f);
  for (int i = 0; i < 50; ++i) World::Frame(0.02f);
  EXPECT_EQ(clocks.Steps(), 50u);  // as many a real second as ever
  EXPECT_NEAR(Time::Now(), 0.05f, 1e-5f);
  // A step of zero isn't taken, as no number of such steps would ever use up the time that is due.
  Time::SetStep(0);
  EXPECT_FLOAT_EQ(Time::Step(), 0.001f);
}

TEST_F(WorldTest, OtherThreadsReportAtTheStartOfAFrame) {
  std::vector<std::string> lines;
  int own = 0;
  Log::Listen([&](const Log::Line& line) {
    lines.push_back(line.text);
    ++own;
    Log::Info("heard");  // isn't reported back to it
  });
  std::thread([] {
    Log::Warning("from afar");
    World::OnMainThread([] { told.push_back(World::IsMainThread() ? "main" : "other"); });
    EXPECT_FALSE(World::IsMainThread());
  }).join();
  // The thread has ended, so both of its reports are already waiting; they are handed over only by
  // a frame.
  EXPECT_TRUE(lines.empty() && Told().empty());
  // More than one frame, so that a listener's own line coming back to it would show up as further
  // entries.
  for (int i = 0; i < 4; ++i) World::Frame(0);
  EXPECT_EQ(lines, Texts{"from afar"});
  EXPECT_EQ(logged, (Texts{"from afar", "heard"}));  // the fixture's own listener
  EXPECT_EQ(Told(), Texts{"main"});
}

TEST(LogText, SaysValuesAsPeopleReadThem) {
  EXPECT_EQ(ToText(true) + ToText(false), "TrueFalse");
  // Vectors are written with two decimals for each part, and enum values by their names.
  EXPECT_EQ(ToText(Vec3(1, 2.5f, -3)), "(1.00, 2.50, -3.00)");
  EXPECT_EQ(ToText(Log::Level::Warning), "Warning");
}

}  // namespace
