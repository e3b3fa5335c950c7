/*
 * Makes coarser versions of a mesh by merging vertices into their neighbours, and keeps them with
 * the mesh's device data for a matching version. MakePlainer builds triangle lists that still
 * index the full mesh, and separate meshes as casters; Thin changes a mesh itself. Thinner does
 * the merging: its constructor links the corners at each vertex and gathers the planes around it,
 * poses and looks are added next, and then Run or Showing makes passes over the vertices. Poses
 * have to be added before the first merge, because a triangle that goes has None at its corners
 * afterwards.
 */
#include "engine/picture/MeshThin.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <tuple>
#include <unordered_map>

#include "engine/picture/Gl.h"

namespace Engine {

namespace {

constexpr std::uint32_t None = ~0u;

// The planes of the surface round a vertex, and how far a point lies off them.
struct Planes {
  double xx = 0, xy = 0, xz = 0, xw = 0, yy = 0, yz = 0, yw = 0, zz = 0, zw = 0, ww = 0, count = 0;

  // The plane is x, y, z, w with w chosen so that the point gives 0. Only sums of products are
  // kept, so any number of planes takes the same room. The normal must have length 1 for the
  // results to be in metres; a zero normal adds nothing but still counts.
  void Add(Vec3 normal, Vec3 point) {
    const double x = normal.x, y = normal.y, z = normal.z, w = -(x * point.x + y * point.y + z * point.z);
    xx += x * x, xy += x * y, xz += x * z, xw += x * w, yy += y * y, yz += y * z, yw += y * w, zz += z * z, zw += z * w,
        ww += w * w;
    ++count;
  }
  void Add(const Planes& other) {
    xx += other.xx, xy += other.xy, xz += other.xz, xw += other.xw, yy += other.yy, yz += other.yz, yw += other.yw;
    zz += other.zz, zw += other.zw, ww += other.ww, count += other.count;
  }
  // Expands the sum of (normal · point + w)² over the planes. With the planes x = 0 and z = 0, the
  // point (0.1, 0, 0) gives 0.01 in sum and 0.005 as the mean. Rounding can take the sum slightly
  // below 0, hence the lower bound.
  float SquaredDistance(Vec3 point) const {  // the mean
    const double x = point.x, y = point.y, z = point.z;
    const double sum =
        x * (xx * x + 2 * (xy * y + xz * z + xw)) + y * (yy * y + 2 * (yz * z + yw)) + z * (zz * z + 2 * zw) + ww;
    return static_cast<float>(std::max(sum, 0.0) / std::max(count, 1.0));
  }
};

// Merges vertices into neighbours, the cheapest first, as long as that moves the surface less than is allowed.
class Thinner {
 public:
  // The limit is squared once, as costs are squared distances. The corners at a vertex form a
  // linked list: first_ has its head, next_ the rest, and None ends it. A corner is an index into
  // the triangles, so corner / 3 is its triangle. The waits start at 0, so the first pass tries
  // each vertex in use.
  Thinner(Mesh& mesh, float most, float rise = Infinity) : mesh_(mesh), most_(most * most), rise_(rise) {
    const std::size_t count = mesh.positions.size();
    first_.assign(count, None);
    next_.resize(mesh.triangles.size());
    planes_.resize(count);
    waits_.resize(count);
    for (std::uint32_t corner = 0; corner < mesh.triangles.size(); ++corner) {
      next_[corner] = first_[mesh.triangles[corner]];
      first_[mesh.triangles[corner]] = corner;
    }
    for (std::uint32_t corner = 0; corner < mesh.triangles.size(); corner += 3) {
      const Vec3 point = At(mesh.triangles[corner]), normal = DirectionOr(Across(corner), Zero);
      for (std::uint32_t i = 0; i < 3; ++i) planes_[mesh.triangles[corner + i]].Add(normal, point);
    }
  }

  void Run() {
    int merged = 1;
    // A quarter of the squared limit is half the distance, so cheap merges get a pass before
    // dearer ones are allowed. Passes repeat because one merge can make way for another.
    for (allowed_ = most_ / 4; allowed_ < most_ || merged > 0; allowed_ = std::min(allowed_ * 4, most_))
      merged = MergeOnce();
    Tidy();
  }

