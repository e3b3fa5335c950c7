/*
 * Turns the description of a figure into a skinned mesh. The constructor reads the bones, poses
 * them and lays limbs along them, in that order, since limbs are placed by the posed bones.
 * Together the limbs form a distance field, which BuildMesh samples into a surface, coarse at
 * first and then finer round the details. The same limbs then decide which bones, up to four, move
 * each vertex.
 */
#include "game/ragdoll/figure/FigureShape.h"

#include <stdexcept>

#include "engine/animation/Clip.h"
#include "engine/picture/MeshMaker.h"
#include "engine/picture/Solid.h"

namespace Doduva::ActiveRagdoll {

ASSET(Figure);

namespace {

void MakeFigure(Mesh& into, std::string_view text) {
  std::string problems;
  const auto asset = Assets::FromRecord("Figure", text, [&](const std::string& problem) { problems += problem + "; "; });
  const auto figure = std::dynamic_pointer_cast<Figure>(asset);
  if (!figure || !problems.empty()) throw std::runtime_error(problems);
  const std::string name = into.name, path = into.path;
  const AssetType* type = into.type;
  into = FigureShape(*figure).BuildMesh();
  into.name = name;
  into.path = path;
  into.type = type;
}
const MeshMaker maker("Figure", MakeFigure);

// Two skins flow together where they meet at an angle; where one goes on as the other, nothing swells.
void MeltInto(FigureShape::Near& skin, const FigureShape::Near& other, float melt) {
  // A smooth minimum: the closer the two distances, the deeper the fillet, with none once they
  // differ by melt. The angle factor is 0 for equal slopes and full from about 29 degrees. Equal
  // distances at a right angle with melt 0.04 come out 0.01 m lower. Share is one half there, so
  // the slope doesn't jump where the nearer skin changes.
  const float near = std::max(melt - std::abs(skin.distance - other.distance), 0.0f);
  const float angle = Clamp01((1.0f - Dot(skin.slope, other.slope)) * 8.0f);
  const float share = near / (2.0f * melt);
  const bool isFirst = skin.distance < other.distance;
  skin.distance = std::min(skin.distance, other.distance) - angle * near * near / (4.0f * melt);
  skin.slope = Normalize(isFirst ? glm::mix(skin.slope, other.slope, share) : glm::mix(other.slope, skin.slope, share));
}

// Those with any corner that is wanted, and the vertices that they use.
template <class Wanted>
void KeepTriangles(Mesh& mesh, Wanted&& wanted) {
  std::vector<char> isWanted;
  for (const Vec3& position : mesh.positions) isWanted.push_back(wanted(position));
  std::vector<int> places(mesh.positions.size(), -1);
  // Only positions and normals are carried over, so uvs and bone weights must be made after this.
  Mesh kept;
  for (std::size_t i = 0; i < mesh.triangles.size(); i += 3) {
    const std::uint32_t* corners = &mesh.triangles[i];
    if (!isWanted[corners[0]] && !isWanted[corners[1]] && !isWanted[corners[2]]) continue;
    for (int corner = 0; corner < 3; ++corner) {
      int& place = places[corners[corner]];
      if (place < 0) {
        place = static_cast<int>(kept.positions.size());
        kept.positions.push_back(mesh.positions[corners[corner]]);
        kept.normals.push_back(mesh.normals[corners[corner]]);
      }
      kept.triangles.push_back(static_cast<std::uint32_t>(place));
    }
  }
  mesh = std::move(kept);
}

Vec3 Mirrored(Vec3 place) { return {-place.x, place.y, place.z}; }

}  // namespace

// Keeps a reference to the figure, which must outlive this object. The skeleton's own object is no
// bone; its children are the roots. A limb whose first bone has no other side is built once.
FigureShape::FigureShape(const Figure& figure) : figure_(figure) {
  if (!figure.skeleton) throw std::runtime_error("a figure needs a skeleton");
  for (const SceneObject* child : figure.skeleton->Children()) AddBones(*child, -1, {}, {});
  Pose();
  for (const FigureLimb& limb : figure.limbs) {
    AddLimb(limb, false);
    if (Clip::OtherSide(limb.bones.at(0)) != limb.bones[0]) AddLimb(limb, true);
  }
}

// Goes depth first, so a parent's index is below its children's, which Pose relies on. The
// position moves before the rotation changes, as an offset is given in the parent's axes.
void FigureShape::AddBones(const SceneObject& object, int parent, Vec3 position, Quat rotation) {
  position += rotation * object.LocalPosition();
  rotation = rotation * object.LocalRotation();
  bones_.push_back({object.Name(), position, {}, rotation, {}});
  parents_.push_back(parent);
  const int index = static_cast<int>(bones_.size()) - 1;
  for (const SceneObject* child : object.Children()) AddBones(*child, index, position, rotation);
}

void FigureShape::Pose() {
  for (std::size_t i = 0; i < bones_.size(); ++i) {
    Bone& bone = bones_[i];
    const Bone none, &parent = parents_[i] < 0 ? none : bones_[static_cast<std::size_t>(parents_[i])];
    Vec3 turn{};
    // A bone without a pose of its own borrows the other side's, mirrored across x = 0: (30, 20,
    // 10) becomes (30, -20, -10).
    if (const auto own = figure_.pose.find(bone.name); own != figure_.pose.end()) turn = own->second;
    else if (const auto other = figure_.pose.find(Clip::OtherSide(bone.name)); other != figure_.pose.end()) turn = other->second * Vec3(1, -1, -1);
    bone.place = parent.place + parent.turn * (bone.rest - parent.rest);
    bone.turn = parent.turn * Euler(turn);
  }
}

int FigureShape::BoneNamed(const std::string& name) const {
  for (std::size_t i = 0; i < bones_.size(); ++i)
    if (bones_[i].name == name) return static_cast<int>(i);
  throw std::runtime_error("there is no bone '" + name + "'");
}

// The offset is in the axes of the standing person, not the bone's own, as turn leads from
// standing to the pose.
Vec3 FigureShape::PlaceOf(int index, Vec3 offset) const {
  const Bone& bone = bones_[static_cast<std::size_t>(index)];
  return bone.place + bone.turn * offset;
}

void FigureShape::AddLimb(const FigureLimb& limb, bool otherSide) {
  const auto side = [&](const std::string& name) { return BoneNamed(otherSide ? Clip::OtherSide(name) : name); };
  const auto offset = [&](Vec3 place) { return otherSide ? Mirrored(place) : place; };
  Limb made;
  const int first = side(limb.bones[0]);
  made.toOwn = glm::mat3_cast(Inverse(bones_[static_cast<std::size_t>(first)].turn));
  made.size = limb.size;
  made.radii = limb.radius;
  made.melt = std::max(limb.melt, 1e-4f);
  made.sole = limb.sole;
  // A ball has no length: way stays zero and ShareOf gives 0, so only the first radius counts.
  const bool isBall = limb.bones.size() == 1 && limb.toBone.empty() && limb.to == Zero;
  const Vec3 from = PlaceOf(first, offset(limb.at)), to = isBall ? from : PlaceOf(side(limb.toBone.empty() ? limb.bones.back() : limb.toBone), offset(limb.to));
  made.from = from;
  made.way = made.toOwn * (to - from) / limb.size;
  made.wayLength = LengthSquared(made.way);

  const float widest = *std::max_element(limb.radius.begin(), limb.radius.end()), length = Engine::Distance(from, to);
  made.softness = 0.3f * widest * limb.soft;
  for (const std::string& name : limb.bones) {
    const int bone = side(name);
    // Where the bone lies along the limb, which also sets where it takes over. On a limb of 0.4 m,
    // a joint at 0.2 m with radius 0.05 and soft 1 gets share 0.5 and width 0.125, so the bones
    // blend from 0.375 to 0.625.
    const float share = length > 0 ? Dot(PlaceOf(bone, {}) - from, to - from) / (length * length) : 0;
    made.joints.push_back({bone, share, limb.soft * made.RadiusAt(Clamp01(share)) / std::max(length, 1e-4f)});
  }
  made.reach = {from, Vec3(widest * std::max({limb.size.x, limb.size.y, limb.size.z}))};
  made.reach.Include(Bounds{to, made.reach.extents});
  limbs_.push_back(std::move(made));
}

// A smooth curve through the radii.
float FigureShape::Limb::RadiusAt(float share) const {
  // A cubic between two radii, whose slopes come from both neighbours, or from one at an end.
  // {0.04, 0.06, 0.04} at share 0.25 gives t = 0.5, slopes 0.02 and 0, and so 0.05 + 0.0025 =
  // 0.0525.
  const int last = static_cast<int>(radii.size()) - 1;
  if (last == 0) return radii[0];
  const float at = share * static_cast<float>(last);
  const int first = std::min(static_cast<int>(at), last - 1);
  const auto radius = [&](int index) { return radii[static_cast<std::size_t>(Clamp(index, 0, last))]; };
  const float t = at - static_cast<float>(first), a = radius(first), b = radius(first + 1);
  const float slopeA = (b - radius(first - 1)) * (first > 0 ? 0.5f : 1.0f), slopeB = (radius(first + 2) - a) * (first + 2 <= last ? 0.5f : 1.0f);
  return a + (b - a) * (t * t * (3 - 2 * t)) + (slopeA * (1 - t) - slopeB * t) * (t * (1 - t));
}

FigureShape::Near FigureShape::NearTo(const Limb& limb, Vec3 point) {
  // Works in the limb's own axes divided by its size, where the cross-section is round, then
  // scales back to metres by rate. With size 2 across and radius 0.05, a point 0.12 m off has
  // length 0.06 and rate 0.5: (0.06 - 0.05) / 0.5 = 0.02 m.
  const Vec3 at = limb.toOwn * (point - limb.from) / limb.size;
  const float share = limb.ShareOf(at);
  const Vec3 out = at - limb.way * share;
  const float length = std::max(Length(out), 1e-6f);
  const Vec3 slope = out / (limb.size * length);  // a squashed limb's distances grow at another rate
  const float rate = std::max(Length(slope), 1e-6f);
  Near near{(length - limb.RadiusAt(share)) / rate, slope / rate};
  if (limb.sole > -Infinity) {
    // The sole cuts the limb off flat: a point must be inside both to be inside, so the larger
    // distance counts, and the edge between them is rounded.
    const float under = limb.sole - Dot(limb.toOwn * (point - limb.from), Up), round = 0.025f;
    const float close = std::max(round - std::abs(under - near.distance), 0.0f);
    if (under > near.distance) near.slope = -Up;
    near.distance = std::max(under, near.distance) + close * close / (4.0f * round);
  }
  near.slope = near.slope * limb.toOwn;  // back by the transposed
  return near;
}

float FigureShape::Distance(Vec3 point) const {
  Near skin{Infinity, {}};
  for (const Limb& limb : limbs_) {
    // The distance to the box stands for the least that the limb could have. If it is more than
    // melt past the skin found so far, MeltInto would change nothing.
    const float least = Engine::Distance(limb.reach.ClosestPoint(point), point);
    if (least > std::max(skin.distance, 0.0f) + limb.melt) continue;
    const Near own = NearTo(limb, point);
    if (skin.distance == Infinity) skin = own;
    else MeltInto(skin, own, limb.melt);
  }
  return skin.distance;
}

// What is nearest counts most; along a limb each joint hands over from bone to bone.
Mesh::BoneWeights FigureShape::Weights(Vec3 point) const {
  std::vector<float> distances;
  std::size_t nearest = 0;
  for (const Limb& limb : limbs_) {
    distances.push_back(NearTo(limb, point).distance);
    if (distances.back() < distances[nearest]) nearest = distances.size() - 1;
  }
  struct Share { int bone; float weight; };
  std::vector<Share> shares;
  const auto add = [&](int bone, float weight) {
    // A bone in several limbs keeps its largest weight, not the sum, so overlapping limbs don't
    // favour it.
    const auto same = std::find_if(shares.begin(), shares.end(), [&](const Share& one) { return one.bone == bone; });
    if (same == shares.end()) shares.push_back({bone, weight});
    else same->weight = std::max(same->weight, weight);
  };
  for (std::size_t i = 0; i < limbs_.size(); ++i) {
    const Limb& limb = limbs_[i];
    // 1 for the nearest limb, falling with the gap: 0.02 m further off, with softness 0.01 on
    // both, gives exp(-2), about 0.14.
    const float closeness = std::exp((distances[nearest] - distances[i]) * 2.0f / (limb.softness + limbs_[nearest].softness));
    if (closeness < 0.02f) continue;
    const float along = limb.ShareOf(limb.toOwn * (point - limb.from) / limb.size);
    float rest = closeness;
    // From the last joint back, each takes its part of what is left and the first takes the
    // remainder, so the parts add up to closeness. This needs the joints in order along the limb.
    for (std::size_t joint = limb.joints.size(); joint-- > 0;) {
      const Joint& here = limb.joints[joint];
      const float taken = joint == 0 ? rest : rest * SmoothStep01((along - here.share) / (2.0f * here.width) + 0.5f);
      add(here.bone, taken);
      rest -= taken;
    }
  }
  std::sort(shares.begin(), shares.end(), [](const Share& a, const Share& b) { return a.weight > b.weight; });
  // Cuts to the four heaviest, hence the sort before it, or fills up with zero weights. The
  // nearest limb's closeness is 1, so the sum can't be 0.
  shares.resize(4, {0, 0});
  const float sum = shares[0].weight + shares[1].weight + shares[2].weight + shares[3].weight;
  Mesh::BoneWeights made;
  for (std::size_t i = 0; i < 4; ++i) {
    made.bones[i] = shares[i].bone;
    made.weights[i] = shares[i].weight / sum;
  }
  return made;
}

// Patches of smaller cells lie over the coarse skin by the width of a cell; both are the same surface there.
Mesh FigureShape::BuildMesh() const {
  struct Patch { Vec3 place; float radius, cell; };
  std::vector<Patch> patches;
  for (const Figure::Detail& detail : figure_.details) {
    patches.push_back({PlaceOf(BoneNamed(detail.bone), detail.at), detail.radius, detail.cell});
    if (const std::string other = Clip::OtherSide(detail.bone); other != detail.bone)
      patches.push_back({PlaceOf(BoneNamed(other), Mirrored(detail.at)), detail.radius, detail.cell});
  }
  Bounds box = limbs_.front().reach;
  for (const Limb& limb : limbs_) box.Include(limb.reach);
  box.extents += Vec3(figure_.cell);
  const auto distance = [this](Vec3 point) { return Distance(point); };
  Mesh mesh = Shapes::Surface({distance, box, figure_.cell});
  // With radius 0.06 and cell 0.02, a coarse triangle goes only if all its corners are within 0.04
  // m of a patch's centre, while the fine ones reach 0.06 m.
  KeepTriangles(mesh, [&](Vec3 point) {
    return std::none_of(patches.begin(), patches.end(), [&](const Patch& patch) { return Engine::Distance(point, patch.place) < patch.radius - figure_.cell; });
  });
  for (const Patch& patch : patches) {
    Mesh fine = Shapes::Surface({distance, {patch.place, Vec3(patch.radius)}, patch.cell});
    KeepTriangles(fine, [&](Vec3 point) { return Engine::Distance(point, patch.place) < patch.radius; });
    mesh.Append(fine);
  }
  mesh.uvs.resize(mesh.positions.size());
  for (const Vec3& position : mesh.positions) mesh.boneWeights.push_back(Weights(position));
  // Follows the order of bones_, which the weights index. The bind pose undoes the pose that the
  // skin was shaped in, not the standing one.
  for (const Bone& bone : bones_) {
    mesh.boneNames.push_back(bone.name);
    mesh.bindPoses.push_back(glm::inverse(glm::translate(Mat4(1.0f), bone.place) * glm::mat4_cast(bone.turn * bone.facing)));
  }
  return mesh;
}

}  // namespace Doduva::ActiveRagdoll
