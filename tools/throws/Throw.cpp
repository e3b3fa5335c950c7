/*
 * Plays a level frame by frame with a scripted stroke, measures how rope and people behave and can
 * take pictures of it. Play writes the level, seeds the random sources, draws the stroke shortly
 * before it is due and then reads the first bola after each frame. People are gathered while the
 * rope winds and watched once they have settled after the bind. PlayThrow plays once to learn the
 * frames of hit and bind and, for pictures, once more with those frames; this works only as long
 * as both runs are alike.
 */
#include "tools/throws/Throw.h"

#include <fstream>

#include "engine/app/TouchScript.h"
#include "engine/core/World.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/Renderer.h"
#include "game/flow/LevelRun.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaView.h"
#include "tools/throws/Strip.h"

using namespace Engine;
using Doduva::Bola::BolaView;
using Doduva::Bola::RagdollBindable;
using Doduva::Bola::Sim::BolaState;

namespace {

constexpr float FrameSeconds = 1.0f / 60;
constexpr float StrokeAt = 0.7f, LastHit = 5;      // s of the run
constexpr float Settled = 3, End = 13, Later = 5;  // s after the bind
constexpr int BindFrames = 3;                      // in which the rope passes from the throw to the body

// The stream closes at the end of the statement, so the file is complete before the level is
// loaded from it.
void Write(const std::string& file, const std::string& text) { std::ofstream(file) << text; }

// Somebody in the picture, drawn through anywhere from the ankles to the eyes.
std::string DrawStroke(Slant slant, RandomStream& chance) {
  std::vector<RagdollBindable*> people;
  FindAll(people);
  std::erase_if(people, [](RagdollBindable* person) { return person->Owner().Name() == "Far"; });
  // Needs at least one person besides "Far", which MakeLevel provides.
  auto body = people[static_cast<std::size_t>(chance.Below(static_cast<int>(people.size())))]->GetHitSurface();
  const Vec3 through = Camera::Main()->WorldToScreen(body.AxisPointAt(body.height * chance.Range(0.1f, 0.9f)));

  const float degrees = slant == Slant::Level     ? chance.Range(-5.0f, 5.0f)
                        : slant == Slant::Slanted ? chance.Range(20.0f, 55.0f) * (chance.Value() < 0.5f ? -1.0f : 1.0f)
                                                  : chance.Range(75.0f, 105.0f);
  const Vec2 screen = Graphics::ScreenSize();
  const Vec2 way =
      Vec2(std::cos(degrees * DegToRad), std::sin(degrees * DegToRad)) * (screen.x * chance.Range(0.35f, 0.8f));
  const float before = chance.Range(0.4f, 0.6f) * (chance.Value() < 0.5f ? -1.0f : 1.0f);  // drawn from either end
  std::string touches;
  constexpr int Points = 7;
  for (int i = 0; i < Points; ++i) {
    // Runs from one end over the chosen point, at i = 3, to the other end, then becomes a share of
    // the screen. The clamp below keeps touches on the screen, so a stroke near the edge may bend
    // there.
    const Vec2 share = (Vec2(through) + way * (before * (1 - 2 * static_cast<float>(i) / (Points - 1)))) / screen;
    const char* what = i == 0 ? "press" : i < Points - 1 ? "drag" : "release";
    touches += fmt::format("{:.2f} {} {:.3f} {:.3f}\n", StrokeAt + static_cast<float>(i) * 0.05f, what,
                           Clamp(share.x, 0.01f, 0.99f), Clamp(share.y, 0.01f, 0.99f));
  }
  return touches;
}

// Follows one person through the scene by reference, so it must not outlive the world that holds
// them.
class BoundPerson {
 public:
  explicit BoundPerson(RagdollBindable& person) : person_(person) {}

  void Watch() {
    // Height is dropped, so sinking to the floor doesn't count as moving.
    const Vec3 place = person_.ClusterCenterOfMass() * Vec3(1, 0, 1);
    const Quat pose = person_.ClusterAnchorBody()->Rotation();
    // The first call sets the start and so measures nothing.
    if (!start_) {
      start_ = place;
      pose_ = pose;
    }
    const Quat turn = pose * Inverse(pose_);
    // Adds up the turn about y since the last call, so two full spins make 720 and swings to and
    // fro cancel out. The remainder is needed because a quaternion and its negative are the same
    // turn: w = -1 would give 360 degrees, which becomes 0.
    turn_ += std::remainder(2 * std::atan2(turn.y, turn.w), 2 * Pi) * RadToDeg;  // as seen from above
    pose_ = pose;
    turned = std::max(turned, std::abs(turn_));
    moved = std::max(moved, Distance(place, *start_));
  }
  Vec3 Place() const { return person_.ClusterCenterOfMass(); }
  const SceneObject& Hips() const { return person_.ClusterAnchorBody()->Owner(); }
  // An axis y over 0.8 means less than about 37 degrees from upright. Without an axis y is 0, and
  // the person doesn't count as standing.
  bool Stands() { return Axis().y > 0.8f && person_.ClusterAnchorBody()->Position().y > 0.55f * person_.BindScale(); }

  float moved = 0, turned = 0;

 private:
  Vec3 Axis() {
    const auto body = person_.TryGetClusterBodyAxis();
    return body ? body->axis : Zero;
  }

