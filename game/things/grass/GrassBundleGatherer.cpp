/*
 * Runs the blades of a patch through one round after another, driven by the region's events. A
 * latch moves the blades in reach, neighbours' included, from the planted pool to the gathered
 * ones and aims each at a body or at the sheaf. Progress only raises the bend, which is applied
 * once in the late frame. After the bind the gathered blades go to a carrier, and EndRound clears
 * the round and gives the region the roots that are left. A blade leaves the pool for good when it
 * is gathered.
 */
#include "game/things/grass/GrassBundleGatherer.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"

namespace Doduva::Bola {

COMPONENT(GrassBundleGatherer);

namespace {

void StripOutlineBelow(const SceneObject* object) {
  if (!object) return;
  for (MeshRenderer* renderer : object->AllInChildren<MeshRenderer>(Search::IncludeInactive))
    renderer->renderLayers &= ~RenderLayer::Outlined;
}

PropertyBlock BendOf(Vec3 gatherPoint, float bend01, float invHeight, bool selfCinch) {
  PropertyBlock block;
  block.SetVector("_GatherPoint", Vec4(gatherPoint, 0));
  block.SetFloat("_Bend01", bend01);
  block.SetFloat("_InvHeight", invHeight);
  block.SetFloat("_SelfCinch", selfCinch ? 1 : 0);
  return block;
}

const char* LeftOver(int blades) { return blades > 0 ? "（まだ刈れる）" : "（刈り尽くし＝的から降りる）"; }

}  // namespace

void GrassBundleGatherer::OnCreate() {
  // Needed before OnEnable, which subscribes to nothing while there is no region.
  if (!region) region = Owner().Get<GrassBundleRegion>();
}

void GrassBundleGatherer::OnEnable() {
  if (!region) return;
  region->GatherLatchedEvent.Add(this, &GrassBundleGatherer::HandleLatched);
  region->GatherProgressEvent.Add(this, &GrassBundleGatherer::HandleProgress);
  region->GatherBoundEvent.Add(this, &GrassBundleGatherer::HandleBound);
}

void GrassBundleGatherer::OnDisable() {
  if (!region) return;
  region->GatherLatchedEvent.Remove(this);
  region->GatherProgressEvent.Remove(this);
  region->GatherBoundEvent.Remove(this);
}

void GrassBundleGatherer::OnStart() {
  if (bladesRoot) {
    for (MeshRenderer* renderer : bladesRoot->AllInChildren<MeshRenderer>()) {
      if (!renderer->mesh) continue;
      // The inverse height is in the mesh's own units, the other in the world's: a mesh 0.5 m tall
      // at scale 1.2 gives 2 and 0.6 m. The floor of 0.01 keeps a flat mesh from dividing by zero.
      const float top = renderer->mesh->bounds.Max().y;
      const SceneObject& object = renderer->Owner();
      blades_.push_back({.renderer = renderer,
                         .invHeight = 1 / std::max(0.01f, top),
                         .worldHeight = top * object.Scale().y,
                         .root = object.Position()});
    }
  }
  // Kept apart because sheafRoot points to the round's copy from latch to end; EndRound puts the
  // template back.
  sheafTemplate_ = sheafRoot;
  people_ = InLevel::People(*this);

  // Every other gatherer of the level is listed, near or not; the reach is tested blade by blade
  // at the latch. Outside a level, those under the same parent are taken.
  const auto* level = Owner().InParents<Level>(Search::IncludeInactive);
  if (const SceneObject* root = level ? &level->Owner() : Owner().Parent())
    for (GrassBundleGatherer* other : root->AllInChildren<GrassBundleGatherer>(Search::IncludeInactive))
      if (other != this) siblings_.emplace_back(other);
  Start(StripOutlineSoon());
}

void GrassBundleGatherer::CollectRemainingBladeRenderers(std::vector<MeshRenderer*>& into) {
  for (const Blade& blade : blades_)
    if (blade.renderer) into.push_back(blade.renderer.get());
}

// Whoever outlines what can be bound does so in the first frame; a blade would be all outline.
Routine GrassBundleGatherer::StripOutlineSoon() {
  co_await NextFrame();
  StripOutline();
}

// Runs again at each latch, because the round's sheaf is a new copy by then and some gathered
// blades may be a neighbour's.
void GrassBundleGatherer::StripOutline() {
  for (const std::vector<Blade>* blades : {&blades_, &gathered_})
    for (const Blade& blade : *blades)
      if (blade.renderer) blade.renderer->renderLayers &= ~RenderLayer::Outlined;
  StripOutlineBelow(sheafTemplate_.get());
  StripOutlineBelow(roundSheaf_.get());
}

// ---- A round begins --------------------------------------------------------------------------------------

void GrassBundleGatherer::HandleLatched(Vec3 center, float radius) {
  // Blades are chosen round the aim centre but packed round the centre that comes with the event.
  const int stolen = GatherBlades(region->AimCenterWorld(), radius);
  // Nothing in reach, neither blade nor member, while this patch still has blades elsewhere: no
  // round is counted and no sheaf made, and the region gets its roots back.
  if (gathered_.empty() && region->SweptMembers().empty() && !blades_.empty()) {  // cut already: the rope falls
    RearmFromPool();
    return;
  }
  ++roundIndex_;
  MakeRoundSheaf(center);
  // Has to follow GatherBlades, whose count it uses, and precede AimBlades, which packs the blades
  // within this radius.
  roundPackRadius_ = GrassGatherMath::PackRadiusForCount(GatheredCount(), bundlePackRadius, packSpacingPerBlade);
  region->SetRoundPackRadius(roundPackRadius_);
  // Zeroed before AimBlades, which raises the bundle height to that of the tallest blade gathered.
  roundBundleHeight_ = liftY_ = liftYCurrent_ = bend01_ = 0;
  AimBlades(center, radius);
  ApplyBend();
  StripOutline();
  for (const auto& member : region->SweptMembers())
    if (member) member->OnClusterCaptured();

  const auto* core = dynamic_cast<const Component*>(region->CoreMember());
  Log::Info(fmt::format("[GrassBundleGatherer] {0}: round {1} gathered {2} blades ", Owner().Name(), roundIndex_,
                        GatheredCount()) +
            fmt::format("(stolen {0}, remaining {1}), r={2:.2f}m, packR={3:.2f}m, ", stolen, RemainingBladeCount(),
                        radius, roundPackRadius_) +
            fmt::format("swept={0}, core={1}", region->SweptMembers().size(), core ? core->Owner().Name() : "none"));
}

void GrassBundleGatherer::MakeRoundSheaf(Vec3 center) {
  if (!sheafTemplate_) return;
  SceneObject& sheaf = Instantiate(*sheafTemplate_, sheafTemplate_->Parent());
  sheaf.SetName(fmt::format("{0}_{1:02}", sheafTemplate_->Name(), roundIndex_));
  // The copy loses this child before the region is given the sheaf.
  DestroyNow(sheaf.Child("CoilAnchor"));
  roundSheaf_ = sheafRoot = &sheaf;
  region->SetRoundSheaf(&sheaf);
  // Height comes from the region, not from the latch's centre, so the sheaf starts level with the
  // patch.
  sheaf.SetPosition({center.x, region->Owner().Position().y, center.z});
}

int GrassBundleGatherer::GatherBlades(Vec3 center, float radius) {
  gathered_.clear();
  ExtractBladesInRange(center, radius, gathered_);
  int stolen = 0;
  for (const auto& sibling : siblings_) {
    if (!sibling) continue;
    const int taken = sibling->ExtractBladesInRange(center, radius, gathered_);
    // The neighbour's region still holds the roots of blades it has just lost, so it is given the
    // shorter list at once.
    if (taken > 0) sibling->RearmAfterBladesTaken();
    stolen += taken;
  }
  return stolen;
}

void GrassBundleGatherer::AimBlades(Vec3 center, float radius) {
  for (Blade& blade : gathered_) {
    blade.origRoot = blade.root;
    blade.holder = HolderOf(blade);
    // The place in the pack is what stays if there is no holder; with one, Hug overwrites it. The
    // uproot test below needs the final target, since it compares the flat distance from root to
    // target with the blade's height.
    blade.hugTarget = GrassGatherMath::BladePackTarget(center, blade.root, radius, roundPackRadius_);
    Hug(blade);
    blade.uproot = uprootAllGathered || GrassGatherMath::ShouldUproot(FlatDistance(blade.hugTarget, blade.root),
                                                                      blade.worldHeight, uprootFactor);
    roundBundleHeight_ = std::max(roundBundleHeight_, blade.worldHeight);
  }
}

// Without a bundle all blades share the core, which may be null: then they go to the sheaf. In a
// bundle each blade takes the member nearest to its root.
IClusterBindMember* GrassBundleGatherer::HolderOf(const Blade& blade) const {
  if (!region->IsBundled()) return region->CoreMember();
  const auto distance = [&](const Ref<IClusterBindMember>& member) {
    return FlatDistance(member->ClusterAnchorBody()->Position(), blade.root);
  };
  return std::ranges::min(region->SweptMembers(), {}, distance).get();
}

// Those of a bundle are drawn together meanwhile.
void GrassBundleGatherer::Hug(Blade& blade) const {
  const Rigidbody* body = blade.holder ? blade.holder->ClusterAnchorBody() : nullptr;
  if (!body) return;
  const float radius =
      GrassGatherMath::CoreHugRadius(blade.holder->ClusterBodyRadius(), coreHugFactor, grassHugStandoff);
  // The body's place on the ground, but the height of the gather centre, so a body that bobs or
  // falls doesn't drag the targets up and down. ApplyBend calls this again for blades not yet
  // carried, so they follow a body that moves.
  const Vec3 center = Flat(body->Position()) + Up * region->GatherCenterWorld().y;
  blade.hugTarget = GrassGatherMath::BladeHugTarget(center, blade.origRoot, radius);
}

int GrassBundleGatherer::ExtractBladesInRange(Vec3 center, float radius, std::vector<Blade>& into) {
  // Blades whose renderer is gone are dropped first, so that they are neither counted nor handed
  // on.
  std::erase_if(blades_, [](const Blade& blade) { return !blade.renderer; });
  // Those out of reach move to the front in their old order and the rest form the tail, which is
  // moved to the taker. Of 10 blades with 3 in reach, 7 stay and 3 is returned.
  const auto taken = std::stable_partition(blades_.begin(), blades_.end(), [&](const Blade& blade) {
    return !GrassGatherMath::IsRootGathered(blade.root, center, radius);
  });
  const auto count = static_cast<int>(blades_.end() - taken);
  into.insert(into.end(), taken, blades_.end());
  blades_.erase(taken, blades_.end());
  return count;
}

void GrassBundleGatherer::RearmAfterBladesTaken() {
  // A round under way is left alone; its EndRound rearms from the same pool anyway.
  if (!region || region->IsRoundActive()) return;
  const int left = RearmFromPool();
  Log::Info(fmt::format("[GrassBundleGatherer] {0}: blades taken by neighbor, rearmed with {1} blades{2}",
                        Owner().Name(), left, left > 0 ? "" : LeftOver(0)));
}

int GrassBundleGatherer::RearmFromPool() {
  std::vector<Vec3> roots;
  for (const Blade& blade : blades_)
    if (blade.renderer) roots.push_back(blade.root);
  if (region) region->ClearRound(roots);
  return static_cast<int>(roots.size());
}

// ---- Blades bend, come out and are carried off -------------------------------------------------------------

void GrassBundleGatherer::HandleProgress(float progress01) {
  const float bend = Clamp01(bendCurve.IsSet() ? bendCurve.At(Clamp01(progress01)) : progress01);
  // The bend never goes back within a round: if progress drops from 0.6 to 0.4, the blades stay as
  // they were at 0.6.
  if (bend <= bend01_) return;
  bend01_ = bend;
  bendDirty_ = true;
}

void GrassBundleGatherer::OnLateFrame() {
  if (bendDirty_) ApplyBend();
  UpdateCarriedBlades();
  PressDown();
}

// Bound people fall into it, and nobody would see them there.
void GrassBundleGatherer::PressDown() {
  constexpr float lyingHeight = 0.7f, reach = 1.2f;  // m: of their middle above the roots, and from there
  constexpr float seconds = 0.25f, flat = 1.1f;      // a bend of 1 leaves the tips at half their height
  for (const auto& person : people_) {
    if (!person || !person->IsBound()) continue;
    const Vec3 middle = person->ClusterCenterOfMass();
    for (Blade& blade : blades_) {
      const Vec3 away = Flat(blade.root - middle);
      // A blade is marked once, when a bound person's middle is no more than 0.7 m above its root
      // and within 1.2 m of it on the ground. The tiny value set next is the mark that starts the
      // loop below, and it keeps the direction from being chosen anew.
      if (blade.flat01 > 0 || middle.y - blade.root.y > lyingHeight || Length(away) > reach) continue;
      blade.flat01 = 1e-3f;
      blade.flatToward = blade.root + Normalize(away) * (2 * blade.worldHeight);
    }
  }
  for (Blade& blade : blades_) {
    // Upright and fully pressed blades are both skipped; the latter keep the last block they got.
    // At 60 frames a second the way from 0 to 1 takes 15 frames.
    if (blade.flat01 <= 0 || blade.flat01 >= 1 || !blade.renderer) continue;
    blade.flat01 = std::min(blade.flat01 + Time::Delta() / seconds, 1.0f);
    PropertyBlock trodden = BendOf(blade.flatToward, flat * blade.flat01, blade.invHeight, false);
    trodden.SetFloat("_Trodden", 1);
    blade.renderer->SetBlock(std::move(trodden));
  }
}

// Sets root and shader values of the round's blades from bend01_ and liftYCurrent_. A carried
// blade reads its target back from its carrier and is no longer moved here, since its parent moves
// it. The others hug anew, and those to be uprooted travel from their original root toward the
// target once the bend has passed uprootStart. The lift is added for these alone.
void GrassBundleGatherer::ApplyBend() {
  bendDirty_ = false;
  const float out = GrassGatherMath::Uproot01(bend01_, uprootStart);
  for (Blade& blade : gathered_) {
    if (!blade.renderer) continue;
    if (blade.carrier) {
      blade.hugTarget = blade.carrier->PointToWorld(blade.localHug);
    } else if (Hug(blade); blade.uproot && out > 0) {
      blade.root = GrassGatherMath::UprootedRoot(blade.origRoot, blade.hugTarget + Up * liftYCurrent_, out, uprootLift);
      blade.renderer->Owner().SetPosition(blade.root);
    }
    blade.renderer->SetBlock(BendOf(blade.hugTarget, bend01_, blade.invHeight, blade.carrier && blade.uproot));
  }
}

void GrassBundleGatherer::UpdateCarriedBlades() {
  // Planted blades outlive their round here, fully bent toward a point on the carrier, until the
  // carrier or their own renderer is gone.
  std::erase_if(carried_, [](const Blade& blade) { return !blade.renderer || !blade.carrier; });
  for (Blade& blade : carried_) {
    blade.hugTarget = blade.carrier->PointToWorld(blade.localHug);
    blade.renderer->SetBlock(BendOf(blade.hugTarget, 1, blade.invHeight, false));
  }
}

// Called with null at the bind, it hands over only blades whose holder can be bound; the rest stay
// free until SwapToSheafAndPop calls it with the sheaf. The target is stored in the carrier's
// space, so it has to be current when this runs.
void GrassBundleGatherer::CarryBlades(SceneObject* sheaf) {
  for (Blade& blade : gathered_) {
    auto* holder = dynamic_cast<IBindable*>(blade.holder.get());
    SceneObject* carrier = holder ? holder->AttachRoot() : sheaf;
    if (!blade.renderer || !carrier) continue;
    blade.renderer->Owner().SetParent(carrier);
    blade.localHug = carrier->PointToLocal(blade.hugTarget);
    blade.carrier = carrier;
  }
}

void GrassBundleGatherer::EndRound() {
  // One last time while the round's blades and bend are still there; the lines below clear both.
  ApplyBend();
  for (const Blade& blade : gathered_)
    if (blade.renderer && blade.carrier && !blade.uproot) carried_.push_back(blade);
  gathered_.clear();
  roundPackRadius_ = roundBundleHeight_ = liftY_ = liftYCurrent_ = bend01_ = 0;
  // Clearing boundHandled_ lets OnPhysicsStep lift and pull again in the next round.
  boundHandled_ = bendDirty_ = false;
  roundSheaf_ = nullptr;
  sheafRoot = sheafTemplate_;
  if (region) region->SetRoundSheaf(sheafTemplate_.get());
  const int left = RearmFromPool();
  Log::Info(fmt::format("[GrassBundleGatherer] {0}: round {1} finished, remaining {2} blades{3}", Owner().Name(),
                        roundIndex_, left, LeftOver(left)));
}

}  // namespace Doduva::Bola
