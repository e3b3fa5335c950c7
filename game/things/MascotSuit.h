// Somebody in a mascot's costume. Bound, they lose its big head, which rolls toward the viewer, and everybody sees who
// was in there. Fire scorches the fur; water soaks it, and then it is heavy.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/IMouthJetBlocker.h"
#include "game/people/bound/RagdollBindable.h"

namespace Engine {
class AudioClip;
class Material;
class Renderer;
class Rigidbody;
}  // namespace Engine
namespace Doduva::ActiveRagdoll {
class RagdollWalker;
}

namespace Doduva::Bola {

class RagdollBurnReaction;

class MascotSuit : public Component,
                   public IElementBindReceiver,
                   public IElementFieldListener,
                   public IMouthJetBlocker {
 public:
  using Companions = With<RagdollBindable>;
  using Element = std::shared_ptr<BolaElementDefinition>;
  using MaterialPtr = std::shared_ptr<Material>;
  using MaterialList = std::vector<MaterialPtr>;
  static constexpr bool Single = true;

  Ref<SceneObject> head;                          // a ball about its own origin, without a collider
  float headRadius = 0.42f;                       // m, before its scale
  std::vector<Ref<Renderer>> faceRenderers;       // hidden in there; none: face, hair and what else is on the real head
  float popUpSpeed = 3.2f;                        // m/s
  float popTowardCameraSpeed = 1.3f;              // m/s; behind the body nobody would see it
  float popHorizSpeed = 0.5f;                     // m/s at most, anywhere
  float headMass = 2;                             // kg
  float rollDamping = 0.9f;                       // 1/s
  float headLifetime = 10;                        // s, in levels that don't keep it
  std::vector<std::shared_ptr<AudioClip>> popSe;  // one by chance

  // The fur: the same place in each list is the same piece.
  MaterialList dryMaterials, scorchedMaterials, soakedMaterials;
  Ref<SceneObject> scorchFx;
  Ref<SceneObject> scorchSmoke;  // part of the costume; rises for so many seconds
  float smokeSeconds = 3;
  float soakedSpeedMultiplier = 0.4f;
  float soakedPopScale = 0.45f, soakedMassScale = 2.5f;  // of the head, full of water
  Ref<SceneObject> soakFx;
  Ref<SceneObject> soakDrip;  // part of the costume
  float elementReach = 1.8f;  // m across the floor
  FIELDS(head, headRadius, faceRenderers, popUpSpeed, popTowardCameraSpeed, popHorizSpeed, headMass, rollDamping,
         headLifetime, popSe, dryMaterials, scorchedMaterials, soakedMaterials, scorchFx, scorchSmoke, smokeSeconds,
         soakedSpeedMultiplier, soakedPopScale, soakedMassScale, soakFx, soakDrip, elementReach)

  bool IsScorched() const { return scorched_; }
  bool IsSoaked() const { return soaked_; }
  bool IsHeadOff() const { return headOff_; }
  SceneObject* LaunchedHead() const { return launchedHead_.get(); }
  bool IsFur(const MaterialPtr& material) const;
  bool BlocksMouthJet() const override { return true; }

  static MaterialPtr SwapMaterial(const MaterialPtr& material, const MaterialList& from, const MaterialList& to);

  void OnElementBindReaction(const Element& element, Vec3 point) override;
  void OnElementBindReaction(BolaView&, Vec3 point, const Element& element) override { ReactNear(point, element); }
  void OnElementLanded(BolaView&, Vec3 point, const Element& element) override { ReactNear(point, element); }

  void OnCreate() override;
  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnFrame() override;

 private:
  void ReactNear(Vec3 point, const Element& element);
  void ReactTo(BolaElementKind kind);
  void Scorch();
  void Soak();
  void PopHead();
  Vec3 HeadWay() const;
  void FindFace();
  void ShowFace(bool shown) const;
  void SwapFur(const MaterialList& from, const MaterialList& to) const;
  Vec3 Middle() const;  // the hips

  Ref<RagdollBindable> bindable_;
  Ref<ActiveRagdoll::RagdollWalker> walker_;
  Ref<RagdollBurnReaction> burn_;
  std::vector<Ref<Renderer>> renderers_;
  Ref<SceneObject> launchedHead_;
  Vec3 impactVelocity_{};  // m/s of the last bola
  bool scorched_ = false, soaked_ = false, headOff_ = false;
  float nextBurnPoll_ = 0;  // s
};

}  // namespace Doduva::Bola
