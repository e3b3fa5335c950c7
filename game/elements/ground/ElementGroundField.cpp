/*
 * Finds a spot on the floor for an element's patch, spawns the patch there and runs its life until
 * it folds. Placing goes from the floor below the origin, through the fit on whatever lies there,
 * to a Spot whose radii become the full size. On each frame the patch takes a fraction of that
 * size, applies it to its look and, at intervals, hands the people inside to the subclass's
 * Affect. While it follows a bola its remaining time stands still. The patches share one list,
 * which Setup enters and Fold or destruction leaves.
 */
#include "game/elements/ground/ElementGroundField.h"

#include <array>

#include "engine/core/Layers.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Camera.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/LevelElementInsulation.h"
#include "game/elements/ground/ElementFieldMath.h"
#include "game/elements/look/ElementFxLighting.h"
#include "game/elements/wind/WindWhirlVisual.h"
#include "game/gimmicks/water/WaterBody.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/levels/floor/MovingFloorCarrier.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/people/feelings/HazardPerceptionFeature.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

PerRun<Event<ElementGroundField&>> ElementGroundField::Placed;

namespace {
PerRun<std::vector<ElementGroundField*>> live;  // oldest first; also those of a level that is set aside
constexpr float MinRadius = 0.1f;               // m
// A patch that is set aside keeps its place in the list, but counts neither towards MaxLive nor
// for HasLiveNear.
bool IsHere(const ElementGroundField* field) { return !field->IsAside(); }

// What is straight below counts, not the wall beside it; but between two planks it lies on these.
std::optional<FloorProbe::Floor> FloorBelow(Vec3 point) {
  constexpr float up = 0.5f, distance = 5, radius = 0.35f, gap = 1;  // m
  const auto straight = FloorProbe::TryMeasureFloor(point + Up * up, distance, true),
             round = FloorProbe::TryMeasureFloor(point + Up * up, distance, true, radius);
  // The wide probe wins only when it finds something over 1 m higher, or when the thin one finds
  // nothing. With planks 2 m above the ground and the point in their gap, straight gives 0 and
  // round 2, so the patch lies on the planks; beside a ledge of 0.3 m it stays on the ground.
  return straight && round && round->y - straight->y <= gap ? straight : round;
}

// A bench or plank that stands across the world's axes: its bounds hold much besides it.
const BoxCollider* AskewBox(const Collider& collider) {
  constexpr float straight = 0.17f;  // sine of twice the angle: 5 degrees
  const auto* box = dynamic_cast<const BoxCollider*>(&collider);
  // A box that leans by more than about 8 degrees is fitted by its world bounds like other
  // colliders.
  if (!box || box->Owner().Up().y < 0.99f) return nullptr;
  // Doubling the angle makes quarter turns count as straight: the sine is 0 at 0 and 90 degrees,
  // and 1 at 45, where the bounds are furthest off.
  return std::abs(std::sin(2 * DegToRad * YawOf(box->Owner().Forward()))) > straight ? box : nullptr;
}

// Nobody sees a patch there, only people whom a storm presses against the wall from behind.
bool IsBehindScenery(Vec3 point) {
  constexpr float height = 1.5f, aside = 0.6f;  // m: over a fence one still sees it, and past a post
  constexpr float beside = 0.5f;                // m: it may lie at the wall off which its bola has bounced
  const Camera* camera = Camera::Main();
  if (!camera) return false;
  const Vec3 eye = camera->Owner().Position(), right = camera->Owner().Rotation() * Right;
  const auto isWall = [](const Hit& hit) {
    // Bodies, triggers and debris don't hide a patch, as they may move away or can't be seen.
    return !hit.body && !hit.collider->IsTrigger() && hit.collider->Owner().Layer() != Layers::Named("Debris");
  };
  const auto isHidden = [&](float shift) {
    std::array<Hit, 64> found;
    const Vec3 way = point + Up * height + right * shift - eye;
    return std::ranges::any_of(Physics::RayAll(found, eye, way, Length(way) - beside), isWall);
  };
  return std::ranges::count_if(std::array{-aside, 0.0f, aside}, isHidden) > 1;  // cupboards may have a gap between them
}

}  // namespace

