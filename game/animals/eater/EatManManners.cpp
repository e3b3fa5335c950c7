#include "game/animals/eater/EatManManners.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/picture/Mesh.h"
#include "engine/sound/Sound.h"
#include "game/animals/eater/EatManSwallowReaction.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(EatManManners);

using Mood = EatManFace::Mood;

void EatManManners::OnCreate() {
  face_ = Owner().Get<EatManFace>();
  reaction_ = Owner().Get<EatManSwallowReaction>();
  for (const auto& fist : fists) rest_.push_back({fist->LocalPosition(), fist->LocalRotation()});
  lifts_.resize(fists.size());
}

void EatManManners::OnLateFrame() {
  if (!face_) return;
  Speak();
  if (mood_ == Mood::GrumpyIdle && !hurts_ && Time::Now() >= nextPick_) PickDinner();
  LickLips();
  MoveFists();
}

void EatManManners::Speak() {
  const auto say = [](const Clips& clips) { SeManager::Instance().PlayVaried(clips, 0.8f, 0.62f, 0.74f); };
  const bool hurts = reaction_ && reaction_->IsReacting();
  if (std::exchange(hurts_, hurts) != hurts && hurts) return say(hurtSe);
  const Mood mood = face_->CurrentMood();
  if (std::exchange(mood_, mood) == mood) return;
  since_ = Time::Now();
  if (hurts) return;
  if (mood == Mood::OpenWide) say(hungrySe);
  if (mood == Mood::Chewing) say(munchSe);
  if (mood == Mood::Disappointed) say(sulkSe);
  if (mood == Mood::Happy) say(happySe);
}

void EatManManners::PickDinner() {
  std::vector<Bola::RagdollBindable*> menu;
  for (const auto& person : InLevel::People(*this, Search::Active))
    if (person && !person->IsBound()) menu.push_back(person.get());
  nextPick_ = Time::Now() + Random::Range(2.2f, 4.2f);
  face_->Watch(menu.empty()
                   ? nullptr
                   : &menu[static_cast<std::size_t>(Random::Range(0, static_cast<int>(menu.size())))]->Owner());
  if (!menu.empty()) licked_ = -0.5f;  // once he has seen him
}

void EatManManners::LickLips() {
  constexpr float seconds = 1.1f;
  if (licked_ > seconds || !face_->headRenderer || !face_->headRenderer->mesh) return;
  licked_ += Time::Delta();
  const bool licks = mood_ == Mood::GrumpyIdle && !hurts_;
  const float way = Clamp01(licked_ / seconds), out = licks ? 100 * Clamp01(4 * std::min(way, 1 - way)) : 0;
  const float side = SmoothStep01(way);
  const Mesh& mesh = *face_->headRenderer->mesh;
  face_->headRenderer->SetBlendWeight(mesh.BlendShapeIndex("Lick R"), out * (1 - side));
  face_->headRenderer->SetBlendWeight(mesh.BlendShapeIndex("Lick L"), out * side);
}

// ---- Fork and knife --------------------------------------------------------------------------------------

float EatManManners::LiftOf(int fist) const {
  const float t = Time::Now() - since_;
  const auto swing = [&](float hz) { return std::abs(std::sin(Pi * (hz * t + 0.5f * static_cast<float>(fist)))); };
  if (hurts_) return 0.6f + 0.4f * swing(9);
  switch (mood_) {
    case Mood::GrumpyIdle: {
      constexpr float every = 3.6f, bangs = 1.6f;  // s
      return Repeat(t, every) > every - bangs ? swing(2.5f) : 0;
    }
    case Mood::OpenWide:
      return 0.9f + 0.1f * swing(8);
    case Mood::Chewing:
      return 0.35f * swing(2.5f);
    case Mood::Happy:
      return swing(2);
    default:
      return 0;
  }
}

float EatManManners::DroopOf() const { return mood_ == Mood::Disappointed && !hurts_ ? 38 : 0; }

void EatManManners::MoveFists() {
  const float share = 1 - std::exp(-16 * Time::Delta());
  for (std::size_t i = 0; i < rest_.size(); ++i) {
    if (!fists[i]) continue;
    const float before = lifts_[i], side = rest_[i].position.x < 0 ? 1.0f : -1.0f;
    lifts_[i] = Lerp(before, LiftOf(static_cast<int>(i)), share);
    constexpr float low = 0.2f;
    if (mood_ == Mood::GrumpyIdle && before >= low && lifts_[i] < low)
      SeManager::Instance().PlayVaried(bangSe, 0.35f, 0.7f, 0.8f);
    fists[i]->SetLocalPosition(rest_[i].position + Up * (bangHeight * lifts_[i]));
    fists[i]->SetLocalRotation(
        Slerp(fists[i]->LocalRotation(), AngleAxis(side * DroopOf(), Forward) * rest_[i].rotation, share * 0.5f));
  }
}

}  // namespace Doduva
