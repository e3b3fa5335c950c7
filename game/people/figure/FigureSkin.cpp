/*
 * Makes a person's skin as the surface of a distance field. The constructor lays out and poses the
 * bones, places limbs on them, finds out which limb belongs to which, shapes the mesh, and then
 * ties each vertex to bones and limbs; each step reads what earlier ones have stored.
 * Body::Distance melts the limbs near a point into one distance, from which Shapes::Surface makes
 * triangles. Body::Near remembers its answers even in const calls, so threads mustn't share a body
 * without a lock.
 */
#include "game/people/figure/FigureSkin.h"

#include <future>
#include <stdexcept>

#include "engine/animation/Clip.h"
#include "engine/picture/MeshSplit.h"

namespace Doduva::ActiveRagdoll {

ASSET(Figure);

namespace {

Vec3 Mirrored(Vec3 place) { return {-place.x, place.y, place.z}; }

}  // namespace

void Figure::OnLoaded() {
  // The task reads this figure's fields on another thread, so they mustn't change until it is
  // done. What the constructor throws is kept in the future and comes out whenever Skin() asks.
  skin_ = std::async(std::launch::async, [this] { return std::make_shared<const FigureSkin>(*this); }).share();
}

const FigureSkin& Figure::Skin() const {
  // A figure that hasn't been through OnLoaded makes its skin on the first request, on the asking
  // thread.
  if (!skin_.valid())
    skin_ = std::async(std::launch::deferred, [this] { return std::make_shared<const FigureSkin>(*this); }).share();
  return *skin_.get();
}

FigureSkin::FigureSkin(const Figure& figure) : cell_(figure.cell) {
  if (!figure.skeleton || figure.limbs.empty()) throw std::runtime_error("a figure needs a skeleton and limbs");
  // The skeleton's root is no bone, and its own place and turn don't count.
  for (const SceneObject* child : figure.skeleton->Children()) AddBones(*child, -1, {}, {});
  Pose(figure.pose);
  std::vector<FigureLimb> limbs = figure.limbs;
  // Works on a copy, and before any limb is made, because MakeLimb derives widths and bounds from
  // the radii.
  for (FigureLimb& limb : limbs)
    if (const auto own = figure.radii.find(limb.name); own != figure.radii.end()) limb.radius = own->second;
  AddLimbs(limbs, body_.limbs);
  FindOwners(limbs);
  Shape(figure);
  Hang(mesh);
  for (const Vec3& position : mesh.positions) touches.push_back(TouchesAt(position, ClosestTo(position)));
}

void FigureSkin::FindOwners(const std::vector<FigureLimb>& limbs) {
  for (const FigureLimb& part : limbs) {
    if (part.partOf.empty()) continue;
    for (Limb& limb : body_.limbs) {
      if (limb.name != part.name) continue;
      // Both limbs of a pair carry the same name, so the side has to agree as well: a left thumb
      // goes to the left hand. The owner is a place in body_.limbs, whose order must not change
      // afterwards.
      for (std::size_t i = 0; i < body_.limbs.size(); ++i)
        if (body_.limbs[i].name == part.partOf && body_.limbs[i].isOtherSide == limb.isOtherSide)
          limb.owner = static_cast<int>(i);
    }
  }
}

Mesh FigureSkin::MeshOf(const std::vector<FigureLimb>& more) const {
  Body body;
  AddLimbs(more, body.limbs);
  for (Limb& limb : body.limbs)
    for (const Limb& under : body_.limbs) {
      const auto own =
          std::find_if(more.begin(), more.end(), [&](const FigureLimb& one) { return one.name == limb.name; });
      if (own->partOf.empty() || under.name != own->partOf || under.isOtherSide != limb.isOtherSide) continue;
      // Where a hanging limb is part of one of the body's, its radii count from that one's
      // surface: 0.02 m over a thigh of 0.08 m becomes 0.1 m. The bounds grow along with it, with
      // a fifth to spare, or the surface would be cut off.
      const float thick = under.RadiusAt(Clamp01(under.ShareOf(under.Own(limb.from))));
      for (float& radius : limb.radii) radius += thick;
      limb.reach.extents += Vec3(thick * 1.2f);
    }
  Mesh made = Surface(body, cell_ * 0.75f);  // for a clean hem
  // Hang asks body_.Near, which writes its memory, and several garments may be sewn at once.
  // Surface needs no lock, since it works on the local body.
  const std::lock_guard guard(hanging_);
  Hang(made);
  return made;
}

// ---- Bones -----------------------------------------------------------------------------------

void FigureSkin::AddBones(const SceneObject& object, int parent, Vec3 position, Quat rotation) {
  // The step to the bone goes by its parent's rotation, so it must come before the bone's own is
  // added.
  position += rotation * object.LocalPosition();
  rotation = rotation * object.LocalRotation();
  const int index = static_cast<int>(bones_.size());
  bones_.push_back({object.Name(), parent, position, {}, rotation, {}});
  for (const SceneObject* child : object.Children()) AddBones(*child, index, position, rotation);
}

// One pass is enough because AddBones stores parents before their children.
void FigureSkin::Pose(const std::map<std::string, Vec3>& turns) {
  const Bone ground;
  for (Bone& bone : bones_) {
    const Bone& parent = bone.parent < 0 ? ground : bones_[static_cast<std::size_t>(bone.parent)];
    Vec3 turn{};
    if (const auto own = turns.find(bone.name); own != turns.end())
      turn = own->second;
    else if (const auto other = turns.find(Clip::OtherSide(bone.name)); other != turns.end())
      turn = other->second * Vec3(1, -1, -1);
    bone.place = parent.place + parent.turn * (bone.rest - parent.rest);
    // Turns are told from the standing person and leave out how the bone itself faces; Hang adds
    // that for the bind pose.
    bone.turn = parent.turn * Euler(turn);
  }
}

int FigureSkin::BoneNamed(const std::string& name) const {
  for (std::size_t i = 0; i < bones_.size(); ++i)
    if (bones_[i].name == name) return static_cast<int>(i);
  throw std::runtime_error("there is no bone '" + name + "'");
}

Vec3 FigureSkin::PlaceOf(int index, Vec3 offset) const {
  const Bone& bone = bones_[static_cast<std::size_t>(index)];
  return bone.place + bone.turn * offset;
}

// ---- Limbs -----------------------------------------------------------------------------------

void FigureSkin::AddLimbs(const std::vector<FigureLimb>& limbs, std::vector<Limb>& into) const {
  for (const FigureLimb& limb : limbs) {
    if (limb.bones.empty() || limb.radius.empty()) throw std::runtime_error("a limb needs bones and a radius");
    into.push_back(MakeLimb(limb, false));
    // The first bone decides: if it has a counterpart on the other side, the limb gets a twin
    // there.
    if (Clip::OtherSide(limb.bones[0]) != limb.bones[0]) into.push_back(MakeLimb(limb, true));
  }
}

FigureSkin::Limb FigureSkin::MakeLimb(const FigureLimb& limb, bool otherSide) const {
  const auto side = [&](const std::string& name) { return BoneNamed(otherSide ? Clip::OtherSide(name) : name); };
  const auto offset = [&](Vec3 place) { return otherSide ? Mirrored(place) : place; };
  const int first = side(limb.bones[0]);
  const bool isBall = limb.bones.size() == 1 && limb.toBone.empty() && limb.to == Zero;
  const Vec3 from = PlaceOf(first, offset(limb.at));
  const Vec3 to = isBall ? from : PlaceOf(side(limb.toBone.empty() ? limb.bones.back() : limb.toBone), offset(limb.to));

  Limb made;
  made.name = limb.name;
  made.isOtherSide = otherSide;
  // Turns directions from the posed figure back to the axes of the standing one, in which size,
  // sole and the cuts of clothes are given.
  made.toOwn = glm::mat3_cast(Inverse(bones_[static_cast<std::size_t>(first)].turn));
  made.from = from;
  made.size = limb.size;
  // Divided by the size, a squashed limb becomes a round one, whose distance is easy to tell. To()
  // scales its points likewise.
  made.way = made.toOwn * (to - from) / limb.size;
  made.wayLength = LengthSquared(made.way);
  made.length = Engine::Distance(from, to);
  made.radii = limb.radius;
  // Never 0, as MeltInto divides by it.
  made.melt = std::max(limb.melt, 1e-4f);
  made.sole = limb.sole;
  const float widest = *std::max_element(limb.radius.begin(), limb.radius.end());
  made.softness = 0.3f * widest * limb.soft;
  for (const std::string& name : limb.bones) {
    const int bone = side(name);
    // Where the joint lies between the beginning, 0, and the end, 1. Its width is in the same
    // measure: a radius of 0.05 m on a limb of 0.5 m gives 0.1. A ball has no length, and its
    // joint stays at 0.
    const float share = made.length > 0 ? Dot(PlaceOf(bone, {}) - from, to - from) / (made.length * made.length) : 0;
    made.joints.push_back({bone, share, limb.soft * made.RadiusAt(Clamp01(share)) / std::max(made.length, 1e-4f)});
  }
  made.reach = {from, Vec3(widest * std::max({limb.size.x, limb.size.y, limb.size.z}))};
  made.reach.Include(Bounds{to, made.reach.extents});
  return made;
}

// A smooth curve through the radii.
float FigureSkin::Limb::RadiusAt(float share) const {
  const int last = static_cast<int>(radii.size()) - 1;
  if (last == 0) return radii[0];
  const float at = share * static_cast<float>(last);
  // At a share of 1 this stays one before the last, so that t becomes 1 and the curve ends on the
  // last radius. Callers keep the share within 0..1.
  const int first = std::min(static_cast<int>(at), last - 1);
  const auto radius = [&](int index) { return radii[static_cast<std::size_t>(Clamp(index, 0, last))]; };
  const float t = at - static_cast<float>(first), a = radius(first), b = radius(first + 1);
  // Inside, the slope at a radius is half the difference of its neighbours; at the ends it is that
  // of the one step there is. Two radii thus give a straight line: 0.04 and 0.06 make 0.05
  // halfway.
  const float slopeA = (b - radius(first - 1)) * (first > 0 ? 0.5f : 1.0f),
              slopeB = (radius(first + 2) - a) * (first + 2 <= last ? 0.5f : 1.0f);
  return a + (b - a) * (t * t * (3 - 2 * t)) + (slopeA * (1 - t) - slopeB * t) * (t * (1 - t));
}

// Surely farther away than some metres; quicker to tell than how far.
bool FigureSkin::Limb::IsBeyond(Vec3 point, float metres) const {
  const Vec3 out = glm::max(glm::abs(point - reach.center) - reach.extents, Vec3(0.0f));
  constexpr float Doubt = 1.5f;  // distances to squashed limbs are rough
  // Inside the skin the distance is negative, and squared it would pass for a positive one.
  const float far = std::max(metres, 0.0f) * Doubt;
  return LengthSquared(out) > far * far;
}

FigureSkin::Near FigureSkin::Limb::To(Vec3 point) const {
  const Vec3 own = Own(point);
  const float share = Clamp01(ShareOf(own));
  const Vec3 out = own / size - way * share;
  const float length = Length(out);
  // Dividing by this rate brings the distance back to about metres. With a radius of 0.1 and a
  // size of 0.5 along x, a point at x = 0.1 measures 0.2 − 0.1 = 0.1 at rate 2, hence 0.05 m. On
  // the axis itself there is no direction, so Up stands in.
  const Vec3 slope = (length > 1e-5f ? out / length : Up) / size;  // a squashed limb's distances grow at another rate
  const float rate = Length(slope);
  Near near{(length - RadiusAt(share)) / rate, slope / rate};
  if (sole > -Infinity) {
    constexpr float Round = 0.025f;  // m
    // Cuts the limb off at the sole by taking the larger of two distances, with a rounded edge:
    // where both are equal, 0.025² / 0.1 adds about 6 mm. The slope has to be chosen before the
    // distance is overwritten.
    const float under = sole - own.y, close = std::max(Round - std::abs(under - near.distance), 0.0f);
    if (under > near.distance) near.slope = -Up;
    near.distance = std::max(under, near.distance) + close * close / (4.0f * Round);
  }
  near.slope = near.slope * toOwn;  // back by the transposed
  return near;
}

// Two skins flow together where they meet at an angle; where one goes on as the other, nothing swells.
void FigureSkin::MeltInto(Near& skin, const Near& other, float melt) {
  // Equal distances melt most, and a gap of melt or more not at all. Two skins at 0.01 m that meet
  // at a right angle with a melt of 0.04 give 0.01 − 0.0016 / 0.16 = 0. The angle has its full
  // effect from about 29° on.
  const float near = std::max(melt - std::abs(skin.distance - other.distance), 0.0f);
  const float angle = Clamp01((1.0f - Dot(skin.slope, other.slope)) * 8.0f);
  const float share = near / (2.0f * melt);
  const bool isFirst = skin.distance < other.distance;
  skin.distance = std::min(skin.distance, other.distance) - angle * near * near / (4.0f * melt);
  skin.slope = Normalize(isFirst ? glm::mix(skin.slope, other.slope, share) : glm::mix(other.slope, skin.slope, share));
}

float FigureSkin::Body::Distance(Vec3 point, Vec3& slope) const {
  FigureSkin::Near skin{Infinity, {}};
  for (const int index : Near(point)) {
    const Limb& limb = limbs[static_cast<std::size_t>(index)];
    // A limb farther away than this distance plus its melt can't change the result, so the costly
    // measuring is spared. The first limb is always measured.
    if (skin.distance != Infinity && limb.IsBeyond(point, skin.distance + limb.melt)) continue;
    const FigureSkin::Near own = limb.To(point);
    if (skin.distance == Infinity)
      skin = own;
    else if (own.distance - skin.distance < limb.melt)
      MeltInto(skin, own, limb.melt);
  }
  slope = skin.slope;
  return skin.distance;
}

Shapes::Solid FigureSkin::Body::Solid(const Bounds& box, float cell) const {
  // Both functions point to this body, which has to outlive the solid and stay where it is.
  return {[this](Vec3 point) {
            Vec3 slope;
            return Distance(point, slope);
          },
          box, cell, [this](Vec3 point, Vec3& slope) { return Distance(point, slope); }};
}

const std::vector<int>& FigureSkin::Body::Near(Vec3 point) const {
  const glm::ivec3 block(glm::floor(point / Block));
  // 13 bits for each axis, moved up by 4096 so that negative blocks fit: −1 becomes 4095. Blocks
  // from −4096 to 4095 have keys of their own.
  const auto part = [](int index) { return static_cast<std::uint64_t>(index + 0x1000) & 0x1fff; };
  const std::uint64_t key = part(block.x) | part(block.y) << 13 | part(block.z) << 26;
  // Points are often asked for close together, which makes this spare most searches. The pointer
  // leads into blocks_, whose entries must stay in place as others are added.
  if (key == last_) return *lastLimbs_;
  const auto [place, isNew] = blocks_.try_emplace(key);
  last_ = key;
  lastLimbs_ = &place->second;
  if (!isNew) return place->second;

  constexpr float Reach =
      Block * 1.732f + 0.06f;  // m: there and back across the block, and what weights and melting want
  std::vector<float> distances;
  // Measured from the block's middle, from which a point in it is at most half a diagonal away:
  // one limb can be nearer by that much and the nearest one farther. At least that nearest limb is
  // listed, so the list isn't empty.
  for (const Limb& limb : limbs) distances.push_back(limb.To((Vec3(block) + 0.5f) * Block).distance);
  const float nearest = *std::min_element(distances.begin(), distances.end());
  for (std::size_t i = 0; i < limbs.size(); ++i)
    if (distances[i] < nearest + Reach) place->second.push_back(static_cast<int>(i));
  return place->second;
}

// ---- The skin --------------------------------------------------------------------------------

Mesh FigureSkin::Surface(const Body& body, float cell) {
  Bounds box = body.limbs.front().reach;
  for (const Limb& limb : body.limbs) box.Include(limb.reach);
  box.extents += Vec3(cell);
  return Shapes::Surface(body.Solid(box, cell));
}

// Patches of smaller cells are let into the coarse skin. All are shaped at the same time.
void FigureSkin::Shape(const Figure& figure) {
  struct Patch {
    Vec3 place;
    float radius, cell;
    float Beyond(Vec3 point) const { return Engine::Distance(point, place) - radius; }
  };
  std::vector<Patch> patches;
  // A detail on a left or right bone also gets its mirrored patch.
  for (const Figure::Detail& detail : figure.details) {
    patches.push_back({PlaceOf(BoneNamed(detail.bone), detail.at), detail.radius, detail.cell});
    if (const std::string other = Clip::OtherSide(detail.bone); other != detail.bone)
      patches.push_back({PlaceOf(BoneNamed(other), Mirrored(detail.at)), detail.radius, detail.cell});
  }
  std::vector<std::future<Mesh>> fine;
  // Each task gets its own copy of the body because Near writes to it. The copies are taken here,
  // before Surface below first fills the memory of body_.
  for (const Patch& patch : patches)
    fine.push_back(std::async(std::launch::async, [body = body_, patch] {
      // The box reaches one cell beyond the ball, so that the ball makes the cut and not the box.
      const Mesh whole = Shapes::Surface(body.Solid({patch.place, Vec3(patch.radius + patch.cell)}, patch.cell));
      return MeshSplit(whole, [&](std::uint32_t vertex, std::size_t) { return patch.Beyond(whole.positions[vertex]); })
          .below;
    }));

  constexpr float Overlap = 0.002f;  // m
  const Mesh coarse = Surface(body_, cell_);
  mesh = MeshSplit(coarse, [&](std::uint32_t vertex, std::size_t) {
           float inside = -1;
           // Leaves out the coarse skin inside the patches, less the overlap: with a radius of 0.1
           // m it goes up to 0.098 m and the fine skin to 0.1 m, so no gap shows. Without patches
           // the −1 keeps everything.
           for (const Patch& patch : patches)
             inside = std::max(inside, -Overlap - patch.Beyond(coarse.positions[vertex]));
           return inside;
         }).below;
  mesh.RecomputeBounds();
  // Waits for the patches in their own order, so that the vertices come out the same whichever is
  // ready first.
  for (std::future<Mesh>& patch : fine) mesh.Append(patch.get());
}

void FigureSkin::Hang(Mesh& on) const {
  on.uvs.resize(on.positions.size());
  // Weights come from the body's limbs even for garments that hang from it, which therefore move
  // with their wearer.
  for (const Vec3& position : on.positions) on.boneWeights.push_back(Weights(position, ClosestTo(position)));
  for (const Bone& bone : bones_) {
    on.boneNames.push_back(bone.name);
    on.bindPoses.push_back(
        glm::inverse(glm::translate(Mat4(1.0f), bone.place) * glm::mat4_cast(bone.turn * bone.facing)));
  }
}

FigureSkin::Closest FigureSkin::ClosestTo(Vec3 point) const {
  Closest limbs;
  for (const int index : body_.Near(point))
    limbs.push_back({index, body_.limbs[static_cast<std::size_t>(index)].To(point).distance});
  std::sort(limbs.begin(), limbs.end(), [](const Close& a, const Close& b) { return a.distance < b.distance; });
  return limbs;
}

// What is nearest counts most; along a limb each joint hands over from bone to bone.
Mesh::BoneWeights FigureSkin::Weights(Vec3 point, const Closest& limbs) const {
  struct Share {
    int bone;
    float weight;
  };
  std::vector<Share> shares;
  const auto add = [&](int bone, float weight) {
    const auto same = std::find_if(shares.begin(), shares.end(), [&](const Share& one) { return one.bone == bone; });
    if (same == shares.end())
      shares.push_back({bone, weight});
    else
      same->weight = std::max(same->weight, weight);
  };
  const float softness = body_.limbs[static_cast<std::size_t>(limbs[0].limb)].softness;
  for (const Close& close : limbs) {
    const Limb& limb = body_.limbs[static_cast<std::size_t>(close.limb)];
    // The nearest limb counts 1. With a softness of 0.02 m each, one that is 0.02 m farther counts
    // exp(−1), about 0.37; below 0.02 it is dropped.
    float rest = std::exp((limbs[0].distance - close.distance) * 2.0f / (limb.softness + softness));
    if (rest < 0.02f) continue;
    const float along = Clamp01(limb.ShareOf(limb.Own(point)));
    // From the last joint backwards, each takes its part of what is left, and the first takes the
    // remainder, so nothing is lost. With a second joint at 0.5 and a width of 0.1, both bones get
    // half at 0.5, and the second gets everything from 0.6 on.
    for (std::size_t joint = limb.joints.size(); joint-- > 0;) {
      const Joint& here = limb.joints[joint];
      const float taken = joint == 0 ? rest : rest * SmoothStep01((along - here.share) / (2.0f * here.width) + 0.5f);
      add(here.bone, taken);
      rest -= taken;
    }
  }
  std::sort(shares.begin(), shares.end(), [](const Share& a, const Share& b) { return a.weight > b.weight; });
  // Fills up with weightless entries or drops the weakest, after which the weights must be brought
  // back to a sum of 1.
  shares.resize(4, {0, 0});
  const float sum = shares[0].weight + shares[1].weight + shares[2].weight + shares[3].weight;
  Mesh::BoneWeights made;
  for (std::size_t i = 0; i < 4; ++i) {
    made.bones[i] = shares[i].bone;
    made.weights[i] = shares[i].weight / sum;
  }
  return made;
}

FigureSkin::Touches FigureSkin::TouchesAt(Vec3 point, const Closest& limbs) const {
  constexpr float Softness = 0.008f;  // m
  Touches made;
  float sum = 0;
  for (std::size_t i = 0; i < std::min(made.size(), limbs.size()); ++i) {
    int index = limbs[i].limb;
    // The share comes from the limb that is really near, but the place is told along its owner, so
    // that a garment for the head also reaches the nose.
    if (const int owner = body_.limbs[static_cast<std::size_t>(index)].owner; owner >= 0) index = owner;
    const Limb& limb = body_.limbs[static_cast<std::size_t>(index)];
    const Vec3 own = limb.Own(point);
    const float share = std::exp((limbs[0].distance - limbs[i].distance) / Softness);
    // The length isn't clamped and can run past either end. Left limbs are mirrored, so that x
    // points outwards on both sides and one cut fits the pair.
    made[i] = {index, share, limb.ShareOf(own) * limb.length, limb.length, limb.isOtherSide ? own : Mirrored(own)};
    sum += share;
  }
  for (Touch& touch : made) touch.share /= sum;
  return made;
}

}  // namespace Doduva::ActiveRagdoll
