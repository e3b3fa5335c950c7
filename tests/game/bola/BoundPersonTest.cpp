// The rope on somebody real, seen against the skin.
#include <gtest/gtest.h>

#include "engine/picture/Renderer.h"
#include "game/binding/RagdollBindable.h"
#include "game/flow/Level.h"
#include "tests/game/bola/Yard.h"

namespace Doduva::Bola {
namespace {

// Measures how well the rope lies on the skin of a bound person. ClosestOnTriangle finds the
// nearest point of one triangle, and Gaps runs it over the baked skin for a sample of rope points.
// The test throws at a man, waits for the bind and then checks the gaps every 0.3 s while he falls
// and after he is flung.
Vec3 ClosestOnTriangle(Vec3 point, Vec3 a, Vec3 b, Vec3 c) {
  const Vec3 normal = Cross(b - a, c - a);
  const Vec3 corners[] = {a, b, c};
  // Drops the point onto the plane of the triangle. The lower bound keeps a triangle without area
  // from dividing by zero.
  Vec3 best = point - normal * (Dot(point - a, normal) / std::max(LengthSquared(normal), 1e-20f));
  bool isInside = true;
  for (int i = 0; i < 3; ++i) isInside = isInside && Dot(Cross(corners[(i + 1) % 3] - corners[i], best - corners[i]), normal) >= 0;
  if (isInside) return best;
  float least = Infinity;
  for (int i = 0; i < 3; ++i) {
    const Vec3 from = corners[i], edge = corners[(i + 1) % 3] - from;
    // Outside the triangle the nearest point lies on an edge; the clamp keeps it between the two
    // corners.
    const Vec3 on = from + edge * Clamp01(Dot(point - from, edge) / std::max(LengthSquared(edge), 1e-20f));
    if (const float distance = Distance(point, on); distance < least) least = distance, best = on;
  }
  return best;
}

// m that the points of the rope stand off the skin, least first; negative ones lie inside.
std::vector<float> Gaps(const BolaView& bola, const SkinnedMeshRenderer& skin) {
  Mesh body;
  const_cast<SkinnedMeshRenderer&>(skin).Bake(body, SkinnedMeshRenderer::BakeFor::ScaleOne);
  // The skin is baked at scale one, so position and rotation alone bring the rope points into its
  // space.
  const Pose pose{skin.Owner().Position(), skin.Owner().Rotation()};
  std::vector<float> gaps;
  for (std::size_t i = 0; i < bola.Owner().Get<LineRenderer>()->points.size(); i += 4) {
    const Vec3 point = pose.ToLocal(bola.RopePointWorld(static_cast<int>(i)));
    float least = Infinity;
    bool isOutside = true;
    for (std::size_t t = 0; t + 2 < body.triangles.size(); t += 3) {
      const Vec3 a = body.positions[body.triangles[t]], b = body.positions[body.triangles[t + 1]], c = body.positions[body.triangles[t + 2]];
      const Vec3 on = ClosestOnTriangle(point, a, b, c);
      if (const float distance = Distance(point, on); distance < least) {
        least = distance;
        // The side is judged by the normal of the nearest triangle found so far.
        isOutside = Dot(point - on, Cross(b - a, c - a)) >= 0;
      }
    }
    gaps.push_back(isOutside ? least : -least);
  }
  std::sort(gaps.begin(), gaps.end());
  return gaps;
}

TEST(BoundPerson, KeepsTheRopeOnWhileItFallsAndIsThrown) {
  Yard yard;
  auto& root = *new SceneObject("Level");
  root.Add<Level>();
  SceneObject& man = Instantiate(*Assets::Template("People/Man"), {0, 0, -1}, Euler(0, 180, 0), &root);
  auto& person = man.Add<RagdollBindable>();
  person.coilRecenterWeight = 0;  // the coil was laid on the body itself
  auto& launcher = root.Add<BolaLauncher>();
  launcher.config = Assets::Load<BolaConfig>("Tuning/Bola");
  launcher.SetTargets({&person});
  Yard::Pass(0.1f);
  const BolaView& bola = *launcher.Launch(std::vector<Vec2>{{340, 930}, {740, 930}});
  for (int i = 0; i < 200 && !bola.IsBaked(); ++i) Yard::Pass(Yard::Step);
  ASSERT_TRUE(person.IsBound());

  const SkinnedMeshRenderer* skin = nullptr;
  // The mesh with the most vertices is taken for the body.
  for (const auto* one : man.AllInChildren<SkinnedMeshRenderer>())
    if (!skin || one->mesh->positions.size() > skin->mesh->positions.size()) skin = one;
  for (int i = 0; i < 8; ++i) {
    // The first four rounds watch him fall; this flings him for the other four.
    if (i == 4) person.ApplyClusterRigidField({2, 6, 1}, {6, 2, -5}, person.ClusterCenterOfMass());
    Yard::Pass(0.3f);
    const std::vector<float> gaps = Gaps(bola, *skin);
    // Leaves out a twentieth at either end: of 100 gaps, those at 5 and 94 are checked.
    EXPECT_GT(gaps[gaps.size() / 20], -0.08f) << i;  // in the armpits
    EXPECT_LT(gaps[gaps.size() - 1 - gaps.size() / 20], 0.1f) << i;
  }
}

}  // namespace
}  // namespace Doduva::Bola