bool ElementGroundField::HasLiveNear(Vec3 center, float radius) {
  return std::any_of(live->begin(), live->end(), [&](const ElementGroundField* field) {
    return IsHere(field) && FlatDistance(field->Owner().Position(), center) <= radius;
  });
}
int ElementGroundField::LiveCount() { return static_cast<int>(std::count_if(live->begin(), live->end(), IsHere)); }

// ---- Where -----------------------------------------------------------------------------------------

bool ElementGroundField::ShouldPlace(const BolaElementDefinition* element) {
  return element && element->fieldEnabled && element->fieldPrefab;
}

std::optional<ElementGroundField::Fit> ElementGroundField::TryFitAxis(float radius, float supportMin, float supportMax,
                                                                      float patchCenter) {
  constexpr float least = 0.18f, margin = 0.12f;  // m; it may lie a little over the edge
  const float half = std::max((supportMax - supportMin) / 2, 0.0f) + margin;
  // With the margin on both sides, this refuses supports narrower than 0.12 m.
  if (half < least) return std::nullopt;
  // On a support from -2 to 2, half is 2.12, so a radius of 2.2 becomes 2.12 and the centre moves
  // to 0.
  if (radius > half) return Fit{(supportMin + supportMax) / 2, half};
  const float edge = std::min(patchCenter - supportMin, supportMax - patchCenter) + margin;
  // A patch that would fit keeps its centre and shrinks towards the nearer edge. On the same
  // support, a radius of 1 at 1.5 has 0.5 + 0.12 left and becomes 0.62; right at the edge it gets
  // the least, 0.18.
  return Fit{patchCenter, edge < least ? least : std::min(radius, edge)};
}

std::optional<ElementGroundField::Spot> ElementGroundField::TryResolveSpot(const BolaElementDefinition& element,
                                                                           Vec3 origin) {
  constexpr float maxHeight = 1.6f, aboveBottom = 0.03f;  // m; pools begin at their bottom
  const auto floor = FloorBelow(origin);
  // An origin too high above the floor gives no patch, so a bola that is caught high up leaves
  // nothing below it.
  if (!floor || !floor->collider || origin.y - floor->y > maxHeight) return std::nullopt;
  const Vec3 at{origin.x, floor->y, origin.z};
  if (WaterBody::TryGetWaterAt(at + Up * aboveBottom) || IsBehindScenery(at)) return std::nullopt;
  const float radius = std::max(element.fieldRadius, MinRadius);
  if (const BoxCollider* box = AskewBox(*floor->collider)) return TryFitBox(radius, *box, at);
  const Bounds support = floor->collider->WorldBounds();
  // Each axis is fitted by itself, so on a long narrow support the patch becomes an oval along the
  // world's axes.
  const auto x = TryFitAxis(radius, support.Min().x, support.Max().x, at.x);
  const auto z = TryFitAxis(radius, support.Min().z, support.Max().z, at.z);
  if (!x || !z) return std::nullopt;
  return Spot{{x->center, at.y, z->center}, x->radius, z->radius};
}

// Round, for patches don't turn with what they lie on.
std::optional<ElementGroundField::Spot> ElementGroundField::TryFitBox(float radius, const BoxCollider& box, Vec3 at) {
  const SceneObject& object = box.Owner();
  // Only the rotation is undone, not the scale, so the offset stays in metres and can be compared
  // with half, which has the scale multiplied in.
  const Vec3 offset = Inverse(object.Rotation()) * (at - object.PointToWorld(box.Center()));
  const Vec3 half = box.Size() * object.Scale() * 0.5f;
  const auto x = TryFitAxis(radius, -half.x, half.x, offset.x), z = TryFitAxis(radius, -half.z, half.z, offset.z);
  if (!x || !z) return std::nullopt;
  // The narrower side decides for both. On a plank 0.4 m wide, half is 0.2 + 0.12, so the patch
  // gets 0.32 in both directions however long the plank is.
  const float fits = std::min(x->radius, z->radius);
  return Spot{at + object.Rotation() * Vec3(x->center - offset.x, 0, z->center - offset.z), fits, fits};
}

