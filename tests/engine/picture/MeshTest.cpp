// Recipes become closed bodies of the right size that show their outside.
#include <gtest/gtest.h>

#include "tests/engine/picture/MeshMeasures.h"

using namespace Engine;

namespace {

// The shapes are pasted in as raw JSON, and so is more, which goes in front of "shapes" and
// therefore has to end in its own comma. An empty more gives {"shapes": [...]}. Errors that Read()
// throws pass through to the caller; MistakesAreNamed relies on that.
Mesh Made(const std::string& shapes, const std::string& more = "") {
  Mesh mesh;
  mesh.Read("{" + more + "\"shapes\": [" + shapes + "]}");
  return mesh;
}

// Each shape goes through three checks that back each other up. OpenEdges() finds holes and
// neighbours turned against each other, the volume finds a body that is turned inside out as a
// whole, and the loop over triangles finds normals that disagree with the winding.
TEST(MeshRecipe, EveryShapeIsAClosedBodyWithItsOutsideOut) {
  const struct {
    const char* shape;
    // Zero means that the extent isn't checked, as for the box that is twisted and bent.
    Vec3 size;
    // These may differ from the ideal body because a body of flat sides encloses a little less.
    // The ring with radii 1 and 0.2 would ideally hold 2 * Pi² * 0.04 = 0.79, and 0.77 is
    // expected; the tolerance is 6 %.
    float volume;
  } cases[] = {
      {R"({"box": [2, 1, 3], "round": 0})", {2, 1, 3}, 6},
      {R"({"box": [2, 1, 3], "round": 0.2})", {2, 1, 3}, 5.8f},
      {R"({"sphere": 0.5})", {1, 1, 1}, 0.52f},
      {R"({"ellipsoid": [1, 2, 3]})", {1, 2, 3}, 3.14f},
      {R"({"capsule": 0.25, "height": 2})", {0.5f, 2, 0.5f}, 0.36f},
      {R"({"cylinder": 0.5, "height": 2, "round": 0.1})", {1, 2, 1}, 1.53f},
      {R"({"cylinder": [1, 0], "height": 3, "round": 0})", {2, 3, 2}, 3.14f},
      {R"({"cylinder": 1, "height": 1, "hole": 0.5, "round": 0.05})", {2, 1, 2}, 2.33f},
      {R"({"ring": [1, 0.2]})", {2.4f, 0.4f, 2.4f}, 0.77f},
      {R"({"lathe": [[0, 0], [1, 0], [0.5, 1], [0, 1]], "round": 0.02})", {2, 1, 2}, 1.8f},
      {R"({"lathe": [[0.5, 0], [1, 0.5], [0.5, 1]], "smooth": true, "closed": true})", {2, 1, 2}, 1.45f},
      {R"({"extrude": [[0, 0], [2, 0], [2, 2], [1, 0.5], [0, 2]], "thickness": 1, "round": 0.05})", {2, 2, 1}, 2.44f},
      {R"({"lathe": [[0, 1], [0.5, 1], [1, 0], [0, 0]], "round": 0.02})", {2, 1, 2}, 1.8f},  // given downwards
      {R"({"extrude": [[0, 0], [2, 0], [1, 2]], "thickness": 1, "round": 0})", {2, 2, 1}, 2},
      {R"({"tube": [[0, 0, 0], [0, 1, 0], [0, 2, 0]], "radius": [0.2, 0.1, 0.05]})", {0.4f, 2.25f, 0.4f}, 0.1f},
      {R"({"tube": [[0, 0, 0], [0, 1, 0], [1, 1, 0]], "radius": 0.1, "smooth": false, "ends": "flat"})",
       {1.1f, 1.1f, 0.2f},
       0.057f},
      {R"({"blob": [{"capsule": 0.3, "at": [-1, 0, 0], "to": [1, 0, 0]}, {"sphere": 0.5}], "cell": 0.08})",
       {2.6f, 1, 1},
       0.98f},
      {R"({"box": [1, 2, 1], "taper": 0.5, "twist": 40, "bend": 30, "lumps": [0.03, 0.5]})", {0, 0, 0}, 1.06f},
      {R"({"box": [1, 1, 1], "facets": true})", {1, 1, 1}, 1},
      {R"({"box": [1, 1, 1], "at": [2, 0, 0], "mirror": "x"})", {5, 1, 1}, 2},
      {R"({"group": [{"box": [1, 1, 1], "size": [-1, 1, 1]}], "repeat": {"count": 3, "at": [2, 0, 0]}})", {5, 1, 1}, 3},
  };
  for (const auto& one : cases) {
    const Mesh mesh = Made(one.shape);
    EXPECT_EQ(OpenEdges(mesh), 0) << one.shape;
    // VolumeOf() adds signed volumes of tetrahedra that reach to the origin, so a closed body with
    // its triangles turned inwards gives a negative number and fails here, although its edges all
    // meet.
    EXPECT_NEAR(VolumeOf(mesh), one.volume, one.volume * 0.06f) << one.shape;
    if (one.size != Vec3{}) {
      // The tolerance grows with the shape: 4 % of the diagonal of the expected size. A mirrored
      // box at x = 2 with side 1 reaches from -2.5 to 2.5, hence the 5 in its case.
      EXPECT_LT(Distance(mesh.bounds.Size(), one.size), 0.04f * Length(one.size)) << one.shape;
    }
    // The winding of a triangle has to agree with the sum of the normals at its corners. As the
    // comparison is strict, a triangle without area fails too: its cross product is zero. ASSERT
    // stops at the first bad triangle instead of printing thousands.
    for (std::size_t i = 0; i < mesh.triangles.size(); i += 3) {
      const std::uint32_t a = mesh.triangles[i], b = mesh.triangles[i + 1], c = mesh.triangles[i + 2];
      const Vec3 side = Cross(mesh.positions[b] - mesh.positions[a], mesh.positions[c] - mesh.positions[a]);
      ASSERT_GT(Dot(side, mesh.normals[a] + mesh.normals[b] + mesh.normals[c]), 0) << one.shape;
    }
  }
}

// The list of slots decides the order of the parts, not the order of the shapes: the Glass box
// comes first in the recipe, yet Paint is part 0.
TEST(MeshRecipe, SlotsBecomePartsAndColoursRunUpwards) {
  const Mesh mesh = Made(R"({"box": [1, 1, 1], "slot": "Glass", "color": ["#000", "#fff"]},
                            {"sphere": 0.5, "slot": "Paint", "glow": 2}, {"sphere": 0.2, "slot": "Glass"})",
                         R"("slots": ["Paint", "Glass"],)");
  ASSERT_EQ(mesh.PartCount(), 2);
  EXPECT_EQ(mesh.parts[0].name, "Paint");
  // A part's first and count are counted in entries of triangles, not in whole triangles. The two
  // parts have to follow each other without a gap and end where the list ends.
  EXPECT_EQ(mesh.parts[0].first + mesh.parts[0].count, mesh.parts[1].first);
  EXPECT_EQ(mesh.parts[1].first + mesh.parts[1].count, static_cast<int>(mesh.triangles.size()));
  // Vertices stay in the order of the shapes while triangles are grouped by slot, so the box still
  // owns the first vertices. Its colour runs from black at y = -0.5 to white at y = 0.5, so y =
  // 0.25 gives 0.75.
  for (std::size_t i = 0; i < 72; ++i) EXPECT_NEAR(mesh.colors[i].r, mesh.positions[i].y + 0.5f, 1e-4f);
  // The first triangle lies in the Paint part, so its corner is one of the glowing sphere's. The
  // glow of 2 arrives in the vertex colour, which may therefore exceed 1.
  EXPECT_EQ(mesh.colors[mesh.triangles[0]].g, 2);
}

