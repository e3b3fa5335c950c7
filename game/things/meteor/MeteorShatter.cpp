/*
 * Counts rocket bursts near a rock, draws cracks over it for the early ones and swaps it for
 * flying chunks at the last. While enabled it listens to its rockets; a burst within reach becomes
 * a hit, and a hit leads either to new cracks or to the one shattering. Cracks are walked over a
 * ball around the rock's middle and hung on the rock as child lines, so they move and vanish with
 * it. Cracks and chunks draw from one random stream, so an added, dropped or reordered draw
 * changes all that follow.
 */
#include "game/things/meteor/MeteorShatter.h"

#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"
#include "game/things/meteor/MeteorChunk.h"

namespace Doduva::Bola {

COMPONENT(MeteorShatter);

namespace {
// Any direction that isn't along this one.
Vec3 Beside(Vec3 direction) { return std::abs(direction.y) < 0.9f ? Up : Right; }
}  // namespace

void MeteorShatter::OnEnable() {
  for (const auto& rocket : rockets)
    if (rocket) rocket->Exploded().Add(this, &MeteorShatter::HandleExploded);
}
void MeteorShatter::OnDisable() {
  for (const auto& rocket : rockets)
    if (rocket) rocket->Exploded().Remove(this);
}

// The middle of what is seen, since the rock's origin may lie elsewhere in its mesh. Inactive
// renderers count too, so a hidden rock still has a middle.
Vec3 MeteorShatter::MeteorCenter() const {
  const SceneObject& rock = meteor ? *meteor : Owner();
  const auto* seen = meteor ? rock.InChildren<MeshRenderer>(Search::IncludeInactive) : nullptr;
  return seen ? seen->WorldBounds().center : rock.Position();
}

// The direction runs from the middle out to the burst, so the cracks start on the side that faces
// it. A burst exactly at the middle counts as one from above.
void MeteorShatter::HandleExploded(Vec3 point) {
  if (shattered_ || !meteor) return;
  const Vec3 center = MeteorCenter();
  if (Distance(point, center) <= hitRadius) RegisterHit(center, DirectionOr(point - center, Up));
}

// Needs a meteor. With hitsToShatter at 3, hits 1 and 2 add cracks and hit 3 shatters; at 1 or
// less the first hit does.
void MeteorShatter::RegisterHit(Vec3 center, Vec3 impactDirection) {
  if (shattered_) return;
  if (++hits_ < hitsToShatter)
    AddCracks(center, impactDirection);
  else
    Shatter(center);
}

// ---- Cracks --------------------------------------------------------------------------------------

int MeteorShatter::CracksForHit(const std::vector<int>& table, int hit) {
  // The clamp below needs at least one entry, as its upper bound may not lie under its lower one.
  if (table.empty()) return 3;
  // With {3, 4}, hit 1 gives 3 and hit 2 gives 4, as does hit 5. A hit below 1 counts as the
  // first, and a negative entry as 0.
  return std::max(table[std::clamp<std::size_t>(static_cast<std::size_t>(std::max(hit, 1)), 1, table.size()) - 1], 0);
}

std::vector<Vec3> MeteorShatter::CrackPath(const Crack& crack, RandomStream* random) {
  const float step = std::max(crack.segment, 0.01f);
  // A length of 1.6 in segments of 0.3 gives 5 steps, thus 6 points. There is at least one step,
  // so a line has two ends.
  const int count = std::max(static_cast<int>(std::nearbyint(std::max(crack.length, step) / step)), 1);
  const float height = std::max(crack.radius, 0.01f) * (1 + std::max(crack.lift, 0.0f));
  // Makes a way lie flat on the ball at this normal. One that runs along the normal has no flat
  // part, so any sideways direction stands in for it.
  const auto along = [](Vec3 way, Vec3 normal) {
    const Vec3 level = ProjectOnPlane(way, normal);
    return Normalize(LengthSquared(level) > 1e-6f ? level : Cross(normal, Beside(normal)));
  };
  Vec3 normal = DirectionOr(crack.impactDirection, Up);
  Vec3 way = along(crack.tangent, normal);
  std::vector<Vec3> points{crack.center + normal * height};
  for (int i = 0; i < count; ++i) {
    const float turn = random ? (2 * static_cast<float>(random->Double()) - 1) * crack.jitterDeg : 0;
    way = AngleAxis(turn, normal) * way;
    // Steps straight ahead, then pulls the point back to the fixed height along the ray from the
    // middle. Without that the crack would drift off the ball as it goes.
    normal = Normalize(points.back() + way * step - crack.center);
    way = along(way, normal);
    points.push_back(crack.center + normal * height);
  }
  return points;
}

void MeteorShatter::AddCracks(Vec3 center, Vec3 impactDirection) {
  // Runs before the new lines are added, so only older cracks widen: those of hit 1 go from 0.14
  // to 0.196 m at hit 2.
  for (const auto& line : crackLines_)
    if (line) line->width *= widenPerHit;

  const int count = CracksForHit(cracksPerHit, hits_);
  const Vec3 side = Normalize(Cross(impactDirection, Beside(impactDirection)));
  for (int i = 0; i < count; ++i) {
    // Spreads the cracks evenly around the impact and shifts each by up to 20 degrees either way:
    // three start near 0, 120 and 240.
    const float fan = static_cast<float>(i) * 360 / static_cast<float>(count) + 40 * Value() - 20;
    const float length = crackLength * (0.7f + 0.6f * Value());
    std::vector<Vec3> points = CrackPath({.center = center,
                                          .radius = std::max(meteorRadius, 0.1f),
                                          .impactDirection = impactDirection,
                                          .tangent = AngleAxis(fan, impactDirection) * side,
                                          .length = length,
                                          .segment = crackSegment,
                                          .jitterDeg = crackJitterDeg,
                                          .lift = surfaceLift},
                                         &random_);
    if (crackDarkMaterial) crackLines_.emplace_back(&BuildLine("Crack_Dark", points, crackWidth, crackDarkMaterial));
    if (!crackGlowMaterial) continue;
    // Lifts the glow by another hundredth of the radius, so that it isn't hidden in the dark line:
    // at 1.5 m, from 1.56 to 1.575 m. The dark line already has its own points by now.
    for (Vec3& point : points) point = center + (point - center) * ((surfaceLift + 1.01f) / (surfaceLift + 1));
    BuildLine("Crack_Glow", points, glowWidth, crackGlowMaterial);
  }
}

LineRenderer& MeteorShatter::BuildLine(const char* name, const std::vector<Vec3>& worldPoints, float width,
                                       const std::shared_ptr<Material>& material) const {
  auto& line = (new SceneObject(name, meteor.get()))->Add<LineRenderer>();
  // The points are in the rock's space, so the cracks stay on it however it moves or turns.
  line.worldSpace = false;
  line.width = width;
  line.widthCurve = Curve::Linear(0, 1, 1, 0.35f);
  line.cornerVertices = line.capVertices = 2;
  line.castShadows = line.receiveShadows = false;
  line.SetMaterial(material);
  for (const Vec3 point : worldPoints) line.points.push_back(meteor->PointToLocal(point));
  return line;
}

// ---- To pieces -----------------------------------------------------------------------------------

void MeteorShatter::Shatter(Vec3 center) {
  shattered_ = true;
  // Hides the crack lines as well, being the rock's children. The caller took the middle
  // beforehand.
  meteor->SetActive(false);
  crackLines_.clear();
  ShowShatter(center);
  for (int i = 0; !chunkPrefabs.empty() && i < chunkCount; ++i) ThrowChunk(i, center);
}

void MeteorShatter::ShowShatter(Vec3 center) const {
  if (SceneObject* effect = LevelFx::Spawn(shatterFxPrefab.get(), center)) LevelFx::Resize(*effect, shatterFxScale);
  if (shatterSe) SeManager::Instance().Play(shatterSe, shatterSeVolume, 1);
}

// The order of the draws decides what a seed looks like.
void MeteorShatter::ThrowChunk(int index, Vec3 center) {
  const SceneObject* prefab = chunkPrefabs[static_cast<std::size_t>(index) % chunkPrefabs.size()].get();
  // An empty place in the list yields no chunk and draws nothing from the stream.
  if (!prefab) return;
  const Vec3 out = RandomDirection();
  const Vec3 at = center + out * (0.6f * Value());
  const Vec3 turn = RandomDirection() * 180.0f;
  SceneObject& chunk =
      Instantiate(*prefab, at, Euler(turn.x, turn.y, turn.z), LevelFx::Root() ? LevelFx::Root() : &Owner());
  chunk.SetName(fmt::format("MeteorChunk_{}", index));

  const float size = LerpUnclamped(chunkSizeMin, chunkSizeMax, Value());
  const auto* look = chunk.InChildren<MeshRenderer>();
  const Vec3 sides = look && look->mesh ? look->mesh->bounds.Size() : One;
  // Scales the longest side to the wanted size: a mesh of 2 by 1 by 1 m at size 1.2 gets 0.6.
  // Without a mesh the size itself is the scale.
  chunk.SetLocalScale(size / std::max({sides.x, sides.y, sides.z, 0.001f}));
  if (chunkMaterial)
    for (Renderer* part : chunk.AllInChildren<Renderer>()) part->SetMaterial(chunkMaterial);

  const float speed = LerpUnclamped(chunkSpeedMin, chunkSpeedMax, Value());
  const Vec3 axis = RandomDirection();
  chunk.Add<MeteorChunk>().Init({.velocity = out * speed + Up * chunkUpSpeed,
                                 .spinAxis = axis,
                                 .spinDegPerSec = 90 + 270 * Value(),
                                 .groundY = groundY,
                                 .radius = 0.45f * size,
                                 .lifetime = chunkLifetime});
}

Vec3 MeteorShatter::RandomDirection() {
  // Separate declarations fix the order of the three draws; as arguments of one call they could
  // come in any order.
  const float x = 2 * Value() - 1, y = 2 * Value() - 1, z = 2 * Value() - 1;
  return DirectionOr({x, y, z}, Up);
}

}  // namespace Doduva::Bola
