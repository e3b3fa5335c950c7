// Lets people drop out of play who lie on the ground and don't get up. They faint, with stars over their heads.
#pragma once

#include <limits>
#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/levels/clear/DownedForfeitMath.h"

namespace Doduva::Bola {

class BolaConfig;
class BolaGameController;
class IBindable;
class IPersonTarget;
class StunRing;

class DownedForfeitWatcher : public Component {
 public:
  static constexpr bool Single = true;
  // On the level's object; begins anew when there is one already.
  static DownedForfeitWatcher& EnsureFor(BolaGameController& controller, std::shared_ptr<BolaConfig> config,
                                         const std::vector<Ref<IBindable>>& targets, SceneObject& host);

  int WatchedCount() const { return static_cast<int>(watched_.size()); }
  int ForfeitedCount() const { return forfeitedCount_; }
  float MaxDownSeconds() const;

  DownedForfeitWatcher();
  ~DownedForfeitWatcher() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  struct Watched {
    Ref<IBindable> target;
    Ref<IPersonTarget> person;  // the same one
    DownedForfeitMath::State state;
    float bindStartedAt = -std::numeric_limits<float>::infinity();  // s of game time
  };
  void Watch(Watched& watched, const BolaConfig& tuning);
  void Release();

  Ref<BolaGameController> controller_;
  std::shared_ptr<BolaConfig> config_;
  std::vector<Watched> watched_;
  std::vector<Ref<StunRing>> stars_;
  int forfeitedCount_ = 0;
};

}  // namespace Doduva::Bola