TEST(MeshRecipe, MorphsBecomeBlendShapesAndBonesWeights) {
  const Mesh mesh = Made(R"({"sphere": 0.5, "bone": "Jaw", "morphs": {"Open": {"sphere": 1}, "Up": {"at": [0, 1, 0]}}},
                            {"tube": [[0, 0, 0], [0, 1, 0]], "bones": ["Jaw", "LeftLip"], "mirror": "x"})",
                         R"("bones": {"Jaw": {"at": [0, 2, 0]}, "LeftLip": {}, "RightLip": {}},)");
  EXPECT_EQ(mesh.boneNames, (std::vector<std::string>{"Jaw", "LeftLip", "RightLip"}));
  // A bind pose leads from the mesh's space into the bone's, so the place of the Jaw itself lands
  // on the origin.
  EXPECT_EQ(mesh.bindPoses[0] * Vec4(0, 2, 0, 1), Vec4(0, 0, 0, 1));
  EXPECT_EQ(mesh.BlendShapeIndex("Up"), 1);
  EXPECT_EQ(mesh.BlendShapeIndex("Down"), -1);
  // Moves are offsets from the base position, not positions. From radius 0.5 to radius 1 a point p
  // goes to 2p, so its move is p itself.
  EXPECT_LT(Distance(mesh.blendShapes[0].moves[5], mesh.positions[5]), 1e-5f);  // twice as large
  EXPECT_LT(Distance(mesh.blendShapes[1].moves[5], Vec3(0, 1, 0)), 1e-5f);
  // Mirroring the tube has to swap LeftLip (1) for RightLip (2), so both must carry the same
  // total. Bone 0 adds nothing, which leaves out the Jaw. That left exceeds 1 keeps two empty sums
  // from passing as equal.
  float left = 0, right = 0;
  for (const auto& weights : mesh.boneWeights)
    for (int i = 0; i < 4; ++i) (weights.bones[i] == 1 ? left : right) += weights.bones[i] > 0 ? weights.weights[i] : 0;
  EXPECT_GT(left, 1);
  EXPECT_NEAR(left, right, 1e-3f);
}

