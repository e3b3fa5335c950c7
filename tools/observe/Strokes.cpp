/*
 * Makes up strokes through people in the picture, plays them into the game and writes them down.
 * When a pause is over, Feed picks a person and draws a stroke as script text; the same text goes
 * to the touches and to the file, so the file holds just what was played.
 */
#include "tools/observe/Strokes.h"

#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/shape/PersonShape.h"

using namespace Engine;
using Part = Doduva::ActiveRagdoll::RagdollPartId;

void Strokes::Feed(double time) {
  constexpr double last = 13;  // s of the run: what it does is still to be seen
  if (time >= next_ && time < last) {
    // The next try is set even if there is nobody to aim at now. A stroke takes 0.2 s and the
    // pause is at least 0.5 s, so the new touches don't cut off the last ones.
    next_ = time + chance_.Range(0.5f, 2.2f);
    if (const Person* target = ChooseTarget()) {
      const std::string drawn = Draw(*target, time);
      touches_ = TouchScript(drawn);
      script_ << drawn << std::flush;
    }
  }
  touches_.Feed(time);
}

const Strokes::Person* Strokes::ChooseTarget() {
  std::vector<Person*> people;
  FindAll(people);
  const auto isOut = [](const Person* person) {
    if (!person->HasParts() || !Camera::Main()) return true;
    const Vec3 at = Camera::Main()->WorldToViewport(person->shape.PartPosition(Part::Hips));
    return at.z <= 0 || at.x < 0.02f || at.x > 0.98f || at.y < 0.02f || at.y > 0.9f;
  };
  std::erase_if(people, isOut);
  for (Person* person : people)
    if (person->IsCaught() && std::find(hit_.begin(), hit_.end(), person) == hit_.end()) hit_.emplace_back(person);
  if (people.empty()) return nullptr;
  // About one choice in three goes to the latest who was seen caught, unless he is gone or out of
  // the picture by now.
  if (chance_.Value() < 1.0f / 3 && !hit_.empty() && hit_.back() && !isOut(hit_.back().get())) return hit_.back().get();
  return people[static_cast<std::size_t>(chance_.Below(static_cast<int>(people.size())))];
}

std::string Strokes::Draw(const Person& target, double time) {
  constexpr int points = 5;
  constexpr float apart = 0.05f;  // s
  const Vec3 feet = target.shape.PartPosition(Part::LeftFoot), head = target.shape.PartPosition(Part::Head);
  const Vec2 through = Vec2(Camera::Main()->WorldToScreen(Lerp(feet, head, chance_.Range(0.1f, 1.1f))));
  const bool isLevel = chance_.Value() < 0.6f;
  const float angle = (isLevel ? chance_.Range(-8.0f, 8.0f) : chance_.Range(-90.0f, 90.0f)) * DegToRad;
  const Vec2 screen = Graphics::ScreenSize();
  const Vec2 way = Vec2(std::cos(angle), std::sin(angle)) * (screen.x * chance_.Range(0.25f, 0.8f));
  const float side = chance_.Value() < 0.5f ? -1.0f : 1.0f;
  std::string drawn;
  for (int i = 0; i < points; ++i) {
    // Runs from -0.5 to 0.5, so the middle one of the five points lies on the chosen spot: a
    // stroke drawn at 3 s is pressed at 3.000, passes it at 3.100 and is released at 3.200.
    const float along = static_cast<float>(i) / (points - 1) - 0.5f;
    const Vec2 share = (through + way * (along * side)) / screen;
    drawn += fmt::format("{:.3f} {} {:.3f} {:.3f}\n", time + static_cast<double>(i) * apart,
                         i == 0           ? "press"
                         : i < points - 1 ? "drag"
                                          : "release",
                         Clamp(share.x, 0.01f, 0.99f), Clamp(share.y, 0.01f, 0.99f));
  }
  return drawn;
}
