/*
 * Passes an element that strikes a metal box on to whoever touches its top. Strike gets each point
 * from the element hub, brings it into the box's own frame and either lays a slippery strip for
 * ice or discharges electricity. A discharge looks for people and other victims at that moment,
 * shocks them under one shared event id, and queues sparks if there were any. Stuns and sparks
 * then advance in OnFrame. The static box helpers work in whatever frame their arguments share,
 * and MetalConduction uses some of them too.
 */
#include "game/gimmicks/metal/ConductiveSurface.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/ground/SlipperyPatch.h"
#include "game/gimmicks/ElementSparkFx.h"
#include "game/gimmicks/Polyline.h"
#include "game/gimmicks/metal/IConductiveVictim.h"
#include "game/gimmicks/metal/MetalConduction.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva {

COMPONENT(ConductiveSurface);

using Bola::BolaElementKind;

void ConductiveSurface::OnEnable() { Bola::ElementFieldHub::Register(this); }

void ConductiveSurface::OnDisable() {
  Bola::ElementFieldHub::Unregister(this);
  // Both advance in OnFrame, so they are ended here and not left half done.
  stuns_.End();
  sparks_.Clear();
}

void ConductiveSurface::OnFrame() {
  sparks_.Leap({sparkFxPrefab.get(), sparkFxScale, sparkFxLifetime});
  stuns_.Step();
}

// ---- Its boxes -------------------------------------------------------------------------------------------

Pose ConductiveSurface::Frame() const { return {Owner().Position() + boxCenter, AngleAxis(boxYawDegrees, Up)}; }

Bounds ConductiveSurface::Expand(const Bounds& box, float horizontal, float up, float down) {
  const float side = std::max(horizontal, 0.0f);
  // Negative margins count as 0, so the box never shrinks. The default beam with its strike
  // margins reaches 1.05 m to either side of its middle, 2.62 m up and 0.82 m down.
  return Bounds::FromMinMax(box.Min() - Vec3(side, std::max(down, 0.0f), side),
                            box.Max() + Vec3(side, std::max(up, 0.0f), side));
}

Bounds ConductiveSurface::TopBand(const Bounds& box, float horizontal, float band) {
  const float side = std::max(horizontal, 0.0f);
  // Centred on the top face, with the band as half its height: 0.6 reaches from 0.6 m below the
  // top to 0.6 m above it.
  return {box.center + Up * box.extents.y, {box.extents.x + side, std::max(band, 0.01f), box.extents.z + side}};
}

bool ConductiveSurface::IsPointOnRing(const Bounds& outer, const Bounds& box, float ringInset, float extraInset,
                                      Vec3 point) {
  if (!outer.Contains(point)) return false;
  if (ringInset <= 0) return true;
  const float inset = ringInset + std::max(extraInset, 0.0f);
  // Only x and z decide about the hole; height was settled by the outer box. With half sizes of 2
  // m, a band of 0.3 and 0.5 extra, the hole ends 1.2 m from the middle: a point at 1.0 is in it,
  // one at 1.3 is on metal. Where the bands meet in the middle there is no hole.
  const Vec3 hole = box.extents - Vec3(inset), off = glm::abs(point - box.center);
  return hole.x <= 0 || hole.z <= 0 || off.x > hole.x || off.z > hole.z;
}

bool ConductiveSurface::IsTouchedAt(Vec3 point, float radius) const {
  // The radius widens the band on all sides, so a round contact is treated as a box. People are
  // tested with 0, by the base of their hit line.
  const Bounds reach = Expand(TopBand(Box(), contactHorizontalMargin, contactHeightBand), radius, radius, radius);
  return IsPointOnRing(reach, Box(), ringInset, radius + contactHorizontalMargin, Frame().ToLocal(point));
}

// ---- What strikes it -------------------------------------------------------------------------------------

void ConductiveSurface::Strike(Vec3 point, const Element& element) {
  const Bounds reach = Expand(Box(), strikeHorizontalMargin, strikeUpMargin, strikeDownMargin);
  const Vec3 at = Frame().ToLocal(point);
  if (!element || !reach.Contains(at)) return;
  // Ice neither waits for the cooldown nor starts it.
  if (element->kind == BolaElementKind::Ice && CanFreeze()) return Freeze(point, element);
  if (element->kind != BolaElementKind::Electric || Time::Now() < nextStrikeTime_ ||
      !IsPointOnRing(reach, Box(), ringInset, strikeHorizontalMargin, at))
    return;
  // Starts even if nobody turns out to be touching the metal.
  nextStrikeTime_ = Time::Now() + std::max(reStrikeCooldown, 0.0f);
  Discharge(point, element);
}