bool ElementGroundField::ShouldRandomizeYaw(float radiusX, float radiusZ) {
  // Radii of 2.2 and 2.18 still pass, being 0.02 apart where 0.022 is allowed. An oval must keep
  // its rotation, or it would stick out over the support that it was fitted to.
  return std::abs(radiusX - radiusZ) <= 0.01f * std::max({radiusX, radiusZ, 0.001f});
}

// ---- Placed ----------------------------------------------------------------------------------------

ElementGroundField* ElementGroundField::TryPlace(const Element& element, Vec3 origin, bool deferCarrierAttach) {
  if (!ShouldPlace(element.get())) return nullptr;
  const auto spot = TryResolveSpot(*element, origin);
  return spot ? PlaceAt(element, *spot, !deferCarrierAttach) : nullptr;
}

ElementGroundField* ElementGroundField::PlaceAt(const Element& element, const Spot& spot, bool attachToCarrier) {
  if (!ShouldPlace(element.get())) return nullptr;
  const SceneObject* made = WindWhirlVisual::ResolveFieldPrefab(element.get(), WindWhirlVisual::ResolveFeatureOn());
  SceneObject* object = ShouldRandomizeYaw(spot.radiusX, spot.radiusZ)
                            ? LevelFx::SpawnOnGround(made, spot.at)
                            : LevelFx::Spawn(made, spot.at, made->Rotation());
  if (!object) return nullptr;
  auto* field = object->Get<ElementGroundField>();
  // A prefab without this component can't act as a patch, so its copy is removed again.
  if (!field) {
    Destroy(object);
    return nullptr;
  }
  // Setup must come before the carrier, since it notes the parent that ReturnToLevel later
  // restores, and before Placed, whose listeners get a patch that is ready.
  field->Setup(element, spot);
  if (attachToCarrier) MovingFloorCarrier::Attach(object, spot.at);
  (*Placed)(*field);
  return field;
}

void ElementGroundField::Setup(const Element& element, const Spot& spot) {
  source_ = element;
  spawnParent_ = Owner().Parent();
  fullX_ = std::max(spot.radiusX, MinRadius);
  fullZ_ = std::max(spot.radiusZ, MinRadius);
  startFraction_ = releaseFraction_ = Clamp01(element->fieldStartFraction);
  remaining_ = lifetime_ = std::max(element->fieldDuration, 0.5f);
  // One id for the patch's whole life; Scan passes it along with every Affect.
  eventId_ = ElementReactionApplier::ClaimFieldEventId();
  ElementFxLighting::Apply(&Owner());
  // The radii are set before OnSetup so that a subclass can read them there. The look is scaled
  // only afterwards, so OnSetup still finds it as the prefab made it and may choose to reveal it
  // in place.
  SetFraction(startFraction_);
  OnSetup(element);
  ApplyCurrentScale(1);
  StartHazard();

  live->push_back(this);
  // The new patch is last in the list, so the one that folds is an older one.
  if (LiveCount() > MaxLive) (*std::find_if(live->begin(), live->end(), IsHere))->Fold();
}

void ElementGroundField::EndWithin(float seconds) {
  // Taking the smaller value means that this can shorten the life but not prolong it.
  lifetime_ = std::min(lifetime_, seconds);
  remaining_ = std::min(remaining_, seconds);
}

void ElementGroundField::StartHazard() {
  if (PerceivedAsHazard() && Emotion::HazardPerceptionFeature::ResolveOn(this))
    hazard_ = Emotion::HazardPerceptionFeature::Arm(&Owner(), Owner().Position());
}

