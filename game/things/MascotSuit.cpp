/*
 * Turns binds and elements into lasting changes on a ragdoll in costume. OnEnable hooks the bind
 * events and the element hub; the start of a bind leaves a velocity behind, and the reaction reads
 * it to choose where the head flies. Elements from both sources end in ReactTo, while a burn on
 * the body itself is found by polling in OnFrame. Three flags order it: soaked shuts out later
 * elements, scorched stops a second scorch, and head off lets the head go once. Renderers are
 * gathered in OnCreate, so fur swaps reach what hung below the owner then.
 */
#include "game/things/MascotSuit.h"

#include <array>

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/levels/LevelFx.h"
#include "game/people/body/ActiveRagdollBuilder.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/face/Face.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/head/RagdollDebrisLauncher.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/sound/SeManager.h"

namespace Doduva::Bola {

COMPONENT(MascotSuit);

using ActiveRagdoll::ActiveRagdollBuilder;
using ActiveRagdoll::ActiveRagdollController;

namespace {
void SetActive(const Ref<SceneObject>& part, bool active) {
  if (part) part->SetActive(active);
}
}  // namespace

void MascotSuit::OnCreate() {
  bindable_ = Owner().Get<RagdollBindable>();
  walker_ = Owner().Get<ActiveRagdoll::RagdollWalker>();
  // Inactive ones count too, so a part that is switched off now still has the right fur when it
  // appears. Particle renderers stay out and keep their materials.
  for (Renderer* renderer : Owner().AllInChildren<Renderer>(Search::IncludeInactive))
    if (!dynamic_cast<ParticleRenderer*>(renderer)) renderers_.emplace_back(renderer);
  if (faceRenderers.empty()) FindFace();
  // Without a head nothing covers the face, and PopHead would return before it could show it
  // again.
  if (head) ShowFace(false);
}

// The head rides on the body; smoke and drips follow the hips.
void MascotSuit::OnStart() {
  if (!head) return;
  const auto* controller = Owner().Get<ActiveRagdollController>();
  // No controller or no physicsRoot gives empty bones, which end in the same warning as bones that
  // can't be resolved.
  const auto bones = controller && controller->physicsRoot
                         ? ActiveRagdollBuilder::TryResolveKeyBones(controller->physicsRoot.get())
                         : ActiveRagdollBuilder::KeyBones{};
  if (!bones) {
    Log::Warning(fmt::format("[MascotSuit] {}: Head ボーンを解決できず頭を付けられない", Owner().Name()), this);
    return;
  }
  // A head already placed below the head bone keeps its own parent.
  if (!head->IsBelow(*bones.head)) head->SetParent(bones.head);
  // An effect that hangs below the costume's head stays there; the others go to the hips.
  for (const auto& effect : {scorchSmoke, soakDrip})
    if (effect && !effect->IsBelow(*head)) effect->SetParent(bones.hips);
}

void MascotSuit::OnEnable() {
  ElementFieldHub::Register(this);
  // Just stored here: HeadWay needs it once the reaction comes, and that event brings no velocity
  // to PopHead.
  bindable_->BindStartedDetailEvent.Add(this, [this](Vec3, Vec3 velocity) { impactVelocity_ = velocity; });
  bindable_->BindReactionEvent.Add(this, [this](IBindable&) { PopHead(); });
}

void MascotSuit::OnDisable() {
  // Before the check below, so that an empty bindable_ can't leave the suit registered.
  ElementFieldHub::Unregister(this);
  if (!bindable_) return;
  bindable_->BindStartedDetailEvent.Remove(this);
  bindable_->BindReactionEvent.Remove(this);
}

// Without hips it falls back to 1 m above the owner's origin, so effects and distances still have
// a point to work with.
Vec3 MascotSuit::Middle() const {
  const Rigidbody* hips = KnockDown::HipsOf(bindable_.get());
  return hips ? hips->Position() : Owner().Position() + Up;
}

// ---- Elements ------------------------------------------------------------------------------------

void MascotSuit::OnElementBindReaction(const Element& element, Vec3) {
  if (element) ReactTo(element->kind);
}

// Height doesn't count: with a reach of 1.8, water that lands 1.5 m away across the floor soaks
// the suit, though the hips are well above it.
void MascotSuit::ReactNear(Vec3 point, const Element& element) {
  if (element && FlatDistance(point, Middle()) <= elementReach) ReactTo(element->kind);
}

// Water after fire still works, fire after water doesn't, and a second soaking is stopped by the
// same check.
void MascotSuit::ReactTo(BolaElementKind kind) {
  if (soaked_) return;  // wet fur doesn't burn
  if (kind == BolaElementKind::Water)
    Soak();
  else if (kind == BolaElementKind::Fire && !scorched_)
    Scorch();
}

// A burn on the body doesn't call this class, so it is asked for four times a second until the
// suit is scorched or soaked.
void MascotSuit::OnFrame() {
  constexpr float pollSeconds = 0.25f;
  if (scorched_ || soaked_ || Time::Now() < nextBurnPoll_) return;
  nextBurnPoll_ = Time::Now() + pollSeconds;
  // Looked up until it is found, so a reaction added to the owner later is noticed too.
  if (!burn_) burn_ = Owner().Get<RagdollBurnReaction>();
  if (burn_ && burn_->IsBurning()) Scorch();
}

void MascotSuit::Scorch() {
  scorched_ = true;
  SwapFur(dryMaterials, scorchedMaterials);
  LevelFx::Spawn(scorchFx.get(), Middle() + Up * 0.4f, 1, 3);
  SetActive(scorchSmoke, true);
  // If water has put the smoke out in the meantime, this merely switches it off again.
  After(smokeSeconds, [this] { SetActive(scorchSmoke, false); });
}

void MascotSuit::Soak() {
  soaked_ = true;
  SwapFur(dryMaterials, soakedMaterials);
  // Both passes are needed, since one suit can wear both: a piece without a scorched counterpart
  // kept its dry material through the fire, and the first pass catches it.
  SwapFur(scorchedMaterials, soakedMaterials);
  SetActive(scorchSmoke, false);
  LevelFx::Spawn(soakFx.get(), Middle() + Up * 0.6f, 1, 3);
  SetActive(soakDrip, true);
  if (walker_) walker_->SetLoadSpeedMultiplier(soakedSpeedMultiplier);
}

// Goes by the place in the lists and stops at the shorter one. With from {A, B} and to {X}, A
// becomes X and B stays B; an empty place in `to` also leaves the material as it is.
MascotSuit::MaterialPtr MascotSuit::SwapMaterial(const MaterialPtr& material, const MaterialList& from,
                                                 const MaterialList& to) {
  for (std::size_t i = 0; material && i < std::min(from.size(), to.size()); ++i)
    if (from[i] == material && to[i]) return to[i];
  return material;
}

// An empty material counts as fur if one of the lists has an empty place.
bool MascotSuit::IsFur(const MaterialPtr& material) const {
  return std::ranges::any_of(std::array{&dryMaterials, &scorchedMaterials, &soakedMaterials},
                             [&](const auto* list) { return std::ranges::find(*list, material) != list->end(); });
}

void MascotSuit::SwapFur(const MaterialList& from, const MaterialList& to) const {
  for (const auto& renderer : renderers_) {
    if (!renderer) continue;
    // Puts another pointer into the renderer's own list; the shared material itself isn't altered,
    // so others that wear it keep their look.
    for (MaterialPtr& material : renderer->materials) material = SwapMaterial(material, from, to);
  }
}

// ---- The head ------------------------------------------------------------------------------------

void MascotSuit::FindFace() {
  const auto* face = Owner().InChildren<Face>(Search::IncludeInactive);
  // The search starts at the face's parent to take in its siblings as well. Without a face or a
  // parent the list stays empty, and ShowFace does nothing.
  if (!face || !face->Owner().Parent()) return;
  for (Renderer* part : face->Owner().Parent()->AllInChildren<Renderer>(Search::IncludeInactive))
    faceRenderers.emplace_back(part);
}

void MascotSuit::ShowFace(bool shown) const {
  for (const auto& part : faceRenderers)
    if (part) part->SetEnabled(shown);
}

// To where the bola came from, for there is the viewer; past its owner, or it would hide the face that it uncovers; and
// on the side where the picture has more room.
Vec3 MascotSuit::HeadWay() const {
  constexpr float asideDegrees = 40;
  const Vec3 back = Flat(-impactVelocity_);
  // A velocity that is zero or straight up or down has no direction across the floor, and
  // normalizing it would fail; the world's -Z stands in.
  const Vec3 toViewer = LengthSquared(back) > 1e-6f ? Normalize(back) : Vec3(0, 0, -1);
  const Vec3 one = Euler(0, asideDegrees, 0) * toViewer, other = Euler(0, -asideDegrees, 0) * toViewer;
  const Camera* camera = Camera::Main();
  // Without a camera there is no left or right to compare, so the first of the two ways has to do.
  if (!camera) return one;
  const SceneObject& view = camera->Owner();
  const bool isRight = Dot(head->Position() - view.Position(), view.Right()) > 0;
  // The first test asks whether `one` leads further right than `other`. Head right of the view and
  // `one` leading right: true == true, so it takes `other`, to the left. Head on the left: true ==
  // false, so `one`.
  return (Dot(one - other, view.Right()) > 0) == isRight ? other : one;
}

void MascotSuit::PopHead() {
  if (!head || headOff_) return;
  headOff_ = true;
  // A throw's height goes with the square of its speed, so the root makes height grow in step with
  // the body: at scale 4 the speed doubles and the head rises four times as high. The lower bound
  // keeps the root real for a negative scale.
  const float size = std::sqrt(std::max(Owner().Scale().y, 0.01f));
  // By the defaults, at scale 1, a soaked head goes up at 3.2 * 0.45 = 1.44 m/s, weighs 2 * 2.5 =
  // 5 kg and is damped by 0.9 * 1.8 = 1.62. The sideways scatter uses `size` and stays as it is
  // when dry.
  const float power = size * (soaked_ ? soakedPopScale : 1);
  const float damping = rollDamping * (soaked_ ? 1.8f : 1);
  launchedHead_ = RagdollDebrisLauncher::LaunchDetached(&Owner(), std::span(&head, 1),
                                                        headRadius * std::abs(head->Scale().x), HeadWay(),
                                                        {.popUpSpeed = power * popUpSpeed,
                                                         .popHorizSpeed = size * popHorizSpeed,
                                                         .popForwardSpeed = power * popTowardCameraSpeed,
                                                         .spinDeg = 60,
                                                         .mass = headMass * (soaked_ ? soakedMassScale : 1),
                                                         .lifetime = headLifetime,
                                                         .linearDamping = damping,
                                                         .angularDamping = damping,
                                                         .debrisLayerName = "Debris"});
  ShowFace(true);
  SeManager::Instance().PlayVaried(popSe, 1, 0.85f, 1);
}

}  // namespace Doduva::Bola
