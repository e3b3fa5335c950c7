// What a metal floor carries: heat that glows, frost, and the field of a magnet. It lies over the metal as a thin film.
#blend Transparent
#property vector _HeatSource 0 0 0 0     // where it was struck
#property float _HeatRadius 0            // m that it has come
#property float _HeatIntensity 0
#property vector _FrostSource 0 0 0 0
#property float _FrostRadius 0
#property float _FrostIntensity 0
#property vector _HeatBefore 0 0 0 0     // x, z, radius and intensity of the strike before
#property vector _FrostBefore 0 0 0 0
#property vector _MagnetCenter 0 0 0 0
#property float _MagnetPhase 1           // 0 at first, 1 when it is over
#property float _MagnetRadius 3.5        // m

#pixel
// Puts one thin layer over another.
vec4 Over(vec4 top, vec4 below) {
  float alpha = top.a + below.a * (1.0 - top.a);
  return vec4((top.rgb * top.a + below.rgb * below.a * (1.0 - top.a)) / max(alpha, 1e-4), alpha);
}

// Dark red where it has just come, yellow where it was struck; it cools from the edge and in patches.
vec4 Heat(vec2 at, vec2 source, float radius, float intensity) {
  float away = length(at - source), uneven = Noise(at * 2.2) * 0.6 + Noise(at * 6.0) * 0.4;
  float ahead = radius * 1.02 - away - 0.22 * uneven;
  float shown = smoothstep(0.0, 0.18, ahead) * smoothstep(0.0, 0.3, intensity);
  float shimmer = 0.08 * (Noise(at * 3.0 + vec2(0.0, Seconds() * 1.4)) - 0.5);
  float hot = clamp(ahead / (0.9 + 0.7 * radius), 0.0, 1.0) * 0.7 + 0.3 * uneven + shimmer;
  hot *= intensity;
  vec3 color = mix(vec3(0.5, 0.01, 0.005), vec3(1.1, 0.13, 0.0), smoothstep(0.05, 0.4, hot));
  color = mix(color, vec3(1.45, 0.42, 0.0), smoothstep(0.5, 1.0, hot));
  return vec4(color, shown * mix(0.75, 0.94, smoothstep(0.0, 0.5, hot)));
}

vec4 Frost(vec2 at, vec2 source, float radius, float intensity) {
  vec2 from = at - source;
  float away = length(from), turn = atan(from.y, from.x);
  float ahead = radius * 1.05 - away - 0.35 * Noise(vec2(turn * 6.0, 3.0));
  float shown = smoothstep(0.0, 0.08, ahead), front = smoothstep(0.35, 0.0, ahead);
  float needles = smoothstep(0.1, 0.0, abs(Noise(at * 6.0) - 0.5)) + 0.6 * smoothstep(0.08, 0.0, abs(Noise(at.yx * 13.0 + 5.0) - 0.5));
  float snow = smoothstep(0.35, 0.8, Noise(at * 1.7) * 0.7 + Noise(at * 7.0) * 0.3);
  float white = clamp(0.5 * needles + 0.6 * snow + front, 0.0, 1.0);
  // It melts between the needles first.
  float left = smoothstep(0.0, 0.25, intensity * 1.25 - 0.9 * (1.0 - white) * (1.0 - intensity) - 0.15 * Noise(at * 3.0));
  return vec4(mix(vec3(0.42, 0.74, 0.95), vec3(0.96, 1.0, 1.04), white), shown * left * mix(0.62, 0.95, white));
}

// Rings that run inward, in the colours of its two poles.
vec4 Magnet(vec2 at) {
  vec2 from = at - _MagnetCenter.xz;
  float away = length(from) / max(_MagnetRadius, 0.01);
  float wave = fract(away * 3.0 + Seconds() * 1.6);
  float ring = smoothstep(0.0, 0.12, wave) * smoothstep(0.42, 0.16, wave);
  float spokes = smoothstep(0.55, 0.95, 0.5 + 0.5 * cos(atan(from.y, from.x) * 12.0 + away * 5.0)) * 0.5;
  float inside = smoothstep(1.0, 0.8, away) * smoothstep(1.0, 0.85, _MagnetPhase) * smoothstep(0.0, 0.05, _MagnetPhase + 0.03);
  vec3 color = mix(vec3(0.25, 1.1, 1.5), vec3(1.5, 0.3, 0.75), step(0.0, from.x));
  return vec4(color, inside * clamp(max(ring * 0.85, spokes) + 0.15, 0.0, 1.0));
}

vec4 Paint(Pixel p) {
  vec2 at = p.position.xz;
  vec4 color = vec4(0.0);
  if (_HeatBefore.w > 0.0) color = Heat(at, _HeatBefore.xy, _HeatBefore.z, _HeatBefore.w);
  if (_HeatIntensity > 0.0) color = Over(Heat(at, _HeatSource.xz, _HeatRadius, _HeatIntensity), color);
  if (_FrostBefore.w > 0.0) color = Over(Frost(at, _FrostBefore.xy, _FrostBefore.z, _FrostBefore.w), color);
  if (_FrostIntensity > 0.0) color = Over(Frost(at, _FrostSource.xz, _FrostRadius, _FrostIntensity), color);
  if (_MagnetPhase < 1.0) color = Over(Magnet(at), color);
  return color;
}
