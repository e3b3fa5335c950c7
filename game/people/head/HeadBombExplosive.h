// Makes the bomb that a person wears for a head a real one: fire lights its fuse, and it blows over whoever stands
// near.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/fire/ignition/IExternallyIgnitable.h"
#include "game/elements/fire/ignition/IIgnitionExplosionSource.h"
#include "game/elements/fire/ignition/IInstantDetonatable.h"
#include "game/people/head/RagdollHeadFood.h"
#include "game/people/head/RagdollHeadFoodSet.h"

namespace Engine {
class AudioClip;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva::ActiveRagdoll {

class HeadBombExplosive : public Component,
                          public Bola::IExternallyIgnitable,
                          public Bola::IIgnitionExplosionSource,
                          public Bola::IInstantDetonatable {
 public:
  using Companions = With<RagdollHeadFood>;
  using Element = Bola::BolaElementDefinition;
  static constexpr bool Single = true;

  float fuseSeconds = 1;
  Ref<SceneObject> fuseEffectPrefab;  // rides on the head; the flame of whatever lit it unless set
  float fuseEffectScale = 0.3f;
  std::shared_ptr<AudioClip> fuseSe;
  float fuseSeVolume = 0.8f;

  Ref<SceneObject> explosionEffectPrefab;
  float explosionEffectScale = 0.9f;
  float smokeOpacity = 0.45f;  // of that effect's smoke, 0..1: what lies behind stays in sight
  float smokeAmount = 0.6f;
  std::shared_ptr<AudioClip> explosionSe;
  float explosionSeVolume = 0.45f;
  float blastRadius = 2.2f;   // m; 0: it throws nothing
  float blastSpeed = 5.5f;    // m/s, outward
  float blastUpSpeed = 3.5f;  // m/s

  std::shared_ptr<RagdollHeadFoodSet> remains;  // for a head afterwards; the face would hang in the air unless set
  std::shared_ptr<Element> burnElement;         // sets its wearer on fire; whatever lit it unless set
  float fallbackHeadHeight = 1.75f;             // m above the feet, without an item
  FIELDS(fuseSeconds, fuseEffectPrefab, fuseEffectScale, fuseSe, fuseSeVolume, explosionEffectPrefab,
         explosionEffectScale, smokeOpacity, smokeAmount, explosionSe, explosionSeVolume, blastRadius, blastSpeed,
         blastUpSpeed, remains, burnElement, fallbackHeadHeight)

  bool IsArmed() const { return armed_; }  // its fuse burns
  bool HasExploded() const { return hasExploded_; }
  bool CanIgnite() const override { return IsActiveAndEnabled() && !armed_ && !hasExploded_; }
  Vec3 IgnitePoint() const override;
  bool TryIgniteExternally(const std::shared_ptr<Element>& element) override;
  // While a rope winds round its wearer: once he is bound.
  bool TryDetonateNow(const std::shared_ptr<Element>& element) override;
  void Explode();  // once
  Event<Vec3>& Exploded() override { return exploded_; }

  void EditorSetup(SceneObject* explosionEffect, std::shared_ptr<AudioClip> explosionClip,
                   std::shared_ptr<AudioClip> fuseClip, std::shared_ptr<Element> element, float fuse);
  static int AttenuateSmoke(SceneObject* effect, float opacity, float amount);  // how many smoke systems it has

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnFrame() override;

 private:
  void LightFuse(const Element* element);
  void FoldFuse();
  void LeaveRemains();
  void ShowExplosion(Vec3 center);
  void BurnWearer(Vec3 center);
  void OnWearerBound();

  Ref<RagdollHeadFood> headFood_;
  Ref<Bola::RagdollBindable> wearer_;
  Ref<SceneObject> fuseFx_;
  float fuseTimer_ = 0;  // s left
  bool armed_ = false, hasExploded_ = false;
  float ropeHitAt_ = -1;   // s of game time; −1: not yet
  float waitsSince_ = -1;  // the same, for the end of the bind, to go off then
  Event<Vec3> exploded_;
};

}  // namespace Doduva::ActiveRagdoll