void ConductiveSurface::Discharge(Vec3 point, const Element& element) {
  const int eventId = Bola::ElementReactionApplier::ClaimFieldEventId();
  lastStruckCount_ = 0;
  for (const auto& person : InLevel::People(*this, Search::Active)) {
    if (!StunSchedule::CanShock(*person) || !IsTouchedAt(person->GetHitLine().base, 0)) continue;
    ++lastStruckCount_;
    stuns_.Shock(*person, element, eventId, stunSeconds, collapseOnZap ? collapseSeconds : 0);
  }
  for (const auto& victim : InLevel::All<Bola::IConductiveVictim>(*this, Search::Active)) {
    const auto contact = victim->ConductContact();
    // A victim without a contact is touching nothing at present and is passed over.
    if (!contact || !IsTouchedAt(contact->point, std::max(contact->radius, 0.0f))) continue;
    ++lastStruckCount_;
    victim->OnConducted(element, point, stunSeconds, eventId);
  }
  // Without anyone to feel it, the strike stays without sparks and crackle.
  if (lastStruckCount_ == 0) return;
  QueueSparks(element);
  ElementSparkFx::Crackle(element.get());
}

// Frost that covers all of the metal is better.
bool ConductiveSurface::CanFreeze() const {
  const auto* metal = Owner().Get<MetalConduction>();
  // Freeze lays its strip along the world's axes, which fits only a box without yaw. Where
  // MetalConduction is on for the same object, ice is left to it.
  return freezeOnIce && boxYawDegrees == 0 && !(metal && metal->FeatureOn());
}

void ConductiveSurface::Freeze(Vec3 point, const Element& ice) const {
  const Bounds box{Frame().position, Box().extents};
  const int along = box.extents.z >= box.extents.x ? 2 : 0, across = 2 - along;
  // No longer than the box itself, so that the strip can be shifted to fit: one with a half length
  // of 1.5 m on the 39 m beam has its middle kept within 18 m of the beam's.
  const float half = std::min(std::max(ice->fieldRadius, 0.1f), box.extents[along]);
  Vec3 middle = box.center + Up * box.extents.y;
  middle[along] = std::clamp(point[along], box.Min()[along] + half, box.Max()[along] - half);
  // Another strip is not stacked on one that is still there.
  if (Bola::ElementGroundField::HasLiveNear(middle, half)) return;
  Vec3 radii{};
  radii[along] = half;
  radii[across] = box.extents[across] + std::max(freezeEdgeMargin, 0.0f);
  Bola::SlipperyPatch::PlaceAt(ice, {middle, radii.x, radii.z});
}

// ---- Sparks ----------------------------------------------------------------------------------------------

void ConductiveSurface::QueueSparks(const Element& element) {
  if (sparkCount < 1) return;
  const int count = ResolveSparkCount(sparkCount, Box());
  // The first spark leaps at once and the last after the whole travel time: 7 sparks in 0.35 s
  // come about 0.058 s apart.
  const float step = std::max(sparkTravelSeconds, 0.0f) / static_cast<float>(std::max(count - 1, 1));
  for (int i = 0; i < count; ++i) {
    const Vec3 at = ringInset > 0 ? RingSparkPosition(Box(), i, count) : SparkPosition(Box(), i, count);
    sparks_.Add({Frame().ToWorld(at), Time::Now() + step * static_cast<float>(i), element});
  }
}

int ConductiveSurface::ResolveSparkCount(int authored, const Bounds& box) {
  constexpr float areaOfOneMore = 4;  // m²
  constexpr int most = 12;
  const int least = std::max(authored, 1);
  // One more for each full 4 m² of top, up to 12; a higher authored count stays as it is. The
  // default beam has 11.7 m², so 5 become 7.
  return std::min(least + static_cast<int>(4 * box.extents.x * box.extents.z / areaOfOneMore), std::max(least, most));
}

Vec3 ConductiveSurface::SparkPosition(const Bounds& box, int index, int count) {
  Vec3 at = box.center + Up * (box.extents.y + ElementSparkFx::SurfaceLift);
  if (count <= 1) return at;
  const int along = box.extents.z >= box.extents.x ? 2 : 0, across = 2 - along;
  // Keeps sparks off the edges by 15 cm, or by 40% of the half size on a narrow box: across the
  // default beam they stay within 9 cm of the middle.
  const auto usable = [&](int axis) { return box.extents[axis] - std::min(0.4f * box.extents[axis], 0.15f); };
  constexpr float golden = 0.618034f;  // scatters them evenly
  const float scatter = 0.5f + golden * static_cast<float>(index + 1);
  at[along] += usable(along) * (2 * static_cast<float>(index) / static_cast<float>(count - 1) - 1);
  // The fraction is spread over -1 to 1: the first spark gets 0.118, so -0.76 of the usable half
  // width. The same index lands in the same place each time.
  at[across] += usable(across) * (2 * (scatter - std::floor(scatter)) - 1);
  return at;
}

Vec3 ConductiveSurface::RingSparkPosition(const Bounds& box, int index, int count) {
  const Vec3 low = box.Min(), high = box.Max();
  const float y = high.y + ElementSparkFx::SurfaceLift;
  const Polyline rim(
      {{low.x, y, low.z}, {high.x, y, low.z}, {high.x, y, high.z}, {low.x, y, high.z}, {low.x, y, low.z}});
  // Divided by count, not count - 1: the rim is closed, so the last spark would otherwise land on
  // the first. Four on a square sit at its corners.
  return rim.PointAt(rim.Length() * static_cast<float>(index) / static_cast<float>(std::max(count, 1)));
}

}  // namespace Doduva