TEST(MeshRecipe, ShapesStandAtJoints) {
  const Mesh mesh = Made(
      R"({"tube": ["Hip", "Knee", "LeftToe"], "radius": 0.1}, {"sphere": 0.2, "at": "LeftToe", "offset": [0, 0, 1], "mirror": "x"})",
      R"("bones": {"Hip": {"at": [0, 2, 0]}, "Knee": {"at": [0, 1, 0], "turn": [0, 90, 0]}, "LeftToe": {"at": [-1, 0, 0]}, "RightToe": {}},)");
  // The tube runs from the Hip at y = 2 to the LeftToe at x = -1. The sphere of radius 0.2 stands
  // at (-1, 0, 1) and its mirror image at (1, 0, 1). That gives x from -1.2 to 1.2, z up to 1.2,
  // and 2 + 0.1 for the top of the tube.
  EXPECT_LT(Distance(mesh.bounds.Min(), Vec3(-1.2f, -0.2f, -0.1f)), 0.05f);
  EXPECT_LT(Distance(mesh.bounds.Max(), Vec3(1.2f, 2.1f, 1.2f)), 0.05f);
  // The last vertex belongs to the mirrored sphere, which has to hang on RightToe, bone 3, and not
  // on the LeftToe it was named for.
  EXPECT_EQ(mesh.boneWeights.back().bones[0], 3);
  EXPECT_GT(mesh.boneWeights.front().weights[0], 0.9f);
}

