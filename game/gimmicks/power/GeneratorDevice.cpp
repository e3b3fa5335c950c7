/*
 * Before a strike is counted, any pending automatic step is settled and the two-hit arm is chosen,
 * since both StagesForStrike and OnStageChanged go by it. The base class then raises the stage,
 * and OnStageChanged passes it to smoke, engine pitch, sparks, loads and fright. OnFrame looks the
 * stage up anew to shake the visual about the pose that OnCreate saved.
 */
#include "game/gimmicks/power/GeneratorDevice.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/ElementSparkFx.h"
#include "game/levels/LevelFx.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/people/feelings/EmotionMath.h"
#include "game/people/feelings/HazardPerceptionFeature.h"

namespace Doduva {

COMPONENT(GeneratorDevice);

using Emotion::HazardPerceptionFeature;

float GeneratorDevice::ValueForStage(std::span<const float> table, int stage, float fallback) {
  // Stage 2 reads entry 1, which is 3 in {1.5, 3, 5}; stage 5 reads the last entry, and stage 0
  // the first.
  return table.empty() ? fallback : table[std::clamp(stage - 1, 0, static_cast<int>(table.size()) - 1)];
}

void GeneratorDevice::OnCreate() {
  if (!visual) visual = &Owner();
  restRotation_ = visual->LocalRotation();
  restPosition_ = visual->LocalPosition();
  phase_ = Random::Range(0.0f, 2 * Pi);
}

void GeneratorDevice::OnDisable() {
  ElementDevice::OnDisable();
  chain_.Stop();
  LevelFx::LetDieDown(smoke_.get(), smokeLingerSeconds);
  HazardPerceptionFeature::Disarm(hazard_);
}

void GeneratorDevice::OnFrame() {
  const bool runs = Stage() > 0;
  const float degrees = runs ? ValueForStage(trembleDeg, Stage(), 0) : idleTrembleDeg;
  if (!visual || (!runs && degrees <= 0)) return;
  const auto tremble = Emotion::EmotionMath::TrembleAngles(Time::Now(), trembleHz, degrees, phase_);
  const float jitter = runs ? ValueForStage(jitterM, Stage(), 0) : 0;
  // Set from the saved rest pose rather than the current one, so that the shaking never adds up to
  // a drift.
  visual->SetLocalPose(restPosition_ + (jitter > 0 ? Random::InUnitSphere() * jitter : Zero),
                       restRotation_ * Euler(tremble.pitchDeg, 0, tremble.rollDeg));
}

// ---- How many bolas it takes -------------------------------------------------------------------------

FeatureArm GeneratorDevice::TwoHitArm() const {
  const bool isMeant =
      std::any_of(loads.begin(), loads.end(), [](const auto& load) { return load && load->AllowsTwoHits(); });
  return isMeant ? GeneratorTwoHitFeature::ResolveArm(this) : FeatureArm::None;
}

void GeneratorDevice::BeforeStrikeAdvance() {
  if (chain_.IsRunning()) {  // a quick second bola finds it where it was to be
    // Stopped first, or it would promote once more later. The promotion makes stage 1 into 2, and
    // the strike under way then goes on to 3.
    chain_.Stop();
    PromoteStage(chainElement_, chainPoint_);
  }
  twoHitArm_ = TwoHitArm();
}

// With arm A the first bola leads from 0 to 2 and the second to 3.
int GeneratorDevice::StagesForStrike(int stage) const { return twoHitArm_ == FeatureArm::A && stage < 1 ? 2 : 1; }

// ---- A new stage -------------------------------------------------------------------------------------

void GeneratorDevice::OnStageChanged(int stage, const Element& element, Vec3 point) {
  ShowSmoke(stage);
  if (auto* engine = Owner().Get<AudioSource>()) engine->pitch = 1 + 0.35f * static_cast<float>(stage);
  // A jump from 0 to 2 gives a difference of 2 and sparks even if 2 isn't listed. The exchange
  // also stores the new stage for the next comparison.
  const bool skipped = stage - std::exchange(stageBefore_, stage) > 1;
  if (skipped || std::count(sparkOnStage.begin(), sparkOnStage.end(), stage) > 0) Spark(element, point);
  for (const auto& load : loads)
    if (load) load->OnPower(stage);
  // Arm B gets to stage 2 by itself after the delay, so here, too, a second bola reaches 3.
  // OnDisable stops the wait.
  if (stage == 1 && twoHitArm_ == FeatureArm::B) {
    constexpr float delay = 0.6f;  // s
    chainElement_ = element;
    chainPoint_ = point;
    chain_ = After(delay, [this] { PromoteStage(chainElement_, chainPoint_); });
  }
  Frighten();
}

void GeneratorDevice::ShowSmoke(int stage) {
  LevelFx::LetDieDown(smoke_.get(), smokeLingerSeconds);
  smoke_ = nullptr;
  if (smokePrefabs.empty()) return;
  SceneObject* outlet = exhaust ? exhaust.get() : visual ? visual.get() : &Owner();
  // Needs a stage of at least 1, as the index is unsigned. With two prefabs, stage 3 uses the
  // second; an empty entry means no smoke for that stage.
  const SceneObject* effect = smokePrefabs[std::min<std::size_t>(stage, smokePrefabs.size()) - 1].get();
  SceneObject* smoke = effect ? LevelFx::Spawn(effect, outlet->Position(), effect->Rotation()) : nullptr;
  if (!smoke) return;
  LevelFx::Resize(*smoke, ValueForStage(smokeScale, stage, 1));
  smoke->SetParent(outlet);
  smoke_ = smoke;
}

void GeneratorDevice::Spark(const Element& element, Vec3 point) {
  Vec3 at = WorldBounds().ClosestPoint(point);
  // The box gives the place on the ground plan, but the height is that of the object's own origin,
  // slightly lifted.
  at.y = Owner().Position().y + ElementSparkFx::SurfaceLift;
  if (SceneObject* sparks = ElementSparkFx::Spawn(sparkFxPrefab.get(), at, element.get(), sparkFxScale, true))
    Destroy(sparks, std::max(sparkFxLifetime, 0.1f));
}

void GeneratorDevice::Frighten() {
  if (!HazardPerceptionFeature::ResolveOn(this)) return;
  const Vec3 middle = WorldBounds().center;
  // The first stage arms a lasting source; while that exists, later stages just add a burst.
  if (hazard_)
    HazardPerceptionFeature::Burst(middle);
  else
    hazard_ = HazardPerceptionFeature::Arm(&Owner(), middle);
}

}  // namespace Doduva