  // Nor may joints go: the surface must stay near when each bone is moved a little, too.
  void MindBones() {
    constexpr float Far = 0.025f;  // m
    if (mesh_.boneWeights.empty()) return;
    // The poses below now measure what differing weights do, so the flat charge for them in Cost
    // is switched off.
    swing_ = 0;
    for (const float turn : {1.0f, 2.0f}) {
      std::vector<Vec3> positions = mesh_.positions;
      for (std::size_t i = 0; i < positions.size(); ++i)
        for (int k = 0; k < 4; ++k) {
          // Each bone gets a direction from its index, and a vertex follows its bones by weight.
          // The second pose uses other angles, so bones that move much alike in one can still
          // differ in the other.
          const float angle = static_cast<float>(mesh_.boneWeights[i].bones[k]) * 2.4f * turn;
          positions[i] +=
              Vec3(std::cos(angle), std::sin(angle * 1.7f), std::sin(angle)) * (Far * mesh_.boneWeights[i].weights[k]);
        }
      Mind(std::move(positions));
    }
  }
  // The surface must stay near in this pose, too.
  void Mind(std::vector<Vec3> positions) {
    // Needs one position for each vertex, and triangles that are still whole, since their corners
    // are used as indices here.
    Pose& pose = poses_.emplace_back(std::move(positions));
    pose.planes.resize(pose.positions.size());
    for (std::size_t corner = 0; corner < mesh_.triangles.size(); corner += 3) {
      const std::uint32_t* corners = &mesh_.triangles[corner];
      const Vec3 point = pose.positions[corners[0]],
                 normal =
                     DirectionOr(Cross(pose.positions[corners[1]] - point, pose.positions[corners[2]] - point), Zero);
      for (int i = 0; i < 3; ++i) pose.planes[corners[i]].Add(normal, point);
    }
  }
  // Each corner of a triangle goes on showing colour and normal of some vertex of another mesh, from which this one was
  // made. Where colours meet, the line stays.
  void Show(const Mesh& shown) {
    shown_ = &shown;
    // Corner by corner the looks match the triangles of this mesh, so both lists must have the
    // same order. From here on, the triangles say where a corner lies and the looks say what it
    // shows.
    looks_ = shown.triangles;
    slots_.assign(looks_.size() / 3, 0);
    for (std::size_t part = 0; part < shown.parts.size(); ++part)
      std::fill_n(slots_.begin() + shown.parts[part].first / 3, shown.parts[part].count / 3, static_cast<int>(part));
    MindBones();
    FindLayers();
  }
  PlainerMesh Showing(float metres) {
    // Merges are kept from call to call, so the distances must grow. The triangles aren't closed
    // up in between either, which keeps the corners in step with looks_ and with the parts of the
    // shown mesh.
    allowed_ = metres * metres;
    while (MergeOnce() > 100) continue;  // the rest goes with the next ones
    PlainerMesh plainer{metres, {}, shown_->parts};
    const auto take = [&](int from, int to) {
      // A merged triangle has None at all three corners, so whole triangles are left out. What
      // goes into the list are vertices of the shown mesh.
      for (auto corner = static_cast<std::size_t>(from); corner < static_cast<std::size_t>(to); ++corner)
        if (mesh_.triangles[corner] != None) plainer.triangles.push_back(looks_[corner]);
    };
    if (plainer.parts.empty()) take(0, static_cast<int>(looks_.size()));
    for (Mesh::Part& part : plainer.parts) {
      const int first = static_cast<int>(plainer.triangles.size());
      take(part.first, part.first + part.count);
      part.first = first;
      part.count = static_cast<int>(plainer.triangles.size()) - first;
    }
    return plainer;
  }

