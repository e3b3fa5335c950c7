// Who says what, and when.
#include <gtest/gtest.h>

#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/Face.h"
#include "game/people/face/choice/FaceUsageContextRelay.h"
#include "game/people/face/lips/LipSyncCueSheet.h"
#include "game/sound/speech/SpeechDirector.h"
#include "game/sound/speech/SpeechSettings.h"
#include "game/sound/speech/SpeechSpeaker.h"
#include "game/sound/speech/VoiceLineSelector.h"
#include "game/sound/speech/VoiceSelectionPolicy.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

using Context = FaceUsageContext;
using Decision = SpeechDecision;
using Emotion::EmotionKind;

// ---- One voice at a time -------------------------------------------------------------------------

SpeechRequest Ask(int speaker, Context context, float seconds = 1, float cooldown = 0, float delay = 0) {
  // The numbers are seconds. By default a line lasts 1 s, may be said again at once and is due
  // immediately.
  return {speaker, context, "line", "", seconds, cooldown, delay};
}

// The arbiter has no clock: each call is told the time. Decide judges a request, TryPopDue hands
// out the line whose moment has come and thereby starts it, and NotifyEnded reports that it is
// over. The times below must therefore keep rising, as they would in a game.
TEST(SpeechArbiterTest, GraverLinesCutOffLesserOnesAndEqualOnesWait) {
  SpeechArbiter arbiter;
  EXPECT_EQ(arbiter.Decide(Ask(1, Context::Damage), 0), Decision::Accept);
  EXPECT_EQ(arbiter.TryPopDue(0)->speakerId, 1);
  EXPECT_EQ(arbiter.Decide(Ask(2, Context::EmotionChanged), 0.05f), Decision::Reject);
  // The first line runs from 0 to 1, so an equal one would have to wait 0.9 s, which is refused.
  // Further down a wait of 0.55 s is accepted.
  EXPECT_EQ(arbiter.Decide(Ask(2, Context::Damage), 0.1f), Decision::Reject);  // too long to wait
  // Contexts can be combined, and the graver one decides: Damage alone was refused a moment ago,
  // with Bound added it interrupts.
  EXPECT_EQ(arbiter.Decide(Ask(2, Context::Bound | Context::Damage), 0.1f), Decision::Interrupt);
  EXPECT_FALSE(arbiter.TryPopDue(0.2f));  // lines don't begin right after each other
  EXPECT_EQ(arbiter.TryPopDue(0.25f)->speakerId, 2);

  // Speaker 2 began at 0.25 and will be done at 1.25, so 0.55 s are left. There is room for one
  // waiting line, hence the refusal of speaker 4.
  EXPECT_EQ(arbiter.Decide(Ask(3, Context::Bound), 0.7f), Decision::Queue);
  EXPECT_EQ(arbiter.Decide(Ask(4, Context::Bound), 0.7f), Decision::Reject);
  arbiter.NotifyEnded(1.25f);
  EXPECT_EQ(arbiter.TryPopDue(1.25f)->speakerId, 3);
  EXPECT_EQ(arbiter.Decide(Ask(5, Context::Bound), 1.7f), Decision::Queue);
  // Speaker 3 should have ended at 2.25, but nobody has said so, and the waiting line doesn't
  // start over it. By 2.7 that line has waited a full second since 1.7 and is dropped.
  EXPECT_FALSE(arbiter.TryPopDue(2.6f));  // the other took too long
  arbiter.NotifyEnded(2.7f);
  EXPECT_FALSE(arbiter.TryPopDue(2.7f));
}

