// Tells a level what special bolas do in it: power lines, water, haystacks, fuses and whatever else may react.
//
// The newest listener hears first; who registers meanwhile hears of the next event. Every listener is an Object.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaView;
class IElementFieldListener;
class IElementFlightListener;

class ElementFieldHub {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;

  static void Register(IElementFieldListener* listener);  // once is enough, twice does no harm
  static void Unregister(IElementFieldListener* listener);
  static void RegisterFlight(IElementFlightListener* listener);
  static void UnregisterFlight(IElementFlightListener* listener);

  // Without an element nobody is told.
  static void NotifyBindReaction(BolaView& bola, Vec3 point, const Element& element);
  static void NotifyLanded(BolaView& bola, Vec3 point, const Element& element);
  static void NotifyFlightSweep(BolaView& bola, Vec3 from, Vec3 to, const Element& element);

  static int ListenerCount();  // some of them may be gone since the last event
  static int FlightListenerCount();
  static const std::vector<Ref<IElementFieldListener>>& Listeners();
};

}  // namespace Doduva::Bola
