#include "game/elements/magnet/MagnetPerson.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/magnet/MagnetPullMath.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/sound/SeManager.h"

namespace Doduva::Bola {

using Math = MagnetPullMath;

namespace {
constexpr float heapReach = 0.8f;  // m: so far from the rest are the hips of whoever lies against it head first
}

MagnetPerson::MagnetPerson(const Component& magnet, RagdollBindable& person, float firstScream)
    : magnet_(magnet), person_(&person), nextScream_(firstScream) {}

std::optional<Vec3> MagnetPerson::Position() const {
  if (!person_) return std::nullopt;
  const Rigidbody* hips = person_->ClusterAnchorBody();
  return hips ? hips->Position() : person_->Owner().Position();
}

void MagnetPerson::Step(const MagnetPull& pull) {
  const Rigidbody* hips = person_ ? person_->ClusterAnchorBody() : nullptr;
  if (!hips || (person_->IsBound() && !isCaptured_)) return LetGo();  // another bola has them
  if (elapsed_ <= 0) LoseFooting();
  const BolaElementDefinition& magnet = *pull.element;
  const bool isOver = Tire(pull);
  if (!isCaptured_) {
    Scream(magnet);
    if (isOver || Math::Reached(pull.center, hips->Position(), magnet.magnetStickRadius)) Capture();
  }
  if (isOver) return LetGo();
  if (isCaptured_ || Math::Reached(pull.center, hips->Position(), magnet.magnetStickRadius + heapReach))
    pull.heap.push_back(person_.get());
  if (Math::Reached(pull.center, hips->Position(), magnet.magnetStickRadius)) return;

  const Vec3 change = Math::ArriveDeltaV(pull.center, hips->Position(), hips->Velocity(), magnet.magnetMaxSpeed,
                                         magnet.magnetPullAccel, Time::Step(), Physics::Gravity());
  person_->ApplyClusterRigidField(change, Zero, Zero);
}

void MagnetPerson::LoseFooting() {
  if (auto* walker = person_->Owner().Get<ActiveRagdoll::RagdollWalker>()) walker->StopAdvancing();
  person_->Hold(magnet_);
  face_.Show(person_->Owner(), ExpressionType::Terrified, 0, true);
}

void MagnetPerson::Scream(const BolaElementDefinition& magnet) {
  if (elapsed_ < nextScream_) return;
  nextScream_ = elapsed_ + Math::NextScreamDelay(magnet.magnetScreamInterval, magnet.magnetScreamIntervalJitter,
                                                 Random::Value());
  const float jitter = std::abs(magnet.magnetScreamPitchJitter);
  SeManager::Instance().PlayVaried(BolaElementDefinition::ResolveMagnetScream(&magnet, Random::Value()),
                                   magnet.magnetScreamVolume, std::max(1 - jitter, 0.1f), 1 + jitter);
}

void MagnetPerson::Capture() {
  isCaptured_ = true;
  face_.End();
  person_->MarkBoundExternally();
  person_->SuppressStandingSupport();
}

void MagnetPerson::LetGo() {
  if (person_) person_->LetGo(magnet_);
  face_.End();
  Settle();
}

}  // namespace Doduva::Bola
