/*
 * Forces the element of the next shot and moves on by one when the count of throws has risen. Arm
 * is the single place that sets it, at the start, after a throw and on a digit key. The position
 * outlasts the level, the forced element doesn't.
 */
#include "game/dev/ElementSampler.h"

#include "engine/canvas/Canvas.h"
#include "engine/core/PerRun.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/flow/telemetry/PlayTelemetry.h"
#include "game/flow/telemetry/PlayTelemetrySession.h"
#include "game/throw/BolaLauncher.h"

namespace Doduva::Bola {

COMPONENT(ElementSampler);

namespace {
PerRun<std::optional<int>> next;  // goes on over all levels of a run
}

void ElementSampler::OnStart() { Arm(next->value_or(first)); }
void ElementSampler::OnDestroy() { BolaLauncher::ClearForcedShotElement(); }

void ElementSampler::Arm(int index) {
  if (elements.empty()) return;
  *next = index;
  const auto size = static_cast<int>(elements.size());
  // Indices run on and wrap here: with 3 elements, 5 gives the one at 2.
  BolaLauncher::SetForcedShotElement(index < 0 ? nullptr : elements[static_cast<std::size_t>(index % size)]);
}

void ElementSampler::OnFrame() {
  const int throws = PlayTelemetry::Current().Throws;
  // After the plain bola, index -1, the list goes on at 0.
  if (throws > throws_) Arm(next->value_or(first) + 1);
  throws_ = throws;
  for (int digit = 0; digit <= 9; ++digit)
    if (Input::WasPressed(static_cast<Key>(static_cast<int>(Key::Digit0) + digit))) Arm(digit - 1);
}

}  // namespace Doduva::Bola
