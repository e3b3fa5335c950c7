/*
 * Deals the faces of a library out to the people below its object and logs who shows which, so
 * that a face in the picture can be found by its id.
 */
#include "game/dev/FaceSampler.h"

#include "engine/core/Log.h"
#include "game/people/face/FaceExpressionLibrary.h"
#include "game/people/face/RagdollFaceExpression.h"

namespace Doduva {

COMPONENT(FaceSampler);

Routine FaceSampler::Show() {
  const auto people = Owner().AllInChildren<RagdollFaceExpression>();
  if (!library || library->entries.empty()) co_return;
  // next runs on over people and rounds. With 2 people and 5 faces the rounds show 0 and 1, 2 and
  // 3, then 4 and 0.
  for (std::size_t next = 0;;) {
    for (RagdollFaceExpression* person : people) {
      const FaceExpressionLibrary::Entry& entry = library->entries[next++ % library->entries.size()];
      person->HoldPose(entry.pose);
      Log::Info(fmt::format("[FaceSampler] {}: {}", person->Owner().Name(), entry.id));
    }
    co_await Seconds(seconds);
  }
}

}  // namespace Doduva
