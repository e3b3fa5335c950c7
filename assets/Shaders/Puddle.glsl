// A slippery patch on the ground, 1 m in radius: water with ripples, or frost.
#blend Transparent
#property color _BaseColor #2f9fe0
#property color _EdgeColor #d8f6ff
#property float _Frost 0              // 1: needles of ice instead of ripples
#property float _FadeRadius 1         // share of its size that shows

#pixel
vec4 Paint(Pixel p) {
  vec2 at = p.position.xz;
  float out01 = length(p.local.xz) + 0.2 * Noise(at * 2.6) + 0.05 * Noise(at * 9.0);
  float shown = out01 + 1.05 - _FadeRadius * 1.05;
  float inside = 1.0 - smoothstep(0.96, 1.0, shown);
  float rim = smoothstep(0.84, 0.94, shown);

  float t = Seconds() * 0.5;
  vec2 slope = vec2(Noise(at * 5.0 + t) - 0.5, Noise(at * 5.0 + 17.0 - t) - 0.5);
  float ripple = smoothstep(0.06, 0.0, abs(fract(length(p.local.xz) * 2.2 - t) - 0.5)) * (1.0 - out01);
  float needles = smoothstep(0.09, 0.0, abs(Noise(at * 7.0) - 0.5)) + smoothstep(0.07, 0.0, abs(Noise(at.yx * 15.0 + 5.0) - 0.5)) * 0.6;
  float mark = clamp(max(rim, mix(ripple * 0.6, needles * 0.75, _Frost)), 0.0, 1.0);

  vec3 normal = normalize(vec3(slope.x, mix(3.0, 7.0, _Frost), slope.y));
  vec3 color = Lit(Surface(mix(_BaseColor.rgb, _EdgeColor.rgb, mark), normal, 0.9, 0.3, 0.2), p);
  return vec4(color, inside * mix(_BaseColor.a, _EdgeColor.a, mark));
}
