/*
 * Turns a hit into a WrapPath, either a helix round the target's axis or a loop across the body. A
 * helix is built in a fixed order: frame and hit height, then winding, then climb, and last
 * CoilFitter, because the later steps read what the earlier ones wrote into the path. CoilFitter
 * sets the pitch, arc and rope length of each side and may move their common start along the axis.
 * ApplyTiltBlend works on a finished helix: it strengthens the wobble, leans the turns and, given
 * a body, hangs tangles on the ends.
 */
#include "game/rope/coil/WrapPathGenerator.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

constexpr int SideA = WrapPath::SideA, SideB = WrapPath::SideB;

// Heights here are those of the rope's centre line, hence one rope radius above the floor. A floor
// below the target's base counts as the base.
float LowestCoil(const WrapRequest& request) { return std::max(request.floorAt, 0.0f) + request.ropeRadius; }

float HitHeight(const CylinderSurface& surface, const WrapRequest& request) {
  return Clamp(surface.AxialCoord(request.hitPoint), LowestCoil(request), surface.height - request.ropeRadius);
}

// sHit is measured from weight A's end: a hit at 3 m on a 5 m rope gives A 3 m and B 2 m.
std::array<float, 2> SideLengths(const WrapRequest& request) {
  return {std::max(request.sHit, 0.0f), std::max(request.cordLength - request.sHit, 0.0f)};
}

// Rope that a side of this length may lay on the target.
float CordBudget(const WrapRequest& request, float sideLength) {
  // With scale 1.5, 2 m of side and 0.3 m of reserve this is 2.7 m. It goes negative when the side
  // is shorter than the reserve, so whoever takes an arc from it has to clamp at 0.
  return std::max(request.wrapCordScale, 1.0f) * sideLength - request.dangleReserve;
}

// ---- Helix: which way it goes ----------------------------------------------------------------

WrapPath StartHelix(const CylinderSurface& surface, const WrapRequest& request) {
  const Vec3 axis = surface.axis;
  // Stands in for u when the hit lies on the axis itself. A flight along the axis gives no
  // direction either, so a fixed one comes last.
  const Vec3 acrossFlight = DirectionOr(Cross(axis, request.flightDir), Normalize(Cross(axis, Right)));
  // Angle 0 points from the axis to the hit, so both sides start at the hit with s = 0.
  const Vec3 u = DirectionOr(ProjectOnPlane(request.hitPoint - surface.basePoint, axis), acrossFlight);
  WrapPath path(surface, u, Cross(axis, u), HitHeight(surface, request), request.ropeRadius);
  // Has to be there before the fitter runs, which only lengthens the sides from here.
  path.sideLength = SideLengths(request);
  path.jitterRadius = request.jitterRadius;
  path.jitterPhaseRad = request.jitterPhaseRad;
  path.jitterPitchFrac = request.jitterPitchFrac;
  path.jitterSeed = request.jitterSeed;
  return path;
}

// ±1; what a weight does decides, else the spin, else the side on which the flight passes the axis.
float DeriveSigma(float swing, Vec3 axis, Vec3 fromAxis, const WrapRequest& request, float lastResort) {
  // The swing is the distance from the axis times the speed across it: 1 m out at 0.2 m/s gives
  // 0.2 and decides nothing, at 0.3 m/s it does.
  constexpr float TooSlowToTell = 0.25f;  // m²/s
  if (std::abs(swing) > TooSlowToTell) return Sign(swing);
  // A spin nearly square to the axis says nothing about the sense round it, so small values fall
  // through to the flight.
  const float spin = request.spinSign * Dot(request.spinAxis, axis);
  if (std::abs(spin) > 0.1f) return Sign(spin);
  const float passing = Dot(axis, Cross(fromAxis, request.flightDir));
  return std::abs(passing) > 1e-4f ? Sign(passing) : lastResort;
}

