/*
 * Gives the eater his voice, his glances at people, his breath and tears, a shoe to spit out and
 * the beat of his fists, following the face's mood and whether the reaction is busy. OnLateFrame
 * calls Speak first because it takes over mood_, hurts_ and since_, which the other methods read.
 * The face is driven from here just while the leftover is spat out. While he hurts, licking,
 * effects and leftover give way, and the fists shake.
 */
#include "game/animals/eater/EatManManners.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Mesh.h"
#include "engine/sound/Sound.h"
#include "game/animals/eater/EatManSwallowReaction.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(EatManManners);

using Mood = EatManFace::Mood;

void EatManManners::OnCreate() {
  face_ = Owner().Get<EatManFace>();
  reaction_ = Owner().Get<EatManSwallowReaction>();
  // Every fist must be set here. rest_ and lifts_ run parallel to fists, and MoveFists counts by
  // rest_, so the list must not shrink or change its order later.
  for (const auto& fist : fists) rest_.push_back({fist->LocalPosition(), fist->LocalRotation()});
  lifts_.resize(fists.size());
}

void EatManManners::OnLateFrame() {
  if (!face_) return;
  Speak();
  if (mood_ == Mood::GrumpyIdle && !hurts_ && Time::Now() >= nextPick_) PickDinner();
  LickLips();
  ShowWhile(mood_ == Mood::OpenWide && !hurts_, air_, breath, face_->MouthWorldPoint());
  const Vec3 eyes = face_->eyeL && face_->eyeR ? Lerp(face_->eyeL->Position(), face_->eyeR->Position(), 0.5f)
                                               : face_->MouthWorldPoint();
  ShowWhile(mood_ == Mood::Disappointed && !hurts_, weeping_, tears, eyes);
  ChewUp();
  MoveFists();
}

void EatManManners::Speak() {
  const auto say = [](const Clips& clips) { SeManager::Instance().PlayVaried(clips, 0.8f, 0.62f, 0.74f); };
  const bool hurts = reaction_ && reaction_->IsReacting();
  // He cries once, when the pain begins. A change of mood in that frame is left to the next, which
  // takes it over without a voice if he still hurts.
  if (std::exchange(hurts_, hurts) != hurts && hurts) return say(hurtSe);
  const Mood mood = face_->CurrentMood();
  if (std::exchange(mood_, mood) == mood) return;
  since_ = Time::Now();
  // Any other mood clears it, so a chew cut short before its 0.7 s leaves no shoe.
  hasLeftover_ = mood == Mood::Chewing;
  if (hurts) return;
  if (mood == Mood::OpenWide) {
    say(hungrySe);
    say(inhaleSe);
  }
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
  // Half a second of delay: below 0 LickLips just counts up, with the tongue's weight at 0.
  if (!menu.empty()) licked_ = -0.5f;  // once he has seen him
}

void EatManManners::LickLips() {
  constexpr float seconds = 1.1f;
  if (licked_ > seconds || !face_->headRenderer || !face_->headRenderer->mesh) return;
  licked_ += Time::Delta();
  const bool licks = mood_ == Mood::GrumpyIdle && !hurts_;
  // Rises over the first quarter and falls over the last: 40 at a tenth of the way, 100 from 0.25
  // to 0.75. When he may not lick it is 0 but time runs on, so the tongue goes back in.
  const float way = Clamp01(licked_ / seconds), out = licks ? 100 * Clamp01(4 * std::min(way, 1 - way)) : 0;
  const float side = SmoothStep01(way);
  const Mesh& mesh = *face_->headRenderer->mesh;
  face_->headRenderer->SetBlendWeight(mesh.BlendShapeIndex("Lick R"), out * (1 - side));
  face_->headRenderer->SetBlendWeight(mesh.BlendShapeIndex("Lick L"), out * side);
}

SceneObject* EatManManners::Make(const Ref<SceneObject>& thing, Vec3 position, Quat rotation) const {
  constexpr float usual = 7;
  SceneObject* made = LevelFx::Spawn(thing.get(), position, rotation);
  if (made) LevelFx::Resize(*made, Owner().Scale().y / usual);
  return made;
}

