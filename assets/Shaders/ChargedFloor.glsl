// A sheet of lightning that crawls over the ground, for flat particles that take turns.
#blend Transparent
#doubleSided
#property color _BaseColor #1a78f0
#property color _BoltColor #a8e8ff

#pixel
vec4 Paint(Pixel p) {
  float out01 = length(p.uv * 2.0 - 1.0);
  float beat = floor(Seconds() * 12.0);
  vec2 at = p.position.xz * 2.4 + vec2(beat * 0.37, -beat * 0.21);
  float wide = abs(Noise(at) + 0.35 * Noise(at * 3.1) - 0.67);
  float rim = smoothstep(0.09, 0.0, abs(out01 - 0.88 + 0.08 * Noise(at * 2.0)));
  float bolt = max(smoothstep(0.04, 0.01, wide), rim);
  float glow = 0.42 + 0.4 * smoothstep(0.16, 0.0, wide);
  return vec4(mix(_BaseColor.rgb, _BoltColor.rgb * 2.0, bolt), p.color.a * smoothstep(1.0, 0.88, out01) * max(glow, bolt));
}
