// The one T of a run, on an object of its own that outlives levels and is named "[T]".
//
//   static Singleton<SeManager> instance;
//   SeManager& SeManager::Instance() { return instance.Get(); }
//   void SeManager::OnCreate() { if (instance.Take(*this)) EnsureVoices(); }
#pragma once

#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"

namespace Doduva {

template <class T>
class Singleton {
 public:
  T* Present() {  // null when there is none; for whoever only clears something
    if (!*instance_) *instance_ = FindFirst<T>();
    return instance_->get();
  }
  T& Get() {  // made when there is none
    if (T* present = Present()) return *present;
    auto& object = *new SceneObject("[" + TypeOf<T>().name + "]");
    KeepAcrossLevels(object);
    return object.template Add<T>();
  }
  // In OnCreate. A second one goes, with its whole object, and false comes back.
  bool Take(T& created) {
    if (!*instance_) *instance_ = &created;
    if (instance_->get() == &created) return true;
    created.SetEnabled(false);
    Destroy(&created.Owner());
    return false;
  }

 private:
  PerRun<Ref<T>> instance_;
};

}  // namespace Doduva
