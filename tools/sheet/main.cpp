// Pictures of people and how they move: each clip a row, its moments side by side.
#include <cmath>
#include <functional>
#include <string>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/app/CommandLine.h"
#include "engine/core/Assets.h"
#include "engine/core/SceneObject.h"
#include "engine/core/World.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/Renderer.h"
#include "game/people/moves/RagdollWalker.h"
#include "tools/sheet/Cutout.h"

using namespace Engine;
using Doduva::ActiveRagdoll::RagdollWalker;

namespace {

struct Options {
  std::string file = "sheet.png";
  std::vector<std::string> people, clips;
  int moments = 8, pixels = 240;
  float turn = 150;                              // degrees; 180 faces the viewer
  float wide = 1.3f, high = 2.1f, lift = 0.15f;  // m of one picture
  float tilt = 6;                                // degrees that the viewer looks down
  bool fits = false;                             // each is made as large as its picture
  std::string scene;                             // instead: a template with a camera of its own
  int width = 1600, height = 900;
  float seconds = 0.08f;  // that pass before the picture
  float outline = -1;     // pixels round a picture without its background; below 0: with it
};

SceneObject& Make(const char* name, Vec3 position = {}, Vec3 turn = {}) {
  auto& object = *new SceneObject(name);
  object.SetPose(position, Euler(turn));
  return object;
}

// Gives the person a controller of one state, which holds the clip, and stops it at the given
// share of its length, 0 to 1. Without an animator or a path, or if the clip can't be loaded, the
// person keeps the animation it has.
void Pose(SceneObject& person, const std::string& path, float share) {
  auto* animator = person.InChildren<Animator>();
  if (!animator || path.empty()) return;
  auto controller = std::make_shared<AnimatorController>();
  AnimatorController::State state;
  state.name = "Shown";
  state.clip = Assets::Load<Clip>(path);
  if (!state.clip) return fmt::print(stderr, "there is no clip {}\n", path);
  controller->states = {state};
  animator->SetController(controller);
  // At speed 0 the moment stays put while main lets more frames pass.
  animator->speed = 0;
  animator->Play("Shown", share);
}

// As large as its place allows, with its feet on the floor.
void Fit(SceneObject& thing, Vec3 place, const Options& options) {
  constexpr float Margin = 0.9f;
  std::optional<Bounds> seen;
  for (const MeshRenderer* part : thing.AllInChildren<MeshRenderer>()) {
    if (!part->mesh || !part->IsVisible()) continue;
    if (!seen) seen = part->WorldBounds();
    seen->Include(part->WorldBounds().Min());
    seen->Include(part->WorldBounds().Max());
  }
  if (!seen) return;
  const Vec3 size = seen->extents * 2.0f;
  // The tighter of width and height decides; depth doesn't count. For a thing 0.5 m wide and 1.5 m
  // high the defaults give 1.3 / 0.5 = 2.6 and 1.95 / 1.5 = 1.3, so it is scaled by 0.9 * 1.3 =
  // 1.17. The 1e-3 keeps a flat thing from dividing by zero.
  const float scale = Margin * std::min(options.wide / std::max(size.x, 1e-3f),
                                        (options.high - options.lift) / std::max(size.y, 1e-3f));
  const Vec3 middle(seen->center.x, seen->Min().y, seen->center.z);
  thing.SetLocalScale(thing.LocalScale() * scale);
  // Scaling works from the thing's own origin, so the origin's distance from the middle of the
  // feet grows by the same factor. Adding it to place brings that middle onto place.
  thing.SetPosition(place + (thing.Position() - middle) * scale);
}

void Show(const Options& options) {
  const std::size_t rows = std::max<std::size_t>(options.clips.size(), 1);
  // Without clips there is a single row with each person once; with clips each row holds the
  // moments of one clip.
  const int columns = options.clips.empty() ? static_cast<int>(options.people.size()) : options.moments;
  const float width = options.wide * static_cast<float>(columns), height = options.high * static_cast<float>(rows);
  Graphics::SetScreenSize(
      options.pixels * columns,
      RoundToInt(static_cast<float>(options.pixels) * options.high / options.wide) * static_cast<int>(rows));
  std::vector<std::function<void()>> poses;
  const auto floorMaterial = std::make_shared<Material>("Lit");
  floorMaterial->SetColor("_BaseColor", GammaToLinear({0.80f, 0.86f, 0.9f}));
  for (std::size_t row = 0; row < rows; ++row) {
    const float y = -options.high * static_cast<float>(row);
    auto& floor = Make("Floor", {0, y - 0.02f, 0});
    floor.SetLocalScale({width, 0.04f, 1.6f});
    auto& renderer = floor.Add<MeshRenderer>();
    renderer.mesh = Mesh::Cube();
    renderer.materials = {floorMaterial};
    for (int column = 0; column < columns; ++column) {
      // With clips, people take turns along a row: of two, the first gets the even columns. The
      // list must not be empty, which main checks before it calls Show.
      const std::string& path = options.people[static_cast<std::size_t>(column) % options.people.size()];
      const SceneObject* stored = Assets::Template(path);
      if (!stored) throw std::runtime_error("there is no template " + path);
      // With 8 moments the shares are 0, 0.125 and so on up to 0.875; 1 is left out, since it
      // would show a looping clip's beginning again.
      const float share = static_cast<float>(column) / static_cast<float>(columns);
      const Vec3 place{(static_cast<float>(column) + 0.5f) * options.wide - width / 2, y, 0};
      SceneObject& person = Instantiate(*stored, place, Euler(0, options.turn, 0));
      // Fitting is queued ahead of the pose, so a person is measured before the clip is put on.
      // The captured reference leads to the object itself and stays valid after this turn of the
      // loop.
      if (options.fits) poses.push_back([&person, place, &options] { Fit(person, place, options); });
      if (options.clips.empty()) continue;
      if (auto* walker = person.Get<RagdollWalker>()) DestroyNow(walker);  // it would choose for itself
      poses.push_back([&person, clip = options.clips[row], share] { Pose(person, clip, share); });
    }
  }
  World::Frame(0.02f);  // people begin in their own ways
  for (const auto& pose : poses) pose();

  auto& sun = Make("Sun", {}, {42, -28, 0}).Add<Light>();
  sun.kind = LightKind::Sun;
  sun.color = Color(1.0f, 0.95f, 0.86f);
  sun.intensity = 1.15f;
  sun.shadows = ShadowKind::Soft;
  const float far = 60;
  // The upper edge lies high - lift above the first floor, and the picture reaches down from there
  // by height. With two rows of 2.1 m it ends at 1.95 - 4.2 = -2.25, which is lift below the
  // second floor at -2.1.
  const Vec3 middle{0, options.high - options.lift - height / 2, 0};
  auto& eye = Make("Camera", {}, {options.tilt, 0, 0});
  eye.SetPosition(middle - eye.Forward() * far);
  auto& camera = eye.Add<Camera>();
  camera.background = GammaToLinear({0.62f, 0.80f, 0.92f});
  // From 60 m away this angle spans just height at the middle, about 2 degrees for one row, so
  // people at the sides are seen nearly straight on.
  camera.fieldOfView = 2 * std::atan(height / 2 / far) * RadToDeg;
  // The two planes lie round the 60 m distance, and a near plane this far out leaves finer steps
  // of depth; they have to move along if far changes.
  camera.nearPlane = 30;
  camera.farPlane = 100;
}

}  // namespace

