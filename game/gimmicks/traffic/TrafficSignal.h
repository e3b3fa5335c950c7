// Traffic lights that are red until an electric bola strikes them: sparks climb the pole, then it is green for a while.
// Where SignalClusterZap is on, a bundle that is tied to the pole does it, too.
#pragma once

#include <memory>
#include <vector>

#include "engine/picture/Renderer.h"
#include "game/gimmicks/Polyline.h"
#include "game/gimmicks/SparkTrain.h"
#include "game/gimmicks/power/ElementDevice.h"
#include "game/gimmicks/traffic/ITrafficSignalListener.h"

namespace Doduva {

class TrafficSignal : public ElementDevice {
 public:
  float greenSeconds = 8;
  float greenDelaySeconds = 0.6f;  // from the last spark
  std::vector<Ref<Renderer>> redLamps, greenLamps;
  std::shared_ptr<Material> lampOffMaterial, lampRedMaterial, lampGreenMaterial;
  std::vector<Vec3> sparkPathLocal;  // m from its object: foot, corner, end of the arm
  Ref<SceneObject> sparkFxPrefab;
  float sparkFxScale = 0.5f;
  float sparkFxLifetime = 1.2f;  // s
  int sparkCount = 7;
  float sparkStepSeconds = 0.08f;  // from one to the next
  std::vector<Ref<ITrafficSignalListener>> listeners;
  FIELDS_AFTER(ElementDevice, greenSeconds, greenDelaySeconds, redLamps, greenLamps, lampOffMaterial, lampRedMaterial,
               lampGreenMaterial, sparkPathLocal, sparkFxPrefab, sparkFxScale, sparkFxLifetime, sparkCount,
               sparkStepSeconds, listeners)

  bool IsGreen() const { return green_; }
  bool Energizing() const { return pendingGreenAt_ >= 0; }  // green is on its way
  bool CanTurnGreen() const { return !IsGreen() && !Energizing(); }
  float GreenRemaining() const;                   // s
  int GreenCount() const { return greenCount_; }  // times that it turned green

  void Energize(const Element& element);  // power has come, by a bola or a wire

  // So many points evenly apart along the way, both ends included.
  static std::vector<Vec3> SparkPath(const std::vector<Vec3>& path, int count) { return Polyline(path).Even(count); }

  void OnCreate() override { ApplyLamps(); }
  void OnFrame() override;
  void OnDisable() override;

 protected:
  bool BindWrapsDevice(const Bola::BolaView& bola) const override;
  void OnStageChanged(int, const Element& element, Vec3) override { Energize(element); }
  void OnStageCapped(const Element& element, Vec3) override { Energize(element); }

 private:
  void SetGreen(bool green);
  void ApplyLamps();

  SparkTrain sparks_;
  bool green_ = false;
  float greenStart_ = 0;  // s of game time
  float pendingGreenAt_ = -1;
  int greenCount_ = 0;
};

}  // namespace Doduva