void ElementGroundField::AttachRope(BolaView& bola) {
  ropeBola_ = &bola;
  bola.StartRopeBlink(lifetime_);
}

// ---- Its life --------------------------------------------------------------------------------------

void ElementGroundField::OnFrame() {
  constexpr float scanInterval = 0.1f;  // s
  const float dt = Time::Delta();
  if (tracking_) {
    trackElapsed_ += dt;
    Follow();
  } else {
    sinceRelease_ += dt;
    remaining_ -= dt;
    // Fold disables the component, so nothing more may run in this frame.
    if (remaining_ <= 0) return Fold();
  }
  OnTick(dt);
  SetFraction(Grow());
  const float visible = ElementFieldFadeMath::Vanish01(tracking_, remaining_, ShrinkSeconds);
  // A subclass that fades by itself keeps its full scale. Shrinking changes only the look: the
  // radii by which Scan tests feet stay as they have grown.
  ApplyCurrentScale(ApplyFadeOut(visible) ? 1 : ElementFieldFadeMath::Shrink01(visible));
  if (Time::Now() < nextScan_) return;
  nextScan_ = Time::Now() + scanInterval;
  // A patch that follows a bola is put on the floor by Follow, so only a released one is tested.
  if (!tracking_ && HasLostFloor()) return Fold();
  Scan();
}

float ElementGroundField::Grow() {
  // Without tracking, sinceRelease_ has run since Setup, so it serves as the clock of the reveal.
  if (revealInPlace_) return Clamp01(StepReveal(sinceRelease_));
  return ElementFieldGrowthMath::Fraction(startFraction_, trackElapsed_, source_->fieldGrowSeconds, tracking_,
                                          releaseFraction_, sinceRelease_);
}

void ElementGroundField::SetFraction(float fraction) {
  radiusX_ = fraction * fullX_;
  radiusZ_ = fraction * fullZ_;
}

void ElementGroundField::ApplyCurrentScale(float shrink) {
  // During a reveal the look already has its full size, and only the radii that people are tested
  // against spread.
  const Vec2 radii = (revealInPlace_ ? Vec2(fullX_, fullZ_) : Vec2(radiusX_, radiusZ_)) * shrink;
  // Spares the subclass the work on frames where nothing has changed, such as after the growth;
  // applied_ is empty at first, so the first call goes through.
  if (applied_ && Approximately(applied_->x, radii.x) && Approximately(applied_->y, radii.y)) return;
  applied_ = radii;
  ApplyVisualScale(radii.x, radii.y);
}

void ElementGroundField::ApplyVisualScale(float radiusX, float radiusZ) {
  // The prefab has a radius of 1, so the radii in metres serve directly as the scale; the height
  // stays.
  Owner().SetLocalScale({radiusX, Owner().LocalScale().y, radiusZ});
}

bool ElementGroundField::BeginRevealInPlace() {
  if (tracking_) return false;
  revealInPlace_ = true;
  SetFraction(Clamp01(StepReveal(0)));
  ApplyCurrentScale(1);
  return true;
}

void ElementGroundField::Fold() {
  constexpr float linger = 2;  // s
  // Fold can come from the countdown, a lost floor, a newer patch or outside, so a second call
  // must do nothing.
  if (std::exchange(folded_, true)) return;
  Leave();
  OnFold();
  Emotion::HazardPerceptionFeature::Disarm(hazard_);
  if (ropeBola_) ropeBola_->StopRopeBlink();
  ropeBola_ = nullptr;
  ApplyFadeOut(0);
  // Particle renderers stay on, so that what is already in the air can die down during the linger.
  if (HidesMeshesOnFold())
    for (Renderer* renderer : Owner().AllInChildren<Renderer>(Search::IncludeInactive))
      if (!dynamic_cast<ParticleRenderer*>(renderer)) renderer->SetEnabled(false);
  for (Collider* collider : Owner().AllInChildren<Collider>(Search::IncludeInactive)) collider->SetEnabled(false);
  SetEnabled(false);
  LevelFx::LetDieDown(&Owner(), linger);
}

