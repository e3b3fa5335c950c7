/*
 * Measures the visible figure of a person and writes the result into its fitted measures. Apply
 * lays a Tape along the body, whose bones give it axes to the side, up the body and forward, and
 * passes skins, hair and head item through it. Trunk and arms are gathered as outlines in rows
 * over the height, the head as loose points to which a ball is fitted. WriteTo comes last, since
 * it fills the gaps and evaluates everything gathered. What it measured is divided by the person's
 * scale, as the settings are for scale 1.
 */
#include "game/people/shape/BodyProfileFit.h"

#include "engine/physics/Collider.h"
#include "engine/picture/Renderer.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/figure/SuitVisualRetarget.h"
#include "game/people/head/RagdollHeadFood.h"
#include "game/throw/bola/TautCoil.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollPartId;
using ActiveRagdoll::SuitVisualRetarget;

namespace {

constexpr int Rows = 16;             // over the height; as many as the surfaces have
constexpr std::size_t Enough = 500;  // vertices of a hairdo or a fruit tell its shape

enum class Limb { Trunk, Arm, Head };  // legs count as trunk

// One height of a person, in metres from the body's axis.
struct Row {
  // How far the trunk reaches forward, backward, to a side, and halfway between those.
  static constexpr std::array Ways{Vec2(0, 1), Vec2(0.7071f, 0.7071f), Vec2(1, 0), Vec2(0.7071f, -0.7071f),
                                   Vec2(0, -1)};
  // The farthest found along each way, in the order of Ways. A row that nothing of the trunk
  // crosses stays at 0, by which FillGaps knows it.
  std::array<float, 5> reach{};
  // The difference of outer and inner is the arm's thickness. An arm held out from 0.5 to 0.6
  // beside a trunk of 0.2 is laid to it as 0.2 + 0.1 = 0.3. Without an arm, armOuter is 0 and the
  // infinite armInner isn't used.
  float armOuter = 0, armInner = Infinity, armFront = 0;

  float Side() const { return reach[2]; }
  // Of the ellipse that goes round both legs: the rope is stretched from one to the other.
  float Front() const {
    const float straight = (reach[0] + reach[4]) * 0.5f, corner = (reach[1] + reach[3]) * 0.5f;
    // An ellipse with half-axes a and b reaches √((a² + b²) / 2) at 45 degrees, which is solved
    // for b here. With side 0.2 and corner 0.19 that gives about 0.18, even if the legs reach just
    // 0.12 straight ahead. The 0 guards the root where the corners are cut so far that no such
    // ellipse exists.
    const float roundCorners = std::sqrt(std::max(2 * corner * corner - Side() * Side(), 0.0f));
    return std::max(straight, roundCorners);
  }
  // With the arms laid to the body.
  float SideWithArms() const { return armOuter > Side() ? std::min(armOuter, Side() + armOuter - armInner) : Side(); }
  float FrontWithArms() const { return std::max(Front(), armFront); }
};

// Points count to the side, up the body and forward.
struct Head {
  // The first decide place and size of the ball; hair can do no more than enlarge it.
  std::vector<Vec3> points, hair;

  // The ball that has its widest place where the head has.
  struct Ball {
    // The height is that of the centre, from the base of the tape.
    float side = 0, axial = 0, front = 0, height = 0;
  };
  std::optional<Ball> Fit() const {
    float widest = 0, top = -Infinity, front = -Infinity, back = -Infinity;
    for (const Vec3 point : points) {
      widest = std::max(widest, std::abs(point.x));
      top = std::max(top, point.y);
      front = std::max(front, point.z);
      back = std::max(back, -point.z);
    }
    float heights = 0, count = 0;
    for (const Vec3 point : points) {
      // The centre lies at the mean height of the outermost points: for a head 0.1 m to the side,
      // those at 0.095 or more.
      if (std::abs(point.x) < 0.95f * widest) continue;
      heights += point.y;
      ++count;
    }
    if (count == 0 || widest < 0.01f) return std::nullopt;
    // Upward it reaches from the centre to the top, so a neck below doesn't stretch it. In depth
    // it takes half of the whole: 0.12 in front and 0.08 behind make 0.1, with the middle 0.02
    // forward, which HairCover is told.
    Ball ball{widest, top - heights / count, (front + back) * 0.5f, heights / count};
    const float cover = HairCover(ball, (front - back) * 0.5f);
    for (float* radius : {&ball.side, &ball.axial, &ball.front}) *radius *= cover;
    return ball;
  }

