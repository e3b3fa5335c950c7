/*
 * Builds a splash from one spawned effect whose particle systems are silenced and then fed single
 * particles. Spawn works out the crown's radius and height once and hands them to the sheets,
 * drops, column and foam, so these fit one another; the rings are sized from the request alone.
 * All of it is emitted within the call but for the high column, which waits on a timer of the
 * host.
 */
#include "game/gimmicks/water/splash/WaterEntrySplashArmB.h"

#include "engine/base/Random.h"
#include "engine/particles/ParticleSystem.h"
#include "game/gimmicks/water/splash/SplashFx.h"
#include "game/gimmicks/water/splash/WaterEntrySplashProfile.h"

namespace Doduva {

namespace {
// Children of the effect are found by these exact names. Without a match Layer gives null, and
// Emit leaves the particle out without a word.
constexpr const char* Column = "Splash delay";
constexpr const char* Rings = "Big Ripples";
constexpr const char* Foam = "Foam";
constexpr const char* DropsUp = "Drops Upward";
constexpr const char* DropsSide = "Drops Side";
constexpr float Upright = 0.05f;  // m/s: sheets hardly move, and stand along their way

Vec3 LevelWay(float yawDeg) { return AngleAxis(yawDeg, Up) * Forward; }
Vec3 Leaning(Vec3 toward, float degrees) { return AngleAxis(degrees, Cross(Up, toward)) * Up; }
}  // namespace

// A gain of 0.6 at an obliquity of 0.5 gives 1.3 ahead, 1 at the sides and 0.7 behind. The floor
// of 0.2 keeps gains above 0.8 from bringing the back to nothing or below.
float WaterEntrySplashArmB::SideBias(float cosine, float obliquity, float gain) {
  return std::max(1 + cosine * Clamp01(obliquity) * std::max(gain, 0.0f), 0.2f);
}

// A stage past the end takes the last number. Follow-ups halve it as integers, 3 to 1; jitter then
// rounds, 12 by 1.15 to 14. Only an empty list gives 0.
int WaterEntrySplashArmB::Count(const std::vector<int>& perStage, const WaterEntrySplashRequest& request) {
  if (perStage.empty()) return 0;
  const int usual = perStage[std::min(static_cast<std::size_t>(request.stage), perStage.size() - 1)];
  return std::max(RoundToInt(static_cast<float>(request.followup ? usual / 2 : usual) * request.countJitter), 1);
}

void WaterEntrySplashArmB::Spawn(const WaterEntrySplashRequest& request) {
  SceneObject* splash =
      SplashFx::Spawn(profile_->armA.splash.get(), Quat(), profile_->armB.releaseSeconds, request, profile_->tint);
  if (!splash) return;
  // With emission off only Emit adds particles; world space lets the positions and velocities
  // given there hold as they are, wherever the effect stands.
  for (ParticleSystem* layer : splash->AllInChildren<ParticleSystem>()) {
    layer->emission.enabled = false;
    layer->main.space = SimulationSpace::World;
  }
  // Foam is thrown upward, so it needs weight to come down again.
  if (ParticleSystem* foam = Layer(*splash, Foam)) foam->main.gravity = std::max(foam->main.gravity, 1.0f);
  const Shape shape = ShapeOf(request);
  ThrowSheets(*splash, request, shape);
  ThrowDrops(*splash, request, shape);
  RaiseColumn(*splash, request, shape);
  SpreadRings(*splash, request);
  ScatterFoam(*splash, request, shape);
}

ParticleSystem* WaterEntrySplashArmB::Layer(const SceneObject& splash, const char* name) {
  const SceneObject* object = splash.Child(name);
  return object ? object->Get<ParticleSystem>() : nullptr;
}

void WaterEntrySplashArmB::Emit(ParticleSystem* layer, Vec3 position, Vec3 velocity, float size, float lifetime) {
  const int before = layer ? layer->Count() : 0;
  if (layer) layer->Emit(1);
  // A layer that took no new particle, when full for instance, must be left alone: back() would be
  // an older one, or nothing at all.
  if (!layer || layer->Count() == before) return;
  Particle& particle = layer->particles.back();
  particle.position = position;
  particle.velocity = velocity;
  if (size > 0) particle.startSize = Vec3(size);
  if (lifetime > 0) particle.lifetime = lifetime;
}

WaterEntrySplashArmB::Shape WaterEntrySplashArmB::ShapeOf(const WaterEntrySplashRequest& request) const {
  const SplashArmBSettings& arm = profile_->armB;
  const float scale = request.scale * (request.followup ? arm.followupScale : 1);
  // At the reference radius 5 m/s gives 5 * 0.08 = 0.4 m, at a quarter of it half as much. The
  // limits apply before scale and jitter, which can go past them.
  const float height =
      request.verticalSpeed * arm.curtainHeightPerSpeed * std::sqrt(request.radius / arm.referenceRadius);
  Shape shape{Clamp(arm.curtainRadiusPerRadius * request.radius, arm.curtainRadiusMin, arm.curtainRadiusMax) * scale,
              Clamp(height, arm.curtainHeightMin, arm.curtainHeightMax) * scale * request.heightJitter};
  // Comes last, so neither scale nor jitter lifts a follow-up over 0.2 m, twice the default least
  // height.
  if (request.followup) shape.height = std::min(shape.height, 2 * arm.curtainHeightMin);
  return shape;
}

void WaterEntrySplashArmB::ThrowSheets(const SceneObject& splash, const WaterEntrySplashRequest& request,
                                       Shape shape) const {
  const SplashArmBSettings& arm = profile_->armB;
  const int count = Count(arm.curtainSheets, request);
  for (int i = 0; i < count; ++i)
    ThrowSheet(splash, request, shape, request.yawDeg + 360.0f * static_cast<float>(i) / static_cast<float>(count));
  // None for a straight fall; at an obliquity of 0.5 and 16 sheets, 0.5 * 0.5 * 16 = 4 more.
  const int ahead = RoundToInt(request.obliquity * arm.frontExtraSheets * static_cast<float>(count));
  for (int i = 0; i < ahead; ++i)
    ThrowSheet(splash, request, {shape.radius * 1.05f, shape.height},
               YawOf(request.direction) + Random::Range(-arm.frontArcDeg, arm.frontArcDeg));
}

void WaterEntrySplashArmB::ThrowSheet(const SceneObject& splash, const WaterEntrySplashRequest& request, Shape shape,
                                      float yaw) const {
  const SplashArmBSettings& arm = profile_->armB;
  const Vec3 out = LevelWay(yaw);
  const float cosine = Dot(out, request.direction);
  const float lean = Lerp(arm.curtainLeanDeg, arm.curtainLeanFrontDeg, cosine * request.obliquity);
  Emit(splash.Get<ParticleSystem>(), request.point + out * shape.radius, Leaning(out, lean) * Upright,
       SideBias(cosine, request.obliquity, arm.sideGain) * shape.height * Random::Range(0.88f, 1.12f));
}

void WaterEntrySplashArmB::ThrowDrops(const SceneObject& splash, const WaterEntrySplashRequest& request,
                                      Shape shape) const {
  constexpr float leastApex = 0.3f, lift = 0.03f;  // m
  const SplashArmBSettings& arm = profile_->armB;
  const ParticleSystem* falling = Layer(splash, DropsSide);
  // Launch speeds come from v² = 2gh: an apex of 0.44 m at plain gravity needs about 2.9 m/s. The
  // value of DropsSide serves both drop layers, and the least 0.1 keeps a weightless one from
  // giving a speed of 0.
  const float gravity = 9.81f * std::max(falling ? falling->main.gravity : 1, 0.1f);  // m/s²
  for (int i = Count(arm.drops, request); i > 0; --i) {
    const Vec3 any = LevelWay(Random::Range(0.0f, 360.0f));  // and most of them ahead
    const Vec3 out = DirectionOr(any + request.direction * (request.obliquity * arm.sideGain), any);
    const float apex = Random::Range(0.55f, 1.15f) * arm.dropApexPerCurtain * shape.height *
                       SideBias(Dot(out, request.direction), request.obliquity, arm.sideGain);
    const float outward = Random::Range(0.6f, 1.3f) * arm.dropOutwardPerApex * std::max(apex, leastApex);
    Emit(Layer(splash, i % 3 == 0 ? DropsUp : DropsSide),
         request.point + out * (shape.radius * Random::Range(0.6f, 1.0f)) + Up * lift,
         out * outward + Up * std::sqrt(2 * gravity * apex), 0);
  }
}

void WaterEntrySplashArmB::RaiseColumn(SceneObject& splash, const WaterEntrySplashRequest& request, Shape shape) const {
  const SplashArmBSettings& arm = profile_->armB;
  auto* sheets = splash.Get<ParticleSystem>();
  // Small splashes get a short sheet in the middle at once, in place of the late column.
  if (request.followup || request.stage < arm.columnMinStage)
    return Emit(sheets, request.point, Up * Upright, 0.7f * shape.height);
  // Energy 9 gives 0.5 * 3 = 1.5 m; from about 13 on the cap holds.
  const float height =
      std::min(arm.columnPerSqrtEnergy * std::sqrt(request.energy), arm.columnHeightMax) * request.scale;
  const Vec3 up = Leaning(request.direction, request.obliquity * arm.columnTiltMaxDeg) * Upright;
  const float delay = Clamp(Lerp(arm.columnDelayMin, arm.columnDelayMax, request.progress) + request.delayJitter,
                            arm.columnDelayMin, arm.columnDelayMax);
  // The request may be gone when this runs, so its values are copied; so may the effect, which is
  // held by Ref and tested first.
  host_.After(delay, [splash = Ref(&splash), point = request.point, up, height] {
    if (!splash) return;
    Emit(Layer(*splash, Column), point, up, height);
    Emit(splash->Get<ParticleSystem>(), point, up, 0.45f * height);
  });
}

void WaterEntrySplashArmB::SpreadRings(const SceneObject& splash, const WaterEntrySplashRequest& request) const {
  const SplashArmBSettings& arm = profile_->armB;
  const float size = Clamp(arm.ringPerRadius * request.radius, arm.ringMin, arm.ringMax) * request.scale *
                     (request.followup ? arm.followupScale : 1);
  // Stages 0 to 3 spread evenly over the range: stage 2 lasts 1 + 0.5 * 2/3 = 1.33 s.
  const float seconds = Lerp(arm.ringSecondsMin, arm.ringSecondsMax, static_cast<float>(request.stage) / 3);
  Emit(Layer(splash, Rings), request.point, Zero, size, seconds);
  if (request.stage > 0) Emit(Layer(splash, Rings), request.point, Zero, 0.6f * size, 0.8f * seconds);
}

void WaterEntrySplashArmB::ScatterFoam(const SceneObject& splash, const WaterEntrySplashRequest& request,
                                       Shape shape) const {
  const int count = request.followup ? 1 : Count(profile_->armB.foam, request);
  for (int i = 0; i < count; ++i) {
    // A velocity, not a place: the pieces start in the middle and drift outward.
    const Vec3 out = LevelWay(Random::Range(0.0f, 360.0f)) * (shape.radius * Random::Range(0.3f, 1.2f));
    Emit(Layer(splash, Foam), request.point + Up * 0.02f,
         out + Up * (std::sqrt(shape.height) * Random::Range(0.8f, 2.2f)), shape.radius * Random::Range(0.6f, 1.0f));
  }
}

}  // namespace Doduva