// Called by both Fold and OnDestroy; erasing a patch that has already left does nothing.
void ElementGroundField::Leave() { std::erase(*live, this); }

void ElementGroundField::OnDestroy() {
  Leave();
  OnDisposed();
}

// ---- After a bola that still rolls -----------------------------------------------------------------

void ElementGroundField::BeginTracking(BolaView& bola) {
  if (!source_ || folded_) return;
  if (!TracksBola()) {
    // TryPlace was told to leave the carrier to this call, so a patch that stays put is attached
    // here.
    MovingFloorCarrier::Attach(&Owner(), Owner().Position());
    return;
  }
  if (std::exchange(revealInPlace_, false)) OnRevealCancelled();
  trackElapsed_ = 0;
  tracking_ = true;
  trackBola_ = &bola;
  ReturnToLevel();
}

void ElementGroundField::Follow() {
  constexpr float maxSeconds = 6;
  if (!trackBola_ || trackBola_->IsBaked() || trackElapsed_ >= maxSeconds) return EndTracking();
  const auto spot = TryResolveSpot(*source_, trackBola_->RopeCenter());
  // Over water or a gap it waits at its last spot until the bola is above usable floor again.
  if (!spot) return;
  Owner().SetPosition(spot->at);
  fullX_ = std::max(spot->radiusX, MinRadius);
  fullZ_ = std::max(spot->radiusZ, MinRadius);
}

void ElementGroundField::EndTracking() {
  // Growth goes on from the share reached so far, so the size doesn't jump. trackElapsed_ is kept,
  // as HasTracked relies on it.
  releaseFraction_ = ElementFieldGrowthMath::WhileTracking(startFraction_, trackElapsed_, source_->fieldGrowSeconds);
  sinceRelease_ = 0;
  tracking_ = false;
  trackBola_ = nullptr;
  ReturnToLevel();
  MovingFloorCarrier::Attach(&Owner(), Owner().Position());
}

void ElementGroundField::ReturnToLevel() {
  // Undoes an attachment to a moving floor, which would otherwise carry the patch while it follows
  // the bola.
  if (Owner().Parent() != spawnParent_.get()) Owner().SetParent(spawnParent_.get());
}

// It has fallen or driven off.
bool ElementGroundField::HasLostFloor() const {
  constexpr float least = 0.2f;  // m
  const Vec3 at = Owner().Position();
  const auto floor = FloorBelow(at);
  return !floor || floor->y < at.y - least;
}

// ---- Who stands in it ------------------------------------------------------------------------------

bool ElementGroundField::IsFootOnPatch(Vec3 center, float radiusX, float radiusZ, float tolerance, Vec3 foot) {
  const Vec3 way = foot - center;
  // Measured in shares of the radii, the oval becomes a unit circle. With radii 2 and 1, a foot at
  // 1.2 and 0.6 gives 0.36 + 0.36 and is inside; at 1.2 and 0.9 it gives 1.17 and is outside.
  const Vec2 share{way.x / std::max(radiusX, 0.001f), way.z / std::max(radiusZ, 0.001f)};
  return glm::dot(share, share) <= 1 && std::abs(way.y) <= tolerance;
}

void ElementGroundField::Scan() {
  if (LevelElementInsulation::IsInsulated(this, source_->kind)) return;
  const float tolerance = std::max(source_->fieldFootTolerance, 0.05f);
  for (const auto& person : InLevel::People(*this, Search::Active)) {
    if (!person || person->IsBound() || person->IsWrapHidden()) continue;
    const Vec3 foot = person->GetHitLine().base;
    if (!IsFootOnPatch(Owner().Position(), radiusX_, radiusZ_, tolerance, foot)) continue;
    // Affect runs again on each scan while somebody stays; the set counts them once, and only if
    // it did something.
    if (Affect(*person, foot, eventId_)) touched_.insert(person);
  }
}

}  // namespace Doduva::Bola
