// Gives everybody below its object the same way to pull faces.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class FaceIdentityProfile;

class FaceIdentityAssignment : public Component {
 public:
  std::shared_ptr<FaceIdentityProfile> identity;  // that of the settings unless set
  FIELDS(identity)
};

}  // namespace Doduva
