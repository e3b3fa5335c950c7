/*
 * Drags one ragdoll toward a magnet, one call of Step for each physics step. Step first makes sure
 * that the person is still there and free to be pulled, knocks them off their feet at the start,
 * counts the time, and ends by adding a single velocity change to the whole body. On the way
 * isCaptured_ turns from false to true once, which stops the screaming and changes the later
 * tests. Whatever ends the pull goes through LetGo, which gives up the hold and settles the
 * target.
 */
#include "game/elements/magnet/MagnetPerson.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/magnet/MagnetPullMath.h"
#include "game/elements/magnet/MagnetTuning.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/people/shape/PersonShape.h"
#include "game/sound/SeManager.h"

namespace Doduva::Bola {

using Math = MagnetPullMath;

namespace {
constexpr float heapReach = 0.8f;  // m: so far from the rest are the hips of whoever lies against it head first
constexpr float wayThere = 1;      // s: who stands still after that won't get there upright
}  // namespace

MagnetPerson::MagnetPerson(const Component& magnet, RagdollBindable& person, float firstScream)
    : magnet_(magnet), person_(&person), nextScream_(firstScream) {}

std::optional<Vec3> MagnetPerson::Position() const {
  if (!person_) return std::nullopt;
  const Rigidbody* hips = person_->ClusterAnchorBody();
  // Without hips the owner's place still serves as a position, though Step lets such a person go.
  return hips ? hips->Position() : person_->Owner().Position();
}

void MagnetPerson::Step(const MagnetPull& pull) {
  const Rigidbody* hips = person_ ? person_->ClusterAnchorBody() : nullptr;
  // Capture itself marks them as bound, so from then on only being wound counts as another bola's
  // claim.
  if (!hips || (isCaptured_ ? person_->IsBeingWound() : person_->IsCaught())) return LetGo();  // another bola has them
  if (!person_->MayDrift()) return LetGo();
  // elapsed_ is still 0 only before the first Tire, so this has to come before it, or nobody would
  // lose their footing.
  if (elapsed_ <= 0) LoseFooting(pull.center);
  const MagnetTuning& magnet = pull.element->magnet;
  const bool isOver = Tire(pull);
  if (!isCaptured_) {
    Scream(*pull.element);
    // Running out of time captures too, wherever they are by then, and the check below lets them
    // go in the same step.
    if (isOver || Math::Reached(pull.center, hips->Position(), magnet.magnetStickRadius)) Capture();
  }
  if (isOver) return LetGo();
  // Those who lie against the heap count before they reach the magnet: with a stick radius of 0.5
  // m, hips within 1.3 m are enough.
  if (isCaptured_ || Math::Reached(pull.center, hips->Position(), magnet.magnetStickRadius + heapReach))
    pull.heap.push_back(person_.get());
  if (isCaptured_ || elapsed_ > wayThere) Topple(pull.center - hips->Position());
  const Vec3 goal = Goal(pull.center, *hips);
  // Close to the goal nothing is added, not even what would hold them up against gravity.
  if (Math::Reached(goal, hips->Position(), magnet.magnetStickRadius)) return;

  const Vec3 change = Math::ArriveDeltaV(goal, hips->Position(), hips->Velocity(), magnet.magnetMaxSpeed,
                                         magnet.magnetPullAccel, Time::Step(), Physics::Gravity());
  // Goal copies the height of the hips when it wants a slump, so the exact comparison holds.
  // Dropping the vertical part then also drops the lift against gravity, and the body sinks.
  person_->ApplyClusterRigidField(goal.y == hips->Position().y ? Flat(change) : change, Zero, Zero);
}

// Head first, or those who stand nearby would stay upright like dolls.
void MagnetPerson::LoseFooting(Vec3 center) {
  constexpr float spin = 2.5f;  // rad/s
  if (auto* walker = person_->Owner().Get<ActiveRagdoll::RagdollWalker>()) walker->StopAdvancing();
  if (auto* feelings = person_->Owner().Get<Emotion::EnemyEmotionController>()) feelings->ShutdownNow();
  // Held in the name of magnet_, the same key with which LetGo gives the hold up.
  person_->Hold(magnet_);
  const Vec3 middle = person_->ClusterCenterOfMass();
  // Only spin is added, about the centre of mass, so the body tips without being shoved.
  person_->ApplyClusterRigidField(Zero, KnockDown::RunOverSpinAxis(center - middle) * spin, middle);
  face_.Show(person_->Owner(), ExpressionType::Terrified, 0, true);
}

// Aside, if he stands against whatever keeps him from the magnet.
void MagnetPerson::Topple(Vec3 toMagnet) {
  constexpr float spin = 3.5f, resting = 0.3f, upright = 0.6f;  // rad/s about his feet, m/s, cosine
  const auto body = person_->shape.TryEstimateBodyAxis();
  // Only a body that is both upright and at rest gets the push: its axis within about 53° of the
  // vertical, its mean speed at most 0.3 m/s.
  if (!body || std::abs(body->axis.y) < upright || Length(person_->shape.AverageVelocity()) > resting) return;
  // This axis would tip him toward the magnet; crossed with Up it is a quarter turn round, so he
  // falls sideways. Turning about the foot keeps that in place.
  const Vec3 aside = KnockDown::RunOverSpinAxis(toMagnet);
  const auto& foot = *person_->controller->Part(ActiveRagdoll::RagdollPartId::LeftFoot)->body;
  person_->ApplyClusterRigidField(Zero, Cross(Up, aside) * spin, foot.Position());
}

// Whoever is there slumps down beside the others; held up by his hips he would stand.
Vec3 MagnetPerson::Goal(Vec3 center, const Rigidbody& hips) const {
  constexpr float slump = 1;  // m below the magnet
  const float height = hips.Position().y;
  // With the magnet at 3 m, captured hips at 2.5 m get a goal at 2.5 m and slump, hips at 1.8 m
  // are lifted toward 3 m, and hips at 3.4 m are drawn down to 3 m.
  if (isCaptured_ && height > center.y - slump) center.y = std::min(height, center.y);
  return center;
}

void MagnetPerson::Scream(const BolaElementDefinition& element) {
  if (elapsed_ < nextScream_) return;
  if (const auto* game = GimmickVehicleKit::GameOf(&magnet_); game && game->IsForfeited(person_.get())) {
    // elapsed_ never gets there, so the first test returns from now on.
    nextScream_ = Infinity;  // who has fainted is silent
    return;
  }
  const MagnetTuning& magnet = element.magnet;
  // Counted from now and not from when the scream was due, so a late one isn't followed by a
  // burst.
  nextScream_ =
      elapsed_ + Math::NextScreamDelay(magnet.magnetScreamInterval, magnet.magnetScreamIntervalJitter, Random::Value());
  const float jitter = std::abs(magnet.magnetScreamPitchJitter);
  // A jitter of 0.2 gives pitches from 0.8 to 1.2; the floor of 0.1 keeps the lower end above zero
  // when the jitter is 1 or more.
  SeManager::Instance().PlayVaried(BolaElementDefinition::ResolveMagnetScream(&element, Random::Value()),
                                   magnet.magnetScreamVolume, std::max(1 - jitter, 0.1f), 1 + jitter);
}

// Step calls this at most once, since isCaptured_ is never reset. The hold on the person stays
// until LetGo.
void MagnetPerson::Capture() {
  isCaptured_ = true;
  face_.End();
  person_->MarkBoundExternally();
  person_->SuppressStandingSupport();
}

// Also works when the person is already gone: the face and the target are still brought to their
// end.
void MagnetPerson::LetGo() {
  if (person_) person_->LetGo(magnet_);
  face_.End();
  Settle();
}

}  // namespace Doduva::Bola
