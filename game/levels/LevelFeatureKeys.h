// Every feature key: a text that switches one variant of a level or one behaviour on, for a level or a whole table.
// Some wait for what they shall switch: tools/waiting lists them.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Doduva {

// Gives each feature key one compile-time name and declares the tables and lookups around the
// keys: which table brought or removed one, and how a sibling table differs from its version. A
// key travels as plain text: a LevelTable lists it and copies its list onto a level, and code such
// as LevelFeatureSwitcher or BolaGameController then asks that level. IsKnown and WhyNone work as
// a pair, because keys written in data are beyond the compiler's reach.
class LevelFeatureKeys {
 public:
// The name is also the text: DODUVA_KEY(PoolWaterV2) yields a constant PoolWaterV2 that reads
// "PoolWaterV2". Renaming a constant therefore changes the text that tables and switchers must
// hold. The views point at string literals, so they stay valid for the whole run.
#define DODUVA_KEY(Name) static constexpr std::string_view Name = #Name;
  // clang-format off
  DODUVA_KEY(PoolWaterV2) DODUVA_KEY(MetalConduction) DODUVA_KEY(PoliceStreetV2)
  DODUVA_KEY(GymBarbellSplit) DODUVA_KEY(HeadFlowerBurn) DODUVA_KEY(RocketMissileSilo)
  DODUVA_KEY(OfficeV2) DODUVA_KEY(ConcreteFloor) DODUVA_KEY(FireBreath)
  DODUVA_KEY(ClusterLegCinch) DODUVA_KEY(WaterZapV2) DODUVA_KEY(FlammableGround)
  DODUVA_KEY(ZapHandsUp) DODUVA_KEY(PowerPoleZap) DODUVA_KEY(BurnPanicStomp)
  DODUVA_KEY(FireFieldDensityV2) DODUVA_KEY(EyelidColorParity) DODUVA_KEY(TreadmillPower)
  DODUVA_KEY(FaceExpressionVariants) DODUVA_KEY(HazardPerception) DODUVA_KEY(CharacterSpeech)
  DODUVA_KEY(WindWhirlVisual) DODUVA_KEY(ElectricBolaLook) DODUVA_KEY(MagnetBolaLook)
  DODUVA_KEY(FireBolaLook) DODUVA_KEY(EatManElementReaction) DODUVA_KEY(WaterBolaLook)
  DODUVA_KEY(SignalClusterZap) DODUVA_KEY(MagnetPullTumble) DODUVA_KEY(PlainBolaLook)
  DODUVA_KEY(ClusterConvergeBind) DODUVA_KEY(RinkIceLook) DODUVA_KEY(BoxingSteelRing)
  DODUVA_KEY(IceBolaOffer) DODUVA_KEY(WaterPuddleSpread) DODUVA_KEY(IceBolaLook)
  DODUVA_KEY(BolaHudIconV2) DODUVA_KEY(PowerLineReach) DODUVA_KEY(WindHudTornado)
  DODUVA_KEY(IceFrostSpread) DODUVA_KEY(IceImpactKnock) DODUVA_KEY(WindPropTornado)
  DODUVA_KEY(SlipFallGuard) DODUVA_KEY(FireDetonate) DODUVA_KEY(ElementFxWrapEndStart)
  DODUVA_KEY(ClusterBoundAtWrapEnd) DODUVA_KEY(IceEnemyCrystalSmall)
  DODUVA_KEY(SingleWrapBand) DODUVA_KEY(BodyBigHead) DODUVA_KEY(EnemyCandyPalette)
  DODUVA_KEY(DownedForfeit) DODUVA_KEY(VerticalStrokeClampWrap)
  DODUVA_KEY(VerticalStrokeLoopWrap) DODUVA_KEY(VerticalLoopTangle)
  DODUVA_KEY(TiltBlendTangle) DODUVA_KEY(AimIntentPassThrough) DODUVA_KEY(CupBreakerRunaway)
  DODUVA_KEY(WaterRampageA) DODUVA_KEY(WaterRampageB) DODUVA_KEY(WaterEntrySplashA)
  DODUVA_KEY(WaterEntrySplashB) DODUVA_KEY(PowerLineCrew) DODUVA_KEY(DogParkPoliceLaunch)
  DODUVA_KEY(FallReactA) DODUVA_KEY(FallReactB) DODUVA_KEY(DownedWrapAlign)
  DODUVA_KEY(DownedWrapLoop) DODUVA_KEY(SoccerHeadIdle) DODUVA_KEY(SoccerHeadKickA)
  DODUVA_KEY(SoccerHeadKickB) DODUVA_KEY(BicycleRideBase) DODUVA_KEY(BicycleRideA)
  DODUVA_KEY(BicycleRideB) DODUVA_KEY(RanchStampedeA) DODUVA_KEY(RanchStampedeB)
  DODUVA_KEY(PigeonAttackA) DODUVA_KEY(PigeonAttackB) DODUVA_KEY(SupermarketChaosBase)
  DODUVA_KEY(SupermarketChaosA) DODUVA_KEY(SupermarketChaosB) DODUVA_KEY(CarBlastAnyBola)
  DODUVA_KEY(GeneratorTwoHitA) DODUVA_KEY(GeneratorTwoHitB) DODUVA_KEY(ClusterPunchA)
  DODUVA_KEY(ClusterPunchB) DODUVA_KEY(SiloDoorA) DODUVA_KEY(SiloDoorB)
  DODUVA_KEY(GymMatFloorA) DODUVA_KEY(GymMatFloorB) DODUVA_KEY(PowerLinePoleA)
  DODUVA_KEY(PowerLinePoleB) DODUVA_KEY(BoxingCrowdThrash) DODUVA_KEY(OfficeBindJumpA)
  DODUVA_KEY(OfficeBindJumpB) DODUVA_KEY(MouthFitA) DODUVA_KEY(MouthFitB)
  DODUVA_KEY(CardboardMultiPopA) DODUVA_KEY(CardboardMultiPopB) DODUVA_KEY(KeeperKoA)
  DODUVA_KEY(KeeperKoB) DODUVA_KEY(SignalBreakerA) DODUVA_KEY(JetClearNoWaitA)
  DODUVA_KEY(JetClearNoWaitB) DODUVA_KEY(PowerLineZapDrop) DODUVA_KEY(RanchBolaSpookA)
  DODUVA_KEY(RanchBolaSpookB) DODUVA_KEY(DevouredUntarget) DODUVA_KEY(EnemyImpactSe)
  DODUVA_KEY(EnemyImpactFx) DODUVA_KEY(PoolSwimmerUprightAxis) DODUVA_KEY(FireGroundLoopSe)
  DODUVA_KEY(EnemyFootstepSe) DODUVA_KEY(AmbientBed) DODUVA_KEY(ConsumedPropUntarget)
#undef DODUVA_KEY

