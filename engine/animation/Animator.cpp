/*
 * Plays the states of a controller on the bones below an object, fading from one state to the
 * next. Advance moves the running states on in time, gathers the signs passed and begins a
 * transition that is due; Pose then mixes the clips of all running states into the skeleton. Both
 * go through Ready and Current, which load a changed controller and look up bones and clips only
 * when needed. AnimationSystem does this for the enabled animators and tells the signs after its
 * loop, from a list that all animators share.
 */
#include "engine/animation/Animator.h"

#include "engine/animation/Skeleton.h"
#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/core/World.h"

namespace Engine {
namespace {

// Begin drops the oldest run when a further one would exceed this.
constexpr std::size_t MostAtOnce = 4;  // states that fade into one another

// Signs are told when all poses stand: whoever hears them may do anything to the scene.
struct PassedSign {
  Ref<Animator> animator;
  std::string name;
};
PerRun<std::vector<PassedSign>> passedSigns;

void TellSigns() {
  if (passedSigns->empty()) return;
  // The list is emptied before anyone is told, so a receiver that calls Evaluate adds to a new
  // list and doesn't disturb this loop.
  for (const PassedSign& sign : std::exchange(*passedSigns, {})) {
    if (!sign.animator) continue;
    // Collected before the first call, because a receiver may remove others; each is tested again
    // right before its turn.
    std::vector<Ref<IClipSignReceiver>> receivers;
    for (IClipSignReceiver* receiver : sign.animator->Owner().GetAll<IClipSignReceiver>())
      receivers.emplace_back(receiver);
    for (const Ref<IClipSignReceiver>& receiver : receivers)
      if (receiver) World::Guarded(dynamic_cast<Object*>(receiver.get()), [&] { receiver->OnClipSign(sign.name); });
  }
}

}  // namespace

// The controller's names turned into indices, so that a frame needs few searches by name. The data
// pointers lead into the controller held here and are renewed together with it in Take.
struct Animator::Playing {
  struct Way {  // to another state
    const AnimatorController::Transition* data = nullptr;
    // In the order of data->conditions. An unknown name gives −1, which Holds reads as the value
    // 0.
    std::vector<int> parameters;  // of its conditions
  };
  struct State {
    const AnimatorController::State* data = nullptr;
    std::vector<std::shared_ptr<Clip>> clips;
    // With −1, Value returns its fallback: 0 for the index, 1 for the rate.
    int index = -1, rate = -1;  // parameters, as are the next ones
    std::vector<int> weights;   // for a blend by weights
    std::vector<Way> ways;
    std::vector<int> numbers;  // of the clips in the skeleton; −1 for none
    // As Blend has left them
    std::vector<float> shares;         // of the clips
    std::vector<std::size_t> playing;  // those that have a share
    std::size_t strongest = 0;         // of the clips
    float length = 1;                  // s
    // Starts at −1, which no count of changes equals, so the first Blend does its work.
    int blendedAt = -1;                // change of the parameters
  };
  struct Run {
    int state = 0;
    // Not wrapped: 2.25 is a quarter of the way through the third round.
    double rounds = 0;  // time in lengths of the state
    float fadeSeconds = 0, faded = 0;
    // A run without a fade is fully present from the start, and the division by zero is never
    // reached.
    float Presence() const { return faded >= fadeSeconds ? 1 : SmoothStep01(faded / fadeSeconds); }
  };

  std::shared_ptr<AnimatorController> controller;
  std::vector<AnimatorController::Parameter> parameters;
  int changes = 0;  // of their values
  std::vector<State> states;
  std::vector<Way> fromAny;
  std::vector<Run> runs;  // the last one is the present state, those before it are fading out
  Skeleton skeleton;
  // Ready builds the skeleton when the first is false and numbers the clips when either is.
  bool knowsBones = false, knowsClips = false;  // the skeleton does

