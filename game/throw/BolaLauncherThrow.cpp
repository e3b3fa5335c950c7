// From the stroke to the flying bola.
#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/elements/BolaElementGrant.h"
#include "game/elements/look/ElementFxLighting.h"
#include "game/elements/look/LevelElementFxLightOverride.h"
#include "game/flow/telemetry/PlayTelemetry.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/BolaShotContext.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/stroke/BolaAimIntent.h"
#include "game/throw/stroke/BolaAimPassThrough.h"
#include "game/throw/targets/IPersonTarget.h"
#include "game/throw/targets/IRopedPerson.h"
#include "game/throw/targets/WrapTargetGate.h"

namespace Doduva::Bola {

namespace {
using Targets = std::vector<Ref<IBindable>>;

// Launch takes the first and the last point, so it needs at least two; a single NaN would spread
// through the mean to the whole rope.
bool IsStroke(std::span<const Vec2> points) {
  return points.size() >= 2 && std::all_of(points.begin(), points.end(), [](Vec2 point) { return IsFinite(point); });
}

float LengthOf(std::span<const Vec2> stroke) {
  float length = 0;
  for (std::size_t i = 1; i < stroke.size(); ++i) length += Distance(stroke[i - 1], stroke[i]);
  return length;
}

// Centred on center: a length of 2 and three points give offsets of -1, 0 and 1 along direction.
// Needs at least two points, as it divides by points - 1; Launch clamps the count to 2 to 200.
std::vector<Vec3> StraightRope(Vec3 center, Vec3 direction, float length, int points) {
  std::vector<Vec3> rope;
  for (int i = 0; i < points; ++i)
    rope.push_back(center + direction * (length * (static_cast<float>(i) / static_cast<float>(points - 1) - 0.5f)));
  return rope;
}

// Null for an id outside the list, for a target that has gone and for one that isn't a person, so
// the providers below need just one test.
IPersonTarget* PersonIn(const Targets& targets, int id) {
  const bool exists = id >= 0 && id < static_cast<int>(targets.size());
  return exists ? dynamic_cast<IPersonTarget*>(targets[static_cast<std::size_t>(id)].get()) : nullptr;
}

std::optional<Vec3> HipsOf(const Targets& targets, int id) {
  const auto* member = dynamic_cast<const IClusterBindMember*>(PersonIn(targets, id));
  const Rigidbody* hips = member ? member->ClusterAnchorBody() : nullptr;
  return hips ? std::optional(hips->Position()) : std::nullopt;
}

// Of whatever lies there but people and bolas.
std::optional<float> FloorBelow(Vec3 point) {
  // The ray starts half a metre above the point and is 6 m long, so it reaches 5.5 m below it. A
  // floor that lies slightly above the point is found, too.
  constexpr float above = 0.5f, reach = 6;  // m
  std::array<Hit, 16> buffer;
  for (const Hit& hit : Physics::RayAll(buffer, point + Up * above, -Up, reach, Layers::All)) {
    // Parents are searched because a collider may sit on a limb below the person's own object. The
    // first hit left over decides, in the order RayAll gives them.
    const SceneObject& object = hit.collider->Owner();
    if (!object.InParents<IPersonTarget>(Search::IncludeInactive) &&
        !object.InParents<BolaView>(Search::IncludeInactive))
      return hit.point.y;
  }
  return std::nullopt;
}

// ---- What the rope asks the people of its throw; whoever is none has no answer -------------------------

using SharedTargets = std::shared_ptr<const Targets>;

// The lambda holds the shared list, so the ids keep their meaning as long as the rope may ask. The
// hips are looked up at each question and so follow a person who moves.
auto HipsAnchorProvider(SharedTargets targets) {
  return [targets](int id) { return HipsOf(*targets, id); };
}

auto FloorBelowProvider(SharedTargets targets) {
  return [targets](int id) {
    const auto hips = HipsOf(*targets, id);
    return hips ? FloorBelow(*hips) : std::nullopt;
  };
}

// A person of scale 1.5 gets 0.18 m; whoever is no IRopedPerson gets 0.
auto ShoeHeightProvider(SharedTargets targets) {
  return [targets](int id) {
    constexpr float shoe = 0.12f;  // m of a person of scale 1
    const auto* person = dynamic_cast<const IRopedPerson*>(PersonIn(*targets, id));
    return person ? shoe * person->BindScale() : 0;
  };
}

auto VerticalLoopProvider(SharedTargets targets) {
  return [targets](int id, Vec3 axis, float ropeRadius, std::optional<Vec3> pivot) {
    IPersonTarget* person = PersonIn(*targets, id);
    return person ? person->TryBuildVerticalLoopSection(axis, ropeRadius, pivot) : nullptr;
  };
}

auto VerticalLoopBoneProvider(SharedTargets targets) {
  return [targets](int id) {
    IPersonTarget* person = PersonIn(*targets, id);
    return person ? person->LoopBones() : nullptr;
  };
}

auto TiltBlendFrameProvider(SharedTargets targets) {
  return [targets](int id, Vec3 drawnAxis, Vec3 fallbackLateral, float ropeRadius) {
    IPersonTarget* person = PersonIn(*targets, id);
    return person ? person->TryBuildTiltBlendFrame(drawnAxis, fallbackLateral, ropeRadius) : nullptr;
  };
}

auto ClusterTiltBlendFrameProvider(SharedTargets targets) {
  return [targets](int id, const Sim::CylinderSurface& cluster, Vec3 drawnAxis, Vec3 fallbackLateral,
                   float ropeRadius) {
    IPersonTarget* person = PersonIn(*targets, id);
    return person ? person->TryBuildClusterTiltBlendFrame(cluster, drawnAxis, fallbackLateral, ropeRadius) : nullptr;
  };
}
}  // namespace

// Whatever can refuse the throw is asked first, so a null return comes before anything is made or
// published. After that the order counts: targets are registered before Aim works on them, hooks
// go in before the rope is moved into the view, and the element is applied before the grant hears
// of the shot.
BolaView* BolaLauncher::Launch(std::span<const Vec2> stroke) {
  const Camera* camera = Camera::Main();
  if (!config || !camera || !IsStroke(stroke)) return nullptr;
  if (!CanLaunchMore(CountLiveBolas(), ResolveMaxLiveBolas())) return nullptr;
  PublishWrapFxV2();
  ElementFxLighting::Publish(ElementFxLighting::ResolveGate(OwnerLevel()), config,
                             Owner().InParents<LevelElementFxLightOverride>(Search::IncludeInactive));

  // The mean of points on the draw plane lies on that plane as well; flight then runs from the
  // camera through it.
  Vec3 center{};
  for (const Vec2 point : stroke)
    center += ToDrawPlane(*camera, point, config->drawPlaneDistance) / static_cast<float>(stroke.size());
  const Vec3 flight = Normalize(center - camera->Owner().Position());
  // The straight line from first to last point, not the path. It is next to nothing for a closed
  // ring, where ComputeSpinBasis takes the camera's right instead, while the cord below still gets
  // the ring's full length from LengthOf.
  const Vec3 across = ToDrawPlane(*camera, stroke.back(), config->drawPlaneDistance) -
                      ToDrawPlane(*camera, stroke.front(), config->drawPlaneDistance);
  const SpinBasis spin = ComputeSpinBasis(flight, across, camera->Owner().Right(), config->spinPlaneTiltDeg);
  const float cord = MapDrawLengthToCord(LengthOf(stroke), Graphics::ScreenSize().y, *config);

  const Sim::BolaSimParams params = MakeShotParams();
  auto rope = std::make_unique<Sim::BolaSimulation>(
      params, StraightRope(center, spin.rope, cord, Clamp(config->ropePointCount, 2, 200)), cord, flight, spin.axis,
      1.0f);
  RegisterTargets(*rope);
  Aim(*rope, stroke, *camera, flight);
  const ClusterWishes wishes{.legCinch = ResolveClusterLegCinch(),
                             .convergeBind = ResolveClusterConvergeBind(),
                             .boundAtWrapEnd = ResolveClusterBoundAtWrapEnd()};
  // Given the same targets in the same order as the rope, so an id means the same target to both.
  auto shot = std::make_shared<BolaShotContext>(config, targets_, cord, wishes);
  InstallHooks(*rope, shot, params);

  BolaView& bola = MakeBola(center, std::move(rope), std::move(shot), Length(across));
  TryApplyElement(bola);
  BolaElementGrant::NotifyShotLaunched();
  PlayTelemetry::NotifyThrow();
  TryApplyRareRopeTint(bola);
  return &bola;
}

BolaView& BolaLauncher::MakeBola(Vec3 position, std::unique_ptr<Sim::BolaSimulation> rope,
                                 std::shared_ptr<BolaShotContext> shot, float strokeLength) {
  auto* object = new SceneObject("Bola");
  object->SetPosition(position);
  LevelFx::Adopt(object);  // neither turned nor scaled with the level
  BolaView& bola = object->Add<BolaView>();
  // The callback holds a Ref and tests it, since the launcher may be gone when the bola finishes.
  bola.Init({.config = config,
             .simulation = std::move(rope),
             .context = std::move(shot),
             .targets = targets_,
             .rope = ropeMaterial,
             .ropeBound = ropeBoundMaterial,
             .weight = weightMaterial,
             .strokeLength = strokeLength,
             .rapidFire = RapidFireFxGuardActive(ResolveMaxLiveBolas()),
             .onFinished = [launcher = Ref<BolaLauncher>(this)](BolaView& finished) {
               if (launcher) launcher->OnBolaFinished(finished);
             }});
  liveBolas_.push_back(&bola);
  return bola;
}

// ---- The rope ----------------------------------------------------------------------------------------

Sim::BolaSimParams BolaLauncher::MakeShotParams() const {
  Sim::BolaSimParams params = ToSimParams(*config);
  params.envHitEnabled = params.physicsFallEnabled = ResolveBolaMissPhysics();
  if (ResolveBolaFloorGrace()) params.envFloorGraceDistance = std::max(config->envFloorGraceDistance, 0.0f);
  params.singleWrapBand = ArmInclusiveWrap();
  params.verticalStrokeClampWrap = ResolveVerticalStrokeClampWrap();
  params.verticalStrokeLoopWrap = ResolveVerticalStrokeLoopWrap();
  // Asked for just when loops are on, so the flag can't be set without them.
  params.verticalLoopTangle = params.verticalStrokeLoopWrap && ResolveVerticalLoopTangle();
  params.tiltBlendTangle = ResolveTiltBlendTangle();
  params.downedWrap = ResolveDownedWrapArm();
  params.noiseSeed = Random::Range(0.0f, 1000.0f);
  // The scale is a diameter: 0.2 makes a radius of 0.1.
  params.weightRadius = config->weightScale / 2;
  return params;
}

// The index is the id, and a target that has gone is skipped without moving the others up: of A, a
// gone one and C, A is 0 and C is 2. PersonIn and the shot context's Target look them up by the
// same index.
void BolaLauncher::RegisterTargets(Sim::BolaSimulation& rope) const {
  for (std::size_t id = 0; id < targets_.size(); ++id)
    if (IBindable* target = targets_[id].get())
      rope.RegisterTarget(target->GetHitSurface(), static_cast<int>(id), target->IsBound(),
                          WrapTargetGate::Accepts(*target));
}

void BolaLauncher::Aim(Sim::BolaSimulation& rope, std::span<const Vec2> stroke, const Camera& camera,
                       Vec3 flightDirection) {
  const Level* level = OwnerLevel();
  if (const auto* passThrough = level ? level->Owner().InChildren<BolaAimPassThrough>() : nullptr)
    passThrough->Apply(rope, targets_, stroke, camera, flightDirection);

  // The exchange hands back the time of the last launch while storing this one, so the rapid-fire
  // test below gets both, say 10.0 and 10.3 s.
  const float now = Time::RealNow(), last = std::exchange(lastLaunchAt_, now);
  BolaAimIntent::Apply(rope, targets_, stroke, camera, config->aimIntentLineMarginNorm, config->aimIntentOnScreenMin);
  rope.SpinToMeetAimed();
  // Either reason is enough: a throw soon after the last, or the pass-through switched off. The
  // spin has been set to meet the aimed ones by then.
  if (IsAimIntentRapidFire(now, last, config->aimIntentRapidFireSeconds) || !ResolveAimIntentPassThrough())
    rope.WrapWhomeverItMeets();  // nobody is passed by
}

// What the rope asks while it flies: the shot knows the bundle, the people know their bodies.
void BolaLauncher::InstallHooks(Sim::BolaSimulation& rope, const std::shared_ptr<BolaShotContext>& shot,
                                const Sim::BolaSimParams& params) const {
  rope.wrapSurfaceProvider = [shot](int id, const Sim::WrapSurfaceQuery& query) {
    return shot->TryProvideWrapSurface(id, query);
  };
  rope.wrapOverrideProvider = [shot](int id) { return shot->TryProvideWrapOverrides(id); };
  rope.settleConvergedQuery = [shot](int id) { return shot->TrySettleConverged(id); };

  // One copy of the list serves all the providers, so later changes to targets_ don't shift an id
  // under a rope in flight.
  const auto targets = std::make_shared<const Targets>(targets_);
  // Read from the rope's own params instead of asking the resolvers again, so that the hooks match
  // the modes the rope was built with.
  const bool loops = params.verticalStrokeLoopWrap, tangles = params.tiltBlendTangle;
  const bool downedLoops = params.downedWrap == Sim::DownedWrapArm::Loop;
  const auto isLoopTarget = [shot](int id, Vec3 hit, Vec3 axis) { return shot->IsVerticalLoopTarget(id, hit, axis); };

  if (params.singleWrapBand) rope.wrapAnchorProvider = HipsAnchorProvider(targets);
  if (params.verticalStrokeClampWrap)
    rope.clampWrapTargetQuery = [shot](int id, Vec3 hit, Vec3 axis) { return shot->IsClampWrapTarget(id, hit, axis); };
  if (params.downedWrap != Sim::DownedWrapArm::None)
    rope.downedWrapTargetQuery = [shot](int id, Vec3 hit, Vec3 axis) {
      return shot->IsDownedWrapTarget(id, hit, axis);
    };
  rope.floorProvider = FloorBelowProvider(targets);
  rope.shoeHeightProvider = ShoeHeightProvider(targets);
  if (loops) rope.verticalLoopTargetQuery = isLoopTarget;
  // Lying people wound with loops need the section as well, although their target query is the
  // downed one above; the bones below are for loops and tangles, not for them.
  if (loops || downedLoops) rope.verticalLoopProvider = VerticalLoopProvider(targets);
  if (loops || tangles) rope.verticalLoopBoneProvider = VerticalLoopBoneProvider(targets);
  if (!tangles) return;
  // Slanted coils take the same people as vertical loops: those standing and not yet bound.
  rope.tiltBlendTargetQuery = isLoopTarget;
  rope.tiltBlendFrameProvider = TiltBlendFrameProvider(targets);
  rope.clusterTiltBlendQuery = [shot] { return shot->IsTiltBlendCluster(); };
  rope.clusterTiltBlendFrameProvider = ClusterTiltBlendFrameProvider(targets);
}

}  // namespace Doduva::Bola
