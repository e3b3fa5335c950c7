// Shows a magnet's pull as glowing lines that fan out to each thing that it pulls. Light runs along them toward the
// magnet, faster the nearer it comes.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/look/FacingMesh.h"
#include "game/elements/magnet/MagnetLinks.h"

namespace Doduva::Bola {

class BolaMagnetLookProfile;

class MagnetDischargeView : public Component {
 public:
  using Look = std::shared_ptr<const BolaMagnetLookProfile>;
  static constexpr bool Single = true;
  using Companions = With<MagnetAttractor>;

  void Show(Look look);  // from now on
  int DrawnLineCount() const { return drawnLineCount_; }
  void OnLateFrame() override;

  static float Warp(float share, float accel);  // how far along it light has come, the faster the nearer to the magnet

 private:
  void BuildLine(Vec3 magnet, Vec3 target, int line, std::uint32_t seed);  // into path_, from the target on
  void AddStrip(float strength, float offset, float length);

  Look look_;
  MagnetLinks links_;
  std::optional<FacingMesh> mesh_;
  std::vector<Vec3> path_;
  float clock_ = 0;  // s of real time
  int drawnLineCount_ = 0;
};

}  // namespace Doduva::Bola
