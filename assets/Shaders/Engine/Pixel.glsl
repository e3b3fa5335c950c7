// Colours a pixel. Every shader defines
//   vec4 Paint(Pixel p)
// below a line "#pixel"; its alpha counts for transparent things and cutouts. Fog comes afterwards.
struct Pixel {
  vec3 local, position, normal;  // in the mesh, in the world
  vec3 toEye;
  vec2 uv;
  vec4 color;
  vec4 extra;
  vec2 screen;     // 0..1 from the lower left corner
  float distance;  // m from the viewer
};
vec4 Paint(Pixel p);

in vec3 vLocal, vPosition, vNormal;
in vec2 vUv;
in vec4 vColor, vExtra;
out vec4 oColor;

uniform sampler2DShadow eShadowMap;
uniform sampler2D eScenePicture, eSceneDepth;
uniform float eReceiveShadows;
uniform float eAdditive;

// What lies behind, for glass, ice and water. It is there while Camera::refractionUsers says so.
bool HasScenePicture() { return eClock.w > 0.5; }
vec3 ScenePicture(vec2 screen) { return texture(eScenePicture, screen).rgb; }
// How far away it is, m.
float SceneDepth(vec2 screen) {
  float depth = texture(eSceneDepth, screen).r * 2.0 - 1.0;
  return eProjection[3][2] / (depth - eProjection[2][2]);
}

vec3 Ambient(vec3 normal) {
  return mix(eAmbientEquator.rgb, normal.y > 0.0 ? eAmbientSky.rgb : eAmbientGround.rgb, abs(normal.y));
}

// How much of the sun arrives, 0..1.
float SunShadow(vec3 position, vec3 normal, float distance) {
  if (eSunColor.w * eReceiveShadows <= 0.0 || distance > eShadowSize.z) return 1.0;
  float slope = 1.0 - clamp(dot(normal, eSunDirection.xyz), 0.0, 1.0);
  vec3 at = (eShadow * vec4(position + normal * eShadowSize.y * (0.8 + 2.0 * slope), 1.0)).xyz;
  if (at.x <= 0.0 || at.y <= 0.0 || at.x >= 1.0 || at.y >= 1.0 || at.z >= 1.0) return 1.0;
  float light;
  if (eShadowSize.w > 0.5) {
    float r = eShadowSize.x;
    light = texture(eShadowMap, at + vec3(-0.4, -1.3, 0) * r) + texture(eShadowMap, at + vec3(1.3, -0.4, 0) * r) +
            texture(eShadowMap, at + vec3(0.4, 1.3, 0) * r) + texture(eShadowMap, at + vec3(-1.3, 0.4, 0) * r);
    light *= 0.25;
  } else {
    light = texture(eShadowMap, at);
  }
  float fade = clamp((eShadowSize.z - distance) / (eShadowSize.z * 0.15), 0.0, 1.0);
  return mix(1.0, light, eSunColor.w * fade * eReceiveShadows);
}

// Light that goes a little round the edge of things.
float Wrapped(float cosine, float wrap) {
  float light = clamp((cosine + wrap) / (1.0 + wrap), 0.0, 1.0);
  return light * mix(1.0, light, wrap);
}

// One of the eLightCount lamps nearby: its light here, and the way to it.
vec3 LampLight(int index, vec3 position, out vec3 way) {
  way = eLightPosition[index].xyz - position;
  float distance = length(way);
  way /= max(distance, 1e-4);
  float fade = clamp(1.0 - distance / eLightPosition[index].w, 0.0, 1.0);
  float spot = eLightColor[index].w < -1.5 ? 1.0
      : clamp((dot(-way, eLightDirection[index].xyz) - eLightColor[index].w) * eLightDirection[index].w, 0.0, 1.0);
  return eLightColor[index].rgb * fade * fade * spot;
}

// What a surface throws back stays below the glow, unless the light on it is very strong, and keeps its colour.
vec3 Reflected(vec3 light) {
  float peak = max(light.r, max(light.g, light.b)), over = max(peak - 0.8, 0.0);
  return light * ((min(peak, 0.8) + 0.25 * (1.0 - exp(-over / 0.25)) + 0.04 * over) / max(peak, 1e-4));
}

struct Surface {
  vec3 color;
  vec3 normal;
  float smoothness;  // 0 chalk, 1 wet
  float wrap;        // 0 hard, 1 as soft as wax
  float rim;         // light round its edge
};

vec3 Lit(Surface s, Pixel p) {
  vec3 n = s.normal, sun = eSunDirection.xyz;
  float cosine = dot(n, sun);
  float shadow = SunShadow(p.position, n, p.distance);
  shadow = mix(1.0, shadow, smoothstep(-0.15, 0.15, cosine));  // where it turns away, it shades itself softly
  vec3 sunlight = eSunColor.rgb * shadow;
  vec3 light = Ambient(n) + sunlight * Wrapped(cosine, s.wrap);

  float shine = exp2(2.0 + 8.0 * s.smoothness), gloss = 0.9 * s.smoothness * s.smoothness + 0.02;
  vec3 half_ = normalize(sun + p.toEye);
  vec3 glint = sunlight * pow(max(dot(n, half_), 0.0), shine) * gloss * step(0.0, cosine);

  for (int i = 0; i < int(eLightCount.x); ++i) {
    vec3 way;
    vec3 glow = LampLight(i, p.position, way);
    light += glow * Wrapped(dot(n, way), s.wrap);
    glint += glow * pow(max(dot(n, normalize(way + p.toEye)), 0.0), shine) * gloss;
  }

  float edge = pow(1.0 - clamp(dot(n, p.toEye), 0.0, 1.0), 3.0);
  vec3 rim = Ambient(vec3(0.0, 1.0, 0.0)) * edge * s.rim * (0.6 + 0.4 * n.y);
  return Reflected(s.color * light) + glint + rim * mix(vec3(1.0), s.color, 0.5);
}

float FogAt(float distance) {  // 0 none, 1 nothing else
  if (eFogColor.w < 0.5) return 0.0;
  if (eFogColor.w < 1.5) return clamp((distance - eFog.x) * eFog.y, 0.0, 1.0);
  float depth = distance * eFog.z;
  return 1.0 - exp(eFogColor.w < 2.5 ? -depth : -depth * depth);
}

Pixel MakePixel() {
  Pixel p;
  p.local = vLocal;
  p.position = vPosition;
  p.normal = normalize(vNormal) * (gl_FrontFacing ? 1.0 : -1.0);
  vec3 way = eEye.xyz - vPosition;
  p.distance = length(way);
  p.toEye = way / max(p.distance, 1e-6);
  p.uv = vUv;
  p.color = vColor;
  p.extra = vExtra;
  p.screen = gl_FragCoord.xy * eScreen.zw;
  return p;
}

#ifdef SHADOW
void main() {
#ifdef CUTOUT
  if (Paint(MakePixel()).a < 0.5) discard;
#endif
  oColor = vec4(1.0);
}
#else
void main() {
  Pixel p = MakePixel();
  vec4 color = Paint(p);
#ifdef CUTOUT
  // Its edge is as soft as the samples of a pixel allow.
  color.a = clamp((color.a - 0.5) / max(fwidth(color.a), 1e-4) + 0.5, 0.0, 1.0);
  if (color.a <= 0.0) discard;
#endif
#ifndef FULLSCREEN
  float fog = FogAt(p.distance);
  color.rgb = eAdditive > 0.5 ? color.rgb * (1.0 - fog) : mix(color.rgb, eFogColor.rgb, fog);
#endif
  oColor = color;
}
#endif
