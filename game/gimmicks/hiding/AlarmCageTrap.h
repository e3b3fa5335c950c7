// The alarm of a place with thieves in it. Once it goes off the light turns red until the level ends, bells shake, a
// siren howls, and a cage drops on everybody who isn't bound yet, or only on those who are after what was touched.
#pragma once

#include <functional>
#include <vector>

#include "game/gimmicks/hiding/AlarmLightPulse.h"
#include "game/gimmicks/hiding/DropCage.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class AlarmCageTrap : public Component, public DropCageSettings {
 public:
  using Person = Bola::RagdollBindable;
  using People = std::vector<Ref<Person>>;
  static constexpr bool Single = true;

  // ---- Light, bells, siren
  Color alarmTint = GammaToLinear({1, 0.22f, 0.18f});
  float tintAmount = 0.75f;  // 0..1 of the way to it
  float pulsePeriodSeconds = 1;
  float pulseDimFloor = 0.45f;  // 0..1 of the light that remains between two flashes
  float rampSeconds = 0.15f;
  std::vector<Ref<SceneObject>> bells;
  float bellShakeDeg = 7, bellShakeHz = 16;
  std::shared_ptr<AudioClip> sirenClip;  // a loop; a made one unless set
  float sirenVolume = 0.45f;
  float sirenSeconds = 4;  // that bells and siren go on after each alarm
  float sirenFadeSeconds = 0.8f;

  // ---- Whom it catches
  bool cageAllOnAlarm = true;      // otherwise those who are after what was touched, and the lookouts
  bool alarmOnThiefBound = false;  // also goes off when somebody is bound
  People lookouts;
  float cageDelaySeconds = 0.5f, cageStaggerSeconds = 0.12f;  // until the first cage, and from each to the next

  FIELDS_AFTER(DropCageSettings, alarmTint, tintAmount, pulsePeriodSeconds, pulseDimFloor, rampSeconds, bells,
               bellShakeDeg, bellShakeHz, sirenClip, sirenVolume, sirenSeconds, sirenFadeSeconds, cageAllOnAlarm,
               alarmOnThiefBound, lookouts, cageDelaySeconds, cageStaggerSeconds)

  Event<AlarmCageTrap&> Triggered;

  void Trigger(const Component& source, const People& after = {});  // those who are after what was touched
  bool IsTriggered() const { return triggerCount_ > 0; }
  int TriggerCount() const { return triggerCount_; }
  const std::vector<Ref<DropCage>>& Cages() const { return cages_; }

  static float BellAngle(float t, float amplitudeDeg, float hz, float seconds);

  void OnEnable() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  void Ring();
  void ShakeBells(float t);
  void StopSiren(float fadeSeconds);
  void PlanCages(float at, const People& after);
  bool NeedsCage(const Person& person) const;

  AlarmLightPulse lights_;
  std::vector<Quat> bellRest_;      // in their parents, since they first rang
  float alarmAt_ = 0, ringAt_ = 0;  // s of game time: the first and the last alarm
  int siren_ = 0, triggerCount_ = 0;
  bool sirenFades_ = false;
  struct Due {
    float at;  // s of game time; while the alarm is off it waits
    std::function<void()> action;
  };
  std::vector<Due> due_;
  People caged_;  // or soon
  std::vector<Ref<DropCage>> cages_;
};

}  // namespace Doduva
