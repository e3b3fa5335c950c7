// What a level designer forgets, and what he is told.
#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "game/dev/LevelCheck.h"
#include "game/levels/Level.h"
#include "tests/game/throw/Yard.h"

namespace Doduva {
namespace {

// Writes small levels as text, each with one mistake, and checks what the log says about them.
// TellOf builds such a level, runs a frame, calls LevelCheck and hands back the warnings and
// errors that the listener of the fixture collected. A level without mistakes comes first and must
// give no lines, so the same three children can serve as a sound base for the other cases.
constexpr const char* Thrower = R"({ "name": "Thrower", "template": "Scenes/Thrower" })";
constexpr const char* Ground = R"({ "name": "Env_Ground", "template": "Props/Ground" })";
constexpr const char* Granny = R"({ "name": "Granny", "template": "People/Granny" })";

struct LevelCheckTest : testing::Test, Bola::WholeGame {
  LevelCheckTest() {
    // The log is shared by the whole program, so the destructor has to make it loud again for the
    // tests that follow.
    Log::SetQuiet(true);
    Log::Listen([this](const Log::Line& line) {
      // Plain information is left out, since a line in told counts as a complaint.
      if (line.level != Log::Level::Info) told.push_back(line.text);
    });
  }
  ~LevelCheckTest() override { Log::SetQuiet(false); }

  // The list is emptied first and then gathers whatever is logged while the level is read, run and
  // checked, so mistakes in the text itself are caught as well. Destroying the level and running
  // one more frame leaves the next case without remains of this one.
  std::vector<std::string> TellOf(const std::vector<std::string>& children, const char* level = "") {
    told.clear();
    // The doubled braces are single ones once formatted. The name given here is why the messages
    // speak of Trial and Trial(Clone).
    SceneObject* text = Assets::TemplateFromText(
        fmt::format(R"({{ "Level": {{ {} }}, "children": [ {} ] }})", level, fmt::join(children, ", ")), "Trial");
    SceneObject& root = Instantiate(*text);
    World::Frame(0.02f);
    LevelCheck::Tell(*root.Get<Level>());
    DestroyNow(&root);
    World::Frame(0.02f);
    return told;
  }
  std::vector<std::string> told;
};

TEST_F(LevelCheckTest, EachMistakeIsNamed) {
  // The three beams show what spares a beam its BoxCollider: a capsule beside it, an explicit
  // radius, or an explicit size source. The bare beam among the cases below has none of these and
  // is reported.
  EXPECT_EQ(TellOf({Thrower, Ground, Granny, R"({ "CapsuleCollider": {}, "BindableBeam": {} })",
                    R"({ "BindableBeam": { "explicitRadius": 0.1 } })",
                    R"({ "BindableBeam": { "sizeSource": "Explicit" } })"}),
            std::vector<std::string>());
  // Children and level become the text of the trial level, where level holds properties of the
  // Level itself. What is expected in told may be just a part of a line: the case of the last pose
  // stops before the number, so new poses don't break it.
  const struct {
    std::vector<std::string> children;
    const char* told;
    const char* level = "";
  } cases[] = {
      {{Ground, Granny}, "nobody can throw here: it needs a child with the template Scenes/Thrower (Trial(Clone))"},
      {{Thrower, Ground}, "nobody is there who can be bound, so this level never ends (Trial(Clone))"},
      {{Thrower, Ground, R"({ "name": "Granny", "template": "People/Granny", "active": false })"},
       "nobody is there who can be bound, so this level never ends (Trial(Clone))"},
      {{Thrower, Granny}, "there is no ground (Trial(Clone))"},
      {{Thrower, Ground, Granny, R"({ "name": "King", "template": "People/King", "position": [1, -3, 0] })"},
       "there is no ground below it (King)"},
      {{Thrower, Ground, Granny, R"({ "name": "King", "template": "People/King", "scale": 0 })"},
       "it has no size, and the level waits for it (King)"},
      {{Thrower, Ground,
        R"({ "name": "King", "template": "People/King", "RagdollWalker": { "arrivalPoseIndex": 999 } })"},
       "arrivalPoseIndex 999: the last pose is "},
      {{Thrower, Ground, Granny, R"({ "name": "Post", "BindableCylinder": {} })"},
       "this needs a CapsuleCollider beside it (Post, BindableCylinder)"},
      {{Thrower, Ground, Granny, R"({ "name": "Bar", "BindableBeam": {} })"},
       "this needs a BoxCollider beside it (Bar, BindableBeam)"},
      {{Thrower, Ground, Granny, R"({ "name": "Box", "BindableProp": {} })"},
       "this needs a Rigidbody beside it (Box, BindableProp)"},
      {{Thrower, Ground, Granny, R"({ "name": "Kite", "ClearFlight": { "goal": "." } })"},
       "this needs a Rigidbody beside it (Kite, ClearFlight)"},
      {{Thrower, Ground, Granny,
        R"({ "name": "Swing", "Animator": {}, "children": [ { "name": "Seat", "Rigidbody": {} } ] })"},
       "Swing moves this, so its Rigidbody must be kinematic (Seat, Rigidbody)"},
      {{Thrower, Ground, Granny, R"({ "name": "Door", "DoorRunnerQueue": {} })"},
       "nobody waits behind this door: runners is empty (Door, DoorRunnerQueue)"},
      {{Thrower, Ground, Granny, R"({ "template": "Props/Seesaw" })"},
       "nobody stands on this seesaw: riders is empty (Board, SeesawLauncher)"},
      {{Thrower, Ground, Granny, R"({ "template": "Props/Generator" })"},
       "this generator feeds nothing: loads is empty (Generator, GeneratorDevice)"},
      {{Thrower, Ground,
        R"({ "name": "Waiter", "template": "People/Waiter", "set": { "hand.R": { "children": [ { "template": "Props/Held/Tray" } ] } } })"},
       "it hangs between two hands: gripBoneA and gripBoneB are missing (Tray, HeldItem)"},
      {{Thrower, Ground, R"({ "name": "Granny", "template": "People/Granny", "rotation": 180 })"},
       "Trial: Trial/Granny, rotation: degrees about each axis are expected: [0, 180, 0]"},
      {{Thrower, Ground, Granny, Granny, R"({ "name": "Post", "HopAfter": { "goal": "Granny" } })"},
       "there are several objects Granny, and this means the first"},
      {{Thrower, Ground, Granny},
       "bolaGrantPolicyIndex 44: the last policy is 8 (Trial(Clone), Level)",
       R"("bolaGrantPolicyIndex": 44)"},
  };
  for (const auto& [children, wanted, level] : cases) {
    const std::vector<std::string> lines = TellOf(children, level);
    // One line that contains the wanted words is enough; when there is none, the failure prints
    // everything that was said.
    EXPECT_TRUE(std::ranges::any_of(lines, [&](const std::string& line) { return line.find(wanted) != line.npos; }))
        << wanted << "\nbut\n"
        << fmt::format("{}", fmt::join(lines, "\n"));
    // A second line is allowed, but a single mistake must not bring a flood of complaints.
    EXPECT_LE(lines.size(), 2u) << wanted;
  }
}

}  // namespace
}  // namespace Doduva