// The sense in which a half lies as it touches the target; none when it points at it. Going on that way it needn't fold
// back over the hit.
std::optional<float> LieOf(const WrapPath& path, int side, const WrapRequest& request) {
  constexpr float Across = 0.2f;  // sine of the angle to the target
  const Vec3 toB = ProjectOnPlane(request.weightBPos - request.weightAPos, path.surface.axis);
  // Weights in line with the axis, seen along it, leave no direction; the zero then fails the test
  // below and gives none.
  const float lie = Dot(path.v, DirectionOr(toB, Zero));
  if (std::abs(lie) < Across) return std::nullopt;
  // Positive sigma sets out along v. The line runs from A to B, so side B follows it and side A
  // goes against it.
  return side == SideB ? Sign(lie) : -Sign(lie);
}

// Each side first gets a sense of its own, then the chirality mode may tie the other side to the
// dominant one. A weight already in contact counts as having no swing, so the other one leads if
// it swings at all; a tie goes to side A.
void ChooseWinding(WrapPath& path, const WrapRequest& request) {
  const Vec3 axis = path.surface.axis, center = path.surface.AxisPointAt(path.zHit);
  const Vec3 toA = request.weightAPos - center, toB = request.weightBPos - center;
  const float swingA = request.weightAAtContact ? 0.0f : Dot(axis, Cross(toA, request.weightAVel));
  const float swingB = request.weightBAtContact ? 0.0f : Dot(axis, Cross(toB, request.weightBVel));
  // The last resorts differ in sign, so that with nothing to go by the sides still wind opposite
  // ways.
  path.sigma = {DeriveSigma(swingA, axis, toA, request, 1.0f), DeriveSigma(swingB, axis, toB, request, -1.0f)};

  const int dominant = std::abs(swingA) < std::abs(swingB) ? SideB : SideA, other = 1 - dominant;
  if (request.chirality == ChiralityMode::ForcedOpposite)
    path.sigma[dominant] = LieOf(path, dominant, request).value_or(path.sigma[dominant]);
  // Taken after the lie may have overruled the swing, since the other side is derived from it
  // below.
  path.dominantSigma = path.sigma[dominant];
  if (request.chirality == ChiralityMode::ForcedSame) path.sigma[other] = path.dominantSigma;
  if (request.chirality == ChiralityMode::ForcedOpposite) path.sigma[other] = -path.dominantSigma;
}

// One side climbs toward its weight, the other goes the opposite way.
void ChooseClimb(WrapPath& path, const WrapRequest& request) {
  // The free weight sets the climb; with both free or both in contact it is weight A.
  const bool byB = request.weightAAtContact && !request.weightBAtContact;
  const Vec3 weight = byB ? request.weightBPos : request.weightAPos;
  const float climb = Sign(Dot(weight - request.hitPoint, path.surface.axis));
  path.zeta[byB ? SideB : SideA] = climb;
  path.zeta[byB ? SideA : SideB] = -climb;
}

// ---- Helix: how much of it -------------------------------------------------------------------

// Lays the coils into the height of the target with the rope there is.
class CoilFitter {
 public:
  // Needs zHit to be set, as a target that isn't round is measured at that height. The radius is
  // not taken again when a fit moves zHit later. pitchMax_ stays at or above pitchMin, which keeps
  // the bounds of the later clamp in order; a pitchMaxAbs of 0 or less sets no limit.
  CoilFitter(WrapPath& path, const WrapRequest& request) : path_(path), request_(request), rope_(path.ropeRadius) {
    const CylinderSurface& surface = path.surface;
    const bool round = !surface.IsElliptic() && !surface.IsPolar();
    wrapRadius_ = (round ? surface.radius : surface.MeanRadiusAt(path.zHit)) + rope_;
    pitchMax_ = std::max(request.pitchMin, wrapRadius_ * request.pitchMaxFactor);
    if (request.pitchMaxAbs > 0) pitchMax_ = std::min(pitchMax_, std::max(request.pitchMin, request.pitchMaxAbs));
  }