  // By how much a hairdo makes the ball larger. What hangs or stands off it doesn't.
  float HairCover(const Ball& ball, float forward) const {
    constexpr float Farthest = 1.7f, Crest = 0.2f;  // half as wide as that of the head; a mohawk leaves the sides bare
    std::vector<float> reaches;
    for (const Vec3 point : hair) {
      if (std::abs(point.x) < Crest * ball.side) continue;
      // Divided by the ball's radii, a distance of 1 lies on its surface and 1.2 a fifth outside.
      const float reach = Length((point - Vec3(0, ball.height, forward)) / Vec3(ball.side, ball.axial, ball.front));
      if (reach < Farthest) reaches.push_back(reach);
    }
    if (reaches.empty()) return 1;
    // The value three quarters up the sorted list counts, so a few strands that stick out don't
    // decide: of eight it is the seventh. The index stays below the size for any list that isn't
    // empty. A result under 1 is raised, as hair doesn't shrink the head.
    const auto most = reaches.begin() + static_cast<std::ptrdiff_t>(reaches.size() * 3 / 4);
    std::nth_element(reaches.begin(), most, reaches.end());
    return std::max(*most, 1.0f);
  }
};

class Tape {
 public:
  // The person must have its parts, for their bones are read without a check. The order matters:
  // the side axis is made square to the body axis, and the height is measured from the base.
  explicit Tape(const RagdollBindable& person)
      : body_(*person.controller), costume_(SuitVisualRetarget::FindBodyRetarget(&person)) {
    const Vec3 feet = (At(RagdollPartId::LeftFoot) + At(RagdollPartId::RightFoot)) * 0.5f;
    axis_ = DirectionOr(At(RagdollPartId::Head) - feet, Up);
    right_ =
        DirectionOr(ProjectOnPlane(At(RagdollPartId::RightUpperLeg) - At(RagdollPartId::LeftUpperLeg), axis_), Right);
    // The margin is added at both ends: 1.5 m from feet to head bone with 0.15 m each make a
    // height of 1.8 m.
    const float margin = person.axialMargin * person.BindScale();
    base_ = feet - axis_ * margin;
    height_ = Dot(At(RagdollPartId::Head) - base_, axis_) + margin;
    person.AddBodyShapes(parts_);
    // Starts from nothing, so that only what this tape measures counts as clothes.
    for (BodyShape& part : parts_) part.clothes = 0;
  }

  void Measure(SkinnedMeshRenderer& skin) {
    if (!skin.IsVisible() || !skin.mesh || skin.mesh->boneWeights.size() != skin.mesh->positions.size()) return;
    const Mesh& mesh = *skin.mesh;
    std::vector<Mat4> matrices;
    skin.SkinMatrices(matrices);
    std::vector<Limb> limbs;
    for (const auto& bone : skin.Bones()) limbs.push_back(LimbOf(bone.get()));
    // The weights index matrices and limbs without a check, so both must cover each bone of the
    // mesh.
    if (limbs.size() < mesh.boneNames.size() || matrices.size() < mesh.boneNames.size()) return;

    std::vector<Vec3> points(mesh.positions.size());
    std::vector<Limb> limbOf(points.size());
    for (std::size_t i = 0; i < points.size(); ++i) {
      const Mesh::BoneWeights& hold = mesh.boneWeights[i];
      // The skin is bent here as for drawing, by the weighted sum of four bone matrices, so the
      // figure is measured in the pose it has now.
      Mat4 matrix(0.0f);
      for (int k = 0; k < 4; ++k) matrix += matrices[static_cast<std::size_t>(hold.bones[k])] * hold.weights[k];
      const Vec3 point(matrix * Vec4(mesh.positions[i], 1));
      // Each vertex is compared with the shapes of the body, which is costly; one in four is
      // enough.
      if (i % 4 == 0) TakeClothes(point);
      points[i] = Own(point);
      // A vertex belongs to the limb of the bone that holds it most.
      limbOf[i] =
          limbs[static_cast<std::size_t>(hold.bones[std::max_element(hold.weights, hold.weights + 4) - hold.weights])];
      lowest_ = std::min(lowest_, points[i].y);
      highest_ = std::max(highest_, points[i].y);
      if (limbOf[i] == Limb::Head) head_.points.push_back(points[i]);
    }
    for (std::size_t i = 0; i < mesh.triangles.size(); ++i) {
      // The third corner leads back to the first, so each triangle gives three edges. Those shared
      // by two triangles are taken twice, which does no harm to largest and smallest values.
      const auto from = mesh.triangles[i], to = mesh.triangles[i % 3 == 2 ? i - 2 : i + 1];
      // An edge from one limb to another, as in the armpit, would widen either of them and is left
      // out.
      if (limbOf[from] == limbOf[to]) TakeEdge(points[from], points[to], limbOf[from]);
      if (i % 3 == 0) TakeMiddle({points[from], points[to], points[mesh.triangles[i + 2]]});
    }
  }

