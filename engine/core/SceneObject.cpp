/*
 * Keeps the tree of objects and the pose of each. Poses are stored relative to the parent: setters
 * write local values and mark the object and all below it as moved, and the world matrix is worked
 * out only when it is read. World setters convert to the parent's space and then use the local
 * ones. Changes of place, activity and components are passed on to Scheduler, which also carries
 * out destruction. Templates use the same code but are neither counted as living nor listed among
 * the roots.
 */
#include "engine/core/SceneObject.h"

#include <algorithm>
#include <cstring>

#include "engine/core/Ids.h"
#include "engine/core/Log.h"
#include "engine/core/Scheduler.h"

namespace Engine {

// ---- The tree ------------------------------------------------------------------------------------

SceneObject::SceneObject(std::string name, SceneObject* parent) : SceneObject(std::move(name), parent, Made::ByCode) {}

SceneObject::SceneObject(std::string name, SceneObject* parent, Made made) : parent_(parent), name_(std::move(name)) {
  // A child is always of its parent's kind; only without a parent does made decide.
  template_ = parent ? parent->template_ : made == Made::Stored;
  if (made == Made::ByCode && !template_) Scheduler::CheckRoom(name_);
  if (!template_) ++Scheduler::Living();
  if (parent) parent->children_.push_back(this);
  // Copies and stored trees stop here: they are linked to their parent, but not entered among the
  // roots or activated yet.
  if (made != Made::ByCode) return;
  if (!parent) Scheduler::Roots().push_back(this);
  Scheduler::FollowParents(*this);
}

SceneObject::~SceneObject() {
  if (!template_) --Scheduler::Living();
}

void SceneObject::SetLayer(int layer) {
  // 40 becomes 31, and setting 40 again then changes nothing and notifies nobody.
  layer = Clamp(layer, 0, 31);
  if (layer == layer_) return;
  layer_ = layer;
  Scheduler::Notify(*this);
}

void SceneObject::SetLayerInChildren(int layer) {
  SetLayer(layer);
  for (SceneObject* child : children_) child->SetLayerInChildren(layer);
}

void SceneObject::SetActive(bool active) {
  active_ = active;
  if (!ended_) Scheduler::FollowParents(*this);
}

void SceneObject::SetParent(SceneObject* parent, Keep keep) {
  if (parent == parent_ || ended_) return;
  // IsBelow counts the object itself, so this also refuses to make it its own parent.
  if (parent && parent->IsBelow(*this)) return Log::Error("an object can't become a child of its own child", this);
  // With no parent the test is template_ itself: a part of a template can't be moved to the top of
  // the scene.
  if (parent ? parent->template_ != template_ : template_)
    return Log::Error("scene and templates can't share objects", this);

  // Read before the parent changes, since all three depend on it.
  const Vec3 position = Position(), scale = Scale();
  const Quat rotation = Rotation();
  Scheduler::Detach(*this);
  parent_ = parent;
  (parent ? parent->children_ : Scheduler::Roots()).push_back(this);
  MarkMoved();
  if (keep == Keep::WorldPose) {
    const Vec3 outer = parent ? parent->Scale() : One;
    // A world scale of 6 under a parent of 2 gives a local 3. Where the parent is flat no local
    // value could restore the scale, so the old one stays. Written directly, as MarkMoved above
    // has already marked the object.
    for (int axis = 0; axis < 3; ++axis)
      if (outer[axis] != 0) localScale_[axis] = scale[axis] / outer[axis];
    SetPose(position, rotation);
  }
  Scheduler::FollowParents(*this);
  Scheduler::NotifyBelow(*this);
}

int SceneObject::ChildIndex() const {
  const auto& siblings = parent_ ? parent_->children_ : Scheduler::Roots();
  // An object that is not in the list gets the list's size.
  return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SetChildIndex(int index) {
  // The top of a stored tree has no list of siblings to move in.
  if (ended_ || (template_ && !parent_)) return;
  // Taken out first, so the index counts among the others: in A B C D, moving A to 2 gives B C A
  // D. Too large an index puts it last.
  Scheduler::Detach(*this);
  auto& siblings = parent_ ? parent_->children_ : Scheduler::Roots();
  siblings.insert(siblings.begin() + Clamp(index, 0, static_cast<int>(siblings.size())), this);
}

SceneObject* SceneObject::Child(std::string_view name) const {
  for (SceneObject* child : children_)
    if (child->name_ == name) return child;
  return nullptr;
}

SceneObject* SceneObject::Descendant(std::string_view name) const {
  if (name_ == name) return const_cast<SceneObject*>(this);
  // The first child's whole tree comes before the second child, so a deep match there wins over a
  // nearer one further on.
  for (const SceneObject* child : children_)
    if (SceneObject* found = child->Descendant(name)) return found;
  return nullptr;
}

SceneObject* SceneObject::AtPath(std::string_view path) const {
  const std::size_t end = path.find('/');
  SceneObject* child = Child(path.substr(0, end));
  // Each step takes the first child of that name and doesn't come back to try a namesake: if the
  // first of two "Eyes" has no "LeftEye", "Eyes/LeftEye" gives null.
  return !child || end == path.npos ? child : child->AtPath(path.substr(end + 1));
}

bool SceneObject::IsBelow(const SceneObject& other) const {
  for (const SceneObject* at = this; at; at = at->parent_)
    if (at == &other) return true;
  return false;
}

SceneObject& SceneObject::Root() {
  SceneObject* top = this;
  while (top->parent_) top = top->parent_;
  return *top;
}

SceneObject* FindObject(std::string_view name) {
  // A local struct, because the search calls itself. An inactive object is passed over with
  // everything below it.
  struct {
    std::string_view name;
    SceneObject* In(const std::vector<SceneObject*>& objects) const {
      for (SceneObject* object : objects) {
        if (!object->IsActiveInScene()) continue;
        if (object->Name() == name) return object;
        if (SceneObject* found = In(object->Children())) return found;
      }
      return nullptr;
    }
  } const search{name};
  return search.In(Scheduler::Roots());
}

// The world pose is kept, by SetParent's default. An object already at the top stays as it is.
void KeepAcrossLevels(SceneObject& object) { object.SetParent(nullptr); }

// ---- The pose ------------------------------------------------------------------------------------

namespace {
// Scales first, then turns, then moves: each column is a turned axis times its scale, and the last
// is the position.
Mat4 MatrixOf(Vec3 position, Quat rotation, Vec3 scale) {
  const glm::mat3 turn(rotation);
  return {Vec4(turn[0] * scale.x, 0), Vec4(turn[1] * scale.y, 0), Vec4(turn[2] * scale.z, 0), Vec4(position, 1)};
}

// Leaves out the matrix's position, which callers add where they need it.
Vec3 Turned(const Mat4& matrix, Vec3 v) {
  return Vec3(matrix[0]) * v.x + Vec3(matrix[1]) * v.y + Vec3(matrix[2]) * v.z;
}

// Of matrices without perspective. Every figure has hundreds of objects that move, so a column goes in one piece.
Mat4 Joined(const Mat4& outer, const Mat4& inner) {
  using Column = float __attribute__((vector_size(16)));
  // Copied in and out, as a Mat4 need not have the alignment of a Column. The inner matrix's last
  // row is taken to be 0, 0, 0, 1, so the outer position enters only the last column.
  Column from[4], to[4];
  std::memcpy(from, &outer[0].x, sizeof(from));
  for (int i = 0; i < 4; ++i) to[i] = from[0] * inner[i].x + from[1] * inner[i].y + from[2] * inner[i].z;
  to[3] += from[3];
  Mat4 joined;
  std::memcpy(&joined[0].x, to, sizeof(to));
  return joined;
}

// Of its turn and scale; none when it is flat.
std::optional<glm::mat3> InverseOf(const Mat4& matrix) {
  const Vec3 x(matrix[0]), y(matrix[1]), z(matrix[2]);
  const float volume = Dot(x, Cross(y, z));
  // Refuses zero, infinite, NaN and subnormal volumes, so 1 / volume stays finite. A scale of
  // 1e-13 on all axes gives about 1e-39 and counts as flat, too.
  if (!std::isnormal(volume)) return std::nullopt;
  // The rows of the inverse are these cross products over the volume. With scales 2, 1, 1 the
  // volume is 2 and the first row is (1, 0, 0) / 2.
  return glm::transpose(glm::mat3(Cross(y, z), Cross(z, x), Cross(x, y))) * (1 / volume);
}

Quat Unit(Quat rotation) {
  // This is the squared length, hence the root below. A rotation that is near enough to 1 is
  // returned bit for bit, so setting it again compares equal and moves nothing.
  const float length = glm::dot(rotation, rotation);
  if (length == 0) return Quat();
  return std::abs(length - 1) < 1e-6f ? rotation : rotation * (1 / std::sqrt(length));
}
}  // namespace

void SceneObject::MarkMoved() {
  // All below is marked already, so a second change before the next read costs nothing more:
  // SetPose marks the tree once.
  if (moved_) return;
  moved_ = true;
  for (SceneObject* child : children_) child->MarkMoved();
}

void SceneObject::Refresh() const {
  const Mat4 local = MatrixOf(localPosition_, localRotation_, localScale_);
  if (parent_) {
    // Looking at the parent alone is enough: if it is up to date, so is everything above it, since
    // a move marks all that lies below.
    if (parent_->moved_) parent_->Refresh();
    localToWorld_ = Joined(parent_->localToWorld_, local);
    // Joined from rotations alone, as the matrix also holds scale and could be mirrored by a
    // negative one.
    rotation_ = parent_->rotation_ * localRotation_;
  } else {
    localToWorld_ = local;
    rotation_ = localRotation_;
  }
  moved_ = false;
  ++poseVersion_;
}

const Mat4& SceneObject::LocalToWorld() const {
  if (moved_) Refresh();
  return localToWorld_;
}

Vec3 SceneObject::Position() const { return Vec3(LocalToWorld()[3]); }

Quat SceneObject::Rotation() const {
  if (moved_) Refresh();
  return rotation_;
}

Vec3 SceneObject::Scale() const {
  // Taken from the local scales, since the lengths of the matrix's columns would lose the sign:
  // (3, 1, -1) under (2, 1, 1) gives (6, 1, -1).
  Vec3 scale = localScale_;
  for (const SceneObject* at = parent_; at; at = at->parent_) scale *= at->localScale_;
  return scale;
}

void SceneObject::SetPosition(Vec3 position) { SetLocalPosition(parent_ ? parent_->PointToLocal(position) : position); }
void SceneObject::SetRotation(Quat rotation) {
  SetLocalRotation(parent_ ? Inverse(parent_->Rotation()) * rotation : rotation);
}
void SceneObject::SetPose(Vec3 position, Quat rotation) {
  SetPosition(position);
  SetRotation(rotation);
}

void SceneObject::SetLocalPosition(Vec3 position) {
  // Setting the same value again leaves PoseVersion as it was.
  if (position == localPosition_) return;
  localPosition_ = position;
  MarkMoved();
}
void SceneObject::SetLocalRotation(Quat rotation) {
  if (rotation == localRotation_) return;
  localRotation_ = Unit(rotation);
  MarkMoved();
}
void SceneObject::SetLocalPose(Vec3 position, Quat rotation) {
  SetLocalPosition(position);
  SetLocalRotation(rotation);
}
void SceneObject::SetLocalScale(Vec3 scale) {
  if (scale == localScale_) return;
  localScale_ = scale;
  MarkMoved();
}

void SceneObject::LookAt(Vec3 point, Vec3 up) {
  const Vec3 forward = point - Position();
  // A point at the object's own position gives no direction, and the rotation stays.
  if (Normalize(forward) != Zero) SetRotation(LookRotation(forward, up));
}

Vec3 SceneObject::PointToWorld(Vec3 local) const {
  const Mat4& matrix = LocalToWorld();
  return Turned(matrix, local) + Vec3(matrix[3]);
}

Vec3 SceneObject::PointToLocal(Vec3 world) const {
  const Mat4& matrix = LocalToWorld();
  if (const auto inverse = InverseOf(matrix)) return *inverse * (world - Vec3(matrix[3]));

  // Flat in some axis: that part of the answer is 0.
  const Vec3 outer = parent_ ? parent_->PointToLocal(world) : world;
  const Vec3 turned = Inverse(localRotation_) * (outer - localPosition_);
  Vec3 local{};
  for (int axis = 0; axis < 3; ++axis)
    if (localScale_[axis] != 0) local[axis] = turned[axis] / localScale_[axis];
  return local;
}

Mat4 SceneObject::WorldToLocal() const {
  // A flat object gets a zero matrix that takes every point to the origin, whereas PointToLocal
  // still answers for the axes that aren't flat.
  const glm::mat3 inverse = InverseOf(LocalToWorld()).value_or(glm::mat3(0.0f));
  Mat4 matrix(inverse);
  matrix[3] = Vec4(inverse * -Position(), 1);
  return matrix;
}

// ---- Components ----------------------------------------------------------------------------------

Component& SceneObject::AddComponent(const ComponentType& type) {
  // A second request for a single type returns the present component, unless its end has begun;
  // then a new one is made.
  if (type.single)
    for (const auto& component : components_)
      if (&component->Type() == &type && !component->ended_) return *component;
  Scheduler::AddCompanions(*this, type);
  Component& component = *Scheduler::MakeComponent(*this, type);
  Scheduler::Settle(component);
  Scheduler::NotifyBelow(*this);
  return component;
}

void* SceneObject::Find(const Cast& cast) const {
  // The cast's result is passed on untouched: for an interface it may differ from the component's
  // address, so the caller must turn it back into the very type that the cast was made for.
  for (const auto& component : components_)
    if (void* match = cast(*component)) return match;
  return nullptr;
}

void* SceneObject::FindInParents(const Cast& cast, Search search) const {
  for (const SceneObject* at = this; at; at = at->parent_)
    if (at->Counts(search))
      if (void* match = at->Find(cast)) return match;
  return nullptr;
}

void* SceneObject::FindInChildren(const Cast& cast, Search search) const {
  // Ends the search for the whole tree below, as nothing under an inactive object is active.
  if (!Counts(search)) return nullptr;
  if (void* match = Find(cast)) return match;
  for (const SceneObject* child : children_)
    if (void* match = child->FindInChildren(cast, search)) return match;
  return nullptr;
}

void SceneObject::VisitInChildren(const Cast& cast, Search search, void (*take)(void* match, void* into),
                                  void* into) const {
  if (!Counts(search)) return;
  // Runs over the live lists, so take must not add or remove components or children.
  for (const auto& component : components_)
    if (void* match = cast(*component)) take(match, into);
  for (const SceneObject* child : children_) child->VisitInChildren(cast, search, take, into);
}

// ---- Destruction ---------------------------------------------------------------------------------

void Destroy(Object* target) { Destroy(target, 0); }

void Destroy(Object* target, float seconds) {
  // 0 stands for the end of this frame, and negative times are treated alike. 5 seconds asked for
  // at 12 come due at 17.
  if (target) Scheduler::EndLater(*target, seconds > 0 ? TheClock().Now() + seconds : 0);
}

void DestroyNow(Object* target) {
  auto* component = dynamic_cast<Component*>(target);
  // A component is judged by its owner, so one that sits on a template is refused as well. For
  // null both casts give null, and nothing happens.
  auto* object = component ? &component->Owner() : dynamic_cast<SceneObject*>(target);
  if (!object) return;
  if (object->IsTemplate()) return Log::Error("a template can't be destroyed", target);
  if (component)
    Scheduler::End(*component);
  else
    Scheduler::End(*object);
}

}  // namespace Engine
