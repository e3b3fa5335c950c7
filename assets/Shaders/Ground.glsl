// The floor of a level: one colour in the middle, another far out, and the shadows of what stands on it.
#castsNoShadow
#property color _InnerColor #9fdc5e
#property color _OuterColor #c9efff
#property float _InnerRadius 6       // m from the object's centre
#property float _OuterRadius 45
#property color _ShadowColor 0.52 0.6 0.8   // what a shadow leaves of them
#property color _LampColor 0 0 0     // what lamps make visible where it is dark
#property float _Stripes 0           // m: of a mown lawn, of planks
#property float _Slabs 0             // m: of paving stones
#property float _Contrast 0.05       // of either

#vertex
void Bend(inout Vertex v) {
  v.extra.xy = v.position.xz - v.origin.xz;
}

#pixel
// 1 on every second stripe, soft where they are narrower than a pixel.
float Stripe(float at) {
  float wide = fwidth(at) + 0.01, phase = abs(fract(at * 0.5) * 2.0 - 1.0);
  return mix(smoothstep(0.5 - wide, 0.5 + wide, phase), 0.5, clamp(wide * 2.0 - 0.2, 0.0, 1.0));
}
float Joint(vec2 at) {
  vec2 from = 0.5 - abs(fract(at) - 0.5), wide = fwidth(at);
  vec2 line = (1.0 - smoothstep(vec2(0.012), 0.012 + wide, from)) * clamp(0.05 / wide, 0.0, 1.0);
  return max(line.x, line.y);
}

vec4 Paint(Pixel p) {
  float out_ = smoothstep(_InnerRadius, _OuterRadius, length(p.extra.xy));
  vec3 color = mix(_InnerColor.rgb, _OuterColor.rgb, out_) * p.color.rgb;
  if (_Stripes > 0.0) color *= 1.0 - _Contrast * Stripe(p.position.x / _Stripes);
  if (_Slabs > 0.0) color *= 1.0 - _Contrast * (2.5 * Joint(p.position.xz / _Slabs) + Hash(floor(p.position.xz / _Slabs)));
  color *= mix(_ShadowColor.rgb, vec3(1.0), SunShadow(p.position, p.normal, p.distance));
  vec3 lamps = vec3(0.0), way;
  for (int i = 0; i < int(eLightCount.x); ++i) lamps += LampLight(i, p.position, way) * max(dot(p.normal, way), 0.0);
  return vec4(color + Reflected(max(color, _LampColor.rgb) * lamps), 1.0);
}
