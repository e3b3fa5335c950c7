/*
 * Copies a tree of scene objects in steps: objects and bare components are made first, the pairs
 * of original and copy are sorted, then fields are carried over by way of a tape. A Recorder walks
 * the fields of one component and queues their values by kind; a Player walks its twin's fields in
 * the same order and takes them out again, turning references into the original into references
 * into the copy. The copy stays unplaced until Place, so that name and pose can be set before. One
 * tape serves every call of Copy and is emptied after each component.
 */
#include "engine/core/Copier.h"

#include <algorithm>
#include <set>

#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/Scheduler.h"

namespace Engine {

namespace {

// Values in the order in which fields were visited. It keeps its memory from copy to copy.
template <class T>
class Queue {
 public:
  void Put(const T& value) {
    // Slots left from earlier copies are overwritten before the vector grows, so strings and
    // curves can reuse their own memory too.
    if (end_ < items_.size())
      items_[end_] = value;
    else
      items_.push_back(value);
    ++end_;
  }
  // An exhausted queue gives a default value instead of reading stale slots behind end_.
  T Take() { return next_ < end_ ? items_[next_++] : T(); }
  // Includes slots behind end_, so it is exact only for a queue that has not been cleared and
  // refilled.
  const std::vector<T>& All() const { return items_; }
  // With letGo the values are destroyed as well; otherwise they stay in their slots until
  // overwritten.
  void Clear(bool letGo = false) {
    end_ = next_ = 0;
    if (letGo) items_.clear();
  }

 private:
  std::vector<T> items_;
  std::size_t end_ = 0, next_ = 0;
};

struct Tape {
  Queue<std::int64_t> wholes;
  Queue<double> numbers;
  Queue<Vec4> vectors;
  Queue<std::string> texts;
  Queue<Curve> curves;
  Queue<Gradient> gradients;
  Queue<Ref<Object>> references;
  Queue<std::shared_ptr<Asset>> assets;

  void Clear() {
    wholes.Clear(), numbers.Clear(), vectors.Clear(), texts.Clear(), curves.Clear(), gradients.Clear();
    // References and assets must not linger here: a kept shared_ptr would hold an asset in memory
    // after its last user is gone.
    references.Clear(true), assets.Clear(true);
  }
};

// Sets() is false, so the visitor leaves lists, maps and optionals as they are, and each answer
// about their shape repeats what is present. These answers go on the tape too, since the Player
// must make the same shape before it takes the contents.
class Recorder final : public FieldVisitor {
 public:
  explicit Recorder(Tape& tape) : tape_(tape) {}
  bool Sets() const override { return false; }

 protected:
  bool Enter(std::string_view) override { return true; }
  bool EnterElement(std::size_t) override { return true; }
  void Leave() override {}
  std::size_t ListSize(std::size_t present) override {
    tape_.wholes.Put(static_cast<std::int64_t>(present));
    return present;
  }
  std::vector<std::string> MapKeys(const std::vector<std::string>& present) override {
    // The count goes before the keys, because the Player needs it to know how many texts are keys.
    tape_.wholes.Put(static_cast<std::int64_t>(present.size()));
    for (const auto& key : present) tape_.texts.Put(key);
    return present;
  }
  bool IsNull(bool present) override {
    // Puts 1 for a filled optional and 0 for an empty one; after a 0 no contents follow.
    tape_.wholes.Put(present);
    return !present;
  }
  void Value(bool& value) override { tape_.wholes.Put(value); }
  void Value(std::int64_t& value) override { tape_.wholes.Put(value); }
  void Value(double& value) override { tape_.numbers.Put(value); }
  // Floats share the queue of vectors, with the unused parts zero; the Player must take each type
  // from the queue used here.
  void Value(float& value) override { tape_.vectors.Put(Vec4(value, 0, 0, 0)); }
  void Value(std::string& value) override { tape_.texts.Put(value); }
  void Value(Vec2& value) override { tape_.vectors.Put(Vec4(value, 0, 0)); }
  void Value(Vec3& value) override { tape_.vectors.Put(Vec4(value, 0)); }
  void Value(Vec4& value) override { tape_.vectors.Put(value); }
  void Value(Quat& value) override { tape_.vectors.Put(Vec4(value.x, value.y, value.z, value.w)); }
  void Value(Color& value) override { tape_.vectors.Put(Vec4(value)); }
  void Value(Curve& value) override { tape_.curves.Put(value); }
  void Value(Gradient& value) override { tape_.gradients.Put(value); }
  void Enumeration(std::int64_t& value, const std::string_view*, int, int) override { tape_.wholes.Put(value); }
  void Reference(Ref<Object>& target, const Wanted&) override { tape_.references.Put(target); }
  void AssetReference(std::shared_ptr<Asset>& asset, std::shared_ptr<Asset> (*)(std::string_view),
                      const char*) override {
    tape_.assets.Put(asset);
  }

