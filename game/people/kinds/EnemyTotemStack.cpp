/*
 * Keeps a tower of people together by setting the pose of those who ride, while the lowest one
 * walks by himself. Each late frame first takes out whoever is bound or has lost his footing, then
 * finds the lowest who is left, moves the anchor with him and lets the riders fall to their seats
 * above it. When the lowest was a rider, he becomes the walker once he has come down. The layers
 * keep their places in the list after leaving, so their indices stay valid.
 */
#include "game/people/kinds/EnemyTotemStack.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/gimmicks/PassUntilApart.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Totem {

using ActiveRagdoll::RagdollPartId;
using ActiveRagdoll::RagdollWalker;
using Bola::BindClusterRegistry;
using Bola::RagdollBindable;

COMPONENT(EnemyTotemStack);

namespace {
constexpr float LeapSpeed = 2.8f;  // m/s ahead, past him who stood below and may still stand there in his ice
constexpr Vec3 SlideOff = {1.7f, 1.2f, -2.2f};  // m/s: who is frozen up there would come down on whoever stands below,
constexpr float StepOn = 0.9f;                  // m: who walks on, to make room
}  // namespace

int EnemyTotemStack::AliveCount() const {
  return static_cast<int>(std::count_if(layers_.begin(), layers_.end(), [](const Layer& one) { return one.isIn; }));
}

int EnemyTotemStack::CarrierIndex() const {
  const auto lowest = std::find_if(layers_.begin(), layers_.end(), [](const Layer& one) { return one.isIn; });
  return lowest == layers_.end() ? -1 : static_cast<int>(lowest - layers_.begin());
}

bool EnemyTotemStack::Fail(std::string_view why) {
  Log::Error(fmt::format("[EnemyTotemStack] {}", why), this);
  // Emptied before disabling, so that OnDisable releases nobody: the claims are made only after
  // every layer has passed the checks.
  layers_.clear();
  SetEnabled(false);
  return false;
}

void EnemyTotemStack::OnStart() {
  if (layerRoots.empty()) return void(Fail("layerRoots が空。ビルダーで配線すること"));
  for (const auto& root : layerRoots) {
    const std::size_t i = layers_.size();
    if (!root) return void(Fail(fmt::format("層{} の root が null", i)));
    auto* person = root->InChildren<RagdollBindable>(Search::IncludeInactive);
    auto* walker = root->InChildren<RagdollWalker>(Search::IncludeInactive);
    if (!person || !person->controller || !walker)
      return void(Fail(fmt::format("層{} ({}) に必要コンポーネントが無い (controller={} walker={} bindable={})", i,
                                   root->Name(), person && person->controller, walker != nullptr, person != nullptr)));
    layers_.push_back({.person = person, .walker = walker});
  }
  layers_.front().walks = true;
  ReadAnchor(layers_.front());
  // Each claim needs its release: when the rider leaves, when he begins to walk, or when the tower
  // is disabled.
  for (Layer& layer : layers_)
    if (!layer.walks) BindClusterRegistry::Claim(layer.person.get());  // a rope takes one of them
}

void EnemyTotemStack::OnDisable() {
  for (const Layer& layer : layers_)
    if (layer.isIn && !layer.walks) BindClusterRegistry::Release(layer.person.get());
}

void EnemyTotemStack::ReadAnchor(const Layer& walking) {
  const SceneObject& twin = *walking.person->controller->TargetRoot();
  anchor_.position = twin.Position();
  // Looking almost straight up or down leaves no direction along the ground, and the last rotation
  // stays.
  if (const Vec3 ahead = Flat(twin.Forward()); Length(ahead) > 1e-3f) anchor_.rotation = LookRotation(ahead);
}

// ---- Who leaves ------------------------------------------------------------------------------------

void EnemyTotemStack::PartFromOthers(const Layer& layer) const {
  for (const Layer& other : layers_)
    if (&other != &layer && other.person) PassUntilApart::Let(layer.person->Owner(), other.person->Owner());
}

void EnemyTotemStack::Leave(Layer& layer) {
  layer.isIn = false;
  if (!layer.person) return;
  // Who walks has no claim any more, or never had one.
  if (!layer.walks) BindClusterRegistry::Release(layer.person.get());
  // For somebody being wound this was done when the rope caught him.
  if (!layer.isBeingWound) PartFromOthers(layer);
  layer.walker->LetGo(*this);
  SceneObject& twin = *layer.person->controller->TargetRoot();  // or it would hold him up there
  // Only ever lowered: a twin at 3 m over an anchor at 0 comes to 0, while one already below stays
  // there.
  twin.SetPosition({twin.Position().x, std::min(twin.Position().y, anchor_.position.y), twin.Position().z});
}

// Called in each frame for those who have left, as the ice may come later than the leaving.
void EnemyTotemStack::DropIce(Layer& layer) const {
  const auto* ice = layer.person ? layer.person->Owner().Get<Bola::RagdollIceFreezeReaction>() : nullptr;
  // The mark is set last in the chain, so it is used up only when he is really frozen, and he is
  // launched once.
  if (layer.walks || !ice || !ice->IsFrozen() || std::exchange(layer.hasSlidOff, true)) return;
  // Neighbours go to opposite sides: layer 1 to +1.7 m/s, layer 2 to -1.7 m/s.
  const float side = (&layer - layers_.data()) % 2 ? 1.0f : -1.0f;
  GimmickRagdoll::Launch(layer.person.get(), anchor_.rotation * (SlideOff * Vec3(side, 1, 1)), 0);
  const int carrier = CarrierIndex();
  if (carrier < 0) return;
  RagdollWalker& lowest = *layers_[static_cast<std::size_t>(carrier)].walker;
  // A shorter stop distance makes him walk that much further.
  lowest.SetStopDistance(lowest.CurrentStopDistance() - StepOn);
}

