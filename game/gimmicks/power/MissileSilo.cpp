/*
 * Each missile goes through states_, which runs parallel to missiles: Hidden until Raise has
 * finished, then Live, Flying once ignited and Gone once exploded. The first power starts a Raise
 * for each missile, and later power starts LaunchNext, which waits for a Live one. Those routines
 * span many frames, so they look at references and states again after waiting. IsGateOpen reads
 * the same states to hold the level back while a missile flies.
 */
#include "game/gimmicks/power/MissileSilo.h"

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/power/SiloHatch.h"
#include "game/levels/LevelFx.h"

namespace Doduva {

COMPONENT(MissileSilo);

using Bola::FireworkRocket;

namespace {
void SetHeight(SceneObject& missile, float y) {
  const Vec3 at = missile.LocalPosition();
  missile.SetLocalPosition({at.x, y, at.z});
}
}  // namespace

void MissileSilo::OnCreate() {
  // Sized once here, so the list of missiles must keep its length and order from now on; the
  // callbacks hold indices into it.
  states_.assign(missiles.size(), State::Hidden);
  for (std::size_t i = 0; i < missiles.size(); ++i) {
    if (!missiles[i]) continue;
    SetLive(*missiles[i], false);
    SetHeight(missiles[i]->Owner(), -hiddenDepth);
    missiles[i]->Ignited.Add(this, [this, i](FireworkRocket&) { states_[i] = State::Flying; });
    missiles[i]->Exploded().Add(this, [this, i](Vec3) { states_[i] = State::Gone; });  // fire may do it where it stands
  }
}

void MissileSilo::OnDestroy() {
  for (const auto& missile : missiles) {
    // The callbacks capture this object, so they mustn't outlive it.
    if (!missile) continue;
    missile->Ignited.Remove(this);
    missile->Exploded().Remove(this);
  }
}

void MissileSilo::SetLive(FireworkRocket& missile, bool live) const {
  for (Collider* collider : missile.Owner().AllInChildren<Collider>(Search::IncludeInactive))
    collider->SetEnabled(live);
  if (auto* body = missile.Owner().Get<Rigidbody>()) body->SetKinematic(!live);
  // Every missile needs a BindableProp, which isn't tested for here.
  missile.Owner().Get<Bola::BindableProp>()->SetEnabled(live);
  missile.SetEnabled(live);
}

bool MissileSilo::IsGateOpen() const {
  for (std::size_t i = 0; i < states_.size(); ++i)
    if (states_[i] == State::Flying && missiles[i]) return false;
  return true;
}

int MissileSilo::LaunchedCount() const {
  // Relies on the order of the enum: Flying and Gone count, the latter even for one that burst
  // where it stood.
  return static_cast<int>(
      std::count_if(states_.begin(), states_.end(), [](State state) { return state >= State::Flying; }));
}

// ---- Power -------------------------------------------------------------------------------------------

void MissileSilo::OnPower(int stage) {
  if (stage < 1) return;
  // Read before stage_ changes. If the first power comes as stage 2, the missiles just rise, and
  // stage 3 fires the first one.
  const bool isUp = stage_ > 0;
  stage_ = std::max(stage_, stage);
  if (isUp) {
    if (stage > 1) Start(LaunchNext());
    return;
  }
  const int last = static_cast<int>(missiles.size()) - 1;
  if (surge) surge->Run(last);
  for (int i = 0; i <= last; ++i)
    if (missiles[i]) Start(Raise(i, Reaches(i)));
}

SiloHatch* MissileSilo::HatchOf(int missile) const {
  const SceneObject* parent = missiles[missile] ? missiles[missile]->Owner().Parent() : nullptr;
  return parent ? parent->Get<SiloHatch>() : nullptr;
}

float MissileSilo::Reaches(int missile) const {
  // Without a surge, the third missile starts after 2 × 0.15 = 0.3 s.
  return surge ? surge->TravelSeconds(missile) : std::max(riseStagger, 0.0f) * static_cast<float>(missile);
}

Routine MissileSilo::Raise(int index, float delay) {
  if (delay > 0) co_await Seconds(delay);
  SiloHatch* hatch = HatchOf(index);
  if (hatch) {
    hatch->Open();
    if (hatch->OpenSeconds() > 0) co_await Seconds(hatch->OpenSeconds());
  }
  const Ref<FireworkRocket> missile = missiles[index];
  if (!missile) co_return;
  Vec3 foot = missile->Owner().Position();
  // The missile still waits at the bottom, so adding the depth gives the floor, where the dust
  // belongs.
  foot.y += hiddenDepth;
  LevelFx::SpawnOnGround(dustFxPrefab.get(), foot, dustFxScale, 3);
  if (hatch) hatch->ThrowOff();  // also whom a rope was winding round
  for (float t = 0; t < 1;) {
    t += Time::Delta() / std::max(riseDuration, 0.01f);
    // Runs from -hiddenDepth to 0: halfway through, a depth of 2.2 leaves it at -1.1.
    SetHeight(missile->Owner(), (SmoothStep01(t) - 1) * hiddenDepth);
    co_await NextFrame();
    if (!missile) co_return;
  }
  // Not before it stands in place: until then it has no colliders and can't be bound or picked by
  // NextLive.
  SetLive(*missile, true);
  states_[index] = State::Live;
}

// ---- Flight ------------------------------------------------------------------------------------------

int MissileSilo::NextLive() const {
  const auto next = std::find(states_.begin(), states_.end(), State::Live);
  return next == states_.end() ? -1 : static_cast<int>(next - states_.begin());
}

float MissileSilo::LongestWait() const {
  const int last = static_cast<int>(missiles.size()) - 1;
  float opens = 0;
  for (int i = 0; i <= last; ++i)
    if (const SiloHatch* hatch = HatchOf(i)) opens = std::max(opens, hatch->OpenSeconds());
  // Three missiles without surge or hatches give 0.3 + 0 + 1.2 + 1 = 2.5 s, the last second being
  // slack.
  return Reaches(std::max(last, 0)) + opens + riseDuration + 1;
}

Routine MissileSilo::LaunchNext() {
  const float deadline = Time::Now() + LongestWait();
  // Power may come while the missiles still rise. If none is Live by the deadline, this launch is
  // dropped.
  while (NextLive() < 0) {
    if (Time::Now() >= deadline) co_return;
    co_await NextFrame();
  }
  if (surge) {
    const int aimed = NextLive();
    surge->Run(aimed);
    co_await Seconds(surge->TravelSeconds(aimed));
  }
  // Looked up again, because the one aimed at may have flown or burst while the surge travelled.
  if (const int next = NextLive(); next >= 0 && missiles[next]) missiles[next]->TryLaunchUnbound();
}

}  // namespace Doduva