 private:
  // A jacket over a shirt, a band round a hat: what lies close over something else must not sink into it.
  void FindLayers() {
    constexpr float Most = 3;  // times as much that sinking counts
    // Other pieces count within near of a vertex, and only if they are closer than clear along its
    // normal.
    const float near = std::max(0.03f, Length(shown_->bounds.extents) * 0.03f), clear = near * 0.7f;  // m
    std::vector<std::uint32_t> piece(mesh_.positions.size());
    std::iota(piece.begin(), piece.end(), 0u);
    // Finds the vertex that stands for a connected piece and shortens the path on the way. The
    // loop below joins the corners of each triangle, so pieces are what triangles hold together.
    const auto pieceOf = [&](std::uint32_t vertex) {
      while (piece[vertex] != vertex) vertex = piece[vertex] = piece[piece[vertex]];
      return vertex;
    };
    for (std::size_t corner = 0; corner < mesh_.triangles.size(); ++corner)
      piece[pieceOf(mesh_.triangles[corner])] = pieceOf(mesh_.triangles[corner / 3 * 3]);

    // Points all over the surface, by where they are.
    struct Point {
      std::uint32_t piece;
      Vec3 at;
    };
    // Cells are near wide, so whatever is within near of a point lies in its own cell or the 26
    // around it. The offset makes negative cells positive, and each axis gets 21 bits of the key.
    const auto cellOf = [&](Vec3 at, glm::ivec3 beside) {
      const glm::u64vec3 cell(glm::ivec3(glm::floor(at / near)) + beside + 0x100000);
      return cell.x << 42 | cell.y << 21 | cell.z;
    };
    struct Cell {
      std::vector<Point> points;
      // Lets the search skip cells that hold nothing but the vertex's own piece.
      bool isMixed = false;
    };
    std::unordered_map<std::uint64_t, Cell> cells;
    const auto add = [&](std::uint32_t vertex, Vec3 at) {
      Cell& cell = cells[cellOf(at, {})];
      cell.points.push_back({pieceOf(vertex), at});
      cell.isMixed |= cell.points[0].piece != cell.points.back().piece;
    };
    for (std::uint32_t vertex = 0; vertex < piece.size(); ++vertex)
      if (first_[vertex] != None) add(vertex, At(vertex));
    for (std::size_t corner = 0; corner < mesh_.triangles.size(); corner += 3) {
      const std::uint32_t* corners = &mesh_.triangles[corner];
      const Vec3 from = At(corners[0]), x = At(corners[1]) - from, y = At(corners[2]) - from;
      // Vertices alone would miss the middle of a large triangle. With near at 0.03 and a longest
      // side of 0.1, there are 1 + 3 = 4 steps along each side; 8 is the limit, and with 1 the
      // corners are enough.
      const int steps = std::min(1 + static_cast<int>(std::max({Length(x), Length(y), Length(x - y)}) / near), 8);
      for (int i = 0; i <= steps && steps > 1; ++i)
        for (int k = 0; k <= steps - i; ++k)
          add(corners[0], from + (x * static_cast<float>(i) + y * static_cast<float>(k)) / static_cast<float>(steps));
    }
    layered_.assign(piece.size(), 1);
    for (std::uint32_t vertex = 0; vertex < piece.size(); ++vertex) {
      if (first_[vertex] == None) continue;
      const Vec3 normal = NormalOf(looks_[first_[vertex]]);
      const std::uint32_t own = pieceOf(vertex);
      float height = clear;
      // Ends early once the height is so small that the factor has reached its upper bound.
      for (int i = 0; i < 27 && height * Most > clear; ++i) {
        const auto found = cells.find(cellOf(At(vertex), {i % 3 - 1, i / 3 % 3 - 1, i / 9 - 1}));
        if (found == cells.end() || (!found->second.isMixed && found->second.points[0].piece == own)) continue;
        for (const Point& point : found->second.points)
          if (point.piece != own && LengthSquared(point.at - At(vertex)) < near * near)
            height = std::min(height, std::abs(Dot(point.at - At(vertex), normal)));
      }
      // Squared like the costs it multiplies. With clear at 0.021, a height of 0.0105 gives 2² =
      // 4, and 0.007 or less gives 9. With nothing close by it is 1.
      layered_[vertex] = Square(std::min(clear / std::max(height, 1e-3f), Most));
    }
  }

  // Goes by index, not by cost: it is the growing allowance that lets cheap merges go first. Each
  // merge takes effect at once, so later vertices in the pass already see it.
  int MergeOnce() {
    int merged = 0;
    for (std::uint32_t vertex = 0; vertex < waits_.size(); ++vertex) {
      if (waits_[vertex] > allowed_ || first_[vertex] == None) continue;
      const std::uint32_t into = BestPlace(vertex);
      if (into == None) continue;
      Merge(vertex, into);
      ++merged;
    }
    return merged;
  }

  Vec3 At(std::uint32_t vertex) const { return mesh_.positions[vertex]; }
  Vec3 Across(std::uint32_t corner) const {
    const std::uint32_t* corners = &mesh_.triangles[corner / 3 * 3];
    return Cross(At(corners[1]) - At(corners[0]), At(corners[2]) - At(corners[0]));
  }
  // Steps round within the triangle: for corner 4, one later is corner 5 and two later is corner
  // 3.
  std::uint32_t Corner(std::uint32_t corner, std::uint32_t later) const {
    return mesh_.triangles[corner / 3 * 3 + (corner + later) % 3];
  }

