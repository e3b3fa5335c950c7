// A trampoline on which people hop. Whoever falls onto it is bounced up again, and the bound are thrown off it. Its
// fabric gives way below feet and bodies; fire burns a hole into it, and frozen it bounces nobody.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/gimmicks/Passenger.h"
#include "game/people/moves/PoseIndex.h"

namespace Engine {
class AudioClip;
class Material;
class Mesh;
class MeshRenderer;
}  // namespace Engine
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class TrampolineBed : public Component, public Bola::IElementFieldListener {
 public:
  using Person = Bola::RagdollBindable;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  enum class BedState : int { Intact = 0, Burning = 1, Holed = 2, Frozen = 3 };
  static constexpr int Order = -10;

  float bedRadius = 1.35f;  // m; its middle at the origin
  Ref<Collider> bedCollider;
  Ref<MeshRenderer> bedVisual;  // of so many vertices that it can dent, round the same middle
  Ref<SceneObject> burntRim;    // shows once there is a hole

  std::vector<Ref<Person>> bouncers;
  float hopHeight = 0.75f;     // m
  float dwellSeconds = 0.22f;  // that they are sunk in
  float sagDepth = 0.28f;      // m
  ActiveRagdoll::PoseIndex bouncePoseIndex = "ShowHang";

  float dentSpread01 = 0.6f;       // of the radius
  float impactDentDepth = 0.4f;    // m, below a body that is bounced,
  float impactDentSeconds = 0.3f;  // and how long it lasts

  float boundBounceUp = 7.5f, boundBounceOut = 2.6f;  // m/s, of the bound
  float outTowardCamera = 0.5f;                       // 0..1 of the way outward to the player's side
  float restitution = 0.75f;                          // of the speed of a fall,
  float minBounceUp = 2.5f;                           // m/s; who would rise slower stays lying
  float tumbleDegPerSecond = 320;                     // of the bound
  float bounceCooldown = 0.35f;                       // s

  float elementMargin = 0.6f, elementHeight = 2.5f;  // m beside and above it where elements reach it
  float burnSeconds = 0.7f;
  Ref<SceneObject> fireFx, frostFx;
  float fireFxSeconds = 2.5f, frostFxSeconds = 2.5f;
  std::shared_ptr<Material> frozenMaterial;
  std::vector<std::shared_ptr<AudioClip>> bounceSe;
  FIELDS(bedRadius, bedCollider, bedVisual, burntRim, bouncers, hopHeight, dwellSeconds, sagDepth, bouncePoseIndex,
         dentSpread01, impactDentDepth, impactDentSeconds, boundBounceUp, boundBounceOut, outTowardCamera, restitution,
         minBounceUp, tumbleDegPerSecond, bounceCooldown, elementMargin, elementHeight, burnSeconds, fireFx, frostFx,
         fireFxSeconds, frostFxSeconds, frozenMaterial, bounceSe)

  BedState State() const { return state_; }
  int BounceCount() const { return bounceCount_; }
  bool Burn();
  bool Freeze();

  static float CycleSeconds(float hopHeight, float dwellSeconds);
  static float HopOffset(float time, float hopHeight, float dwellSeconds, float sagDepth);  // m; below 0 in the fabric
  static float RimFalloff(Vec3 at, float radius);  // 1 in the middle, 0 at the rim
  static float DentDepth(Vec3 at, Vec3 center, float depth, float radius, float spread01);
  static Vec3 OutwardDirection(Vec3 point, Vec3 center, float towardCamera);
  Vec3 BounceVelocity(Vec3 hips, float fallSpeed, bool isBound) const;  // none for who stays lying

  void OnElementReached(Vec3 point, const Element& element) override { React(point, element); }

  void OnEnable() override;
  void OnStart() override;
  void OnPhysicsStep() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  struct Hopper {
    Passenger passenger;
    float phase = 0;   // s ahead of the first
    float offset = 0;  // m above the bed
  };
  struct Dent {
    Vec3 at{};  // in its space
    float depth = 0;
    float since = -1;  // s of game time; below 0: for this frame
  };

  void React(Vec3 point, const Element& element);
  void OpenHole();
  std::vector<Person*> PeopleOver() const;
  void Hop(Hopper& hopper);
  static void ComeDown(const Hopper& hopper);
  void Bounce(Person& person, Vec3 at);
  void ShowDents();

  BedState state_ = BedState::Intact;
  std::vector<Hopper> hoppers_;
  std::unordered_map<Ref<Person>, float> nextBounceTime_;  // s of game time
  std::vector<Dent> dents_;
  std::shared_ptr<Mesh> fabric_;
  std::vector<Vec3> flat_;
  bool isFlat_ = true;
  float started_ = 0;     // s of game time
  float liveliness_ = 1;  // 0..1 of their hops, which die away on ice
  int bounceCount_ = 0;
};

}  // namespace Doduva
