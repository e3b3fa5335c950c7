// What every shader can use, in both stages. All colours are linear light and may pass 1.
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DShadow;

const int MaxLights = 8;
const float Pi = 3.14159265;

layout(std140) uniform Frame {
  mat4 eView;        // from the world to the viewer: x right, y up, z away from it
  mat4 eProjection;
  mat4 eShadow;      // from the world to the shadow map
  vec4 eEye;         // position; w: 1 / tan of half the vertical field of view
  vec4 eClock;       // seconds of game time, real seconds, seconds of this frame; w: 1 while ScenePicture can be read
  vec4 eScreen;      // width, height, 1 / width, 1 / height, in pixels
  vec4 eSunDirection;  // toward the sun
  vec4 eSunColor;    // w: strength of its shadows
  vec4 eShadowSize;  // 1 / pixels, m of a pixel, m of distance where shadows end, 1: soft
  vec4 eAmbientSky, eAmbientEquator, eAmbientGround;
  vec4 eFogColor;    // w: 0 off, 1 linear, 2 exponential, 3 exponential squared
  vec4 eFog;         // start, 1 / (end - start), density
  vec4 eLightPosition[MaxLights];   // w: range
  vec4 eLightColor[MaxLights];      // w: cosine where a spotlight ends, -2 for others
  vec4 eLightDirection[MaxLights];  // w: 1 / the width of its soft edge
  vec4 eLightCount;
};

float Seconds() { return eClock.x; }

// A number in 0..1 that differs from place to place.
float Hash(vec2 p) {
  vec3 q = fract(vec3(p.xyx) * 0.1031);
  q += dot(q, q.yzx + 33.33);
  return fract((q.x + q.y) * q.z);
}
float Noise(vec2 p) {  // smooth, 0..1
  vec2 cell = floor(p), f = fract(p);
  f = f * f * (3.0 - 2.0 * f);
  return mix(mix(Hash(cell), Hash(cell + vec2(1, 0)), f.x), mix(Hash(cell + vec2(0, 1)), Hash(cell + vec2(1, 1)), f.x), f.y);
}