  // Exactly so many turns as asked for, off the ends of the target; what one side has no room for goes to the other.
  void FitTurns(float turnsPerSide) {
    // At least one rope diameter per turn, or neighbouring turns would run into each other.
    const float spacing = std::max(request_.coilSpacingOverride, 2 * rope_);
    const float reach = turnsPerSide * spacing + rope_;
    const float low = LowestCoil(request_) + reach, high = path_.surface.height - rope_ - reach;
    // On a target too short for both sides the hit stays where it is, and the shortage is shared
    // out below.
    if (low < high) path_.zHit = Clamp(path_.zHit, low, high);
    const float capacityA = Room(SideA) / spacing, capacityB = Room(SideB) / spacing;
    // Asked for 3 turns a side with room for 2 on A and 5 on B, A lacks 1 and B lays 4. If both
    // lack room, the total falls short.
    const float missingA = std::max(turnsPerSide - capacityA, 0.0f);
    const float missingB = std::max(turnsPerSide - capacityB, 0.0f);
    const float pitch = spacing / (2 * Pi);
    LayTurns(SideA, std::min(turnsPerSide + missingB, capacityA), pitch);
    LayTurns(SideB, std::min(turnsPerSide + missingA, capacityB), pitch);
  }

  // Fills the height from the hit to both ends at one turn per spacing, up to the cap on turns.
  // The length of the rope is no limit here: LayTurns lengthens a side that is too short.
  void FitWholeHeight() {
    const float spacing = std::max(request_.coilSpacing, 2 * rope_);
    const float pitch = std::max(request_.pitchMin, spacing / (2 * Pi));
    for (int side : {SideA, SideB}) {
      LayTurns(side, std::min(Room(side) / spacing, static_cast<float>(request_.maxTurnsCap)), pitch);
    }
  }

  // Leaves the start at the hit, so each side has only the height on its own way to climb.
  void FitCord() {
    for (int side : {SideA, SideB}) ApplySingleSideBudget(side, Room(side));
  }

  // One compact band whose middle lies on the hit, moved only as far as the ends of the target ask for.
  void RecenterBandOnHit() {
    constexpr float Unbounded = 1000.0f;  // metres
    constexpr float Close = 1e-4f;
    const float bottom = LowestCoil(request_), top = path_.surface.height - rope_;
    // First sized as if the target had no ends, to learn how tall the band would like to be.
    ApplyBudgets(Unbounded, Unbounded);
    const float half = (SideExtent(SideA) + SideExtent(SideB)) / 2;
    // With ends at 0 and 2 m, a half height of 0.3 m and a hit at 0.1 m, the aim moves to 0.3 m. A
    // band taller than the target aims at the middle.
    const float aim = top - bottom <= 2 * half ? (bottom + top) / 2 : Clamp(path_.zHit, bottom + half, top - half);
    path_.bandAimShift = aim - path_.zHit;

    // The sides may differ in height: 0.4 m up and 0.2 m down put the middle 0.1 m above the
    // start, so the start goes 0.1 m below the aim.
    const float start = aim - BandCenterOffset();
    if (start - BandSideExtent(-1) >= bottom - Close && start + BandSideExtent(1) <= top + Close) {
      path_.zHit = start;
      return;
    }
    // Too little room: where the sides start and how far they get depend on each other.
    for (int pass = 0; pass < 3; ++pass) {
      // Each pass places the start by the present extents, then cuts the sides to the room from
      // there, which changes the extents again. The first pass always cuts, since the sides were
      // sized without limits; later ones stop once the start hardly moves.
      const float z = Clamp(aim - BandCenterOffset(), bottom, top);
      if (pass > 0 && std::abs(z - path_.zHit) < Close) return;
      path_.zHit = z;
      // One rope radius comes off because SideExtent adds it to the climb.
      ApplyBudgets(std::max(top - z - rope_, 0.0f), std::max(z - bottom - rope_, 0.0f));
    }
  }

 private:
  // Height over which a side can climb.
  float Room(int side) const {
    const float toEnd =
        path_.zeta[side] > 0 ? path_.surface.height - rope_ - path_.zHit : path_.zHit - LowestCoil(request_);
    // The second radius taken off matches the one FitTurns puts into its reach, so a start at
    // either limit there has room for just the turns asked for.
    return std::max(toEnd - rope_, 0.0f);
  }