TEST(SpeechArbiterTest, NobodyBlocksTheVoiceForGood) {
  SpeechArbiter arbiter;
  // This line lasts 1 s and has a cooldown of 3 s, which counts from its start: a request at 2.5
  // is refused and one at 3 is accepted. Counted from the line's end it would last until 4.
  arbiter.Decide(Ask(1, Context::Damage, 1, 3), 0);
  arbiter.TryPopDue(0);
  EXPECT_EQ(arbiter.Decide(Ask(1, Context::Damage), 2.5f), Decision::Reject);  // said that just now
  EXPECT_FALSE(arbiter.IsBusy());                                              // nobody told that it had ended
  // Accepted at 3 with a delay of 9 s, so it is due at 12. Until then it already counts as busy,
  // and others must queue behind it.
  EXPECT_EQ(arbiter.Decide(Ask(1, Context::Damage, 1, 0, 9), 3), Decision::Accept);
  EXPECT_FALSE(arbiter.TryPopDue(8));
  EXPECT_TRUE(arbiter.IsBusy());
  EXPECT_EQ(arbiter.Decide(Ask(2, Context::Damage), 12.6f), Decision::Queue);
  // False means that no voice had to be stopped, yet the pending line is gone all the same: the
  // next call hands out speaker 2.
  EXPECT_FALSE(arbiter.CancelSpeaker(1, 12.6f));  // had not begun
  EXPECT_EQ(arbiter.TryPopDue(12.6f)->speakerId, 2);
  EXPECT_TRUE(arbiter.CancelSpeaker(2, 12.7f));
}

// ---- Which line ----------------------------------------------------------------------------------

struct VoiceLineTest : testing::Test {
  // Use the returned reference before the next Add, which may move the entries. A line without
  // emotions suits any feeling, but gives way to one that names it.
  VoiceLineLibrary::Entry& Add(const char* id, std::vector<EmotionKind> emotions = {}) {
    library.entries.push_back({.id = id, .clip = clip, .usages = {Context::Damage}, .emotions = std::move(emotions)});
    return library.entries.back();
  }
  // Returns the id of the chosen line, or an empty text if none fits. The previous id is the line
  // to avoid repeating.
  std::string Pick(EmotionKind emotion, float courage = 0, std::string_view previous = "") {
    const auto found =
        VoiceLineSelector::Select(library, rule, Context::Damage, {emotion, {courage, 0}}, previous, random);
    return found.entry ? found.entry->id : "";
  }
  std::shared_ptr<AudioClip> clip = std::make_shared<AudioClip>("clip", 8000, std::vector<float>(8000));
  VoiceLineLibrary library;
  VoiceSelectionRule rule;
  // A fixed seed makes the random picks the same in each run, so the counts below can be checked.
  FaceSelectionRandom random{1};
};

TEST_F(VoiceLineTest, TheNearestFeelingCounts) {
  Add("any");
  Add("happy", {EmotionKind::Happy});
  Add("anxious", {EmotionKind::Anxious});
  Add("scared", {EmotionKind::Scared, EmotionKind::Sad});
  // The pick is random, so one right answer would prove little; twenty in a row show that the
  // other lines are out.
  for (int i = 0; i < 20; ++i) {
    EXPECT_EQ(Pick(EmotionKind::Scared), "scared");
    EXPECT_EQ(Pick(EmotionKind::Scared, 0, "scared"), "scared");  // there is no other
    // No line is made for Smug, so the one for a related feeling is taken. Angry has no relative
    // here and falls back to the line without emotions.
    EXPECT_EQ(Pick(EmotionKind::Smug), "happy");
    EXPECT_EQ(Pick(EmotionKind::Angry), "any");
    EXPECT_NE(Pick(EmotionKind::Panic, 0, "scared"), "scared");
  }
}

TEST_F(VoiceLineTest, CharacterAndTagsDecideToo) {
  Add("heroic").tagIds = {"role.hero"};
  Add("plain");
  rule.personalityMultipliers = {{"role.hero", 0, 2}, {"role.hero", 0, 0}};
  rule.minWeight = 1;
  std::map<std::string, int> counts;
  // With courage at 1 the heroic line weighs twice as much as the plain one, which makes 2000 of
  // 3000 picks. Chance alone strays by about 26, so a margin of 120 is ample.
  for (int i = 0; i < 3000; ++i) ++counts[Pick(EmotionKind::Neutral, 1)];
  EXPECT_NEAR(counts["heroic"], 2000, 120);
  // A little below zero the heroic line is not just rarer but out of the draw.
  for (int i = 0; i < 20; ++i) EXPECT_EQ(Pick(EmotionKind::Neutral, -0.1f), "plain");
  rule.excludedTagIds = {"role.hero"};
  EXPECT_EQ(Pick(EmotionKind::Neutral, 1), "plain");
  // No line carries this tag, so nothing is left to choose, and the selector returns no entry
  // rather than an unsuitable one.
  rule.requiredAnyTagIds = {"role.clown"};
  EXPECT_EQ(Pick(EmotionKind::Neutral, 1), "");
}