  void MeasureHair(const MeshRenderer& hair) { AddPoints(hair, head_.hair); }

  // A fruit or a bomb in place of the head. What stands out of it, a stalk or a fuse, is no part of it.
  void MeasureHeadItem(const MeshRenderer& item) {
    constexpr std::size_t Slices = 12;
    constexpr float Thin = 0.3f;  // of its width
    std::vector<Vec3> points;
    AddPoints(item, points);
    if (points.empty()) return;
    const auto isLower = [](Vec3 a, Vec3 b) { return a.y < b.y; };
    const auto [bottom, top] = std::minmax_element(points.begin(), points.end(), isLower);
    // The lower limit keeps an item without height from dividing by zero.
    const float low = bottom->y, size = std::max(top->y - low, 1e-4f);
    std::array<Bounds, Slices> slices;
    std::array<bool, Slices> isUsed{};
    const auto sliceOf = [&](Vec3 point) {
      // The topmost point would fall into slice 12 and is put into 11, the last.
      return std::min(static_cast<std::size_t>((point.y - low) / size * Slices), Slices - 1);
    };
    for (const Vec3 point : points) {
      const std::size_t i = sliceOf(point);
      if (std::exchange(isUsed[i], true))
        slices[i].Include(point);
      else
        slices[i] = {point, Zero};
    }
    // The narrower way counts, so something flat like a leaf is thin however broad it is.
    const auto widthOf = [](const Bounds& slice) { return std::min(slice.extents.x, slice.extents.z); };
    float widest = 0;
    for (const Bounds& slice : slices) widest = std::max(widest, widthOf(slice));
    // If the widest slice measures 0.1, a stalk of 0.01 lies under the limit of 0.03 and is
    // dropped.
    for (const Vec3 point : points)
      if (widthOf(slices[sliceOf(point)]) >= Thin * widest) head_.points.push_back(point);
  }

  // The limits start crossed over, and only Measure moves them: hair or a head item alone leave
  // the tape empty.
  bool IsEmpty() const { return lowest_ > highest_; }

  void WriteTo(RagdollBindable& person) {
    const float size = 1 / person.BindScale();
    // Must come before the curves are made, which would otherwise dip to 0 in rows without skin.
    FillGaps();
    const auto curveOf = [&](float (Row::*radiusOf)() const) {
      std::array<float, Rows> shares, radii;
      for (std::size_t i = 0; i < Rows; ++i) {
        // The first row lies at 0 and the last at exactly 1, rising strictly as MakeLinearCurve
        // needs.
        shares[i] = static_cast<float>(i) / (Rows - 1);
        radii[i] = (rows_[i].*radiusOf)() * size;
      }
      return RagdollBindable::MakeLinearCurve(shares, radii);
    };
    person.fittedSideRadiusCurve = curveOf(&Row::Side);
    person.fittedFrontRadiusCurve = curveOf(&Row::Front);
    person.armSideRadiusCurve = curveOf(&Row::SideWithArms);
    person.armFrontRadiusCurve = curveOf(&Row::FrontWithArms);
    person.fittedWrapRadius = 0;
    // One number for the whole body has to fit round its widest row, arms included.
    for (const Row& row : rows_) person.fittedWrapRadius = std::max(person.fittedWrapRadius, row.SideWithArms() * size);
    person.fittedFallbackHeight = (highest_ - lowest_) * size;
    person.fittedTopExtend = 0;
    const float hips = Dot((At(RagdollPartId::LeftUpperLeg) + At(RagdollPartId::RightUpperLeg)) * 0.5f - base_, axis_);
    // Hips at 0.9 and a hem at 0.4 make a drop of 0.5. Without cloth between the legs, HemBelow
    // returns the hips and the drop is 0.
    person.fittedLoopDrop = (hips - HemBelow(hips)) * size;
    person.fittedClothes.clear();
    for (const ActiveRagdoll::RagdollPart& part : body_.Parts()) {
      const auto shape =
          std::ranges::find(parts_, part.body.get(), [](const BodyShape& its) { return its.collider->Body(); });
      // One entry for each part, even without a shape, because ClothesOn looks them up by the
      // number of the part.
      person.fittedClothes.push_back(shape == parts_.end() ? 0 : shape->clothes * size);  // some have no collider
    }

    const auto ball = head_.Fit();
    person.fittedSphereHead = ball.has_value() || person.sphereHead;
    if (person.sphereHead) {  // as the level has it
      // These are settings for scale 1 already, so they are copied undivided.
      person.fittedSphereHeadRadius = person.sphereHeadRadius;
      person.fittedSphereHeadAxialRadius = person.sphereHeadAxialRadius;
      person.fittedSphereHeadFrontRadius = person.sphereHeadFrontRadius;
      person.fittedSphereHeadCenterOffset = person.sphereHeadCenterOffset;
    } else if (ball) {
      person.fittedSphereHeadRadius = ball->side * size;
      person.fittedSphereHeadAxialRadius = ball->axial * size;
      person.fittedSphereHeadFrontRadius = ball->front * size;
      // The ball's height counts from the base of the tape, but the offset is wanted from the
      // head's bone.
      person.fittedSphereHeadCenterOffset = (ball->height - Dot(At(RagdollPartId::Head) - base_, axis_)) * size;
    }
    person.fittedProfileValid = person.armProfileValid = true;
  }

