/*
 * Moves a cart in front of the person who pushes it round a closed way. OnFrame keeps a carrot
 * ahead of him for his walker to follow, and OnPhysicsStep places the kinematic cart before his
 * hips. Release ends that once and for all and makes the cart dynamic: LetGo leaves it rolling,
 * while a bola or a heavy enough contact drops it. After a drop he stands upset until goesOnAt_,
 * then OnFrame leads him on without the cart. The goods spill once, through a blow or because the
 * cart tilts.
 */
#include "game/gimmicks/supermarket/CartPushLoop.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/electric/RagdollZapHandsUp.h"
#include "game/elements/electric/RagdollZapVibration.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/supermarket/TippingOver.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/held/HeldItemHandIk.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

COMPONENT(CartPushLoop);

void CartPushLoop::OnCreate() {
  body_ = &Owner().GetOrAdd<Rigidbody>();
  // Until Release the cart is placed by Follow and physics does not push it.
  body_->SetKinematic(true);
}

void CartPushLoop::OnStart() {
  // Given points win over the stadium, which with 4 pieces to a half circle yields 10 points.
  std::vector<Vec3> points = loopLocal.empty() ? StadiumLoop(stadium, 4) : loopLocal;
  for (Vec3& point : points) point = Flat(point);
  // The first point again at the end closes the way, so that distances along it can wrap round.
  points.push_back(points.front());
  loop_ = Polyline(std::move(points));
  person_ = pusher ? pusher->Owner().Get<Person>() : nullptr;
  // With nobody to push it there is no carrot either, and OnFrame then does nothing.
  if (!person_) return;
  person_->BindStartedEvent.Add(this, &CartPushLoop::LetGo);
  person_->BoundEvent().Add(this, &CartPushLoop::LetGo);
  passed_.Add(Owner(), *person_);
  TakeHandles();
  if (carrot) return;
  // Beside the cart and not below it, or the cart would carry along the very thing its pusher
  // walks after.
  carrot = new SceneObject("Carrot", Owner().Parent());
  carrot->SetPosition(pusher->Owner().Position());
  pusher->SetTarget(carrot.get());
}

void CartPushLoop::TakeHandles() {
  constexpr std::array sides{".L", ".R"};
  for (std::size_t i = 0; i < std::min(handIks.size(), sides.size()); ++i) {
    Bola::HeldItemHandIk* grip = handIks[i].get();
    // A grip that already has an upper arm is taken as set up by hand. The first is left, the
    // second right, and further ones are ignored.
    if (!grip || grip->upper) continue;
    const auto bone = [&](std::string name) { return person_->Owner().Descendant(name + sides[i]); };
    grip->upper = bone("upper_arm");
    grip->lower = bone("forearm");
    grip->hand = bone("hand");
  }
}

// ---- Round and round ---------------------------------------------------------------------------

std::vector<Vec3> CartPushLoop::StadiumLoop(const Stadium& stadium, int arcSegments) {
  std::vector<Vec3> points;
  const int pieces = std::max(arcSegments, 2);
  // The near half circle runs from -x through its lowest z to +x, the far one from +x back to -x,
  // so the straight sides arise between the two.
  for (const bool isNear : {true, false})
    for (int i = 0; i <= pieces; ++i) {
      const float angle = Pi * (static_cast<float>(i) / static_cast<float>(pieces) + (isNear ? 1.0f : 0.0f));
      points.emplace_back(std::cos(angle) * stadium.halfWidth, 0,
                          (isNear ? stadium.zNear : stadium.zFar) + std::sin(angle) * stadium.halfWidth);
    }
  return points;
}

float CartPushLoop::ForwardDelta(float from, float to, float length) {
  // Wrapped to half a round either way: on 20 m, from 19 to 1 is +2 and from 1 to 19 is -2.
  return length < 1e-6f ? 0 : Repeat(to - from + length / 2, length) - length / 2;
}

Vec3 CartPushLoop::ToLocal(Vec3 world) const {
  return Owner().Parent() ? Owner().Parent()->PointToLocal(world) : world;
}
Vec3 CartPushLoop::ToWorld(Vec3 local) const {
  return Owner().Parent() ? Owner().Parent()->PointToWorld(local) : local;
}