  RagdollBindable& person_;
  std::optional<Vec3> start_;
  Quat pose_;
  float turn_ = 0;  // degrees
};

// The two ends of the rope, taken as its first and last drawn point.
struct Weights {
  Vec3 a, b;
  explicit Weights(const BolaView& bola)
      : a(bola.RopePointWorld(0)),
        b(bola.RopePointWorld(static_cast<int>(bola.Owner().Get<LineRenderer>()->points.size()) - 1)) {}
  float StepFrom(const Weights& before) const { return std::max(Distance(a, before.a), Distance(b, before.b)); }
  // Seen from the body, its own fall doesn't count as a step of the weights.
  Weights SeenFrom(const SceneObject& body) const {
    Weights seen = *this;
    seen.a = body.PointToLocal(a);
    seen.b = body.PointToLocal(b);
    return seen;
  }
};

Outcome Play(int number, const std::string& folder, std::span<const int> pictures, Vec3 hitPlace) {
  RandomStream chance(static_cast<std::uint64_t>(number));
  Outcome outcome;
  // Postures change with each number and slants after every six, so 18 numbers in a row cover all
  // pairs: 8 gives Cower and Slanted.
  outcome.posture = static_cast<Posture>(number % static_cast<int>(Posture::Count));
  outcome.slant = static_cast<Slant>(number / static_cast<int>(Posture::Count) % static_cast<int>(Slant::Count));
  const std::string name = fmt::format("{}/{:03}", folder, number), level = name + ".json";
  Write(level, MakeLevel(outcome.posture, chance));

  World::Reset();
  // The engine's own chance is seeded too, or the second run for the pictures would differ from
  // the first.
  Random::Seed(static_cast<std::uint64_t>(number));
  Random::SetClockSeed(static_cast<std::uint64_t>(number));
  Doduva::LevelRun::PlayLevel(level);

  Strip strip;
  TouchScript touches;
  std::optional<Weights> before, beforeOnBody;
  std::vector<BoundPerson> bound;
  float boundAt = Infinity;
  const auto middleOfBound = [&] {
    Vec3 sum{};
    for (const BoundPerson& person : bound) sum += person.Place() / static_cast<float>(bound.size());
    return sum;
  };

  for (int frame = 0;; ++frame) {
    const float time = static_cast<float>(frame) * FrameSeconds;
    // Until the bind boundAt is infinite, so the first test can't hold and the second ends a miss
    // after 5 s.
    if (time >= boundAt + End || (time > LastHit && boundAt == Infinity)) break;
    // Frame 39, three frames before the press, so that the stroke aims at where people have walked
    // by then.
    if (frame == RoundToInt((StrokeAt - 0.05f) / FrameSeconds)) {
      const std::string drawn = DrawStroke(outcome.slant, chance);
      Write(name + ".txt", drawn);
      touches = TouchScript(drawn);
    }
    touches.Feed(time);
    World::Frame(FrameSeconds);

    std::vector<BolaView*> bolas;
    FindAll(bolas);
    if (bolas.empty() || !bolas[0]->Sim()) continue;
    const BolaView& bola = *bolas[0];
    const Weights now(bola);
    const BolaState state = bola.Sim()->State();
    const bool isWinding = state == BolaState::Wrapping || state == BolaState::Settle;

    if (state == BolaState::Bound && boundAt == Infinity) {
      boundAt = time;
      outcome.boundFrame = frame;
    } else if (isWinding) {
      // 0 can stand for "no hit yet", as the stroke begins only at 0.7 s.
      if (outcome.hitFrame == 0) outcome.hitFrame = frame;
      if (bound.empty())
        for (const auto& member : bola.BoundMembers())
          if (auto* person = dynamic_cast<RagdollBindable*>(member.get())) bound.emplace_back(*person);
      if (frame == outcome.hitFrame) outcome.hitPlace = middleOfBound();
      if (before) outcome.hitStep = std::max(outcome.hitStep, now.StepFrom(*before));
    }
    before = now;
    if (!bound.empty()) {
      const Weights onBody = now.SeenFrom(bound[0].Hips());
      // The winding frames before the bind have already filled beforeOnBody. Only the frame of the
      // bind and the two after it count.
      if (boundAt < Infinity && frame < outcome.boundFrame + BindFrames)
        outcome.bindStep = std::max(outcome.bindStep, onBody.StepFrom(*beforeOnBody));
      beforeOnBody = onBody;
    }
    // Before the hit nobody is bound yet, so the picture is centred on the place known from the
    // first run.
    if (std::find(pictures.begin(), pictures.end(), frame) != pictures.end())
      strip.Add(bound.empty() ? hitPlace : middleOfBound());
    if (time >= boundAt + Settled)
      for (BoundPerson& person : bound) person.Watch();
  }

  if (boundAt < Infinity) outcome.bound = static_cast<int>(bound.size());
  for (BoundPerson& person : bound) {
    outcome.moved = std::max(outcome.moved, person.moved);
    outcome.turned = std::max(outcome.turned, person.turned);
    outcome.standing += boundAt < Infinity && person.Stands();
  }
  strip.Save(name + ".png");
  outcome.wasPlayed = true;
  return outcome;
}

}  // namespace

Outcome PlayThrow(int number, const std::string& folder, bool withStrip) {
  const Outcome outcome = Play(number, folder, {}, {});
  const int hit = outcome.hitFrame, bound = outcome.boundFrame;
  // A throw that never binds gets no strip, as its frames would mean nothing.
  if (withStrip && bound > 0) {  // played again, for pictures take long
    const int later = bound + RoundToInt(Later / FrameSeconds);
    Play(number, folder, std::array{hit - 1, hit + 2, hit + 4, hit + 6, hit + 9, bound - 1, bound, later},
         outcome.hitPlace);
  }
  return outcome;
}