 private:
  Tape& tape_;
};

// Where each object and component of the original went.
class Counterparts {
 public:
  void Add(const Object& original, Object& copy) { pairs_.push_back({&original, &copy}); }
  // Must run after the last Add and before the first Of, whose binary search needs the order.
  void Sort() { std::sort(pairs_.begin(), pairs_.end()); }
  Object* Of(Object* original) const {  // itself when it lies outside
    // A null second half sorts before any copy, so the search lands on the pair of this original
    // if there is one. A null original has no pair and comes back as null.
    const auto found = std::lower_bound(pairs_.begin(), pairs_.end(), Pair{original, nullptr});
    return found != pairs_.end() && found->first == original ? found->second : original;
  }

 private:
  using Pair = std::pair<const Object*, Object*>;
  std::vector<Pair> pairs_;
};

// Each method mirrors the Recorder's method for the same type. Since the queues hold no names, the
// two walks must visit the same fields in the same order, or values end up in wrong fields.
class Player final : public FieldVisitor {
 public:
  Player(Tape& tape, const Counterparts& counterparts) : tape_(tape), counterparts_(counterparts) {}
  bool Sets() const override { return true; }

 protected:
  bool Enter(std::string_view) override { return true; }
  bool EnterElement(std::size_t) override { return true; }
  void Leave() override {}
  std::size_t ListSize(std::size_t) override { return static_cast<std::size_t>(tape_.wholes.Take()); }
  std::vector<std::string> MapKeys(const std::vector<std::string>&) override {
    std::vector<std::string> keys(static_cast<std::size_t>(tape_.wholes.Take()));
    for (auto& key : keys) key = tape_.texts.Take();
    return keys;
  }
  // A taped 1 means filled, so this gives false and the visitor fills the optional before visiting
  // its contents.
  bool IsNull(bool) override { return tape_.wholes.Take() == 0; }
  void Value(bool& value) override { value = tape_.wholes.Take() != 0; }
  void Value(std::int64_t& value) override { value = tape_.wholes.Take(); }
  void Value(double& value) override { value = tape_.numbers.Take(); }
  void Value(float& value) override { value = tape_.vectors.Take().x; }
  void Value(std::string& value) override { value = tape_.texts.Take(); }
  void Value(Vec2& value) override { value = Vec2(tape_.vectors.Take()); }
  void Value(Vec3& value) override { value = Vec3(tape_.vectors.Take()); }
  void Value(Vec4& value) override { value = tape_.vectors.Take(); }
  void Value(Quat& value) override {
    const Vec4 parts = tape_.vectors.Take();
    // The tape holds x, y, z, w, while the constructor wants w first.
    value = Quat(parts.w, parts.x, parts.y, parts.z);
  }
  void Value(Color& value) override { value = Color(tape_.vectors.Take()); }
  void Value(Curve& value) override { value = tape_.curves.Take(); }
  void Value(Gradient& value) override { value = tape_.gradients.Take(); }
  void Enumeration(std::int64_t& value, const std::string_view*, int, int) override { value = tape_.wholes.Take(); }
  void Reference(Ref<Object>& target, const Wanted&) override {
    // A reference to a part of the original moves to that part's copy; one to an outside object
    // stays as it is.
    target = counterparts_.Of(tape_.references.Take().get());
  }
  void AssetReference(std::shared_ptr<Asset>& asset, std::shared_ptr<Asset> (*)(std::string_view),
                      const char*) override {
    asset = tape_.assets.Take();
  }

