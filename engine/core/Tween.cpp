/*
 * Keeps the running tweens in one list, which TweenList::Move walks once a frame. The makers wrap
 * a setter, and mostly a getter too, into a function of the eased share; Begin stores it under a
 * new id, and the Tween handed back holds just that id. Killing only marks an entry as ended. Move
 * takes marked entries out after its loop, so callbacks may kill or begin tweens while the list is
 * being walked.
 */
#include "engine/core/Tween.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Scheduler.h"
#include "engine/core/TweenList.h"
#include "engine/core/World.h"

namespace Engine {

float Eased(Ease ease, float t) {
  const float rest = 1 - t;
  switch (ease) {
    case Ease::Linear:
      return t;
    case Ease::InQuad:
      return t * t;
    case Ease::OutQuad:
      return 1 - rest * rest;
    case Ease::InOutQuad:
      return t < 0.5f ? 2 * t * t : 1 - 2 * rest * rest;
    case Ease::OutCubic:
      return 1 - rest * rest * rest;
    case Ease::OutBack:
      // Overshoots before it settles: at t = 0.58 rest is 0.42 and the result about 1.1. Whatever
      // mixes with this share must not clamp it to 1.
      return 1 + rest * rest * (1.70158f - 2.70158f * rest);
    case Ease::InOutSine:
      return 0.5f - 0.5f * std::cos(Pi * t);
  }
  return t;
}

namespace {
struct Running {
  int id;
  Ref<Object> target;
  // Tells a tween begun without a target from one whose target has gone; the Ref is empty in both
  // cases.
  bool hasTarget;
  TweenSettings settings;
  std::function<void(float share)> apply;  // eased
  double time = 0;
  bool ended = false;

