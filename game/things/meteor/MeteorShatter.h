// Rockets that burst at a meteor crack it, more with each hit, until the last one breaks it to pieces. The same seed
// and the same hits give the same cracks and the same pieces.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Random.h"
#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/things/explosive/FireworkRocket.h"

namespace Engine {
class AudioClip;
class LineRenderer;
class Material;
}  // namespace Engine

namespace Doduva::Bola {

class MeteorShatter : public Component {
 public:
  static constexpr bool Single = true;

  Ref<SceneObject> meteor;
  float meteorRadius = 1.5f;                 // m
  std::vector<Ref<FireworkRocket>> rockets;  // whose bursts count,
  float hitRadius = 4.5f;                    // so near to its middle, m
  int hitsToShatter = 3;
  std::vector<int> cracksPerHit{3, 4};                             // the last one for all further hits
  float crackLength = 1.6f;                                        // m
  float crackSegment = 0.3f;                                       // m
  float crackJitterDeg = 35;                                       // that it turns at most from one segment to the next
  float crackWidth = 0.14f, glowWidth = 0.06f;                     // m: a dark line with a glowing core
  float surfaceLift = 0.04f;                                       // share of the radius that they lie above the rock
  float widenPerHit = 1.4f;                                        // factor for the older ones
  std::shared_ptr<Material> crackDarkMaterial, crackGlowMaterial;  // none: no such lines
  std::vector<Ref<SceneObject>> chunkPrefabs;                      // in turn
  std::shared_ptr<Material> chunkMaterial;                         // none: as they are
  int chunkCount = 10;
  float chunkSizeMin = 0.9f, chunkSizeMax = 1.4f;  // m, their longest side
  float chunkSpeedMin = 3, chunkSpeedMax = 6;      // m/s outward
  float chunkUpSpeed = 2;                          // m/s
  float chunkLifetime = 5;                         // s
  float groundY = 0;                               // m
  Ref<SceneObject> shatterFxPrefab;
  float shatterFxScale = 3;
  std::shared_ptr<AudioClip> shatterSe;
  float shatterSeVolume = 1;
  int seed = 20260914;
  FIELDS(meteor, meteorRadius, rockets, hitRadius, hitsToShatter, cracksPerHit, crackLength, crackSegment,
         crackJitterDeg, crackWidth, glowWidth, surfaceLift, widenPerHit, crackDarkMaterial, crackGlowMaterial,
         chunkPrefabs, chunkMaterial, chunkCount, chunkSizeMin, chunkSizeMax, chunkSpeedMin, chunkSpeedMax,
         chunkUpSpeed, chunkLifetime, groundY, shatterFxPrefab, shatterFxScale, shatterSe, shatterSeVolume, seed)

  int Hits() const { return hits_; }
  bool Shattered() const { return shattered_; }
  int CrackCount() const { return static_cast<int>(crackLines_.size()); }
  Vec3 MeteorCenter() const;
  void RegisterHit(Vec3 center, Vec3 impactDirection);

  static int CracksForHit(const std::vector<int>& table, int hit);  // from 1 on

  // One crack's way over a ball. It begins where it was hit; jitter is none without a generator.
  struct Crack {
    Vec3 center{};
    float radius = 1;  // m
    Vec3 impactDirection{0, 1, 0}, tangent{1, 0, 0};
    float length = 1, segment = 0.3f;  // m
    float jitterDeg = 0, lift = 0;
  };
  static std::vector<Vec3> CrackPath(const Crack& crack, RandomStream* random);

  void OnCreate() override { random_ = RandomStream(static_cast<std::uint64_t>(seed)); }
  void OnEnable() override;
  void OnDisable() override;

 private:
  void HandleExploded(Vec3 point);
  void AddCracks(Vec3 center, Vec3 impactDirection);
  LineRenderer& BuildLine(const char* name, const std::vector<Vec3>& worldPoints, float width,
                          const std::shared_ptr<Material>& material) const;
  void Shatter(Vec3 center);
  void ShowShatter(Vec3 center) const;
  void ThrowChunk(int index, Vec3 center);
  Vec3 RandomDirection();
  float Value() { return static_cast<float>(random_.Double()); }  // [0, 1)

  RandomStream random_{0};
  std::vector<Ref<LineRenderer>> crackLines_;  // the dark ones
  int hits_ = 0;
  bool shattered_ = false;
};

}  // namespace Doduva::Bola