  static const std::array<std::string_view, 114> All;  // oldest first
  // clang-format on

  struct VersionTag {
    // Views own nothing, so a row may only refer to text that lives as long as it does, such as
    // literals or the constants above.
    std::string_view key, table;
  };
  // The row count is part of the type: a definition with more rows doesn't compile, and one with
  // fewer ends in rows of empty views. Change the number together with the rows.
  static const std::array<VersionTag, 74> VersionTags;     // the table that brought a key
  static const std::array<VersionTag, 4> VersionRemovals;  // and the one that took it away again

  // A sibling of a table's version differs from it by keys.
  struct SiblingArm {
    std::string_view table;
    // Spans don't keep their keys alive. They must refer to arrays that outlast the returned arm,
    // not to a local container.
    std::span<const std::string_view> without, with;
  };

  // LevelTable::OnLoaded and LevelFeatureSwitcher::OnStart ask this first and call WhyNone only on
  // a no. Both merely report and carry on, so an unknown key stays in its list.
  static bool IsKnown(std::string_view key);
  static std::string WhyNone(
      std::string_view key);  // for messages: "there is no feature key Speech, but CharacterSpeech"
  // Test the result before reading it, since dereferencing an empty optional is undefined.
  static std::optional<std::string_view> TargetTableOf(std::string_view key);
  static std::optional<SiblingArm> FindSiblingArm(std::string_view table);
};

}  // namespace Doduva