  // What lies round a vertex, and by how many triangles each is joined to it.
  struct Neighbour {
    std::uint32_t vertex;
    int shared;
    std::uint32_t corner;  // of the first triangle, at the vertex itself
    bool isLine;           // where two colours or slots meet
    bool IsEdge() const { return shared == 1 || isLine; }
  };
  // An edge shared by one triangle is an open border, by two the inside of the surface. A line can
  // only show once a second triangle is found, by comparing what the two show at this vertex.
  void FindNeighbours(std::uint32_t vertex, std::vector<Neighbour>& into) const {
    into.clear();
    for (std::uint32_t corner = first_[vertex]; corner != None; corner = next_[corner])
      for (const std::uint32_t later : {1u, 2u}) {
        const std::uint32_t other = Corner(corner, later);
        const auto known =
            std::find_if(into.begin(), into.end(), [&](const Neighbour& one) { return one.vertex == other; });
        if (known == into.end())
          into.push_back({other, 1, corner, false});
        else
          ++known->shared, known->isLine = shown_ && IsLine(known->corner, corner);
      }
  }

  // The cheapest of its neighbours that it can go into now. If there is none, it waits until more is allowed.
  std::uint32_t BestPlace(std::uint32_t vertex) {
    // Cost and SquaredBend read round_ as well, so it must hold the neighbours of this vertex
    // until the choice is made.
    FindNeighbours(vertex, round_);
    const bool isOnBorder =
        std::any_of(round_.begin(), round_.end(), [](const Neighbour& one) { return one.shared != 2 || one.isLine; });
    float least = allowed_;
    std::uint32_t best = None;
    // Only neighbours that are too dear now set a time to try again. One that is cheap enough but
    // may not be merged sets none, so the vertex can wait until a merge beside it lowers its wait.
    waits_[vertex] = Infinity;
    for (const Neighbour& neighbour : round_) {
      // A vertex on a border or line may only move along it, or the outline would be pulled
      // inwards.
      if (isOnBorder && !neighbour.IsEdge()) continue;
      const float cost = Cost(vertex, neighbour.vertex, isOnBorder);
      if (cost > allowed_)
        waits_[vertex] = std::min(waits_[vertex], cost);
      else if (cost <= least && CanMerge(vertex, neighbour))
        least = cost, best = neighbour.vertex;
    }
    return best;
  }

  // In square metres: how far the new place lies off the planes gathered at the old one, in the
  // worst of the poses, with charges for borders, bones and colours.
  float Cost(std::uint32_t from, std::uint32_t to, bool isOnBorder) const {
    float cost = planes_[from].SquaredDistance(At(to));
    for (const Pose& pose : poses_) cost = std::max(cost, pose.planes[from].SquaredDistance(pose.positions[to]));
    if (shown_) cost *= layered_[from];
    // Beyond the limit already, so the dearer tests are spared.
    if (cost > most_) return cost;
    if (isOnBorder) cost = std::max(cost, SquaredBend(from, to));
    if (!mesh_.boneWeights.empty()) {
      const Mesh::BoneWeights &a = mesh_.boneWeights[from], &b = mesh_.boneWeights[to];
      // The weight that both have on the same bones. With 0.75 and 0.25 against 0.5 and 0.5 on the
      // same two bones it is 0.75, so at a swing of 0.03 the rest costs as much as 7.5 mm.
      float same = 0;
      for (int i = 0; i < 4; ++i)
        for (int k = 0; k < 4; ++k)
          if (a.bones[i] == b.bones[k]) same += std::min(a.weights[i], b.weights[k]);
      cost += Square((1 - same) * swing_);
    }
    if (!mesh_.colors.empty())
      cost += LengthSquared(Vec3(Vec4(mesh_.colors[from]) - Vec4(mesh_.colors[to]))) * Square(0.02f);
    return cost;
  }
  static float Square(float value) { return value * value; }

  // How far a border moves when it runs past one of its vertices.
  float SquaredBend(std::uint32_t from, std::uint32_t to) const {
    // Where more than two borders or lines meet, the vertex holds them together and stays.
    if (shown_ && std::count_if(round_.begin(), round_.end(), [](const Neighbour& one) { return one.IsEdge(); }) > 2)
      return Infinity;
    for (const Neighbour& other : round_) {
      if (!other.IsEdge() || other.vertex == to) continue;
      // Measures from the vertex to the straight piece that replaces it, between its other
      // neighbour on the border and the target. With these at (0, 0) and (2, 0) and the vertex at
      // (1, 1), the share is 0.5 and the squared distance 1, before the factor.
      const Vec3 way = At(to) - At(other.vertex), there = At(from) - At(other.vertex);
      const float share = Clamp01(Dot(there, way) / std::max(LengthSquared(way), 1e-12f));
      return LengthSquared(there - way * share) * (shown_ ? 2 : 4);
    }
    // There is no other border edge, so the line ends here and would get shorter.
    return Infinity;
  }

