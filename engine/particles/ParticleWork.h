// What moves a particle system. For the particles' own sources.
#pragma once

#include "engine/base/Random.h"
#include "engine/particles/ParticleSystem.h"

namespace Engine {

class ParticleWork {
 public:
  static void Play(ParticleSystem& system);
  static void Advance(ParticleSystem& system, float seconds);
  static void EmitFromShape(ParticleSystem& system, float age);
  static void Add(ParticleSystem& system, Particle particle);

  // How the object's scale reaches its particles.
  static Vec3 DrawnScale(const ParticleSystem& system);  // their sizes, and everything of local ones
  static Mat4 ToWorld(const ParticleSystem& system);     // from the simulation's space
  static RandomStream& Random();                         // their own, so that no effect changes the course of a game

 private:
  static void Emit(ParticleSystem& system, float from, float to, float speed);  // of its object, m/s
  static void Move(ParticleSystem& system, float seconds);
  static void Collide(const ParticleSystem& system, Particle& particle);
  static void Dress(const ParticleSystem& system, Particle& particle);
  static Vec3 ShapeScale(const ParticleSystem& system);
};

}  // namespace Engine
