/*
 * Opens a hanging ball once it is wrapped, then lets fire or wind act on its confetti. The prop's
 * cue only notes the frame; OnFrame() opens it in a later one with the element stored by then,
 * while the bound event drops the rope after a short wait. Later bolas reach it through the
 * element hub and count only once it is open. Opening, burning and scattering each happen once,
 * guarded by flags that are never reset.
 */
#include "game/things/Kusudama.h"

#include "engine/base/Random.h"
#include "engine/core/Layers.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/magnet/MagnetAttractor.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/sound/SeManager.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

COMPONENT(Kusudama);

float Kusudama::OpenAngle(float seconds, float maxDegrees) {
  // A cosine that dies away round the end angle. For 80 degrees it first gets there after about
  // 0.17 s, swings past, and is within 0.1 degree of it by 1.2 s.
  return seconds <= 0 ? 0 : (1 - std::exp(-6 * seconds) * std::cos(9 * seconds)) * maxDegrees;
}

float Kusudama::BannerScale(float seconds, float duration) {
  if (seconds <= 0) return 0;
  if (duration <= 1e-4f) return 1;
  const float x = Clamp01(seconds / duration);
  // Eases in and out: a quarter of the way through the time it is at about 0.16, halfway at 0.5.
  return x * x * (3 - 2 * x);
}

void Kusudama::OnCreate() {
  prop_ = Owner().Get<BindableProp>();
  if (Rigidbody* body = prop_->Body()) {
    body->SetKinematic(true);  // until a rope hits it
    // A joint that the object already has is kept.
    if (!Owner().Get<Joint>()) Hang();
  }
  // The halves' closed poses, from which SwingOpen() turns them; its angles are not added up from
  // frame to frame.
  if (leftHalf) leftBase_ = leftHalf->LocalRotation();
  if (rightHalf) rightBase_ = rightHalf->LocalRotation();
  ShowBanner(0);
}

// Struck it swings to and fro below its bar and never falls off.
void Kusudama::Hang() {
  auto& hinge = Owner().Add<HingeJoint>();
  hinge.axis = DirectionOr(hingeAxisLocal, Forward);
  // It swings about the place of the left half's hinge, or about its own origin if there is no
  // left half.
  hinge.SetAnchor(leftHalf ? Owner().PointToLocal(leftHalf->Position()) : Zero);
}

void Kusudama::OnEnable() {
  ElementFieldHub::Register(this);
  prop_->BindReactionEvent.Add(this, [this](IBindable&) { cueFrame_ = Time::Frame(); });
  prop_->BoundEvent().Add(this, [this](IBindable&) { After(0.05f, [this] { DropRope(); }); });  // it hangs by then
}

void Kusudama::OnDisable() {
  ElementFieldHub::Unregister(this);
  // The prop may be gone already when both are torn down.
  if (!prop_) return;
  prop_->BindReactionEvent.Remove(this);
  prop_->BoundEvent().Remove(this);
}

// ---- It opens ------------------------------------------------------------------------------------

void Kusudama::OnElementBindReaction(const Element& element, Vec3) {
  // Held until Open() takes it; the cue alone does not say which element the bola carries.
  if (IsActiveAndEnabled()) wrapElement_ = element;
}

// One frame after the cue: what the bola carries is told in between.
void Kusudama::OnFrame() {
  if (cueFrame_ < 0 || Time::Frame() <= cueFrame_) return;
  // Cleared so that one cue opens it once. A cue in frame 100 is acted on from frame 101.
  cueFrame_ = -1;
  Open(std::exchange(wrapElement_, nullptr));
}

void Kusudama::Open(const Element& element) {
  if (std::exchange(opened_, true)) return;
  Start(SwingOpen());
  if (confetti) confetti->Play();
  for (const auto& clip : openSe) SeManager::Instance().PlayVaried(clip, 1, 0.95f, 1.08f);
  // The delays let some confetti come out first, since both reactions change only the flakes that
  // exist at that moment.
  ReactTo(element, 0.35f, 0.2f);
}

// Nothing is left that a rope could hold on to.
void Kusudama::DropRope() {
  prop_->ExcludeFromWrapTargeting();
  SceneObject& anchor = *prop_->AttachRoot();
  std::optional<Bounds> coils;
  bool isMagnet = false;
  for (const BolaView* bola : anchor.AllInChildren<BolaView>()) {
    const Bounds coil = bola->Rope()->WorldBounds();
    // Starts from the first coil, as an empty box at the origin would stretch the bounds there.
    if (!coils) coils = coil;
    coils->Include(coil);
    isMagnet = isMagnet || bola->Owner().Get<MagnetAttractor>();
  }
  // Without a rope there is nothing to let fall, though the prop stays excluded from now on.
  if (!coils) return;
  auto& rope = *new SceneObject(Owner().Name() + "_Rope", Owner().Parent());
  rope.SetPosition(coils->center);
  // Goes through a copy, because each SetParent() changes the list of children.
  for (SceneObject* part : std::vector(anchor.Children())) part->SetParent(&rope);
  auto& box = rope.Add<BoxCollider>();
  box.SetSize(coils->Size() * 0.7f);
  // The new box begins where the ball's own colliders are; if they collided, the two would be
  // thrown apart.
  for (Collider* shell : Owner().AllInChildren<Collider>()) Physics::IgnorePair(box, *shell);
  if (isMagnet)  // they would carry it off with them, and it would draw them after it
    for (const auto& person : InLevel::People(*this)) GimmickVehicleKit::PassThrough(rope, person->Owner());
  rope.Add<Rigidbody>().SetAngularDamping(2);
  if (const int debris = Layers::Named("Debris"); debris >= 0) rope.SetLayer(debris);
}