  // Checks the triangles that survive the merge; those that contain both vertices vanish. It fills
  // other_ and leaves round_ alone, since BestPlace is still going through that.
  bool CanMerge(std::uint32_t vertex, const Neighbour& into) {
    // Nothing may fold: the two have no more common neighbours than triangles.
    FindNeighbours(into.vertex, other_);
    int common = 0;
    for (const Neighbour& one : round_)
      common +=
          std::any_of(other_.begin(), other_.end(), [&](const Neighbour& two) { return two.vertex == one.vertex; });
    if (common != into.shared) return false;
    for (std::uint32_t corner = first_[vertex]; corner != None; corner = next_[corner]) {
      const std::uint32_t a = Corner(corner, 1), b = Corner(corner, 2);
      if (a == into.vertex || b == into.vertex) continue;
      const Vec3 now = Cross(At(a) - At(vertex), At(b) - At(vertex)),
                 then = Cross(At(a) - At(into.vertex), At(b) - At(into.vertex));
      // In a pose a triangle may tilt, but not turn over.
      for (const Pose& pose : poses_) {
        const std::vector<Vec3>& at = pose.positions;
        if (Dot(Cross(at[a] - at[vertex], at[b] - at[vertex]),
                Cross(at[a] - at[into.vertex], at[b] - at[into.vertex])) < 0)
          return false;
      }
      const float size = Length(then);
      // Neither shrunk to nothing nor turned by more than 60 degrees, for which the cosine is 0.5.
      if (size < 1e-9f || Dot(now, then) < 0.5f * Length(now) * size) return false;
      // How far the target lies above the old vertex, along the new normal; size stands in for
      // dividing by the length.
      if (Dot(At(into.vertex) - At(vertex), then) > rise_ * size) return false;
      if (shown_) {
        const std::uint32_t look = LookAt(into.vertex, corner);
        if (look == None) return false;
        const std::uint32_t* looks = &looks_[corner / 3 * 3];
        const Vec3 normals = NormalOf(looks[(corner + 1) % 3]) + NormalOf(looks[(corner + 2) % 3]) + NormalOf(look);
        // For normals of length 1, they must on average have a cosine of at least 0.5 with the new
        // triangle.
        if (Dot(then, normals) < 1.5f * size) return false;
        // The light on a long side mustn't be that of its rounded end.
        const float asBefore = Dot(now, NormalOf(looks_[corner])) / std::max(Length(now), 1e-9f);
        // The normal taken over may fit the new triangle no worse than the old one fitted before,
        // unless it still reaches the fixed bound.
        if (Dot(then, NormalOf(look)) < std::min(asBefore, mesh_.boneWeights.empty() ? 0.75f : 0.5f) * size)
          return false;
      }
      if (!mesh_.normals.empty() &&
          Dot(then, mesh_.normals[a] + mesh_.normals[b] + mesh_.normals[into.vertex]) < 1.5f * size)
        return false;
    }
    return true;
  }

  // Of what the corners show.
  Vec3 NormalOf(std::uint32_t look) const { return shown_->normals.empty() ? Zero : shown_->normals[look]; }
  Vec2 UvOf(std::uint32_t look) const { return shown_->uvs.empty() ? Vec2{} : shown_->uvs[look]; }
  // Another slot or a clearly different colour gives -1, which fails each test against 0.7. That
  // bound lets normals differ by about 45 degrees.
  float Likeness(std::uint32_t corner, std::uint32_t other) const {  // of colour and normal: 1 at most
    constexpr float SameColor = 0.05f;
    const std::uint32_t a = looks_[corner], b = looks_[other];
    if (slots_[corner / 3] != slots_[other / 3] ||
        (!shown_->colors.empty() &&
         LengthSquared(Vec3(Vec4(shown_->colors[a]) - Vec4(shown_->colors[b]))) > SameColor * SameColor))
      return -1;
    return shown_->normals.empty() ? 1 : Dot(NormalOf(a), NormalOf(b));
  }
  // A jump in texture coordinates makes a line too, even where colour and normal agree.
  bool IsLine(std::uint32_t corner, std::uint32_t other) const {  // between two corners of one vertex
    return Likeness(corner, other) < 0.7f || Distance(UvOf(looks_[corner]), UvOf(looks_[other])) > 0.01f;
  }
  // What a corner shows when it moves to another vertex, the most like what it shows now.
  std::uint32_t LookAt(std::uint32_t vertex, std::uint32_t corner) const {
    std::uint32_t best = None;
    float most = -Infinity;
    for (std::uint32_t other = first_[vertex]; other != None; other = next_[other]) {
      const float likeness = Likeness(corner, other);
      if (likeness < 0.7f) continue;
      // Among corners that are alike enough, nearness in texture coordinates counts as well, so
      // that a corner stays on its own side of a seam.
      const float now = likeness - Distance(UvOf(looks_[corner]), UvOf(looks_[other]));
      if (now > most) most = now, best = looks_[other];
    }
    return best;
  }

