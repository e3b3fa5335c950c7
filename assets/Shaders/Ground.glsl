// The floor of a level: one colour in the middle, another far out, and the shadows of what stands on it.
#castsNoShadow
#property color _InnerColor #9fdc5e
#property color _OuterColor #c9efff
#property float _InnerRadius 6       // m from the object's centre
#property float _OuterRadius 45
#property color _ShadowColor 0.52 0.6 0.8   // what a shadow leaves of them

#vertex
void Bend(inout Vertex v) {
  v.extra.xy = v.position.xz - v.origin.xz;
}

#pixel
vec4 Paint(Pixel p) {
  float out_ = smoothstep(_InnerRadius, _OuterRadius, length(p.extra.xy));
  vec3 color = mix(_InnerColor.rgb, _OuterColor.rgb, out_) * p.color.rgb;
  color *= mix(_ShadowColor.rgb, vec3(1.0), SunShadow(p.position, p.normal, p.distance));
  vec3 lamps = vec3(0.0), way;
  for (int i = 0; i < int(eLightCount.x); ++i) lamps += LampLight(i, p.position, way) * max(dot(p.normal, way), 0.0);
  return vec4(color + Reflected(color * lamps), 1.0);
}