std::optional<CartPushLoop::Stance> CartPushLoop::PusherStance() const {
  const Rigidbody* hips = GimmickRagdoll::HipsOf(person_.get());
  // Empty when there is nothing to go by; callers then skip the step. The direction comes from the
  // controller's target root, not from his hips.
  if (!hips || !person_->controller->TargetRoot()) return {};
  return Stance{hips->Position(), DirectionOr(Flat(person_->controller->TargetRoot()->Forward()), Forward)};
}

bool CartPushLoop::GoesOnWithoutIt() const { return pusher && goesOnAt_ && Time::Now() >= *goesOnAt_; }

void CartPushLoop::OnFrame() {
  if ((state_ != State::Pushing && !GoesOnWithoutIt()) || !carrot || !loop_.IsWay()) return;
  // Release has set a large stop distance to keep him standing; with that he would not follow the
  // carrot again.
  if (state_ != State::Pushing) pusher->SetStopDistance(usualStopDistance_);
  if (const auto stance = PusherStance()) LeadPusher(ToLocal(stance->hips));
}

void CartPushLoop::LeadPusher(Vec3 hips) {
  const Polyline::Place place = loop_.NearestOnGround(hips);
  // Steps back along the way add nothing and are not subtracted.
  if (along_) travelled_ += std::max(ForwardDelta(*along_, place.along, loop_.Length()), 0.0f);
  along_ = place.along;
  // This also ends his round when he already goes on without the cart.
  if (place.away > maxOffPath) return LetGo();
  // Wraps past the end: at 19 m of 20, 1.4 m ahead is 0.4 m.
  const Vec3 ahead = ToWorld(loop_.PointAt(Repeat(place.along + lookAhead, loop_.Length())));
  carrot->SetPosition({ahead.x, carrot->Position().y, ahead.z});
}

void CartPushLoop::WaitBehindOthers() {
  constexpr float interval = 0.15f, room = 0.35f, chest = 0.9f;  // s, m
  // Before LeadPusher has found his place on the way there is nothing to look ahead from.
  if (!along_ || Time::Now() < nextLook_) return;
  nextLook_ = Time::Now() + interval;
  const auto isTaken = [&](float ahead) {
    const Vec3 place = ToWorld(loop_.PointAt(Repeat(*along_ + ahead, loop_.Length())));
    return std::ranges::any_of(GimmickRagdoll::WithinBall(place + Up * chest, room),
                               [this](const Person* person) { return person != person_.get(); });
  };
  // Two spots, by default 0.95 and 1.55 m further along the way, so that he stops before he
  // reaches whoever stands there.
  if (isTaken(pushOffset) || isTaken(pushOffset + 0.6f))
    pusher->Hold(*this);
  else
    pusher->LetGo(*this);
}

void CartPushLoop::Follow(const Stance& stance) {
  const float dt = Time::Step();
  // Smooths alike at any step length: 0.02 s with 0.12 s smoothing takes over about 15 % of the
  // difference. The first step starts at his hips, without lag.
  const float share = followSmoothing > 0 ? 1 - std::exp(-dt / followSmoothing) : 1;
  smoothedHips_ = Lerp(smoothedHips_.value_or(Flat(stance.hips)), Flat(stance.hips), share);
  const Vec3 at = *smoothedHips_ + stance.forward * pushOffset + Up * body_->Position().y;
  // Not used to move the cart here, but kept as the speed it rolls on with when he lets go.
  velocity_ = Flat(at - body_->Position()) / dt;
  // The cart's forward points back at him, which is why Spill takes the opposite as away from him.
  body_->MoveTo(at, LookRotation(-stance.forward));
}

