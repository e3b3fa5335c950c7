/*
 * Counts who needs the refraction and enters the main camera's user count once for all of them,
 * from the first Acquire to the last Release.
 */
#include "game/elements/ice/IceRefraction.h"

#include "engine/core/PerRun.h"
#include "engine/picture/Camera.h"

namespace Doduva::Bola {

namespace {
PerRun<int> refCount;
PerRun<Ref<Camera>> boundCamera;
}  // namespace

int IceRefraction::RefCount() { return *refCount; }

void IceRefraction::Acquire() {
  if (++*refCount != 1) return;
  *boundCamera = Camera::Main();
  if (Camera* camera = boundCamera->get()) ++camera->refractionUsers;
}

void IceRefraction::Release() {
  if (*refCount < 1 || --*refCount > 0) return;
  // The camera bound at the first Acquire, even if another is the main one by now.
  if (Camera* camera = boundCamera->get()) --camera->refractionUsers;
  *boundCamera = nullptr;
}

}  // namespace Doduva::Bola
