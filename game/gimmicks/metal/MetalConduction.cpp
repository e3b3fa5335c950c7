/*
 * Lets heat, frost and a magnetic pull spread over a metal box from the point where a bola struck
 * it. React finds that point on the top face and starts the matching effect; heat and frost quench
 * each other, while the magnet runs beside them. Radius and intensity are worked out from the
 * current time and the settings' pace whenever they are asked for. OnFrame scans about ten times a
 * second for people to burn, trip or pull, and hands the same values to an overlay in each frame
 * while something is active.
 */
#include "game/gimmicks/metal/MetalConduction.h"

#include <fmt/format.h>

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/metal/ConductiveSurface.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/people/feelings/HazardPerceptionFeature.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

ASSET(MetalConductionSettings);
COMPONENT(MetalConduction);

using Bola::BolaElementKind;
using Bola::ElementReactionApplier;
using Emotion::HazardPerceptionFeature;

namespace {

constexpr float StrikeMargin = 0.9f, StrikeUp = 2.4f, StrikeDown = 0.6f;  // m: a bola's middle is high over its rope
constexpr float ContactMargin = 0.5f, ContactBand = 0.6f;                 // m beside it, and above or below its top
constexpr float EffectThreshold = 0.35f;  // of the intensity: what glows less burns nobody
constexpr float ScanInterval = 0.1f;      // s

// Begins anew from another point.
void Restart(MetalSpread& spread, MetalSpread& before, Vec3 source, float reach, const MetalSpread::Pace& pace) {
  // The old spread is copied before Start overwrites it, and fades out where it was while the new
  // one grows. The copy is only drawn: Burn and Slip look at the new one alone.
  before = spread;
  before.Quench(Time::Now(), pace);
  spread.Start(source, reach, Time::Now());
}

}  // namespace

bool MetalConduction::FeatureOn() const { return FeatureKeys::IsOnFor(LevelFeatureKeys::MetalConduction, this); }
float MetalConduction::HeatRadius() const { return heat_.Radius(Time::Now(), settings->Pace()); }
float MetalConduction::HeatIntensity() const { return heat_.Intensity(Time::Now(), settings->Pace()); }
float MetalConduction::FrostRadius() const { return frost_.Radius(Time::Now(), settings->Pace()); }
float MetalConduction::FrostIntensity() const { return frost_.Intensity(Time::Now(), settings->Pace()); }
Pose MetalConduction::Frame() const { return {Owner().Position() + boxCenter, AngleAxis(boxYawDegrees, Up)}; }

void MetalConduction::OnCreate() {
  // The rest of the code reads settings unchecked, so a missing one is replaced by defaults here.
  if (settings) return;
  Log::Warning(fmt::format("[MetalConduction] {}: settings が無い＝既定値で動く（調整盤から触れない）", Owner().Name()),
               this);
  settings = std::make_shared<MetalConductionSettings>();
}

void MetalConduction::OnEnable() { Bola::ElementFieldHub::Register(this); }

void MetalConduction::OnDisable() {
  Bola::ElementFieldHub::Unregister(this);
  // All three effects are ended here, not left for Scan to run out, and pending slips go with the
  // frost.
  magnet_.End();
  CoolDown();
  frost_.End();
  slips_.Clear();
  HideOverlay();
}

// ---- What strikes it -----------------------------------------------------------------------------

void MetalConduction::React(Bola::BolaView& bola, Vec3 point, const Element& element) {
  if (!FeatureOn()) return;
  const Pose frame = Frame();
  const Vec3 half = glm::abs(boxSize) * 0.5f, at = frame.ToLocal(point);
  if (!ConductiveSurface::Expand({Zero, half}, StrikeMargin, StrikeUp, StrikeDown).Contains(at)) return;
  // The bola may be beside or high over the metal, so its point is moved to the nearest place on
  // the top face.
  const Vec3 onTop = {std::clamp(at.x, -half.x, half.x), half.y, std::clamp(at.z, -half.z, half.z)};
  const Vec3 source = frame.ToWorld(onTop);
  // From a source at x = 1, z = -3 on a box with half sizes 2 and 5, the farthest corner is 3 m
  // and 8 m away, about 8.5 m in all. Taking absolute values makes this hold for all four corners.
  const float reach = Length(Flat(half + glm::abs(onTop)));  // its farthest corner

  // Fire and ice begin anew at each report, but a magnet has to claim the shot first, so that one
  // throw doesn't restart its own pull. Other kinds leave without showing the overlay.
  if (element->kind == BolaElementKind::Fire)
    StartHeat(source, reach, element);
  else if (element->kind == BolaElementKind::Ice)
    StartFrost(source, reach, element);
  else if (element->kind != BolaElementKind::Magnet)
    return;
  else if (GimmickVehicleKit::TryClaimShot(handledShotId_, bola.ShotId()))
    StartMagnet(source, element);
  else
    return;
  ShowOverlay();
}

