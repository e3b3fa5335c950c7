/*
 * Paints one picture of the main camera into a given framebuffer, or plain black if there is no
 * camera. What can be seen or throws a shadow into view goes into list_, then camera, sun, fog and
 * lights go to the shaders in one uniform block. Shadows are drawn first, then the scene into
 * scene_, which is copied to picture_ and taken through the filters to the screen. The steps lean
 * on members set by earlier ones: scene_ needs its size before Gather, and hasShadows_ and
 * casters_ are settled there before the shadow map is fitted.
 */
#include "engine/picture/Frame.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Globals.h"
#include "engine/picture/Renderer.h"

namespace Engine {

namespace {

constexpr int MaxLights = 8;  // as in Shaders/Engine/Common.glsl

Vec4 Light4(Color color, float scale, float w) { return {color.r * scale, color.g * scale, color.b * scale, w}; }

// A box in the space of a view: does it reach into what lies between the planes?
struct View {
  Vec4 planes[6];
  // Clip space keeps -w <= x <= w, and likewise y and z, so each side is the last row plus or
  // minus another. Given projection times view, the planes lie in the world with normals pointing
  // inwards. They are not normalised, which is harmless because both sides of the test in Sees
  // scale alike.
  explicit View(const Mat4& projection) {
    const Mat4 rows = glm::transpose(projection);
    for (int i = 0; i < 3; ++i) {
      planes[i * 2] = rows[3] + rows[i];
      planes[i * 2 + 1] = rows[3] - rows[i];
    }
  }
  // A box fails only if it lies wholly outside one plane, so some near the corners pass though
  // they are out of sight. The shadow adds only what carries the box inwards: for the plane x >=
  // 0, a box at x = -5 with extent 1 fails, as -5 < -1, but a shadow of 10 along x makes it 5 and
  // it passes.
  bool Sees(const Bounds& box, Vec3 shadow = {}) const {  // that far and there it throws its shadow
    return std::all_of(std::begin(planes), std::end(planes), [&](const Vec4& plane) {
      const Vec3 normal(plane);
      return Dot(normal, box.center) + plane.w + std::max(Dot(normal, shadow), 0.0f) >=
             -Dot(glm::abs(normal), box.extents);
    });
  }
};

// A box of the sun's own axes that holds everything whose shadow may be seen.
struct SunBox {
  Mat4 view{1.0f};
  Vec3 low{}, high{};
  // There is no test against low.z: z grows along the light, so a thing in front of the box,
  // nearer the sun, can still throw its shadow into it.
  bool Reaches(const Bounds& box) const {
    const Bounds turned = box.Moved(view);
    const Vec3 from = turned.Min(), to = turned.Max();
    return to.x >= low.x && to.y >= low.y && from.x <= high.x && from.y <= high.y && from.z <= high.z;
  }
};

// Only turns and does not move, so the sun's axes stay fixed to the world's origin while the
// camera travels. The rounding in FitShadows needs that.
Mat4 SunView(const Light& sun) { return glm::mat4_cast(Inverse(sun.Owner().Rotation())); }

// The part of the view in which shadows are drawn, as a box of the sun's axes.
SunBox SunBoxOf(const Camera& camera, const Light& sun) {
  // Low and high start inside out, so that the first corner sets both.
  SunBox box{SunView(sun), Vec3(Infinity), Vec3(-Infinity)};
  const float far = std::min(camera.farPlane, Graphics::Quality().shadowDistance);
  // Half height and half width of the view at a depth of 1 m. With a field of 90 degrees up is 1,
  // so at a depth of 50 m the corners are 50 m above and below the middle.
  const float up = std::tan(camera.fieldOfView * 0.5f * DegToRad), side = up * camera.Aspect();
  for (const float depth : {camera.nearPlane, far})
    for (const float x : {-side, side})
      for (const float y : {-up, up}) {
        const Vec3 corner =
            Vec3(box.view *
                 Vec4(camera.Owner().Position() + camera.Owner().Rotation() * Vec3(x * depth, y * depth, depth), 1.0f));
        box.low = glm::min(box.low, corner);
        box.high = glm::max(box.high, corner);
      }
  return box;
}

}  // namespace

struct Frame::Values {  // laid out as the block "Frame" in Shaders/Engine/Common.glsl
  // Members are all Mat4 or Vec4, which the block's layout packs without gaps. A lone float or
  // Vec3 could shift what follows, so spare numbers travel in a w instead, such as a light's range
  // in lightPosition.
  Mat4 view, projection, shadow;
  Vec4 eye, clock, screen, sunDirection, sunColor, shadowSize;
  Vec4 ambientSky, ambientEquator, ambientGround, fogColor, fog;
  Vec4 lightPosition[MaxLights], lightColor[MaxLights], lightDirection[MaxLights];
  Vec4 lightCount;
};

void Frame::Paint(GLuint into, int width, int height, const std::function<void(const Camera&)>& passes) {
  const GraphicsQuality& quality = Graphics::Quality();
  ++Globals().version;
  list_.Clear();
  const Camera* camera = Camera::Main();
  if (camera) {
    const bool hdr = quality.hdr && camera->hdr && Graphics::CanHdr();
    const float scale = Clamp(quality.renderScale, 0.1f, 2.0f);
    // At least one pixel each way, as a small window times a small scale may round to 0. A width
    // of 1920 at a scale of 0.5 gives 960.
    const int w = std::max(1, RoundToInt(static_cast<float>(width) * scale)),
              h = std::max(1, RoundToInt(static_cast<float>(height) * scale));
    const GLenum format = hdr ? GL_RGBA16F : GL_SRGB8_ALPHA8;
    scene_.Resize(w, h, quality.samples, format);
    picture_.Resize(w, h, format, GL_DEPTH24_STENCIL8);
    Gather(*camera);
    // Zeroed, so that without a sun its color, and without shadows their strength in sunColor.w,
    // stay 0.
    Values values{};
    TellShaders(*camera, values);
    if (hasShadows_) PaintShadows(values);
    PaintScene(*camera, passes);
  }
  Finish(into, width, height, camera);
}

// ---- What there is to see ----------------------------------------------------------------------

void Frame::Gather(const Camera& camera) {
  const SceneObject& at = camera.Owner();
  list_.eye = at.Position();
  list_.right = at.Right();
  list_.up = at.Up();
  list_.forward = at.Forward();
  // Needs the height that Paint has just given scene_. With a field of 60 degrees and 1080 rows it
  // is 2 * 0.577 / 1080, about 0.00107 m.
  list_.pixel = 2 * std::tan(camera.fieldOfView * 0.5f * DegToRad) / static_cast<float>(scene_.height);
  const View view(camera.Projection() * camera.View());
  const Light* sun = Light::Sun();
  hasShadows_ =
      sun && sun->shadows != ShadowKind::None && sun->shadowStrength > 0 && Graphics::Quality().shadowSize > 0;
  const SunBox sunBox = hasShadows_ ? SunBoxOf(camera, *sun) : SunBox{};
  const float large = Graphics::Quality().shadowDistance;
  const Vec3 shadow = hasShadows_ ? sun->Owner().Forward() * large : Zero;
  bool isFirst = true;
  FindAll(renderers_);
  for (Renderer* renderer : renderers_) {
    if (!renderer->IsVisible()) continue;
    const Bounds bounds = renderer->WorldBounds();
    // A thing out of sight is still kept for the shadow map if its box, drawn out along the light
    // by the shadow distance, enters the view.
    const bool isSeen = view.Sees(bounds), casts = hasShadows_ && renderer->castShadows && sunBox.Reaches(bounds) &&
                                                   (isSeen || view.Sees(bounds, shadow));
    if (!isSeen && !casts) continue;
    // Depth of the box's nearest point along the view direction, not the straight distance. It is
    // negative when the box reaches behind the viewer.
    const float nearest = Dot(bounds.center - list_.eye, list_.forward) - Dot(bounds.extents, glm::abs(list_.forward));
    list_.SetVisible(isSeen, casts, nearest);
    renderer->Gather(list_);
    // The ground is as large as the level; the shadow map should fit what stands on it.
    if (!casts || Length(bounds.extents) > large) continue;
    const Bounds turned = bounds.Moved(sunBox.view);
    // casters_ still holds the last frame's box, so the first caster replaces it instead of
    // widening it.
    if (isFirst) casters_ = turned;
    casters_.Include(turned);
    isFirst = false;
  }
  // Without a caster of ordinary size casters_ is stale and must not reach FitShadows. Large
  // things alone therefore get no shadow map.
  if (isFirst) hasShadows_ = false;
  list_.Send();
}

// As small a square as holds every shadow in sight. It grows in steps and moves by whole pixels, so that edges stand
// still.
void Frame::FitShadows(const Camera& camera, Values& values) {
  const Light& sun = *Light::Sun();
  const SunBox box = SunBoxOf(camera, sun);
  // Where the view's box and the casters overlap. If they don't, a width comes out negative and
  // the minimum of 2 m below takes over.
  const Vec3 low = glm::max(box.low, casters_.Min()), high = glm::min(box.high, casters_.Max());
  const float wanted = std::max({high.x - low.x, high.y - low.y, 2.0f}) * 1.02f;
  // Rounds up to a power of 1.25: 20 m with the margin are 20.4, whose exponent 13.5 becomes 14,
  // which gives about 22.7 m. Small changes in what is seen thus mostly leave the size as it was.
  const float size = std::pow(1.25f, std::ceil(std::log(wanted) / std::log(1.25f)));
  const int pixels = Graphics::Quality().shadowSize;
  const float pixel = size / static_cast<float>(pixels);
  const Vec2 center = glm::round((Vec2(low) + Vec2(high)) * 0.5f / pixel) * pixel;
  // Near comes from the casters alone, as one between the sun and the view must not be cut off.
  // Far also takes in the view's box, where shadows land.
  const float near = casters_.Min().z - 0.5f, far = std::max(box.high.z, casters_.Max().z) + 0.5f;

  Mat4 projection(1.0f);
  projection[0][0] = projection[1][1] = 2.0f / size;
  // Maps near to -1 and far to 1 without turning z round, since z already runs along the light.
  projection[2][2] = 2.0f / (far - near);
  projection[3] = Vec4(-center * (2.0f / size), -(far + near) / (far - near), 1.0f);
  // From -1..1 to the 0..1 of texture coordinates and stored depth, on all three axes.
  const Mat4 toTexture = glm::translate(Mat4(1.0f), Vec3(0.5f)) * glm::scale(Mat4(1.0f), Vec3(0.5f));
  values.shadow = toTexture * projection * box.view;
  values.shadowSize = {1.0f / static_cast<float>(pixels), pixel,
                       std::min(Graphics::Quality().shadowDistance, camera.farPlane),
                       sun.shadows == ShadowKind::Soft ? 1.0f : 0.0f};
  values.sunColor.w = sun.shadowStrength;
}

void Frame::TellShaders(const Camera& camera, Values& values) {
  const SceneLook& look = Look();
  values.view = camera.View();
  values.projection = camera.Projection();
  values.eye = Vec4(list_.eye, 1.0f / std::tan(camera.fieldOfView * 0.5f * DegToRad));
  values.clock = {Time::Now(), Time::RealNow(), Time::Delta(), camera.refractionUsers > 0 ? 1.0f : 0.0f};
  const Vec2 size{scene_.width, scene_.height};
  values.screen = Vec4(size, 1.0f / size);
  values.ambientSky = Light4(look.ambientSky, 1, 0);
  values.ambientEquator = Light4(look.ambient == AmbientKind::Flat ? look.ambientSky : look.ambientEquator, 1, 0);
  values.ambientGround = Light4(look.ambient == AmbientKind::Flat ? look.ambientSky : look.ambientGround, 1, 0);
  values.fogColor = Light4(look.fogColor, 1, static_cast<float>(look.fog));
  values.fog = {look.fogStart, 1.0f / std::max(look.fogEnd - look.fogStart, 1e-3f), look.fogDensity, 0};
  // Points towards the sun, against its light. Up stands in when there is none, so that the
  // direction still has a length.
  values.sunDirection = Vec4(Up, 0);
  if (const Light* sun = Light::Sun()) {
    values.sunDirection = Vec4(-sun->Owner().Forward(), 0);
    values.sunColor = Light4(sun->color, sun->intensity, 0);
    // Must follow the line that sets sunColor, which puts 0 into the w where FitShadows stores the
    // strength.
    if (hasShadows_) FitShadows(camera, values);
  }

  // The few lights that matter most where the viewer looks.
  static std::vector<Light*> lights;
  FindAll(lights);
  std::erase_if(lights, [](const Light* light) {
    return light->kind == LightKind::Sun || !light->IsActiveAndEnabled() || light->intensity <= 0 || light->range <= 0;
  });
  const Vec3 center = list_.eye + list_.forward * 8.0f;
  // Judged from a point 8 m ahead of the viewer. Intensity 2 with range 10 at 3 m from it scores
  // 20 / (1 + 9) = 2; the same light at the point itself scores 20. The 1 keeps the divisor from
  // being 0.
  const auto matters = [&](const Light* light) {
    return light->intensity * light->range / (1.0f + LengthSquared(light->Owner().Position() - center));
  };
  std::sort(lights.begin(), lights.end(), [&](const Light* a, const Light* b) { return matters(a) > matters(b); });
  const int count = std::min(static_cast<int>(lights.size()), MaxLights);
  values.lightCount.x = static_cast<float>(count);
  for (int i = 0; i < count; ++i) {
    const Light& light = *lights[static_cast<std::size_t>(i)];
    // A spot fades between 80% of its angle and the whole of it. For 60 degrees the cosines are
    // 0.914 and 0.866, so the factor stored below is about 21. Other kinds get -2, which lies
    // below every cosine, so no direction falls outside.
    const float edge = std::cos(light.spotAngle * 0.5f * DegToRad), inner = std::cos(light.spotAngle * 0.4f * DegToRad);
    values.lightPosition[i] = Vec4(light.Owner().Position(), light.range);
    values.lightColor[i] = Light4(light.color, light.intensity, light.kind == LightKind::Spot ? edge : -2.0f);
    values.lightDirection[i] = Vec4(light.Owner().Forward(), 1.0f / std::max(inner - edge, 1e-3f));
  }
  glBindBuffer(GL_UNIFORM_BUFFER, values_.Get());
  glBufferData(GL_UNIFORM_BUFFER, sizeof(Values), &values, GL_STREAM_DRAW);
}

// ---- Painting ----------------------------------------------------------------------------------

void Frame::PaintShadows(Values values) {
  const int size = Graphics::Quality().shadowSize;
  if (shadows_.width != size || !shadows_.depth.IsAlive()) {
    shadows_.Resize(size, size, 0, GL_DEPTH_COMPONENT24);
    glActiveTexture(GL_TEXTURE0 + Gl::ShadowMap);
    glBindTexture(GL_TEXTURE_2D, shadows_.depth.Get());
    // With comparison on, a lookup returns how far the depth test passes instead of a depth, and
    // linear filtering may blend neighbouring results. These settings belong to the texture, so
    // they are made only along with a new one.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  }
  // Takes 0..1 back to -1..1, and undoes the camera's view beforehand, because values.view is
  // still the camera's. Projection times view then leads from the world to the shadow map.
  values.projection = glm::translate(Mat4(1.0f), Vec3(-1.0f)) * glm::scale(Mat4(1.0f), Vec3(2.0f)) * values.shadow *
                      glm::inverse(values.view);
  glBindBuffer(GL_UNIFORM_BUFFER, shadowValues_.Get());
  glBufferData(GL_UNIFORM_BUFFER, sizeof(Values), &values, GL_STREAM_DRAW);
  glBindBufferBase(GL_UNIFORM_BUFFER, 0, shadowValues_.Get());
  shadows_.Bind();
  glActiveTexture(GL_TEXTURE0 + Gl::ShadowMap);
  // The map may still be bound from the last frame, and reading a texture while drawing into it is
  // undefined.
  glBindTexture(GL_TEXTURE_2D, 0);
  glEnable(GL_DEPTH_TEST);
  glDepthMask(GL_TRUE);
  glClear(GL_DEPTH_BUFFER_BIT);
  // Pushes the stored depths a little away from the sun, more on steep slopes, so that lit
  // surfaces don't shade themselves.
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(1.5f, 2.0f);
  list_.DrawShadows();
  glDisable(GL_POLYGON_OFFSET_FILL);
}

void Frame::PaintScene(const Camera& camera, const std::function<void(const Camera&)>& passes) {
  using Stage = DrawList::Stage;
  // PaintShadows leaves the sun's block at this binding, so the camera's has to come back before
  // anything is drawn.
  glBindBufferBase(GL_UNIFORM_BUFFER, 0, values_.Get());
  if (hasShadows_) {
    glActiveTexture(GL_TEXTURE0 + Gl::ShadowMap);
    glBindTexture(GL_TEXTURE_2D, shadows_.depth.Get());
  }
  scene_.Bind();
  glEnable(GL_DEPTH_TEST);
  // glClear obeys the depth mask, the stencil mask and the scissor, so all three are opened before
  // it.
  glDepthMask(GL_TRUE);
  glDisable(GL_BLEND);
  glDisable(GL_SCISSOR_TEST);
  glEnable(GL_STENCIL_TEST);
  glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
  glStencilMask(0xff);
  const Color background = camera.background;
  glClearColor(background.r, background.g, background.b, 1);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
  list_.Draw(Stage::Opaque);
  // After the solid things, so that the depth test can spare the sky's pixels behind them, and
  // before what is transparent, which blends over it.
  PaintSky();
  list_.Draw(Stage::EarlyTransparent);
  if (camera.refractionUsers > 0) CopyScene();
  list_.Draw(Stage::Refracting);
  list_.Draw(Stage::Transparent);
  // Runs while scene_ is still the target, so what the passes draw there is in the copy to
  // picture_.
  passes(camera);
  glDisable(GL_STENCIL_TEST);
  glDisable(GL_SAMPLE_ALPHA_TO_COVERAGE);
  glDepthMask(GL_TRUE);
  // Only PaintOcclusion reads this depth. The condition has to agree with hasOcclusion in Finish,
  // or the filter would read an old depth.
  const bool needsDepth = Look().occlusion && camera.postProcessing;
  scene_.CopyTo(picture_, needsDepth ? GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT : GL_COLOR_BUFFER_BIT);
  scene_.Discard();
}

// A shader can't read the target it draws into, so refraction reads this copy. Both textures stay
// bound to their units for the stages that follow, and scene_ becomes the target again at the end.
void Frame::CopyScene() {
  copy_.Resize(scene_.width, scene_.height,
               Graphics::Quality().hdr && Graphics::CanHdr() ? GL_RGBA16F : GL_SRGB8_ALPHA8, GL_DEPTH24_STENCIL8);
  glDepthMask(GL_TRUE);
  scene_.CopyTo(copy_, GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  glActiveTexture(GL_TEXTURE0 + Gl::ScenePicture);
  glBindTexture(GL_TEXTURE_2D, copy_.color.Get());
  glActiveTexture(GL_TEXTURE0 + Gl::SceneDepth);
  glBindTexture(GL_TEXTURE_2D, copy_.depth.Get());
  scene_.Bind();
}

void Frame::PaintSky() {
  if (!Look().sky) return;
  UseMaterial(*Look().sky, Gl::FullScreen);
  // These states come after UseMaterial, which sends the material's own and would undo them.
  glDisable(GL_CULL_FACE);
  glDisable(GL_BLEND);
  glDepthMask(GL_FALSE);
  // A sky drawn at the far plane has the same depth as the cleared buffer, and GL_LESS would
  // reject it.
  glDepthFunc(GL_LEQUAL);
  glBindVertexArray(nothing_.Get());
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

// ---- From light to the screen ------------------------------------------------------------------

void Frame::Fill(const Gl::Filter& filter) {
  glUseProgram(filter.name);
  glBindVertexArray(nothing_.Get());
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

namespace {
void Read(const Gl::Filter& filter, const char* uniform, int number, GLuint texture) {
  const int unit = Gl::FirstOfMaterial + number;
  // glUniform calls act on the program in use. Callers also count on this one when they set
  // further uniforms right after Read.
  glUseProgram(filter.name);
  glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
  glBindTexture(GL_TEXTURE_2D, texture);
  glUniform1i(filter.Place(uniform), unit);
}
}  // namespace

void Frame::PaintBloom() {
  const GLenum format = Graphics::CanHdr() ? GL_RGBA16F : GL_RGBA8;
  Target* from = &picture_;
  for (int level = 0; level < BloomLevels; ++level) {
    // A picture 1920 wide gives levels of 480, 240, 120 and so on, each made from the one before.
    // Only the first cuts by the threshold.
    const int share = 4 << level;
    bloom_[level].Resize(std::max(1, picture_.width / share), std::max(1, picture_.height / share), format, 0);
    bloom_[level].Bind();
    const Gl::Filter& filter = Gl::FilterNamed(level == 0 ? "Bright" : "Blur");
    Read(filter, "ePicture", 0, from->color.Get());
    glUniform4f(filter.Place("eTexel"), 1.0f / static_cast<float>(from->width), 1.0f / static_cast<float>(from->height),
                0, 0);
    if (level == 0) glUniform1f(filter.Place("eThreshold"), Look().bloomThreshold);
    Fill(filter);
    from = &bloom_[level];
  }
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE);
  const Gl::Filter& blur = Gl::FilterNamed("Blur");
  // Back up from the smallest, adding each level to the next larger one. Each already holds all
  // the smaller ones by then, so bloom_[0] ends up with the sum.
  for (int level = BloomLevels - 1; level > 0; --level) {
    bloom_[level - 1].Bind();
    Read(blur, "ePicture", 0, bloom_[level].color.Get());
    glUniform4f(blur.Place("eTexel"), 1.0f / static_cast<float>(bloom_[level].width),
                1.0f / static_cast<float>(bloom_[level].height), 0, 0);
    Fill(blur);
  }
  glDisable(GL_BLEND);
}

void Frame::PaintOcclusion() {
  occlusion_.Resize(std::max(1, picture_.width / 2), std::max(1, picture_.height / 2), GL_RGBA8, 0);
  occlusion_.Bind();
  const Gl::Filter& filter = Gl::FilterNamed("Occlusion");
  Read(filter, "eDepth", 0, picture_.depth.Get());
  const Mat4 projection = Camera::Main()->Projection();
  // The first two numbers scale x and y with the field of view; the last two let the shader turn a
  // stored depth back into a distance.
  glUniform4f(filter.Place("eLens"), projection[0][0], projection[1][1], projection[2][2], projection[3][2]);
  Fill(filter);
}

void Frame::Finish(GLuint into, int width, int height, const Camera* camera) {
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_BLEND);
  glDisable(GL_CULL_FACE);
  const bool isWorked = camera && camera->postProcessing;
  const bool hasBloom = isWorked && Look().bloom > 0, hasOcclusion = isWorked && Look().occlusion;
  if (hasBloom) PaintBloom();
  if (hasOcclusion) PaintOcclusion();
  // Only now, because bloom and occlusion bind targets of their own. The viewport is that of the
  // output, so the last filter also stretches or shrinks the picture when renderScale isn't 1.
  glBindFramebuffer(GL_FRAMEBUFFER, into);
  glViewport(0, 0, width, height);
  if (!camera) {
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    return;
  }
  const Gl::Filter& filter = Gl::FilterNamed("Final");
  Read(filter, "ePicture", 0, picture_.color.Get());
  // An effect that is off still gets a texture, as the unit might otherwise hold one left by a
  // material, and its strength is 0.
  Read(filter, "eBloom", 1, hasBloom ? bloom_[0].color.Get() : Gl::BuiltTexture("black"));
  Read(filter, "eOcclusion", 2, hasOcclusion ? occlusion_.color.Get() : Gl::BuiltTexture("white"));
  glUniform1f(filter.Place("eBloomStrength"), hasBloom ? Look().bloom : 0.0f);
  glUniform1f(filter.Place("eOcclusionStrength"), hasOcclusion ? 1.0f : 0.0f);
  Fill(filter);
}

}  // namespace Engine
