// A place to throw bolas in: a camera, a floor, and posts that stand for whatever can be bound.
#pragma once

#include "engine/base/Random.h"
#include "engine/physics/Collider.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/levels/clear/IClearCountExempt.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/targets/IBindable.h"
#include "game/throw/targets/IPersonTarget.h"
#include "tests/engine/core/NewWorld.h"
#include "tests/engine/services/TempFolder.h"

namespace Doduva::Bola {

// Stands on its object, upright unless that is turned.
class Post : public Component, public IBindable {
 public:
  float radius = 0.25f, height = 1.8f;  // m
  bool isBound = false;

  // The owner's position is the foot of the axis and its up direction is the axis, so turning the
  // object lays the cylinder down with it.
  Sim::CylinderSurface GetHitSurface() override { return {Owner().Position(), Owner().Up(), radius, height}; }
  Sim::CylinderSurface GetWrapSurface(const Sim::WrapSurfaceQuery&) override { return GetHitSurface(); }
  SceneObject* AttachRoot() override { return &Owner(); }
  bool IsBound() const override { return isBound; }
  Event<IBindable&>& BoundEvent() override { return boundEvent_; }
  void OnBindStarted(Vec3, Vec3) override {}
  void OnBindProgress(float) override {}
  void OnBindReactionCue() override {}
  // The places of the hit don't matter to a post; a throw and a direct call of Bind end in the
  // same state.
  void OnBound(Vec3, Vec3, Vec3) override { Bind(); }

  void Bind() {
    // The old value decides, so the event fires once however often this is called. The flag is set
    // before the event, so listeners already see a bound post, and one that calls Bind again does
    // not start a loop.
    if (std::exchange(isBound, true)) return;
    boundEvent_(*this);
  }

 private:
  Event<IBindable&> boundEvent_;
};

// A post that can be bound like the others but isn't needed to clear the level.
class BonusPost : public Post, public IClearCountExempt {
 public:
  bool IsClearCountExempt() const override { return true; }
};

// Adds a person's side to a bindable such as Post or BonusPost. There is no body behind it: the
// loop sections and bones are null, so code under test has to manage with the cylinder alone.
template <class Target>
class PersonOf : public Target, public IPersonTarget {
 public:
  bool cannotStand = false, isCarriedOff = false;
  Event<> bindStarted;

  LoopSection TryBuildVerticalLoopSection(Vec3, float, std::optional<Vec3>) override { return nullptr; }
  LoopSection TryBuildTiltBlendFrame(Vec3, Vec3, float) override { return nullptr; }
  LoopSection TryBuildClusterTiltBlendFrame(const Sim::CylinderSurface&, Vec3, Vec3, float) override { return nullptr; }
  std::shared_ptr<const Sim::IVerticalLoopBoneSource> LoopBones() override { return nullptr; }
  bool StandingSupportSuppressed() const override { return cannotStand; }
  // The flag is turned round here: a person may drift until a test sets isCarriedOff.
  bool MayDrift() const override { return !isCarriedOff; }
  Event<>& BindStarted() override { return bindStarted; }
};
using PersonPost = PersonOf<Post>;

struct Yard : NewWorld {
  static constexpr float Step = 0.02f;  // s
  static constexpr int Width = 1080, Height = 1920;

  Yard() {
    Graphics::SetScreenSize(Width, Height);
    // A fixed seed makes each run draw the same random numbers.
    Random::Seed(7);
    camera = &(new SceneObject("Camera"))->Add<Camera>();
    camera->Owner().SetPosition({0, 1.2f, -5});
    auto& floor = *new SceneObject("Floor");
    // The box is 1 m thick and its centre is half a metre down, so its upper face lies at y = 0,
    // where the posts stand.
    floor.SetPosition({0, -0.5f, 0});
    floor.Add<BoxCollider>().SetSize({60, 1, 60});
  }

  template <class T = Post>
  T& AddPost(Vec3 position, SceneObject* parent = nullptr) {
    auto& object = *new SceneObject("Post", parent);
    // The object is placed before the component is added, so the component never sees it at the
    // origin.
    object.SetPosition(position);
    return object.Add<T>();
  }

  Camera* camera;
};

// The whole game on such a screen, with nothing saved.
struct WholeGame : Engine::TempFolder, NewWorld {
  // The safe area is the whole screen, so the layout gives up nothing to a notch. Both seeds are
  // fixed so that runs repeat.
  WholeGame() {
    Graphics::SetScreenSize(Yard::Width, Yard::Height);
    Graphics::SetSafeArea({{}, {Yard::Width, Yard::Height}});
    Random::Seed(7);
    Random::SetClockSeed(7);
  }
};

}  // namespace Doduva::Bola
