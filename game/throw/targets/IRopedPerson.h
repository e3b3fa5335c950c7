// What a bound rope asks of a person, beyond what it asks of every target: limbs to lie on and to catch.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class ICoilFollowSource;
struct BodyShape;
class SeenBody;
struct VerticalLoopCatchCapsule;
struct VerticalLoopSkinBone;

class IRopedPerson {
 public:
  virtual ~IRopedPerson() = default;
  virtual float BindScale() const = 0;                             // size of the person, 1 for an ordinary one
  virtual std::optional<Pose> TryGetPartPose(int part) const = 0;  // of a RagdollPartId's bone, world

  // ---- Just before the person is bound
  // By a loop over head and legs. Limp: the trunk hangs; tangled: the rope's ends are wound round arms or thighs.
  virtual void PrepareVerticalLoopBound(bool limp, bool tangled) = 0;
  virtual bool
  OnHorizontalRewrap() = 0;  // bound again, now round the body: ends the limp flail; false when there was none
  virtual void SuppressStartScream() = 0;  // somebody else screams for it

  // ---- What the coil then lies on
  // In place of the person itself, which is null: the body of a costume. Of a loop the legs keep their pose to the
  // hips.
  virtual std::shared_ptr<ICoilFollowSource> ResolveCoilFollowSource(bool verticalLoop) = 0;
  // Limbs that can catch a loose end; armPick chooses the arm, −1 for none. Both return how many they wrote.
  virtual int CollectVerticalLoopCatchCapsules(int armPick, bool thighs,
                                               std::span<VerticalLoopCatchCapsule> into) const = 0;
  virtual int CollectVerticalLoopSkinBones(bool leftArm, bool rightArm, std::span<VerticalLoopSkinBone> into) const = 0;
  virtual void SetVerticalLoopCaught(bool leftArm, bool rightArm, bool thighs) = 0;
  virtual bool IsVerticalLoopCaught(int part) const = 0;
  virtual void AddBodyShapes(std::vector<BodyShape>& into) const = 0;  // all of the body, as it is in this frame
  virtual SeenBody* Seen() { return nullptr; }  // what the player sees of it; null until that is measured

  // ---- In a bundle
  virtual void HoldSupportForClusterLaunch(float seconds) = 0;  // can't stand while the bundle hops
};

}  // namespace Doduva::Bola
