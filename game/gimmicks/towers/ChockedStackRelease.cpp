/*
 * Keeps rollers and wedges still until a bola's hit or a fitting blast calls Release, which works
 * once. The wedges are kicked out first, then the rollers are freed with a nudge downhill, and the
 * sound and a log line follow. Blasts are heard only while this is enabled.
 */
#include "game/gimmicks/towers/ChockedStackRelease.h"

#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/towers/CollapseKit.h"
#include "game/people/falls/KnockDown.h"
#include "game/sound/SeManager.h"
#include "game/things/explosive/Blast.h"

namespace Doduva {

COMPONENT(ChockedStackRelease);

void ChockedStackRelease::OnEnable() { Bola::Blast::WentOff->Add(this, &ChockedStackRelease::OnBlast); }
void ChockedStackRelease::OnDisable() { Bola::Blast::WentOff->Remove(this); }

void ChockedStackRelease::OnBlast(const Bola::Blast& blast) {
  constexpr float reach = 3;  // m
  const auto isNear = [&](const auto& chock) {
    return chock && FlatDistance(chock->Position(), blast.center) <= reach;
  };
  // Listed explosives replace the distance test: with a list, some other blast right beside a
  // wedge releases nothing.
  if (releaseOnExplosion.empty() ? std::ranges::any_of(chocks, isNear) : blast.IsOneOf(releaseOnExplosion))
    Release("explosion");
}

bool ChockedStackRelease::Release(std::string_view cause) {
  if (std::exchange(released_, true)) return false;
  KickChocks();
  for (const auto& roller : rollers) {
    if (!roller) continue;
    // The limit is only ever raised: with 25 asked for, 7 becomes 25 and 30 stays.
    roller->SetMaxAngularSpeed(std::max(roller->MaxAngularSpeed(), maxAngularSpeed));
    roller->SetAngularDamping(rollAngularDamping);
    GimmickVehicleKit::MakeDynamic(roller.get(), WorldRollDirection() * releaseNudgeSpeed);
  }
  SeManager::Instance().Play(releaseSe, releaseSeVolume);
  Log::Info(fmt::format("[ChockedStackRelease] {} を離した cause={}", Owner().Name(), cause), this);
  return true;
}

Vec3 ChockedStackRelease::ChockKickDirection(Vec3 outward, float sideRatio, int index) {
  const Vec3 out = DirectionOr(Flat(outward), Forward);
  // Even indexes lean to one side, odd ones to the other. A ratio of 0.8 turns the kick about 39
  // degrees away from straight outward, and the result is of unit length whatever the ratio.
  return Normalize(out + Cross(Up, out) * (std::max(sideRatio, 0.0f) * (index % 2 == 0 ? 1.0f : -1.0f)));
}

void ChockedStackRelease::KickChocks() {
  // Outward is measured from the middle of the rollers, or from this object when there are none.
  const Vec3 middle = CollapseKit::MiddleOf(rollers, Owner().Position());
  for (int i = 0; i < static_cast<int>(chocks.size()); ++i) {
    Rigidbody* chock = chocks[static_cast<std::size_t>(i)].get();
    if (!chock) continue;
    // Wedges stop colliding with the rollers, so that they can't jam under them on the way out.
    if (auto* wedge = chock->Owner().Get<Collider>())
      for (const auto& roller : rollers)
        if (auto* other = roller ? roller->Owner().Get<Collider>() : nullptr) Physics::IgnorePair(*wedge, *other);
    const Vec3 outward = Flat(chock->Position() - middle);
    // A wedge less than 1 cm from the middle, seen from above, has no clear outward side and is
    // kicked downhill instead.
    const Vec3 way =
        ChockKickDirection(LengthSquared(outward) < 1e-4f ? WorldRollDirection() : outward, chockSideRatio, i);
    GimmickVehicleKit::MakeDynamic(chock, way * chockKickSpeed + Up * chockKickUpSpeed);
    // Raised before the spin is set, as a lower limit would cut the spin short.
    chock->SetMaxAngularSpeed(std::max(chock->MaxAngularSpeed(), chockSpinRadPerSec));
    chock->SetAngularVelocity(KnockDown::RunOverSpinAxis(way) * chockSpinRadPerSec);
  }
}

}  // namespace Doduva
