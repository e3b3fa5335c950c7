// Notices once when something comes near, and again only after it has been far away.
#pragma once

namespace Doduva::Emotion {

class GrazeLatch {
 public:
  bool Update(float distance, float radius, float rearmFactor) {  // true as it comes near
    if (!spent_ && distance < radius) return spent_ = true;
    if (distance > radius * rearmFactor) spent_ = false;
    return false;
  }

 private:
  bool spent_ = false;
};

}  // namespace Doduva::Emotion
