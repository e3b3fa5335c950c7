// Makes it heard when a person hits floor, wall, prop or another person hard, or is knocked flying: in levels with the
// key EnemyImpactSe. With EnemyImpactFx it shows, too.
#pragma once

#include <memory>
#include <string_view>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class EnemyImpactSeConfig;

enum class EnemyImpactKind : int { Floor = 0, Wall = 1, Prop = 2, Enemy = 3, Knock = 4 };

class EnemyImpactSeVoice : public Component {
 public:
  static constexpr bool Single = true;

  static void ApplyIfOn(Bola::RagdollBindable& person);

  void ReportContact(const Contact& contact);  // of any part of its body
  void ReportKnock(Vec3 velocity);             // m/s that a gimmick gave it

  EnemyImpactSeVoice();
  ~EnemyImpactSeVoice() override;
  void OnStart() override;

 private:
  struct Impact {
    EnemyImpactKind kind;
    float speed, threshold;  // m/s
    std::string_view against;
    Vec3 point, normal;  // away from what was hit
  };
  bool Play(const Impact& impact);
  void Show(const Impact& impact) const;
  float Share(const Impact& impact) const;  // 0 at the least speed that counts, 1 at full volume's

  Ref<Bola::RagdollBindable> person_;
  std::shared_ptr<EnemyImpactSeConfig> config_;
  bool isSeen_ = false;
  bool bindStarted_ = false;
  // s of game time
  float startedAt_ = 0;
  float quietUntil_ = 0;   // a knock was heard
  float silentUntil_ = 0;  // it was heard itself, or somebody it ran into
};

}  // namespace Doduva
