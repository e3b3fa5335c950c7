// Something that happens, and whoever wants to know of it.
#pragma once

#include <algorithm>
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
    RemoveIf([target = Ref<Object>(owner)](const Entry& entry) { return entry.owned && entry.owner == target; });
  }
  void Clear() {
    RemoveIf([](const Entry&) { return true; });
  }
  bool IsEmpty() const {
    return !list_ || std::none_of(list_->entries.begin(), list_->entries.end(),
                                  [](const auto& entry) { return entry->IsAlive(); });
  }

  void operator()(Args... args) const {
    if (!list_ || list_->entries.empty()) return;
    const Running running(list_);
    const std::size_t count = list_->entries.size();  // handlers added meanwhile wait for the next time
    for (std::size_t i = 0; i < count; ++i) {
      const Entry& entry = *running.list->entries[i];
      if (entry.Hears()) entry.handler(args...);
    }
  }

 private:
  struct Entry {
    Ref<Object> owner;
    bool owned = false;
    bool removed = false;
    Handler handler;
    bool IsAlive() const { return !removed && (!owned || owner); }
    bool Hears() const { return IsAlive() && !owner.IsAside(); }
  };
  struct List {
    std::vector<std::unique_ptr<Entry>> entries;
    int running = 0;  // nothing leaves the list meanwhile
    void Tidy() {
      if (running == 0) std::erase_if(entries, [](const auto& entry) { return !entry->IsAlive(); });
    }
  };
  struct Running {  // the list outlives the event that a handler destroys
    std::shared_ptr<List> list;
    explicit Running(std::shared_ptr<List> raised) : list(std::move(raised)) { ++list->running; }
    ~Running() { --list->running; }
    Running(const Running&) = delete;
    Running& operator=(const Running&) = delete;
  };

  void Put(Object* owner, Handler handler) {
    if (!list_) list_ = std::make_shared<List>();
    list_->Tidy();
    list_->entries.push_back(std::make_unique<Entry>(Entry{owner, owner != nullptr, false, std::move(handler)}));
  }
  template <class Condition>
  void RemoveIf(Condition condition) {
    if (!list_) return;
    for (auto& entry : list_->entries)
      if (condition(*entry)) entry->removed = true;
    list_->Tidy();
  }

  std::shared_ptr<List> list_;
};

}  // namespace Engine
