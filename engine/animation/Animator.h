// Moves a skeleton of scene objects by clips, as its controller says.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"

namespace Engine {

// States, transitions and parameters as data. A controller may replace named clips of another one.
class AnimatorController : public Asset {
 public:
  enum class Kind : int { Bool, Float };
  enum class Compare : int { Is, IsNot, Above, Below };

  struct Parameter {
    std::string name;
    Kind kind = Kind::Float;
    float value = 0;  // at the start; a bool is 0 or 1
    FIELDS(name, kind, value)
  };
  struct Condition {
    std::string parameter;
    Compare compare = Compare::Is;
    float value = 1;
    FIELDS(parameter, compare, value)
  };
  struct Transition {
    std::string to;
    std::vector<Condition> conditions;  // all must hold
    bool atEnd = false;                 // only when the clip has run out once
    bool keepsPhase = false;            // begins as far into its clip as the present state has come
    float seconds = 0.15f;              // cross-fade
    FIELDS(to, conditions, atEnd, keepsPhase, seconds)
  };
  struct State {
    std::string name;
    std::string slot;  // the clip's name, by which another controller replaces it; its own name unless set
    std::shared_ptr<Clip> clip;
    std::vector<std::shared_ptr<Clip>> blend;  // instead of one clip: mixed
    std::string blendIndex;                    // by a float parameter that lies between two indices, or
    std::string blendWeights;                  // by one weight each: parameters of this prefix and the index
    std::string rate;                          // float parameter that multiplies the playback speed
    float speed = 1;
    std::vector<Transition> transitions;
    FIELDS(name, slot, clip, blend, blendIndex, blendWeights, rate, speed, transitions)
  };

  std::vector<Parameter> parameters;
  std::vector<State> states;                           // the first one is where it starts
  std::vector<Transition> fromAny;                     // from every state to another one; after the state's own
  std::shared_ptr<AnimatorController> base;            // whose states and parameters it uses,
  std::map<std::string, std::shared_ptr<Clip>> clips;  // with these clips in place of those of that slot
  std::map<std::string, std::string> rates;            // and with these parameters for their rate
  FIELDS(parameters, states, fromAny, base, clips, rates)

  const AnimatorController& Base() const { return base ? base->Base() : *this; }
  std::shared_ptr<Clip> ClipOf(const State& state) const;  // its own, or the replacement
  const std::string& RateOf(const State& state) const;
  std::shared_ptr<Clip> ClipNamed(std::string_view slot) const;  // "Walk", "Idle"; null when there is none
};

// How an object below an animator's stood before anything moved it. Copies of a moving figure take these along.
struct RestPose {
  Ref<SceneObject> bone;
  Vec3 position{};
  Quat rotation;
  Vec3 scale{1, 1, 1};
  FIELDS(bone, position, rotation, scale)
};

// Writes every animated bone each frame, drawn or not, never its own object; a bone's scale only when the clip has one.
class Animator : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = -100000;  // sees the bones at rest, before any other creation callback moves them

  std::shared_ptr<AnimatorController> controller;
  float speed = 1;  // of everything, also 0
  bool updateWithPhysics = false;
  bool keepStateWhenDisabled = false;
  std::vector<RestPose> restPoses;  // made by itself
  FIELDS(controller, speed, updateWithPhysics, keepStateWhenDisabled, restPoses)

  Animator();
  ~Animator() override;

  void SetController(std::shared_ptr<AnimatorController>
                         controller);  // parameters of the same name keep their values; so does the state
  const std::shared_ptr<AnimatorController>& Controller() const { return controller; }

  const std::vector<AnimatorController::Parameter>& Parameters() const;  // answers before its first frame too
  bool HasParameter(std::string_view name) const;
  void SetFloat(std::string_view name, float value);  // one that doesn't exist is passed over
  void SetBool(std::string_view name, bool value);
  float GetFloat(std::string_view name) const;
  bool GetBool(std::string_view name) const;

  bool HasState(std::string_view name) const;
  const std::string& StateName() const;  // empty without a controller
  float NormalizedTime() const;  // counts on through loops: 2.25 is a quarter into the third; NaN without a controller
  std::vector<std::shared_ptr<Clip>> PlayingClips() const;
  void Play(std::string_view state, float normalizedTime = 0);  // at once, without a fade
  void Restart(float normalizedTime = 0);                       // the present state
  void Evaluate(float seconds = 0);                             // poses the bones now

  SceneObject* Bone(std::string_view name) const;  // below its object; a name or a path

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class AnimationSystem;
  struct Playing;
  Playing* Current() const;  // null without a controller
  Playing* Ready();
  void Advance(float seconds);
  void Pose();
  mutable std::unique_ptr<Playing> playing_;
};

// Beside an animator: told of a clip's signs by name. Signs nobody answers are harmless.
struct IClipSignReceiver {
  virtual ~IClipSignReceiver() = default;
  virtual void OnClipSign(std::string_view name) = 0;
};

}  // namespace Engine
