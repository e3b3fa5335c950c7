/*
 * Keeps a mouth from vanishing in a head or in what is worn in its place, in one of two ways that
 * Init picks by the arm. Arm A collects the triangles round the mouth once, in the face's space;
 * each late frame then takes back the last push, measures how deep the mouth lies and pushes it
 * out along +z. The other arm copies the mouth's materials once and sets their depth by the face's
 * scale each late frame. There surface_ stays empty, which ends the late frame before any push.
 */
#include "game/people/face/lips/MouthFit.h"

#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/Face.h"
#include "game/people/head/RagdollHeadFood.h"

namespace Doduva {

ASSET(MouthFitTuning);
COMPONENT(MouthFit);

void MouthFit::ApplyIfOn(Bola::RagdollBindable& person) {
  const FeatureArm arm = ResolveArm(&person);
  auto* face = arm == FeatureArm::None ? nullptr : person.Owner().InChildren<Face>(Search::IncludeInactive);
  if (!face || !face->Mouth() || !face->Mouth()->mesh) return;
  if (auto tuning = Assets::Load<MouthFitTuning>("MouthFitTuning"))
    person.Owner().GetOrAdd<MouthFit>().Init(*face, arm, std::move(tuning));
}

void MouthFit::Init(Face& face, FeatureArm arm, std::shared_ptr<const MouthFitTuning> tuning) {
  face_ = &face;
  tuning_ = std::move(tuning);
  if (arm == FeatureArm::A)
    FindSurface();
  else
    CopyMaterials();
}

void MouthFit::CopyMaterials() {
  for (auto& material : face_->Mouth()->materials) {
    if (!material) continue;
    // A copy, so that whoever shares the material keeps the old depth.
    material = material->Copy();
    nearer_.emplace_back(material, material->depthOffset);
  }
  DrawNearer();
}

// Heads swell when a rope startles them.
void MouthFit::DrawNearer() const {
  // Counted from the usual offset each time, so nothing piles up: a face of twice the size gets
  // 0.08 instead of 0.04.
  for (const auto& [material, usual] : nearer_)
    material->depthOffset = usual + tuning_->viewBiasPer100 * std::abs(face_->Owner().Scale().y);
}

// ---- What is round it ----------------------------------------------------------------------------

void MouthFit::FindSurface() {
  const SceneObject& face = face_->Owner();
  const Mat4 toFace = face.WorldToLocal();
  const Vec3 around = face.PointToLocal(face_->Mouth()->Owner().Position());
  for (auto* skin : Owner().AllInChildren<SkinnedMeshRenderer>()) {
    // What lies below the face is left out, so that parts of the face don't count as hiding its
    // own mouth.
    if (!skin->mesh || !skin->IsVisible() || skin->Owner().IsBelow(face)) continue;
    Mesh posed;
    skin->Bake(posed);
    AddSurface(posed, toFace * skin->Owner().LocalToWorld(), around);
  }
  const auto* head = Owner().Get<ActiveRagdoll::RagdollHeadFood>();
  if (const SceneObject* item = head ? head->SpawnedFood() : nullptr)
    for (auto* part : item->AllInChildren<MeshRenderer>())
      if (part->mesh) AddSurface(*part->mesh, toFace * part->Owner().LocalToWorld(), around);
}

void MouthFit::AddSurface(const Mesh& mesh, const Mat4& toFace, Vec3 around) {
  std::vector<Vec3> points;
  for (const Vec3 point : mesh.positions) points.emplace_back(toFace * Vec4(point, 1));
  const float radius = tuning_->skinRadiusPer100;
  for (std::size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
    const Triangle t{points[mesh.triangles[i]], points[mesh.triangles[i + 1]], points[mesh.triangles[i + 2]]};
    const Vec3 low = glm::min(t.a, glm::min(t.b, t.c)), high = glm::max(t.a, glm::max(t.b, t.c));
    // Boxes are compared, not exact shapes, so a few triangles too many may stay. There is no
    // limit to the front here, because DepthOf applies its reach.
    if (low.x < around.x + radius && high.x > around.x - radius && low.y < around.y + radius &&
        high.y > around.y - radius && high.z > around.z - tuning_->maxPushPer100)
      surface_.push_back(t);
  }
}

float MouthFit::DepthOf(Vec3 point, const std::vector<Triangle>& surface, float reach) {
  float depth = 0;
  for (const Triangle& t : surface) {
    const auto side = [&](Vec3 from, Vec3 to) {
      return (to.x - from.x) * (point.y - from.y) - (to.y - from.y) * (point.x - from.x);
    };
    // Twice the signed areas that the point forms with each edge, seen along z. Equal signs mean
    // it lies within the triangle, whichever way that winds; divided by their sum they weigh the
    // corners' z.
    const float a = side(t.b, t.c), b = side(t.c, t.a), c = side(t.a, t.b), all = a + b + c;
    const bool isBefore = (a >= 0 && b >= 0 && c >= 0) || (a <= 0 && b <= 0 && c <= 0);
    if (!isBefore || std::abs(all) < 1e-12f) continue;
    const float ahead = (a * t.a.z + b * t.b.z + c * t.c.z) / all - point.z;
    // The farthest surface within reach counts: with a reach of 0.15, surfaces 0.02, 0.05 and 0.2
    // ahead give 0.05.
    if (ahead <= reach) depth = std::max(depth, ahead);
  }
  return depth;
}

// ---- Out, and back ---------------------------------------------------------------------------------

float MouthFit::MeasureDepth() const {
  constexpr std::size_t most = 48;  // points of the mouth
  const SceneObject &face = face_->Owner(), &mouth = face_->Mouth()->Owner();
  const Mesh& mesh = *face_->Mouth()->mesh;
  float depth = 0;
  // The step keeps it to 48 points at most: of 100 points it takes every third, 34 in all.
  for (std::size_t i = 0; i < mesh.positions.size(); i += mesh.positions.size() / most + 1) {
    Vec3 point = mesh.positions[i];
    for (std::size_t s = 0; s < std::min(mesh.blendShapes.size(), shapes_.size()); ++s)
      if (shapes_[s] != 0) point += mesh.blendShapes[s].moves[i] * (shapes_[s] * 0.01f);
    depth = std::max(depth, DepthOf(face.PointToLocal(mouth.PointToWorld(point)), surface_, tuning_->rayLengthPer100));
  }
  return depth;
}

// Unless somebody has moved it meanwhile.
void MouthFit::TakeBack() {
  if (!std::exchange(isPushed_, false) || !face_ || !face_->Mouth()) return;
  SceneObject& mouth = face_->Mouth()->Owner();
  if (SamePoint(mouth.LocalPosition(), pushedTo_)) mouth.SetLocalPosition(pushedTo_ - Forward * push_);
}

void MouthFit::OnLateFrame() {
  if (!face_ || !face_->Mouth()) return;
  DrawNearer();
  if (surface_.empty()) return;
  // Has to come before place_ is compared and the depth measured, or the push would count as part
  // of the mouth's own place.
  TakeBack();
  const auto& shown = *face_->Mouth();
  SceneObject& mouth = shown.Owner();
  // Measuring is costly, so it waits for a new expression or place. place_ starts as NaN, which
  // equals nothing, so the first time always measures.
  if (shapes_ != shown.blendWeights || place_ != mouth.LocalPosition()) {
    shapes_ = shown.blendWeights;
    place_ = mouth.LocalPosition();
    depth_ = MeasureDepth();
  }
  const float goal = depth_ > 0 ? std::min(depth_ + tuning_->marginPer100, tuning_->maxPushPer100) : 0;
  // Out at once, back slowly: a push of 0.023 m that is no longer needed is gone after 0.115 s at
  // 0.2 m/s.
  push_ = std::max(goal, push_ - tuning_->releasePer100PerSec * Time::Delta());
  if (push_ <= 0) return;
  pushedTo_ = mouth.LocalPosition() + Forward * push_;
  mouth.SetLocalPosition(pushedTo_);
  isPushed_ = true;
}

}  // namespace Doduva
