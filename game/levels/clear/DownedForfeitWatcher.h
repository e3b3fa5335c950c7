// Lets people drop out of play who lie on the ground and don't get up. They faint, with stars over their heads.
#pragma once

#include <limits>

#include "game/levels/clear/DownedForfeitMath.h"
#include "game/levels/clear/ForfeitWatcher.h"

namespace Doduva::Bola {

class IPersonTarget;
class StunRing;

struct DownedPerson : DownedForfeitMath::State {
  Ref<IPersonTarget> person;
  float bindStartedAt = -std::numeric_limits<float>::infinity();  // s of game time
  float stillSeconds = 0;                                         // thrown, he may end up sitting
};

class DownedForfeitWatcher : public ForfeitWatcher<DownedPerson> {
 public:
  // On the level's object; begins anew when there is one already.
  static DownedForfeitWatcher& EnsureFor(BolaGameController& controller, std::shared_ptr<const ForfeitTuning> tuning,
                                         const std::vector<Ref<IBindable>>& targets, SceneObject& host);

  float MaxDownSeconds() const { return Longest(&DownedPerson::downSeconds); }

  DownedForfeitWatcher();
  ~DownedForfeitWatcher() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  void Watch(Watched& watched);
  void Release();

  std::vector<Ref<StunRing>> stars_;
};

}  // namespace Doduva::Bola
