// Everything that can be destroyed, and references that notice it.
#pragma once

#include <compare>
#include <cstddef>
#include <functional>
#include <type_traits>
#include <utility>

namespace Engine {

class Object;

// Outlives its object for as long as anybody refers to it.
struct Life {
  Object* object = nullptr;  // null once it is destroyed
  int id = 0;
  int references = 1;  // the object's own and one for each Ref; main thread only
  bool aside = false;
};

class Object {
 public:
  Object();
  virtual ~Object();
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;

  // Unique for the whole run, never 0, never used again, and scattered over all 32 bits: seeds and
  // phases are taken from it, and neighbours must differ in the low half too.
  int Id() const { return life_->id; }
  bool IsAside() const { return life_->aside; }  // part of a tree that is set aside: it isn't to be told of anything

 protected:
  void EndLife();  // from here on every reference to it reads as null

 private:
  template <class T>
  friend class Ref;
  friend class Copier;
  friend class Scheduler;
  Life* life_;
};

// Refers to an object without owning it and reads as null once that object is destroyed.
// T is an object class or any interface that objects implement. It can be a key of sets and maps:
// hash and order go by the target's id, which the reference keeps after the target is gone.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : target_(target), life_(LifeOf(target)) { Hold(); }
  Ref(const Ref& other) : target_(other.target_), life_(other.life_) { Hold(); }
  Ref(Ref&& other) noexcept
      : target_(std::exchange(other.target_, nullptr)), life_(std::exchange(other.life_, nullptr)) {}
  // clang-format off
  template <class Other>
    requires std::is_convertible_v<Other*, T*>
  Ref(const Ref<Other>& other) : target_(other.get()), life_(other.life_) { Hold(); }
  // clang-format on
  Ref& operator=(Ref other) noexcept {
    std::swap(target_, other.target_);
    std::swap(life_, other.life_);
    return *this;
  }
  ~Ref() {
    if (life_ && --life_->references == 0) delete life_;
  }

  T* get() const { return life_ && life_->object ? target_ : nullptr; }
  T* operator->() const { return get(); }
  T& operator*() const { return *get(); }
  explicit operator bool() const { return get() != nullptr; }
  int Id() const { return life_ ? life_->id : 0; }  // also of a destroyed object
  bool IsAside() const { return life_ && life_->aside; }

  friend bool operator==(const Ref& a, const Ref& b) {
    return a.life_ == b.life_;
  }                                                                        // identity, also of destroyed objects
  friend bool operator==(const Ref& ref, std::nullptr_t) { return !ref; }  // also true once the target is destroyed
  friend bool operator==(const Ref& ref, const T* target) { return ref.get() == target; }
  friend bool operator<(const Ref& a, const Ref& b) { return a.Id() < b.Id(); }

 private:
  template <class Other>
  friend class Ref;

  static Life* LifeOf(T* target) {
    if (!target) return nullptr;
    if constexpr (std::is_base_of_v<Object, T>) {
      return static_cast<const Object*>(target)->life_;
    } else {
      return dynamic_cast<const Object*>(target)->life_;
    }
  }
  void Hold() {
    if (life_) ++life_->references;
  }

  T* target_ = nullptr;
  Life* life_ = nullptr;
};

}  // namespace Engine

template <class T>
struct std::hash<Engine::Ref<T>> {
  std::size_t operator()(const Engine::Ref<T>& ref) const { return static_cast<std::size_t>(ref.Id()); }
};
