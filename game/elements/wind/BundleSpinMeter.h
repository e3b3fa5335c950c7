// How fast a heap of bodies turns round an axis as a whole, and how wide it is.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct BundleSpinMeter {
  float momentum = 0, inertia = 0, mass = 0;

  void Add(float bodyMass, Vec3 offset, Vec3 velocity, Vec3 axis) {  // offset from the axis; axis: unit
    const Vec3 across = offset - axis * Dot(offset, axis);
    inertia += bodyMass * LengthSquared(across);
    mass += bodyMass;
    momentum += bodyMass * Dot(Cross(across, velocity), axis);
  }
  float Rate() const { return inertia > 1e-4f ? momentum / inertia : 0; }           // rad/s
  float RmsRadius() const { return mass > 1e-4f ? std::sqrt(inertia / mass) : 0; }  // m
};

}  // namespace Doduva::Bola