void EatManManners::ShowWhile(bool on, Ref<SceneObject>& shown, const Ref<SceneObject>& effect, Vec3 position) const {
  // Acts just when the two differ, so position counts for the spawn and a running effect isn't
  // moved.
  if (on == static_cast<bool>(shown)) return;
  constexpr float linger = 1;  // s
  if (on)
    shown = Make(effect, position, Owner().Rotation());
  else
    LevelFx::LetDieDown(std::exchange(shown, nullptr).get(), linger);
}

// The shoe comes last, between pursed lips.
void EatManManners::ChewUp() {
  constexpr float chews = 0.7f, purses = 0.16f, spits = 0.4f;  // s
  if (hasLeftover_ && Time::Now() - since_ >= chews && !face_->HasIncoming() && !hurts_) {
    hasLeftover_ = false;
    puckered_ = 0;
  }
  if (puckered_ > spits) return;
  const bool isDue = puckered_ < purses;
  // Infinity drops the spit altogether; the next leftover starts from 0 again.
  puckered_ = hurts_ ? Infinity : puckered_ + Time::Delta();
  if (hurts_) return;  // somebody else drives his face now
  // The frame that passes 0.4 s gives the face back; after it the method returns early.
  face_->SetExternalDrive(puckered_ <= spits);
  for (int shape = 0; shape < EatManShapeNames::Count; ++shape) face_->SetBlend(static_cast<EatManShape>(shape), 0);
  const bool isPursed = puckered_ < purses;
  face_->SetBlend(isPursed ? EatManShape::CheekRPuff : EatManShape::Ooh, 1);
  face_->SetBlend(isPursed ? EatManShape::CheekLPuff : EatManShape::BrowRUp, 1);
  face_->SetEyeShape(1, isPursed ? 0.3f : 1, 1);
  // True in the one frame that crosses 0.16 s, so a single shoe flies, even if that frame is long.
  if (isDue && !isPursed) Spit();
}

void EatManManners::Spit() {
  SceneObject* shoe = Make(leftover, face_->MouthWorldPoint(), Random::Rotation());
  auto* body = shoe ? shoe->Get<Rigidbody>() : nullptr;
  if (!body) return;
  const float aside = Random::Value() < 0.5f ? -1.0f : 1.0f;
  body->SetVelocity(Owner().Forward() * Random::Range(2.0f, 3.2f) + Up * Random::Range(2.5f, 3.5f) +
                    Owner().Right() * (aside * Random::Range(1.0f, 2.2f)));
  body->SetAngularVelocity(Random::OnUnitSphere() * 9.0f);
  SeManager::Instance().PlayVaried(spitSe, 0.8f, 0.7f, 0.8f);
}

// ---- Fork and knife --------------------------------------------------------------------------------------

float EatManManners::LiftOf(int fist) const {
  const float t = Time::Now() - since_;
  // The sine without its sign peaks hz times a second. Half a beat more for the second fist puts
  // it down while the first is up.
  const auto swing = [&](float hz) { return std::abs(std::sin(Pi * (hz * t + 0.5f * static_cast<float>(fist)))); };
  if (hurts_) return 0.6f + 0.4f * swing(9);
  switch (mood_) {
    case Mood::GrumpyIdle: {
      constexpr float every = 3.6f, bangs = 1.6f;  // s
      // Counted from the change of mood: still for 2 s, then 1.6 s of banging, which is four beats
      // at 2.5 a second.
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
    // Heard when the eased lift, which lags behind the swing, falls through 0.2; resting below
    // that makes no sound.
    if (mood_ == Mood::GrumpyIdle && before >= low && lifts_[i] < low)
      SeManager::Instance().PlayVaried(bangSe, 0.35f, 0.7f, 0.8f);
    fists[i]->SetLocalPosition(rest_[i].position + Up * (bangHeight * lifts_[i]));
    fists[i]->SetLocalRotation(
        Slerp(fists[i]->LocalRotation(), AngleAxis(side * DroopOf(), Forward) * rest_[i].rotation, share * 0.5f));
  }
}

}  // namespace Doduva
