/*
 * Keeps somebody hidden in a box until something reaches it, then burns, soaks, blows away or pops
 * the box. OnStart holds him and sets his pose; Reveal undoes both. Strikes, ropes in flight,
 * elements nearby and his own binding become a reaction with a direction, and ReactWith moves
 * state_ on and begins the ending. Blow and Pop throw the rigid body through Launch; Burn and Soak
 * are routines that squash and tint the visual. With a feature arm one strike also sets off boxes
 * around it, and isNext_ marks those already due.
 */
#include "game/gimmicks/hiding/CardboardHideBox.h"

#include "engine/base/Random.h"
#include "engine/core/Layers.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/hiding/CardboardMultiPopFeature.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

COMPONENT(CardboardHideBox);

namespace {
constexpr const char* Paint = "_BaseColor";
constexpr float FxSeconds = 3;
constexpr ActiveRagdoll::PoseIndex UprightPose = "Wait";  // the only way to stand that fits in
}  // namespace

// ---- A hiding place ------------------------------------------------------------------------------

void CardboardHideBox::OnCreate() {
  if (!visual && !Owner().Children().empty()) visual = Owner().Children().front();
  // Collapse scales from this size each time, so its steps don't multiply up.
  if (visual) fullSize_ = visual->LocalScale();
  for (Renderer* renderer : Owner().AllInChildren<Renderer>(Search::IncludeInactive)) {
    if (dynamic_cast<ParticleRenderer*>(renderer)) continue;
    const auto material = renderer->FirstMaterial();
    // The colour that Tint multiplies. White, for a part without that property, leaves the bare
    // tint.
    parts_.push_back({renderer, material && material->Has(Paint) ? material->GetColor(Paint) : Color::White});
  }
}

void CardboardHideBox::OnEnable() {
  Bola::ElementFieldHub::Register(this);
  Bola::BolaView::Flew->Add(this, [this](Bola::BolaView& bola, Vec3, Vec3 middle) { FeelRope(bola, middle); });
  if (hider) hider->BindStartedDetailEvent.Add(this, [this](Vec3, Vec3 velocity) { React(Reaction::Pop, velocity); });
}

void CardboardHideBox::OnDisable() {
  Bola::ElementFieldHub::Unregister(this);
  Bola::BolaView::Flew->Remove(this);
  if (hider) hider->BindStartedDetailEvent.Remove(this);
}

void CardboardHideBox::OnStart() {
  if (!hider || !IsHiding()) return;
  hider->Hold(*this, Bola::BodyHold::Hidden());
  GimmickVehicleKit::PassThrough(Owner(), hider->Owner());
  // Where the box stands from his body, level only, so that following him keeps the same gap.
  followOffset_ = Flat(Owner().Position() - GimmickRagdoll::BodyPoint(hider.get()));
  GimmickRagdoll::ApplyPose(hider.get(), UprightPose);  // whatever he feels in there
}

void CardboardHideBox::OnPhysicsStep() {
  if (!IsHiding() || !followHider || !hider) return;
  const Vec3 at = GimmickRagdoll::BodyPoint(hider.get()) + followOffset_;
  // Just x and z follow him; the height stays the box's own, whatever his body does inside.
  Owner().Get<Rigidbody>()->MoveTo({at.x, Owner().Get<Rigidbody>()->Position().y, at.z});
}

void CardboardHideBox::Reveal() {
  if (!hider) return;
  hider->LetGo(*this);
  GimmickRagdoll::ClearPose(hider.get());
}

// ---- What reaches it -----------------------------------------------------------------------------

CardboardHideBox::Reaction CardboardHideBox::ReactionFor(const Bola::BolaElementDefinition* element) {
  using enum Bola::BolaElementKind;
  // No element at all counts as None and pops the box, like any kind without a case here.
  switch (element ? element->kind : None) {
    case Fire:
      return Reaction::Burn;
    case Water:
      return Reaction::Soak;
    case Wind:
      return Reaction::Blow;
    default:
      return Reaction::Pop;
  }
}