 private:
  const SceneObject* Bone(RagdollPartId part) const { return body_.Part(part)->physBone.get(); }
  Vec3 At(RagdollPartId part) const { return Bone(part)->Position(); }

  // Also of the bones of a costume.
  Limb LimbOf(const SceneObject* bone) const {
    // A missing bone belongs to nothing here and so counts as trunk.
    const auto belongsTo = [&](RagdollPartId part) {
      const SceneObject* worn = costume_ ? costume_->FindSuitBoneFor(Bone(part)) : nullptr;
      return bone && (bone->IsBelow(*Bone(part)) || (worn && bone->IsBelow(*worn)));
    };
    if (belongsTo(RagdollPartId::Head)) return Limb::Head;
    return belongsTo(RagdollPartId::LeftUpperArm) || belongsTo(RagdollPartId::RightUpperArm) ? Limb::Arm : Limb::Trunk;
  }

  Vec3 Own(Vec3 world) const {
    const Vec3 offset = world - base_;
    return {Dot(offset, right_), Dot(offset, axis_), Dot(offset, Cross(right_, axis_))};
  }

  void AddPoints(const MeshRenderer& worn, std::vector<Vec3>& into) const {
    if (!worn.IsVisible() || !worn.mesh) return;
    const std::vector<Vec3>& points = worn.mesh->positions;
    // A hairdo of 2600 vertices is read in steps of 5, which gives 520; below 1000 each one is
    // taken.
    const std::size_t stride = std::max<std::size_t>(points.size() / Enough, 1);
    for (std::size_t i = 0; i < points.size(); i += stride) into.push_back(Own(worn.Owner().PointToWorld(points[i])));
  }

  // How far a place on them stands off the body below.
  void TakeClothes(Vec3 world) {
    BodyShape* nearest = nullptr;
    float distance = Infinity;
    for (BodyShape& part : parts_) {
      // If even the ball round a shape is no nearer than the best so far, the exact and dearer
      // distance can be spared.
      if (Distance(world, part.centre) - part.radius >= distance) continue;
      if (const float its = Distance(world, part.ClosestTo(world)); its < distance) nearest = &part, distance = its;
    }
    // Each place counts for the nearest part alone, and the farthest place decides: a hem 0.2 m
    // off a shin gives that shin 0.2.
    if (nearest) nearest->clothes = std::max(nearest->clothes, distance);
  }

  // From which height to which a triangle lies across the middle between left and right.
  void TakeMiddle(const std::array<Vec3, 3>& corners) {
    Vec2 span(Infinity, -Infinity);
    for (std::size_t k = 0; k < corners.size(); ++k) {
      const Vec3 from = corners[k], to = corners[(k + 1) % corners.size()];
      if ((from.x < 0) == (to.x < 0)) continue;
      // Where the edge has x = 0: from −0.1 at height 0.8 to 0.3 at height 0.4 that is a quarter
      // of the way, at 0.7. The divisor can't be 0, as the ends lie on different sides.
      const float height = Lerp(from.y, to.y, from.x / (from.x - to.x));
      span = {std::min(span.x, height), std::max(span.y, height)};
    }
    if (span.x <= span.y) middle_.push_back(span);
  }

