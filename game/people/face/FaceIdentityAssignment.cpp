#include "game/people/face/FaceIdentityAssignment.h"

#include "game/people/face/FaceIdentityProfile.h"

namespace Doduva {

COMPONENT(FaceIdentityAssignment);

}  // namespace Doduva