TEST_F(VoiceLineTest, EverybodyHasTheirOwnVoice) {
  Add("granny").voice = "Woman";
  Add("boxer").voice = "Man";
  const auto Says = [&](const char* voice) {
    const auto line = VoiceLineSelector::Select(library, rule, Context::Damage, {.voice = voice}, "", random);
    return line.entry ? line.entry->id : "";
  };
  EXPECT_EQ(Says("Woman"), "granny");
  EXPECT_EQ(Says("Man"), "boxer");
  // A voice without lines stays silent; it doesn't borrow those of another.
  EXPECT_EQ(Says("Child"), "");
}

TEST_F(VoiceLineTest, RulesForOneCauseBeatGeneralOnes) {
  VoiceSelectionPolicy policy;
  const auto Rule = [&](const char* id, const char* detail, int priority) {
    auto& added = policy.rules.emplace_back();
    added.id = id;
    added.context = {Context::Damage, Context::Bound};
    added.triggerDetail = detail;
    added.priority = priority;
  };
  // An empty detail fits whatever happened, so this rule also answers for falls, which have none
  // of their own.
  Rule("general", "", 0);
  Rule("fire", "damage.fire", 0);
  EXPECT_EQ(policy.Resolve(Context::Damage, "damage.fire")->id, "fire");
  EXPECT_EQ(policy.Resolve(Context::Damage, "damage.fall")->id, "general");
  EXPECT_EQ(policy.Resolve(Context::Normal, ""), nullptr);
  // Priority is compared before detail: at 1 the general rule beats the one for fire, which won
  // while both stood at 0.
  policy.rules[0].priority = 1;
  EXPECT_EQ(policy.Resolve(Context::Damage, "damage.fire")->id, "general");
}

TEST(FaceUsageContextSignalTest, TellsLogsWhatHappened) {
  const FaceUsageContextSignal fall{.context = Context::Damage, .durationHint = 1.25f, .hasLegacyVoice = true};
  // A missing speaker is written as (null) and an empty detail as a dash, so the fields of the log
  // line keep their places.
  EXPECT_EQ(fall.Text(), "(null) Damage emotion=Neutral detail=- dur=1.25 legacyVoice=True");
}

TEST(LipSyncTest, ShapesFlowIntoEachOther) {
  LipSyncCueSheet sheet;
  // The silent cue lies across both vowels on purpose: it must not dampen them, and at 0.35 the A
  // still has its full 100.
  sheet.cues = {
      {"a", LipSyncViseme::A, 0.2f, 0.5f}, {"o", LipSyncViseme::O, 0.5f, 0.8f}, {"", LipSyncViseme::Sil, 0.2f, 0.8f}};
  // Neighbours cross over around the border between them, with 50 each on the border itself, such
  // as A and O at 0.5. In each row the weights add up to 100, silence taking what the vowels
  // leave.
  const struct {
    float at, a, o, silence;
  } expected[] = {{0.175f, 0, 0, 100}, {0.2f, 50, 0, 50}, {0.35f, 100, 0, 0}, {0.5f, 50, 50, 0},
                  {0.52f, 0, 100, 0},  {0.8f, 0, 50, 50}, {0.84f, 0, 0, 100}};
  for (const auto& moment : expected) {
    const LipSyncWeights weights = LipSyncTimeline::Evaluate(&sheet, moment.at);
    EXPECT_NEAR(weights[0], moment.a, 0.1f) << moment.at;
    EXPECT_NEAR(weights[4], moment.o, 0.1f) << moment.at;
    EXPECT_NEAR(weights[5], moment.silence, 0.1f) << moment.at;
  }
}

