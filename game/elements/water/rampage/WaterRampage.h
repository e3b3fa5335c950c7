// A jet that rampages: a thin stream thrown in an arc, which ends at walls and floors. It leaves puddles where it
// lands, and whoever stays in it faints.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "engine/base/Random.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/elements/water/rampage/IWaterRampageArm.h"

namespace Doduva::Bola {

class BolaElementDefinition;
class JetRecoil;

class WaterRampage {
 public:
  using Element = std::shared_ptr<BolaElementDefinition>;

  static std::unique_ptr<WaterRampage> TryBegin(const Element& element, const Component& bearer, int shotId);

  void Narrow(SceneObject* effect) const;
  void Aim(Vec3 origin, Vec3 direction, float range);  // before each use of the next ones
  void TryPlacePuddle();
  float Weight(Vec3 target, float halfHeight) const;  // 0..1
  void Strike(RagdollBindable& victim, float weight, float dt);
  void Drive(RagdollBindable& bearer, const JetRecoil& recoil, const MouthJetProfile& jet, float jetElapsed);

 private:
  WaterRampage(Element element, std::unique_ptr<IWaterRampageArm> arm, int shotId);
  void CutAtFirstWall();

  Element element_;
  std::unique_ptr<IWaterRampageArm> arm_;
  const WaterRampageProfile& common_;
  RandomStream rng_;

  Vec3 origin_{}, direction_{Forward};
  float range_ = 0;  // m
  std::array<Vec3, 24> path_;
  std::array<float, 24> lengths_{};  // m along it
  std::size_t pathCount_ = 0;
  std::optional<Vec3> landing_;  // on a floor

  std::map<Ref<RagdollBindable>, float> exposure_;  // s in the stream, of all whom it has hit
  std::vector<Vec3> puddles_;
};

}  // namespace Doduva::Bola
