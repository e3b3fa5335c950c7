// Knocks off what people wear, a mask or a mascot's whole head, as a loose body that flies, spins and lies about. It
// hits nobody on its way. Levels keep such things or let them vanish.
#pragma once

#include <memory>
#include <span>
#include <string>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Collider;
class Mesh;
class Renderer;
class SceneObject;
}  // namespace Engine

namespace Doduva::Bola {

class RagdollDebrisLauncher {
 public:
  struct Params {
    float popUpSpeed = 0;                         // m/s
    float popHorizSpeed = 0;                      // m/s at most, anywhere
    float popForwardSpeed = 0;                    // m/s along the hint
    float spinDeg = 0;                            // degrees/s
    float randomTorqueImpulse = 0;                // N·m·s at most
    float mass = 1;                               // kg
    float lifetime = 0;                           // s, in levels that don't keep it
    float linearDamping = 0, angularDamping = 0;  // 1/s of detached objects; 0: the usual
    std::string debrisLayerName;                  // empty: by the level and the next switch
    bool bolaHittable = false;  // later bolas knock it about; it then belongs to the level, not to the person
  };

  // A copy of what a renderer shows now; hide the renderer yourself. Null, with a warning, when it shows no mesh.
  static SceneObject* Launch(SceneObject* enemyRoot, Renderer* source, Vec3 forwardHint, const Params& p);
  // These objects themselves, together, rolling as a ball of that radius round the first one. Null when there is none.
  static SceneObject* LaunchDetached(SceneObject* enemyRoot, std::span<const Ref<SceneObject>> nodes,
                                     float sphereRadius, Vec3 forwardHint, const Params& p);

  struct Baked {
    std::shared_ptr<Mesh> mesh;  // null: none
    Vec3 holderScale{1, 1, 1};   // of the object that shows it
  };
  static Baked BakeMesh(Renderer& source);  // a skinned one in its present pose
  static std::string ResolveDebrisLayerName(const std::string& requested, bool keep,
                                            bool bolaHittable);  // empty: as it is
  static SceneObject* ResolveDebrisParent(SceneObject& enemyRoot, bool bolaHittable);
  static bool ResolveKeepDebris(const SceneObject& enemyRoot);
  static void SetLayerRecursive(SceneObject& object, int layer);
  static void IgnoreRagdollCollision(const SceneObject& person, Collider& debris);
  static void IgnoreLevelRagdollCollisions(const SceneObject& enemyRoot, Collider& debris);  // nobody in the level
  static void IgnoreOverlappingDynamics(Collider& debris, Vec3 center, float radius);        // as long as it does
  static Vec3 RollAngularVelocity(Vec3 velocity, Vec3 up, float radius);  // rad/s of a ball that rolls without sliding
};

}  // namespace Doduva::Bola
