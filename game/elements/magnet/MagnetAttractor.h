// The coil of a magnetic bola: it pulls metal, loose things and people until they stick to it.
#pragma once

#include <optional>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class RagdollBindable;

class MagnetAttractor : public Component {
 public:
  static constexpr bool Single = true;

  struct Anchor {
    Vec3 position{};
    bool pulling = false;
  };
  std::optional<Vec3> TryGetMagnetCenter() const;
  int TargetCount() const;                                  // that it pulls or has pulled
  std::optional<Anchor> TryGetEntryAnchor(int index) const; // none once the target is gone
  bool IsPulling() const;
  bool IsPullingEnemy(const RagdollBindable& enemy) const;  // not by the metal in their hand
};

}  // namespace Doduva::Bola
