// Identities that are dealt to people by chance.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva {

class FaceIdentityProfile;

class FaceIdentityPool : public Asset {
 public:
  using Identity = std::shared_ptr<FaceIdentityProfile>;

  float fallbackProbability = 0;  // 0..1 that somebody gets the usual one instead
  std::vector<Identity> identities;
  FIELDS(fallbackProbability, identities)

  Identity Resolve(std::uint32_t seed, const Identity& fallback) const;  // the same for the same seed
  std::string Validate() const;  // the first thing that is wrong; empty when all is well
};

}  // namespace Doduva
