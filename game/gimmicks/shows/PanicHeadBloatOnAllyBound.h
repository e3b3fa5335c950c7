// As soon as anything in the level is bound, those who are still free panic one after the other: their heads swell like
// balloons and tremble, each of them screams, and a few seconds later they have let off their air.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/face/choice/FaceEmotionTags.h"
#include "game/people/face/reactions/DamageFace.h"

namespace Engine {
class AudioClip;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class PanicHeadBloatOnAllyBound : public Component {
 public:
  using Person = Bola::RagdollBindable;
  static constexpr bool Single = true;
  static constexpr int Order = 2000;  // after the costumes have been posed

  std::vector<Ref<Person>> enemies;
  float headScaleMin = 1, headScaleMax = 2.3f;  // times its size, at rest and in panic
  float growSeconds = 0.45f, deflateSeconds = 0.8f;
  float overshoot = 0.25f;  // 0..0.6 of the growth, as a balloon bounces
  float trembleFrequencyHz = 18, trembleAmplitudeDeg = 14;
  float phaseStepRad = 1.7f;  // from one person to the next
  float trembleSecondsMin = 2, trembleSecondsMax = 3.5f;
  float trembleFadeSeconds = 0.2f;
  std::shared_ptr<AudioClip> screamClip;  // the person's own sounds come besides
  float screamVolume = 1;
  float screamStaggerSeconds = 0.12f;  // from one person to the next
  float screamPitchJitter = 0.12f;
  float screamRepeatSeconds = 0;  // 0: each screams once
  bool setTerrifiedFace = true;
  FIELDS(enemies, headScaleMin, headScaleMax, growSeconds, deflateSeconds, overshoot, trembleFrequencyHz,
         trembleAmplitudeDeg, phaseStepRad, trembleSecondsMin, trembleSecondsMax, trembleFadeSeconds, screamClip,
         screamVolume, screamStaggerSeconds, screamPitchJitter, screamRepeatSeconds, setTerrifiedFace)

  static float AdvanceInflation01(float current, bool inflating, float growSeconds, float deflateSeconds, float dt);
  static float InflationToScale(float inflation, bool inflating, float minScale, float maxScale, float overshoot);
  static float EvaluateTrembleEnvelope01(float elapsed, float duration, float fadeSeconds);
  static SceneObject* ResolveVisualHead(const Person& person);  // a mascot's, or that of his costume; null without one

  void OnStart() override;
  void OnLateFrame() override;
  void OnDestroy() override;

 private:
  struct Victim {
    Ref<Person> person;
    Ref<SceneObject> head;
    float from = 0, until = 0;  // s of game time: his panic
    float nextScream = Infinity;
    float phase = 0;      // rad
    float inflation = 0;  // 0..1
    float scale = 1;      // that it has given the head
    Bola::DamageFace face{FaceEmotionTags::DamageFall};
    Quat still, trembled;  // the head's, in its parent: without its tremble, and with it
  };
  void Panic();
  static bool IsAfraid(const Victim& victim);
  static bool IsSwollen(const Victim& victim);  // still: an air of calm would look odd on such a head
  void Swell(Victim& victim) const;
  void Tremble(Victim& victim) const;
  void Scream(Victim& victim) const;

  std::vector<Victim> victims_;
  float waveUntil_ = -1;  // s of game time
};

}  // namespace Doduva
