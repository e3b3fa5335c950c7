/*
 * Ties bound people to the vacuum by a rope from its nozzle to a weight of the bola that binds
 * them. TryCapture picks the nearest allowed weight and Capture builds the tether: the real weight
 * is hidden, and a copy of it shows at the nozzle. LetGoOfFrozen undoes this once the rope has
 * lost its pin, and has to run regularly, since Count and HasRoom go by the tethers still listed.
 * The other methods answer questions about that list for steering and for choosing whom to take.
 */
#include "game/gimmicks/vehicles/VacuumLeashes.h"

#include <algorithm>

#include "engine/picture/Renderer.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/gimmicks/RagdollRopeTension.h"
#include "game/gimmicks/vehicles/RobotVacuum.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/sound/SeManager.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

// A limit of zero or less still leaves room for one.
bool VacuumLeashes::HasRoom() const { return Count() < std::max(vacuum_.maxLeashes, 1); }

bool VacuumLeashes::IsLeashing(const Person* person) const {
  return person && std::ranges::any_of(tethers_, [&](const Tether& tether) { return tether.person == person; });
}

bool VacuumLeashes::MayLeash(const Person& person) const {
  if (!person.IsBound() || Bola::RagdollIceFreezeReaction::IsInIce(person.Owner()) ||
      Bola::BindClusterRegistry::TryGetBoundCluster(&person))
    return false;
  std::vector<RobotVacuum*> vacuums;
  FindAll(vacuums);
  // Looks at the leashes of every vacuum found, this one included, so two machines can't pull at
  // the same person.
  return std::ranges::none_of(vacuums, [&](const RobotVacuum* one) { return one->leashes.IsLeashing(&person); });
}

std::vector<VacuumLeashes::Person*> VacuumLeashes::People() const {
  std::vector<Person*> people;
  for (const Tether& tether : tethers_)
    if (tether.person) people.push_back(tether.person.get());
  // People who no longer exist are skipped, so this may hold fewer than Count says until
  // LetGoOfFrozen has run.
  return people;
}

Vec3 VacuumLeashes::Middle() const {
  Vec3 sum{};
  const auto people = People();
  for (const Person* person : people) sum += GimmickRagdoll::BodyPoint(person);
  // With nobody to average, the vacuum's own place stands in, which also avoids a division by
  // zero.
  return people.empty() ? vacuum_.At() : sum / static_cast<float>(people.size());
}

// ---- Taking somebody -----------------------------------------------------------------------------

VacuumLeashes::Weight VacuumLeashes::NearestFloorWeight(Person& person, float most) const {
  // The limit is the distance to beat, and a weight exactly at it still counts. If none qualifies,
  // object stays empty, which is what callers have to test.
  Weight nearest{.distance = most};
  for (Bola::BolaView* bola : person.AttachRoot()->AllInChildren<Bola::BolaView>())
    for (const auto& weight : bola->Weights()) {
      const SceneObject* object = weight.object.get();
      if (!object || !object->IsActiveInScene() || object->Position().y > vacuum_.FloorY() + vacuum_.captureMaxHeight)
        continue;
      const float distance = FlatDistance(object->Position(), vacuum_.Mouth());
      if (distance <= nearest.distance) nearest = {weight.object, bola, distance};
    }
  return nearest;
}

bool VacuumLeashes::TryCapture() {
  constexpr float body = 1;  // m that he reaches beyond the weight
  Weight nearest{.distance = vacuum_.captureRadius};
  Person* whose = nullptr;
  // People are sought in a wider ball than weights, by default 0.55 + 1 = 1.55 m, as a weight may
  // lie at the nozzle while the body is further off.
  for (Person* person : GimmickRagdoll::WithinBall(vacuum_.Mouth(), vacuum_.captureRadius + body)) {
    if (!MayLeash(*person)) continue;
    // The best distance so far becomes the next person's limit: after a weight at 0.4 m, one at
    // 0.5 m is no longer returned, so whatever comes back replaces the best.
    const Weight weight = NearestFloorWeight(*person, nearest.distance);
    if (!weight.object) continue;
    nearest = weight;
    whose = person;
  }
  if (whose) Capture(*whose, nearest);
  return whose;
}

