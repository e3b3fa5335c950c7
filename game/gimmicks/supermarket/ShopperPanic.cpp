/*
 * Listens to the level's people that have a Walker, and when the first of them is bound, calls the
 * derived class's Break once with those still in play. The time of that moment doubles as the
 * flag: negative until then, and afterwards what Elapsed counts from. IsOut, LoseHead and Faint
 * are tools for the derived class to use from Break on.
 */
#include "game/gimmicks/supermarket/ShopperPanic.h"

#include "engine/core/Time.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/supermarket/CartPushLoop.h"
#include "game/levels/InLevel.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/clear/ForfeitFaint.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

void ShopperPanic::OnStart() {
  for (const Ref<Person>& person : InLevel::People(*this)) {
    if (!person->Owner().Get<Walker>()) continue;
    shoppers_.push_back(person);
    person->BoundEvent().Add(this, [this, who = person.get()](Bola::IBindable&) { HandleBound(*who); });
  }
}

void ShopperPanic::HandleBound(Person& person) {
  // Later captures end here, so Break runs once and Elapsed keeps its zero point.
  if (Triggered()) return;
  triggeredAt_ = Time::Now();
  std::vector<Person*> others;
  for (const Ref<Person>& shopper : shoppers_)
    if (shopper && shopper->IsActiveAndEnabled() && !IsOut(shopper.get())) others.push_back(shopper.get());
  Break(person, others);
}

float ShopperPanic::Elapsed() const { return Time::Now() - triggeredAt_; }

bool ShopperPanic::IsOut(const Person* person) const {
  const auto* game = GimmickVehicleKit::GameOf(this);
  // A missing person counts as out; without a game controller, only being caught is tested.
  return !person || person->IsCaught() || (game && game->IsForfeited(person));
}

ShopperPanic::Walker& ShopperPanic::WalkerOf(const Person& person) { return *person.Owner().Get<Walker>(); }

void ShopperPanic::LoseHead(const Person& person) const {
  if (auto* feelings = person.Owner().Get<Emotion::EnemyEmotionController>()) feelings->ShutdownNow();
  for (const Ref<CartPushLoop>& cart : InLevel::All<CartPushLoop>(*this))
    if (cart->Pusher() == &person) cart->LetGo();
  CartPushLoop::LowerHands(person);
  if (auto* face = person.Owner().InChildren<RagdollFaceExpression>(Search::IncludeInactive))
    face->SetEmotionExpression(Emotion::EmotionKind::Panic, ExpressionType::Terrified);
}

bool ShopperPanic::Faint(Person& person, std::string_view why) {
  // Only a faint that succeeds is counted and logged, so the count matches the log's entries.
  if (!Bola::ForfeitFaint::DropOut(person, "cart")) return false;
  ++faintCount_;
  faintLog_ += fmt::format("{}{}:{}@{:.2f}", faintLog_.empty() ? "" : ",", person.Owner().Name(), why, Elapsed());
  return true;
}

}  // namespace Doduva
