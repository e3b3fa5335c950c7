// What a frame shows, as pixels: sides, order, light, layers.
#include "engine/animation/Animator.h"
#include "tests/engine/picture/PictureScene.h"

using namespace Engine;

namespace {

const Color Red{1, 0, 0}, Green{0, 1, 0};
const glm::ivec3 RedPixel{248, 0, 0}, GreenPixel{0, 248, 0}, BlackPixel{0, 0, 0};  // full light ends on a soft curve

// A macro, so that a failure names the line of the test. When it fails, the pixel expression is
// evaluated again for each printed part and must give the same value each time.
#define EXPECT_PIXEL(pixel, expected) \
  EXPECT_TRUE(Near(pixel, expected)) << (pixel).x << " " << (pixel).y << " " << (pixel).z
// Each channel may be off by 2 of 255, which leaves room for rounding on the way to the screen.
bool Near(glm::ivec3 a, glm::ivec3 b) { return glm::all(glm::lessThanEqual(glm::abs(a - b), glm::ivec3(2))); }

TEST_F(PictureTest, TrianglesShowTheSideOfTheirCrossProduct) {
  auto& quad = Show(Mesh::Quad(), {}, Plain(Green));
  SceneObject& object = quad.Owner();
  const struct {
    Vec3 turn, scale;
    bool doubleSided, isSeen;
  } cases[] = {
      {{0, 0, 0}, {1, 1, 1}, false, true},  // from its −z
      {{0, 180, 0}, {1, 1, 1}, false, false}, {{0, 180, 0}, {1, 1, 1}, true, true},
      {{0, 0, 0}, {-1, 1, 1}, false, true},  // a mirrored object keeps its outside
      {{0, 0, 0}, {1, 1, -1}, false, false},
  };
  // Scaling a flat quad by -1 along z moves none of its corners, yet it turns the outside away.
  // Scaling by -1 along x swaps the corners' winding but leaves the outside where it was. The
  // renderer has to tell the two apart.
  for (const auto& one : cases) {
    object.SetRotation(Euler(one.turn));
    object.SetLocalScale(one.scale);
    quad.materials[0]->doubleSided = one.doubleSided;
    Graphics::DrawFrame();
    EXPECT_PIXEL(Middle(), one.isSeen ? GreenPixel : BlackPixel);
  }
}

TEST_F(PictureTest, ThingsStandWhereTheCameraSaysTheyDo) {
  const Vec3 place{1.2f, 0.7f, 1};
  Show(Mesh::Sphere(), place, Plain(Green)).Owner().SetLocalScale(0.4f);
  camera->Owner().SetPose({0.5f, 1.5f, -4}, Euler(12, -5, 0));
  Graphics::DrawFrame();
  const Vec3 at = camera->WorldToScreen(place);
  // Screen points count y from the bottom and Pixel counts rows from the top, so in a picture 64
  // high row 63 is y = 0.
  EXPECT_PIXEL(Pixel(static_cast<int>(at.x), 63 - static_cast<int>(at.y)), GreenPixel);
  EXPECT_GT(at.x, 32);  // +x is on the right
  // The z of the screen point carries the depth; without it the way back would give a line, not a
  // point.
  EXPECT_NEAR(Distance(camera->ScreenToWorld(at), place), 0, 1e-4);
  const LineRay ray = camera->ScreenRay(at);
  // The cross product vanishes only if the place lies on the ray's line, however far along it is.
  EXPECT_NEAR(Length(Cross(place - ray.origin, ray.direction)), 0, 1e-4);
  // This point lies behind the camera, which stands at z = -4; the sign of z is how a caller can
  // tell.
  EXPECT_LT(camera->WorldToScreen({0, 0, -9}).z, 0);
  Graphics::Quality().renderScale = 0.5f;  // fewer pixels, the same picture
  Graphics::DrawFrame();
  EXPECT_GT(Pixel(static_cast<int>(at.x), 63 - static_cast<int>(at.y)).y, 200);
}

TEST_F(PictureTest, ColoursAreLinearUntilTheScreen) {
  // Turned to linear here and back on the way to the screen, so the picked numbers return: 0.5 *
  // 255 gives 128, 0.25 gives 64, 0.75 gives 191.
  const auto material = Plain(GammaToLinear({0.5f, 0.25f, 0.75f}));
  auto& quad = Show(Mesh::Quad(), {}, material);
  Graphics::DrawFrame();
  EXPECT_PIXEL(Middle(), glm::ivec3(128, 64, 191));  // as picked
  material->blend = Blend::Transparent;
  material->SetColor("_Color", Color(0.8f, 0.8f, 0.8f, 0.5f));
  Graphics::DrawFrame();
  // Half of 0.8 over black is 0.4 of the light, shown as 170. Halving the encoded number would
  // give 231 / 2, about 116.
  EXPECT_PIXEL(Middle(), glm::ivec3(170, 170, 170));  // half the light, not half the number
  PropertyBlock block;
  block.SetColor("_BaseColor", Green);
  quad.SetBlock(block);
  Graphics::DrawFrame();
  EXPECT_PIXEL(Middle(), GreenPixel);
  // The block changed this one quad only; the shared material keeps its own colour with the alpha
  // of 0.5.
  EXPECT_EQ(material->GetColor("_BaseColor").a, 0.5f);
}

TEST_F(PictureTest, LightBeyondWhiteIsKeptUntilTheScreen) {
  Show(Mesh::Quad(), {}, Plain(Green * 4));
  // A quarter of 4 is 1, full green again. Had the light been cut to 1 before this quad, a quarter
  // would be left and show as 137.
  Show(Mesh::Quad(), {0, 0, -1}, Plain({0, 0, 0, 0.75f}, Blend::Transparent));  // lets a quarter through
  Graphics::DrawFrame();
  EXPECT_PIXEL(Middle(), GreenPixel);
}

TEST_F(PictureTest, TheSkyIsSeenWhereNothingElseIs) {
  Show(Mesh::Quad(), {}, Plain(Green));
  Look().sky = Plain(Red);
  Graphics::DrawFrame();
  EXPECT_PIXEL(Middle(), GreenPixel);
  EXPECT_PIXEL(Pixel(3, 3), RedPixel);
}

TEST_F(PictureTest, TransparentThingsComeLastAndFromTheBackToTheFront) {
  const Color halfRed{1, 0, 0, 0.5f}, halfGreen{0, 1, 0, 0.5f};
  // Made before the farther one, so drawing in order of creation would put the wrong colour on
  // top.
  auto& near = Show(Mesh::Quad(), {0, 0, -1}, Plain(halfGreen, Blend::Transparent));
  auto& far = Show(Mesh::Quad(), {0, 0, 0}, Plain(halfRed, Blend::Transparent));
  Show(Mesh::Quad(), {0, 0, 1}, Plain({0, 0, 1})).Owner().SetLocalScale(3);
  Graphics::DrawFrame();
  // Red takes half of the blue, then green takes half of both: 0.5 green, 0.25 red, 0.25 blue.
  // Encoded, 0.5 is 188 and 0.25 is 137.
  EXPECT_PIXEL(Middle(), glm::ivec3(137, 188, 137));  // a half of green over a quarter of red and blue
  // A higher sortingOrder goes before distance: the far quad is now drawn last and red has the
  // half.
  far.sortingOrder = 1;
  Graphics::DrawFrame();
  EXPECT_PIXEL(Middle(), glm::ivec3(188, 137, 137));
  near.forceOff = far.forceOff = true;
  Graphics::DrawFrame();
  EXPECT_PIXEL(Middle(), glm::ivec3(0, 0, 248));
}

// The same run must give the same picture, wherever its materials lie in memory.
TEST_F(PictureTest, OfSurfacesInOnePlaceTheOneThatAppearedLastIsSeen) {
  std::shared_ptr<Material> materials[] = {Plain(Red), Plain(Red)};
  auto& first = Show(Mesh::Quad(), {}, materials[0]);
  auto& last = Show(Mesh::Quad(), {}, materials[1]);
  // The second round trades the materials between the two quads. A sort by address would then
  // favour the other quad in one of the rounds.
  for (const int swap : {0, 1}) {
    first.materials[0] = materials[swap];
    last.materials[0] = materials[1 - swap];
    first.materials[0]->SetColor("_BaseColor", Red);
    last.materials[0]->SetColor("_BaseColor", Green);
    Graphics::DrawFrame();
    EXPECT_PIXEL(Middle(), GreenPixel);
  }
}

TEST_F(PictureTest, DepthOffsetDrawsNearer) {
  Show(Mesh::Quad(), {0, 0, -0.3f}, Plain(Red));
  auto& behind = Show(Mesh::Quad(), {}, Plain(Green));
  Graphics::DrawFrame();
  EXPECT_PIXEL(Middle(), RedPixel);
  // The gap between the quads is 0.3, so an offset of 0.4 is enough to win; the quad itself isn't
  // moved.
  behind.materials[0]->depthOffset = 0.4f;
  Graphics::DrawFrame();
  EXPECT_PIXEL(Middle(), GreenPixel);
}

// Dims everything but what stays bright.
struct Dim : Graphics::Pass {
  // Black at 0.8 leaves a fifth of the light of what it covers.
  Material dim{"Unlit"};
  Dim() {
    dim.blend = Blend::Transparent;
    dim.SetColor("_BaseColor", {0, 0, 0, 0.8f});
  }
  bool IsWanted(const Camera&) override { return true; }
  void Draw(const Camera&) override {
    Graphics::FillScreen(dim, RenderLayer::Undimmed);
    // Comes after the fill, so that see-through things of the spared layer are laid over the
    // dimmed picture.
    Graphics::DrawTransparentAgain(RenderLayer::Undimmed);
  }
};

TEST_F(PictureTest, TheDimSparesWhatIsSeenOfBrightThings) {
  Graphics::Quality().samples = 4;
  const auto dim = std::make_shared<Dim>();
  // The pass stays in the renderer until it is removed by its pointer at the end; left there, it
  // would dim the pictures of later tests.
  Graphics::AddPass(0, dim);
  // A ball whose every point must win against its own depth, a skinned one beside it, and a wall before half of each.
  auto& ball = Show(Mesh::Sphere(), {-0.9f, 0.1f, 0.3f}, Plain(Green));
  ball.Owner().SetPose({-0.9f, 0.1f, 0.3f}, Euler(33, 21, 54));
  ball.Owner().SetLocalScale(1.7f);
  ball.renderLayers |= RenderLayer::Undimmed;
  // A copy, because the bones added below must not end up in the mesh other spheres use.
  const auto skin = std::make_shared<Mesh>(*Mesh::Sphere());
  skin->boneNames = {"Bone"};
  skin->bindPoses = {Mat4(1.0f)};
  skin->boneWeights.resize(skin->positions.size());
  auto& holder = Make("Skinned", {0.9f, 0.1f, 0.3f});
  // Only its name and its parent tie this object to the skin's one bone. Turn and scale are set
  // here and not on the holder, so the drawn points depend on the skinning in both drawings.
  auto& bone = *new SceneObject("Bone", &holder);
  bone.SetLocalRotation(Euler(61, 12, 7));
  bone.SetLocalScale(1.7f);
  auto& skinned = holder.Add<SkinnedMeshRenderer>();
  skinned.mesh = skin;
  skinned.materials = {Plain(Green)};
  skinned.renderLayers |= RenderLayer::Undimmed;
  auto& wall = Show(Mesh::Quad(), {0, -1, -1}, Plain(Red));
  wall.Owner().SetLocalScale({6, 2, 1});
  Graphics::DrawFrame();
  // These rows lie just above the wall's upper edge, the columns on the ball to the left and on
  // the skinned one to the right.
  for (int y = 26; y < 31; ++y)
    for (const int x : {18, 20, 23, 26, 37, 40, 43, 45}) EXPECT_PIXEL(Pixel(x, y), GreenPixel);
  // A fifth of full red, 0.2, is 124 on the screen: the wall is dimmed even where a bright ball
  // stands behind it.
  EXPECT_PIXEL(Pixel(20, 36), glm::ivec3(124, 0, 0));  // the wall hides what it hides
  Graphics::RemovePass(dim.get());
}

TEST_F(PictureTest, TheSunCastsCleanShadows) {
  Graphics::Quality().samples = 1;
  auto& sun = Make("Sun");
  sun.SetRotation(Euler(60, 0, 0));
  auto& light = sun.Add<Light>();
  light.kind = LightKind::Sun;
  light.shadows = ShadowKind::Soft;
  auto& floor = Show(Mesh::Plane(), {0, -1, 0}, std::make_shared<Material>("Lit"));
  floor.materials[0]->SetColor("_BaseColor", {0.5f, 0.5f, 0.5f});
  // Without gloss and rim the floor looks equally bright from every angle, so a whole row can be
  // held against one pixel.
  floor.materials[0]->SetFloat("_Smoothness", 0);
  floor.materials[0]->SetFloat("_Rim", 0);
  auto& box = Show(Mesh::Cube(), {0, 1.5f, 0.6f}, Plain(Red));
  box.Owner().SetLocalScale({1.5f, 0.2f, 1.5f});
  camera->Owner().SetPose({0, 3, -5}, Euler(35, 0, 0));
  Graphics::DrawFrame();
  const glm::ivec3 lit = Pixel(8, 50);
  for (int x = 4; x < 60; x += 3) EXPECT_LE(std::abs(Pixel(x, 50).x - lit.x), 3) << "the floor shades itself at " << x;
  // The sun comes down at 60 degrees. From the box at y = 1.5 to the floor at -1 are 2.5 m, in
  // which the light moves on by 2.5 / tan(60) = 1.44, from z = 0.6 to 2.04.
  const Vec3 under = camera->WorldToScreen({0, -1, 2.04f});
  EXPECT_LT(Pixel(static_cast<int>(under.x), 63 - static_cast<int>(under.y)).x, lit.x - 40);
  const auto expectLit = [&] {
    Graphics::DrawFrame();
    EXPECT_LE(std::abs(Pixel(static_cast<int>(under.x), 63 - static_cast<int>(under.y)).x - lit.x), 6);
  };
  // The spot is about 8 m from the camera, twice this distance.
  Graphics::Quality().shadowDistance = 4;  // no shadow is seen so far away
  expectLit();
  // Put back first, so that the next check depends on receiveShadows alone.
  Graphics::Quality().shadowDistance = 40;
  floor.receiveShadows = false;
  expectLit();
}

TEST_F(PictureTest, WhatIsOutOfSightIsDrawnOnlyIfItsShadowIsSeen) {
  auto& sun = Make("Sun");
  sun.SetRotation(Euler(90, 0, 0));
  auto& light = sun.Add<Light>();
  light.kind = LightKind::Sun;
  light.shadows = ShadowKind::Hard;
  // The view runs along the diagonal between x and z. With the sun straight overhead, a shadow
  // falls right below its cube: at (20, 20) it is in the middle of the view, at (20, 0) it is 45
  // degrees to the side.
  camera->Owner().SetPose({0, 1, 0}, Euler(0, 45, 0));
  auto& cloud = Show(Mesh::Cube(), {20, 25, 20}, Plain(Red));
  const auto castsShadow = [] {
    Graphics::DrawFrame();
    const auto costs = Graphics::CostsOfLastFrame();
    // A cube has 12 triangles, two for each face, so this asks whether it was drawn once, and
    // whole, for the shadows.
    return std::ranges::any_of(costs, [](const auto& one) { return one.what == "Cube" && one.shadowTriangles == 12; });
  };
  EXPECT_TRUE(castsShadow());
  cloud.Owner().SetPosition({20, 25, 0});
  EXPECT_FALSE(castsShadow());
}

TEST_F(PictureTest, GlassShowsTheOpaquePictureAndWhatAsksToBeInIt) {
  Show(Mesh::Quad(), {0, 0, 2}, Plain(Green)).Owner().SetLocalScale(9);
  auto& band = Show(Mesh::Quad(), {0, 0, 1}, Plain(Red, Blend::Transparent));
  const auto glass = std::make_shared<Material>("Glass");
  glass->SetFloat("_Milk", 0);
  glass->SetColor("_BaseColor", Color::White);
  Show(Mesh::Quad(), {0, 0, 0}, glass).Owner().SetLocalScale(3);
  camera->refractionUsers = 1;
  Graphics::DrawFrame();
  EXPECT_PIXEL(Middle(), GreenPixel);
  // The band lies between the glass and the green wall. As an ordinary transparent thing it is
  // absent from the picture the glass shows; a queue of -1 has it drawn early enough to be in it.
  band.materials[0]->queue = -1;
  Graphics::DrawFrame();
  EXPECT_PIXEL(Middle(), RedPixel);
}

TEST_F(PictureTest, FogTakesOverWithDistance) {
  Show(Mesh::Quad(), {0, 0, 5}, Plain(Green)).Owner().SetLocalScale(9);  // 10 m away
  Look().fogColor = Red;
  Look().fogStart = 5;
  // At 10 m each of the last three cases should leave half: (10 - 5) / (15 - 5) for the linear
  // one, exp(-ln 2) for both others, as the squared one takes the root of ln 2 first. Half the
  // light is 188. The first case sets an end and a density that would show if Off were ignored.
  const float half = std::log(2.0f);
  const struct {
    FogKind kind;
    float end, density;
    glm::ivec3 seen;
  } cases[] = {
      {FogKind::Off, 10, 1, GreenPixel},
      {FogKind::Linear, 10, 0, RedPixel},
      {FogKind::Linear, 15, 0, {188, 188, 0}},
      {FogKind::Exponential, 0, half / 10, {188, 188, 0}},
      {FogKind::ExponentialSquared, 0, std::sqrt(half) / 10, {188, 188, 0}},
  };
  for (const auto& one : cases) {
    Look().fog = one.kind;
    Look().fogEnd = one.end;
    Look().fogDensity = one.density;
    Graphics::DrawFrame();
    EXPECT_PIXEL(Middle(), one.seen);
  }
}

// A white chalk ball in light that comes from the sky, from around and from the ground, then from lamps.
TEST_F(PictureTest, SurfacesTakeTheLightOfTheirSide) {
  const auto chalk = std::make_shared<Material>("Lit");
  // Gloss, rim and wrapped light would add to a pixel what doesn't come from the side it faces.
  for (const char* none : {"_Smoothness", "_Rim", "_Wrap"}) chalk->SetFloat(none, 0);
  Show(Mesh::Sphere(), {}, chalk).Owner().SetLocalScale(4);
  const Color blue{0, 0, 1};
  Look().ambient = AmbientKind::Gradient;
  Look().ambientSky = Red * 0.5f;
  Look().ambientEquator = Green * 0.5f;
  Look().ambientGround = blue * 0.5f;
  // Red and green must be truly stronger to be named; a tie goes to a later letter, so even grey
  // light can't pass for "rrr".
  const auto strongest = [](glm::ivec3 pixel) {
    return pixel.x > std::max(pixel.y, pixel.z) ? 'r' : pixel.y > pixel.z ? 'g' : 'b';
  };
  const auto ofColumn = [&] {
    return std::string{strongest(Pixel(32, 12)), strongest(Middle()), strongest(Pixel(32, 51))};
  };
  Graphics::DrawFrame();
  EXPECT_EQ(ofColumn(), "rgb");
  Look().ambient = AmbientKind::Flat;
  Graphics::DrawFrame();
  // Flat light takes the sky's colour for all sides and ignores the other two.
  EXPECT_EQ(ofColumn(), "rrr");

  Look().ambientSky = Color::Black;
  // Made before the lamp, so lights taken in order of creation would use up the room and leave the
  // ball dark.
  for (int i = 0; i < 20; ++i) Make("Far", {0, 0, 60}).Add<Light>();  // more than there is room for
  auto& lamp = Make("Lamp", {-3, 0, -1}).Add<Light>();
  lamp.color = Green;
  lamp.range = 5;
  Graphics::DrawFrame();
  EXPECT_GT(Pixel(14, 32).y, 60);
  // The right side faces away from the lamp, and the ambient light is black by now.
  EXPECT_EQ(Pixel(50, 32), BlackPixel);
  lamp.range = 1;  // ends before the ball
  Graphics::DrawFrame();
  EXPECT_EQ(Pixel(14, 32), BlackPixel);
}

TEST_F(PictureTest, OverlaysLieOverThePictureInGammaColours) {
  Show(Mesh::Quad(), {}, Plain(Green)).Owner().SetLocalScale(9);
  // Static also because the overlay is called by later frames, when a local of this test would be
  // gone. Set to false below, it keeps the overlay from drawing in other tests.
  static bool isOn;  // overlays stay for the whole run
  isOn = true;
  Graphics::AddOverlay(50, [] {
    if (!isOn) return;
    const Graphics::FlatVertex corners[] = {{{0, 0}}, {{64, 0}}, {{0, 40}}, {{64, 40}}};
    std::vector<Graphics::FlatVertex> vertices(std::begin(corners), std::end(corners));
    for (auto& vertex : vertices) vertex.color = {0.5f, 0, 0, 1};
    const std::uint32_t triangles[] = {0, 1, 2, 2, 1, 3};
    // The quad covers rows 0 to 40 and the clip begins at row 20, so row 10 stays green and row 30
    // is painted.
    const Rect clip{{0, 20}, {64, 44}};
    Graphics::DrawFlat(vertices, triangles, nullptr, &clip);
  });
  Graphics::DrawFrame();
  isOn = false;
  EXPECT_PIXEL(Pixel(32, 10), GreenPixel);
  // 0.5 goes to the screen as it is, as 128; taken as linear light it would be 188.
  EXPECT_PIXEL(Pixel(32, 30), glm::ivec3(128, 0, 0));
  EXPECT_PIXEL(Pixel(32, 50), GreenPixel);  // cut away
}

struct Painter : Component {
  // The last word on the colour: the quad is red until a late frame has run for it.
  void OnLateFrame() override { Owner().Get<MeshRenderer>()->materials[0]->SetColor("_BaseColor", Green); }
};
struct Builder : Component {  // of a level whose only thing is moved into sight by its animation and then painted
  Routine Build() {
    // Puts the building into a later frame, so the things appear while that frame is already under
    // way.
    co_await NextFrame();
    auto& figure = *new SceneObject("Figure");
    // Stands 50 m to the side. The clip's -50 brings it back to the middle, and finds it by the
    // name set below.
    auto& sign = PictureTest::Show(Mesh::Quad(), {50, 0, 0}, PictureTest::Plain(Red)).Owner();
    sign.SetName("Sign");
    sign.SetParent(&figure);
    sign.Add<Painter>();
    auto clip = std::make_shared<Clip>();
    clip->Read(R"({ "positions": { "Sign": [-50, 0, 0] } })");
    auto controller = std::make_shared<AnimatorController>();
    controller->states = {{.name = "Enter", .clip = clip}};
    figure.Add<Animator>().SetController(controller);
  }
  void OnStart() override { Start(Build()); }
};

TEST_F(PictureTest, ALevelBuiltByARoutineIsCompleteInItsFirstPicture) {
  Make("Builder").Add<Builder>();
  World::Frame(0.02f);
  Graphics::DrawFrame();
  EXPECT_PIXEL(Middle(), BlackPixel);
  // In this one frame the routine builds, the animation moves and the late turn paints. Black
  // afterwards would mean it wasn't moved, red that it wasn't painted.
  World::Frame(0.02f);
  Graphics::DrawFrame();
  EXPECT_PIXEL(Middle(), GreenPixel);
}

TEST_F(PictureTest, ManyAlikeAreDrawnInFewCalls) {
  const auto material = Plain(Green);
  // 25 columns and 20 rows of one mesh with one material, which is what lets them share a call.
  for (int i = 0; i < 500; ++i)
    Show(Mesh::Cube(), {static_cast<float>(i % 25) * 0.1f - 1.2f, static_cast<float>(i / 25) * 0.1f - 1, 0}, material);
  // Has a material of its own, so it couldn't join the others' call if it were drawn.
  Show(Mesh::Cube(), {900, 0, 0}, Plain(Red));  // out of sight
  Graphics::DrawFrame();
  EXPECT_LE(Graphics::LastFrame().drawCalls, 2);
}

}  // namespace
