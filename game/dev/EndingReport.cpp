/*
 * Judges the final picture of a cleared level and writes one line to the log. TellOf waits, calls
 * Tell and then reports the goal. Tell counts the people of whom IsSeen finds hips or head, and
 * lists the others with their places.
 */
#include "game/dev/EndingReport.h"

#include "engine/app/App.h"
#include "engine/core/Layers.h"
#include "engine/core/Log.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/gimmicks/water/WaterBody.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

namespace {
bool IsSeen(const Camera& camera, const Rigidbody* part) {
  if (!part || WaterBody::TryGetWaterAt(part->Position())) return false;
  const Vec3 at = camera.WorldToViewport(part->Position());
  // z at or below 0 is behind the camera; x and y run from 0 to 1 across the picture, and its very
  // edge doesn't count.
  if (at.z <= 0 || at.x <= 0 || at.x >= 1 || at.y <= 0 || at.y >= 1) return false;
  const Vec3 eye = camera.Owner().Position(), way = part->Position() - eye;
  constexpr float hole = 1.5f;  // m: melted ice still has its collider
  // The ray stops 1.5 m short of the part: at 10 m only the first 8.5 m can hide it. Debris is
  // left out.
  const auto first = Physics::Ray(eye, way, Length(way) - hole, ~Layers::Mask({"Debris"}) & Layers::Usual);
  // Only a hit without a body hides the part, so other people and loose things in front don't.
  return !first || first->body;
}

bool IsSeen(const Camera& camera, const Bola::RagdollBindable& person) {
  // Somebody still standing doesn't count, however well in view.
  const bool isDown = person.IsBound() || person.StandingSupportSuppressed();
  return isDown && (IsSeen(camera, KnockDown::HipsOf(&person)) || IsSeen(camera, KnockDown::HeadOf(&person)));
}
}  // namespace

Routine EndingReport::TellOf(Ref<Level> level) {
  constexpr float untilRead = 1.2f;  // s from the clear until the whole word is there
  co_await Seconds(untilRead);
  // The level may be gone after the wait, hence the Ref. The goal is reported all the same, so the
  // run can end.
  if (level) Tell(*level);
  App::GoalReached();
}

void EndingReport::Tell(const Level& level) {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const auto people = InLevel::People(level, Search::Active);
  std::size_t seen = 0;
  std::string others;
  for (const auto& person : people)
    if (IsSeen(*camera, *person))
      ++seen;
    else
      others += fmt::format("; not {} at {}", person->Owner().Name(), ToText(GimmickRagdoll::BodyPoint(person.get())));
  Log::Info(fmt::format("Ending: {} of {} people are in the picture{}", seen, people.size(), others));
}

}  // namespace Doduva
