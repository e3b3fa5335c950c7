// One pole of a magnet: a lacquered ball with a steel cap on its top.
#property color _BaseColor #f23b36
#property color _Second #dfe6ee         // the cap
#property color _EmissionColor 0 0 0
#property float _Cap 0.2                // height of the cap's edge on a ball of diameter 1

#pixel
vec4 Paint(Pixel p) {
  float blur = max(fwidth(p.local.y), 0.002);
  float cap = smoothstep(_Cap - blur, _Cap + blur, p.local.y), seam = smoothstep(0.035, 0.02, abs(p.local.y - _Cap));
  vec3 color = mix(_BaseColor.rgb, _Second.rgb, cap) * (1.0 - 0.45 * seam);
  return vec4(Lit(Surface(color, p.normal, mix(0.85, 0.95, cap), 0.4, 0.6), p) + _EmissionColor.rgb, 1.0);
}