  // Sets both values together, because angles are got by dividing arc by cordPerRadian. It is the
  // slant of one radian: 0.3 m round and 0.4 m up take 0.5 m of rope.
  void SetPitch(int side, float pitch) {
    path_.pitch[side] = pitch;
    path_.cordPerRadian[side] = std::sqrt(wrapRadius_ * wrapRadius_ + pitch * pitch);
  }

  void LayTurns(int side, float turns, float pitch) {
    SetPitch(side, pitch);
    path_.sMax[side] = std::max(turns * 2 * Pi * path_.cordPerRadian[side], 0.0f);
    // The turns win over the rope: a side too short for them is made longer.
    path_.sideLength[side] = std::max(path_.sideLength[side], path_.sMax[side] + rope_);
  }

  // As steep as the weight moves, as long as rope, room and the limit of turns allow.
  void ApplySingleSideBudget(int side, float room) {
    // Keeps the steepness finite for a weight that hardly moves across the axis.
    constexpr float LeastSpeed = 0.5f;  // m/s across the axis
    const Vec3 axis = path_.surface.axis, velocity = side == SideA ? request_.weightAVel : request_.weightBVel;
    const float along = Dot(velocity, axis), across = Length(velocity - axis * along);
    // Climb per metre across; times the radius it becomes climb per radian. 1 m/s along and 4 m/s
    // across on a 0.2 m radius give a pitch of 0.05.
    const float steepness = std::abs(along) / std::max(across, LeastSpeed);
    SetPitch(side, Clamp(steepness * wrapRadius_, request_.pitchMin, pitchMax_));

    const float pitch = path_.pitch[side], cord = path_.cordPerRadian[side];
    // Radians that fit into the height, times rope per radian. An almost flat coil doesn't use up
    // height, so room sets no limit.
    const float byRoom = pitch > 1e-6f ? room / pitch * cord : std::numeric_limits<float>::max();
    const float byTurns = request_.maxTurnsPerSide * 2 * Pi * cord;
    const float byCord = CordBudget(request_, path_.sideLength[side]);
    path_.sMax[side] = std::max(std::min({byCord, byRoom, byTurns}), 0.0f);
    // Where wrapCordScale stretched the budget, the side grows to match: 2 m at scale 1.5 ends as
    // 3 m with the reserve included.
    path_.sideLength[side] = std::max(path_.sideLength[side], path_.sMax[side] + request_.dangleReserve);
  }

  void ApplyBudgets(float roomUp, float roomDown) {
    // Starts afresh each time, because the budget of a side is taken from its length and may
    // lengthen it. Without this a second pass would stretch 2 m to 3 m and then to 4.5 m.
    path_.sideLength = SideLengths(request_);
    for (int side : {SideA, SideB}) ApplySingleSideBudget(side, path_.zeta[side] > 0 ? roomUp : roomDown);
    CapBandExtent();
  }

  void CapBandExtent() {
    constexpr float MaxExtent = 0.55f;  // metres
    const float extent = SideExtent(SideA) + SideExtent(SideB);
    if (extent <= MaxExtent) return;
    // The rope's own thickness can't shrink, so it is left out on both sides of the ratio. With a
    // 0.01 m radius and 1.08 m of band this is 0.53 / 1.06, half the pitch.
    const float closer = (MaxExtent - 2 * rope_) / std::max(extent - 2 * rope_, 1e-6f);
    for (int side : {SideA, SideB}) {
      // As many turns as before, packed closer, but never onto each other.
      const float cord = std::max(path_.cordPerRadian[side], 1e-6f);
      // Gets the radius back from the slant, so that only the pitch changes.
      const float radiusSquared = std::max(cord * cord - path_.pitch[side] * path_.pitch[side], 0.0f);
      // The floor of one rope diameter per turn may leave the band taller than MaxExtent.
      path_.pitch[side] = std::max(2 * rope_ / (2 * Pi), closer * path_.pitch[side]);
      path_.cordPerRadian[side] = std::sqrt(path_.pitch[side] * path_.pitch[side] + radiusSquared);
      // Scaling arc and rope per radian alike keeps the angle, and so the number of turns.
      path_.sMax[side] *= path_.cordPerRadian[side] / cord;
    }
  }

