// The coil of a magnetic bola: it pulls metal, loose things and people until they stick to it.
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaView;
class IClusterBindMember;
class MagnetPullTumbleProfile;
class MagnetTarget;
class MagneticMetal;
class RagdollBindable;

class MagnetAttractor : public Component {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr bool Single = true;

  static MagnetAttractor& EnsureFor(BolaView& bola, const Element& element);  // on the bola's object

  // Each once. Whoever carries the magnet stays out of it.
  void AddMetal(MagneticMetal& metal);
  void AddBody(Rigidbody& body);
  void AddEnemy(RagdollBindable& enemy);
  void BeginLevelSweep() { isSweeping_ = true; }  // from now on it takes whatever it finds in the level
  void LetGo(const RagdollBindable& enemy);

  struct Anchor {
    Vec3 position{};
    bool pulling = false;
  };
  std::optional<Vec3> TryGetMagnetCenter() const { return center_; }
  int TargetCount() const { return static_cast<int>(targets_.size()); }  // that it pulls or has pulled
  int SettledCount() const;
  std::optional<Anchor> TryGetEntryAnchor(int index) const;  // none once the target is gone
  bool IsPulling() const;
  bool IsPullingEnemy(const RagdollBindable& enemy) const;
  int CapturedEnemyCount() const;  // whom it has bound itself

  MagnetAttractor();
  ~MagnetAttractor() override;
  void OnPhysicsStep() override;
  void OnDestroy() override;

 private:
  void MoveAnchor();
  void SweepLevel();
  std::vector<IClusterBindMember*> Bearers() const;
  void StopDrift(const std::vector<IClusterBindMember*>& heap) const;

  Ref<BolaView> bola_;
  Element element_;
  std::shared_ptr<const MagnetPullTumbleProfile> tumble_;
  std::vector<std::unique_ptr<MagnetTarget>> targets_;  // only ever grows
  std::set<Ref<Object>> seen_;
  Ref<Rigidbody> anchor_;       // what sticks is joined to it
  std::optional<Vec3> center_;  // of the coil, once there is one
  float elapsed_ = 0;           // s since the bind
  bool isSweeping_ = false;
  float untilSweep_ = 0;  // s
  int personCount_ = 0;
};

}  // namespace Doduva::Bola
