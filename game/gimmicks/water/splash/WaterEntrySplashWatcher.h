// Whatever falls into the water of a level splashes, once, as large as it is big and fast: people, things, bolas that
// missed. On the level's object where WaterEntrySplashA or WaterEntrySplashB is on, each in its own style.
#pragma once

#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/gimmicks/water/WaterBody.h"
#include "game/levels/ExclusiveKeys.h"

namespace Engine {
class Renderer;
}
namespace Doduva::Bola {
class BolaView;
}

namespace Doduva {

class IWaterEntrySplashSpawner;
class Level;
class WaterEntrySplashProfile;
struct WaterEntrySplashRequest;

using WaterEntrySplashArm = FeatureArm;

class WaterEntrySplashWatcher : public Component {
 public:
  static constexpr bool Single = true;

  static WaterEntrySplashArm ArmOf(const Component* context);  // of its level or table
  static void EnsureFor(Level& level);

  int MainSplashes() const { return mainSplashes_; }
  int FollowupSplashes() const { return followupSplashes_; }  // arms and legs

  WaterEntrySplashWatcher();
  ~WaterEntrySplashWatcher() override;
  void OnStart() override;
  void OnPhysicsStep() override;

 private:
  struct Surface {
    Ref<WaterBody> body;  // null: only a renderer shows water there
    Bounds box;
    Color shallow, deep;
    bool hasColors = false;

    Bounds Area() const { return body ? body->WorldBounds() : box; }
    float Y() const { return body ? body->SurfaceY() : box.Max().y; }
    float SplashScale() const { return body ? body->splashScale : 1; }
    bool IsFrozen() const;
  };
  struct Track {
    Ref<Rigidbody> body;
    Ref<Bola::BolaView> bola;  // a weight of it, in place of a body
    int weight = 0;
    int group = 0;                  // the id of whose body it is part of
    float since = 0;                // s of game time
    Vec3 position{}, bolaCenter{};  // one step ago
    float peakAbove = 0;            // m, since it was last below the surface

    bool IsLive() const;
    Vec3 Position() const;
  };
  struct Group {
    float lastEntryTime = -999;  // s of game time
    int followups = 0;
  };

  void FindSurfaces();
  void TakeColors(const Renderer& water);
  const Surface* SurfaceAt(Vec3 point) const;
  void FindBodies();
  void Follow(Bola::BolaView& bola);
  void Watch(Track& track);
  void OnEntry(const Track& track, const Surface& surface, Vec3 velocity);
  std::optional<bool> TryEnter(int group);  // whether it is a follow-up; none: it doesn't splash
  void Show(const WaterEntrySplashRequest& request);
  void Sound(int stage) const;
  float RadiusOf(const Track& track) const;

  WaterEntrySplashArm arm_ = WaterEntrySplashArm::None;
  std::shared_ptr<const WaterEntrySplashProfile> profile_;
  std::unique_ptr<IWaterEntrySplashSpawner> spawner_;
  std::vector<Surface> surfaces_;
  std::vector<Track> tracks_;
  std::unordered_map<int, Group> groups_;
  std::vector<float> activeUntil_;  // s of game time, of the splashes that still show
  float nextSearchTime_ = 0, nextSplashTime_ = 0;
  int mainSplashes_ = 0, followupSplashes_ = 0;
};

}  // namespace Doduva