int main(int count, char** words) {
  Options options;
  bool showHelp = false;
  // The option keeps a reference to the field, so options has to outlive known.
  const auto number = [](float& into) { return [&into](const std::string& text) { into = std::stof(text); }; };
  std::vector<CommandOption> known{
      {"--out", "FILE.png", "the picture", [&](const std::string& text) { options.file = text; }},
      {"--person", "TEMPLATE", "who is shown; several take turns",
       [&](const std::string& text) { options.people.push_back(text); }},
      {"--clip", "CLIP", "what they do; one row each", [&](const std::string& text) { options.clips.push_back(text); }},
      {"--moments", "N", "how many of a clip", [&](const std::string& text) { options.moments = std::stoi(text); }},
      {"--pixels", "N", "width of one", [&](const std::string& text) { options.pixels = std::stoi(text); }},
      {"--turn", "DEGREES", "180 faces the viewer", number(options.turn)},
      {"--tilt", "DEGREES", "the viewer looks down", number(options.tilt)},
      {"--wide", "M", "width of one", number(options.wide)},
      {"--high", "M", "height of one", number(options.high)},
      {"--lift", "M", "of the lower edge below the floor", number(options.lift)},
      {"--fit", "", "each is made as large as its picture", [&](const std::string&) { options.fits = true; }},
      {"--scene", "TEMPLATE", "a whole scene instead, with its own camera",
       [&](const std::string& text) { options.scene = text; }},
      {"--size", "WxH", "of its picture",
       [&](const std::string& text) {
         // std::stoi stops at the x. Without one, npos + 1 wraps to 0 and the whole text is read
         // again, so 800 means 800x800.
         options.width = std::stoi(text);
         options.height = std::stoi(text.substr(text.find('x') + 1));
       }},
      {"--seconds", "S", "that pass before the picture", number(options.seconds)},
      {"--cutout", "PIXELS", "without the background, with an outline of that width", number(options.outline)},
      {"--help", "", "this list", [&](const std::string&) { showHelp = true; }}};
  try {
    ReadCommandLine({words + 1, words + count}, known);
    if (showHelp) {
      fmt::print("{}", HelpFor(known));
      return 0;
    }
    // Here the help is the error message: it goes to stderr and the program returns 1, unlike
    // --help, which prints it and returns 0 before graphics are opened.
    if (options.people.empty() && options.scene.empty()) throw std::runtime_error(HelpFor(known));
    World::Reset();
    Graphics::Open(true);
    // If both are given, the scene wins and the people are left out.
    if (options.scene.empty()) {
      Show(options);
    } else {
      const SceneObject* stored = Assets::Template(options.scene);
      if (!stored) throw std::runtime_error("there is no template " + options.scene);
      Graphics::SetScreenSize(options.width, options.height);
      Instantiate(*stored);
    }
    for (float time = 0; time < options.seconds; time += 0.02f) World::Frame(0.02f);
    // An outline of 0 still cuts out, just without a border. Without a main camera the ordinary
    // picture is drawn.
    if (Camera* camera = Camera::Main(); camera && options.outline >= 0) {
      SaveCutout(options.file, *camera, options.width, options.height, options.outline, {0.08f, 0.09f, 0.2f});
    } else {
      Graphics::DrawFrame();
      if (!Graphics::SavePicture(options.file)) throw std::runtime_error(options.file + " can't be written");
    }
    const auto counts = Graphics::LastFrame();
    fmt::print("{}: {} triangles in {} calls\n", options.file, counts.triangles, counts.drawCalls);
    World::Reset();
  } catch (const std::exception& problem) {
    fmt::print(stderr, "{}\n", problem.what());
    return 1;
  }
  return 0;
}
