// People who choose among many faces.
#include <gtest/gtest.h>

#include "game/people/face/FaceExpressionLibrary.h"
#include "game/people/face/FaceExpressionPartMask.h"
#include "game/people/face/FaceExpressionRuntime.h"
#include "game/people/face/FaceExpressionSet.h"
#include "game/people/face/FaceExpressionSettings.h"
#include "game/people/face/choice/FaceEmotionTags.h"
#include "game/people/face/choice/FaceExpressionTagCatalog.h"
#include "game/people/face/choice/FaceExpressionVariantsFeature.h"
#include "game/people/face/choice/FaceIdentityPool.h"
#include "game/people/face/choice/FaceIdentityProfile.h"
#include "game/people/face/choice/FaceSelectionPolicy.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

using Context = FaceUsageContext;
using Kind = FaceSelectionResultKind;
using Layer = FaceExpressionRuntime::Layer;

struct FaceVariantsTest : testing::Test, NewWorld {
  FaceVariantsTest() {
    // The runtime below was built before these lines ran. It shares the settings, so the library
    // and policy put in here, and the entries added later, still reach it.
    identity->id = "plain";
    identity->baseExpressionId = "base";
    settings->library = library;
    settings->policy = policy;
  }
  void Add(const char* id, Context usage, std::vector<std::string> tags = {}, float weight = 1) {
    // Each entry belongs to the fixture's identity and to a single usage, so a test decides
    // through these alone who may be chosen when.
    library->entries.push_back(
        {.id = id, .identity = identity, .usages = {usage}, .tagIds = std::move(tags), .baseWeight = weight});
  }
  // The reference points into the vector and is good only until the next rule is added.
  FaceSelectionRule& Rule(Context context) {
    policy->rules.push_back({});
    policy->rules.back().id = "rule";
    policy->rules.back().context = {context};
    return policy->rules.back();
  }
  // Gives the id of the face on top, or the name of the result kind where no entry was found.
  std::string Shown() const { return faces.Top().entry ? faces.Top().entry->id : ToText(faces.Top().kind); }

  std::shared_ptr<FaceIdentityProfile> identity = std::make_shared<FaceIdentityProfile>();
  std::shared_ptr<FaceExpressionLibrary> library = std::make_shared<FaceExpressionLibrary>();
  std::shared_ptr<FaceSelectionPolicy> policy = std::make_shared<FaceSelectionPolicy>();
  std::shared_ptr<FaceExpressionSettings> settings = std::make_shared<FaceExpressionSettings>();
  FaceExpressionRuntime faces{settings, identity, 1};
};

TEST_F(FaceVariantsTest, TheUppermostLayerShowsAndGivesWayAgain) {
  Add("rest", Context::Normal);
  Add("afraid", Context::EmotionChanged);
  Add("bound", Context::Bound);
  Add("burnt", Context::Damage, {"damage.fire"});
  Add("zapped", Context::Damage, {"damage.electric"});
  EXPECT_EQ(Shown(), "KeepCurrent");
  faces.SelectNormal(ExpressionType::Normal, 0);
  // The tags are passed as a span of views, so the view needs a name to live in for the call.
  const std::string_view fear = FaceEmotionTags::Fear;
  EXPECT_TRUE(faces.SetEmotion({&fear, 1}, ExpressionType::Anxious, 0));
  EXPECT_EQ(Shown(), "afraid");
  // Two effects run at once and the one begun last shows. The numbers returned are needed to end
  // each by itself.
  const int fire = faces.BeginEffect("damage.fire", ExpressionType::Shocked),
            shock = faces.BeginEffect("damage.electric", ExpressionType::Shocked);
  EXPECT_EQ(Shown(), "zapped");
  // The bound face goes in below the effects and waits there until the last of them has ended.
  faces.SetBound({}, ExpressionType::Sad);
  // Tells whether the face on top changed. The fire lay beneath the shock, so ending it changes
  // nothing, and neither does ending the shock twice.
  EXPECT_FALSE(faces.EndEffect(fire));
  EXPECT_EQ(Shown(), "zapped");
  EXPECT_TRUE(faces.EndEffect(shock));
  EXPECT_FALSE(faces.EndEffect(shock));
  EXPECT_EQ(Shown(), "bound");
  faces.Reset();
  EXPECT_EQ(Shown(), "KeepCurrent");
}

