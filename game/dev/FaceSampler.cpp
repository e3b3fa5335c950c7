#include "game/dev/FaceSampler.h"

#include "engine/core/Log.h"
#include "game/people/face/FaceExpressionLibrary.h"
#include "game/people/face/RagdollFaceExpression.h"

namespace Doduva {

COMPONENT(FaceSampler);

Routine FaceSampler::Show() {
  const auto people = Owner().AllInChildren<RagdollFaceExpression>();
  const auto count = library ? library->entries.size() : 0;
  for (std::size_t next = 0; count > 0;) {
    for (RagdollFaceExpression* person : people) {
      const FaceExpressionLibrary::Entry& entry = library->entries[next++ % count];
      person->HoldPose(entry.pose);
      Log::Info(fmt::format("[FaceSampler] {}: {}", person->Owner().Name(), entry.id));
    }
    co_await Seconds(seconds);
  }
}

}  // namespace Doduva
