// A person with a role: knows which of its motions it plays, and holds itself a little differently from the others.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/moves/MotionRoleResolver.h"

namespace Doduva::ActiveRagdoll {

class ActiveRagdollController;

class EnemyRoleActor : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = -20;  // bends the animated twin before the body takes its pose
  using Assignment = MotionRoleResolver::Assignment;

  std::shared_ptr<EnemyRole> role;
  int enemyIndex = -1;  // the person's number in the level; −1: its place among the level's actors
  FIELDS(role, enemyIndex)

  // Resolves it on first request, and again for another gait. None when the role has no motion for it.
  std::optional<Assignment> TryGetAssignment(Gait gait);

  const std::shared_ptr<EnemyRole>& Role() const { return role; }
  const MotionLeaf* Leaf() const { return assignment_ ? assignment_->leaf.get() : nullptr; }
  MotionJitter Jitter() const { return assignment_ ? assignment_->jitter : MotionJitter{}; }
  const std::string& LevelKey() const { return levelKey_; }
  int ResolvedIndex() const { return resolvedIndex_; }  // −1 before
  bool IsAssigned() const { return assignment_.has_value(); }

  void OnLateFrame() override;

 private:
  struct Bone {  // of the animated twin
    Ref<SceneObject> object;
    std::optional<Quat> written;  // in its parent; an animator that stands still leaves it there
  };
  void Resolve(Gait gait);
  int IndexIn(const SceneObject& levelRoot) const;
  void FindBones();
  static void Bend(Bone& bone, Quat offset);

  std::optional<Gait> resolvedGait_;
  std::optional<Assignment> assignment_;
  std::string levelKey_;
  int resolvedIndex_ = -1;
  Ref<ActiveRagdollController> controller_;
  bool hasBones_ = false;
  Bone spine_, head_;
};

}  // namespace Doduva::ActiveRagdoll
