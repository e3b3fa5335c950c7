/*
 * Takes a tank from standing to spilled, with the time stamps tippedAt_ and spilledAt_ as its
 * stages. Tip hands it to physics, OnPhysicsStep pushes it over, and OnFrame calls Spill once it
 * leans far enough or has taken too long. What comes out depends on the elements that Apply took
 * in before: a frozen tank lets go of its ice block, otherwise water_ pours and then floods the
 * area of the flood object. A stored electric element strikes that water after its front has
 * arrived.
 */
#include "game/gimmicks/water/tanks/WaterTankTopple.h"

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/HeavyImpactKnockOut.h"
#include "game/gimmicks/water/WaterCurrent.h"
#include "game/gimmicks/water/WaterZapVolume.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"

namespace Doduva {

COMPONENT(WaterTankTopple);

using Bola::BolaElementKind;

void WaterTankTopple::OnEnable() {
  Bola::ElementFieldHub::Register(this);
  auto& prop = *Owner().Get<Bola::BindableProp>();
  // Either event may come first or both may come; Tip ignores the second. They are added under
  // this, which is the key that OnDisable removes them by.
  prop.BindReactionEvent.Add(this, [this](Bola::IBindable&) { Tip(); });
  prop.BoundEvent().Add(this, [this](Bola::IBindable&) { Tip(); });
  // Passes each person the water knocks over on to the flood's current, if it has one.
  water_.Knocked.Add(this, [this](Bola::RagdollBindable& person) {
    if (auto* current = flood ? flood->Get<WaterCurrent>() : nullptr) current->AdoptBody(&person);
  });
}

void WaterTankTopple::OnDisable() {
  Bola::ElementFieldHub::Unregister(this);
  auto& prop = *Owner().Get<Bola::BindableProp>();
  prop.BindReactionEvent.Remove(this);
  prop.BoundEvent().Remove(this);
  water_.Knocked.Remove(this);
}

// ---- Elements ----------------------------------------------------------------------------------------

void WaterTankTopple::OnElementBindReaction(const Element& element, Vec3) { Apply(element); }

void WaterTankTopple::Reach(Vec3 point, const Element& element) {
  // The box moves with the tank's position but does not turn with it, and Bounds takes half sizes.
  if (Bounds(Owner().Position() + strikeBoxCenter, strikeBoxSize / 2.0f).Contains(point)) Apply(element);
}

void WaterTankTopple::Apply(const Element& element) {
  // What counts is the state before the spill: later hits change nothing, and a frozen tank takes
  // no further element.
  if (!element || HasSpilled() || isFrozen_) return;
  if (element->kind == BolaElementKind::Electric) electric_ = element;
  if (element->kind == BolaElementKind::Ice) Freeze();
}

void WaterTankTopple::Freeze() {
  constexpr float fxScale = 1.6f;
  // Ice wins over a charge taken earlier, so a frozen tank no longer counts as electrified.
  electric_ = nullptr;
  isFrozen_ = true;
  if (frostMaterial)
    for (auto* part : Owner().AllInChildren<MeshRenderer>()) part->SetMaterials({frostMaterial});
  if (frozenLook) frozenLook->SetActive(true);
  LevelFx::Spawn(freezeFx.get(), Owner().Position() + strikeBoxCenter, fxScale, 0);
}

// ---- It falls ----------------------------------------------------------------------------------------

void WaterTankTopple::Tip() {
  if (IsTipping()) return;
  tippedAt_ = Time::Now();
  // It starts from rest; what tips it over is the force in OnPhysicsStep.
  GimmickVehicleKit::MakeDynamic(Owner().Get<Rigidbody>(), Zero);
}

void WaterTankTopple::OnPhysicsStep() {
  auto* body = Owner().Get<Rigidbody>();
  if (!IsTipping() || HasSpilled() || !body || Time::Now() - tippedAt_ > tipPushSeconds) return;
  // Times the mass, so that tipPush is an acceleration and heavy tanks tip like light ones. The
  // force acts high up along the tank's own axis, which makes it turn over and not just slide.
  body->AddForceAt(Way() * (tipPush * body->Mass()), Owner().Position() + Owner().Up() * pushHeight);
}

// 0 upright, 90 lying down. Rounding can take the cosine slightly past 1, where acos has no
// result, hence the clamp.
float WaterTankTopple::TiltDegrees() const { return std::acos(Clamp(Owner().Up().y, -1.0f, 1.0f)) * RadToDeg; }

void WaterTankTopple::OnFrame() {
  const float now = Time::Now();
  if (IsTipping() && !HasSpilled() && (TiltDegrees() >= spillTiltDeg || now - tippedAt_ >= spillFallbackSeconds))
    Spill();
  // iceInside_ is set in Spill, so spilledAt_ is valid here.
  if (iceInside_ && (TiltDegrees() >= iceSlideTiltDeg || now - spilledAt_ >= iceSlideFallbackSeconds)) ReleaseIce();
  // The order counts: BeginFlood starts the water before it is updated, so its front moves in the
  // same frame, and EndFlood reads the front that was just set. HasArrived needs a Pour, which
  // Spill does just when flood is set, so both flood steps may use it unchecked.
  if (water_.HasArrived()) BeginFlood();
  water_.OnFrame();
  if (water_.IsRunning()) EndFlood();
}

// Flies aside: thrown ahead it would hit the viewer.
void WaterTankTopple::Spill() {
  constexpr float lidMass = 15, lidSpin = 6;  // kg, rad/s
  spilledAt_ = Time::Now();
  if (lid) {
    // Level and at right angles to the fall, with an upward share.
    const Vec3 velocity = Cross(Up, Way()) * lidSpeed.x + Up * lidSpeed.y;
    ComeLoose(*lid, lidMass, velocity).SetAngularVelocity(Way() * lidSpin);
  }
  if (isFrozen_) {
    iceInside_ = iceBlock != nullptr;
    if (iceBlock) iceBlock->SetActive(true);
  } else if (flood) {
    // The height of the flood's surface serves as the ground on which the gush lands.
    water_.Pour(Way(), FloodArea().start.y);
  }
}

Rigidbody& WaterTankTopple::ComeLoose(SceneObject& part, float mass, Vec3 velocity) const {
  // Detached first, or the part would go on moving with the falling tank.
  part.SetParent(&InLevel::RootOf(*this));
  auto* collider = part.Get<Collider>();
  if (!collider) collider = &part.Add<BoxCollider>();
  collider->SetEnabled(true);
  GimmickVehicleKit::PassThrough(part, Owner());
  auto& body = part.GetOrAdd<Rigidbody>();
  body.SetMass(mass);
  GimmickVehicleKit::MakeDynamic(&body, velocity);
  return body;
}

void WaterTankTopple::ReleaseIce() {
  constexpr float mass = 120;  // kg
  iceInside_ = false;
  const auto* body = Owner().Get<Rigidbody>();
  // The block keeps the tank's own motion and slides out along its axis, whichever way that points
  // by now.
  ComeLoose(*iceBlock, mass, (body ? body->Velocity() : Zero) + Owner().Up() * iceBlockSpeed);
  iceBlock->GetOrAdd<HeavyImpactKnockOut>();
}

// ---- Its water ---------------------------------------------------------------------------------------

WaterTankTopple::Area WaterTankTopple::FloodArea() const {
  const auto* water = flood ? flood->Get<WaterBody>() : nullptr;
  // Without a WaterBody the area is one metre square around the tank's position, from the defaults
  // of Area.
  if (!water) return {Owner().Position() - Way() * 0.5f};
  const Bounds box = water->WorldBounds();
  const Vec3 along = glm::abs(Way());
  // Picks the extents by the axis of the fall: extents of 1.5 in x and 3 in z with a fall along z
  // give a length of 6 and, in width, a half width of 1.5. This holds for falls along x or z.
  const float length = 2 * Dot(box.extents, along), width = Dot(box.extents, Vec3(along.z, 0, along.x));
  Vec3 start = box.center - Way() * (length / 2);
  start.y = water->SurfaceY();
  return {start, length, width};
}

void WaterTankTopple::BeginFlood() {
  constexpr float farthest = 0.7f;  // share of its area where the gush may land
  const Area area = FloodArea();
  flood->SetActive(true);
  if (auto* current = flood->Get<WaterCurrent>()) current->Surge(surgeSeconds);
  // Asks the tongue at each call, so the shock's reach follows the front as it moves.
  if (auto* shock = flood->Get<WaterZapVolume>())
    shock->reaches = [this](Vec3 point, float margin) { return water_.Tongue().Reaches(point, margin); };
  // Counts just the distance along the fall. Without a landed gush the water starts at the near
  // edge.
  const float landed = gush && gush->HasLanded() ? Dot(gush->LastLanding() - area.start, Way()) : 0;
  const float ahead = Clamp(landed, 0.0f, farthest * area.length);
  // In an area 6 m long with a landing at 1.5 m, the front has 4.5 m to run and stops at the far
  // edge. The landing is held to 4.2 m at most, so some way is left. The back reaches no more than
  // 0.1 m beyond the near edge, and the start is no wider than the area.
  water_.Run({.origin = area.start + Way() * ahead,
              .direction = Way(),
              .back = std::min(backLength, ahead + 0.1f),
              .spreadLength = spreadLength,
              .startHalfWidth = std::min(startHalfWidth, area.halfWidth),
              .endHalfWidth = area.halfWidth,
              .bulge = frontBulge},
             std::max(area.length - ahead, 0.1f));
  Splash(splashFx.get(), water_.Tongue().origin, splashScale);
}

void WaterTankTopple::EndFlood() {
  if (water_.Elapsed() < floodSeconds) return;
  const WaterTongue& tongue = water_.Tongue();
  // Runs every frame after the front has stopped; the exchange lets the splash through once.
  if (!std::exchange(frontArrived_, true)) Splash(frontSplashFx.get(), tongue.origin + Way() * tongue.front, 1);
  // The exchange must come last: it marks the shock as done, and is reached only with a charge and
  // after the delay.
  if (!electric_ || water_.Elapsed() < floodSeconds + zapDelay || std::exchange(zapped_, true)) return;
  const Area area = FloodArea();
  if (auto* shock = flood->Get<WaterZapVolume>()) shock->Strike(area.start + Way() * (area.length / 2), electric_);
}

// Leans ahead, as water does that comes down slanting.
void WaterTankTopple::Splash(const SceneObject* effect, Vec3 at, float scale) const {
  // A positive angle about this axis turns Up toward the way of the fall.
  const Quat lean = AngleAxis(splashTiltDeg, Cross(Up, Way()));
  if (SceneObject* fx = LevelFx::Spawn(effect, at, lean)) LevelFx::Resize(*fx, scale);
}

}  // namespace Doduva
