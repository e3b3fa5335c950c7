/*
 * Keeps two lists that statics enter themselves or their actions in on construction; ResetAll and
 * RunAll then go through them in order of entry.
 */
#include "engine/core/PerRun.h"

#include <algorithm>
#include <vector>

#include "engine/core/Scheduler.h"
#include "engine/core/World.h"

namespace Engine {

namespace {
// Made on first use, as statics elsewhere may register before this file's are initialised; not
// deleted, so destructors at exit still find it.
std::vector<PerRunBase*>& Statics() {
  static auto& statics = *new std::vector<PerRunBase*>;
  return statics;
}
std::vector<std::function<void()>>& Installers() {
  static auto& installers = *new std::vector<std::function<void()>>;
  return installers;
}
}  // namespace

PerRunBase::PerRunBase() { Statics().push_back(this); }
PerRunBase::~PerRunBase() { std::erase(Statics(), this); }
void PerRunBase::ResetAll() {
  for (std::size_t i = 0; i < Statics().size(); ++i) Statics()[i]->Reset();
}

AfterFirstScene::AfterFirstScene(std::function<void()> action) { Installers().push_back(std::move(action)); }

void AfterFirstScene::RunAll() {
  for (std::size_t i = 0; i < Installers().size(); ++i) World::Guarded(nullptr, Installers()[i]);
}

}  // namespace Engine
