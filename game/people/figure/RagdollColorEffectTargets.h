// Tells which material slots of a person are body, skin or eyelids, by the names of their materials. Eyes are never
// listed: they keep their colours under every effect.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Component;
class Material;
class Renderer;
class SceneObject;
}  // namespace Engine

namespace Doduva {
class Level;
class LevelTable;
}  // namespace Doduva

namespace Doduva::ActiveRagdoll {

class RagdollColorEffectTargets {
 public:
  using Names = std::vector<std::string>;
  static const Names SkinMaterialNames;
  static const Names EyelidMaterialNames;

  enum class Part : int { Body = 0, Skin = 1, Eyelid = 2 };
  // Of renderers that are switched off with their objects.
  enum class InactivePolicy : int { Exclude = 0, EyelidsOnly = 1, Include = 2 };

  struct SlotTarget {
    Ref<Renderer> renderer;
    int slot;  // −1: all of it
    std::shared_ptr<Material> material;
    Part part;
  };
  // At and below the component's object, but not at or below excludedRoot, which may be null.
  static std::vector<SlotTarget> CollectSlots(const Component* context, const SceneObject* excludedRoot,
                                              InactivePolicy policy);
  static std::vector<Renderer*> CollectEyelidRenderers(const Component* context, const Names* materialNames = nullptr,
                                                       bool requireEnabled = false);

  // As it is now: an override, else the material's own.
  static Color ShownColor(const Renderer& renderer, int slot, std::string_view property, Color otherwise);

  static std::string_view CleanMaterialName(std::string_view name);  // without " (Instance)"
  static std::string_view BaseMaterialName(std::string_view name);   // and without ".001"
  static bool MatchesMaterialName(std::string_view name, const Names& expected, bool allowDotVariant);
  static bool IsEyelidMaterial(std::string_view name) { return MatchesMaterialName(name, EyelidMaterialNames, true); }
  static bool IsEyeMaterial(std::string_view name);
  static bool IsGradientSkin(std::string_view name);
  static bool IsCalledSkin(std::string_view name);  // "Tan skin"
  static bool IsSkinMaterial(std::string_view name);

  static bool IsEyelidNode(const Renderer* renderer);
  static bool IsEyelidRenderer(const Renderer* renderer, const Names* materialNames = nullptr);
  static bool IsEyeballRenderer(const Renderer* renderer, std::string_view materialName);

  // Whether eyelids take part in what colours the body: by the key EyelidColorParity.
  static bool ResolveFeatureOn(const Level* level, const LevelTable* table);
  static bool ResolveFeatureOn(const Component* context);
};

}  // namespace Doduva::ActiveRagdoll