void MetalConduction::StartHeat(Vec3 source, float reach, const Element& fire) {
  Restart(heat_, heatBefore_, source, reach, settings->Pace());
  heatElement_ = fire;
  // With a new event and an empty list, this fire can burn people whom an earlier one has burned
  // already.
  heatEventId_ = ElementReactionApplier::ClaimFieldEventId();
  burned_.clear();
  frost_.Quench(Time::Now(), settings->Pace());
  if (!HazardPerceptionFeature::ResolveOn(this)) return;
  // While a hazard is armed, more fire only sets off a burst at the new source.
  if (hazard_)
    HazardPerceptionFeature::Burst(source);
  else
    hazard_ = HazardPerceptionFeature::Arm(&Owner(), source);
}

void MetalConduction::StartFrost(Vec3 source, float reach, const Element& ice) {
  Restart(frost_, frostBefore_, source, reach, settings->Pace());
  frostElement_ = ice;
  slips_.Clear();
  // The heat is left to fade, not ended: its hazard and the list of the burned stay until Scan
  // finds it over and calls CoolDown.
  heat_.Quench(Time::Now(), settings->Pace());
}

void MetalConduction::StartMagnet(Vec3 source, const Element& magnet) {
  magnetCenter_ = source;
  // Reads the member when asked, so the pull follows magnetCenter_ if another strike moves it.
  magnet_.Begin({.center = [this] { return magnetCenter_; },
                 .element = magnet,
                 .seconds = settings->magnetSeconds,
                 .radius = settings->pullRadius});
}

void MetalConduction::CoolDown() {
  heat_.End();
  burned_.clear();
  HazardPerceptionFeature::Disarm(hazard_);
}

// ---- Who stands on it ----------------------------------------------------------------------------

void MetalConduction::OnFrame() {
  // With nothing active there is neither a scan nor an update of the overlay, so idle metal costs
  // hardly anything.
  if (!heat_.IsOn() && !frost_.IsOn() && !magnet_.IsActive()) return HideOverlay();
  if (Time::Now() >= nextScanTime_) {
    nextScanTime_ = Time::Now() + ScanInterval;
    Scan();
  }
  UpdateOverlay();
}

void MetalConduction::Scan() {
  const float now = Time::Now();
  // Spent effects are ended before anybody is looked at, which also disarms the hazard and clears
  // the slips in time.
  if (heat_.IsOn() && heat_.IsOver(now, settings->Pace())) CoolDown();
  if (frost_.IsOn() && frost_.IsOver(now, settings->Pace())) {
    frost_.End();
    slips_.Clear();
  }
  const People people = InLevel::People(*this);
  // Heat and frost are shown at lower intensities as well, but touch people only from the
  // threshold on. The magnet is scanned regardless of it.
  if (HeatIntensity() >= EffectThreshold) Burn(people);
  if (FrostIntensity() >= EffectThreshold) Slip(people);
  magnet_.Scan(people);
}

bool MetalConduction::Reaches(const MetalSpread& spread, Vec3 foot) const {
  const Bounds box{Zero, glm::abs(boxSize) * 0.5f};
  // Two tests, both needed: the foot has to be on the top of this box, in its turned frame, and
  // the spread must have come that far. With a radius of 3 m, somebody 4 m from the source is
  // reached only once it has grown.
  return ConductiveSurface::TopBand(box, ContactMargin, ContactBand).Contains(Frame().ToLocal(foot)) &&
         FlatDistance(foot, spread.Source()) <= spread.Radius(Time::Now(), settings->Pace());
}

