// Things with faces, by kind: how each is made, and how large its face is and where it sits.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva::Emotion {
class EmotionReactionSet;
class PersonalityProfile;
}  // namespace Doduva::Emotion

namespace Doduva::Bola {

struct PropFaceEntry {
  std::string name = "prop";
  Ref<SceneObject> modelPrefab;  // what it looks like; things find their entry by it

  // ---- Read when the thing is played
  float faceScale = 1;
  float faceForwardOffset = 0;  // m; more where the face sinks in
  float faceHeightBias = 0;     // m above the model's middle

  // ---- For whoever writes its template, which carries what comes of them
  float targetSize = 1;                                  // m, the model's longest side; people are 1.6 m tall
  float modelYawDeg = 0;                                 // that turns the side for the face to +z
  float mass = 12;                                       // kg, 5 to 30
  std::shared_ptr<Emotion::PersonalityProfile> profile;  // without one that is sensitive its eyes don't follow bolas
  std::shared_ptr<Emotion::EmotionReactionSet> reactionSet;  // that of people unless set
  FIELDS(name, modelPrefab, faceScale, faceForwardOffset, faceHeightBias, targetSize, modelYawDeg, mass, profile,
         reactionSet)
};

class PropFaceSet : public Asset {
 public:
  std::vector<PropFaceEntry> entries;
  float faceSizeRatio = 0.5f;    // 1: as large on the thing as a person's on its head
  float faceClearance = 0.012f;  // m between the face and the model's front, so that they don't flicker
  FIELDS(entries, faceSizeRatio, faceClearance)

  int Count() const { return static_cast<int>(entries.size()); }
  int IndexOfPrefab(const SceneObject* modelPrefab) const;  // −1 when there is none
  const PropFaceEntry* Get(int index) const;                // counts round from both ends; null when it is empty
};

}  // namespace Doduva::Bola
