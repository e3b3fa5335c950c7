// A pole that carries a power line. Sparks climb it from where an electric bola strikes, then run along the wire both
// ways; at every top that they reach the people up there are shocked.
#pragma once

#include <vector>

#include "game/gimmicks/Polyline.h"
#include "game/gimmicks/SparkTrain.h"
#include "game/gimmicks/power/ElementDevice.h"

namespace Doduva {

class PowerLineConductor;

class PowerPoleSurge : public ElementDevice {
 public:
  Ref<PowerLineConductor> conductor;       // its wire, which shocks people
  std::vector<Ref<PowerPoleSurge>> chain;  // all poles of the wire in order, itself included
  Vec3 climbBottomLocal{0, 0.2f, 0};       // m from its object; what strikes the floor climbs from here
  Vec3 climbTopLocal{0, 3.9f, 0};          // where the wire is
  Ref<SceneObject> sparkFxPrefab;
  float sparkFxScale = 0.45f;
  float sparkFxLifetime = 1.2f;  // s
  float sparksPerMeter = 2;
  float sparkSpeed = 8;           // m/s
  float zapDelaySeconds = 0.15f;  // from the sparks' arrival
  float poleStrikeRadius = 1;     // m round the top: its own people, not the next pole's
  FIELDS_AFTER(ElementDevice, conductor, chain, climbBottomLocal, climbTopLocal, sparkFxPrefab, sparkFxScale,
               sparkFxLifetime, sparksPerMeter, sparkSpeed, zapDelaySeconds, poleStrikeRadius)

  // ---- Sparks along any way: where they leap, and when the one with that index does.
  static std::vector<Vec3> SampleByDensity(const std::vector<Vec3>& path, float perMeter) {
    return Polyline(path).EvenPerMetre(perMeter);
  }
  static float SparkTime(float startTime, float pathLength, int index, int count, float speed);

  Vec3 TopWorld() const { return Owner().PointToWorld(climbTopLocal); }
  bool Energizing() const { return !strikes_.empty(); }  // somebody is still to be shocked
  void Energize(const Element& element, Vec3 point);
  void RaiseTop(float metres);

  void OnFrame() override;
  void OnDisable() override;

 protected:
  void OnStageChanged(int, const Element& element, Vec3 point) override { Energize(element, point); }
  void OnStageCapped(const Element& element, Vec3 point) override { Energize(element, point); }

 private:
  struct Strike {
    float time;  // s of game time
    Vec3 top;
    Element element;
    int eventId;
  };

  std::vector<Vec3> TopsFromHere(int direction) const;
  // Gives when they arrive.
  float SendSparks(const Polyline& way, float start, const Element& element, int& lit, bool skipsFirst);

  SparkTrain sparks_;
  std::vector<Strike> strikes_;
};

}  // namespace Doduva
