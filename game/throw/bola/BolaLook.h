// How a special bola looks, from the drag line until its level is gone.
//
// This class shows what the element itself describes. An element that shows more has an heir in its own room, which is
// told of the moments of the bola's life; BolaLookFeature knows them all.
#pragma once

#include <array>
#include <memory>

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/throw/stroke/StrokeLine.h"

namespace Engine {
class Light;
class Material;
class SceneObject;
}  // namespace Engine

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaLookProfile;
class BolaTrailedLookProfile;
class BolaView;
class IStrokePreview;

class BolaLook {
 public:
  using Element = std::shared_ptr<const BolaElementDefinition>;

  explicit BolaLook(Element element, std::shared_ptr<const BolaLookProfile> profile = nullptr);
  virtual ~BolaLook();

  // Null: there is only what the element says.
  const std::shared_ptr<const BolaLookProfile>& Profile() const { return profile_; }

  struct Effect {
    SceneObject* prefab = nullptr;
    float scale = 1;
    Effect Or(const Ref<SceneObject>& newer, float newerScale) const {  // what is set of a newer one
      return {newer ? newer.get() : prefab, newerScale > 0 ? newerScale : scale};
    }
  };

  // ---- The drag line, before the throw
  virtual StrokeLine Line() const;
  virtual std::unique_ptr<IStrokePreview> MakePreview(SceneObject& parent) const;  // along it; null: nothing

  // ---- What the bola is made of
  virtual std::shared_ptr<Material> RopeMaterial(bool bound) const;    // null: as in the level's style
  virtual std::shared_ptr<Material> WeightMaterial(bool bound) const;  // likewise
  virtual float RopeWidthScale() const { return 1; }
  virtual bool KeepsWeightColors() const { return false; }  // its weights only shine while others change colour
  virtual Color WeightGlow(Color usual) const;              // at its brightest
  virtual Effect WeightEffect() const;                      // flies with each weight
  virtual float WeightLightIntensity() const;
  virtual Effect BindEffect() const;  // at the end of the wrap

  // ---- The moments of its life
  virtual void OnThrown(BolaView&) {}
  virtual void OnDressed(BolaView&) {}  // rope and weights have new materials: thrown, after a hit, in a new style
  virtual void OnBound(BolaView&) {}
  virtual void OnLateFrame(BolaView&) {}  // the rope has the shape that is seen
  virtual void OnFlightOver() {}          // bound, missed or gone

  void AddWeightEffects(BolaView& bola);  // until the flight is over
  void EndFlight();

 protected:
  static void RestyleTrails(BolaView& bola, const BolaTrailedLookProfile& look);
  static void TurnWeightsToRope(BolaView& bola);  // their tops, from now on

  template <class Part>
  static void Finish(Ref<Part>& part) {  // with its object; for good
    if (part) Destroy(&part->Owner());
    part = nullptr;
  }

  const Element element_;

 private:
  SceneObject& SpawnWeightEffect(SceneObject& weight, const Effect& effect) const;
  Light& CreateWeightLight(SceneObject& weight) const;

  const std::shared_ptr<const BolaLookProfile> profile_;
  std::array<Ref<SceneObject>, 2> weightEffects_;
  std::array<Ref<Light>, 2> weightLights_;
};

}  // namespace Doduva::Bola
