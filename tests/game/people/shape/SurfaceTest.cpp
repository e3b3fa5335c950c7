/*
 * Checks the surface round which a rope is laid on a person: where its axis runs, how high it is
 * and how far it reaches to each side. It is either straight along the body, bent with the trunk,
 * or made for the place of the hit. The first tests check the choice and the axis, later ones what
 * happens to a surface over time, and the last ones compare it with the skin and clothes that are
 * seen.
 */
#include "engine/physics/Collider.h"
#include "engine/picture/Renderer.h"
#include "game/people/shape/BodyProfileFit.h"
#include "game/people/shape/PersonShape.h"
#include "game/rope/coil/WrapSurfaceQuery.h"
#include "tests/game/people/bound/BodyStage.h"

namespace Doduva::Bola {
namespace {

using Sim::CylinderSurface;

struct SurfaceTest : BodyStage {};

enum class Shape { Body, Bent, AtTheHit };
// A surface doesn't name its kind, so it is told by its table: none for the straight body, 48 bins
// round the axis for the bent one, another number for the one at the hit.
Shape ShapeOf(const CylinderSurface& surface) {
  return !surface.IsPolar() ? Shape::Body : surface.polarThetaBins == 48 ? Shape::Bent : Shape::AtTheHit;
}
Vec3 Tilted(float degrees) { return AngleAxis(degrees, Forward) * Up; }  // to the left

TEST_F(SurfaceTest, CoilsGoRoundTheBodyUnlessTheyRunAslant) {
  struct Case {
    const char* name;
    BodyStage::Bends bends;
    float lean, stroke;  // degrees to the left
    Shape shape;
    float axis;  // degrees to the left
    float height;
  };
  const float whole = 1.54f;  // else as far as the coils' axis runs inside the body
  // In these cases a stroke gets a surface of its own if it is at least 35 degrees off both the
  // vertical and the body. At -35 on a body leaning by 40 it is 35 and 75 off; at 35 it is only 5
  // off the body, so the body's surface stays.
  const Case cases[] = {
      {"standing", {}, 0, 0, Shape::Body, 0, whole},       {"standing", {}, 0, 15, Shape::Body, 0, whole},
      {"standing", {}, 0, 35, Shape::AtTheHit, 35, 0.59f}, {"leaning", {}, 40, 0, Shape::Body, 40, whole},
      {"leaning", {}, 40, 35, Shape::Body, 40, whole},     {"leaning", {}, 40, -35, Shape::AtTheHit, -35, 0.34f},
      {"lying", {}, 90, 0, Shape::Body, 90, whole},        {"lying", {}, 90, 75, Shape::Body, 90, whole},
      {"lying", {}, 90, 35, Shape::AtTheHit, 35, 0.41f},
  };
  // Plain comes first, since nothing in the loop turns fine measuring off again.
  for (const bool finely : {false, true}) {
    if (finely) MeasureFinely();
    for (const Case& expected : cases) {
      SCOPED_TRACE(fmt::format("{} at {}°, stroke at {}°, {}", expected.name, expected.lean, expected.stroke,
                               finely ? "fine" : "plain"));
      RagdollBindable& person = AddPosed(expected.bends, AngleAxis(expected.lean, Forward));
      // A point 1.1 m up the body, leaning along with it.
      const Vec3 chest = Tilted(expected.lean) * 1.1f;
      const CylinderSurface surface =
          person.GetWrapSurface({.desiredAxis = Tilted(expected.stroke), .hitPoint = chest});
      EXPECT_EQ(ShapeOf(surface), expected.shape);
      EXPECT_LT(Angle(surface.axis, Tilted(expected.axis)), 0.5f);
      EXPECT_NEAR(surface.height, expected.height, 0.01f);
      EXPECT_LT(surface.DistanceToAxis(chest), 0.03f);
      // Removed before the next case, which puts its person in the same place.
      DestroyNow(&person.Owner());
    }
  }
}

TEST_F(SurfaceTest, CurledPeopleAreABarrelUnlessMeasuredFinely) {
  const Sim::WrapSurfaceQuery level{.desiredAxis = Up, .hitPoint = {0, 0.8f, 0}};
  RagdollBindable& person = AddPosed(Curled);
  // No straight axis fits a curled body, so the plain surface falls back to an upright one.
  EXPECT_FALSE(person.shape.TryEstimateBodyAxis());
  const CylinderSurface barrel = person.GetWrapSurface(level);
  EXPECT_EQ(ShapeOf(barrel), Shape::Body);
  EXPECT_EQ(barrel.axis, Up);

  MeasureFinely();
  World::Frame(Step);
  const CylinderSurface bent = person.GetHitSurface();
  EXPECT_EQ(ShapeOf(bent), Shape::Bent);
  for (const RagdollPart& part : person.controller->Parts()) {  // all of the trunk lies inside
    if (part.group == ActiveRagdoll::RagdollGroup::Arm) continue;
    const Vec3 bone = part.physBone->Position();
    const float z = bent.AxialCoord(bone);
    EXPECT_GT(z, 0);
    EXPECT_LT(z, bent.height);
    // The radius is taken in the direction of the bone, as the surface isn't round; 6 cm beyond it
    // are allowed.
    EXPECT_LT(bent.DistanceToAxis(bone), bent.RadiusAt(z, Normalize(bone - bent.AxisPointAt(z))) + 0.06f)
        << ToText(part.id);
  }
}

TEST_F(SurfaceTest, RaisedArmsAreNotInTheRopesWay) {
  MeasureFinely(true);
  RagdollBindable& person = AddPosed({}, Quat(), "People/Man");
  const Vec3 belly = Part(person, PartId::Torso).physBone->Position();
  const auto width = [&] {
    const CylinderSurface surface = person.GetWrapSurface({.desiredAxis = Up, .hitPoint = belly});
    // refU points to one side, so this is the reach beside the belly, where hanging arms would add
    // to it.
    return surface.RadiusAt(surface.AxialCoord(belly), surface.refU);
  };
  const float hanging = width();
  for (const PartId arm : {PartId::LeftUpperArm, PartId::RightUpperArm}) {
    SceneObject& bone = *Part(person, arm).physBone;
    // Turns about the world's axis, so both arms go the same way however their own bones are
    // oriented.
    bone.SetRotation(AngleAxis(-100, Right) * bone.Rotation());
  }
  EXPECT_LT(width(), hanging - 0.05f);
}

TEST_F(SurfaceTest, TheStrideDoesNotSwingTheAxis) {
  RagdollBindable& person = AddPosed();
  const auto lean = [&] { return Angle(person.GetHitSurface().axis, Up); };
  EXPECT_NEAR(lean(), 0, 0.1f);
  person.Owner().SetRotation(AngleAxis(40, Forward));
  EXPECT_NEAR(lean(), 0, 0.1f);  // the same step
  World::Frame(Step);
  // The axis closes in on the body with a time constant of 0.15 s. One step of 0.02 s covers 12.5
  // % of the way, so 5 of the 40 degrees.
  EXPECT_NEAR(lean(), 40 * (1 - std::exp(-0.02f / 0.15f)), 0.1f);
  // Smoothing alone would still be about 0.6 degrees short after this time, so the value has to be
  // taken afresh after a pause.
  Pass(0.6f);
  EXPECT_NEAR(lean(), 40, 0.1f);  // nobody asked for long

  // A lean of 40 degrees counts as upright below a limit of 45 but not of 30. The change shows at
  // once, without a step.
  person.shape.uprightHitBelowTiltDeg = 45;
  EXPECT_EQ(lean(), 0);
  person.shape.uprightHitBelowTiltDeg = 30;
  EXPECT_NEAR(lean(), 40, 0.1f);
  person.followBodyAxis = false;
  EXPECT_EQ(lean(), 0);
}

TEST_F(SurfaceTest, ItsMiddleIsKnownWithoutMeasuringIt) {
  // The line is a short way to the same axis. Its middle has to match that of the full surface
  // within a millimetre, or a hit would be aimed at another place than the coils are laid on.
  const auto expectMiddle = [](RagdollBindable& person) {
    const CylinderSurface body = person.GetHitSurface();
    EXPECT_LT(Distance(person.GetHitLine().Middle(), body.AxisPointAt(body.height / 2)), 1e-3f);
    EXPECT_GT(Dot(person.GetHitLine().axis, body.axis), 0.9999f);
  };
  RagdollBindable &upright = AddPosed(), &curled = AddPosed(Curled);
  for (const bool isFine : {false, true}) {
    if (isFine) MeasureFinely();
    for (const bool followsBody : {true, false}) {
      upright.followBodyAxis = curled.followBodyAxis = followsBody;
      upright.Owner().SetRotation(AngleAxis(followsBody ? 60 : 0, Forward));
      World::Frame(Step);
      expectMiddle(upright);
      expectMiddle(curled);
    }
  }
}

TEST_F(SurfaceTest, PeopleWithoutABodyStandWhereTheyAre) {
  for (const float size : {1.0f, 2.0f}) {
    auto& object = *new SceneObject("Dummy");
    object.SetActive(false);
    object.SetPosition({1, 2, 3});
    // Mirrored in x, and uneven for the second size: measures follow the size of the scale and not
    // its sign.
    object.SetLocalScale({-size, 1, 1});
    auto& dummy = object.Add<RagdollBindable>();
    const CylinderSurface surface = dummy.GetHitSurface();
    EXPECT_EQ(surface.basePoint, Vec3(1, 2, 3));
    EXPECT_FLOAT_EQ(surface.height, 1.8f * size);
    EXPECT_FLOAT_EQ(surface.RadiusAt(0), 0.11f * size);
    EXPECT_FLOAT_EQ(surface.FrontRadiusAt(surface.height), 0.1f * size);
    dummy.sphereHead = true;
    // With a round head the height is summed from its pieces, 0.3 + 1.55 + 0.36 + 0.02 = 2.23 m at
    // size 1.
    EXPECT_NEAR(dummy.GetHitSurface().height, (0.3f + 0.861f * 1.8f + 0.36f + 0.02f) * size, 1e-4f);
    // Without a curve the radius has to come from the zones.
    dummy.sideRadiusCurve = {};
    EXPECT_FLOAT_EQ(dummy.GetHitSurface().RadiusAt(0.635f * 1.8f * size), 0.22f * size);  // of its zones
    EXPECT_FALSE(dummy.CoilFollowEnabled());
  }
}

TEST_F(SurfaceTest, OutliveThePerson) {
  MeasureFinely();
  RagdollBindable& person = AddPosed();
  const CylinderSurface straight = person.GetHitSurface();
  Bind(person, 0.8f, 1.2f);  // from now on it is measured row by row
  const CylinderSurface bound = person.GetHitSurface();
  ASSERT_EQ(ShapeOf(bound), Shape::Bent);
  // A plain copy shares the table of radii with the person, while a snapshot has a table of its
  // own.
  const CylinderSurface kept = bound.Snapshot();
  person.controller->Relax();
  Pass(1.5f);
  // Compares the pointers and then the contents: the same table now holds other numbers, and the
  // snapshot has kept the old ones.
  EXPECT_EQ(person.GetHitSurface().polarR, bound.polarR);  // rewritten in place
  EXPECT_NE(*bound.polarR, *kept.polarR);
  EXPECT_NEAR(straight.RadiusAt(0.15f * 1.54f), 0.11f, 0.005f);  // others keep what they were given

  DestroyNow(&person.Owner());
  // The surface keeps its table alive, so a rope can still read it after the person is gone.
  EXPECT_GT(bound.RadiusAt(0.8f), 0.05f);
}

// ---- The rope and what is seen -----------------------------------------------------------------

// The outline of a person at one height, as a taut rope lies on it.
struct Outline {
  static constexpr int Ways = 32;
  std::array<float, Ways> support;
  // Below any real reach, so the first point counts even if it lies behind the axis.
  Outline() { support.fill(-Infinity); }

