// Something that happens, and whoever wants to know of it.
#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

#include "engine/core/Object.h"

namespace Engine {

// Handlers run in the order in which they were added. A handler may remove itself or others, add
// more, raise the event again, or destroy the event's owner, all while the event runs.
template <class... Args>
class Event {
 public:
  using Handler = std::function<void(Args...)>;

  // A member function or any callable, with the event's arguments or none. It ends with its owner.
  template <class Owner, class Callable>
  void Add(Owner* owner, Callable callable) {
    if constexpr (std::is_member_function_pointer_v<Callable>) {
      if constexpr (std::is_invocable_v<Callable, Owner*, Args...>) {
        Put(owner, [owner, callable](Args... args) { (owner->*callable)(args...); });
      } else {
        Put(owner, [owner, callable](Args...) { (owner->*callable)(); });
      }
    } else if constexpr (std::is_invocable_v<Callable, Args...>) {
      Put(owner, Handler(std::move(callable)));
    } else {
      Put(owner, [callable = std::move(callable)](Args...) mutable { callable(); });
    }
  }
  void Add(Handler handler) { Put(nullptr, std::move(handler)); }  // static code, without an owner

  void Remove(Object* owner) {  // all of this owner's handlers, as its destruction does by itself
    if (!list_) return;
    for (auto& entry : *list_)
      if (entry->owned && entry->owner == Ref<Object>(owner)) entry->removed = true;
    std::erase_if(*list_, [](const auto& entry) { return entry->removed; });
  }
  void Clear() {
    if (!list_) return;
    for (auto& entry : *list_) entry->removed = true;
    list_->clear();
  }
  bool IsEmpty() const { return !list_ || list_->empty(); }

  void operator()(Args... args) const {
    if (!list_ || list_->empty()) return;
    const auto running = *list_;  // handlers added meanwhile wait for the next time
    for (const auto& entry : running)
      if (!entry->removed && (!entry->owned || entry->owner)) entry->handler(args...);
  }

 private:
  struct Entry {
    Ref<Object> owner;
    bool owned = false;
    bool removed = false;
    Handler handler;
  };
  void Put(Object* owner, Handler handler) {
    if (!list_) list_ = std::make_shared<std::vector<std::shared_ptr<Entry>>>();
    std::erase_if(*list_, [](const auto& entry) { return entry->owned && !entry->owner; });
    list_->push_back(std::make_shared<Entry>(Entry{owner, owner != nullptr, false, std::move(handler)}));
  }

  std::shared_ptr<std::vector<std::shared_ptr<Entry>>> list_;
};

}  // namespace Engine