TEST(LipSyncTest, MouthsCloseWhenTheGamesLinesEnd) {
  const NewWorld world;
  const auto settings = Assets::Load<SpeechSettings>(SpeechSettings::ResourcePath);
  EXPECT_EQ(settings->library->Validate() + settings->policy->Validate(), "");
  // A copy, so that spoiling it leaves the loaded asset as it is. The two changes, a cue that ends
  // far too late and a negative attack, must give one complaint each.
  LipSyncCueSheet sheet = *settings->library->entries.front().cues;
  sheet.cues.back().end = 99;
  sheet.attackSeconds = -1;
  EXPECT_EQ(sheet.Validate().size(), 2u);
}

// ---- A whole level -------------------------------------------------------------------------------

struct SpeechTest : testing::Test, NewWorld {
  // Puts small speech settings in place of the game's own, with one line and one rule for each of
  // three contexts. They must be there before a test calls EnsureFor, which is why this happens in
  // the constructor. The level is a member and so already exists here.
  SpeechTest() {
    auto settings = std::make_shared<SpeechSettings>();
    settings->library = std::make_shared<VoiceLineLibrary>();
    settings->policy = std::make_shared<VoiceSelectionPolicy>();
    for (const auto& [id, usage] :
         {std::pair{"Hello", Context::Normal}, {"Ouch", Context::Damage}, {"Mmf", Context::Bound}}) {
      auto sheet = std::make_shared<LipSyncCueSheet>();
      // The recording has 16000 samples at 8000 a second, 2 s, while its sheet ends at 1.2 s. The
      // difference shows which of the two ends a line.
      sheet->clip = std::make_shared<AudioClip>(id, 8000, std::vector<float>(16000, 0.1f));
      sheet->endSeconds = 1.2f;
      sheet->cues = {{"a", LipSyncViseme::A, 0.1f, 1.1f}};
      settings->library->entries.push_back({.id = id, .clip = sheet->clip, .cues = sheet, .usages = {usage}});
      auto& rule = settings->policy->rules.emplace_back();
      rule.id = id;
      rule.context = {usage};
    }
    EXPECT_EQ(settings->library->Validate() + settings->policy->Validate(), "");
    Assets::Put(SpeechSettings::ResourcePath, settings);
    level.levelFeatureKeys = {"CharacterSpeech"};
  }
  // Hangs a person under the level, since people outside it are not heard. Without a face they
  // have no mouth to speak with and stay silent.
  SceneObject& AddPerson(const char* name, bool hasFace = true) {
    auto& person = *new SceneObject(name, &level.Owner());
    person.Add<Bola::RagdollBindable>();
    if (!hasFace) return person;
    auto& face = *new SceneObject("Face", &person);
    face.SetLocalPosition({0, 1.6f, 0});
    (new SceneObject("Mouth", &face))->Add<SkinnedMeshRenderer>().mesh = Assets::Load<Mesh>("People/Face/Mouth");
    face.Add<Face>();
    return person;
  }
  // Each entry is followed by a space, so the expected texts end in one too.
  static std::string Said() {
    std::string all;
    for (const auto& entry : *SpeechDirector::PlaybackLog) all += entry.speakerName + ":" + entry.lineId + " ";
    return all;
  }
  Level& level = (new SceneObject("Level"))->Add<Level>();
};

