/*
 * Turns the first strong enough contact into a single topple: the body is freed and tipped the way
 * the blow went, and its goods spill that way too. Topple can also be called directly, without the
 * thresholds.
 */
#include "game/gimmicks/supermarket/ToppleOnImpact.h"

#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/supermarket/TippingOver.h"

namespace Doduva {

COMPONENT(ToppleOnImpact);

void ToppleOnImpact::OnContactBegin(const Contact& contact) {
  const Rigidbody* other = contact.otherBody;
  if (toppled_ || !other) return;
  if (ShouldTopple(Length(contact.relativeVelocity), other->Mass(), TippingOver::IsPerson(*other), minImpactSpeed,
                   minOtherMass))
    Topple(TippingOver::BlowDirection(contact, Owner()));
}

void ToppleOnImpact::Topple(Vec3 direction) {
  auto* body = Owner().Get<Rigidbody>();
  // A missing body is tested first and leaves the flag unset, so a later call can still topple it.
  if (!body || std::exchange(toppled_, true)) return;
  const Vec3 way = DirectionOr(Flat(direction), DirectionOr(-Flat(Owner().Forward()), -Forward));
  GimmickVehicleKit::MakeDynamic(body, Zero);
  // Must come before Tip, which derives its speed from the centre's height.
  body->SetCenterOfMass({0, centerOfMassHeight, 0});
  TippingOver::Tip(*body, way, tipSpin);
  TippingOver::Spill(goods, Owner(), [&](int index) {
    // At 1.5 m/s the first good leaves at 0.9 m/s, the third at 1.35.
    const float share = 0.6f + 0.15f * static_cast<float>(index);
    return TippingOver::Flight{way * (goodsSpillSpeed * share) + Up * 0.5f};
  });
}

}  // namespace Doduva
