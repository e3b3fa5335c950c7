// Lets people drop out of play who have left the screen, fallen out of the level or gone too far away to be hit.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/levels/clear/OffscreenForfeitMath.h"

namespace Engine {
class Camera;
}

namespace Doduva::Bola {

class BolaConfig;
class BolaGameController;
class IBindable;

class OffscreenForfeitWatcher : public Component {
 public:
  static constexpr bool Single = true;
  // On the level's object; begins anew when there is one already.
  static OffscreenForfeitWatcher& EnsureFor(BolaGameController& controller, std::shared_ptr<BolaConfig> config,
                                            const std::vector<Ref<IBindable>>& targets, SceneObject& host);

  int WatchedCount() const { return static_cast<int>(watched_.size()); }
  int ForfeitedCount() const { return forfeitedCount_; }
  float MaxOffscreenSeconds() const;

  OffscreenForfeitWatcher();
  ~OffscreenForfeitWatcher() override;
  void OnFrame() override;

 private:
  struct Watched {
    Ref<IBindable> target;
    OffscreenForfeitMath::State state;
  };
  void Watch(Watched& watched, const Camera& camera, const OffscreenForfeitMath::Params& params);

  Ref<BolaGameController> controller_;
  std::shared_ptr<BolaConfig> config_;
  std::vector<Watched> watched_;
  int forfeitedCount_ = 0;
};

}  // namespace Doduva::Bola
