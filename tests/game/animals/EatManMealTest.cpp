// The giant eater's dinner: who is bound flies into his mouth, and some of it doesn't agree with him.
#include "engine/particles/ParticleSystem.h"
#include "game/animals/eater/EatManBolaHitAgony.h"
#include "game/animals/eater/EatManFace.h"
#include "game/animals/eater/EatManFireDouse.h"
#include "game/animals/eater/EatManSwallowReaction.h"
#include "game/animals/eater/MouthSucker.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/electric/RagdollElectricSkeleton.h"
#include "game/elements/ice/IceTuning.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/people/head/RagdollHeadFoodSet.h"
#include "game/things/BindableCylinder.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "tests/game/people/bound/BindStage.h"
#include "tests/game/sound/Heard.h"

namespace Doduva {
namespace {

using ActiveRagdoll::EatenReactionKind;
using Bola::BolaElementKind;
using Bola::RagdollBindable;
using Mood = EatManFace::Mood;
using Phase = MouthSucker::Phase;
using State = SwallowState;

// The stage with a level, the giant in it and helpers that serve, tie and freeze people. The
// members are initialised in the order they stand in: the giant needs the level as his parent, and
// the face and the reaction are looked up on the giant.
struct Dinner : Bola::BindStage {
  Level& level = (new SceneObject("Level"))->Add<Level>();
  SceneObject& giant = Instantiate(*Assets::Template("Props/EatMan"), {0, 0, -4}, Quat(), &level.Owner());
  EatManFace& face = *giant.Get<EatManFace>();
  EatManSwallowReaction& reaction = *giant.Get<EatManSwallowReaction>();

  Dinner() {
    giant.SetLocalScale(8);
    LevelFx::SetLevelRoot(&level.Owner());
  }
  // The root is shared by all tests in the program, so it must not go on pointing at a level that
  // is gone.
  ~Dinner() override { LevelFx::SetLevelRoot(nullptr); }