void CartPushLoop::OnPhysicsStep() {
  constexpr float fastest = 4;  // m/s; nobody throws it by turning round
  if (state_ == State::Pushing) {
    if (const auto stance = PusherStance()) {
      Follow(*stance);
      WaitBehindOthers();
    }
    // In a turn the cart swings round him: a full turn a second at 0.95 m would be 6 m/s. This
    // must come before LetGo, which passes the speed on.
    velocity_ = ClampLength(velocity_, fastest);
    if (person_ && person_->StandingSupportSuppressed()) LetGo();
    return;
  }
  if (GoesOnWithoutIt()) WaitBehindOthers();
  passed_.MeetThoseOutside(*body_);
  // Somebody who is caught or can no longer stand stops raging early, before the timer of Upset
  // lets go of him.
  if (upset_ && person_ && (person_->IsCaught() || person_->StandingSupportSuppressed())) {
    upset_ = false;
    LowerHands(*person_);
    pusher->LetGo(*this);
  }
  const Vec3 up = Owner().Up();
  // 0.75 is a tilt of about 41 degrees. The flat part of its up axis points to where it leans, so
  // the goods fall out that way.
  if (!spilled_ && up.y < spillTiltUpY) Spill(up);
}

// ---- Out of his hands --------------------------------------------------------------------------

void CartPushLoop::LetGo() {
  // He may be waiting behind somebody at this moment; that hold would otherwise stay, as Release
  // does nothing once the cart is out of his hands.
  if (GoesOnWithoutIt()) pusher->LetGo(*this);
  goesOnAt_.reset();
  Release(State::Rolling, velocity_);
}

void CartPushLoop::Release(State next, Vec3 velocity) {
  // Just the first release counts, so a cart that rolls does not become a dropped one later and
  // nobody gets upset about it.
  if (state_ != State::Pushing || next == State::Pushing) return;
  state_ = next;
  for (const auto& grip : handIks)
    if (grip) grip->SetWeight(0);
  // Has to come before the spin and damping below, which mean something for a dynamic body only.
  GimmickVehicleKit::MakeDynamic(body_.get(), velocity);
  body_->SetAngularVelocity(Zero);
  body_->SetDamping(releaseDamping);
  body_->SetAngularDamping(2);
  if (pusher) pusher->LetGo(*this);
  // If he let go by himself he has other things to do: no anger, and no going on.
  if (next != State::Dropped || !person_) return;
  // The carrot comes to where he stands, so that nothing draws him on while he is upset.
  if (const auto stance = PusherStance(); stance && carrot)
    carrot->SetPosition({stance->hips.x, carrot->Position().y, stance->hips.z});
  goesOnAt_ = Time::Now() + std::max(upsetSeconds, 0.0f);
  // Read before the next line overwrites it; OnFrame puts it back.
  usualStopDistance_ = pusher->CurrentStopDistance();
  pusher->SetStopDistance(droppedStopDistance);
  Upset();
}

void CartPushLoop::Upset() {
  SceneObject& person = person_->Owner();
  if (auto* feelings = person.Get<Emotion::EnemyEmotionController>())
    feelings->Show(Emotion::EmotionKind::Angry, ExpressionType::Angry, upsetSeconds);
  if (upsetSeconds <= 0) return;
  upset_ = true;
  pusher->Hold(*this, {.alert = true, .pose = "PanicStamp"});  // too angry to cower
  // Runs out together with goesOnAt_, so he is free again when OnFrame starts to lead him.
  After(upsetSeconds, [this] {
    if (pusher) pusher->LetGo(*this);
  });
  person.GetOrAdd<Bola::RagdollZapVibration>().Play(upsetSeconds, upsetTrembleHz, upsetTrembleDeg, 0,
                                                    upsetTrembleHipsM);
  person.GetOrAdd<Bola::RagdollZapHandsUp>().Play(upsetSeconds, Owner().ChildIndex() + 7919);
}

void CartPushLoop::LowerHands(const Person& person) {
  if (auto* hands = person.Owner().Get<Bola::RagdollZapHandsUp>()) hands->Clear();
  if (auto* tremble = person.Owner().Get<Bola::RagdollZapVibration>()) tremble->Stop();
}

// ---- Struck ------------------------------------------------------------------------------------

// Never into its owner.
Vec3 CartPushLoop::PushAwayFrom(Vec3 direction, Vec3 cartPos, Vec3 pusherPos) {
  constexpr float glancing = 0.3f;  // of a unit vector
  const Vec3 blow = DirectionOr(Flat(direction), Forward), toPusher = Normalize(Flat(pusherPos - cartPos));
  // A blow sideways or away from him stays as it is.
  if (Dot(blow, toPusher) <= 0) return blow;
  const Vec3 past = blow - toPusher * Dot(blow, toPusher);
  // Otherwise it goes past him, about 30 degrees backwards from sideways. A blow almost straight
  // at him has no usable side of its own, so one at right angles is taken.
  return Normalize((Length(past) < glancing ? Cross(Up, toPusher) : Normalize(past)) * 0.85f - toPusher * 0.5f);
}

