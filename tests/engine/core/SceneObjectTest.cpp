// The tree, poses and searches.
#include "tests/engine/core/Telling.h"

using namespace Engine;

namespace {

// Checks the tree itself: looking up names, moving objects between parents, working out world
// poses through the parents, and searching for components. Objects are inactive when something
// above them is, and searches then skip them unless told otherwise. Poses are compared with a
// tolerance, since they go through several rotations and scales.
class SceneObjectTest : public SceneTest {};

TEST_F(SceneObjectTest, NamesAndPaths) {
  auto &root = Make("Root"), &a = Make("A", &root), &b = Make("B", &root), &inner = Make("B", &a);
  EXPECT_EQ(root.Child("B"), &b);
  EXPECT_EQ(root.Descendant("B"), &inner);  // depth first
  EXPECT_EQ(root.Descendant("Root"), &root);
  EXPECT_EQ(root.AtPath("A/B"), &inner);
  EXPECT_EQ(root.AtPath("A/C"), nullptr);
  EXPECT_EQ(&inner.Root(), &root);
  EXPECT_EQ(FindObject("B"), &inner);
  a.SetActive(false);
  // The inner B is inactive along with its parent A, so the search goes on to the other one.
  EXPECT_EQ(FindObject("B"), &b);
  b.SetChildIndex(0);
  EXPECT_EQ(root.Children(), (std::vector<SceneObject*>{&b, &a}));
  EXPECT_EQ(a.ChildIndex(), 1);
  // Would close a ring in the tree, so it is refused: the parent stays null and one line is
  // logged.
  root.SetParent(&inner);  // into itself
  EXPECT_EQ(root.Parent(), nullptr);
  EXPECT_EQ(Logged().size(), 1u);
}

TEST_F(SceneObjectTest, WorldPosesSurviveNestedAndMirroredScales) {
  auto &top = Make("Top"), &middle = Make("Middle", &top), &object = Make("Object", &middle);
  top.SetPose({30, 2, -80}, Euler(10, 200, 30));
  top.SetLocalScale(14);
  middle.SetLocalPose({0.3f, 1, 0}, Euler(300, 20, 5));
  middle.SetLocalScale({-1, 1, 1});
  const Quat turn = Euler(20, 30, 40);
  object.SetPose({31, 4, -79}, turn);
  Near({31, 4, -79}, object.Position());
  EXPECT_LT(Angle(object.Rotation(), turn), 0.01f);
  // The scales multiply down the tree: 14 * -1 * 1 gives -14 along x, and the other axes stay at
  // 14.
  Near({-14, 14, 14}, object.Scale());
  Near({1, 2, 3}, object.PointToLocal(object.PointToWorld({1, 2, 3})));
  Near({1, 2, 3}, Vec3(object.WorldToLocal() * Vec4(object.PointToWorld({1, 2, 3}), 1)));
  Near({1, 2, 3}, object.DirectionToLocal(object.DirectionToWorld({1, 2, 3})));

  top.SetPosition({0, 0, 0});  // carries along at once what lies below
  // Top moved by {-30, -2, 80}, which takes the object from {31, 4, -79} to {1, 2, 1}.
  Near({1, 2, 1}, object.Position());
  middle.SetLocalScale({1, 0, 1});  // flat: no answer is possible, but none is broken either
  EXPECT_TRUE(IsFinite(object.PointToLocal({5, 5, 5})));
}

TEST_F(SceneObjectTest, NewParentsKeepTheWorldPoseOrTheLocalOne) {
  auto &a = Make("A"), &b = Make("B"), &child = Make("Child", &a);
  a.SetLocalScale(2);
  a.SetPose({1, 0, 0}, Euler(0, 90, 0));
  b.SetLocalScale(0.5f);
  b.SetPosition({0, 7, 0});
  child.SetLocalPosition({1, 2, 3});
  const Vec3 world = child.Position();
  child.SetParent(&b);
  Near(world, child.Position());
  Near({2, 2, 2}, child.Scale());
  // A world scale of 2 below a parent of scale 0.5 needs a local scale of 2 / 0.5 = 4.
  Near({4, 4, 4}, child.LocalScale());
  EXPECT_LT(Angle(child.Rotation(), Euler(0, 90, 0)), 0.01f);
  child.SetLocalPosition({1, 2, 3});
  // With the world pose kept, the child would stay at {0.5, 8, 1.5}. With the local one, its
  // numbers {1, 2, 3} now count from the world's origin.
  child.SetParent(nullptr, Keep::LocalPose);
  Near({1, 2, 3}, child.Position());
}

TEST_F(SceneObjectTest, PoseVersionTellsOfEveryMoveAndOfNothingElse) {
  auto &top = Make("Top"), &object = Make("Object", &top);
  std::uint32_t seen = object.PoseVersion();
  const auto hasChanged = [&] { return std::exchange(seen, object.PoseVersion()) != seen; };
  object.Position();
  EXPECT_FALSE(hasChanged());
  top.SetPosition({1, 0, 0});
  EXPECT_TRUE(hasChanged());
  top.SetLocalScale(2);
  EXPECT_TRUE(hasChanged());
  object.SetLocalRotation(Euler(0, 1, 0));
  EXPECT_TRUE(hasChanged());
  top.SetName("Other");
  // A new name or a moving sibling leaves the object's own pose alone, so its version must stay.
  Make("Sibling", &top).SetPosition({1, 1, 1});
  EXPECT_FALSE(hasChanged());
  // Counts as a move although the object keeps its place in the world.
  object.SetParent(nullptr);
  EXPECT_TRUE(hasChanged());
}

struct IMark {
  virtual ~IMark() = default;
};
struct Mark : Component, IMark {};
struct OtherMark : Component, IMark {};

TEST_F(SceneObjectTest, SearchesGoByClassOrContractInHierarchyOrder) {
  auto &root = Make("Root"), &a = Make("A", &root), &inner = Make("Inner", &a), &b = Make("B", &root);
  // The results follow the tree and not the order of creation, so this one comes last.
  auto& onB = b.Add<Mark>();  // made before those that stand before it
  auto& onInner = inner.Add<OtherMark>();
  auto &onA = a.Add<Mark>(), &alsoOnA = a.Add<Mark>();
  EXPECT_EQ(root.AllInChildren<IMark>(), (std::vector<IMark*>{&onA, &alsoOnA, &onInner, &onB}));
  EXPECT_EQ(root.InChildren<Mark>(), &onA);
  EXPECT_EQ(a.GetAll<IMark>(), (std::vector<IMark*>{&onA, &alsoOnA}));
  EXPECT_EQ(inner.InParents<Mark>(), &onA);
  // The search begins at the object itself, so its own mark comes before the one on A.
  EXPECT_EQ(inner.InParents<IMark>(), &onInner);
  EXPECT_EQ(root.InParents<IMark>(), nullptr);
  EXPECT_EQ(&a.GetOrAdd<Mark>(), &onA);
  EXPECT_EQ(FindFirst<IMark>(), &onA);

  a.SetActive(false);
  onB.SetEnabled(false);  // still counts
  // Starts with an entry to show that the searches empty the list before they fill it.
  std::vector<IMark*> found{nullptr};
  root.AllInChildren(found);
  EXPECT_EQ(found, (std::vector<IMark*>{&onB}));
  FindAll(found);
  EXPECT_EQ(found, (std::vector<IMark*>{&onB}));
  EXPECT_EQ(root.AllInChildren<IMark>(Search::IncludeInactive).size(), 4u);
  FindAll(found, Search::IncludeInactive);
  EXPECT_EQ(found.size(), 4u);
  EXPECT_EQ(FindFirst<IMark>(), &onB);
  EXPECT_EQ(FindFirst<IMark>(Search::IncludeInactive), &onA);
  // Inner and A are both inactive now, so the mark on A is found only with IncludeInactive.
  EXPECT_EQ(inner.InParents<Mark>(), nullptr);
  EXPECT_EQ(inner.InParents<Mark>(Search::IncludeInactive), &onA);
  EXPECT_EQ(root.InChildren<OtherMark>(), nullptr);
  DestroyNow(&root);
  FindAll(found, Search::IncludeInactive);
  EXPECT_TRUE(found.empty());
}

}  // namespace
