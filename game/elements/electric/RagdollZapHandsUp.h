// Both hands shoot up and stay there, palms to the viewer; everybody's a little differently.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
class RagdollWalker;
enum class RagdollEffectorId : int;
enum class RagdollPartId : int;
}  // namespace Doduva::ActiveRagdoll

namespace Doduva::Bola {

class RagdollBindable;

class RagdollZapHandsUp : public Component {
 public:
  static constexpr bool Single = true;

  bool Play(float seconds, int eventId);  // or longer, while they are up; false when they stay down
  void Clear();
  void SetKeepAfterBound(bool keep) { keepAfterBound_ = playing_ && keep; }
  void ForgoAnimRestore() { returns_ = false; }  // whoever drops the person afterwards needs the body as it is
  bool WillRestoreAnimDriven() const { return playing_ && returns_; }
  bool IsPlaying() const { return playing_; }

  static bool ShouldPlayHandsUp(bool hasController, bool hasWalker, bool preserveIdleMotion, bool isBound) {
    return hasController && hasWalker && !preserveIdleMotion && !isBound;
  }

  float Reach = 0;                   // m from the shoulders
  Vec3 LeftTarget{}, RightTarget{};  // right, up, forward of the person, m

  void OnCreate() override;
  void OnFrame() override;
  void OnDisable() override { Clear(); }

 private:
  float ArmLength(ActiveRagdoll::RagdollPartId upper, ActiveRagdoll::RagdollPartId lower,
                  ActiveRagdoll::RagdollEffectorId hand) const;
  void RaiseHands(int eventId);
  void ShakeArms(bool hard);

  Ref<RagdollBindable> bindable_;
  Ref<ActiveRagdoll::RagdollWalker> walker_;
  Ref<ActiveRagdoll::ActiveRagdollController> controller_;
  bool playing_ = false;
  bool returns_ = false;  // to its animation at the end
  bool keepAfterBound_ = false;
  float remaining_ = 0;  // s
};

}  // namespace Doduva::Bola
