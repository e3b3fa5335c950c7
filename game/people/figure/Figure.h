// How a person is shaped: balls and limbs on the bones of a skeleton, melted into one skin. docs/figures.md
#pragma once

#include <future>
#include <map>
#include <string>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

class FigureSkin;

// Places are metres from a bone's origin while the person stands: x to its right, y up, z forward. What follows a
// left bone stands on the right side, too.
struct FigureLimb {
  std::string name;                // "Arm"
  std::string partOf;              // the limb that clothes take it for: a nose is part of the "Head"
  std::vector<std::string> bones;  // that it follows, one after the other
  Vec3 at{};                       // where it begins, from the first one's origin
  std::string toBone;              // from whose origin its end is told; the last one's unless set
  Vec3 to{};
  std::vector<float> radius{0.05f};  // m, evenly spread from its beginning to its end
  Vec3 size{1, 1, 1};                // factors on the radius along x, y and z
  float melt = 0.03f;                // m over which it flows into what was there before
  float sole = -Infinity;            // m above its beginning where it is flat below
  float soft = 1;                    // how far around a joint the skin bends
  FIELDS(name, partOf, bones, at, toBone, to, radius, size, melt, sole, soft)
};

class Figure : public Asset {
 public:
  // Where smaller cells are needed: fingers, ears.
  struct Detail {
    std::string bone;
    Vec3 at{};
    float radius = 0.1f;  // m
    float cell = 0.01f;   // m
    FIELDS(bone, at, radius, cell)
  };

  Ref<SceneObject> skeleton;
  std::map<std::string, Vec3>
      pose;  // that it is shaped in: turns of bones, degrees, seen as it stands; left ones count for both sides
  std::vector<FigureLimb> limbs;
  std::map<std::string, std::vector<float>>
      radii;  // by the names of limbs, instead of their own: for figures that are based on another
  std::vector<Detail> details;
  float cell = 0.028f;  // m between vertices
  FIELDS(skeleton, pose, limbs, radii, details, cell)

  const FigureSkin& Skin() const;  // throws std::runtime_error when it can't be made
  void OnLoaded() override;        // begins to make it

 private:
  mutable std::shared_future<std::shared_ptr<const FigureSkin>> skin_;
};

}  // namespace Doduva::ActiveRagdoll
