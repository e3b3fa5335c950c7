// A spot that is magnetic for a few seconds: it lays down whoever stands near it and drags them there, with all loose
// metal. Whoever owns it tells it to look for more a few times a second, and to pull in every physics step.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::Bola {

class BolaElementDefinition;
class RagdollBindable;

class MagnetPullSession {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;
  using People = std::vector<Ref<RagdollBindable>>;

  struct Pull {
    std::function<Vec3()> center = [] { return Vec3{}; };  // it may move
    Element element;                                       // how strongly
    float seconds = 3;
    float radius = 3.5f;  // m, in all directions
    bool includeDebris = false;
    Ref<Rigidbody> excluded;  // its owner's own body, if any
  };
  void Begin(Pull pull);  // whom an earlier one had still holds comes along
  void End();
  bool Scan(const People& people);  // takes in who and what has come near; false once time is up
  void Step();

  bool IsActive() const { return isActive_; }
  float Remaining() const;  // s
  float Phase() const;      // 0 at first, 1 at its end and afterwards
  int PulledEnemyCount() const { return static_cast<int>(people_.size()); }
  int PulledPropCount() const { return static_cast<int>(props_.size()); }

  static float TripSeconds(float remaining) { return std::max(remaining, 0.5f); }  // or they would be up at once

 private:
  float Elapsed() const;
  void TakeIn(const People& people, Vec3 center);
  void TakeInMetal(Vec3 center);

  Pull pull_;
  bool isActive_ = false;
  float startTime_ = 0;  // s of game time
  int eventId_ = 0;
  People people_;
  std::vector<Ref<Rigidbody>> props_;
};

}  // namespace Doduva::Bola
