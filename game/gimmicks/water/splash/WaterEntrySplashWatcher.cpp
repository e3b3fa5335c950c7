/*
 * Turns things that cross a water surface on their way down into requests for the spawner of the
 * level's arm. OnStart gathers the surfaces, loads the profile and makes the spawner, or disables
 * the component; the physics step relies on all three. Each step drops dead tracks, looks for new
 * bodies now and then, and compares every track's position with that of the step before. A
 * crossing must pass the limits of its group in TryEnter, is measured in OnEntry, and goes through
 * Show, which keeps splashes apart in time.
 */
#include "game/gimmicks/water/splash/WaterEntrySplashWatcher.h"

#include <unordered_set>

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/core/World.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/water/FreezableWater.h"
#include "game/gimmicks/water/WaterSparks.h"
#include "game/gimmicks/water/splash/IOwnSplash.h"
#include "game/gimmicks/water/splash/WaterEntrySplashArmA.h"
#include "game/gimmicks/water/splash/WaterEntrySplashArmB.h"
#include "game/gimmicks/water/splash/WaterEntrySplashMath.h"
#include "game/gimmicks/water/splash/WaterEntrySplashProfile.h"
#include "game/gimmicks/water/splash/WaterSplashZone.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/sound/SeManager.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

COMPONENT(WaterEntrySplashWatcher);
ASSET(WaterEntrySplashProfile);

using Bola::BolaView;

namespace {
constexpr const char* ProfilePath = "WaterEntrySplash/WaterEntrySplashProfile";

const AfterFirstScene install([] { Level::Started->Add(&WaterEntrySplashWatcher::EnsureFor); });
}  // namespace

// Both stand here because the header only declares the spawner's type, and unique_ptr needs it
// whole to delete it.
WaterEntrySplashWatcher::WaterEntrySplashWatcher() = default;
WaterEntrySplashWatcher::~WaterEntrySplashWatcher() = default;

WaterEntrySplashArm WaterEntrySplashWatcher::ArmOf(const Component* context) {
  return ExclusiveKeys<LevelFeatureKeys::WaterEntrySplashA, LevelFeatureKeys::WaterEntrySplashB>::ResolveArm(context);
}

void WaterEntrySplashWatcher::EnsureFor(Level& level) {
  // OnStart picks the spawner by arm_, so it must run after this.
  if (const WaterEntrySplashArm arm = ArmOf(&level); arm != WaterEntrySplashArm::None)
    level.Owner().GetOrAdd<WaterEntrySplashWatcher>().arm_ = arm;
}

void WaterEntrySplashWatcher::OnStart() {
  FindSurfaces();
  if (surfaces_.empty()) return SetEnabled(false);  // most levels are dry
  profile_ = Assets::Load<WaterEntrySplashProfile>(ProfilePath);
  if (!profile_) {
    Log::Warning(
        "[WaterEntrySplash] 値のアセット Resources/WaterEntrySplash/WaterEntrySplashProfile が無い。しぶきは従来のまま",
        this);
    return SetEnabled(false);
  }
  // Only now, with the profile at hand: the returns above leave the zones as they were, so a level
  // without the profile keeps its former splashes.
  for (const auto& zone : InLevel::All<WaterSplashZone>(*this)) zone->SetEnabled(false);
  if (arm_ == WaterEntrySplashArm::B)
    spawner_ = std::make_unique<WaterEntrySplashArmB>(*this, profile_);
  else
    spawner_ = std::make_unique<WaterEntrySplashArmA>(*this, profile_);
  BolaView::Flew->Add(this, [this](BolaView& bola, Vec3, Vec3) { Follow(bola); });
}

// ---- Where water is ----------------------------------------------------------------------------------

bool WaterEntrySplashWatcher::Surface::IsFrozen() const {
  // Water known only from a renderer has no body to ask, and so never counts as frozen.
  const auto* freezable = body ? body->Owner().Get<FreezableWater>() : nullptr;
  return freezable && freezable->IsFrozen();
}