 private:
  Tape& tape_;
  const Counterparts& counterparts_;
};

}  // namespace

struct Copier::Work {
  Counterparts counterparts;
  std::vector<std::pair<Component*, Component*>> components;
};

// Makes the tree from the top down, parent before children, and notes each pair. Fields of
// components are left for Copy, as they may refer to objects that this walk has not reached yet.
SceneObject& Copier::CopyObject(const SceneObject& original, SceneObject* parent, Work& work) {
  auto* copy = new SceneObject(original.name_, parent, SceneObject::Made::AsCopy);
  copy->layer_ = original.layer_;
  copy->active_ = original.active_;
  copy->localPosition_ = original.localPosition_;
  copy->localRotation_ = original.localRotation_;
  copy->localScale_ = original.localScale_;
  work.counterparts.Add(original, *copy);
  copy->components_.reserve(original.components_.size());
  for (const auto& component : original.components_) {
    // What has ended is left out, here and among the children, and gets no counterpart.
    if (component->ended_) continue;
    Component* twin = Scheduler::MakeComponent(*copy, *component->type_);
    twin->enabled_ = component->enabled_;
    work.counterparts.Add(*component, *twin);
    work.components.push_back({component.get(), twin});
  }
  copy->children_.reserve(original.children_.size());
  for (const SceneObject* child : original.children_)
    if (!child->ended_) CopyObject(*child, copy, work);
  return *copy;
}

SceneObject& Copier::Copy(const SceneObject& original) {
  // Comes before anything is made, so a refusal leaves no half-finished tree.
  Scheduler::CheckRoom(original.name_);
  Work work;
  SceneObject& copy = CopyObject(original, nullptr, work);
  // All pairs are known now; the Player looks them up from here on.
  work.counterparts.Sort();

  // Allocated once and never destroyed. As it is shared, visiting fields must not start another
  // copy.
  static Tape& tape = *new Tape;
  Recorder recorder(tape);
  Player player(tape, work.counterparts);
  for (const auto& [from, to] : work.components) {
    const ComponentType& type = *from->type_;
    if (type.visit) {
      // Record, play and clear belong together for one component: leftovers on the tape would be
      // read as the next one's first values.
      type.visit(*from, recorder);
      type.visit(*to, player);
      tape.Clear();
    } else if (type.hasFields) {
      static std::set<std::string> told;
      // Told once for each type name; the twin keeps the fields it was made with.
      if (told.insert(type.name).second)
        Log::Error(fmt::format("copies lose their fields: {} lacks its COMPONENT line", type.name));
    }
  }
  return copy;
}

void Copier::Place(SceneObject& copy, SceneObject* parent) {
  // The copy goes to the scene's top instead, so it is not lost.
  if (parent && parent->template_) {
    Log::Error("nothing can be placed in a template", parent);
    parent = nullptr;
  }
  copy.parent_ = parent;
  (parent ? parent->children_ : Scheduler::Roots()).push_back(&copy);
  // The parent is set by now, so both calls see the copy in its final place.
  copy.MarkMoved();
  Scheduler::FollowParents(copy);
}

// Sums up the reference counts of all parts, less one each, then takes off those held by fields
// within the tree. If an object has a count of 3 and one field inside points to it, 3 - 1 - 1
// leaves one outer reference.
int Copier::OuterReferences(const SceneObject& top) {
  Tape tape;
  Recorder recorder(tape);
  int count = 0;
  // A lambda can't name itself, so it gets itself as next in order to descend.
  const auto visit = [&](const SceneObject& object, const auto& next) -> void {
    count += object.life_->references - 1;
    for (const auto& component : object.components_) count += component->life_->references - 1;
    for (const SceneObject* child : object.children_) next(*child, next);
  };
  visit(top, visit);
  const auto record = [&](const SceneObject& object, const auto& next) -> void {
    for (const auto& component : object.components_)
      if (component->type_->visit) component->type_->visit(*component, recorder);
    for (const SceneObject* child : object.children_) next(*child, next);
  };
  // Must follow the counting, since the tape holds references of its own while it is filled.
  record(top, record);
  for (const auto& reference : tape.references.All()) {
    const auto* component = dynamic_cast<const Component*>(reference.get());
    // A component is judged by its owner. A null reference gives no object and takes nothing off.
    const auto* object = component ? component->owner_ : dynamic_cast<const SceneObject*>(reference.get());
    if (object && object->IsBelow(top)) --count;
  }
  return count;
}

SceneObject& Instantiate(const SceneObject& original, SceneObject* parent) {
  SceneObject& copy = Copier::Copy(original);
  // Named before it is placed, so callbacks already see the new name, such as "Gate(Clone)";
  // children keep theirs.
  copy.SetName(original.Name() + "(Clone)");
  Copier::Place(copy, parent);
  return copy;
}

// Position and rotation are meant in the world. Under a parent they are turned into its space
// first: with a parent turned by 90 degrees and 120 wanted about the same axis, the local turn is
// 30.
SceneObject& Instantiate(const SceneObject& original, Vec3 position, Quat rotation, SceneObject* parent) {
  SceneObject& copy = Copier::Copy(original);
  copy.SetName(original.Name() + "(Clone)");
  if (parent)
    copy.SetLocalPose(parent->PointToLocal(position), Inverse(parent->Rotation()) * rotation);
  else
    copy.SetLocalPose(position, rotation);
  Copier::Place(copy, parent);
  return copy;
}

}  // namespace Engine
