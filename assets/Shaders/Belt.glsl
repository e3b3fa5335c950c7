// The rubber of a conveyor belt, which runs along the mesh's z: grooves, and chevrons that point ahead. _BaseMap_ST shifts them.
#property color _BaseColor #ffffff
#property color _Rubber #46536e
#property color _Mark #ffcc4d
#property texture _BaseMap white
#property float _PerMeter 0.522   // of the texture, along the belt

#pixel
vec4 Paint(Pixel p) {
  float along = p.normal.y > 0.6 ? p.local.z : -p.local.y * sign(p.local.z);
  float v = along * _PerMeter * _BaseMap_ST.y + _BaseMap_ST.w;
  float mark = fract(v * 3.0 + abs(p.local.x) * 0.9), wide = fwidth(v * 3.0) + 0.01;
  float chevron = smoothstep(0.0, wide, mark) * smoothstep(0.2 + wide, 0.2, mark) * step(abs(p.local.x), 0.42);
  float groove = mix(0.85, 1.0, smoothstep(0.1, 0.25, abs(fract(v * 15.0) - 0.5)));
  vec3 color = mix(_Rubber.rgb * groove, _Mark.rgb, chevron);
  float frost = smoothstep(0.0, 0.15, distance(_BaseColor.rgb, vec3(1.0)));   // tinted, it is covered by it
  color = mix(color, _BaseColor.rgb * (0.9 + 0.2 * Noise(p.position.xz * 6.0)), frost * 0.65);
  return vec4(Lit(Surface(color, p.normal, 0.3 + 0.5 * frost, 0.35, 0.3), p), 1.0);
}
