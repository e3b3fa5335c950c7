// Lets people drop out of play who have left the screen, fallen out of the level or gone too far away to be hit.
#pragma once

#include "game/levels/clear/ForfeitWatcher.h"
#include "game/levels/clear/OffscreenForfeitMath.h"

namespace Engine {
class Camera;
}

namespace Doduva::Bola {

class OffscreenForfeitWatcher : public ForfeitWatcher<OffscreenForfeitMath::State> {
 public:
  // On the level's object; begins anew when there is one already.
  static OffscreenForfeitWatcher& EnsureFor(BolaGameController& controller, std::shared_ptr<const ForfeitTuning> tuning,
                                            const std::vector<Ref<IBindable>>& targets, SceneObject& host);

  float MaxOffscreenSeconds() const { return Longest(&OffscreenForfeitMath::State::offscreenSeconds); }

  OffscreenForfeitWatcher();
  ~OffscreenForfeitWatcher() override;
  void OnFrame() override;

 private:
  void Watch(Watched& watched, const Camera& camera);
};

}  // namespace Doduva::Bola