  // Expects that CanMerge agreed. The neighbours are noted first, since the lists they come from
  // are taken apart below.
  void Merge(std::uint32_t vertex, std::uint32_t into) {
    FindNeighbours(vertex, changed_);
    if (shown_) {
      // Has to come before the relinking: LookAt must see only the corners that the target had so
      // far.
      newLooks_.clear();
      for (std::uint32_t corner = first_[vertex]; corner != None; corner = next_[corner])
        newLooks_.emplace_back(corner, LookAt(into, corner));
      for (const auto& [corner, look] : newLooks_)
        if (look != None) looks_[corner] = look;
    }
    std::uint32_t last = None;
    for (std::uint32_t corner = first_[vertex], next; corner != None; corner = next) {
      next = next_[corner];
      const std::uint32_t a = corner / 3 * 3;
      if (Corner(corner, 1) == into || Corner(corner, 2) == into) {
        // Unlink finds the list through the vertex of the corner, so this comes before the corners
        // are set to None.
        for (std::uint32_t i = 0; i < 3; ++i)
          if (a + i != corner) Unlink(a + i);
        mesh_.triangles[a] = mesh_.triangles[a + 1] = mesh_.triangles[a + 2] = None;
        continue;
      }
      mesh_.triangles[corner] = into;
      // The survivors form a chain of their own, which is then put in front of the target's list.
      // That overwrites next_, so the following corner is read beforehand.
      next_[corner] = last;
      last = corner;
    }
    for (std::uint32_t corner = last; corner != None;) {
      const std::uint32_t next = next_[corner];
      next_[corner] = first_[into];
      first_[into] = corner;
      corner = next;
    }
    first_[vertex] = None;
    // The target now answers for the planes of both, so later merges are measured against the
    // surface as it was at the start, not against the last result.
    planes_[into].Add(planes_[vertex]);
    for (Pose& pose : poses_) pose.planes[into].Add(pose.planes[vertex]);
    // The target's place may be a cheap one for those around it. This leaves out poses, layers and
    // other charges, which can only add to the cost, so at worst a vertex is tried in vain.
    for (const Neighbour& one : changed_)
      waits_[one.vertex] = std::min(waits_[one.vertex], planes_[one.vertex].SquaredDistance(At(into)));
  }

  // The corner must be in the list of its vertex. If it was the last one there, the vertex counts
  // as gone from then on.
  void Unlink(std::uint32_t corner) {
    std::uint32_t* link = &first_[mesh_.triangles[corner]];
    while (*link != corner) link = &next_[*link];
    *link = next_[corner];
  }

  // Leaves out what is gone.
  void Tidy() {
    std::vector<std::uint32_t> places(mesh_.positions.size(), None);
    std::uint32_t kept = 0;
    for (std::uint32_t vertex = 0; vertex < places.size(); ++vertex)
      if (first_[vertex] != None) places[vertex] = kept++;
    const auto keep = [&](auto& list) {
      if (list.empty()) return;
      // A new place is never behind the old one, so the list can be closed up within itself.
      for (std::uint32_t vertex = 0; vertex < places.size(); ++vertex)
        if (places[vertex] != None) list[places[vertex]] = list[vertex];
      list.resize(kept);
    };
    keep(mesh_.positions);
    keep(mesh_.normals);
    keep(mesh_.uvs);
    keep(mesh_.colors);
    keep(mesh_.boneWeights);
    std::vector<std::uint32_t> triangles;
    const auto take = [&](int from, int to) {
      for (int corner = from; corner < to; ++corner)
        if (const std::uint32_t vertex = mesh_.triangles[static_cast<std::size_t>(corner)]; vertex != None)
          triangles.push_back(places[vertex]);
    };
    if (mesh_.parts.empty()) take(0, static_cast<int>(mesh_.triangles.size()));
    for (Mesh::Part& part : mesh_.parts) {
      const int first = static_cast<int>(triangles.size());
      take(part.first, part.first + part.count);
      part.first = first;
      part.count = static_cast<int>(triangles.size()) - first;
    }
    // The corner lists still have the old numbering, so no merging can follow.
    mesh_.triangles = std::move(triangles);
  }

