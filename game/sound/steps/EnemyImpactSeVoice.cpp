/*
 * Turns body contacts and knocks into impact sounds and, where enabled, an effect. OnStart puts a
 * sensor on the body parts; these pass contacts to ReportContact, which sorts out what doesn't
 * count, measures the speed and hands an Impact to Play. ReportKnock takes the same way without a
 * contact. Play asks two limits, the person's own silence and a list of recent plays that all
 * people share, before it sounds and calls Show. Until OnStart has found the person, reports are
 * dropped.
 */
#include "game/sound/steps/EnemyImpactSeVoice.h"

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "engine/sound/Sound.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/LevelFx.h"
#include "game/levels/floor/FloorFxRotation.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/sound/SeManager.h"
#include "game/sound/steps/EnemyImpactSeConfig.h"
#include "game/sound/steps/EnemyImpactSeSensor.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

COMPONENT(EnemyImpactSeVoice);
COMPONENT(EnemyImpactSeSensor);

namespace {
PerRun<std::vector<float>> recentPlays;  // of all people, s of game time

// Takes a place in the shared window when it says yes, so ask it last, once nothing else can
// refuse the sound.
bool MayBeHeard(const EnemyImpactSeConfig& config) {
  const float now = Time::Now();
  // Times later than now are dropped as well, or a clock that was set back would leave places
  // taken for long.
  std::erase_if(*recentPlays, [&](float at) { return at > now || now - at >= config.voiceWindowSeconds; });
  if (static_cast<int>(recentPlays->size()) >= config.maxVoices) return false;
  recentPlays->push_back(now);
  return true;
}

EnemyImpactKind KindOf(const Contact& contact, Vec3 normal) {
  constexpr float steep = 0.7f;
  // 0.7 is the cosine of about 46°: a normal nearer to the vertical means floor, also when it
  // points down. A zero normal gives Wall.
  if (!contact.otherBody) return std::abs(normal.y) > steep ? EnemyImpactKind::Floor : EnemyImpactKind::Wall;
  const bool isPerson = contact.otherBody->Owner().InParents<ActiveRagdoll::ActiveRagdollController>();
  return isPerson ? EnemyImpactKind::Enemy : EnemyImpactKind::Prop;
}
}  // namespace

EnemyImpactSeVoice::EnemyImpactSeVoice() = default;
EnemyImpactSeVoice::~EnemyImpactSeVoice() = default;

void EnemyImpactSeVoice::ApplyIfOn(Bola::RagdollBindable& person) {
  if (person.controller && FeatureKeys::IsOnFor(LevelFeatureKeys::EnemyImpactSe, &person))
    person.Owner().Add<EnemyImpactSeVoice>();
}

void EnemyImpactSeVoice::OnStart() {
  person_ = Owner().Get<Bola::RagdollBindable>();
  if (!person_ || !person_->controller) return;
  config_ = EnemyImpactSeConfig::Load();
  isSeen_ = FeatureKeys::IsOnFor(LevelFeatureKeys::EnemyImpactFx, this);
  startedAt_ = Time::Now();
  // This stays set from the first bind on, so the higher threshold holds even before the person
  // counts as bound.
  person_->BindStartedEvent.Add(this, [this] { bindStarted_ = true; });
  for (const auto& part : person_->controller->Parts())
    if (part.body) part.body->Owner().GetOrAdd<EnemyImpactSeSensor>().voice = this;
}

// ---- What happened -----------------------------------------------------------------------------

