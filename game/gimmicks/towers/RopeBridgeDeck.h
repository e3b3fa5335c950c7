// A rope bridge from cliff to cliff, along its own z axis: a row of planks, and the ropes that carry them. It sways or
// rolls to one side when it is told to, and in the end it breaks in two, which then hang from the cliffs.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"

namespace Engine {
class LineRenderer;
class Material;
}  // namespace Engine

namespace Doduva {

class RopeBridgeDeck : public Component {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<Rigidbody>> planks;                                      // from end to end; kinematic until it breaks
  float plankLength = 0.3f, plankThickness = 0.06f, deckHalfWidth = 0.5f;  // m
  float plankMass = 20;                                       // kg; people who fall with light ones stretch the bridge
  Ref<SceneObject> nearPostL, nearPostR, farPostL, farPostR;  // the stakes' feet; L is where x is lower
  float railHeightEnd = 1;                                    // m, at the stakes
  float railSag = 0.35f;                                      // m lower in the middle
  float deckRopeLift = 0.04f;                                 // m above the planks' middle
  std::shared_ptr<Material> ropeMaterial;
  float ropeWidth = 0.05f;
  FIELDS(planks, plankLength, plankThickness, deckHalfWidth, plankMass, nearPostL, nearPostR, farPostL, farPostR,
         railHeightEnd, railSag, deckRopeLift, ropeMaterial, ropeWidth)

  void Sway(float amplitude, float seconds);  // m to either side
  // Lowers its +x side for 1, the other one for -1, by so many degrees.
  void Tilt(int side, float degrees, float riseSeconds, float holdSeconds, float fallSeconds);
  void Collapse(int at);  // parts before that plank

  int PlankCount() const { return static_cast<int>(planks.size()); }
  int PlankIndexAt(Vec3 point) const;                   // the nearest; -1 without planks
  const Bounds& DeckBounds() const { return bounds_; }  // in its own space
  Vec3 RailPoint(int index, int side) const { return PlankPoint(index, side, RailHeight(index)); }
  bool IsCollapsed() const { return split_ > 0; }
  bool IsSwaying() const { return sway_.start >= 0; }
  bool IsTilting() const { return tilt_.start >= 0; }
  int SplitIndex() const { return split_; }  // -1 while it holds

  static float SwayOffset(float t, float seconds, float amplitude, float along01);
  static float TiltAngle(float t, float rise, float hold, float fall, float degrees);

  void OnCreate() override;
  void OnFrame() override;
  void OnLateFrame() override;

 private:
  Vec3 PlankPoint(int index, int side, float height) const;
  float RailHeight(int index) const;
  void StandStill();
  void Hang(int index, Vec3 point, Rigidbody* from);
  void DrawRope(std::size_t first, int side, bool isRail);

  struct Swaying {
    float start = -1;  // s of game time; below 0: it doesn't
    float amplitude = 0, seconds = 0;
  };
  struct Tilting {
    float start = -1, side = 1;
    float degrees = 0, rise = 0, hold = 0, fall = 0;
  };
  Swaying sway_;
  Tilting tilt_;
  std::vector<Pose> rest_;  // of the planks, in their parent's space
  Bounds bounds_;
  std::array<Ref<LineRenderer>, 8> ropes_;  // by side, deck or rail, near or far half
  int split_ = -1;
};

}  // namespace Doduva
