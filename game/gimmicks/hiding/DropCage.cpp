/*
 * Builds a barred cage around a person's measured body, drops it on him and binds him once it has
 * landed. Over sizes and places the cage and starts Fall, which follows him until touchdown, then
 * puts up the walls and starts Capture beside its own bounce. Capture runs over several frames in
 * which a rope may catch him or he may vanish, so it asks IsLeftToRope again after its waits. A
 * cage that lands while he is being flung through the air gives him up and may call Over for a new
 * one.
 */
#include "game/gimmicks/hiding/DropCage.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/fire/burning/RagdollBurnPanic.h"
#include "game/gimmicks/PictureEdges.h"
#include "game/levels/LevelFx.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/Face.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/held/HeldItem.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/people/shape/PersonShape.h"
#include "game/view/camera/CameraControl.h"

namespace Doduva {

COMPONENT(DropCage);

using Bola::RagdollBurnPanic;

// ---- The cage ------------------------------------------------------------------------------------

int DropCage::BarsPerSide(float length, float spacing) {
  // A side of 1.1 m with a spacing of 0.22 m gets 6 bars. There are at least 2, which also keeps
  // the division by the count minus one in BuildMesh from being by zero.
  return spacing <= 0 ? 2 : std::max(2, RoundToInt(length / spacing) + 1);
}

namespace {
const Mesh& Bar() {  // an open pipe of radius 1 and height 1
  static const Mesh pipe = [] {
    constexpr int sides = 8;
    Mesh mesh;
    for (int i = 0; i <= sides; ++i) {
      const Vec3 out = AngleAxis(-360.0f / sides * static_cast<float>(i), Up) * Right;
      for (const Vec3 end : {Zero, Up}) {
        mesh.positions.push_back(out + end);
        mesh.normals.push_back(out);
      }
      // The ninth pair of points closes the ring at the place of the first and starts no further
      // side, as its triangles would point past the end of the list.
      if (i == sides) break;
      const auto low = static_cast<std::uint32_t>(2 * i);
      mesh.triangles.insert(mesh.triangles.end(), {low, low + 1, low + 2, low + 2, low + 1, low + 3});
    }
    return mesh;
  }();
  return pipe;
}

Mat4 Placed(Vec3 at, Vec3 size) { return glm::scale(glm::translate(Mat4(1.0f), at), size); }
}  // namespace

std::shared_ptr<Mesh> DropCage::BuildMesh(Vec3 size, float barRadius, float spacing) {
  const int across = BarsPerSide(size.x, spacing), deep = BarsPerSide(size.z, spacing);
  const float halfWidth = size.x / 2, halfDepth = size.z / 2;
  auto mesh = std::make_shared<Mesh>();
  mesh->name = "DropCage";
  const auto addBars = [&](float x, float z) {
    for (const float side : {-1.0f, 1.0f})
      mesh->Append(Bar(), Placed({x * side, 0, z * side}, {barRadius, size.y, barRadius}));
  };
  // These two rows include the corners. Bars are spread evenly from edge to edge, so the real gap
  // can differ a little from the spacing asked for.
  for (int i = 0; i < across; ++i)
    addBars(LerpUnclamped(-halfWidth, halfWidth, static_cast<float>(i) / static_cast<float>(across - 1)), halfDepth);
  for (int i = 1; i < deep - 1; ++i)  // the corners stand already
    addBars(halfWidth, LerpUnclamped(-halfDepth, halfDepth, static_cast<float>(i) / static_cast<float>(deep - 1)));

  const float rail = std::max(2.4f * barRadius, 0.05f);
  const auto addBox = [&](Vec3 at, Vec3 box) { mesh->Append(*Mesh::Cube(), Placed(at, box)); };
  for (const float y : {rail / 2, size.y - rail / 2}) {
    for (const float side : {-1.0f, 1.0f}) {
      addBox({0, y, halfDepth * side}, {size.x + rail, rail, rail});
      addBox({halfWidth * side, y, 0}, {rail, rail, size.z + rail});
    }
  }
  // The roof plate is half as thick as a rail, and its top is level with that of the upper rails.
  addBox({0, size.y - rail / 4, 0}, {size.x, rail / 2, size.z});
  return mesh;
}

// The new object becomes a child of the level, and Capture relies on that when it passes its
// parent on to a second cage.
DropCage& DropCage::Over(Person& thief, const DropCageSettings& settings, SceneObject& level) {
  constexpr float aboveFloor = 0.5f, floorReach = 6;  // m
  auto& object = *new SceneObject("DropCage_" + thief.Owner().Name(), &level);
  auto& cage = object.Add<DropCage>();
  cage.target_ = &thief;
  cage.settings_ = settings;
  // Collected once, here: colliders that he gains or switches on later count neither for the size
  // nor for the place of the cage.
  for (Collider* collider : thief.Owner().AllInChildren<Collider>())
    if (collider->IsActiveAndEnabled() && !collider->IsTrigger()) cage.bodyColliders_.emplace_back(collider);

  const Bounds body = cage.BodyBounds();
  const Camera* camera = Camera::Main();
  const Quat square = AngleAxis(camera ? YawOf(camera->Owner().Forward()) : 0, Up);  // to the view
  cage.groundY_ = FloorProbe::TryMeasureFloorY(body.center + Up * aboveFloor, floorReach).value_or(level.Position().y);
  // The body is turned back by the cage's yaw before it is measured, so that width and depth are
  // those along the cage's own sides.
  const Vec3 extent = body.Moved(glm::mat4_cast(Inverse(square))).Size();
  const auto side = [&](float length, float least, float most) {
    // A body 1 m wide with a margin of 0.3 m gets a cage of 1.6 m. If the largest size is set
    // below the smallest, the smallest wins, which keeps the range valid.
    return Clamp(length + 2 * settings.cageMargin, least, std::max(least, most));
  };
  cage.size_ = Vec3(side(extent.x, settings.cageMinSize.x, settings.cageMaxSize.x),
                    std::max(settings.cageMinHeight, body.Max().y - cage.groundY_ + settings.cageHeadroom),
                    side(extent.z, settings.cageMinSize.y, settings.cageMaxSize.y));
  object.SetPose({body.center.x, cage.groundY_, body.center.z}, square);
  auto& shown = object.Add<MeshRenderer>();
  shown.mesh = BuildMesh(cage.size_, settings.cageBarRadius, settings.cageBarSpacing);
  shown.SetMaterial(settings.cageMaterial ? settings.cageMaterial : Assets::Load<Material>("Materials/Props/CageBars"));
  cage.Start(cage.Fall());
  return cage;
}

// ---- It falls ------------------------------------------------------------------------------------

Bounds DropCage::BodyBounds() const {
  std::optional<Bounds> all;
  for (const Ref<Collider>& collider : bodyColliders_) {
    // Colliders may be destroyed while the cage falls; the rest still give a box.
    if (!collider) continue;
    if (all)
      all->Include(collider->WorldBounds());
    else
      all = collider->WorldBounds();
  }
  return all.value_or(Bounds{target_ ? target_->Owner().Position() : Owner().Position()});
}

// Climbs in steps of 0.5 m, at most 20 m, until the point is behind the camera or 5% above the
// picture's upper edge. The cage stands on its origin, so it is its underside that is tested.
// Without a camera it starts at the least drop height.
float DropCage::StartHeight() const {
  constexpr float step = 0.5f, topEdge = 1.05f;
  constexpr int steps = 40;
  Vec3 at = Owner().Position() + Up * settings_.cageMinDropHeight;
  const Camera* camera = Camera::Main();
  for (int i = 0; camera && i < steps; ++i, at.y += step)
    if (const Vec3 seen = camera->WorldToViewport(at); seen.z <= 0 || seen.y > topEdge) break;
  return at.y;
}

Routine DropCage::Fall() {
  const auto put = [this](float y) { Owner().SetPosition({Owner().Position().x, y, Owner().Position().z}); };
  const float from = StartHeight(), begun = Time::Now();
  // The position is set before the height is tested, so the last pass puts the cage exactly on the
  // floor and over him.
  for (float y = from;;) {
    const Vec3 over = BodyBounds().center;  // wherever he runs
    Owner().SetPosition({over.x, y, over.z});
    if (y <= groundY_) break;
    co_await NextFrame();
    const float t = Time::Now() - begun;
    // Worked out from the whole time fallen, so the frame rate doesn't change the fall: 4 m at 30
    // m/s² take about 0.52 s. The lower limit on gravity makes sure that it lands at all.
    y = std::max(groundY_, from - 0.5f * std::max(settings_.cageGravity, 0.1f) * t * t);
  }
  landed_ = true;
  CloseIn();
  const float landedAt = Time::Now();
  // Read before Capture starts, since that may bind him itself.
  const bool wasBound = target_ && target_->IsBound();
  const std::string who = TargetName();
  if (auto* view = CameraControl::Instance(); view && settings_.captureShakeStrength > 0)
    view->ShakeForGimmick(settings_.captureShakeStrength, settings_.captureShakeSeconds);
  LevelFx::SpawnOnGround(settings_.cageLandFx.get(), Owner().Position());
  Start(Capture());
  Log::Info(fmt::format("[DropCage] 着地 {} 先に拘束済み={} 大騒ぎ={} 落下 {:.2f}s", who, ToText(wasBound),
                        ToText(panicking_), landedAt - begun),
            this);
  const float bounce = settings_.cageBounceSeconds;
  // Half a sine wave: up to the full bounce height at half time, then down again. With a bounce
  // time of 0 the loop is skipped, and nothing is divided by it.
  for (float t = 0; t < bounce; t = Time::Now() - landedAt) {
    put(groundY_ + settings_.cageBounceHeight * std::sin(Pi * t / bounce));
    co_await NextFrame();
  }
  // The last frame of the bounce may leave it slightly above the floor.
  put(groundY_);
}

// Nobody crawls out between the bars.
void DropCage::CloseIn() {
  constexpr float thickness = 0.1f;  // m
  for (const float side : {-1.0f, 1.0f}) {
    const auto addWall = [&](Vec3 out, float away, float length) {
      PictureEdges::AddWall(Owner(), Owner().PointToWorld(out * away + Up * (size_.y / 2)),
                            Owner().DirectionToWorld(-out), {length, size_.y, thickness});
    };
    addWall(Right * side, size_.x / 2, size_.z);
    addWall(Forward * side, size_.z / 2, size_.x);
  }
}

// ---- Who is in it --------------------------------------------------------------------------------

std::string DropCage::TargetName() const { return target_ ? target_->Owner().Name() : "null"; }

// True as well once he no longer exists, so a false answer also means that target_ may be used.
bool DropCage::IsLeftToRope() const { return !target_ || target_->IsCaught(); }

bool DropCage::IsFlying() const {
  constexpr float fast = 1.5f;  // m/s
  return !IsLeftToRope() && target_->controller && !target_->controller->IsAnimDrivenPreBind() &&
         Length(target_->shape.AverageVelocity()) > fast;
}

Routine DropCage::Capture() {
  if (IsFlying()) {  // a storm has been faster: this one stays empty, and he gets another
    co_await Until([this] { return !IsFlying(); });
    // He gets a new cage with the same settings, unless a rope has caught him in the meantime or
    // he is gone.
    if (!IsLeftToRope()) Over(*target_, settings_, *Owner().Parent());
    // Letting go of him makes the next test end this routine, so only the new cage can bind him.
    target_ = nullptr;
  }
  if (IsLeftToRope()) co_return;
  if (StartPanic()) {
    panicking_ = true;
    const float landedAt = Time::Now();
    co_await Until(
        [this, landedAt] { return IsLeftToRope() || Time::Now() >= landedAt + settings_.capturePanicSeconds; });
    panicking_ = false;
    Log::Info(fmt::format("[DropCage] 捕縛 {} 途中で拘束={} 大騒ぎ継続={} 着地から {:.2f}s", TargetName(),
                          ToText(target_ && target_->IsCaught()),
                          ToText(settings_.keepPanicAfterCapture && !IsLeftToRope()), Time::Now() - landedAt),
              this);
    // If he was caught during the panic, the routine goes on for now: the panic still has to be
    // cleared below.
    if (!target_) co_return;
  }
  auto* panic = target_->Owner().Get<RagdollBurnPanic>();
  // The panic outlasts the capture only if it is still playing and no rope has him.
  const bool keeps = settings_.keepPanicAfterCapture && panic && panic->IsPlaying() && !IsLeftToRope();
  if (keeps)
    panic->SetKeepAfterBound(true);
  else if (panic)
    panic->Clear();
  if (IsLeftToRope()) co_return;
  // In the pose of this frame he would stand there for good.
  if (auto* feelings = target_->Owner().Get<Emotion::EnemyEmotionController>()) feelings->ShutdownNow();
  co_await NextFrame();
  if (IsLeftToRope()) co_return;
  target_->MarkBoundExternally();
  target_->Hold(*this, Bola::BodyHold::Hidden());  // storms and blasts don't take him out through the bars
  auto* life = target_->Owner().Get<RagdollFaceExpression>();
  if (!keeps || !settings_.holdCaptureFace || !life) co_return;
  if (const auto pose = Face::CaptureFacePose(life->face.get(), settings_.captureFace, settings_.captureLidOpenDeg))
    life->HoldPose(*pose);
}

// False if he doesn't panic, and then Capture goes on to bind him without the wait.
bool DropCage::StartPanic() {
  constexpr float forGood = 600;  // s
  if (!settings_.capturePanicElement || settings_.capturePanicSeconds <= 0) return false;
  if (settings_.dropRoleToPanic) DropRole();
  // A panic that is to be kept has to run far longer than the wait in Capture, which lasts
  // capturePanicSeconds either way.
  const float seconds = settings_.keepPanicAfterCapture ? forGood : settings_.capturePanicSeconds;
  return target_->Owner().GetOrAdd<RagdollBurnPanic>().Play(settings_.capturePanicElement, seconds,
                                                            Bola::ElementReactionApplier::ClaimFieldEventId());
}

void DropCage::DropRole() {
  auto* walker = target_->Owner().Get<ActiveRagdoll::RagdollWalker>();
  // A walker with enough poses to include the stomp pose keeps his role. Items are let go only
  // after the role has really been dropped.
  if (!walker || walker->PoseCount() > RagdollBurnPanic::StompPoseIndex || !walker->DropRoleBeforeReaction()) return;
  for (Bola::HeldItem* item : target_->Owner().AllInChildren<Bola::HeldItem>()) item->ReleaseNow();
}

}  // namespace Doduva
