/*
 * Passes on what special bolas do to whoever has registered. Field listeners hear of bind
 * reactions and landings, flight listeners of each stretch flown, from two separate lists that
 * last for the run. Flights and misses come in through the events of BolaView, while a bind
 * reaction has to be reported by a call. Listeners may register, unregister or cause further
 * events while they are being told.
 */
#include "game/elements/ElementFieldHub.h"

#include "engine/core/PerRun.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/IElementFlightListener.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

namespace {

// Entries keep their index while anybody is being told, and passes counts how deep such tellings
// are nested.
template <class Listener>
struct List {
  std::vector<Ref<Listener>> entries;
  int passes = 0;  // nothing leaves its place meanwhile

  void Add(Listener* listener) {
    if (listener && std::find(entries.begin(), entries.end(), listener) == entries.end())
      entries.emplace_back(listener);
  }

  void Remove(const Listener* listener) {
    const auto found = listener ? std::find(entries.begin(), entries.end(), listener) : entries.end();
    if (found == entries.end()) return;
    // Erasing would shift the rest: with A, B, C and C being told, removing A would move C to
    // index 1, and it would be told twice. A null keeps the place until the telling is over.
    if (passes > 0)
      *found = nullptr;
    else
      entries.erase(found);
  }

  template <class Tell>
  void TellAll(const ElementFieldHub::Element& element, Tell tell) {
    if (!element) return;
    ++passes;
    // Walks by index, since an Add meanwhile may move the storage. What is added lands behind the
    // starting point and isn't reached in this pass.
    for (std::size_t i = entries.size(); i-- > 0;)
      if (Listener* listener = entries[i].get(); listener && !entries[i].IsAside()) tell(*listener);
    // Only the outermost telling clears up, as an inner one would shift entries under the outer
    // loop. Entries that are merely aside are skipped but stay.
    if (--passes == 0) std::erase_if(entries, [](const auto& entry) { return !entry; });
  }
};

PerRun<List<IElementFieldListener>> listeners;
PerRun<List<IElementFlightListener>> flightListeners;

// Ties the hub to the bolas: each stretch flown goes to the flight listeners, and a miss counts as
// a landing at the centre of the rope. Plain bolas raise these events too, but TellAll returns at
// once without an element.
const AfterFirstScene install([] {
  BolaView::Flew->Add(
      [](BolaView& bola, Vec3 from, Vec3 to) { ElementFieldHub::NotifyFlightSweep(bola, from, to, bola.Element()); });
  BolaView::Missed->Add([](BolaView& bola) { ElementFieldHub::NotifyLanded(bola, bola.RopeCenter(), bola.Element()); });
});

}  // namespace

void ElementFieldHub::Register(IElementFieldListener* listener) { listeners->Add(listener); }
void ElementFieldHub::Unregister(IElementFieldListener* listener) { listeners->Remove(listener); }
void ElementFieldHub::RegisterFlight(IElementFlightListener* listener) { flightListeners->Add(listener); }
void ElementFieldHub::UnregisterFlight(IElementFlightListener* listener) { flightListeners->Remove(listener); }

void ElementFieldHub::NotifyBindReaction(BolaView& bola, Vec3 point, const Element& element) {
  listeners->TellAll(element,
                     [&](IElementFieldListener& listener) { listener.OnElementBindReaction(bola, point, element); });
}

void ElementFieldHub::NotifyLanded(BolaView& bola, Vec3 point, const Element& element) {
  listeners->TellAll(element, [&](IElementFieldListener& listener) { listener.OnElementLanded(bola, point, element); });
}

void ElementFieldHub::NotifyFlightSweep(BolaView& bola, Vec3 from, Vec3 to, const Element& element) {
  flightListeners->TellAll(
      element, [&](IElementFlightListener& listener) { listener.OnElementFlightSweep(bola, from, to, element); });
}

int ElementFieldHub::ListenerCount() { return static_cast<int>(listeners->entries.size()); }
int ElementFieldHub::FlightListenerCount() { return static_cast<int>(flightListeners->entries.size()); }
// The live list, not a copy: entries may be null, and it can change whenever somebody registers.
const std::vector<Ref<IElementFieldListener>>& ElementFieldHub::Listeners() { return listeners->entries; }

}  // namespace Doduva::Bola