void CardboardHideBox::OnBolaObstacleHit(const Strike& strike) {
  const Element element = strike.bola ? strike.bola->Element() : nullptr;
  const FeatureArm arm = CardboardMultiPopFeature::ResolveArm(this);
  // Without an arm the strike concerns this box alone.
  if (arm == FeatureArm::None) return React(ReactionFor(element.get()), strike.direction, element);
  const float reach = CardboardMultiPopFeature::Reach(strike.bola);
  const int popped = PopAround(arm, strike.point, strike.direction, element, reach);
  Log::Info(fmt::format("[CardboardMultiPop] arm={} reach={:.2f} popped={} hit={}", arm == FeatureArm::A ? "A" : "B",
                        reach, popped, Owner().Name()),
            this);
}

// Returns how many boxes were set off, with those that still wait for their delay. The struck box
// goes first, at once and at full speed; the others get direction, speed and delay from PushOf.
int CardboardHideBox::PopAround(FeatureArm arm, Vec3 point, Vec3 direction, const Element& element, float reach) {
  using Feature = CardboardMultiPopFeature;
  const Reaction reaction = ReactionFor(element.get());
  int count = 0;
  if (IsHiding() && !isNext_) {
    const auto* box = Owner().Get<BoxCollider>();
    const Vec3 centre = box ? box->WorldBounds().center : Owner().Position();
    // In the level's units: a size of 1.2 at a scale of −2 gives 1.2. The absolute value keeps a
    // mirrored box from having a negative width.
    const float halfWidth = box ? box->Size().x * 0.5f * std::abs(Owner().Scale().x) : 0.5f;
    ReactWith(reaction, Feature::HitAimDirection(direction, point, centre, halfWidth), element, 1,
              Feature::KeyedAwaySpeed);
    ++count;
  }
  for (const auto& other : InLevel::All<CardboardHideBox>(*this, Search::Active)) {
    if (!other->IsActiveAndEnabled() || !other->IsHiding() || other->isNext_) continue;
    if (FlatDistance(point, other->Owner().Position()) > reach) continue;
    const Feature::Push push = Feature::PushOf(arm, direction, point, other->Owner().Position(), reach);
    // Holds copies, because with a delay it runs after this loop and its references are gone.
    const auto react = [box = other.get(), reaction, push, element] {
      box->ReactWith(reaction, push.direction, element, push.speedScale, Feature::KeyedAwaySpeed);
    };
    // Marked before the wait, so that another strike in the meantime doesn't count the box again.
    // ReactWith doesn't look at the mark, or the delayed call would be turned away too.
    other->isNext_ = true;
    if (push.delay > 0)
      other->After(push.delay, react);
    else
      react();
    ++count;
  }
  return count;
}

void CardboardHideBox::Reach(Vec3 point, const Element& element) {
  const Reaction reaction = ReactionFor(element.get());
  const Vec3 at = Owner().Position();
  // From a distance just fire, water and wind work; whatever would pop the box has to strike it.
  // The push points away from where the element landed.
  if (reaction != Reaction::Pop && FlatDistance(at, point) <= elementReach) React(reaction, at - point, element);
}

// Only once the bola's middle is past it: one that strikes it bounces off, and tells it so.
void CardboardHideBox::FeelRope(Bola::BolaView& bola, Vec3 middle) {
  const auto* box = Owner().Get<BoxCollider>();
  if (!box || !IsHiding() || isNext_) return;
  const auto isInside = [&](Vec3 point) { return box->ClosestPoint(point) == point; };
  // Remembers the shot, not the moment: the rope may be out of the box again by the time the
  // bola's middle gets past. Another shot has to enter for itself.
  if (std::ranges::any_of(bola.Sim()->Rope().cur, isInside)) ropeInside_ = bola.ShotId();
  const Vec3 centre = box->WorldBounds().center, velocity = bola.Sim()->FlightVelocity();
  // Negative while the middle is still on the near side of the box's centre.
  if (ropeInside_ != bola.ShotId() || Dot(middle - centre, velocity) < 0) return;
  // Passed on as an ordinary strike, so elements and feature arms apply here as well.
  OnBolaObstacleHit({centre, Normalize(velocity), bola.Element().get(), Length(velocity), &bola});
}

