/*
 * Sounds a contact by its relative speed, at most once per 0.12 s of game time.
 */
#include "game/sound/HitSound.h"

#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(HitSound);

void HitSound::OnContactBegin(const Contact& contact) {
  constexpr float rattleSeconds = 0.12f;
  const float speed = Length(contact.relativeVelocity);
  if (speed < leastSpeed || Time::Now() < silentUntil_) return;
  silentUntil_ = Time::Now() + rattleSeconds;
  // With the defaults, 3.5 m/s gives share 0.5 and volume 0.625; the floor of 0.01 keeps equal
  // speeds from dividing by zero.
  const float share = Clamp01((speed - leastSpeed) / std::max(fullSpeed - leastSpeed, 0.01f));
  SeManager::Instance().PlayVaried(clips, Lerp(0.25f, 1, share), 0.92f, 1.08f);
}

}  // namespace Doduva
