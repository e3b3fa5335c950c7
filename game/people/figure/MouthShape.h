// The mouth of a face: a dark opening with teeth and a tongue that lies on the curve of the head. Its blend shapes are
// other sets of the same few numbers. docs/figures.md
#pragma once

#include <string>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/picture/Mesh.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

class MouthShape : public Asset {
 public:
  struct Lips {
    std::string name;        // of the blend shape
    float width = 0.1f;      // m from corner to corner
    float up = 0, down = 0;  // m that the lips part in the middle
    float corners = 0;       // m that they lie above the middle: a smile
    float full = 1;          // 0.6 nearly a box, 2 pointed
    float teeth = 0;         // m of them that show below the upper lip
    float lowerTeeth = 0;
    float tongue = 0;  // m that it rises above the lower lip
    float height = 0;  // m that all of it sits higher
    FIELDS(name, width, up, down, corners, full, teeth, lowerTeeth, tongue, height)
  };

  std::string maker;               // "Mouth"
  Vec3 head{0.17f, 0.17f, 0.17f};  // its radii, m
  Vec3 at{0, -0.07f, 0.155f};      // the mouth's own place, from the middle of the head
  float line = 0.008f;             // m that closed lips are thick
  Color inside{0.1f, 0.008f, 0.015f}, toothColor{0.95f, 0.95f, 0.92f}, tongueColor{0.8f, 0.12f, 0.14f};
  Lips rest;
  std::vector<Lips> shapes;  // blend shapes, each as it looks at 100
  FIELDS(maker, head, at, line, inside, toothColor, tongueColor, rest, shapes)

  Mesh BuildMesh() const;

 private:
  void AddSheet(Mesh& mesh, const Lips& lips, Color color, float above, float (*low)(const Lips&, float),
                float (*high)(const Lips&, float)) const;
  Mesh Form(const Lips& lips) const;
  Vec3 OnHead(float x, float y, float above) const;
};

}  // namespace Doduva::ActiveRagdoll