  void Take(std::shared_ptr<AnimatorController> next);
  int StateNamed(std::string_view name) const;
  int ParameterNamed(std::string_view name) const;
  float Value(int parameter, float fallback = 0) const {
    return parameter < 0 ? fallback : parameters[static_cast<std::size_t>(parameter)].value;
  }
  std::vector<Way> WaysOf(const std::vector<AnimatorController::Transition>& transitions) const;
  void Blend(State& state) const;
  void Begin(int state, double rounds, float fadeSeconds);
  const AnimatorController::Transition* Due() const;
  bool Holds(const Way& way) const;
  State& StateOf(const Run& run) { return states[static_cast<std::size_t>(run.state)]; }
  // Back to the start of the first state, or to no run at all if the controller has no states.
  void Rewind() { runs.assign(states.empty() ? 0 : 1, {}); }
};

// Changes the controller in the middle of play. Values of parameters and running states, with
// their times and fades, carry over by name; what the new controller doesn't know is lost.
void Animator::Playing::Take(std::shared_ptr<AnimatorController> next) {
  const std::vector<AnimatorController::Parameter> before = std::exchange(parameters, next->Base().parameters);
  for (AnimatorController::Parameter& parameter : parameters)
    for (const AnimatorController::Parameter& old : before)
      if (old.name == parameter.name) parameter.value = old.value;

  // Runs refer to states by index, and the same state may have another index in the new
  // controller, so the names are noted first.
  std::vector<std::pair<std::string, Run>> running;
  for (const Run& run : runs) running.emplace_back(states[static_cast<std::size_t>(run.state)].data->name, run);
  const std::shared_ptr<AnimatorController> last =
      std::exchange(controller, std::move(next));  // keeps the names until here
  states.clear();
  for (const AnimatorController::State& data : controller->Base().states) {
    State state{&data};
    state.index = ParameterNamed(data.blendIndex);
    state.rate = ParameterNamed(controller->RateOf(data));
    state.ways = WaysOf(data.transitions);
    state.clips = data.blend;
    // Gives each state at least one entry, even if it is null. Blend relies on that when it takes
    // count − 1 and the first share.
    if (state.clips.empty()) state.clips.push_back(controller->ClipOf(data));
    // One parameter for each clip, its number added to the common name: "Lean" with two clips
    // looks for "Lean0" and "Lean1".
    if (!data.blendWeights.empty())
      for (std::size_t i = 0; i < state.clips.size(); ++i)
        state.weights.push_back(ParameterNamed(fmt::format("{}{}", data.blendWeights, i)));
    Blend(state);
    states.push_back(std::move(state));
  }
  fromAny = WaysOf(controller->Base().fromAny);
  runs.clear();
  for (auto& [name, run] : running) {
    run.state = StateNamed(name);
    if (run.state >= 0) runs.push_back(run);
  }
  // The last run counts as the present state. If that state is gone, an older one that was fading
  // out would take its place, so all are dropped and play starts at the first state.
  if (!running.empty() && StateNamed(running.back().first) < 0) runs.clear();
  if (runs.empty()) Rewind();
  // The bones stay known, but the numbers of the clips belong to the old states.
  knowsClips = false;
}

int Animator::Playing::StateNamed(std::string_view name) const {
  for (std::size_t i = 0; i < states.size(); ++i)
    if (states[i].data->name == name) return static_cast<int>(i);
  return -1;
}

int Animator::Playing::ParameterNamed(std::string_view name) const {
  for (std::size_t i = 0; i < parameters.size(); ++i)
    if (parameters[i].name == name) return static_cast<int>(i);
  return -1;
}

std::vector<Animator::Playing::Way> Animator::Playing::WaysOf(
    const std::vector<AnimatorController::Transition>& transitions) const {
  std::vector<Way> ways;
  for (const AnimatorController::Transition& transition : transitions) {
    Way& way = ways.emplace_back(Way{&transition, {}});
    for (const AnimatorController::Condition& condition : transition.conditions)
      way.parameters.push_back(ParameterNamed(condition.parameter));
  }
  return ways;
}

// How much of each clip the parameters ask for; the first one alone when they ask for none.
void Animator::Playing::Blend(State& state) const {
  // Notes the present count and leaves early if no parameter has changed since the last time,
  // which makes it cheap to call before each use.
  if (std::exchange(state.blendedAt, changes) == changes) return;
  const std::size_t count = state.clips.size();
  state.shares.assign(count, 0);
  float sum = 0;
  // Without weights, the index lies between two neighbouring clips: 1.25 among three clips gives
  // shares of 0, 0.75 and 0.25. Beyond the ends, the outermost clip plays alone.
  const float index = Clamp(Value(state.index), 0.0f, static_cast<float>(count - 1));
  for (std::size_t i = 0; i < count; ++i) {
    float& share = state.shares[i];
    if (state.weights.empty())
      share = std::max(0.0f, 1 - std::abs(index - static_cast<float>(i)));
    else if (state.weights[i] >= 0)
      share = std::max(0.0f, parameters[static_cast<std::size_t>(state.weights[i])].value);
    sum += share;
  }
  if (!(sum > 0)) state.shares[0] = sum = 1;
  state.length = 0;
  state.playing.clear();
  for (std::size_t i = 0; i < count; ++i) {
    if (state.shares[i] == 0) continue;
    state.playing.push_back(i);
    // Weights needn't add up to 1: 2 and 6 become 0.25 and 0.75.
    state.shares[i] /= sum;
    // The length is the mean by shares: clips of 1 s and 2 s in equal parts give 1.5 s. All clips
    // of a state thus share one count of rounds; a missing clip counts as 1 s.
    state.length += state.shares[i] * (state.clips[i] ? state.clips[i]->length : 1);
  }
  const auto strongest = std::max_element(state.shares.begin(), state.shares.end());
  state.strongest = static_cast<std::size_t>(strongest - state.shares.begin());
}

// Makes a state the present one, on top of those that still fade.
void Animator::Playing::Begin(int state, double rounds, float fadeSeconds) {
  // Without a fade nothing older may show through. Written this way, the test also catches NaN.
  if (!(fadeSeconds > 0)) runs.clear();
  if (runs.size() == MostAtOnce) runs.erase(runs.begin());
  runs.push_back({state, rounds, fadeSeconds, 0});
}

bool Animator::Playing::Holds(const Way& way) const {
  using Compare = AnimatorController::Compare;
  // The rounds count from where the run began and aren't wrapped, so this stays open after the
  // first full round if the state plays forwards.
  if (way.data->atEnd && runs.back().rounds < 1) return false;
  const auto holds = [](float value, const AnimatorController::Condition& condition) {
    switch (condition.compare) {
      case Compare::Is:
        return value == condition.value;
      case Compare::IsNot:
        return value != condition.value;
      case Compare::Above:
        return value > condition.value;
      case Compare::Below:
        return value < condition.value;
    }
    return false;
  };
  // All conditions must hold. A transition with none is due at once, or after the first round if
  // it waits for the end.
  for (std::size_t i = 0; i < way.parameters.size(); ++i)
    if (!holds(Value(way.parameters[i]), way.data->conditions[i])) return false;
  return true;
}

// The first transition that holds wins: those of the present state in their order, then those from
// any state. Needs at least one run.
const AnimatorController::Transition* Animator::Playing::Due() const {
  const State& present = states[static_cast<std::size_t>(runs.back().state)];
  for (const Way& way : present.ways)
    if (Holds(way)) return way.data;
  // Those that lead to the present state are passed over; otherwise it would begin anew in every
  // step while the conditions hold.
  for (const Way& way : fromAny)
    if (way.data->to != present.data->name && Holds(way)) return way.data;
  return nullptr;
}

// ---- The component ---------------------------------------------------------------------------

Animator::Animator() = default;
Animator::~Animator() = default;

// Loads the controller on first use and again when another one has been set. It compares pointers,
// so changes inside the same controller go unnoticed. Without a controller the old Playing is
// kept, and setting the same controller again continues where it stopped.
Animator::Playing* Animator::Current() const {
  if (!controller) return nullptr;
  if (!playing_) playing_ = std::make_unique<Playing>();
  if (playing_->controller != controller) playing_->Take(controller);
  return playing_.get();
}

// Only notes it; the next call that needs the states takes it over.
void Animator::SetController(std::shared_ptr<AnimatorController> next) { controller = std::move(next); }

const std::vector<AnimatorController::Parameter>& Animator::Parameters() const {
  static const std::vector<AnimatorController::Parameter> none;
  const Playing* playing = Current();
  return playing ? playing->parameters : none;
}

bool Animator::HasParameter(std::string_view name) const {
  const Playing* playing = Current();
  return playing && playing->ParameterNamed(name) >= 0;
}

void Animator::SetFloat(std::string_view name, float value) {
  Playing* playing = Current();
  const int index = playing ? playing->ParameterNamed(name) : -1;
  if (index < 0) return;
  float& current = playing->parameters[static_cast<std::size_t>(index)].value;
  // Setting the same value again doesn't count as a change, so the blends needn't be worked out
  // anew.
  if (std::exchange(current, value) != value) ++playing->changes;
}

void Animator::SetBool(std::string_view name, bool value) { SetFloat(name, value ? 1.0f : 0.0f); }

float Animator::GetFloat(std::string_view name) const {
  const Playing* playing = Current();
  return playing ? playing->Value(playing->ParameterNamed(name)) : 0;
}

bool Animator::GetBool(std::string_view name) const { return GetFloat(name) != 0; }

bool Animator::HasState(std::string_view name) const {
  const Playing* playing = Current();
  return playing && playing->StateNamed(name) >= 0;
}

const std::string& Animator::StateName() const {
  static const std::string none;
  Playing* playing = Current();
  return playing && !playing->runs.empty() ? playing->StateOf(playing->runs.back()).data->name : none;
}

// Counts whole rounds too, and is NaN when nothing runs; Play takes NaN as 0.
float Animator::NormalizedTime() const {
  const Playing* playing = Current();
  return playing && !playing->runs.empty() ? static_cast<float>(playing->runs.back().rounds) : NaN;
}

std::vector<std::shared_ptr<Clip>> Animator::PlayingClips() const {
  std::vector<std::shared_ptr<Clip>> clips;
  Playing* playing = Current();
  if (!playing || playing->runs.empty()) return clips;
  Playing::State& state = playing->StateOf(playing->runs.back());
  // The parameters may have been set since the last step.
  playing->Blend(state);
  for (const std::size_t i : state.playing)
    if (state.clips[i]) clips.push_back(state.clips[i]);
  return clips;
}

// Switches at once, without a fade, and ends all other runs. An unknown name changes nothing.
void Animator::Play(std::string_view state, float normalizedTime) {
  Playing* playing = Current();
  const int index = playing ? playing->StateNamed(state) : -1;
  if (index >= 0) playing->Begin(index, std::isfinite(normalizedTime) ? normalizedTime : 0, 0);
}

// The name is copied because StateName returns a reference into data that it doesn't own.
void Animator::Restart(float normalizedTime) { Play(std::string(StateName()), normalizedTime); }

// A full turn for this animator alone, outside the system's. TellSigns also tells whatever signs
// others have left in the list.
void Animator::Evaluate(float seconds) {
  Advance(seconds);
  Pose();
  TellSigns();
}

SceneObject* Animator::Bone(std::string_view name) const {
  // Split at the last slash: for "Hips/Spine/Head", Hips is searched at any depth, then Spine must
  // be its direct child and Head a direct child of Spine.
  if (const std::size_t slash = name.rfind('/'); slash != name.npos) {
    const SceneObject* parent = Bone(name.substr(0, slash));
    return parent ? parent->Child(name.substr(slash + 1)) : nullptr;
  }
  for (const SceneObject* child : Owner().Children())
    if (SceneObject* found = child->Descendant(name)) return found;
  return nullptr;
}

// What it needs to move bones, or null when there is nothing to do.
Animator::Playing* Animator::Ready() {
  Playing* playing = Current();
  if (!playing || playing->runs.empty()) return nullptr;
  if (playing->knowsBones && playing->knowsClips) return playing;
  if (!playing->knowsBones) playing->skeleton.Build(Owner(), restPoses);
  // Numbers hold for one skeleton only, so after a new build all clips of all states are added
  // again.
  for (Playing::State& state : playing->states) {
    state.numbers.clear();
    for (const auto& clip : state.clips) state.numbers.push_back(clip ? playing->skeleton.Add(clip) : -1);
  }
  playing->knowsBones = playing->knowsClips = true;
  return playing;
}

void Animator::Advance(float seconds) {
  Playing* playing = Ready();
  if (!playing) return;
  // Scales the fades as well as the clips: at speed 0 both stand still.
  seconds *= speed;
  double before = 0;
  for (Playing::Run& run : playing->runs) {
    Playing::State& state = playing->StateOf(run);
    playing->Blend(state);
    before = run.rounds;
    // Seconds become rounds: 0.02 s in a state of 0.5 s at normal speed and rate are 0.04 rounds.
    const double rounds =
        static_cast<double>(seconds * state.data->speed * playing->Value(state.rate, 1)) / state.length;
    if (std::isfinite(rounds)) run.rounds += rounds;  // a bad rate must not stay in the bones for good
    // Backwards play still completes a fade.
    run.faded += std::abs(seconds);
  }
  // Once the present state has faded in fully, the older ones would get no share.
  if (playing->runs.back().Presence() >= 1) playing->runs.erase(playing->runs.begin(), playing->runs.end() - 1);

  const Playing::State& state = playing->StateOf(playing->runs.back());
  // Only the strongest clip of the present state gives signs, for the stretch between its rounds
  // before and after this step. The loop above ends with the last run, so before belongs to it.
  if (const int clip = state.numbers[state.strongest]; clip >= 0)
    playing->skeleton.ForSigns(clip, before, playing->runs.back().rounds, [this](const std::string& name) {
      passedSigns->push_back({this, name});
    });

  // Decided after the time has moved, and at most once a step. The new state stays at its starting
  // point until the next step.
  if (const AnimatorController::Transition* due = playing->Due())
    if (const int to = playing->StateNamed(due->to); to >= 0) {
      const double rounds = playing->runs.back().rounds;
      // With the phase kept, 3.4 rounds begin the next state at 0.4, so that steps, for example,
      // stay in time.
      playing->Begin(to, due->keepsPhase ? rounds - std::floor(rounds) : 0, due->seconds);
    }
}

void Animator::Pose() {
  Playing* playing = Ready();
  if (!playing) return;
  float left = 1;
  for (auto run = playing->runs.rbegin(); run != playing->runs.rend() && left > 0; ++run) {
    // Goes from the newest to the oldest, each taking its presence out of what is left, and the
    // oldest takes the rest. With presences of 0.25 and 0.5 above an oldest one, the shares are
    // 0.25, 0.375 and 0.375, together 1.
    const float share = run + 1 == playing->runs.rend() ? left : left * run->Presence();
    left -= share;
    Playing::State& state = playing->StateOf(*run);
    // Needed again, since Advance may just have begun this state and Pose also runs without
    // Advance.
    playing->Blend(state);
    for (const std::size_t i : state.playing)
      if (state.numbers[i] >= 0 && share * state.shares[i] > 0)
        playing->skeleton.Mix(state.numbers[i], run->rounds, share * state.shares[i]);
  }
  // On false, the next Ready builds the skeleton anew.
  playing->knowsBones = playing->skeleton.Pose();
}

// This skeleton is a temporary. The one that moves the bones is built in Ready, with the same
// restPoses.
void Animator::OnCreate() { Skeleton().Build(Owner(), restPoses); }

// ---- Its turns -------------------------------------------------------------------------------

class AnimationSystem final : public System {
 public:
  AnimationSystem() : System(0) {}
  void OnReset() override { animators.clear(); }
  void OnAnimateStep(float seconds) override {
    for (Animator* animator : animators) {
      if (!animator->updateWithPhysics || animator->IsAside()) continue;
      animator->Advance(seconds);
      animator->Pose();
    }
    // Only after the loop, because a receiver may enable or disable animators and so change the
    // list being walked.
    TellSigns();
  }
  void OnAnimate(float seconds) override {
    for (Animator* animator : animators) {
      if (animator->IsAside()) continue;
      if (!animator->updateWithPhysics) animator->Advance(seconds);
      // Those that move with physics are posed here too, at the time their last step reached.
      animator->Pose();
    }
    TellSigns();
  }

  std::vector<Animator*> animators;  // enabled ones, as they came
};
static AnimationSystem animation;

void Animator::OnEnable() { animation.animators.push_back(this); }

void Animator::OnDisable() {
  std::erase(animation.animators, this);
  // Goes back to the first state; the parameters keep their values.
  if (playing_ && !keepStateWhenDisabled) playing_->Rewind();
}

COMPONENT(Animator);

}  // namespace Engine