  Mesh& mesh_;
  const float most_;                  // m²
  const float rise_;                  // m that the surface may come to lie above a vertex that goes
  float allowed_ = 0;                 // m², at present
  float swing_ = 0.03f;               // m that a bone moves what follows it
  std::vector<std::uint32_t> first_;  // corner at each vertex
  std::vector<std::uint32_t> next_;   // corner at the same vertex
  std::vector<Planes> planes_;
  std::vector<float> waits_;  // m² that must be allowed before a vertex can go
  // Kept as members to reuse their memory, and apart because round_ must survive the filling of
  // other_.
  std::vector<Neighbour> round_, other_, changed_;
  struct Pose {
    std::vector<Vec3> positions;
    std::vector<Planes> planes;
    explicit Pose(std::vector<Vec3> positions) : positions(std::move(positions)) {}
  };
  std::vector<Pose> poses_;
  const Mesh* shown_ = nullptr;
  std::vector<std::uint32_t> looks_;  // the vertex of that mesh which each corner shows
  std::vector<int> slots_;            // of each triangle
  std::vector<float> layered_;        // how much more it counts that a vertex sinks
  std::vector<std::pair<std::uint32_t, std::uint32_t>> newLooks_;
};

// Vertices that only colours, normals or slots keep apart become one.
void Weld(Mesh& mesh, const std::vector<Mesh::BlendShape>& shapes) {
  // Folds the moves of a vertex in all shapes into one number, so that vertices in the same place
  // that part in some shape get different keys.
  std::vector<float> moves(mesh.positions.size());
  for (std::size_t shape = 0; shape < shapes.size(); ++shape)  // lips part
    for (std::size_t vertex = 0; vertex < moves.size(); ++vertex)
      moves[vertex] += Dot(shapes[shape].moves[vertex], Vec3(1, 1.37f, 1.91f)) * static_cast<float>(shape + 1);
  const auto key = [&](std::uint32_t vertex) {
    const Vec3 at = mesh.positions[vertex];
    const Mesh::BoneWeights bones = mesh.boneWeights.empty() ? Mesh::BoneWeights{} : mesh.boneWeights[vertex];
    // Plain arrays would go into the tuple as pointers and be compared by address, hence the
    // copies.
    return std::tuple(at.x, at.y, at.z, moves[vertex], std::to_array(bones.bones), std::to_array(bones.weights));
  };
  std::vector<std::uint32_t> order(mesh.positions.size()), into(order.size());
  std::iota(order.begin(), order.end(), 0u);
  // Equal keys now lie side by side, and the loop below passes the first vertex of such a run on
  // to the others: 4, 7, 2 all become 4.
  std::ranges::sort(order, {}, key);
  for (std::size_t i = 0; i < order.size(); ++i)
    into[order[i]] = i > 0 && key(order[i]) == key(order[i - 1]) ? into[order[i - 1]] : order[i];
  // Vertices are left in the list even when unused, so their numbers still fit the source mesh and
  // its shapes.
  for (std::uint32_t& vertex : mesh.triangles) vertex = into[vertex];
}

// Its surface alone.
std::unique_ptr<Mesh> Bare(const Mesh& mesh, std::vector<std::uint32_t> triangles) {
  auto bare = std::make_unique<Mesh>();
  bare->name = mesh.name;
  bare->path = mesh.path;
  // Without normals, colours and texture coordinates, only place, bones and shapes can keep
  // vertices apart. The triangles keep their order, which Show relies on.
  bare->positions = mesh.positions;
  bare->boneWeights = mesh.boneWeights;
  bare->triangles = std::move(triangles);
  Weld(*bare, mesh.blendShapes);
  return bare;
}

std::vector<PlainerMesh> AllPlainer(const Mesh& mesh) {
  constexpr float Steps[] = {0.002f, 0.003f, 0.0045f, 0.0065f, 0.009f, 0.0125f, 0.0175f, 0.025f};  // m
  constexpr float Share = 0.06f;  // of the size: a pupil must stay on its eye
  const auto bare = Bare(mesh, mesh.triangles);
  // One Thinner serves all the steps, each going on from the last, so its limit is that of the
  // coarsest.
  Thinner thinner(*bare, Steps[std::size(Steps) - 1]);
  for (const Mesh::BlendShape& shape : mesh.blendShapes) {
    std::vector<Vec3> positions = mesh.positions;
    for (std::size_t i = 0; i < positions.size(); ++i) positions[i] += shape.moves[i];
    thinner.Mind(std::move(positions));
  }
  thinner.Show(mesh);
  std::vector<PlainerMesh> all;
  std::size_t last = mesh.triangles.size();
  for (const float metres : Steps) {
    // With extents 0.1 long the limit is 0.006, so only the first three steps are tried.
    if (metres > Length(mesh.bounds.extents) * Share) break;
    PlainerMesh plainer = thinner.Showing(metres);
    // Not worth keeping unless at least a tenth fewer than in the last one kept. Its merges stay
    // and count towards the next step.
    if (plainer.triangles.size() > last * 9 / 10) continue;
    last = plainer.triangles.size();
    all.push_back(std::move(plainer));
  }
  return all;
}

// It may lie deeper than the skin that it stands for, the more so the larger it is. Where it lies higher, it throws
// spots onto that skin.
std::unique_ptr<Mesh> Caster(const Mesh& mesh) {
  constexpr float Share = 0.006f, Finest = 0.015f, Coarsest = 0.03f, Rise = 0.002f;  // of the size; m
  auto caster = Bare(mesh, mesh.triangles);
  // Extents of length 4 give 0.024. Shapes, colours and slots play no part here, and bones only
  // through the flat charge in Cost.
  Thinner(*caster, Clamp(Length(mesh.bounds.extents) * Share, Finest, Coarsest), Rise).Run();
  return caster;
}

// Stands for a skin that is plainer itself, so it is drawn in by as much as it may rise.
std::unique_ptr<Mesh> FarCaster(const Mesh& mesh, const PlainerMesh& plainest) {
  constexpr float Most = 0.08f, Rise = 0.014f;  // m
  auto caster = Bare(mesh, plainest.triangles);
  Thinner thinner(*caster, Most, Rise);
  thinner.MindBones();
  thinner.Run();
  caster->RecomputeNormals();
  // The normals were made afresh from the thinned surface, as Bare leaves them out.
  for (std::size_t i = 0; i < caster->positions.size(); ++i) caster->positions[i] -= caster->normals[i] * Rise;
  return caster;
}

}  // namespace

void MakePlainer(const Mesh& mesh) {
  // Counted in corners, three to a triangle.
  constexpr std::size_t Few = 60 * 3, FewForShadows = 200 * 3;
  if (mesh.triangles.size() < Few) return;
  Mesh::OnDevice& device = mesh.device.Get();
  auto all = std::make_shared<std::vector<PlainerMesh>>(AllPlainer(mesh));
  // The version set at the end vouches for the casters too, so old ones must not be left behind
  // when no new ones are made.
  device.caster.reset();
  device.farCaster.reset();
  if (mesh.triangles.size() >= FewForShadows && mesh.blendShapes.empty()) {
    device.caster = Caster(mesh);
    if (!all->empty()) device.farCaster = FarCaster(mesh, all->back());
  }
  device.plainer = std::move(all);
  device.plainerVersion = mesh.version;
}

// Falls back on the mesh itself if there is no caster or it was made for another version, and on
// the near caster if there is no far one.
const Mesh& CasterOf(const Mesh& mesh, bool isPlainer) {
  const Mesh::OnDevice& device = mesh.device.Get();
  if (!device.caster || device.plainerVersion != mesh.version) return mesh;
  return isPlainer && device.farCaster ? *device.farCaster : *device.caster;
}

// The lists hold vertex numbers, so both meshes must number their vertices alike. Casters aren't
// passed on.
void SharePlainer(const Mesh& from, const Mesh& with) {
  const Mesh::OnDevice& device = from.device.Get();
  if (!device.plainer || device.plainerVersion != from.version) return;
  with.device.Get().plainer = device.plainer;
  with.device.Get().plainerVersion = with.version;
}

// From fine to coarse, and empty if nothing was made for this version. The span only views the
// list, so it must not outlive it.
std::span<const PlainerMesh> PlainerOf(const Mesh& mesh) {
  const Mesh::OnDevice& device = mesh.device.Get();
  if (!device.plainer || device.plainerVersion != mesh.version) return {};
  return *device.plainer;
}

// Meshes with shapes are left as they are, because Tidy renumbers the vertices but not the moves
// of the shapes. Nothing is welded here, so a seam between doubled vertices counts as an open
// border.
void Thin(Mesh& mesh, float metres) {
  if (!mesh.blendShapes.empty() || mesh.triangles.empty()) return;
  Thinner(mesh, metres).Run();
  mesh.RecomputeBounds();
  mesh.Changed();
}

}  // namespace Engine