  // Adds the time, turns it into a loop and a share of that loop, and applies the eased share. A
  // target that has gone ends the tween without calling settings.ended; while the target is aside
  // no time is added, so the motion later goes on from where it stood.
  void Move(float seconds) {
    if (hasTarget && !target) ended = true;
    if (ended || target.IsAside()) return;
    time += seconds;
    const double passed = time - settings.delay;
    if (passed < 0) return;
    // Without a length, a counted tween has all its loops behind it at once: the division is
    // avoided and the end value is set in the first move after the delay.
    const double loops = settings.seconds > 0 ? passed / settings.seconds : settings.loops;
    const bool isOver = settings.loops >= 0 && loops >= settings.loops;
    // With 3 loops of 0.3 s and 0.75 s passed, loops is 2.5, loop 2 and share 0.5. Once over, the
    // last loop is taken with share 1, so 2 loops back and forth finish at 1 - 1 = 0, where they
    // began.
    const double loop = isOver ? std::max(settings.loops - 1, 0) : std::floor(loops);
    const auto share = static_cast<float>(isOver ? 1.0 : loops - loop);
    const bool backwards = settings.backAndForth && std::fmod(loop, 2) == 1;
    apply(Eased(settings.ease, backwards ? 1 - share : share));
    // The function just applied may have killed this tween; then settings.ended must not be
    // called.
    if (!isOver || ended) return;
    // Marked before the callback, so that IsRunning is already false inside it and a throw there
    // can't make the tween end twice.
    ended = true;
    if (settings.ended) settings.ended();
  }
};

// Held by pointer because a callback may begin a tween and make the vector grow: the Running being
// moved must stay where it is.
std::vector<std::unique_ptr<Running>>& All() {
  static auto& tweens = *new std::vector<std::unique_ptr<Running>>;
  return tweens;
}

int Begin(Object* target, TweenSettings settings, std::function<void(float)> apply) {
  // Ids start at 1, so a default Tween with id 0 matches no entry.
  static int last = 0;
  All().push_back(
      std::make_unique<Running>(Running{++last, target, target != nullptr, std::move(settings), std::move(apply)}));
  return last;
}

// The value is read when the motion begins, after its delay.
template <class T, class Mix>
std::function<void(float)> From(SceneObject& target, T (SceneObject::*read)() const, void (SceneObject::*write)(T),
                                Mix mix) {
  // Holds a plain reference to the target, so the tween must be begun with that same object as its
  // target: Move then stops calling this once the object is gone. The start value is kept and
  // every share is mixed from it, so rounding doesn't pile up.
  return [&target, read, write, mix, start = std::optional<T>()](float share) mutable {
    if (!start) start = (target.*read)();
    (target.*write)(mix(*start, share));
  };
}

// Swings of equal length, each a little smaller, every second one to the other side.
float PunchAt(float share, int vibrato, float elasticity) {
  // With 10 swings, share 0.25 gives at 2.5 and swing 2: size 1 - 2/10 = 0.8, at its peak. Share
  // 0.35 falls in swing 3, an odd one, and gives 0.7 times the elasticity to the other side.
  const float swings = static_cast<float>(std::max(vibrato, 1)), at = Clamp01(share) * swings;
  const float swing = std::min(std::floor(at), swings - 1);
  const float side = std::fmod(swing, 2.0f) == 1 ? -Clamp01(elasticity) : 1.0f;
  // A plain 0 at the end, since the sine of a rounded Pi isn't quite 0.
  return share >= 1 ? 0 : side * (1 - swing / swings) * std::sin(Pi * (at - swing));
}
}  // namespace

void TweenList::Move() {
  auto& tweens = All();
  const Clock& clock = TheClock();
  for (std::size_t i = 0, count = tweens.size(); i < count; ++i) {  // those begun meanwhile wait for the next frame
    Running& tween = *tweens[i];
    // A throw from the applied function is logged and leaves the tween in the list, so it is moved
    // again in the next frame.
    World::Guarded(tween.target.get(), [&] { tween.Move(tween.settings.realTime ? clock.realDelta : clock.delta); });
  }
  std::erase_if(tweens, [](const auto& tween) { return tween->ended; });
}
void TweenList::Clear() { All().clear(); }

bool Tween::IsRunning() const {
  return std::any_of(All().begin(), All().end(), [&](const auto& tween) { return tween->id == id_ && !tween->ended; });
}
void Tween::Kill() {
  for (auto& tween : All())
    if (tween->id == id_) tween->ended = true;
}
void Tween::KillAll(const Object* target) {
  // Asking hasTarget first spares the tweens begun without a target when null is passed.
  for (auto& tween : All())
    if (tween->hasTarget && tween->target == target) tween->ended = true;
}

Tween Tween::Value(Object* target, float from, float to, std::function<void(float)> set, TweenSettings settings) {
  return Tween(Begin(target, std::move(settings),
                     [=, set = std::move(set)](float share) { set(LerpUnclamped(from, to, share)); }));
}
Tween Tween::LocalMove(SceneObject& target, Vec3 to, TweenSettings settings) {
  const auto mix = [to](Vec3 from, float share) { return LerpUnclamped(from, to, share); };
  return Tween(Begin(&target, std::move(settings),
                     From<Vec3>(target, &SceneObject::LocalPosition, &SceneObject::SetLocalPosition, mix)));
}
Tween Tween::LocalScale(SceneObject& target, Vec3 to, TweenSettings settings) {
  const auto mix = [to](Vec3 from, float share) { return LerpUnclamped(from, to, share); };
  return Tween(Begin(&target, std::move(settings),
                     From<Vec3>(target, &SceneObject::LocalScale, &SceneObject::SetLocalScale, mix)));
}
Tween Tween::LocalRotate(SceneObject& target, Quat to, TweenSettings settings) {
  const auto mix = [to](Quat from, float share) { return SlerpUnclamped(from, to, share); };
  return Tween(Begin(&target, std::move(settings),
                     From<Quat>(target, &SceneObject::LocalRotation, &SceneObject::SetLocalRotation, mix)));
}
Tween Tween::PunchRotation(SceneObject& target, Vec3 degrees, float seconds, int vibrato, float elasticity,
                           bool realTime) {
  const auto mix = [=](Quat from, float share) { return from * Euler(degrees * PunchAt(share, vibrato, elasticity)); };
  // Linear, because PunchAt shapes the motion itself; the default ease would crowd the first
  // swings together and draw out the last.
  return Tween(Begin(&target, {.seconds = seconds, .ease = Ease::Linear, .realTime = realTime},
                     From<Quat>(target, &SceneObject::LocalRotation, &SceneObject::SetLocalRotation, mix)));
}
Tween Tween::PunchScale(SceneObject& target, Vec3 by, float seconds, int vibrato, float elasticity, bool realTime) {
  const auto mix = [=](Vec3 from, float share) { return from + by * PunchAt(share, vibrato, elasticity); };
  return Tween(Begin(&target, {.seconds = seconds, .ease = Ease::Linear, .realTime = realTime},
                     From<Vec3>(target, &SceneObject::LocalScale, &SceneObject::SetLocalScale, mix)));
}

}  // namespace Engine
