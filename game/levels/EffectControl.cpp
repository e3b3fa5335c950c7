/*
 * Hands out effects from pools that run parallel to prefabs: a pool has the index of its template.
 * SetWorld reuses an inactive instance or falls back on GetInstance, which creates one and files
 * it; Reserve fills a pool ahead of time. Initialize has to run first, since without pools no name
 * is found.
 */
#include "game/levels/EffectControl.h"

namespace Doduva {

COMPONENT(EffectControl);

void EffectControl::Initialize() { pools_.resize(prefabs.size()); }

EffectControl::Pool* EffectControl::GetPool(std::string_view name) {
  for (std::size_t i = 0; i < pools_.size(); ++i)
    if (prefabs[i] && prefabs[i]->Name() == name) return &pools_[i];
  return nullptr;
}

SceneObject* EffectControl::GetInstance(std::string_view name) {
  Pool* pool = GetPool(name);
  if (!pool) return nullptr;
  // The pool's offset in pools_ is the template's index, so prefabs must keep its order and size
  // after Initialize.
  SceneObject& instance = Instantiate(*prefabs[static_cast<std::size_t>(pool - pools_.data())], &Owner());
  instance.SetName(std::string(name));
  pool->push_back(&instance);
  return &instance;
}

void EffectControl::Reserve(std::string_view name, int count) {
  for (int i = 0; i < count; ++i)
    if (SceneObject* instance = GetInstance(name)) instance->SetActive(false);
}

SceneObject* EffectControl::SetWorld(std::string_view name, Vec3 position) {
  Pool* pool = GetPool(name);
  if (!pool) return nullptr;
  std::erase(*pool, nullptr);  // an effect may have destroyed itself
  // Searches from the newest back. The predicate dereferences every entry it meets, so the nulls
  // have to be gone by now.
  const auto free = std::find_if(pool->rbegin(), pool->rend(), [](const auto& one) { return !one->IsActive(); });
  SceneObject* instance = free == pool->rend() ? GetInstance(name) : free->get();
  // A reused instance is moved while still inactive, so it doesn't show at its old place first.
  instance->SetPosition(position);
  instance->SetActive(true);
  return instance;
}

void EffectControl::HideAll() {
  for (const Pool& pool : pools_)
    for (const Ref<SceneObject>& instance : pool)
      if (instance) instance->SetActive(false);
}

}  // namespace Doduva