void VacuumLeashes::Capture(Person& person, const Weight& weight) {
  if (!person.Owner().InChildren<RagdollRopeTension>()) {
    auto& tension = person.Owner().Add<RagdollRopeTension>();
    float least = Infinity;  // dragged by whatever lies nearest to the knot
    for (const auto& part : person.controller->Parts()) {
      // A part without a body is infinitely far away and so never becomes the grip.
      const float away = part.body ? Distance(part.body->Position(), weight.object->Position()) : Infinity;
      if (away < least) least = away, tension.gripPart = part.id;
    }
  }
  Tether tether{&person, nullptr, weight.object, ShowSwallowed(*weight.object)};
  Hide(*weight.object, true);

  auto& object = *new SceneObject("VacuumLeash", vacuum_.Owner().Parent());
  // Inactive until both ends, the length and the looks of the rope are set.
  object.SetActive(false);
  auto& rope = object.Add<PhysicsRope>();
  rope.endA.anchor = vacuum_.nozzle;
  rope.endB.anchor = weight.object;
  // Never shorter than the present gap, so the rope doesn't start out stretched: with a leash of
  // 0.5 m and a weight 0.7 m away it gets 0.7 m.
  rope.restLength = std::max(vacuum_.leashLength, Distance(vacuum_.Mouth(), weight.object->Position()));
  rope.renderWidth = vacuum_.leashWidth;
  rope.groundY = vacuum_.FloorY();
  rope.material = vacuum_.leashMaterial;
  if (!rope.material && weight.bola && weight.bola->Rope()) rope.material = weight.bola->Rope()->FirstMaterial();
  object.SetActive(true);
  tether.rope = &rope;
  tethers_.push_back(tether);
  SeManager::Instance().PlayVaried(vacuum_.suckSe, 1, 0.7f, 0.8f);
}

SceneObject* VacuumLeashes::ShowSwallowed(const SceneObject& weight) const {
  const auto* original = weight.Get<MeshRenderer>();
  if (!original) return nullptr;
  auto& ball = *new SceneObject("SuckedWeight", vacuum_.nozzle.get());
  // The ball is a child of the nozzle and inherits its scale, hence the division: a weight of 0.1
  // under a nozzle of 0.5 needs 0.2. The lower bounds keep it visible and the divisor above zero.
  ball.SetLocalScale(std::max(weight.Scale().x, 0.05f) / std::max(vacuum_.nozzle->Scale().x, 0.01f));
  auto& renderer = ball.Add<MeshRenderer>();
  renderer.mesh = original->mesh;
  renderer.SetMaterials(original->Materials());
  return &ball;
}

void VacuumLeashes::Hide(const SceneObject& weight, bool hide) {
  for (Renderer* renderer : weight.AllInChildren<Renderer>(Search::IncludeInactive)) renderer->forceOff = hide;
}

// ---- Dragging ------------------------------------------------------------------------------------

// The rope itself lets go of whoever is frozen, torn away or tied to a pillar.
void VacuumLeashes::LetGoOfFrozen() {
  std::erase_if(tethers_, [](const Tether& tether) {
    // A tether stays only while the person and the rope exist and the rope's far end is still
    // pinned. Otherwise the weight is shown again, and the rope and the copy, both made in
    // Capture, are destroyed.
    if (tether.person && tether.rope && tether.rope->EndB().HasPin()) return false;
    if (tether.weight) Hide(*tether.weight, false);
    if (tether.rope) Destroy(&tether.rope->Owner());
    if (tether.swallowed) Destroy(tether.swallowed.get());
    return true;
  });
}

bool VacuumLeashes::HoldsBack(Vec3 heading) const {
  constexpr float stretch = 0.45f;  // m; limp bodies follow sooner
  return std::ranges::any_of(tethers_, [&](const Tether& tether) {
    // Both must hold: the rope is stretched by more than 0.45 m, and the heading points away from
    // the weight. Driving back towards it is therefore not held back, and that is how the rope
    // gets slack again.
    return tether.rope && tether.weight && tether.rope->Stretch() > stretch &&
           Dot(heading, tether.weight->Position() - vacuum_.Mouth()) < 0;
  });
}

}  // namespace Doduva
