/*
 * Passes on what happens in the world to the people who listen, and keeps the lists of listeners
 * and hazards. Flights and misses of bolas arrive through BolaView's events, which are hooked up
 * below; a hazard reports its burst by a direct call. All notices go through TellAll, which skips
 * listeners that are aside and drops those that are gone. Hazards are listed for others to read
 * and are told nothing.
 */
#include "game/people/feelings/EmotionPerceptionHub.h"

#include "engine/core/PerRun.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Emotion {

namespace {
PerRun<std::vector<Ref<EnemyEmotionController>>> listeners;
PerRun<std::vector<Ref<EmotionHazardSource>>> hazards;

template <class T>
void Add(std::vector<Ref<T>>& list, T* one) {
  // Adding somebody again changes nothing, so nobody hears of one event twice; null is ignored.
  if (one && std::find(list.begin(), list.end(), one) == list.end()) list.emplace_back(one);
}
template <class T>
void Remove(std::vector<Ref<T>>& list, T* one) {
  std::erase(list, Ref<T>(one));
}

// From the last to the first, so that those who have gone can leave the list on the way.
template <class Tell>
void TellAll(Tell tell) {
  // When a listener takes itself off the list in its answer, those that move up have been told
  // already, and the next index still fits.
  for (std::size_t i = listeners->size(); i-- > 0;) {
    // A copy, since telling somebody may change the list and leave a reference into it hanging.
    const Ref<EnemyEmotionController> listener = (*listeners)[i];
    if (!listener)
      listeners->erase(listeners->begin() + static_cast<std::ptrdiff_t>(i));
    else if (!listener.IsAside())
      tell(*listener);
  }
}

// A miss comes without a place, so the lambda adds the middle of the rope; a flight already fits
// NotifyBolaSweep and is hooked up directly.
const AfterFirstScene install([] {
  Bola::BolaView::Flew->Add(&EmotionPerceptionHub::NotifyBolaSweep);
  Bola::BolaView::Missed->Add(
      [](Bola::BolaView& bola) { EmotionPerceptionHub::NotifyBolaMissed(bola, bola.RopeCenter()); });
});
}  // namespace

const std::vector<Ref<EnemyEmotionController>>& EmotionPerceptionHub::Listeners() { return *listeners; }
// TellAll doesn't tidy this list as it does the listeners, so readers have to check its entries
// for null.
const std::vector<Ref<EmotionHazardSource>>& EmotionPerceptionHub::Hazards() { return *hazards; }

void EmotionPerceptionHub::Register(EnemyEmotionController* controller) { Add(*listeners, controller); }
void EmotionPerceptionHub::Unregister(EnemyEmotionController* controller) { Remove(*listeners, controller); }
void EmotionPerceptionHub::RegisterHazard(EmotionHazardSource* hazard) { Add(*hazards, hazard); }
void EmotionPerceptionHub::UnregisterHazard(EmotionHazardSource* hazard) { Remove(*hazards, hazard); }

void EmotionPerceptionHub::NotifyBolaSweep(Bola::BolaView& bola, Vec3 from, Vec3 to) {
  TellAll([&](EnemyEmotionController& listener) { listener.OnBolaSweep(bola, from, to); });
}

void EmotionPerceptionHub::NotifyBolaMissed(Bola::BolaView& bola, Vec3 position) {
  TellAll([&](EnemyEmotionController& listener) { listener.OnBolaMissed(bola, position); });
}

void EmotionPerceptionHub::NotifyAllyBound(Bola::IBindable& target) {
  // Saves working out the hit line when nobody listens. Otherwise its middle is taken once, and
  // all of them hear the same point.
  if (listeners->empty()) return;
  const Vec3 middle = target.GetHitLine().Middle();
  TellAll([&](EnemyEmotionController& listener) { listener.OnAllyBound(target, middle); });
}

void EmotionPerceptionHub::NotifyAllyHarmed(Bola::IBindable& victim) {
  if (listeners->empty()) return;
  const Vec3 middle = victim.GetHitLine().Middle();
  TellAll([&](EnemyEmotionController& listener) { listener.OnAllyHarmed(victim, middle); });
}

void EmotionPerceptionHub::NotifyHazardBurst(Vec3 position) {
  TellAll([&](EnemyEmotionController& listener) { listener.OnHazardBurst(position); });
}

}  // namespace Doduva::Emotion