TEST(MeshRecipe, MistakesAreNamed) {
  // Each problem is only a part of the expected message. The "shade" case uses the way Made()
  // pastes text: its ] closes the list of shapes early and its [ opens another one, so the JSON
  // stays valid. Size 1000 repeated 99 times is beyond what a float can hold, which is how points
  // come to lie nowhere.
  const struct {
    const char *shape, *problem;
  } cases[] = {
      {R"({"box": "big"})", "shape 1: box"},
      {R"({"sphere": 1}, {"at": [0, 0, 0]})", "shape 2: no shape is named"},
      {R"({"sphere": 1, "bone": "Tail"})", "there is no bone"},
      {R"({"mesh": "Meshes/Nowhere"})", "Meshes/Nowhere"},
      {R"({"ellipsoid": [[]]})", "shape 1: ellipsoid"},
      {R"({"tube": [0, 1], "radius": []})", "shape 1: radius"},
      {R"({"sphere": 1}], "shade": [)", "shade: numbers are expected"},
      {R"({"sphere": 1, "sides": 100000})", "sides: from 3 to 500 is expected"},
      {R"({"sphere": 1, "repeat": {"count": 1000000000}})", "count: the number is too large"},
      {R"({"sphere": 1, "sides": 200, "repeat": {"count": 9999}})", "makes more than 2000000 points"},
      {R"({"sphere": 1, "lumps": [0.1, 0]})", "lumps: a size above 0 is expected"},
      {R"({"cylinder": 1, "height": "inf"})", "height: a number with an end is expected"},
      {R"({"sphere": 1, "repeat": {"count": 99, "size": 1000}})", "points that lie nowhere"},
      {R"({"sphere": 1, "mirror": "xxxxxxxxxxxxxxxxxxxxxxxxxxxxxx"})", "'mirror' is made of"},
      {R"({"blob": [{"sphere": 100}], "cell": 0.001})", "cell: too small"},
  };
  for (const auto& one : cases) {
    try {
      Made(one.shape);
      // Reached only if Made() accepted the recipe, so a missing error fails as well as a wrong
      // text.
      ADD_FAILURE() << one.shape;
    } catch (const std::runtime_error& problem) {
      EXPECT_NE(std::string(problem.what()).find(one.problem), std::string::npos) << problem.what();
    }
  }
}

// The number of points has to follow from the magnitude of the radius, since a signed comparison
// would give -1 the coarsest sphere.
TEST(MeshRecipe, ANegativeSizeCallsForAsManySides) {
  EXPECT_EQ(Made(R"({"sphere": -1})").positions.size(), Made(R"({"sphere": 1})").positions.size());
}

TEST(Mesh, AppendsMirroredShapesWithTheirOutsideOut) {
  Mesh mesh = *Mesh::Cube();
  // A scale of -1 along x turns the winding round, so Append() has to reverse the triangles. Then
  // the volumes add up to 1 + 2 = 3; without that they would give 1 - 2 = -1. In x the cubes span
  // -0.5 to 3.5, hence the size of 4.
  mesh.Append(*Mesh::Cube(), glm::translate(Mat4(1.0f), {3, 0, 0}) * glm::scale(Mat4(1.0f), {-1, 2, 1}));
  EXPECT_NEAR(VolumeOf(mesh), 3, 1e-4f);
  EXPECT_EQ(mesh.bounds.Size(), Vec3(4, 2, 1));
  mesh.RecomputeNormals();
  EXPECT_LT(Distance(mesh.normals[0], Mesh::Cube()->normals[0]), 1e-5f);
}

TEST(Mesh, IsCutIntoTwoClosedHalves) {
  const struct {
    const char* shape;
    Vec3 point, normal;
  } cases[] = {
      {R"({"box": [2, 2, 2], "round": 0.2})", {0, 0.3f, 0}, {0, 1, 0}},
      {R"({"sphere": 1})", {0.1f, 0.2f, 0.3f}, {0.6f, 0.8f, 0}},
      {R"({"extrude": [[0, 0], [3, 0], [3, 3], [2, 3], [2, 1], [1, 1], [1, 3], [0, 3]]})",
       {0, 2, 0},
       {0.02f, 1, 0.01f}},                         // two ends
      {R"({"sphere": 1})", {0, 3, 0}, {0, 1, 0}},  // missed
  };
  for (const auto& one : cases) {
    const Mesh whole = Made(one.shape);
    Mesh above, below;
    // The normal points to the side that becomes above. It is normalized here because the slanted
    // one in the table isn't of length 1.
    whole.Cut(one.point, Normalize(one.normal), above, below);
    EXPECT_EQ(OpenEdges(above) + OpenEdges(below), 0) << one.shape;
    EXPECT_NEAR(VolumeOf(above) + VolumeOf(below), VolumeOf(whole), 1e-3f) << one.shape;
    // A plane that misses the sphere leaves above without volume, so zero is allowed, with some
    // room for rounding. Even then a part named "Cut" has to exist, as back() needs a part to
    // return.
    EXPECT_GE(VolumeOf(above), -1e-4f);
    EXPECT_GT(VolumeOf(below), 0);
    EXPECT_EQ(above.parts.back().name, "Cut");
  }
}

}  // namespace
