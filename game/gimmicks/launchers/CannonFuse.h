// A cord on the floor that ends at a cannon's breech. A fire bola lights it, and the fire runs both ways.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/IElementFlightListener.h"
#include "game/gimmicks/Polyline.h"

namespace Engine {
class AudioClip;
class LineRenderer;
}  // namespace Engine

namespace Doduva {

class CannonFuse : public Component, public Bola::IElementFieldListener, public Bola::IElementFlightListener {
 public:
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;

  std::vector<Vec3> floorPoints;                      // from its free end to the cannon,
  std::vector<Ref<SceneObject>> cannonAnchors;        // and on to the breech, along with the cannon
  Ref<LineRenderer> cordTail, cordHead;               // what still has to burn, on either side of the fire
  Ref<LineRenderer> ash;                              // between the two fires
  Ref<LineRenderer> cordOutline;                      // dark, along all of it and a little wider
  float outlineBackOffset = 0.02f;                    // m behind the cord, as the player sees it
  float flightHitRadius = 0.5f, igniteRadius = 0.6f;  // m: flying by, and landing beside it
  float burnSpeed = 1.5f;                             // m/s
  Ref<SceneObject> sparkPrefab;
  float sparkScale = 0.5f, sparkLift = 0.03f;  // sparkLift in m
  std::shared_ptr<AudioClip> igniteSe, burnLoopSe;
  float igniteVolume = 1, burnLoopVolume = 0.5f;
  FIELDS(floorPoints, cannonAnchors, cordTail, cordHead, ash, cordOutline, outlineBackOffset, flightHitRadius,
         igniteRadius, burnSpeed, sparkPrefab, sparkScale, sparkLift, igniteSe, burnLoopSe, igniteVolume,
         burnLoopVolume)

  Event<> Reached;  // the breech

  bool Lit() const { return lit_; }
  void Ignite(float along);  // m from its free end
  Polyline Path() const;

  void OnElementBindReaction(Bola::BolaView&, Vec3, const Element&) override {}
  void OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementFlightSweep(Bola::BolaView& bola, Vec3 from, Vec3 to, const Element& element) override;

  void OnEnable() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  struct Fire {
    float along = 0;  // m
    bool isOut = true;
    Ref<SceneObject> sparks;
  };
  void Light(Fire& fire, float along);
  void Burn(Fire& fire, float end);

  bool lit_ = false;
  Fire front_, back_;
  int loop_ = 0;
};

}  // namespace Doduva
