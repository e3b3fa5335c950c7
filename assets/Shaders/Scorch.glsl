// Burnt ground that spreads from the middle of a disc 1 m wide; its rim still glows while it does.
#blend Transparent
#property color _BaseColor #1d1613
#property color _GlowColor #ff7a1e
#property float _Reveal 1              // share of its size that shows

#pixel
vec4 Paint(Pixel p) {
  vec2 at = p.local.xz * 2.0;
  float rough = Noise(p.position.xz * 9.0) * 0.7 + Noise(p.position.xz * 23.0) * 0.3;
  float inside = _Reveal * 1.15 - length(at) - rough * 0.3;
  float soot = smoothstep(0.0, 0.16, inside) * (0.7 + 0.3 * rough);
  float rim = smoothstep(0.0, 0.05, inside) * smoothstep(0.16, 0.05, inside) * (1.0 - smoothstep(0.9, 1.0, _Reveal));
  vec3 ground = Lit(Surface(_BaseColor.rgb, vec3(0.0, 1.0, 0.0), 0.0, 0.0, 0.0), p);
  return vec4(mix(ground, _GlowColor.rgb * 1.6, rim), max(soot * _BaseColor.a, rim));
}
