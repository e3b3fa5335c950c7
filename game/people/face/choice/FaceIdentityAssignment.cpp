#include "game/people/face/choice/FaceIdentityAssignment.h"

#include "game/people/face/choice/FaceIdentityProfile.h"

namespace Doduva {

COMPONENT(FaceIdentityAssignment);  // waits for a level whose people pull faces alike

}  // namespace Doduva
