// What all elements share: who is told of their bolas, which throws carry one, their sounds, and their lamps.
#include <gtest/gtest.h>

#include "engine/base/Random.h"
#include "engine/picture/Camera.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/BolaElementGrant.h"
#include "game/elements/BolaElementGrantMath.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/IMouthJetBlocker.h"
#include "game/elements/ReactedEvents.h"
#include "game/elements/electric/ZapTuning.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/FireBolaLook.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/elements/fire/ground/FireGroundLoopSe.h"
#include "game/elements/look/ElementFxLighting.h"
#include "game/elements/look/LevelElementFxLightOverride.h"
#include "game/levels/Level.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"
#include "tests/engine/core/NewWorld.h"
#include "tests/game/sound/Heard.h"

namespace Doduva::Bola {
namespace {

using Definition = BolaElementDefinition;
using Element = std::shared_ptr<Definition>;

// ---- Who is told ---------------------------------------------------------------------------------

struct Listener : Object, IElementFieldListener {
  std::string name;
  std::string& heard;
  // Runs inside the notification, after the name has been written down, so a listener that leaves
  // from here is still heard in that round.
  std::function<void()> then;
  // Registers itself, but has no destructor that takes it out again, so the hub has to drop
  // listeners that no longer exist by itself.
  Listener(std::string name, std::string& heard) : name(std::move(name)), heard(heard) {
    ElementFieldHub::Register(this);
  }
  void OnElementBindReaction(BolaView&, Vec3, const Element&) override {
    heard += name;
    if (then) then();
  }
  void OnElementLanded(BolaView&, Vec3, const Element&) override {}
};

// NewWorld is a base and therefore built before the members, so the bola is created inside the
// fresh world.
struct Hub : testing::Test, NewWorld {
  BolaView& bola = (new SceneObject("Bola"))->Add<BolaView>();
  Element fire = std::make_shared<BolaElementDefinition>();
  std::string heard;
  // Sends one bind reaction and returns the names in the order in which the hub called them.
  std::string Tell() {
    heard.clear();
    ElementFieldHub::NotifyBindReaction(bola, Zero, fire);
    return heard;
  }
};

TEST_F(Hub, TellsTheNewestFirstWhoeverLeavesMeanwhile) {
  Listener a("a", heard), b("b", heard), c("c", heard);
  // A second registration counts for nothing: a is called once and keeps its place. Moved to the
  // front as the newest, it would make "acb".
  ElementFieldHub::Register(&a);
  EXPECT_EQ(Tell(), "cba");
  // Changes the list while the hub is walking through it. The walk has to go on to b, and must
  // pass over a, which was still registered when it began.
  c.then = [&] {
    ElementFieldHub::Unregister(&c);
    ElementFieldHub::Unregister(&a);
  };
  EXPECT_EQ(Tell(), "cb");
  EXPECT_EQ(Tell(), "b");
  { const Listener gone("d", heard); }
  // The listener d lived only within its braces and never unregistered, so calling it here would
  // reach a destroyed object.
  EXPECT_EQ(Tell(), "b");
  EXPECT_EQ(ElementFieldHub::ListenerCount(), 1);
  // Without an element nobody is told, though b is still registered.
  fire = nullptr;
  EXPECT_EQ(Tell(), "");
}

// ---- Which throws --------------------------------------------------------------------------------

struct Grant : testing::Test, NewWorld {
  // Two separate objects, as the tests compare pointers: usual is what a throw carries without a
  // policy, fire is the special one.
  Element usual = std::make_shared<BolaElementDefinition>(), fire = std::make_shared<BolaElementDefinition>();
  std::shared_ptr<BolaElementGrantPolicy> policy = std::make_shared<BolaElementGrantPolicy>();
  // The null candidate has to be passed over, or a special throw could come out as "." instead of
  // "x".
  Grant() { policy->candidates = {nullptr, fire}; }
  // Writes one mark for each throw: "x" for fire, "?" for another element, "." for none. Ordinary
  // throws under a policy give ".", not "?", so usual isn't handed out on them.
  std::string Throw(int count) {  // x for a special one
    std::string shots;
    for (int i = 0; i < count; ++i) {
      const Element next = BolaElementGrant::PeekNextShot(policy, usual);
      // Peeking twice must give the same element, since what is shown before the throw has to be
      // what is thrown. Only NotifyShotLaunched moves the count on.
      EXPECT_EQ(BolaElementGrant::PeekNextShot(policy, usual), next);
      BolaElementGrant::NotifyShotLaunched();
      shots += next ? next == fire ? 'x' : '?' : '.';
    }
    return shots;
  }
};

TEST_F(Grant, ComesAtItsInterval) {
  // A maximum below the minimum doesn't shorten the interval: 5 holds, so the fifth and the tenth
  // throw are special.
  policy->intervalMin = 5, policy->intervalMax = 3;
  EXPECT_EQ(Throw(11), "....x....x.");
  // Taken after the eleventh throw, one throw into the third interval. Four more bring the
  // fifteenth, which is special, and after the restore the same four come again.
  const auto before = BolaElementGrant::CaptureState();
  EXPECT_EQ(Throw(4), "...x");
  BolaElementGrant::RestoreState(before);
  EXPECT_EQ(Throw(4), "...x") << "practice throws don't count";

  // Without a trigger the usual element passes through unchanged, and without a policy the second
  // argument does, even when it is null.
  policy->trigger = BolaGrantTrigger::None;
  EXPECT_EQ(BolaElementGrant::PeekNextShot(policy, usual), usual);
  EXPECT_EQ(BolaElementGrant::PeekNextShot(nullptr, nullptr), nullptr);
}

TEST_F(Grant, KeepsTheIntervalOfEachLevel) {
  auto next = std::make_shared<BolaElementGrantPolicy>();
  policy->intervalMin = policy->intervalMax = next->intervalMin = next->intervalMax = 1;
  next->candidates = {usual};
  EXPECT_EQ(Throw(2), "xx");
  // Null is handed in as the usual element here and below, so what comes back can only be from the
  // candidates of the policy asked.
  EXPECT_EQ(BolaElementGrant::PeekNextShot(policy, nullptr), fire) << "shown, but not thrown";
  EXPECT_EQ(BolaElementGrant::PeekNextShot(next, nullptr), usual);
  next->intervalMin = next->intervalMax = 4;
  EXPECT_EQ(Throw(1), "x");
  std::swap(policy, next);
  // The first special throw comes at once, because its interval of 1 was drawn when next was
  // peeked at, before it was set to 4. The new interval counts from there, so the following one is
  // the fifth throw. The marks are "?" because usual is the candidate of this policy.
  EXPECT_EQ(Throw(5), "?...?");
  std::swap(policy, next);
  // Back at the first policy, its own interval of 1 is still in force, untouched by the five
  // throws made under the other.
  EXPECT_EQ(Throw(2), "xx");
}

TEST_F(Grant, EarnedByBindsWaitsForTheThrow) {
  policy->trigger = BolaGrantTrigger::BindCount;
  policy->intervalMin = policy->intervalMax = 2;
  // Throws don't count towards this trigger, however many are made.
  EXPECT_EQ(Throw(3), "...");
  for (int i = 0; i < 2; ++i) BolaElementGrant::NotifyBind();
  EXPECT_EQ(BolaElementGrant::PeekNextShot(policy, usual), fire);
  // A third bind while the earned bola waits neither takes it away nor adds another: one special
  // throw follows, then an ordinary one.
  BolaElementGrant::NotifyBind();
  EXPECT_EQ(Throw(2), "x.");
}

// Draws 400 times from a stream with a fixed seed, so the shares are the same in each run. The
// tolerance of 0.08 is about three standard deviations for that many draws.
TEST_F(Grant, PicksByWeight) {
  RandomStream random(3);
  const std::vector<Element> two{usual, fire};
  // Null is passed as the third argument, so a draw that finds nothing to pick isn't counted as
  // fire.
  const auto share = [&](const std::vector<float>& weights) {
    int fires = 0;
    for (int i = 0; i < 400; ++i) fires += BolaElementGrantMath::PickElement(two, weights, nullptr, random) == fire;
    return static_cast<float>(fires) / 400;
  };
  EXPECT_NEAR(share({}), 0.5f, 0.08f);
  // The list is shorter than the candidates: usual weighs 3 and fire 1, so fire gets 1 / 4.
  EXPECT_NEAR(share({3}), 0.25f, 0.08f) << "one without a weight counts 1";
  // A negative weight counts as nothing, which leaves fire as the sole choice.
  EXPECT_EQ(share({-1, 2}), 1);
  // With no weight above zero there is nothing to draw from, and the element handed in as the
  // third argument comes back.
  EXPECT_EQ(BolaElementGrantMath::PickElement(two, std::vector<float>{0, 0}, usual, random), usual);
}

// ---- Sounds --------------------------------------------------------------------------------------

TEST(ElementSounds, AreOneOfTheVariants) {
  const auto a = MakeClip("A"), b = MakeClip("B"), other = MakeClip("Other");
  // Null variants are skipped before the roll is used, which leaves a and b with half the range
  // each: 0.49 * 2 falls in the first, 0.5 * 2 in the second. Rolls outside the range are held to
  // its ends, and 1 itself must not run past the last clip.
  for (const auto& [roll, clip] : {std::pair(-1.0f, a), {0.49f, a}, {0.5f, b}, {1.0f, b}})
    EXPECT_EQ(Definition::PickClip({nullptr, a, nullptr, b}, other, roll), clip) << roll;
  EXPECT_EQ(Definition::PickClip({nullptr}, other, 0.5f), other);

  Definition shock;
  // Both switches are on but there is no clip yet, so the scream at the bind has to stay.
  shock.zap.convulsionEnabled = shock.zap.convulsionScreamReplacesBindScream = true;
  EXPECT_FALSE(Definition::ShouldSuppressBindStartScream(&shock)) << "nobody stays silent for want of a clip";
  shock.zap.convulsionScreamSeVariants = {a};
  EXPECT_TRUE(Definition::ShouldSuppressBindStartScream(&shock));
}

TEST(GroundFires, CrackleTogether) {
  const NewWorld world;
  auto& level = (new SceneObject("Level"))->Add<Level>();
  Definition fire;
  fire.burn.fireGroundLoopSe = MakeClip("Fire");
  // Refused while the level doesn't list the feature key.
  EXPECT_FALSE(FireGroundLoopSe::TryAcquire(&fire, level));
  level.levelFeatureKeys = {"FireGroundLoopSe"};

  std::vector<int> others;
  // Takes up all voices, so that the next acquire finds none free to play on.
  for (int i = 0; i < SeManager::MaxVoiceCount; ++i)
    others.push_back(SeManager::Instance().PlayLoop(fire.burn.fireGroundLoopSe));
  // The fire is counted as a user although its loop can't start. Otherwise the releases below
  // wouldn't add up.
  EXPECT_TRUE(FireGroundLoopSe::TryAcquire(&fire, level)) << "nobody has heard it";
  for (const int loop : others) SeManager::Instance().StopLoop(loop);
  // With voices free again a later user starts the loop. There are three users now, but one voice
  // between them.
  for (int i = 0; i < 2; ++i) EXPECT_TRUE(FireGroundLoopSe::TryAcquire(&fire, level));
  EXPECT_EQ(Heard().size(), 1u);

  // Two of three users leave, so the loop has to go on without fading.
  for (int i = 0; i < 2; ++i) FireGroundLoopSe::Release(&fire);
  EXPECT_EQ(SeManager::Instance().FadingVoiceCount(), 0);
  // A release without an element counts as well, and this one ends the loop. The next is one too
  // many and must not bring the count below zero.
  FireGroundLoopSe::Release(nullptr);
  FireGroundLoopSe::Release(nullptr);
  EXPECT_EQ(SeManager::Instance().FadingVoiceCount(), 1);
  EXPECT_EQ(FireGroundLoopSe::UserCount(), 0);
}

TEST(BurningPeople, WearTheLookOfTheBolaThatLitThem) {
  const NewWorld world;
  auto& level = (new SceneObject("Level"))->Add<Level>();
  level.levelFeatureKeys = {"FireBolaLook"};
  Definition fire;
  fire.burn.burnFxPrefab = new SceneObject("Flame");
  fire.fireLookV2 = std::make_shared<BolaFireLookProfile>();
  fire.fireLookV2->burnFxPrefab = new SceneObject("Blaze");
  EXPECT_EQ(FireBolaLook::BurnEffect(fire, level, false).prefab->Name(), "Blaze");
  // The profile replaces the prefab alone; the scale still comes from the burn tuning.
  EXPECT_EQ(FireBolaLook::BurnEffect(fire, level, false).scale, fire.burn.burnFxScale);
  // With the last argument true the plain flame is used, even though level and bola both have the
  // newer look.
  EXPECT_EQ(FireBolaLook::BurnEffect(fire, level, true).prefab->Name(), "Flame");
  // The profile is still set on the element, but without the key in the level it has no effect.
  level.levelFeatureKeys.clear();
  EXPECT_EQ(FireBolaLook::BurnEffect(fire, level, false).prefab->Name(), "Flame");
}

// ---- Reactions -----------------------------------------------------------------------------------

struct Costume : Component, IMouthJetBlocker {
  // This is what makes AttachWaterJet refuse the person below.
  bool BlocksMouthJet() const override { return true; }
};

TEST(ElementReactions, AreGivenToPeopleOnce) {
  const NewWorld world;
  using Applier = ElementReactionApplier;
  // Claimed ids count down from -1, which keeps them apart from positive ones such as the 1 and 2
  // used below. The exact numbers need a counter that is still at its start.
  EXPECT_EQ(Applier::ClaimFieldEventId(), -1);
  EXPECT_EQ(Applier::ClaimFieldEventId(), -2);
  auto& person = (new SceneObject("Person"))->Add<Costume>();
  // The second zap has to give back what the first did. C++ doesn't fix which of the two calls
  // runs first, and the result must be equal either way.
  EXPECT_EQ(Applier::AttachZap(&person, true, 1), Applier::AttachZap(&person, false, 2));
  EXPECT_FALSE(Applier::AttachWaterJet(&person, true, 1));
  EXPECT_FALSE(Applier::AttachIce(nullptr, true, 1));
  EXPECT_FALSE(Applier::EnsureBurn(&person, nullptr, Zero, false, -3, true));
  // A plain definition isn't of the fire kind, so it is refused just like a missing one, and no
  // burn component is left behind.
  EXPECT_FALSE(Applier::EnsureBurn(&person, std::make_shared<Definition>(), Zero, false, -3, true));
  EXPECT_FALSE(person.Owner().Get<RagdollBurnReaction>()) << "only fire burns";

  ReactedEvents events;
  EXPECT_TRUE(events.ShouldReact(0));
  events.Add(-1);
  // Both ids are remembered, not just the latest, so -1 is still refused after -2 has come.
  events.Add(-2);
  EXPECT_FALSE(events.ShouldReact(-1)) << "somebody between two fires isn't lit by both in turn";
  // Nobody added 0, yet it is refused now: it passes only as long as nothing has been added.
  EXPECT_FALSE(events.ShouldReact(0));
  EXPECT_TRUE(events.ShouldReact(-3));
}

// ---- Lamps ---------------------------------------------------------------------------------------

struct Lamps : testing::Test, NewWorld {
  Light& lamp = (new SceneObject("Lamp"))->Add<Light>();
  std::shared_ptr<BolaConfig> config = std::make_shared<BolaConfig>();
  // Sets the lamp back to 1 first, so the values read afterwards are the multipliers themselves
  // and don't pile up from one call to the next.
  void ExpectScaled(float intensity, float range) {
    lamp.intensity = lamp.range = 1;
    ElementFxLighting::Apply(&lamp.Owner());
    EXPECT_NEAR(lamp.intensity, intensity, 1e-4f);
    EXPECT_NEAR(lamp.range, range, 1e-4f);
  }
  void PublishAmbient(AmbientKind kind, float sky, float ground) {
    Look().ambient = kind;
    Look().ambientSky = {sky, sky, sky};
    Look().ambientEquator = Look().ambientGround = {ground, ground, ground};
    // Publishes a copy, so later changes to config show up only with the next call.
    ElementFxLighting::Publish(true, std::make_shared<BolaConfig>(*config), nullptr);
  }
};

TEST_F(Lamps, ShineStrongerInTheDark) {
  // Published as switched off: the lamps stay as they are.
  ElementFxLighting::Publish(false, config, nullptr);
  ExpectScaled(1, 1);
  // Flat ambient goes by the sky colour alone. The ground is at full brightness here and still the
  // lamps get the full strength for the dark.
  PublishAmbient(AmbientKind::Flat, 0.12f, 1);
  ExpectScaled(1.6f, 1.35f);
  PublishAmbient(AmbientKind::Flat, 0.41f, 1);
  // Halfway between dark and bright: (1.6 + 0.85) / 2 = 1.225 for the intensity and (1.35 + 0.85)
  // / 2 = 1.1 for the range.
  ExpectScaled(1.225f, 1.1f);
  // A gradient counts with its three colours: (0.3 + 0.03 + 0.03) / 3 = 0.12, as dark as the first
  // case.
  PublishAmbient(AmbientKind::Gradient, 0.3f, 0.03f);
  ExpectScaled(1.6f, 1.35f);
  config->elementFxDarkRangeMul = 2;
  PublishAmbient(AmbientKind::Gradient, 0.1f, 0.1f);
  // The range asked for is 2, but it is held at 1.5.
  ExpectScaled(1.6f, 1.5f);
}

TEST_F(Lamps, FollowTheLevelsOwnWish) {
  auto& wish = (new SceneObject("Level"))->Add<LevelElementFxLightOverride>();
  // Published once, before the mode is set. The changes below work without publishing again, so
  // the wish is read whenever a lamp is scaled.
  ElementFxLighting::Publish(true, config, &wish);
  wish.mode = ElementFxLightOverrideMode::ForceDark;
  ExpectScaled(1.6f, 1.35f);
  wish.mode = ElementFxLightOverrideMode::ForceBright;
  ExpectScaled(0.85f, 0.85f);
  wish.mode = ElementFxLightOverrideMode::Manual;
  wish.manualIntensityMul = 10, wish.manualRangeMul = 3;
  // Manual values have upper limits too: 10 becomes 4, and 3 becomes 1.5.
  ExpectScaled(4, 1.5f);
}

}  // namespace
}  // namespace Doduva::Bola