  // Height that a side covers from where it starts.
  float SideExtent(int side) const {
    return rope_ + path_.pitch[side] * path_.sMax[side] / std::max(path_.cordPerRadian[side], 1e-6f);
  }
  // Height that the band reaches up (1) or down (−1) from the start; 0 if no side goes that way.
  float BandSideExtent(float zeta) const {
    return (path_.zeta[SideA] == zeta ? SideExtent(SideA) : 0.0f) +
           (path_.zeta[SideB] == zeta ? SideExtent(SideB) : 0.0f);
  }
  // Middle of the band above where it starts.
  float BandCenterOffset() const { return (BandSideExtent(1) - BandSideExtent(-1)) / 2; }

  WrapPath& path_;
  const WrapRequest& request_;
  float rope_;        // its radius
  float wrapRadius_;  // of the rope's centre line round the axis
  float pitchMax_;
};

// ---- Tilt blend ------------------------------------------------------------------------------

// Angle of the side on which leaning turns lie high: where the drawn stroke was high, else anywhere.
float BlendHighSideAzimuth(const WrapPath& path, const VerticalLoopSection* frame, float seed) {
  if (!frame || frame->band.tiltSlope == 0) return seed;
  // The body's lateral direction in the angles of the path, where u is 0 and v a quarter turn. If
  // it runs along the axis it has no such angle, and the seed serves instead.
  const float u = Dot(frame->frame.lateral, path.u), v = Dot(frame->frame.lateral, path.v);
  return u * u + v * v > 1e-8f ? std::atan2(v, u) : seed;
}

// The end of a helix goes on in rings round the body.
VerticalLoopTangle::Request TangleAfter(const WrapPath& path, int side, const VerticalLoopFrame& frame) {
  constexpr float Probe = 0.01f;  // metres of rope that show where it is heading
  const float s = path.sMax[side];
  const Vec3 end = path.Eval(side, s);
  // Taken from two points because Tangent leaves out the wobble and the lean, which would put a
  // kink where the tangle begins. A side without arc has both points in one place and falls back
  // on Tangent.
  const Vec3 way = end - path.Eval(side, std::max(s - Probe, 0.0f));
  const Vec3 tangent = LengthSquared(way) < 1e-10f ? path.Tangent(side, s) : way;
  return {.start = frame.ToLocal(end), .startTangent = frame.DirectionToLocal(tangent)};
}

// Reads sMax as the end of each helix, so everything here must be worked out before
// AttachBlendTangle lengthens the sides.
void AttachTangles(WrapPath& path, const WrapRequest& request, const WrapPathGenerator::TiltBlend& blend, float weight,
                   std::shared_ptr<const VerticalLoopSection> frame) {
  const auto length = SideLengths(request);
  const float budgetA = CordBudget(request, length[SideA]), budgetB = CordBudget(request, length[SideB]);
  // What the helix left of each budget goes to the tangles, with one turn of the coil as the
  // measure of a loop.
  const auto plan = VerticalLoopTanglePlan::Make(request.jitterSeed, std::max(budgetA - path.sMax[SideA], 0.0f),
                                                 std::max(budgetB - path.sMax[SideB], 0.0f), budgetA, budgetB,
                                                 path.WrapRadius() * 2 * Pi);

  std::array<int, 2> rings, slacks;
  for (int side : {SideA, SideB}) {
    // A plan of 3 rings at weight 0.4 gives 1.2, so 1 ring.
    rings[side] = RoundToInt(weight * static_cast<float>(plan.rings[side]));
    slacks[side] = RoundToInt(weight * static_cast<float>(plan.slacks[side]));
  }
  // A negative limit means none, but CapTangleLoops would take it as 0 and drop every loop.
  if (blend.maxLoops > 0) WrapPathGenerator::CapTangleLoops(rings, slacks, plan.catchSide, blend.maxLoops);

  const bool catches = weight >= blend.catchMinWeight;
  std::array<std::shared_ptr<const VerticalLoopTangle>, 2> tangles;
  for (int side : {SideA, SideB}) {
    auto tangle = TangleAfter(path, side, frame->frame);
    tangle.rings = rings[side];
    tangle.slacks = slacks[side];
    tangle.seed = plan.SeedOf(side);
    tangle.catchMask = catches ? plan.CatchOf(side) : 0;
    tangle.armPick = plan.armPick;
    tangle.strength = weight;
    tangle.maxAmp = blend.maxSwing;
    tangles[side] = VerticalLoopTangle::Build(*frame, tangle);
  }
  // The frame is given away only now, as building the tangles still needed it.
  path.AttachBlendTangle(std::move(frame), std::move(tangles), request.dangleReserve, plan, catches);
  if (blend.radiusFollow) path.EnableBlendRadiusFollow();
}

}  // namespace