void Kusudama::ShowBanner(float share) const {
  if (!banner) return;
  const Vec3 scale = banner->LocalScale();
  banner->SetLocalScale({scale.x, share, scale.z});
}

Routine Kusudama::SwingOpen() {
  // The banner may be done sooner, after 0.82 s by default, but the halves need about 1.2 s to
  // settle.
  const float total = std::max(bannerDelay + bannerSeconds, 1.2f);
  const Vec3 axis = DirectionOr(hingeAxisLocal, Forward);
  for (float t = 0; t < total;) {
    t += Time::Delta();
    const float angle = OpenAngle(t, openDegrees);
    if (leftHalf) leftHalf->SetLocalRotation(leftBase_ * AngleAxis(angle, axis));
    // The opposite angle, so that the halves part.
    if (rightHalf) rightHalf->SetLocalRotation(rightBase_ * AngleAxis(-angle, axis));
    ShowBanner(BannerScale(t - bannerDelay, bannerSeconds));
    co_await NextFrame();
  }
}

// ---- The confetti --------------------------------------------------------------------------------

void Kusudama::OnElementBindReaction(BolaView& bola, Vec3 point, const Element& element) {
  ReactNear(bola, point, element);
}
void Kusudama::OnElementLanded(BolaView& bola, Vec3 point, const Element& element) { ReactNear(bola, point, element); }

void Kusudama::ReactNear(BolaView& bola, Vec3 point, const Element& element) {
  if (!opened_ || !element) return;
  if (element->kind != BolaElementKind::Fire && element->kind != BolaElementKind::Wind) return;
  const Vec3 middle = (ball ? *ball : Owner()).Position();
  if (FlatDistance(middle, point) > reactRadius) return;
  // Claimed last: a bola out of reach or of another kind does not use up its shot here.
  if (GimmickVehicleKit::TryClaimShot(handledShotId_, bola.ShotId())) ReactTo(element, 0, 0);
}

void Kusudama::ReactTo(const Element& element, float fireDelay, float windDelay) {
  if (!element || !confetti) return;
  // Flagged when the routine starts, not when its delay is over, so a second fire during the wait
  // starts nothing. Without confetti the flags stay as they are.
  if (element->kind == BolaElementKind::Fire && !std::exchange(burned_, true)) Start(BurnConfetti(element, fireDelay));
  if (element->kind == BolaElementKind::Wind && !std::exchange(scattered_, true)) Start(ScatterConfetti(windDelay));
}

// Takes the element by value: the routine lives on after the caller's reference has gone.
Routine Kusudama::BurnConfetti(Element element, float delay) {
  constexpr float burnSeconds = 0.6f, fxSeconds = 1.6f;
  constexpr int fires = 3;
  if (delay > 0) co_await Seconds(delay);
  if (!confetti) co_return;
  for (Particle& flake : confetti->particles) flake.startColor = Lerp(burnColorA, burnColorB, Random::Value());
  for (int i = 0; i < fires && confetti->Count() > 0; ++i) {
    const auto at = static_cast<std::size_t>(Random::Range(0, confetti->Count()));
    LevelFx::Spawn(element->burn.burnFxPrefab.get(), confetti->particles[at].position, burnFxScale, fxSeconds);
  }
  co_await Seconds(burnSeconds);
  // Looked at again after each wait, as the confetti may have been destroyed meanwhile.
  if (!confetti) co_return;
  for (Particle& flake : confetti->particles) {
    flake.startColor = ashColor;
    flake.startSize *= 0.7f;
    // Only ever shortens a life: a flake of age 1 s ends between 2.4 and 3.2 s, or sooner if it
    // was due to.
    flake.lifetime = std::min(flake.lifetime, flake.age + 1.4f + 0.8f * Random::Value());
  }
}

Routine Kusudama::ScatterConfetti(float delay) {
  constexpr float freeSeconds = 1.6f;  // that nothing slows them
  if (delay > 0) co_await Seconds(delay);
  if (!confetti) co_return;
  auto& air = confetti->overLife;
  // Both brakes are off while the gust lasts and get their old values back below.
  const float limit = std::exchange(air.limitSpeed, 0.0f), drag = std::exchange(air.drag, 0.0f);
  for (Particle& flake : confetti->particles) {
    const Vec2 way = Normalize(Random::InUnitCircle());
    const float speed = Random::Range(scatterSpeedMin, scatterSpeedMax), lift = Random::Range(1.5f, 3.0f);
    // Half as much along Z as along X: at 6 m/s a flake gains at most 3 m/s that way. The push
    // adds to the speed it has.
    flake.velocity += Vec3(way.x * speed, lift, way.y * 0.5f * speed);
    flake.lifetime += 2;
  }
  co_await Seconds(freeSeconds);
  if (!confetti) co_return;
  confetti->overLife.limitSpeed = limit;
  confetti->overLife.drag = drag;
}

}  // namespace Doduva::Bola