void EnemyImpactSeVoice::ReportContact(const Contact& contact) {
  const float now = Time::Now();
  if (!person_ || !contact.other || now - startedAt_ < config_->armSeconds || now < quietUntil_) return;
  if (person_->IsBound() && !config_->includeBoundBodies) return;

  const Rigidbody* body = contact.otherBody;
  auto* otherPerson = GimmickRagdoll::OwnerOf(body);
  // Limbs of one body knock against each other all the time, and a bola's hit is no impact of this
  // kind.
  if (otherPerson == person_.get() || contact.other->Owner().InParents<Bola::BolaView>()) return;
  // Light loose things are ignored. Kinematic ones pass whatever their mass.
  if (body && !body->IsKinematic() && body->Mass() < config_->minPropMass) return;

  const Vec3 normal = contact.points.empty() ? Zero : contact.points.front().normal;
  const SceneObject& object = body ? body->Owner() : contact.other->Owner();
  Impact impact{KindOf(contact, normal),
                Length(contact.relativeVelocity),
                config_->minImpactSpeed,
                object.Name(),
                contact.points.empty() ? object.Position() : contact.points.front().position,
                normal};
  // Just the part along the normal counts: sliding over a floor at 6 m/s while sinking at 1 m/s is
  // an impact of 1 m/s. Without a normal the whole relative speed stays.
  if (LengthSquared(normal) >= 1e-6f) impact.speed = std::abs(Dot(contact.relativeVelocity, Normalize(normal)));
  if (impact.kind != EnemyImpactKind::Prop && (bindStarted_ || person_->IsBound()))
    impact.threshold = std::max(impact.threshold, config_->boundMinImpactSpeed);
  if (impact.speed < impact.threshold || !Play(impact)) return;

  // The other person's sensors may report the same collision, so it shares this silence and the
  // crash is heard once.
  if (auto* voice = otherPerson ? otherPerson->Owner().Get<EnemyImpactSeVoice>() : nullptr)
    voice->silentUntil_ = silentUntil_;
}

void EnemyImpactSeVoice::ReportKnock(Vec3 velocity) {
  const float speed = Length(velocity);
  if (!person_ || speed < config_->knockMinSpeed) return;
  // Set even if Play then refuses. It mutes contacts, not further knocks.
  quietUntil_ = Time::Now() + config_->knockQuietSeconds;
  Play({EnemyImpactKind::Knock, speed, config_->knockMinSpeed, "knock", GimmickRagdoll::BodyPoint(person_.get()),
        -velocity});
}

// ---- What comes of it --------------------------------------------------------------------------

bool EnemyImpactSeVoice::Play(const Impact& impact) {
  // The person's own silence is asked first, so that a silent one uses up no shared place.
  if (Time::Now() < silentUntil_ || !MayBeHeard(*config_)) return false;
  silentUntil_ = Time::Now() + config_->enemyCooldownSeconds;
  const float volume = Lerp(config_->volumeMin, config_->volumeMax, Share(impact));
  SeManager::Instance().PlayVaried(config_->clips, volume, config_->pitchMin, config_->pitchMax);
  Log::Info(fmt::format("[EnemyImpactSe] {0} {1} {2} speed={3:.1f} vol={4:.2f}", Owner().Name(), ToText(impact.kind),
                        impact.against, impact.speed, volume),
            this);
  if (isSeen_) Show(impact);
  return true;
}

void EnemyImpactSeVoice::Show(const Impact& impact) const {
  const Quat rotation =
      FloorFxRotation::ComposeAroundNormal(DirectionOr(impact.normal, Up), FloorFxRotation::RandomYaw());
  SceneObject* fx = LevelFx::Spawn(config_->fxPrefab.get(), impact.point, rotation);
  if (!fx) return;
  fx->SetLocalScale(fx->LocalScale() * Lerp(config_->fxScaleMin, config_->fxScaleMax, Share(impact)));
  for (Light* light : fx->AllInChildren<Light>(Search::IncludeInactive)) light->SetEnabled(false);
  // Zero or less keeps the prefab's limits; otherwise they are lowered, never raised.
  if (config_->fxMaxParticles > 0)
    for (ParticleSystem* system : fx->AllInChildren<ParticleSystem>(Search::IncludeInactive))
      system->main.maxParticles = std::min(system->main.maxParticles, config_->fxMaxParticles);
  Destroy(fx, std::max(config_->fxLifetime, 0.1f));
}

float EnemyImpactSeVoice::Share(const Impact& impact) const {
  const float range = config_->fullVolumeSpeed - impact.threshold;
  // With a threshold of 2 and full volume at 10, a speed of 6 gives 0.5; a threshold of 4 makes it
  // 0.33. Without a range it is full volume, which also avoids dividing by zero.
  return range > 0 ? Clamp01((impact.speed - impact.threshold) / range) : 1;
}

}  // namespace Doduva