// The first request that applies wins: an exact number of turns, then the whole height, then a
// centred band, else plain use of the rope.
WrapPath WrapPathGenerator::GenerateCylinderWrap(const CylinderSurface& surface, const WrapRequest& request) {
  WrapPath path = StartHelix(surface, request);
  ChooseWinding(path, request);
  ChooseClimb(path, request);

  CoilFitter fitter(path, request);
  if (request.turnsPerSideOverride > 0) {
    fitter.FitTurns(request.turnsPerSideOverride);
  } else if (request.fullBodyWrap) {
    fitter.FitWholeHeight();
  } else if (request.centerBandOnHit) {
    fitter.RecenterBandOnHit();
  } else {
    fitter.FitCord();
  }
  return path;
}

// The section must not be null. Pitch stays 0, since a loop doesn't climb along an axis.
WrapPath WrapPathGenerator::GenerateVerticalLoop(const CylinderSurface& bodySurface,
                                                 std::shared_ptr<const VerticalLoopSection> section,
                                                 const WrapRequest& request) {
  const VerticalLoopFrame& frame = section->frame;
  WrapPath path(bodySurface, frame.forward, frame.up, HitHeight(bodySurface, request), request.ropeRadius);

  // Side A runs the way its weight lies.
  const Vec3 hit = frame.ToLocal(request.hitPoint);
  const float startArc = section->NearestArc({hit.x, hit.y});
  const Vec3 along = frame.DirectionToWorld(Vec3{section->TangentArc(startArc), 0.0f});
  // With weight A in contact, the line from weight B on through the hit shows which way A's side
  // goes.
  const Vec3 towardA =
      request.weightAAtContact ? request.hitPoint - request.weightBPos : request.weightAPos - request.hitPoint;
  float lead = Dot(along, towardA);
  // A line square to the outline gives no lead, so the motion of A relative to B decides.
  if (std::abs(lead) < 1e-4f) lead = Dot(along, request.weightAVel - request.weightBVel);
  const float sense = Sign(lead);
  path.sigma = {sense, -sense};
  path.dominantSigma = sense;
  path.zeta = {1.0f, 1.0f};

  const float perimeter = section->Perimeter();
  const auto length = SideLengths(request);
  const std::array<float, 2> budget = {CordBudget(request, length[SideA]), CordBudget(request, length[SideB])};
  for (int side : {SideA, SideB}) {
    // Makes the angle run through a full turn once round the outline; the minimum keeps ThetaAt
    // from dividing by zero.
    path.cordPerRadian[side] = std::max(perimeter / (2 * Pi), 0.001f);
    path.sMax[side] = Clamp(budget[side], 0.0f, perimeter);  // once round at most
  }

  VerticalLoopPath loop(section, startArc, sense, path.sMax[SideA], path.sMax[SideB]);
  loop.tangleSagWorld = request.tangleSagWorld;
  if (request.verticalLoopTangle && section->HasBody()) {
    // Rope beyond one round goes to the tangle: a 5 m budget on a 3.5 m outline leaves 1.5 m.
    loop.AttachTangle(VerticalLoopTanglePlan::Make(request.jitterSeed, std::max(budget[SideA] - path.sMax[SideA], 0.0f),
                                                   std::max(budget[SideB] - path.sMax[SideB], 0.0f), budget[SideA],
                                                   budget[SideB], perimeter));
  }
  for (int side : {SideA, SideB}) {
    // Read back from the loop after the tangle is on, because sMax includes it.
    path.sMax[side] = loop.SMax(side);
    path.sideLength[side] = std::max(length[side], path.sMax[side] + request.dangleReserve);
  }
  path.SetLoop(std::move(loop), section->SpinAxis() * sense);
  return path;
}