void MetalConduction::Burn(const People& people) {
  for (const auto& person : people) {
    // Each person burns once per fire. Those who are bound or out of reach are not entered in the
    // list, so a later scan can still burn them.
    if (!person->Owner().IsActiveInScene() || person->IsBound() || burned_.contains(person)) continue;
    const Bola::Sim::CylinderSurface body = person->GetHitSurface();
    if (!Reaches(heat_, body.basePoint)) continue;
    ElementReactionApplier::EnsureBurn(person.get(), heatElement_, body.AxisPointAt(body.height / 2), false,
                                       heatEventId_, true);
    burned_.insert(person);
    ++burnedCount_;
  }
}

void MetalConduction::Slip(const People& people) {
  constexpr float firstDelayMin = 0.15f, firstDelayMax = 0.6f, intervalMin = 1.5f, intervalMax = 3;  // s
  // The first slip comes 0.15 to 0.6 s after the start, later ones 1.5 to 3 s apart. Slip reads
  // frostElement_ unchecked and counts on Scan to call it only while there is frost, which
  // StartFrost begins together with that element.
  trippedCount_ += slips_.Step(people, [this](Vec3 foot) { return Reaches(frost_, foot); },
                               {firstDelayMin, firstDelayMax, intervalMin, intervalMax, frostElement_->slipDownSeconds,
                                frostElement_->slipFootKickSpeed});
}

// ---- How it looks --------------------------------------------------------------------------------

void MetalConduction::ShowOverlay() {
  // Built at the first strike and then only switched on and off.
  if (overlay_) return overlay_->Owner().SetActive(true);
  if (!overlayMaterial) return;
  constexpr float lift = 0.03f;  // m over the metal
  const Vec3 size = glm::abs(boxSize), parent = glm::max(glm::abs(Owner().Scale()), Vec3(1e-4f));
  auto& object = *new SceneObject("MetalConductionOverlay", &Owner());
  object.SetLayer(Owner().Layer());
  object.SetPosition(Frame().ToWorld({0, size.y / 2 + lift, 0}));
  object.SetRotation(Euler(90, boxYawDegrees, 0));
  // The quad is tipped by 90° to lie flat, so its local y runs along the box's z. Dividing by the
  // parent's scale cancels it: 4 m under a parent scaled by 2 needs a local 2.
  object.SetLocalScale({size.x / parent.x, size.z / parent.z, 1 / parent.y});
  auto& picture = object.Add<MeshRenderer>();
  picture.mesh = Mesh::Quad();
  picture.materials = {overlayMaterial};
  picture.castShadows = picture.receiveShadows = false;
  overlay_ = &picture;
}

void MetalConduction::UpdateOverlay() {
  // Without an overlay material there is no picture to update; the effects work all the same.
  if (!overlay_) return;
  // Starts from the block in use, so that properties not set below keep their values.
  PropertyBlock block = overlay_->Block();
  const auto packed = [this](const MetalSpread& spread) {
    const float now = Time::Now();
    const Vec3 source = spread.Source();
    // Packs a fading spread into one vector: x and z of its source, then radius and intensity. The
    // height is dropped.
    return Vec4(source.x, source.z, spread.Radius(now, settings->Pace()), spread.Intensity(now, settings->Pace()));
  };
  block.SetVector("_HeatBefore", packed(heatBefore_));
  block.SetVector("_FrostBefore", packed(frostBefore_));
  block.SetVector("_HeatSource", Vec4(heat_.Source(), 0));
  block.SetFloat("_HeatRadius", HeatRadius());
  block.SetFloat("_HeatIntensity", HeatIntensity());
  block.SetVector("_FrostSource", Vec4(frost_.Source(), 0));
  block.SetFloat("_FrostRadius", FrostRadius());
  block.SetFloat("_FrostIntensity", FrostIntensity());
  block.SetVector("_MagnetCenter", Vec4(magnetCenter_, 0));
  block.SetFloat("_MagnetPhase", magnet_.Phase());
  block.SetFloat("_MagnetRadius", settings->pullRadius);
  overlay_->SetBlock(std::move(block));
}

void MetalConduction::HideOverlay() {
  // Kept for the next strike, when ShowOverlay switches it on again.
  if (overlay_) overlay_->Owner().SetActive(false);
}

}  // namespace Doduva