TEST_F(SpeechTest, PeopleAnswerWhatHappensToThem) {
  AddPerson("Mute", false);
  SceneObject& person = AddPerson("Ann");
  SpeechDirector* director = SpeechDirector::EnsureFor(level);
  ASSERT_TRUE(director);
  EXPECT_EQ(SpeechDirector::EnsureFor(level), director);
  const auto& mouth = *person.InChildren<SkinnedMeshRenderer>();
  const auto Opening = [&] { return mouth.BlendWeight(mouth.mesh->BlendShapeIndex("viseme_a")); };
  Pass(0.5f);
  EXPECT_EQ(Said(), "");
  // The greeting waits for the start delay: nothing after 0.5 s, but said by 1.1 s. The mouth is
  // then fully open, as the cue for A lasts from 0.1 to 1.1 s of the line.
  Pass(0.6f);
  EXPECT_EQ(Said(), "Ann:Hello ");
  EXPECT_NEAR(Opening(), 100, 1);
  EXPECT_EQ(director->Voice()->Owner().Position(), Vec3(0, 1.6f, 0));

  SceneObject& other = AddPerson("Bob");  // came later
  // Damage is graver than a greeting, so Bob cuts Ann off. The stranger's Bound would be graver
  // still, but he doesn't belong to the level.
  FaceUsageContextRelay::RaiseFrom(&other, Context::Damage);
  FaceUsageContextRelay::RaiseFrom(new SceneObject("Stranger"), Context::Bound);
  EXPECT_EQ(Said(), "Ann:Hello Bob:Ouch ");
  Pass(0.1f);
  EXPECT_GT(Opening(), 5);  // the mouth closes softly
  Pass(0.1f);
  EXPECT_EQ(Opening(), 0);
  FaceUsageContextRelay::RaiseFrom(&person, Context::Bound);
  EXPECT_FALSE(director->Voice()->IsPlaying());  // cut off at once, and a moment of silence
  Pass(0.1f);
  EXPECT_EQ(Said(), "Ann:Hello Bob:Ouch Ann:Mmf ");
  // At most 1.1 s of the line have passed, less than its 1.2 s. Another 0.3 s ends it, although
  // the 2 s recording would go on.
  Pass(1);
  EXPECT_TRUE(director->Voice()->IsPlaying());
  Pass(0.3f);  // the line is over before its recording
  EXPECT_FALSE(director->Voice()->IsPlaying());
  EXPECT_EQ(Opening(), 0);
}

TEST_F(SpeechTest, WhoeverGoesFallsSilent) {
  SceneObject &person = AddPerson("Ann"), &other = AddPerson("Bob");
  SpeechDirector& director = *SpeechDirector::EnsureFor(level);
  FaceUsageContextRelay::RaiseFrom(&person, Context::Bound);
  Pass(0.1f);
  EXPECT_TRUE(director.Voice()->IsPlaying());
  Destroy(&person);
  Pass(0.1f);
  EXPECT_FALSE(director.Voice()->IsPlaying());
  // Leaves time between the two lines, so that Bob's starts at once and he is the active speaker
  // right away.
  Pass(0.2f);
  FaceUsageContextRelay::RaiseFrom(&other, Context::Damage);
  EXPECT_EQ(director.ActiveSpeaker(), other.Get<SpeechSpeaker>());
  // Switching the level off stops the voice without a frame, and the request after it leaves no
  // trace in the log.
  level.Owner().SetActive(false);
  EXPECT_FALSE(director.Voice()->IsPlaying());
  FaceUsageContextRelay::RaiseFrom(&other, Context::Bound);
  EXPECT_EQ(Said(), "Ann:Mmf Bob:Ouch ");
}

TEST_F(SpeechTest, LevelsWithADirectorOfTheirOwnNeedNoKey) {
  level.levelFeatureKeys.clear();
  AddPerson("Ann");
  EXPECT_EQ(SpeechDirector::EnsureFor(level), nullptr);
  auto& own = level.Owner().Add<SpeechDirector>();
  // The director gets its own copy, so the delay of 0 doesn't change the settings stored for
  // others. With it the greeting comes within 0.1 s.
  own.settings = std::make_shared<SpeechSettings>(*Assets::Load<SpeechSettings>(SpeechSettings::ResourcePath));
  own.settings->startLineDelaySeconds = 0;
  EXPECT_EQ(SpeechDirector::EnsureFor(level), &own);
  Pass(0.1f);
  EXPECT_EQ(Said(), "Ann:Hello ");
}

TEST_F(SpeechTest, WithoutLinesLevelsAreQuiet) {
  // Replaces what the constructor stored. The level still has its key, so it is the lack of lines
  // that keeps a director from being made.
  Assets::Put(SpeechSettings::ResourcePath, std::make_shared<SpeechSettings>());
  AddPerson("Ann");
  EXPECT_EQ(SpeechDirector::EnsureFor(level), nullptr);
}

}  // namespace
}  // namespace Doduva