  // Where the lowest cloth ends that hangs down between the legs. Wide trousers that touch at the ankles are none.
  float HemBelow(float hips) {
    constexpr float Gap = 0.02f;  // m
    // From the highest upper end down, so that the first gap ends the search: nothing that follows
    // can reach higher.
    std::sort(middle_.begin(), middle_.end(), [](Vec2 a, Vec2 b) { return a.y > b.y; });
    float hem = hips;
    for (const Vec2 span : middle_) {
      // With hips at 0.9, spans of 0.85 to 0.95 and 0.6 to 0.86 lower the hem to 0.6. One of 0.1
      // to 0.15 at the ankles lies beyond the gap and is ignored.
      if (span.y < hem - Gap) break;
      hem = std::min(hem, span.x);
    }
    return hem;
  }

  // Where an edge of the skin passes through the rows.
  void TakeEdge(Vec3 from, Vec3 to, Limb limb) {
    if (limb == Limb::Head) return;
    // Heights become row numbers. On a height of 1.8 m, an edge from 0.3 to 0.5 m runs from 2.5 to
    // 4.17 and crosses rows 3 and 4. Taking edges rather than vertices fills rows that long
    // triangles pass without a vertex.
    const float a = from.y / height_ * (Rows - 1), b = to.y / height_ * (Rows - 1);
    for (int i = std::max(CeilToInt(std::min(a, b)), 0); i <= std::min(FloorToInt(std::max(a, b)), Rows - 1); ++i) {
      // A level edge that lies just on a row would divide by zero and gives its first end.
      const Vec3 point = Lerp(from, to, a == b ? 0 : (static_cast<float>(i) - a) / (b - a));
      // Left and right are folded together, so the wider side counts for both.
      const float side = std::abs(point.x), front = point.z;
      Row& row = rows_[static_cast<std::size_t>(i)];
      if (limb == Limb::Trunk) {
        for (std::size_t k = 0; k < row.reach.size(); ++k)
          row.reach[k] = std::max(row.reach[k], Dot(Vec2(side, front), Row::Ways[k]));
      } else {
        row.armOuter = std::max(row.armOuter, side);
        row.armInner = std::min(row.armInner, side);
        row.armFront = std::max(row.armFront, std::abs(front));
      }
    }
  }

  // Under the soles the lowest row counts. Over the shoulders the body ends, but for the head's ball.
  void FillGaps() {
    const auto isMeasured = [](const Row& row) { return row.Side() > 0; };
    const auto first = std::find_if(rows_.begin(), rows_.end(), isMeasured);
    if (first == rows_.end()) return;
    // One past the highest measured row; the rows from there on stay at 0.
    const auto last = std::find_if(rows_.rbegin(), rows_.rend(), isMeasured).base();
    std::fill(rows_.begin(), first, *first);
    // Runs upward, so a gap of several rows is filled from the last measured one below it.
    for (auto row = first; row != last; ++row)
      if (!isMeasured(*row)) *row = *(row - 1);
  }

  const ActiveRagdoll::ActiveRagdollController& body_;
  const SuitVisualRetarget* costume_;
  Vec3 base_{}, axis_{}, right_{};
  float height_ = 1;
  float lowest_ = Infinity, highest_ = -Infinity;
  std::vector<Vec2> middle_;  // heights from and to which something lies between left and right
  std::array<Row, Rows> rows_;
  std::vector<BodyShape> parts_;  // with the clothes measured so far
  Head head_;
};

}  // namespace

void BodyProfileFit::Apply(RagdollBindable& person) {
  // A figure that has its measures, given or taken before, isn't measured again.
  if (person.fittedProfileValid || !person.HasParts()) return;
  // The costume is applied before the tape reads its bones and skin.
  if (auto* costume = SuitVisualRetarget::FindBodyRetarget(&person)) costume->Apply();
  Tape tape(person);
  const SceneObject* headItem = person.Owner().Descendant(ActiveRagdoll::RagdollHeadFood::FoodNodeName);
  for (MeshRenderer* shown : person.Owner().AllInChildren<MeshRenderer>()) {
    if (auto* skin = dynamic_cast<SkinnedMeshRenderer*>(shown))
      tape.Measure(*skin);
    else if (headItem && shown->Owner().IsBelow(*headItem))
      tape.MeasureHeadItem(*shown);
    else if (shown->Owner().Name() == "Hair")
      tape.MeasureHair(*shown);
  }
  // If no skin could be measured, the person stays without a fitted profile, and a later call
  // tries again.
  if (!tape.IsEmpty()) tape.WriteTo(person);
}

}  // namespace Doduva::Bola