void CartPushLoop::OnBolaObstacleHit(Vec3, Vec3 direction) {
  constexpr float yaw = 2;  // rad/s
  if (const auto stance = PusherStance()) direction = PushAwayFrom(direction, Owner().Position(), stance->hips);
  const Vec3 push = DirectionOr(Flat(direction), Forward) * hitPushSpeed + Up * hitUpSpeed;
  // The first blow sets the speed of the cart, later ones add to it.
  if (state_ == State::Pushing)
    Release(State::Dropped, push);
  else
    body_->SetVelocity(body_->Velocity() + push);
  // Turns the cart's front towards the blow. Must follow Release, which sets the spin to zero.
  body_->SetAngularVelocity(body_->AngularVelocity() + Up * (yaw * Sign(Cross(Owner().Forward(), direction).y)));
  Spill(direction);
}

void CartPushLoop::OnContactBegin(const Contact& contact) {
  constexpr float pause = 0.5f;  // s between two blows
  const Rigidbody* other = contact.otherBody;
  // Shelves and walls without a body never knock it away, nor does anything slow; light things do
  // not either, unless they belong to a person.
  if (!other || Length(contact.relativeVelocity) < impactSpeed ||
      (other->Mass() < impactMinMass && !TippingOver::IsPerson(*other)))
    return;
  const Vec3 way = TippingOver::BlowDirection(contact, Owner());
  // Before the tipping, because a kinematic body takes no spin and Release would overwrite the
  // damping set below.
  Release(State::Dropped, Zero);
  const bool stands = Owner().Up().y > spillTiltUpY;
  // The level speed is checked by itself, so something that drops from above makes it spill but
  // not tip over.
  if (stands && Length(Flat(contact.relativeVelocity)) >= impactSpeed && Time::Now() >= nextTip_) {
    nextTip_ = Time::Now() + pause;
    body_->SetAngularDamping(impactAngularDamping);
    TippingOver::Tip(*body_, way, impactTipSpin);
  }
  Spill(way);
}

void CartPushLoop::OverrideSpill(float spillUp, float spillOut, float hitUp) {
  spillUpSpeed = std::max(spillUp, 0.0f);
  spillOutSpeed = std::max(spillOut, 0.0f);
  hitUpSpeed = std::max(hitUp, 0.0f);
}

// Every cart in its own way, and always the same.
void CartPushLoop::Spill(Vec3 direction) {
  // Blows and tilting can both get here, but the goods fly once.
  if (std::exchange(spilled_, true)) return;
  // A blow straight up or down has no level direction, so they go away from the pusher, and if the
  // cart stands on end, along the world's -z.
  const Vec3 way = DirectionOr(Flat(direction), DirectionOr(-Flat(Owner().Forward()), -Forward));
  // The seed depends on the place among its siblings alone, and one stream serves all the goods,
  // so each item flies differently but the same in every run.
  RandomStream dice(static_cast<std::uint64_t>(Owner().ChildIndex() * 7919 + 17));
  TippingOver::Spill(contents, Owner(), [&](int) {
    // Up by 0.7 to 1.3 times the speed, out by 0.5 to 1.5, and up to 0.6 to either side: 2.4 m/s
    // upwards becomes 1.7 to 3.1.
    const float up = 0.7f + 0.6f * dice.Value(), out = 0.5f + dice.Value(), aside = 1.2f * (dice.Value() - 0.5f);
    const auto turn = [&] { return 12 * (dice.Value() - 0.5f); };  // rad/s
    const float x = turn(), y = turn(), z = turn();
    return TippingOver::Flight{
        Up * (spillUpSpeed * up) + way * (spillOutSpeed * out) + Cross(Up, way) * (spillOutSpeed * aside), {x, y, z}};
  });
}

}  // namespace Doduva
