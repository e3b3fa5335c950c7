// How fast the feet of a clip go back while they stand, for treadmills that keep pace with them:
// build/release/strides Clips/Run > assets/Tuning/Strides/Run.json
#include <array>

#include "engine/animation/Animator.h"
#include "engine/core/Assets.h"
#include "engine/core/World.h"

using namespace Engine;

namespace {

constexpr int Count = 40;             // speeds over the clip
constexpr float ContactBand = 0.05f;  // m over the lowest toe in which one stands

// m/s of the toe that stands at that phase; NaN when he is in the air.
std::vector<float> Measure(SceneObject& person, const std::shared_ptr<Clip>& clip) {
  auto controller = std::make_shared<AnimatorController>();
  controller->states.push_back({.name = "Run", .clip = clip});
  auto& animator = person.Add<Animator>();
  animator.SetController(controller);
  const std::array toes{person.Descendant("Left_Toes"), person.Descendant("Right_Toes")};
  const auto pose = [&](float phase) {
    animator.Restart(Repeat(phase, 1));
    animator.Evaluate();
    return std::array{toes[0]->Position(), toes[1]->Position()};
  };

  constexpr float step = 0.25f / Count;
  std::vector<float> speeds, heights;
  for (int i = 0; i < Count; ++i) {
    const float phase = static_cast<float>(i) / Count;
    const auto before = pose(phase - step), now = pose(phase), after = pose(phase + step);
    const int standing = now[0].y <= now[1].y ? 0 : 1;
    speeds.push_back((before[standing].z - after[standing].z) / (2 * step * clip->length));
    heights.push_back(now[standing].y);
  }
  const float lowest = *std::min_element(heights.begin(), heights.end());
  for (int i = 0; i < Count; ++i)
    if (heights[i] > lowest + ContactBand) speeds[i] = NaN;
  return speeds;
}

// In the air the belt goes on from the last speed to the next.
void FillGaps(std::vector<float>& speeds) {
  const std::vector<float> known = speeds;
  const auto at = [&](int i) { return known[static_cast<std::size_t>((i + Count) % Count)]; };
  for (int i = 0; i < Count; ++i) {
    int back = 0, on = 0;
    while (back < Count && std::isnan(at(i - back))) ++back;
    while (on < Count && std::isnan(at(i + on))) ++on;
    if (back > 0) speeds[i] = Lerp(at(i - back), at(i + on), static_cast<float>(back) / static_cast<float>(back + on));
  }
}

}  // namespace

int main(int count, char** arguments) {
  const std::string name = count > 1 ? arguments[1] : "Clips/Run";
  if (name.starts_with('-')) {
    fmt::print("strides [CLIP]: how fast the feet go in a clip, Clips/Run unless another is named\n");
    return name == "--help" ? 0 : 2;
  }
  const auto clip = Assets::Load<Clip>(name);
  const SceneObject* skeleton = Assets::Template("People/Skeleton");
  if (!clip || !skeleton) return 1;
  std::vector<float> speeds = Measure(Instantiate(*skeleton), clip);
  FillGaps(speeds);
  float sum = 0;
  std::string list;
  for (const float speed : speeds) {
    sum += speed;
    list += fmt::format("{}{:.2f}", list.empty() ? "" : ", ", speed);
  }
  fmt::print("// Of {}, for somebody of scale 1: build/release/strides measures it.\n", name);
  fmt::print("{{ \"meanSpeed\": {:.2f}, \"speedCurve\": [{}] }}\n", sum / Count, list);
  World::Reset();
}
