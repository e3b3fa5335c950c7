// How things in a supermarket fall over when something strikes them.
#pragma once

#include <functional>
#include <span>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class TippingOver {
 public:
  // To where a blow pushes it, flat and unit: as the other flew, or else away from where it touched.
  static Vec3 BlowDirection(const Contact& contact, const SceneObject& struck);
  static bool IsPerson(const Rigidbody& body);

  // Starts it turning about its lower edge on that side, rad/s.
  static void Tip(Rigidbody& body, Vec3 direction, float spin);
  static Vec3 TipVelocity(Vec3 direction, float comHeight, float halfWidth, float spin);  // of its middle

  // What stood in it or on it is on its own from now on, and never touches it again.
  struct Flight {
    Vec3 velocity{}, spin{};
  };
  static void Spill(std::span<const Ref<Rigidbody>> goods, const SceneObject& from,
                    const std::function<Flight(int index)>& flight);
};

}  // namespace Doduva