// ---- What becomes of it --------------------------------------------------------------------------

Vec3 CardboardHideBox::AwayDirection(Vec3 direction, Vec3 cameraForward) {
  // A direction without a level part falls back to the camera's, and that one to Forward.
  const Vec3 into = DirectionOr(Flat(cameraForward), Forward), way = DirectionOr(Flat(direction), into);
  const float ahead = Dot(way, into);
  // Turns round the part that comes towards the camera and keeps the sideways one: with the camera
  // along z, (0.6, 0, −0.8) becomes (0.6, 0, 0.8).
  return ahead < 0 ? way - into * (2 * ahead) : way;
}

void CardboardHideBox::ReactWith(Reaction reaction, Vec3 direction, const Element& element, float speedScale,
                                 float awaySpeed) {
  // A delayed push may arrive after something else has already ended the hiding.
  if (!IsHiding()) return;
  const Camera* camera = Camera::Main();
  const Vec3 away = AwayDirection(direction, camera ? camera->Owner().Forward() : Forward);
  // Taken before anything tips the box; Collapse leans from this rotation.
  if (visual) upright_ = visual->Rotation();
  // A burning box keeps him until it has burnt down, and Burn reveals him itself.
  if (reaction != Reaction::Burn) Reveal();
  switch (reaction) {
    case Reaction::Burn:
      state_ = HideState::Burning;
      Start(Burn(element));
      return;
    case Reaction::Soak:
      state_ = HideState::Soaked;
      Start(Soak(away));
      return;
    case Reaction::Blow:
      state_ = HideState::Blown;
      Launch((away * blowSpeed + Up * blowUpSpeed) * speedScale, away, blowSpinDeg);
      LevelFx::Spawn(blowFx.get(), Owner().Position() + Up * 0.8f, 1, FxSeconds);
      return;
    case Reaction::Pop:
      state_ = HideState::Popped;
      const Vec3 aside = Cross(Up, away) * Random::Range(-popSideSpeed, popSideSpeed);
      Launch((aside + away * awaySpeed + Up * popUpSpeed) * speedScale, away, popSpinDeg);
  }
}

void CardboardHideBox::BecomeDebris() {
  // A layer name that isn't found gives a negative number, and the box stays on its layer.
  if (const int debris = Layers::Named(debrisLayerName); debris >= 0) Owner().SetLayerInChildren(debris);
}

// End over end, never twice the same.
void CardboardHideBox::Launch(Vec3 velocity, Vec3 away, float spinDeg) {
  BecomeDebris();
  auto& body = *Owner().Get<Rigidbody>();
  body.SetMass(boxMass);
  GimmickVehicleKit::MakeDynamic(&body, velocity);
  const float over = (Random::Value() < 0.5f ? -1.0f : 1.0f) * Random::Range(0.55f, 1.15f);
  // Level and across the flight, turned by up to 45° either way: this makes it tumble along its
  // path.
  const Vec3 axis = AngleAxis(Random::Range(-45, 45), Up) * Cross(Up, away);
  const Vec3 spin = axis * over + away * Random::Range(-0.4f, 0.4f) + Up * Random::Range(-0.3f, 0.3f);
  // Raised before the spin is set, since the body's limit would cut it down. A higher limit that
  // it already has stays.
  body.SetMaxAngularSpeed(std::max(body.MaxAngularSpeed(), Length(spin) * spinDeg * DegToRad));
  body.SetAngularVelocity(spin * (spinDeg * DegToRad));
}

