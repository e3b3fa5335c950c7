/*
 * Turns a strike on a pole into a run of sparks and a timetable of shocks. Energize works out all
 * times in advance, first for the climb to the top, then for the wire in both directions of the
 * chain. OnFrame lets the sparks leap and hands the strikes that are due to the conductor. Both
 * timetables come from distance over sparkSpeed, which keeps the shocks in step with the sparks.
 */
#include "game/gimmicks/power/PowerPoleSurge.h"

#include "engine/core/Time.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/gimmicks/power/PowerLineConductor.h"

namespace Doduva {

COMPONENT(PowerPoleSurge);

// Strikes left over would go off late once the pole is enabled again, and until then Energizing
// would stay true.
void PowerPoleSurge::OnDisable() {
  ElementDevice::OnDisable();
  sparks_.Clear();
  strikes_.clear();
}

void PowerPoleSurge::RaiseTop(float metres) {
  climbTopLocal.y += metres;
  StretchBoxUp(metres);
}

float PowerPoleSurge::SparkTime(float startTime, float pathLength, int index, int count, float speed) {
  // The first spark leaves at the start; with a single one, count - 1 would divide by zero. On a
  // way of 6 m with 13 sparks at 8 m/s, index 6 leaps 0.375 s after the start.
  if (index < 1 || count < 2) return startTime;
  return startTime + pathLength * static_cast<float>(index) / static_cast<float>(count - 1) / std::max(speed, 0.01f);
}

// ---- Its run -------------------------------------------------------------------------------------------

std::vector<Vec3> PowerPoleSurge::TopsFromHere(int direction) const {
  std::vector<Vec3> tops;
  // A pole that is missing from its own chain gets an index past the end, and so no tops at all.
  const auto here = std::find(chain.begin(), chain.end(), this) - chain.begin();
  for (auto i = here; i >= 0 && i < std::ssize(chain); i += direction)
    if (chain[i]) tops.push_back(chain[i]->TopWorld());
  return tops;
}

float PowerPoleSurge::SendSparks(const Polyline& way, float start, const Element& element, int& lit, bool skipsFirst) {
  if (!way.IsWay()) return start;
  const std::vector<Vec3> places = SampleByDensity(way.Points(), sparksPerMeter);
  const int count = static_cast<int>(places.size());
  // The count lit is shared by the whole run: the climb uses up lamps first, then direction -1,
  // then 1. Later sparks go without.
  for (int i = skipsFirst ? 1 : 0; i < count; ++i)
    sparks_.Add({places[i], SparkTime(start, way.Length(), i, count, sparkSpeed), element, lit-- > 0});
  return start + way.Length() / std::max(sparkSpeed, 0.01f);
}

void PowerPoleSurge::Energize(const Element& element, Vec3 point) {
  int lit = 12;  // lamps for the whole run
  const Vec3 bottom = Owner().PointToWorld(climbBottomLocal), top = TopWorld();
  const Vec3 struck = Lerp(bottom, top, InverseLerp(bottom.y, top.y, point.y));
  const Polyline climb({struck, top});
  const float atTop = SendSparks(climb, Time::Now(), element, lit, false);

  // While shocks are pending, another hit brings no new ones and claims no event id.
  const bool isRunning = Energizing();  // then these are only more sparks
  const int eventId = isRunning ? 0 : Bola::ElementReactionApplier::ClaimFieldEventId();
  const auto shock = [&](Vec3 at, float arrival) {
    if (!isRunning) strikes_.push_back({arrival + zapDelaySeconds, at, element, eventId});
  };
  shock(top, atTop);
  for (const int direction : {-1, 1}) {
    const Polyline wire(TopsFromHere(direction));
    // Both wires begin at this pole's top. If the climb has already put a spark there, theirs is
    // left out.
    SendSparks(wire, atTop, element, lit, climb.IsWay());
    // Starts at 1 because this pole's own top has its shock already. A top 7 m along the wire is
    // shocked 0.875 s after that, at 8 m/s.
    for (int i = 1; i < std::ssize(wire.Points()); ++i)
      shock(wire.Points()[i], atTop + wire.DistanceTo(i) / std::max(sparkSpeed, 0.01f));
  }
}

void PowerPoleSurge::OnFrame() {
  sparks_.Leap({sparkFxPrefab.get(), sparkFxScale, sparkFxLifetime, true});
  std::erase_if(strikes_, [this](const Strike& strike) {
    if (Time::Now() < strike.time) return false;
    // With the wire switched off the strike is lost, not put off.
    if (conductor && conductor->IsActiveAndEnabled())
      conductor->StrikeNear(strike.top, poleStrikeRadius, strike.element, strike.eventId);
    return true;
  });
}

}  // namespace Doduva