TEST_F(FaceVariantsTest, RestingFacesChangeButNotWhileItFeelsSomething) {
  for (const char* id : {"one", "other"}) Add(id, Context::Normal);
  Add("afraid", Context::EmotionChanged);
  auto& rule = Rule(Context::Normal);
  // The face chosen at 0 s is due for a change at 2 s, so 1.9 s is too early.
  rule.holdSeconds = 2;
  rule.refreshNormalAfterHold = true;
  faces.SelectNormal(ExpressionType::Normal, 0);
  const std::string first = Shown(), mood = "mood.Scared";
  EXPECT_FALSE(faces.ShouldRefreshNormal(1.9f));
  const std::string_view tag = mood;
  faces.SetEmotion({&tag, 1}, ExpressionType::Shocked, 1);
  // The hold is long over, but a resting face is not exchanged beneath an emotion.
  EXPECT_FALSE(faces.ShouldRefreshNormal(9));
  // No tags means that the emotion is over. A resting face is then chosen anew, and with two to
  // pick from it must not be the one shown before.
  faces.SetEmotion({}, ExpressionType::Normal, 9);
  EXPECT_NE(Shown(), first);
  // The hold counts from the choice made at 9 s, so at 12 s it has run out again.
  EXPECT_TRUE(faces.ShouldRefreshNormal(12));
  // A type other than Normal bypasses the library, and such a face never comes up for refreshing.
  faces.SelectNormal(ExpressionType::Smug, 11);  // somebody whose face a level has chosen keeps it
  EXPECT_TRUE(faces.Top().IsLegacy());
  EXPECT_FALSE(faces.ShouldRefreshNormal(99));
}

TEST_F(FaceVariantsTest, CharacterWeighs) {
  Add("brave", Context::Bound, {"emotion.anger"});
  Add("timid", Context::Bound, {"emotion.fear"});
  // The two numbers are the factors at courage -1 and 1, with a straight line between. At 0 they
  // are 1.5 for anger and 0.5 for fear, hence a share of 1.5 / 2 = 0.75.
  Rule(Context::Bound).personalityMultipliers = {{"emotion.anger", 0, 3}, {"emotion.fear", 1, 0}};
  const auto share = [&](float courage) {
    faces.SetPersonality(FacePersonality{courage, 0});
    int angry = 0;
    // A fixed seed makes the count repeatable. Over 1000 draws 0.04 is about three standard
    // deviations.
    FaceSelectionRandom random(7);
    for (int i = 0; i < 1000; ++i)
      angry += FaceExpressionSelector::Select(library.get(), identity.get(), &policy->rules[0],
                                              {Context::Bound, FacePersonality{courage, 0}}, random)
                   .entry->id == "brave";
    return static_cast<float>(angry) / 1000;
  };
  EXPECT_EQ(share(-1), 0);
  EXPECT_NEAR(share(0), 0.75f, 0.04f);
  // Courage is limited to 1, so 5 gives the factors 3 and 0 and the timid face is never drawn.
  EXPECT_EQ(share(5), 1);
  const std::string_view anger = FaceEmotionTags::Anger;
  // The runtime still has the courage of 5 from the last share, which yields the upper factor.
  EXPECT_EQ(faces.ComputeTagWeight(Context::Bound, {&anger, 1}), 3);
}

TEST_F(FaceVariantsTest, WhereNothingFitsThereIsAFallback) {
  // Binds anew each time, because a choice already made would not notice the changes to the
  // library.
  const auto show = [&] {
    faces.SetBound({}, ExpressionType::Sad);
    return Shown();
  };
  EXPECT_EQ(show(), "KeepCurrent");
  Add("base", Context::Normal);
  // The identity's base expression steps in although its usage is Normal and not Bound.
  EXPECT_EQ(show(), "base");
  identity->allowLegacyFallback = true;
  // Once the identity allows the legacy face, that goes before the base expression.
  EXPECT_EQ(show(), "LegacyFallback");
  Add("heavy", Context::Damage, {}, 1);
  // A fallback named for the context goes before both, even though the entry itself is meant for
  // Damage only.
  identity->fallbacks = {{{Context::Damage, Context::Bound}, "heavy"}};
  EXPECT_EQ(show(), "heavy");
  // Being named is not enough: an entry of another identity is passed over and the next fallback
  // is taken.
  library->entries.back().identity = std::make_shared<FaceIdentityProfile>();  // somebody else's
  EXPECT_EQ(show(), "LegacyFallback");
  // An entry that fits but weighs nothing can't be drawn, so it counts as no candidate at all.
  Add("weightless", Context::Bound, {}, 0);
  EXPECT_EQ(show(), "LegacyFallback");
}

