// What other subsystems do around a flying and a bound bola. Whoever does it puts itself in once, when the program
// loads; what nobody does stays undone.
//
//   static const bool hooked = [] { return BolaViewHooks::Get().missed = &EmotionPerceptionHub::NotifyBolaMissed, true; }();
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Engine {
class AudioClip;
class Component;
class SceneObject;
}  // namespace Engine

namespace Doduva::Bola {

class BindCluster;
class BolaElementDefinition;
class BolaView;
class BolaWindLookProfile;
class IBindable;
class WindWeightOrbView;

enum class ElementReaction : int { Zap, Burn, WaterJet, Wind, Ice };

struct BolaViewHooks {
  // ---- game/presentation ----
  std::function<void(const std::shared_ptr<AudioClip>& clip, float volume, float pitch)> playSound;
  std::function<void(float scale, float seconds, float rampIn, float rampOut)> slowDown;  // real seconds
  std::function<void()> shakeOnHit;

  // ---- game/faces: people see the bola ----
  std::function<void(BolaView& bola, Vec3 from, Vec3 to)> swept;  // past them, in one physics step
  std::function<void(BolaView& bola, Vec3 position)> missed;

  // ---- game/elements: special bolas alone ----
  std::function<bool(const Component& context, BolaElementKind kind)> isInsulated;  // nothing happens in this level
  struct Bind {
    bool single = false;                // nobody else was bound by the throw
    int shotId = 0;
    std::optional<Vec3> clusterCenter;  // of ice on a bundle
    BindCluster* cluster = nullptr;     // of wind on a bundle
  };
  // Gives the person what it reacts with. It begins when every IElementBindReceiver on it is told, right after.
  std::function<void(IBindable& person, ElementReaction reaction, const Bind& bind)> attachReaction;
  std::function<void(const BolaElementDefinition& element, SceneObject& effect, float scale)> lightBindEffect;
  std::function<void(SceneObject& effect)> lightEffect;  // lamps on a flying weight, by the brightness of the level
  std::function<WindWeightOrbView*(SceneObject& bola, const std::shared_ptr<BolaWindLookProfile>& look)> makeWindOrbs;  // null: it has none
  std::function<void(BolaView& bola, Vec3 from, Vec3 to)> elementSwept;
  std::function<void(BolaView& bola, Vec3 point)> elementBound;
  std::function<void(BolaView& bola, Vec3 position)> elementLanded;

  static BolaViewHooks& Get();

  template <class... Wanted, class... Given>
  static void Tell(const std::function<void(Wanted...)>& hook, Given&&... given) {
    if (hook) hook(std::forward<Given>(given)...);
  }
};

}  // namespace Doduva::Bola