  static Vec2 Way(int i) {
    return {std::cos(2 * Pi * static_cast<float>(i) / Ways), std::sin(2 * Pi * static_cast<float>(i) / Ways)};
  }
  void Include(Vec2 point) {
    for (int i = 0; i < Ways; ++i) support[i] = std::max(support[i], Dot(point, Way(i)));
  }
  float RadiusAt(int way) const {
    // The nearest limit crossed by a ray from the axis is the rope. With points at (1, 0) and (0,
    // 1), the limit at 45 degrees is 0.71, and so is the radius: the rope runs straight between
    // them. Limits at right angles to the ray or behind it are left out, as dividing by their
    // share would give huge or negative values.
    float radius = Infinity;
    for (int i = 0; i < Ways; ++i)
      if (const float share = Dot(Way(i), Way(way)); share > 0.01f) radius = std::min(radius, support[i] / share);
    return radius;
  }
};

bool IsOfArm(SkinnedMeshRenderer& skin, std::size_t vertex) {
  const auto& hold = skin.mesh->boneWeights[vertex];
  // The bone with the largest of the four weights decides, even if others pull at the vertex too.
  const auto strongest = std::max_element(hold.weights, hold.weights + 4) - hold.weights;
  const SceneObject* bone = skin.Bones()[static_cast<std::size_t>(hold.bones[strongest])].get();
  // Climbs from there, so that forearms and hands count as well. The missing first letter lets the
  // first name match with a small or a capital U.
  while (bone && bone->Name().find("pper_Arm") == std::string::npos &&
         bone->Name().find("upper_arm") == std::string::npos)
    bone = bone->Parent();
  return bone != nullptr;
}

TEST_F(SurfaceTest, LieOnSkinAndClothes) {
  MeasureFinely();
  const Bends knees{
      {"Spine", 5}, {"Left_Upper_Leg", 10}, {"Right_Upper_Leg", 10}, {"Left_Lower_Leg", 18}, {"Right_Lower_Leg", 18}};
  const std::pair<std::string, Bends> people[] = {{"Stickman", knees}, {"Man", knees}, {"Woman", knees},
                                                  {"Boy", knees},      {"King", {}},   {"Granny", {}}};
  for (const auto& [look, pose] : people) {
    RagdollBindable& person = AddPosed(pose, Quat(), ("People/" + look).c_str());
    // Rows grow with the person, so 40 of them cover 2 m times its size, whether boy or man.
    const float size = person.BindScale(), slice = 0.05f * size;
    const CylinderSurface surface = person.GetWrapSurface({.desiredAxis = Up, .hitPoint = {0, 1, 0}});
    std::array<Outline, 40> rows;
    for (auto* shown : person.Owner().AllInChildren<MeshRenderer>()) {
      auto* skin = dynamic_cast<SkinnedMeshRenderer*>(shown);
      const bool isHair = shown->Owner().Name() == "Hair";
      // Leaves out what is hidden and whatever isn't skinned, except for hair, which counts either
      // way.
      if (!shown->IsVisible() || !shown->mesh || (!isHair && (!skin || skin->mesh->boneWeights.empty()))) continue;
      // A copy, for Bake writes the present pose into it and the shared mesh has to stay as it is.
      Mesh mesh = *shown->mesh;
      if (skin) skin->Bake(mesh);
      std::vector<Vec3> points;  // beside, along (in rows) and before the surface's axis
      std::vector<bool> isArm;
      for (std::size_t i = 0; i < mesh.positions.size(); ++i) {
        isArm.push_back(skin && IsOfArm(*skin, i));
        const Vec3 point = shown->Owner().PointToWorld(mesh.positions[i]);
        const float z = surface.AxialCoord(point);
        points.push_back({Dot(point - surface.AxisPointAt(z), surface.refU), z / slice,
                          Dot(point - surface.AxisPointAt(z), surface.refV)});
      }
      for (std::size_t i = 0; i < mesh.triangles.size(); ++i) {
        // Walks round each triangle: for corners 3, 4 and 5 the edges are 3-4, 4-5 and 5-3.
        const auto a = mesh.triangles[i], b = mesh.triangles[i % 3 == 2 ? i - 2 : i + 1];
        const Vec3 low = points[a].y < points[b].y ? points[a] : points[b],
                   high = points[a].y < points[b].y ? points[b] : points[a];
        // Takes the point where an edge crosses the middle of each row. An edge from 2.2 to 4.1
        // starts at row 2 and gives points at 2.5 and 3.5. A level edge crosses none, which also
        // keeps the division below from being by zero. Edges that touch an arm are left out, as
        // coils needn't go round it.
        for (int row = std::max(CeilToInt(low.y - 0.5f), 0);
             !isArm[a] && !isArm[b] && row < 40 && static_cast<float>(row) + 0.5f < high.y; ++row) {
          const Vec3 point = Lerp(low, high, (static_cast<float>(row) + 0.5f - low.y) / (high.y - low.y));
          rows[static_cast<std::size_t>(row)].Include({point.x, point.z});
        }
      }
    }
    float sum = 0, count = 0, inside = 0, loose = 0;
    for (int row = 6; row < 32; ++row) {  // from the shins to the forehead
      for (int way = 0; way < Outline::Ways; ++way) {
        const Vec2 out = Outline::Way(way);
        const float z = (static_cast<float>(row) + 0.5f) * slice;
        // The gap between the surface and the taut outline; negative where skin or cloth would
        // stick out through the coils.
        const float air = surface.RadiusAt(z, surface.refU * out.x + surface.refV * out.y) -
                          rows[static_cast<std::size_t>(row)].RadiusAt(way);
        sum += air;
        ++count;
        inside += air < 0;
        loose += air > 0.12f;
      }
    }
    // The mean alone could hide places that stick out against others that stand off, so both are
    // limited by their share too.
    EXPECT_NEAR(sum / count, 0.055f, 0.015f) << look;  // coils are laid loosely and tighten by as much
    EXPECT_LT(inside / count, 0.05f) << look;          // the hem of a skirt
    EXPECT_LT(loose / count, 0.07f) << look;           // under a chin, beside a bun
    DestroyNow(&person.Owner());
  }
}

TEST_F(SurfaceTest, ClothesStayWithTheirPartWhenAnotherHasNoCollider) {
  RagdollBindable& person = AddPosed({}, Quat(), "People/Granny");
  const float skirt = person.ClothesOn(PartId::LeftUpperLeg);
  ASSERT_GT(skirt, 0.15f);
  // With one part left out of the measuring, the results must still be matched to parts by what
  // they are and not by their place in a list.
  DestroyNow(Part(person, PartId::Head).physBone->Get<Collider>());
  // Marks the earlier fit as outdated, so that Apply measures again.
  person.fittedProfileValid = false;
  BodyProfileFit::Apply(person);
  EXPECT_NEAR(person.ClothesOn(PartId::LeftUpperLeg), skirt, 0.02f);
  EXPECT_EQ(person.ClothesOn(PartId::Head), 0);
}

}  // namespace
}  // namespace Doduva::Bola
