/*
 * Works out how a struck thing starts to tip, and parts goods from what carried them. A blow's
 * direction can be passed to Tip, which sets the speed and spin of a turn about the lower edge;
 * Spill detaches the goods and launches each as its callback says. Nothing is kept between calls.
 */
#include "game/gimmicks/supermarket/TippingOver.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

Vec3 TippingOver::BlowDirection(const Contact& contact, const SceneObject& struck) {
  constexpr float falling = 0.2f;  // m/s; slower along the ground, it comes from above
  Vec3 way = Flat(contact.otherBody->Velocity());
  // What drops from above has hardly any speed along the ground, so the push runs from the first
  // contact point towards the struck thing's position.
  if (Length(way) < falling && !contact.points.empty()) way = Flat(struck.Position() - contact.points[0].position);
  return DirectionOr(way, DirectionOr(-Flat(struck.Forward()), -Forward));
}

bool TippingOver::IsPerson(const Rigidbody& body) { return GimmickRagdoll::OwnerOf(&body) != nullptr; }

void TippingOver::Tip(Rigidbody& body, Vec3 direction, float spin) {
  const auto* shape = body.Owner().Get<Collider>();
  const Vec3 at = body.Owner().Position();
  // Without a collider, a 1 m cube standing on the position is assumed.
  const Bounds bounds = shape ? shape->WorldBounds() : Bounds{at + Up * 0.5f, Vec3(0.5f)};
  const Vec3 way = DirectionOr(Flat(direction), Forward);
  const float height = std::max(body.WorldCenterOfMass().y - bounds.Min().y, 0.1f);
  // Half the box's size along the push: extents of 0.5 in x and 0.2 in z give 0.5 for a push along
  // x.
  const float halfWidth = std::abs(way.x) * bounds.extents.x + std::abs(way.z) * bounds.extents.z;
  body.SetVelocity(TipVelocity(way, height, halfWidth, spin));
  body.SetAngularVelocity(Cross(Up, way) * spin);
}

Vec3 TippingOver::TipVelocity(Vec3 direction, float comHeight, float halfWidth, float spin) {
  // With the centre 1 m up, 0.3 m in from the edge and 2 rad/s, it moves 2 m/s forward and 0.6 m/s
  // up.
  return DirectionOr(Flat(direction), Forward) * (comHeight * spin) + Up * (halfWidth * spin);
}

void TippingOver::Spill(std::span<const Ref<Rigidbody>> goods, const SceneObject& from,
                        const std::function<Flight(int index)>& flight) {
  for (const Ref<Rigidbody>& good : goods)
    if (good) good->Owner().SetParent(from.Parent());
  // The index counts empty entries too, so a good keeps its own flight when another is missing.
  for (int i = 0; i < std::ssize(goods); ++i) {
    Rigidbody* good = goods[i].get();
    if (!good) continue;
    GimmickVehicleKit::PassThrough(good->Owner(), from);
    const Flight way = flight(i);
    good->SetDetectCollisions(true);
    GimmickVehicleKit::MakeDynamic(good, way.velocity);
    good->SetAngularVelocity(way.spin);
  }
}

}  // namespace Doduva
