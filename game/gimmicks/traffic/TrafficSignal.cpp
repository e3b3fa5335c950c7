/*
 * Runs the lights from a strike to green and back to red. Energize() lays out the sparks and sets
 * pendingGreenAt_, and OnFrame() compares the clock with it and later with the end of the green
 * phase. Both changes go through SetGreen(), which sets the lamps before it tells the listeners.
 */
#include "game/gimmicks/traffic/TrafficSignal.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "game/levels/FeatureKeys.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/IStaticBindAnchor.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva {

COMPONENT(TrafficSignal);

void TrafficSignal::OnDisable() {
  ElementDevice::OnDisable();
  sparks_.Clear();
  // -1 stands for no green on its way. A green that was still pending is dropped, so it can't come
  // up after the signal is enabled again.
  pendingGreenAt_ = -1;
}

float TrafficSignal::GreenRemaining() const {
  return green_ ? std::max(greenStart_ + greenSeconds - Time::Now(), 0.0f) : 0;
}

bool TrafficSignal::BindWrapsDevice(const Bola::BolaView& bola) const {
  if (!FeatureKeys::IsOnFor(LevelFeatureKeys::SignalClusterZap, this)) return false;
  const auto isPole = [this](Bola::IStaticBindAnchor* anchor) {
    if (!anchor || !anchor->IsStaticAnchor()) return false;
    const Bola::Sim::CylinderSurface pole = anchor->GetAnchorSurface();
    // A pole belongs to this signal if the point halfway up its axis lies within the strike
    // bounds.
    return StrikeBounds().Contains(pole.AxisPointAt(pole.height / 2));
  };
  if (isPole(bola.ClusterPillar())) return true;
  for (const auto& member : bola.BoundMembers())
    if (isPole(dynamic_cast<Bola::IStaticBindAnchor*>(member.get()))) return true;
  return false;
}

void TrafficSignal::Energize(const Element& element) {
  const float now = Time::Now();
  std::vector<Vec3> path = sparkPathLocal;
  for (Vec3& point : path) point = Owner().PointToWorld(point);
  float leaps = now;
  for (const Vec3 at : SparkPath(path, sparkCount)) {
    // The sparks are queued with their own times, sparkStepSeconds apart, the first one at once.
    sparks_.Add({at, leaps, element});
    leaps += sparkStepSeconds;
  }
  // Power that comes while it is green or about to be still shows sparks, but neither delays nor
  // prolongs the green. With 7 sparks the wait is 0.08 * 6 + 0.6 = 1.08 s; max() keeps it from
  // shrinking when sparkCount is 0.
  if (CanTurnGreen())
    pendingGreenAt_ = now + sparkStepSeconds * static_cast<float>(std::max(sparkCount - 1, 0)) + greenDelaySeconds;
}

void TrafficSignal::OnFrame() {
  sparks_.Leap({sparkFxPrefab.get(), sparkFxScale, sparkFxLifetime, true});
  if (Energizing() && Time::Now() >= pendingGreenAt_) {
    // Reset before SetGreen(), so that listeners who ask find it green and no longer energizing.
    pendingGreenAt_ = -1;
    SetGreen(true);
  }
  if (green_ && Time::Now() >= greenStart_ + greenSeconds) SetGreen(false);
}

void TrafficSignal::SetGreen(bool green) {
  green_ = green;
  if (green) {
    greenStart_ = Time::Now();
    ++greenCount_;
  }
  ApplyLamps();
  for (const auto& listener : listeners)
    if (listener) listener->OnSignalPhase(green);
}

void TrafficSignal::ApplyLamps() {
  const auto show = [](const std::vector<Ref<Renderer>>& lamps, const std::shared_ptr<Material>& material) {
    for (const auto& lamp : lamps)
      if (lamp) lamp->materials = {material};
  };
  show(redLamps, green_ ? lampOffMaterial : lampRedMaterial);
  show(greenLamps, green_ ? lampGreenMaterial : lampOffMaterial);
}

}  // namespace Doduva
