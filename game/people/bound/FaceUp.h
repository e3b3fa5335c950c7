// Turns people in the air so that they come down on their backs: the player wants to see faces, not hair.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BindCluster;
class RagdollBindable;

class FaceUp {
 public:
  // How somebody is turned, or the people of a bundle together.
  struct Lie {
    Vec3 front{};
    Vec3 spine{};  // to the head
  };
  static Lie Of(const RagdollBindable& person);

  // Who flies has turned when he lands.
  static void Turn(RagdollBindable& person);
  static void Turn(BindCluster& bundle);

  // rad/s that turn it onto its back, the head not toward the player: one would see nothing but a hat.
  static Vec3 Spin(const Lie& lie, Vec3 toPlayer, float seconds);
};

}  // namespace Doduva::Bola
