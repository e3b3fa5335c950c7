/*
 * Finds the active camera and the sun, and turns places in the world into places on the screen and
 * back. Depth is measured along the camera's own z axis, which points forward, and the matrices
 * and the point methods share this convention, so they must change together.
 */
#include "engine/picture/Camera.h"

#include "engine/core/PerRun.h"
#include "engine/picture/Graphics.h"

namespace Engine {

COMPONENT(Camera);
COMPONENT(Light);

Camera* Camera::Main() {
  static PerRun<Ref<Camera>> last;
  // The last answer is checked again on each call, since the camera may have been switched off or
  // destroyed since.
  if (*last && (*last)->IsActiveAndEnabled()) return last->get();
  if (TypeOf<Camera>().present.empty()) return nullptr;  // no search: every person asks in every frame
  *last = FindFirst<Camera>();
  if (*last && (*last)->IsActiveAndEnabled()) return last->get();
  *last = nullptr;
  static std::vector<Camera*> cameras;
  FindAll(cameras);
  for (Camera* camera : cameras)
    if (camera->IsActiveAndEnabled()) *last = camera;
  return last->get();
}

float Camera::Aspect() const {
  const Vec2 size = Graphics::ScreenSize();
  return size.y > 0 ? size.x / size.y : 1.0f;
}

Mat4 Camera::View() const {
  const SceneObject& object = Owner();
  // Leaves out the object's scale, which would otherwise stretch the picture.
  return glm::mat4_cast(Inverse(object.Rotation())) * glm::translate(Mat4(1.0f), -object.Position());
}

// z grows away from the viewer, which mirrors the world for OpenGL's right-handed eye.
Mat4 Camera::Projection() const {
  const float scale = 1.0f / std::tan(fieldOfView * 0.5f * DegToRad), depth = farPlane - nearPlane;
  Mat4 projection(0.0f);
  projection[0][0] = scale / Aspect();
  projection[1][1] = scale;
  // Depth runs from -1 at nearPlane to 1 at farPlane. With 0.1 and 300, z = 0.1 gives (300.1 * 0.1
  // - 60) / 299.9 = -0.1, and divided by w = z that is -1.
  projection[2][2] = (farPlane + nearPlane) / depth;
  projection[2][3] = 1.0f;
  projection[3][2] = -2.0f * farPlane * nearPlane / depth;
  return projection;
}

Vec3 Camera::WorldToViewport(Vec3 world) const {
  const Vec3 seen = Inverse(Owner().Rotation()) * (world - Owner().Position());
  // Behind the viewer half is negative and x and y come out mirrored, so callers have to look at z
  // first.
  const float half = std::tan(fieldOfView * 0.5f * DegToRad) * (seen.z == 0.0f ? 1e-6f : seen.z);
  return {0.5f + 0.5f * seen.x / (half * Aspect()), 0.5f + 0.5f * seen.y / half, seen.z};
}

Vec3 Camera::WorldToScreen(Vec3 world) const { return WorldToViewport(world) * Vec3(Graphics::ScreenSize(), 1.0f); }

Vec3 Camera::ScreenToWorld(Vec3 screen) const {
  const Vec2 size = Graphics::ScreenSize();
  const float half = std::tan(fieldOfView * 0.5f * DegToRad) * screen.z;
  const Vec2 share = Vec2(screen) / size * 2.0f - 1.0f;
  return Owner().Position() + Owner().Rotation() * Vec3(share.x * half * Aspect(), share.y * half, screen.z);
}

LineRay Camera::ScreenRay(Vec2 screen) const {
  const Vec3 eye = Owner().Position();
  return {eye, glm::normalize(ScreenToWorld({screen.x, screen.y, 1.0f}) - eye)};
}

Light* Light::Sun() {
  static std::vector<Light*> lights;
  FindAll(lights);
  Light* sun = nullptr;
  for (Light* light : lights)
    if (light->kind == LightKind::Sun && light->IsActiveAndEnabled() && (!sun || light->intensity > sun->intensity))
      sun = light;
  return sun;
}

SceneLook& Look() {
  static PerRun<SceneLook> look;
  return *look;
}

}  // namespace Engine
