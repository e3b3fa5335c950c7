// Lists a record's fields once, in order. engine/core/Fields.h tells what for.
#pragma once

// These are templates so that a header may only declare what its references point to: the one source
// that registers the class (COMPONENT, ASSET) must know them whole.
#define FIELDS(...)                          \
  template <class Visitor>                   \
  void VisitFields(Visitor& visitor) {       \
    visitor.List(#__VA_ARGS__, __VA_ARGS__); \
  }
#define FIELDS_AFTER(Base, ...)              \
  template <class Visitor>                   \
  void VisitFields(Visitor& visitor) {       \
    Base::VisitFields(visitor);              \
    visitor.List(#__VA_ARGS__, __VA_ARGS__); \
  }

namespace Engine {

// Several records as one. Whoever needs only one of them takes that.
template <class... Parts>
struct Records : Parts... {
  template <class Visitor>
  void VisitFields(Visitor& visitor) {
    (Parts::VisitFields(visitor), ...);
  }
};

}  // namespace Engine
