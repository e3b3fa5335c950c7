#include "game/people/face/FaceIdentityAssignment.h"

#include "game/people/face/FaceIdentityProfile.h"

namespace Doduva {

COMPONENT(FaceIdentityAssignment);  // waits for a level whose people pull faces alike

}  // namespace Doduva