TEST_F(FaceVariantsTest, NewFacesBeginAsCopies) {
  FaceExpressionSet known;
  for (const ExpressionType type : {ExpressionType::Normal, ExpressionType::Smug})
    known.expressions.push_back({.type = type, .isLocked = true});
  // A retired id is not created again. Of the two known faces only the smug one is copied, and a
  // second run finds nothing to add.
  library->retiredIds = {"legacy_000"};
  EXPECT_EQ(library->CopyMissing(known, identity), 1);
  EXPECT_EQ(library->CopyMissing(known, identity), 0);
  // Taken by value, because adding an entry may move the vector and leave a reference to the old
  // one dangling.
  const FaceExpressionLibrary::Entry source = *library->Find("legacy_016");
  auto* copy = library->TryAddIndependentCopy(source, "smirk", "Smirk", nullptr);
  ASSERT_TRUE(copy);
  EXPECT_EQ(copy->identity, identity);
  EXPECT_FALSE(library->TryAddIndependentCopy(source, "smirk", "", nullptr));

  FaceExpression wide{.mouthBlendShapes = {0, 50}, .mouthPos = {1, 0, 0}};
  wide.left.eyeScale = {2, 2, 2};
  using enum FaceExpressionPartMask;
  copy = &library->entries.back();
  // Only the parts in the mask are carried over: the size given for the left eye arrives on side
  // 1, while side 0 and the mouth's position stay as they were.
  EXPECT_TRUE(FaceExpressionPoseUtility::ApplyParts(wide, copy->pose, RightEyeSize | MouthShape));
  EXPECT_EQ(copy->pose.SideOf(1).eyeScale, wide.left.eyeScale);
  EXPECT_NE(copy->pose.SideOf(0).eyeScale, wide.left.eyeScale);
  EXPECT_EQ(copy->pose.mouthBlendShapes, wide.mouthBlendShapes);
  EXPECT_EQ(copy->pose.mouthPos, Zero);
  EXPECT_FALSE(FaceExpressionPoseUtility::ApplyParts(wide, library->entries.front().pose, All)) << "a finished one";
}

// ---- The game's own ------------------------------------------------------------------------------

TEST(FaceLibraryTest, EverybodyHasAFaceForEveryMoment) {
  const NewWorld world;
  const auto settings = FaceExpressionVariantsFeature::LoadSettings();
  ASSERT_TRUE(settings);
  // Validate returns its complaints as text, so joining them shows all of them at once when this
  // fails.
  EXPECT_EQ(settings->library->Validate() + settings->library->tagCatalog->Validate() + settings->policy->Validate() +
                settings->identityPool->Validate(),
            "");
  std::vector<std::shared_ptr<FaceIdentityProfile>> identities = settings->identityPool->identities;
  // The default identity is added because the pool is not relied on to contain it.
  identities.push_back(settings->defaultIdentity);
  for (const auto& identity : identities) {
    EXPECT_EQ(identity->Validate(*settings->library), "");
    const auto check = [&](Context context, std::initializer_list<std::string_view> tags) {
      // Each check begins with the same seed, so its outcome does not depend on the checks before
      // it.
      FaceSelectionRandom random(3);
      const auto found =
          FaceExpressionSelector::Select(settings->library.get(), identity.get(), settings->policy->Resolve(context),
                                         {context, FacePersonality{}, tags}, random);
      // A fallback is not good enough: the face has to be drawn as a proper candidate. The message
      // reads the first tag, so the list must not be empty.
      EXPECT_EQ(found.kind, Kind::Candidate) << identity->id << " " << ToText(context) << " " << *tags.begin();
      return found.entry ? found.entry->tagIds : std::vector<std::string>();
    };
    // Begins at 1 and so leaves out the kind numbered 0. It relies on Composed being the last; a
    // kind added after it would go unchecked.
    for (int kind = 1; kind <= static_cast<int>(Emotion::EmotionKind::Composed); ++kind) {
      const auto felt = static_cast<Emotion::EmotionKind>(kind);
      // Kept in a string of its own, since the tags handed to check are only views of it.
      const std::string mood = FaceEmotionTags::MoodOf(felt);
      const auto tags = check(Context::EmotionChanged, {FaceEmotionTags::FromEmotionKind(felt), mood});
      // Drawing some face does not suffice, it has to carry the tag of this very mood.
      EXPECT_NE(std::find(tags.begin(), tags.end(), mood), tags.end()) << mood;
    }
    for (const auto damage : {FaceEmotionTags::DamageFire, FaceEmotionTags::DamageElectric,
                              FaceEmotionTags::DamageMagnet, FaceEmotionTags::DamageFall})
      check(Context::Damage, {damage});
    for (const auto reaction : {FaceEmotionTags::ReactionStruggle, FaceEmotionTags::ReactionGlare}) {
      // These reactions can come while the rope is still closing as well as afterwards, so both
      // contexts need a face for them.
      check(Context::Binding, {reaction});
      check(Context::Bound, {reaction});
    }
  }
}

}  // namespace
}  // namespace Doduva
