// On the cart of a MinecartRail: somebody who is bound right beside it, alone, lands in it and rides along in his rope.
// If the cart falls over he is tipped out.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}
namespace Doduva::Bola {
class BolaView;
class RagdollBindable;
enum class BolaElementKind : int;
}  // namespace Doduva::Bola

namespace Doduva {

class MinecartRail;

class MinecartRide : public Component {
 public:
  using Person = Bola::RagdollBindable;
  enum class Style : int { Snap, Hop };
  static constexpr bool Single = true;
  static constexpr int Order = 450;  // after whatever else moves its riders; they still tremble

  Style style = Style::Snap;  // glides or jumps in,
  float snapSeconds = 0.1f, hopSeconds = 0.4f;
  float hopHeight = 0.9f;               // m over the higher of start and end
  Vec3 seatLocal{0, 0.32f, 0};          // where his lowest point comes to rest
  Vec3 riderStepLocal{0.25f, 0, 0.3f};  // m from one to the next, to either side in turn
  float reachRadiusFactor = 1.2f;       // the cart within the rope's reach: as for people who are bound together
  float hitHeightMargin = 0.35f;        // m
  FIELDS(style, snapSeconds, hopSeconds, hopHeight, seatLocal, riderStepLocal, reachRadiusFactor, hitHeightMargin)

  int RiderCount() const { return static_cast<int>(riders_.size()); }
  int PendingCount() const { return static_cast<int>(pending_.size()); }  // a rope still winds round them

  bool Load(Person& person, const Pose& cart, Vec3 seat, float seconds);

  static bool ShouldRide(bool derailed, Bola::BolaElementKind element);
  static Vec3 RiderSeatOffset(int index, Vec3 step);
  static float HopRise(float startY, float endY, float apexAbove);
  static Vec3 TransitionPosition(Vec3 start, Vec3 end, float t, bool hop, float hopRise);

  void OnStart() override;
  void OnPhysicsStep() override;
  void OnLateFrame() override;

 private:
  struct Part {
    Ref<Rigidbody> body;
    Pose start;   // in the world
    Pose seated;  // in the cart
  };
  struct Rider {
    Ref<Person> person;
    std::vector<Part> parts;
    float since, seconds;  // s, of game time and from then on
    bool hops;
    float hopRise;  // m
  };

  void HandleHit(Bola::BolaView& bola);
  void HandleWound(Person& person);
  void HandleBound(Person& person);
  bool IsWithinReach(const Person& person, Vec3 hit, float ropeLength) const;
  void Seize(Person& person) const;
  void TipOut();
  template <class Put>
  void Seat(const Pose& cart, Put&& put) const;

  Ref<MinecartRail> rail_;
  std::vector<Ref<Person>> pending_, roped_;
  std::vector<Rider> riders_;
};

}  // namespace Doduva
