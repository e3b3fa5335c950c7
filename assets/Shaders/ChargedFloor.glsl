// A sheet of lightning that crawls over the ground, for a single flat particle.
#blend Additive
#doubleSided
#property color _BaseColor #48a8ff

#pixel
vec4 Paint(Pixel p) {
  float out01 = length(p.uv * 2.0 - 1.0);
  float beat = floor(Seconds() * 12.0);
  vec2 at = p.position.xz * 2.4 + vec2(beat * 0.37, -beat * 0.21);
  float wide = abs(Noise(at) + 0.35 * Noise(at * 3.1) - 0.67);
  float bolts = smoothstep(0.035, 0.0, wide) * 2.4 + smoothstep(0.16, 0.0, wide) * 0.35;
  float rim = smoothstep(0.1, 0.0, abs(out01 - 0.9 + 0.08 * Noise(at * 2.0)));
  float fade = smoothstep(1.0, 0.86, out01);
  return vec4(_BaseColor.rgb * p.color.rgb * (0.22 + bolts + rim * 0.9), p.color.a * fade);
}
