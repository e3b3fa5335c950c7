/*
 * Holds the list of known feature keys and the tables that say which level table a key belongs to,
 * which keys a later table drops, and how certain sibling tables differ. The functions below are
 * plain linear searches over these constants. A new key has to be entered in All to count as
 * known; a row in VersionTags is separate and optional.
 */
#include "game/levels/LevelFeatureKeys.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/core/Alike.h"

namespace Doduva {

using Keys = LevelFeatureKeys;

// clang-format off
constexpr std::array<std::string_view, 114> Keys::All{
    PoolWaterV2, MetalConduction, PoliceStreetV2, GymBarbellSplit, HeadFlowerBurn, RocketMissileSilo, OfficeV2,
    ConcreteFloor, FireBreath, ClusterLegCinch, WaterZapV2, FlammableGround, ZapHandsUp, PowerPoleZap, BurnPanicStomp,
    FireFieldDensityV2, EyelidColorParity, TreadmillPower, FaceExpressionVariants, HazardPerception, CharacterSpeech,
    WindWhirlVisual, ElectricBolaLook, MagnetBolaLook, FireBolaLook, EatManElementReaction, WaterBolaLook,
    SignalClusterZap, MagnetPullTumble, PlainBolaLook, ClusterConvergeBind, RinkIceLook, BoxingSteelRing,
    IceBolaOffer, WaterPuddleSpread, IceBolaLook, BolaHudIconV2, PowerLineReach, WindHudTornado, IceFrostSpread,
    IceImpactKnock, WindPropTornado, SlipFallGuard, FireDetonate, ElementFxWrapEndStart, ClusterBoundAtWrapEnd,
    IceEnemyCrystalSmall, SingleWrapBand, BodyBigHead, EnemyCandyPalette, DownedForfeit, VerticalStrokeClampWrap,
    VerticalStrokeLoopWrap, VerticalLoopTangle, TiltBlendTangle, AimIntentPassThrough, CupBreakerRunaway,
    WaterRampageA, WaterRampageB, WaterEntrySplashA, WaterEntrySplashB, PowerLineCrew, DogParkPoliceLaunch,
    FallReactA, FallReactB, DownedWrapAlign, DownedWrapLoop, SoccerHeadIdle, SoccerHeadKickA, SoccerHeadKickB,
    BicycleRideBase, BicycleRideA, BicycleRideB, RanchStampedeA, RanchStampedeB, PigeonAttackA, PigeonAttackB,
    SupermarketChaosBase, SupermarketChaosA, SupermarketChaosB, CarBlastAnyBola, GeneratorTwoHitA, GeneratorTwoHitB,
    ClusterPunchA, ClusterPunchB, SiloDoorA, SiloDoorB, GymMatFloorA, GymMatFloorB, PowerLinePoleA, PowerLinePoleB,
    BoxingCrowdThrash, OfficeBindJumpA, OfficeBindJumpB, MouthFitA, MouthFitB, CardboardMultiPopA, CardboardMultiPopB,
    KeeperKoA, KeeperKoB, SignalBreakerA, JetClearNoWaitA, JetClearNoWaitB, PowerLineZapDrop, RanchBolaSpookA,
    RanchBolaSpookB, DevouredUntarget, EnemyImpactSe, EnemyImpactFx, PoolSwimmerUprightAxis, FireGroundLoopSe,
    EnemyFootstepSe, AmbientBed, ConsumedPropUntarget};

// Keys may go without a row: ConcreteFloor has none. Of a pair ending in A and B at most one
// stands here, for if a table had both, ResolveFeatureArm would warn and take A. The size is
// written out, as it is for All: one row too many doesn't compile, while one too few leaves a
// default row at the end. The names need no Keys:: because the initialiser of a static member is
// in the scope of its class.
constexpr std::array<Keys::VersionTag, 74> Keys::VersionTags{{
    {TreadmillPower, "LT_012"}, {HazardPerception, "LT_012"}, {WindWhirlVisual, "LT_012"},
    {ElectricBolaLook, "LT_012"}, {MagnetBolaLook, "LT_012"}, {FireBolaLook, "LT_012"},
    {EatManElementReaction, "LT_012"}, {WaterBolaLook, "LT_012"}, {SignalClusterZap, "LT_012"},
    {MagnetPullTumble, "LT_012"}, {PlainBolaLook, "LT_012"}, {ClusterConvergeBind, "LT_012"}, {RinkIceLook, "LT_012"},
    {WaterPuddleSpread, "LT_012"}, {BoxingSteelRing, "LT_012"}, {IceBolaLook, "LT_012"}, {IceBolaOffer, "LT_012"},
    {EyelidColorParity, "LT_012"}, {PowerLineReach, "LT_012"}, {IceFrostSpread, "LT_012"},
    {SingleWrapBand, "LT_013"}, {BodyBigHead, "LT_013"}, {EnemyCandyPalette, "LT_013"}, {DownedForfeit, "LT_013"},
    {ClusterBoundAtWrapEnd, "LT_013"},
    {VerticalStrokeLoopWrap, "LT_015"}, {VerticalLoopTangle, "LT_015"}, {TiltBlendTangle, "LT_015"},
    {AimIntentPassThrough, "LT_015"}, {PowerLineCrew, "LT_015"}, {CarBlastAnyBola, "LT_015"},
    {GymMatFloorA, "LT_015"}, {GeneratorTwoHitA, "LT_015"}, {MouthFitA, "LT_015"}, {RanchStampedeB, "LT_015"},
    {FallReactA, "LT_015"}, {CardboardMultiPopB, "LT_015"}, {PigeonAttackA, "LT_015"}, {OfficeBindJumpA, "LT_015"},
    {PowerLinePoleB, "LT_015"}, {CupBreakerRunaway, "LT_015"}, {SiloDoorB, "LT_015"}, {BicycleRideBase, "LT_015"},
    {BicycleRideA, "LT_015"}, {BoxingCrowdThrash, "LT_015"}, {ClusterPunchA, "LT_015"}, {DownedWrapLoop, "LT_015"},
    {KeeperKoA, "LT_015"}, {SupermarketChaosBase, "LT_015"}, {SupermarketChaosA, "LT_015"},
    {WaterEntrySplashA, "LT_015"}, {WaterRampageA, "LT_015"}, {DogParkPoliceLaunch, "LT_015"},
    {SoccerHeadIdle, "LT_015"}, {SoccerHeadKickA, "LT_015"}, {RanchBolaSpookA, "LT_015"}, {JetClearNoWaitA, "LT_015"},
    {SignalBreakerA, "LT_015"}, {PowerLineZapDrop, "LT_015"}, {FireDetonate, "LT_015"},
    {ElementFxWrapEndStart, "LT_015"}, {WindPropTornado, "LT_015"}, {WindHudTornado, "LT_015"},
    {IceImpactKnock, "LT_015"}, {IceEnemyCrystalSmall, "LT_015"}, {SlipFallGuard, "LT_015"},
    {DevouredUntarget, "LT_016"}, {EnemyImpactSe, "LT_016"}, {EnemyFootstepSe, "LT_016"}, {AmbientBed, "LT_016"},
    {FireGroundLoopSe, "LT_016"}, {ConsumedPropUntarget, "LT_016"}, {EnemyImpactFx, "LT_016"},
    {PoolSwimmerUprightAxis, "LT_016"}}};
// clang-format on

constexpr std::array<Keys::VersionTag, 4> Keys::VersionRemovals{{{VerticalStrokeLoopWrap, "LT_016"},
                                                                 {VerticalLoopTangle, "LT_016"},
                                                                 {TiltBlendTangle, "LT_016"},
                                                                 {DownedWrapLoop, "LT_016"}}};

namespace {
using Key = std::string_view;
// These three are tagged LT_015 in VersionTags and stand in VersionRemovals for LT_016.
constexpr Key WithoutLoops[]{Keys::VerticalStrokeLoopWrap, Keys::VerticalLoopTangle, Keys::TiltBlendTangle};
// This key has no row in VersionTags, so TargetTableOf finds no table for it; the arm below is
// where it is tied to one.
constexpr Key WithClamp[]{Keys::VerticalStrokeClampWrap};
constexpr Key WithoutTilt[]{Keys::TiltBlendTangle};
// Each row has a table's name and two groups of keys, in the order without, with. LT_015_Legacy
// has three keys in the first group and the clamp in the second; LT_015_A_Legacy has just
// TiltBlendTangle in the first and nothing in the second. Swapping the groups would still compile
// but turn the meaning around.
constexpr Keys::SiblingArm SiblingArms[]{{"LT_015_Legacy", WithoutLoops, WithClamp},
                                         {"LT_015_A_Legacy", WithoutTilt, {}}};
}  // namespace

// Compares the whole text, case included. If All were given a larger size than it has entries, the
// rest would be empty views and an empty key would pass as known.
bool Keys::IsKnown(std::string_view key) { return std::find(All.begin(), All.end(), key) != All.end(); }

// Makes the message for a key that IsKnown has turned down; it doesn't check that itself. The hint
// about similar keys follows the key directly, so any separator has to come from ButAlike.
std::string Keys::WhyNone(std::string_view key) {
  return fmt::format("there is no feature key {}{}", key, Engine::ButAlike(key, {All.begin(), All.end()}));
}

// Reads VersionTags alone and takes the first row of a key. TiltBlendTangle therefore still gives
// LT_015, although VersionRemovals names it for LT_016. A key without a row, known or not, gives
// nullopt, so this can't stand in for IsKnown.
std::optional<std::string_view> Keys::TargetTableOf(std::string_view key) {
  const auto tag =
      std::find_if(VersionTags.begin(), VersionTags.end(), [&](const VersionTag& one) { return one.key == key; });
  return tag == VersionTags.end() ? std::nullopt : std::optional(tag->table);
}

// Needs the exact name: LT_015_Legacy gives its arm, while plain LT_015 gives nullopt. The arm is
// returned as a copy, but the key arrays it is built from are static and last for the whole run.
std::optional<Keys::SiblingArm> Keys::FindSiblingArm(std::string_view table) {
  for (const SiblingArm& arm : SiblingArms)
    if (arm.table == table) return arm;
  return std::nullopt;
}

}  // namespace Doduva