// ---- Every frame -----------------------------------------------------------------------------------

void EnemyTotemStack::OnLateFrame() {
  bool isWound = false;
  for (Layer& layer : layers_) {
    if (!layer.isIn) {
      DropIce(layer);
      continue;
    }
    const RagdollBindable* person = layer.person.get();
    if (!person || person->IsBound() || person->StandingSupportSuppressed()) {
      Leave(layer);
      continue;
    }
    // The rope has him but isn't tied yet. He stays in the tower until he is bound, but must stop
    // colliding with the others now.
    if (person->IsCaught() && !std::exchange(layer.isBeingWound, true)) PartFromOthers(layer);
    isWound = isWound || layer.isBeingWound;
  }
  // Looked up after the leaving, since the lowest may just have gone.
  const int carrier = CarrierIndex();
  if (carrier < 0) return SetEnabled(false);
  Layer& lowest = layers_[static_cast<std::size_t>(carrier)];
  // The whole tower stands still while anybody in it is being wound.
  if (isWound)
    lowest.walker->Hold(*this);
  else
    lowest.walker->LetGo(*this);
  // Nobody walks while a new lowest comes down, so the anchor moves ahead by itself. A fall of 1.5
  // m at 20 m/s² takes about 0.4 s, which carries it about 1.1 m.
  if (lowest.walks)
    ReadAnchor(lowest);
  else if (!lowest.isBeingWound)
    anchor_.position += anchor_.rotation * Forward * (LeapSpeed * Time::Delta());

  if (!MeasureSeats()) return;
  // Goes up from the ground by one pitch for each who is still in, so a gap closes by itself.
  float seat = 0;
  for (Layer& layer : layers_) {
    if (!layer.isIn) continue;
    // With a pitch of 1.2 m, somebody wound at 1.2 m keeps the next one at 2.4 m, even if nobody
    // is left below.
    if (layer.isBeingWound)
      seat = layer.fall.height;  // he stays up there until the rope is tied, and so do those above him
    else if (!layer.walks)
      Place(layer, seat);
    seat += pitch_;
  }
  // Riders at rest count as landed too. It means the ground here only because Place has just given
  // the lowest a seat of 0.
  if (lowest.walks || lowest.isBeingWound || !lowest.fall.landed) return;
  lowest.walks = true;
  BindClusterRegistry::Release(lowest.person.get());
  lowest.walker->SetLocomotion(carrierLocomotionSet, ActiveRagdoll::Gait::Walk);
}

// As soon as their animation has posed them. Everybody sits there from the start.
bool EnemyTotemStack::MeasureSeats() {
  if (pitch_ > 0) return true;
  // The first call comes too early to measure and only notes that a frame has passed.
  if (!std::exchange(isPosed_, true)) return false;
  pitch_ = autoMeasureSeatPitch ? MeasurePitch() : stackHeight;
  for (std::size_t i = 0; i < layers_.size(); ++i) layers_[i].fall.height = pitch_ * static_cast<float>(i);
  return true;
}

void EnemyTotemStack::Place(Layer& layer, float target) {
  layer.fall = StepFall(layer.fall, target, fallGravity, Time::Delta());
  // Set anew from the anchor in each frame, so that the riders turn and travel with who walks.
  layer.person->Owner().SetPose(anchor_.ToWorld(Forward * seatedForwardOffset) + Up * layer.fall.height,
                                anchor_.rotation);
}

EnemyTotemStack::Fall EnemyTotemStack::StepFall(Fall from, float target, float gravity, float seconds) {
  const float speed = from.speed + std::max(gravity, 0.0f) * seconds, height = from.height - speed * seconds;
  // From rest at 1.5 m, 20 m/s² over 0.02 s give 0.4 m/s and 1.492 m. Reaching the seat clears the
  // speed, so the next fall starts from rest; somebody below his seat is put on it at once.
  if (from.height <= target + 1e-5f || height <= target) return {target, 0, true};
  return {height, speed, false};
}

// Head of the one, hips of the other, each from where he stands.
float EnemyTotemStack::MeasurePitch() const {
  const auto heightOf = [](const Layer& layer, RagdollPartId id) {
    const auto& controller = *layer.person->controller;
    const auto* part = controller.Part(id);
    return part && part->animBone ? part->animBone->Position().y - controller.TargetRoot()->Position().y : NaN;
  };
  const float head = heightOf(layers_.front(), RagdollPartId::Head);
  // A tower of one is measured by his own hips.
  const float hips = heightOf(layers_[layers_.size() > 1 ? 1 : 0], RagdollPartId::Hips);
  const float pitch = SeatPitch(head, headSphereRadius, seatSink, hips);
  // A missing bone makes the height NaN, which std::max in SeatPitch turns into 0, and so
  // stackHeight is used.
  if (!(pitch > 0.01f)) return stackHeight;
  Log::Info(fmt::format("[EnemyTotemStack] 層ピッチ実測 {:.3f}m (headY={:.3f} hipsY={:.3f} R={:.2f} sink={:.2f}) "
                        "焼き値 stackHeight={:.3f}m と乖離が大きければビルダーへ焼き戻すこと",
                        pitch, head, hips, headSphereRadius, seatSink, stackHeight),
            this);
  return pitch;
}

float EnemyTotemStack::SeatPitch(float headOffsetY, float headRadius, float seatSink, float hipsOffsetY) {
  // Head at 1.6 m, radius 0.33, sink 0.7 and hips at 0.95 m give 1.6 + 0.231 - 0.95 = 0.881 m.
  return std::max(0.0f, headOffsetY + std::max(headRadius, 0.0f) * Clamp01(seatSink) - hipsOffsetY);
}

}  // namespace Doduva::Totem