void WaterEntrySplashWatcher::FindSurfaces() {
  constexpr Color shallow{0.42f, 0.8f, 0.9f}, deep{0.08f, 0.4f, 0.6f};
  // Bodies go in before renderers are looked at, since TakeColors matches each renderer to a known
  // body. The colours here last where no renderer matches.
  for (const auto& water : WaterBody::All())
    if (water && water->Owner().IsBelow(Owner()))
      surfaces_.push_back({.body = water, .shallow = shallow, .deep = deep});
  for (const auto& renderer : InLevel::All<Renderer>(*this)) {
    const auto material = renderer->FirstMaterial();
    const Vec3 size = renderer->WorldBounds().Size();
    // At most half as high as its shorter side: water of 4 by 6 m may be 2 m high.
    const bool isFlat = size.y <= 0.5f * std::min(size.x, size.z);
    if (isFlat && material && material->shader == "Water" && !material->HasKeyword("STREAM")) TakeColors(*renderer);
  }
}

void WaterEntrySplashWatcher::TakeColors(const Renderer& water) {
  const Bounds box = water.WorldBounds();
  auto surface = std::find_if(surfaces_.begin(), surfaces_.end(), [&](const Surface& known) {
    return known.body && WaterSparks::IsAbove(known.Area(), box.center);
  });
  // Without a body under its centre the renderer becomes a surface of its own. The new entry goes
  // in at the end, so bodies stay first and SurfaceAt prefers them.
  if (surface == surfaces_.end()) surface = surfaces_.insert(surface, {.box = box});
  // The first renderer over a body gives the colours; later ones change nothing.
  if (std::exchange(surface->hasColors, true)) return;
  const auto material = water.FirstMaterial();
  surface->shallow = material->GetColor("_BaseColor").WithAlpha(1);
  surface->deep = material->GetColor("_DeepColor").WithAlpha(1);
}

const WaterEntrySplashWatcher::Surface* WaterEntrySplashWatcher::SurfaceAt(Vec3 point) const {
  // The pointer leads into surfaces_ and holds only while that vector isn't changed; after OnStart
  // nothing here changes it.
  const auto found = std::find_if(surfaces_.begin(), surfaces_.end(),
                                  [&](const Surface& surface) { return WaterSparks::IsAbove(surface.Area(), point); });
  return found == surfaces_.end() ? nullptr : &*found;
}

// ---- What falls into it ------------------------------------------------------------------------------

bool WaterEntrySplashWatcher::Track::IsLive() const {
  // A track whose body is gone falls through to the bola test and, having none, is dead. A bola
  // that has hit something is no longer followed.
  return body ? body->Owner().IsActiveInScene() : bola && !bola->HasHit();
}

Vec3 WaterEntrySplashWatcher::Track::Position() const {
  // Needs a live track: with neither body nor bola this would go through null. That is why the
  // physics step erases dead ones before it watches the rest.
  return body ? body->Position() : bola->Weights()[static_cast<std::size_t>(weight)].object->Position();
}

void WaterEntrySplashWatcher::FindBodies() {
  const auto splashing = InLevel::All<IOwnSplash>(*this, Search::Active);
  const auto splashesByItself = [&](const Rigidbody& body) {
    return std::any_of(splashing.begin(), splashing.end(), [&](const auto& one) { return one->SplashesFor(body); });
  };
  std::unordered_set<const Rigidbody*> known;
  for (const Track& track : tracks_) known.insert(track.body.get());
  for (const auto& body : InLevel::All<Rigidbody>(*this, Search::Active)) {
    // Bodies already tracked are passed over, or they would splash twice, and so are those for
    // which an IOwnSplash answers.
    if (known.contains(body.get()) || splashesByItself(*body)) continue;
    // All bodies under one person share his id, so his limbs count as follow-ups of one entry and
    // not as entries of their own.
    const auto* person = body->Owner().InParents<Bola::RagdollBindable>();
    tracks_.push_back({.body = body,
                       .group = person ? person->Id() : body->Id(),
                       .since = Time::Now(),
                       .position = body->Position()});
  }
}

