// Gives levels their look: sky, light, fog and glow of the scene, and the materials of their people, ground and bola.
// It stands in the main scene, beside camera and sun.
#pragma once

#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "engine/core/Component.h"
#include "engine/picture/Camera.h"
#include "game/Names.h"

namespace Engine {
class MeshRenderer;
class Renderer;
}  // namespace Engine
namespace Doduva::Bola {
class BolaLauncher;
class LineDrawer;
}  // namespace Doduva::Bola

namespace Doduva {

class Level;
class LevelLightingPreset;
class LevelLightingTable;
class VisualStyleDefinition;

class VisualStyleManager : public Component {
 public:
  using Style = std::shared_ptr<VisualStyleDefinition>;
  static constexpr float ConcreteTileMeters = 1.5f;  // of ground that one repeat of a swapped texture covers

  std::vector<Style> styles;
  int defaultStyleIndex = 2;
  Ref<Camera> targetCamera;     // the main camera unless set
  Ref<Light> directionalLight;  // the sun
  FIELDS(styles, defaultStyleIndex, targetCamera, directionalLight)

  static VisualStyleManager* Instance();  // null without one
  // Counts how often the ambient light was set. Who changes it for a while sees by it that there is nothing to put
  // back.
  static int AmbientRevision();

  void SetStyle(int index);                  // of the game; the nearest that there is
  void ApplyLevelEnvironment(Level* level);  // the level's own sky, fog and light, under the style shown so far
  void ApplyToLevel(Level* level);           // the level's own style, or the game's
  void ApplyEnvironmentStyle(const Style& style, Level* level);  // for the scene alone; costs nothing when repeated

  int StyleCount() const { return static_cast<int>(styles.size()); }
  int CurrentIndex() const { return currentIndex_; }
  Style CurrentStyle() const;                                  // the game's
  const Style& AppliedStyle() const { return appliedStyle_; }  // the level's

  static bool AreEnemiesReskinned();  // the level's style dresses people in a material of its own

  static std::shared_ptr<LevelLightingPreset> ResolveLightingPreset(const LevelLightingTable* table,
                                                                    const Level* level);
  struct Ground {
    std::shared_ptr<Material> material;
    bool worldTiled = false;  // its texture repeats by metres
  };
  static Ground ResolveGroundMaterial(const VisualStyleDefinition* style, const std::shared_ptr<Material>& original,
                                      const Level* level);
  // What lies there instead in levels with the key ConcreteFloor; null: nothing else.
  static std::shared_ptr<Material> TryResolveGroundSwap(const VisualStyleDefinition* style,
                                                        const std::shared_ptr<Material>& original, const Level* level);
  static void ApplyGroundWorldTiling(MeshRenderer* renderer, bool on);

  // The scene as it looks at this moment, with what gimmicks have made of it; to be put back as it was.
  struct Sun {
    float intensity = 1;
    Color color;
    float shadowStrength = 1;
    Quat rotation;
  };
  struct Scenery {
    SceneLook look;
    Sun sun;
    bool lightingPresetActive = false, postProcessing = false, hdr = false;
    int ambientRevision = 0;
    Ref<Level> level;
  };
  Scenery KeepScenery() const;
  void ReturnScenery(const Scenery& kept);

  VisualStyleManager();
  ~VisualStyleManager() override;
  void OnCreate() override;

 private:
  using Materials = std::vector<std::shared_ptr<Material>>;
  struct StyledRenderer {
    Ref<Renderer> renderer;
    Materials originals;
    std::vector<int> slots;  // none: all of them
  };
  struct BolaMaterials {
    std::shared_ptr<Material> rope, ropeBound, weight, previewLine;
  };

  std::shared_ptr<LevelLightingPreset> Lighting(const VisualStyleDefinition* style) const;
  void ApplySceneScope(const VisualStyleDefinition* style);
  void ApplySkybox(const VisualStyleDefinition* style, const LevelLightingPreset* preset);
  void ApplyAmbient(const VisualStyleDefinition* style, const LevelLightingPreset* preset);
  void ApplyFog(const VisualStyleDefinition* style);
  void ApplyPostProcessing(const VisualStyleDefinition* style);
  void ApplySun(const VisualStyleDefinition* style, const LevelLightingPreset* preset);

  // What belongs to the level (VisualStyleManagerLevel.cpp)
  void FindTargets(const Level& level);
  void FindPeople(const Level& level);
  void ApplyLevelScope(const VisualStyleDefinition* style);

  int currentIndex_ = 0;
  Style appliedStyle_;

  Sun SunNow() const;
  void SetSun(const Sun& sun);

  SceneLook initialLook_;
  Sun initialSun_;
  bool lightingPresetActive_ = false;  // the sun stands as a preset wanted it

  Ref<Level> currentLevel_;                                  // whose materials are known
  Ref<Level> envLevel_;                                      // whose sky, fog and light count
  std::optional<std::pair<Style, Ref<Level>>> environment_;  // applied last for the scene alone

  std::vector<StyledRenderer> enemies_, grounds_;
  Ref<Bola::BolaLauncher> launcher_;
  Ref<Bola::LineDrawer> drawer_;
  BolaMaterials bola_;  // the level's own
};

}  // namespace Doduva
