// What people can be tied to.
#pragma once

#include "game/throw/bundle/IStaticBindAnchor.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {

// Upright, or a beam when it is turned.
class Pillar : public Post, public IStaticBindAnchor {
 public:
  Pillar() { radius = 0.15f, height = 2.5f; }
  void OnStart() override {  // nobody is drawn through it
    auto& solid = Owner().Add<CapsuleCollider>();
    solid.SetCenter({0, height / 2, 0});
    solid.SetRadius(radius);
    solid.SetHeight(height);
  }
  bool IsStaticAnchor() const override { return true; }
  Sim::CylinderSurface GetAnchorSurface() override { return GetHitSurface(); }
};

}  // namespace Doduva::Bola