// From the throw on: most are in the water before things are looked for again.
void WaterEntrySplashWatcher::Follow(BolaView& bola) {
  if (std::ranges::any_of(tracks_, [&](const Track& track) { return track.bola == &bola; })) return;
  for (const int weight : {0, 1}) {
    // Both weights share the bola's id, so the second one in can only be a follow-up within the
    // window. With -Infinity the warm-up is over from the start.
    Track track{.bola = &bola, .weight = weight, .group = bola.Id(), .since = -Infinity};
    track.position = track.Position();
    track.bolaCenter = bola.RopeCenter();
    tracks_.push_back(std::move(track));
  }
}

void WaterEntrySplashWatcher::OnPhysicsStep() {
  std::erase_if(tracks_, [](const Track& track) { return !track.IsLive(); });
  if (Time::Now() >= nextSearchTime_) {
    nextSearchTime_ = Time::Now() + profile_->recollectInterval;
    FindBodies();
  }
  for (Track& track : tracks_) Watch(track);
}

void WaterEntrySplashWatcher::Watch(Track& track) {
  // The old position is swapped out before any return below, so the velocity spans exactly one
  // step, even after a warm-up or a time away from water.
  const Vec3 at = track.Position(), before = std::exchange(track.position, at);
  Vec3 velocity = (at - before) / Time::Delta();
  if (track.bola) {  // as fast as it flies, however its weights whirl
    const Vec3 center = track.bola->RopeCenter();
    velocity = (center - std::exchange(track.bolaCenter, center)) / Time::Delta();
  }
  if (Time::Now() - track.since < profile_->warmupSeconds) return;
  const Surface* surface = SurfaceAt(at);
  if (!surface || surface->IsFrozen()) return;
  const float height = at.y - surface->Y(), heightBefore = before.y - surface->Y();
  if (height > 0) {
    track.peakAbove = std::max(track.peakAbove, height);
    return;
  }
  // Below the surface the peak is used up, whether a splash comes of it or not, so a thing must
  // rise by rearmHeight again. Going from 0.1 m above to 0.05 m below counts after a peak of 0.5
  // m, but not after 0.2 m. The height before stands in where no peak was noted, as when one step
  // leads from outside straight into the water.
  const float peak = std::max(std::exchange(track.peakAbove, 0.0f), heightBefore);
  if (heightBefore <= 0 || peak < profile_->rearmHeight) return;
  // The upper limit keeps out what was moved by hand: 1 m in a step of 0.02 s would be 50 m/s.
  if (-velocity.y >= profile_->minDownSpeed && Length(velocity) <= profile_->maxSpeed)
    OnEntry(track, *surface, velocity);
}

std::optional<bool> WaterEntrySplashWatcher::TryEnter(int group) {
  const float now = Time::Now();
  Group& whose = groups_[group];
  const float since = now - whose.lastEntryTime;
  const bool isFollowup = since < profile_->followupWindow;
  // With the default numbers, up to two follow-ups pass within 0.8 s of the main splash, nothing
  // passes from then until 1.2 s, and after that comes a new main one. Follow-ups don't move
  // lastEntryTime, so they can't draw the window out.
  if (isFollowup ? whose.followups >= profile_->followupMax : since < profile_->groupCooldown) return std::nullopt;
  std::erase_if(activeUntil_, [&](float until) { return until <= now; });
  // Tested before anything is booked: a refused entry uses up neither the group's cooldown nor its
  // follow-ups.
  if (std::ssize(activeUntil_) >= profile_->maxActive) return std::nullopt;

  activeUntil_.push_back(now + profile_->activeSeconds);
  if (isFollowup)
    ++whose.followups;
  else
    whose = {.lastEntryTime = now};
  ++(isFollowup ? followupSplashes_ : mainSplashes_);
  return isFollowup;
}