// Meant to run once on a path, as each run multiplies the wobble anew. A weight of 0 or a loop
// leaves the path untouched.
void WrapPathGenerator::ApplyTiltBlend(WrapPath& path, const WrapRequest& request, const TiltBlend& blend,
                                       std::shared_ptr<const VerticalLoopSection> frame) {
  const float weight = Clamp01(blend.weight);
  if (weight <= 0 || path.IsLoop()) return;
  path.SetBlendWeight(weight);

  // Half weight at scale 3 doubles the wobble; a scale below 1 counts as 1, so the blend doesn't
  // calm it.
  const float wilder = 1 + weight * (std::max(blend.jitterScale, 1.0f) - 1);
  path.jitterRadius *= wilder;
  path.jitterPhaseRad *= wilder;
  path.jitterPitchFrac = std::min(path.jitterPitchFrac * wilder, 1.0f);

  // Kept to 80 degrees, because the tangent grows without bound toward 90.
  path.turnTiltTan = std::tan(Clamp(weight * blend.turnTiltDeg, 0.0f, 80.0f) * DegToRad);
  path.turnTiltMaxSwing = std::max(blend.maxSwing, 0.0f);
  path.turnTiltAz = BlendHighSideAzimuth(path, frame.get(), request.jitterSeed);
  // Comes last: the tangles start at the end of the helix as it lies with the new wobble and lean.
  if (frame && frame->HasBody() && blend.maxLoops != 0) AttachTangles(path, request, blend, weight, std::move(frame));
}

float WrapPathGenerator::MakeJitterSeed(Vec3 hitPoint, float sHit) {
  const float mixed = Dot(hitPoint, {12.9898f, 78.233f, 37.719f}) + 3.1415f * sHit;
  const float seed = Repeat(mixed, 2 * Pi);
  // A hit that isn't finite gets seed 0 rather than spreading NaN through the whole coil.
  return IsFinite(seed) ? seed : 0.0f;
}

// primary must be 0 or 1. Counts that fit the limit together stay as they are; otherwise the other
// side gets only what the primary one leaves.
void WrapPathGenerator::CapTangleLoops(std::array<int, 2>& rings, std::array<int, 2>& slacks, int primary,
                                       int maxLoops) {
  int left = std::max(maxLoops, 0);
  if (left >= rings[0] + rings[1] + slacks[0] + slacks[1]) return;
  for (int side : {primary, 1 - primary}) {
    // Both counts start again from 0 and are dealt out one at a time up to what was wanted.
    const int wantedRings = std::exchange(rings[side], 0), wantedSlacks = std::exchange(slacks[side], 0);
    for (; left > 0 && (rings[side] < wantedRings || slacks[side] < wantedSlacks); --left) {
      // Rings and slacks take turns, ring first, until one kind runs out. With 4 to share and 3
      // rings and 2 slacks wanted, the primary side gets 2 of each and the other side none.
      const bool slackIsNext = rings[side] > slacks[side] || rings[side] == wantedRings;
      ++(slackIsNext && slacks[side] < wantedSlacks ? slacks : rings)[side];
    }
  }
}

}  // namespace Doduva::Bola::Sim
