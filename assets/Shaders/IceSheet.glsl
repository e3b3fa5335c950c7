// Ice that shoots over water from one point. It is a plane that the water cuts to size.
#blend Transparent
#property color _BaseColor #8fd3f0d8
#property color _EdgeColor #f4fdff
#property vector _Origin 0 0 0 100       // where it began, and how far it has come, m
#property float _Thaw 0                   // 0 solid, 1 gone

#pixel
float Crack(vec2 at, float width) { return smoothstep(width, 0.0, abs(Noise(at) + 0.35 * Noise(at * 2.7 + 9.0) - 0.67)); }

vec4 Paint(Pixel p) {
  vec2 at = p.position.xz, from = at - _Origin.xz;
  float ray = Noise(vec2(atan(from.y, from.x) * 5.0, 3.0));
  float ahead = _Origin.w * (0.72 + 0.3 * ray) - length(from);        // m behind the front
  float shown = smoothstep(0.0, 0.05, ahead);
  float front = smoothstep(0.5, 0.0, ahead) * shown;

  // Needles that grew out of the strike, cracks, and snow in patches.
  float needles = smoothstep(0.62, 0.9, Noise(vec2(atan(from.y, from.x) * 22.0, length(from) * 1.1))) * smoothstep(3.0, 0.3, length(from));
  float cracks = max(Crack(at * 0.9, 0.03), 0.6 * Crack(at * 2.1 + 4.0, 0.03));
  float snow = smoothstep(0.5, 0.85, Noise(at * 1.6) * 0.7 + Noise(at * 6.0) * 0.3);
  float white = clamp(0.7 * needles + 0.85 * cracks + 0.5 * snow + front, 0.0, 1.0);

  // Thawing, it breaks along the cracks and melts between them.
  float floe = Noise(at * 2.4 + 20.0) * 0.6 + Noise(at * 5.3) * 0.4 + 0.25 * cracks;
  float left = 1.0 - smoothstep(floe * 0.85, floe * 0.85 + 0.15, _Thaw);

  vec2 bump = vec2(Noise(at * 4.0), Noise(at * 4.0 + 31.0)) - 0.5;
  vec3 normal = normalize(vec3(bump.x * 0.12, 1.0, bump.y * 0.12));
  vec3 color = Lit(Surface(mix(_BaseColor.rgb, _EdgeColor.rgb, white), normal, 0.92, 0.5, 0.3), p) + 0.5 * front;
  return vec4(color, shown * left * mix(_BaseColor.a, 1.0, white));
}