void WaterEntrySplashWatcher::OnEntry(const Track& track, const Surface& surface, Vec3 velocity) {
  // TryEnter books the entry as it answers, so it may be asked just once for each.
  const std::optional<bool> isFollowup = TryEnter(track.group);
  if (!isFollowup) return;
  const auto& profile = *profile_;
  const float radius = RadiusOf(track);
  const float energy = WaterEntrySplashMath::Energy(
      radius, WaterEntrySplashMath::ImpactSpeed(velocity, profile.horizontalWeight), profile.radiusExponent);
  // Follow-ups are of the smallest stage whatever their energy. Otherwise a radius of 0.4 m at 6
  // m/s straight down gives 0.16 * 36 = 5.76: stage 2, at (5.76 - 4) / 8 = 0.22.
  const auto size = *isFollowup ? WaterEntrySplashMath::Size()
                                : WaterEntrySplashMath::SizeOf(energy, profile.stageThresholds, profile.topEnergy);
  const float yaw = Random::Range(0.0f, 360.0f);
  // The point lies on the surface, as the thing itself is already at or below it. A straight fall
  // has no level direction and borrows that of the random yaw.
  Show({.point = {track.position.x, surface.Y(), track.position.z},
        .stage = size.stage,
        .progress = size.progress,
        .energy = energy,
        .radius = radius,
        .verticalSpeed = -velocity.y,
        .followup = *isFollowup,
        .direction = DirectionOr(Flat(velocity), AngleAxis(yaw, Up) * Forward),
        .obliquity = WaterEntrySplashMath::Obliquity(velocity),
        .scale = surface.SplashScale() * Random::Jittered(1, profile.scaleJitter),
        .countJitter = Random::Jittered(1, profile.countJitter),
        .heightJitter = Random::Jittered(1, profile.heightJitter),
        .delayJitter = Random::Range(-profile.delayJitter, profile.delayJitter),
        .yawDeg = yaw,
        .shallow = surface.shallow,
        .deep = surface.deep});
}

// Those that come at once follow one another closely.
void WaterEntrySplashWatcher::Show(const WaterEntrySplashRequest& request) {
  if (!request.followup) Sound(request.stage);
  const float at = std::max(nextSplashTime_, Time::Now());
  // Each splash books its time before it waits, so three at once show after 0, 0.05 and 0.1 s. The
  // sound doesn't wait, and the request is copied for the timer.
  nextSplashTime_ = at + profile_->globalInterval;
  if (at > Time::Now())
    After(at - Time::Now(), [this, request] { spawner_->Spawn(request); });
  else
    spawner_->Spawn(request);
}

// Small things sound higher.
void WaterEntrySplashWatcher::Sound(int stage) const {
  const auto& volumes = profile_->soundVolumes;
  if (stage >= std::ssize(volumes)) return;
  // 1.6 for stage 0, 1.3 for stage 1 and 1 from stage 2 on, each varied by a tenth either way.
  const float pitch = 1.6f - 0.3f * static_cast<float>(std::min(stage, 2));
  SeManager::Instance().PlayVaried(profile_->sounds, volumes[static_cast<std::size_t>(stage)], pitch * 0.9f,
                                   pitch * 1.1f);
}

// Of all of somebody, whichever part of him comes first.
float WaterEntrySplashWatcher::RadiusOf(const Track& track) const {
  if (track.bola) return profile_->bolaRadius;
  const auto* person = track.body->Owner().InParents<Bola::RagdollBindable>();
  std::optional<Bounds> box;
  for (const Collider* collider : (person ? person->Owner() : track.body->Owner()).AllInChildren<Collider>()) {
    // For a lone thing, colliders that belong to another body below it don't count; for a person
    // those of all his limbs do.
    if (collider->IsTrigger() || !collider->IsEnabled() || (!person && collider->Body() != track.body.get())) continue;
    // Starts from a real collider, as an empty box would draw the origin of the world into the
    // size.
    if (!box) box = collider->WorldBounds();
    box->Include(collider->WorldBounds());
  }
  // Without a usable collider the radius is 0 here, and minRadius takes over.
  return std::max(box ? WaterEntrySplashMath::EffectiveRadius(box->Size()) : 0, profile_->minRadius);
}

}  // namespace Doduva