// Takes the element by value: the routine goes on over many frames, when a reference from the
// caller may be gone.
Routine CardboardHideBox::Burn(Element element) {
  constexpr float sinksFrom = 0.45f, burntSpread = 1.1f;  // of the time; of its size
  if (burnFire) burnFire->SetActive(true);
  BecomeDebris();
  bool caught = false;
  const float begun = Time::Now();
  for (float t = 0; t < 1; t = (Time::Now() - begun) / std::max(burnSeconds, 0.1f)) {
    // hiderIgniteAt is a share of the burning time, and he is lit once. At 1 or more he never is,
    // as the loop ends before.
    if (t >= hiderIgniteAt && !std::exchange(caught, true)) IgniteHider(element);
    Tint(Lerp(Color::White, charTint, 1.4f * t));
    const float sunk = Clamp01((t - sinksFrom) / (1 - sinksFrom));
    // Full height until 0.45 of the time, then faster and faster: at 0.725 sunk is 0.5, a quarter
    // of the way to burntHeight.
    Collapse(Lerp(1, burntHeight, sunk * sunk), 1);
    co_await NextFrame();
  }
  // The loop leaves without drawing t = 1, so the final look is set here.
  Tint(charTint);
  Collapse(burntHeight, burntSpread);
  if (auto* box = Owner().Get<BoxCollider>()) box->SetEnabled(false);
  Reveal();
  LevelFx::Spawn(ashFx.get(), Owner().Position() + Up * 0.4f, 1.2f, FxSeconds);
  co_await Seconds(fireLingerSeconds);
  if (burnFire) burnFire->SetActive(false);
}

void CardboardHideBox::IgniteHider(const Element& element) const {
  if (!hider || !element || hider->IsBound()) return;
  // Frees him from the upright pose only; he stays held until Reveal.
  GimmickRagdoll::ClearPose(hider.get());
  Bola::ElementReactionApplier::EnsureBurn(hider.get(), element, GimmickRagdoll::BodyPoint(hider.get()), false,
                                           Bola::ElementReactionApplier::ClaimFieldEventId(), false);
}

Routine CardboardHideBox::Soak(Vec3 away) {
  BecomeDebris();
  LevelFx::Spawn(soakFx.get(), Owner().Position() + Up * 1.2f, 1.2f, FxSeconds);
  if (auto* box = Owner().Get<BoxCollider>()) box->SetEnabled(false);
  const Vec3 leanAxis = Cross(Up, AngleAxis(Random::Range(-50, 50), Up) * away);
  const float leanDeg = soggyLeanDeg * Random::Range(0.6f, 1.0f);
  const float begun = Time::Now();
  for (float t = 0; t < 1;) {
    // Moved on before drawing and capped at 1, so the last pass shows the final state and nothing
    // is left to set after the loop.
    t = std::min((Time::Now() - begun) / std::max(soakSeconds, 0.1f), 1.0f);
    Tint(Lerp(Color::White, wetTint, 2.5f * t));
    // Height goes with the square of the time, spread and lean evenly: half-way through, a quarter
    // of the sinking is done but half of the rest.
    Collapse(Lerp(1, soggyHeight, t * t), Lerp(1, soggySpread, t), leanAxis, leanDeg * t);
    co_await NextFrame();
  }
}

void CardboardHideBox::Tint(Color tint) const {
  for (const Part& part : parts_) {
    if (!part.renderer) continue;
    PropertyBlock block = part.renderer->Block();
    // Starts from the stored colour each time, so tints don't pile up from frame to frame. The
    // block leaves the material itself unchanged.
    block.SetColor(Paint, part.color * tint);
    part.renderer->SetBlock(std::move(block));
  }
}

void CardboardHideBox::Collapse(float height, float spread, Vec3 leanAxis, float leanDeg) {
  if (!visual) return;
  visual->SetLocalScale(fullSize_ * Vec3(spread, height, spread));
  visual->SetRotation(AngleAxis(leanDeg, leanAxis) * upright_);
}

}  // namespace Doduva
