// Clear ice over dark water. Markings, bubbles and cracks lie at their depths below its surface, where light that ice
// bends lets them appear (RinkIceMath).
#property color _BaseColor #a9dcf2        // where it is milky
#property color _WaterColor #0d5c86       // below
#property color _LineColor #e8485a        // markings; no alpha, no lines
#property color _RingColor #3f7be0
#property float _Milk 0.3                 // 0 clear
#property float _RingRadius 1.6           // m

#pixel
uniform mat4 _RinkIceWorldToRink;

// Where one sees what lies so deep, from the point of the surface, m.
vec2 Offset(vec3 toEye, float depth) {
  vec3 ray = refract(-toEye, vec3(0.0, 1.0, 0.0), 1.0 / 1.31);
  return ray.xz * depth / max(-ray.y, 0.05);
}
float Stroke(float from, float halfWidth, float soft) { return 1.0 - smoothstep(halfWidth - soft, halfWidth + soft, abs(from)); }
float Crack(vec2 at, float width) { return smoothstep(width, 0.0, abs(Noise(at) + 0.35 * Noise(at * 2.7 + 9.0) - 0.67)); }

float Bubbles(vec2 at) {  // white discs, some cells have one
  vec2 cell = floor(at), from = fract(at) - 0.5;
  float size = Hash(cell) * 0.34;
  vec2 aside = (vec2(Hash(cell + 3.1), Hash(cell + 7.7)) - 0.5) * 0.3;
  return step(0.62, Hash(cell + 1.3)) * smoothstep(size, size * 0.55, length(from - aside));
}

vec4 Paint(Pixel p) {
  vec2 at = (_RinkIceWorldToRink * vec4(p.position, 1.0)).xz;
  mat3 turn = mat3(_RinkIceWorldToRink);
  vec3 eye = normalize(turn * p.toEye);
  if (p.normal.y < 0.5) {  // a broken edge
    vec3 edge = mix(_WaterColor.rgb, vec3(0.75, 0.95, 1.0), 0.55 + 0.35 * Noise(vec2(at.x + at.y, p.position.y * 3.0) * 7.0));
    return vec4(Lit(Surface(edge, p.normal, 0.8, 0.8, 0.6), p), 1.0);
  }
  float pixel = fwidth(at.x) + fwidth(at.y);

  vec2 deep = at + Offset(eye, 0.9);
  float t = Seconds() * 0.25;
  float waves = Noise(deep * 1.3 + t) * Noise(deep * 2.1 - t + 5.0);
  vec3 color = _WaterColor.rgb * (0.75 + 0.9 * waves);

  vec2 mid = at + Offset(eye, 0.28);
  color = mix(color, _BaseColor.rgb, 0.30 * Crack(mid * 0.55 + 3.0, 0.03) + 0.5 * Bubbles(mid * 2.3));
  vec2 high = at + Offset(eye, 0.1);
  color = mix(color, vec3(0.93, 0.99, 1.0), 0.55 * Crack(high * 0.4, 0.016) + 0.7 * Bubbles(high * 3.1 + 40.0));

  float soft = pixel + 0.012;
  color = mix(color, _LineColor.rgb, 0.85 * _LineColor.a * max(Stroke(abs(high.y) - 2.6, 0.09, soft), Stroke(high.y, 0.05, soft)));
  color = mix(color, _RingColor.rgb, 0.85 * _RingColor.a * Stroke(length(high) - _RingRadius, 0.05, soft));

  float milk = _Milk * (0.35 + 0.9 * smoothstep(0.35, 0.8, Noise(at * 0.7) * 0.7 + Noise(at * 3.1) * 0.3));
  float scratch = 0.0;  // of blades: long arcs
  for (int i = 0; i < 3; ++i) {
    vec2 center = vec2(float(i) * 7.3 - 8.0, 9.0 - float(i) * 8.5);
    float ring = length(at - center) * 2.6, which = floor(ring);
    float worn = smoothstep(0.55, 0.8, Noise(vec2(atan(at.y - center.y, at.x - center.x) * 6.0, which * 5.0)));
    scratch = max(scratch, worn * step(0.45, Hash(vec2(which, float(i)))) * Stroke(fract(ring) - 0.5, 0.02, pixel * 1.6) * clamp(0.02 / pixel, 0.15, 1.0));
  }
  color = mix(color, vec3(0.95, 0.99, 1.0), clamp(milk + 0.5 * scratch, 0.0, 0.9));

  float mirror = min(0.02 + 0.98 * pow(1.0 - clamp(eye.y, 0.0, 1.0), 5.0), 0.6);
  vec2 bump = vec2(Noise(at * 5.0), Noise(at * 5.0 + 31.0)) - 0.5;
  vec3 normal = normalize(p.normal + vec3(bump.x, 0.0, bump.y) * 0.04);
  vec3 lit = Lit(Surface(color, normal, 0.93, 0.6, 0.0), p);
  return vec4(mix(lit, eAmbientSky.rgb * 1.25, mirror), 1.0);
}