  // Puts the person below the level before the MouthSucker is added, so that it has the level
  // above it from the start.
  MouthSucker& Serve(Vec3 position = {}) {
    RagdollBindable& person = AddTarget(position);
    person.Owner().Parent()->SetParent(&level.Owner());
    return person.Owner().Add<MouthSucker>();
  }
  static RagdollBindable& PersonOf(const MouthSucker& sucker) { return *sucker.Owner().Get<RagdollBindable>(); }
  // Binds people into one bundle by hand, without a throw. The order matters: the bundle exists
  // first, then everyone is wound, then each is registered before his own bind ends, so that
  // whoever is told of that end can look the bundle up. The joints come last, when all members are
  // in place.
  void Tie(std::initializer_list<MouthSucker*> people, Bola::IStaticBindAnchor* pillar = nullptr) {
    Bola::BindCluster::MemberList members;
    for (const MouthSucker* one : people) members.emplace_back(&PersonOf(*one));
    auto& bundle = Bola::BindCluster::Create(
        {.config = std::make_shared<Bola::BolaConfig>(), .pillar = pillar, .members = members});
    for (const MouthSucker* one : people) Wind(PersonOf(*one), 0.7f, 1.1f);
    for (const MouthSucker* one : people) {
      Bola::BindClusterRegistry::RegisterBoundMember(&PersonOf(*one), &bundle);
      EndBind(PersonOf(*one), 0.7f);
    }
    bundle.CreateJoints();
  }
  // Just the kind is set; everything else keeps its default, so no asset has to be loaded.
  static std::shared_ptr<Bola::BolaElementDefinition> Element(BolaElementKind kind) {
    auto element = std::make_shared<Bola::BolaElementDefinition>();
    element->kind = kind;
    return element;
  }
  static void Freeze(const MouthSucker& one) {
    const auto ice = Element(BolaElementKind::Ice);
    ice->ice.iceFreezeEnabled = true;
    // Attaches the reaction and sets it off directly, as no bola has struck.
    Bola::ElementReactionApplier::AttachIce(&PersonOf(one), true, 1)->OnElementBindReaction(ice, Zero);
  }
};

TEST_F(Dinner, ThoseWhoAreBoundFlyIntoTheMouth) {
  MouthSucker &eaten = Serve(), &spared = Serve({3, 0, 0});
  Pass(0.1f);
  Bind(PersonOf(eaten), 0.7f, 1.1f);
  // An open gate means that the level needn't wait for this person; being bound closes it until
  // the meal is decided.
  EXPECT_FALSE(eaten.IsGateOpen());
  EXPECT_TRUE(spared.IsGateOpen()) << "nobody waits for those who stay free";
  Pass(0.7f);
  EXPECT_EQ(face.CurrentMood(), Mood::OpenWide);
  Pass(1.6f);
  EXPECT_TRUE(eaten.IsSwallowed() && eaten.IsGateOpen());
  EXPECT_FALSE(face.HasIncoming());
  // An ordinary meal is chewed but sets off no reaction.
  EXPECT_FALSE(reaction.IsReacting());
  Pass(1.5f);
  EXPECT_TRUE(FindObject("Shoe(Clone)")) << "he can't chew everything";
  // The face must be back in the hands of its own moods once the shoe is out.
  EXPECT_FALSE(face.ExternalDrive());
}

TEST_F(Dinner, ABundleIsEatenTogetherOrRefusedTogether) {
  MouthSucker &first = Serve({-0.3f, 0, 0}), &second = Serve({0.3f, 0, 0});
  Tie({&first, &second});
  Pass(3);
  EXPECT_TRUE(first.IsSwallowed() && second.IsSwallowed());

  MouthSucker &third = Serve({-0.3f, 0, 0}), &fourth = Serve({0.3f, 0, 0});
  Tie({&third, &fourth});
  // One frozen member is enough: the third isn't frozen, but the bundle can't be eaten in part, so
  // both are refused.
  Freeze(fourth);
  Pass(0.5f);
  EXPECT_EQ(third.CurrentPhase(), Phase::Inedible);
  EXPECT_EQ(fourth.CurrentPhase(), Phase::Inedible);
  // A refusal opens the gates just as a meal does, or the level would wait for people who will
  // never be eaten.
  EXPECT_TRUE(third.IsGateOpen() && fourth.IsGateOpen());
  EXPECT_EQ(face.CurrentMood(), Mood::Disappointed);
}

TEST_F(Dinner, WhoeverLosesHisBundleFliesAlone) {
  MouthSucker &first = Serve({-0.3f, 0, 0}), &second = Serve({0.3f, 0, 0});
  Tie({&first, &second});
  Pass(0.5f);
  // Taken out while the bundle is already half a second on its way. Both have to arrive, the one
  // who is loose and the one who is left in a bundle of one.
  Bola::BindClusterRegistry::TryGetBoundCluster(&PersonOf(first))->ReleaseMember(PersonOf(first));
  Pass(3);
  EXPECT_TRUE(first.IsSwallowed());
  EXPECT_TRUE(second.IsSwallowed());
}

TEST_F(Dinner, APillarStaysBehind) {
  MouthSucker &first = Serve({-0.3f, 0, 0}), &second = Serve({0.3f, 0, 0});
  auto& post = (new SceneObject("Post"))->Add<Bola::BindableCylinder>();
  // The post has no MouthSucker, so the two have to come loose from it to reach the mouth.
  Tie({&first, &second}, &post);
  Pass(1.5f);
  EXPECT_TRUE(first.IsSwallowed() && second.IsSwallowed());
}

// Alone, in a bundle, at a pillar: whatever has bound them, the meal ends, and nothing of it stays behind.
TEST_F(Dinner, EveryElementIsEatenOrRefused) {
  // Elements affect him just in levels that carry this key.
  level.levelFeatureKeys = {"EatManElementReaction"};
  // One post serves all rounds, so each round has to leave it fit for the next.
  auto& post = (new SceneObject("Post"))->Add<Bola::BindableCylinder>();
  int shot = 0;
  for (const char* name : {"Fire", "Electric", "Ice", "Water", "Wind", "Magnet"})
    for (const int served : {1, 2, 3}) {  // the last two at the pillar
      SCOPED_TRACE(fmt::format("{} {}", name, served));
      const auto element = Assets::Load<Bola::BolaElementDefinition>(fmt::format("Elements/{}", name));
      // Waits until the element is loaded, so that nothing is attached from a half-filled one.
      Assets::Await(*element);
      std::vector<MouthSucker*> people{&Serve({-0.3f, 0, 0})};
      // The number names a case and isn't a head count: 1 is a person alone, 2 is two tied
      // together, 3 is two tied to the post.
      if (served > 1) people.push_back(&Serve({0.3f, 0, 0}));
      // A fresh id for each round, shared by the two who are hit by the same shot.
      ++shot;
      for (const MouthSucker* one : people) {
        Bola::ElementReactionApplier::AttachAll(PersonOf(*one), *element, {.single = served == 1, .shotId = shot});
        // The receivers are gathered after AttachAll, because it may have added some of them.
        for (auto* receiver : one->Owner().GetAll<Bola::IElementBindReceiver>())
          receiver->OnElementBindReaction(element, {0, 1, 0});
      }
      if (served == 1)
        Bind(PersonOf(*people[0]), 0.7f, 1.1f);
      else
        Tie({people[0], people[1]}, served == 3 ? &post : nullptr);

      const auto isOver = [](const MouthSucker* one) { return one->IsGateOpen(); };
      float waited = 0;
      // Goes step by step and stops as soon as every gate is open, so that waited tells how long
      // the meal really took.
      for (; waited < 10 && !std::all_of(people.begin(), people.end(), isOver); waited += Step) Pass(Step);
      // A gate that opened by running into its timeout would look like a finished meal; staying
      // below the timeout proves that the meal itself opened it.
      EXPECT_LT(waited, people[0]->gateTimeoutSeconds);
      // Ice is refused alone and in a plain bundle, but people tied to the pillar are eaten even
      // when ice has bound them.
      const bool refuses = std::string_view(name) == "Ice" && served < 3;
      for (const MouthSucker* one : people) EXPECT_EQ(one->CurrentPhase(), refuses ? Phase::Inedible : Phase::Done);
      // Time for the chewing, the reactions and the last particles to run out before looking for
      // leftovers.
      Pass(6);
      EXPECT_EQ(SeManager::Instance().LoopVoiceCount(), 0) << "something still sounds";
      std::vector<ParticleSystem*> left;
      FindAll(left);
      // Those who are refused still stand there with their ice, so their particles may go on;
      // after a meal none may.
      for (const ParticleSystem* one : left)
        EXPECT_TRUE(refuses || !one->IsPlaying()) << one->Owner().Name() << " below " << one->Owner().Root().Name();
      // Clears the table, or the next round would find the old guests beside the new ones.
      for (const MouthSucker* one : people) DestroyNow(one->Owner().Parent());
    }
}

TEST_F(Dinner, HeFeelsWhatHasBoundHisFood) {
  EXPECT_FALSE(reaction.SwallowBoundElement(BolaElementKind::Fire)) << "not in every level";
  level.levelFeatureKeys = {"EatManElementReaction"};
  // The key alone isn't enough: wind has no reaction of its own.
  EXPECT_FALSE(reaction.SwallowBoundElement(BolaElementKind::Wind));
  MouthSucker& hot = Serve();
  // The element is told before the bind, so that it is known by the time he is swallowed.
  hot.OnElementBindReaction(Element(BolaElementKind::Fire), Zero);
  Bind(PersonOf(hot), 0.7f, 1.1f);
  // Stops in the very step of the swallow, while the reaction is still fresh; 150 steps are the
  // most it may take.
  for (int i = 0; i < 150 && !hot.IsSwallowed(); ++i) Pass(Step);
  EXPECT_EQ(reaction.CurrentState(), State::ElementFire);
  EXPECT_TRUE(reaction.IsGateOpen()) << "the level doesn't wait for it";
  Pass(3);
  EXPECT_FALSE(reaction.IsReacting());
  EXPECT_FALSE(face.ExternalDrive());
}

TEST_F(Dinner, HisSkullShiversUntilTheCurrentEnds) {
  level.levelFeatureKeys = {"EatManElementReaction"};
  const SceneObject& skull = *reaction.xray->skeletonRoot;
  // A point 0.33 up the skull's own axis, seen from its parent. It takes in both shifting and
  // turning, so a turn about another point shows up here as well.
  const auto middle = [&] { return skull.LocalPosition() + skull.LocalRotation() * Vec3(0, 0.33f, 0); };
  const Vec3 rest = middle();
  reaction.SwallowBoundElement(BolaElementKind::Electric);
  float furthest = 0;
  for (int i = 0; i < 30; ++i) {
    Pass(Step);
    // The largest distance counts, since a shiver may pass through its rest in any single step.
    furthest = std::max(furthest, Distance(middle(), rest));
  }
  EXPECT_GT(furthest, 0.004f);
  // Small on purpose: the upper bound catches a shiver that adds up from step to step instead of
  // swinging around the rest.
  EXPECT_LT(furthest, 0.009f);
  Pass(2);
  // Exactly equal, not nearly: the pose has to be put back, not steered back.
  EXPECT_EQ(middle(), rest);
}

TEST_F(Dinner, ThereIsAMouthWithoutHim) {
  // From here on giant, face and reaction refer to what no longer exists and must not be used.
  DestroyNow(&giant);
  auto& mouth = *new SceneObject("Mouth", &level.Owner());
  mouth.SetPosition({0, 2, -2});
  MouthSucker& eaten = Serve();
  eaten.mouthFallback = &mouth;
  Pass(0.1f);
  Bind(PersonOf(eaten), 0.7f, 1.1f);
  for (int i = 0; i < 150 && !eaten.IsSwallowed(); ++i) Pass(Step);
  EXPECT_TRUE(eaten.IsSwallowed());
  // Measured in the step of the swallow: the hips have to be at the fallback itself, not merely
  // somewhere on the way.
  EXPECT_LT(Distance(Part(PersonOf(eaten), Bola::PartId::Hips).body->Position(), mouth.Position()), 0.05f);
}

TEST_F(Dinner, AChiliAfterABombStillBurns) {
  reaction.SwallowKind(EatenReactionKind::Explosive);
  Pass(3);
  // Three seconds after the bomb it still counts, so the chili leads to Combo and not to plain
  // Spicy.
  reaction.SwallowKind(EatenReactionKind::Spicy);
  Pass(0.1f);
  EXPECT_EQ(reaction.CurrentState(), State::Combo);
  EXPECT_TRUE(reaction.IsBreathingFire());
  // Unlike a reaction to an element, this one makes the level wait.
  EXPECT_FALSE(reaction.IsGateOpen());
  EXPECT_FALSE(Heard().empty());

  auto& douse = *giant.Get<EatManFireDouse>();
  const Vec3 mouth = reaction.FireBreathOrigin();
  const auto water = Element(BolaElementKind::Water);
  // The water starts in front of him and is aimed back at his mouth. With a reach of 5, a start 9
  // away misses and one 3 away hits; the result is the number of fires put out.
  EXPECT_EQ(EatManFireDouse::DouseAllWithin(mouth + Forward * 9.0f, -Forward, 5, 0.9f, water), 0) << "out of reach";
  EXPECT_EQ(EatManFireDouse::DouseAllWithin(mouth + Forward * 3.0f, -Forward, 5, 0.9f, water), 1);
  EXPECT_FALSE(reaction.IsBreathingFire());
  EXPECT_FALSE(douse.Douse(water)) << "it is out";
  Pass(1.2f);
  // Dousing ends the reaction early but not at once: the gate needs a moment more.
  EXPECT_TRUE(reaction.IsGateOpen());
}

TEST_F(Dinner, ABolaInHisFaceHurts) {
  level.levelFeatureKeys = {"EatManElementReaction"};
  auto& hit = *giant.Get<EatManBolaHitAgony>();
  const auto fire = Element(BolaElementKind::Fire);
  // Hands him the hit directly; a null element stands for a bola that carries none, which merely
  // shocks him.
  const auto strike = [&](Bola::BolaElementDefinition* element) { hit.OnBolaObstacleHit({.element = element}); };
  strike(nullptr);
  EXPECT_EQ(reaction.CurrentState(), State::Shocked);
  strike(fire.get());
  EXPECT_EQ(reaction.CurrentState(), State::Shocked) << "too soon";
  // Hits that follow too closely are ignored. 0.9 s is long enough for the next to count, so the
  // fire that did nothing before now takes hold.
  Pass(0.9f);
  strike(fire.get());
  EXPECT_EQ(reaction.CurrentState(), State::ElementFireHit);
  Pass(0.9f);
  strike(fire.get());
  // Two fire hits have counted by now; the one that came too soon isn't among them.
  EXPECT_NEAR(reaction.ElementChar01(), 0.3f, 1e-4f);
  Pass(1.2f);
  // There is no block while a renderer has no colours of its own, so its presence is checked
  // before it is read. The skin is still dark although the last hit is 1.2 s old.
  const PropertyBlock* skin = face.headRenderer->BlockOrNull(0);
  ASSERT_TRUE(skin) << "scorched for good";
  EXPECT_LT(skin->GetColor("_BaseColor").r, 0.8f);

  reaction.SwallowKind(EatenReactionKind::Spicy);
  // What he has eaten outranks a blow from outside, so the shock must not break off the chili.
  strike(nullptr);
  EXPECT_EQ(reaction.CurrentState(), State::Spicy);
}

TEST_F(Dinner, HeCelebratesWithAnEmptyMouth) {
  reaction.SwallowKind(EatenReactionKind::Spicy);
  // The level is won while he still burns. After 1 s he isn't happy yet; by 3 s the reaction is
  // over and the feast can start.
  level.ForceComplete();
  Pass(1);
  EXPECT_NE(face.CurrentMood(), Mood::Happy);
  Pass(2);
  EXPECT_EQ(face.CurrentMood(), Mood::Happy);
  // Once he celebrates, a shock no longer gets through to him.
  reaction.Shock();
  EXPECT_FALSE(reaction.IsReacting());
}

TEST(SwallowTimeline, WhatHeEatsNextCountsForWhatHeHasEaten) {
  using enum State;
  // Needs no scene, as the next state follows from the current one and the food alone. Bomb and
  // chili make Combo in either order, and Combo stays. A zap or a shock gives way to the chili and
  // leaves no trace in the result.
  const struct {
    State now;
    EatenReactionKind eaten;
    State next;
  } cases[]{
      {Idle, EatenReactionKind::None, Idle},         {Idle, EatenReactionKind::Spicy, Spicy},
      {Spicy, EatenReactionKind::Spicy, Spicy},      {Spicy, EatenReactionKind::Explosive, Combo},
      {Explosive, EatenReactionKind::Spicy, Combo},  {Combo, EatenReactionKind::Explosive, Combo},
      {ElementZap, EatenReactionKind::Spicy, Spicy}, {Shocked, EatenReactionKind::Spicy, Spicy},
  };
  // The message gives the number of the current state, which tells the failing row unless two rows
  // share it.
  for (const auto& one : cases)
    EXPECT_EQ(SwallowTimeline::ResolveNextState(one.now, one.eaten), one.next) << static_cast<int>(one.now);
}

}  // namespace
}  // namespace Doduva
