// The floor of a level: one colour in the middle, another far out, and the shadows of what stands on it.
#property color _InnerColor #9fdc5e
#property color _OuterColor #c9efff
#property float _InnerRadius 6       // m from the object's centre
#property float _OuterRadius 45
#property color _ShadowColor 0.52 0.6 0.8   // what a shadow leaves of them

#vertex
void Bend(inout Vertex v) {
  v.extra.xy = vec2(v.position.x - aRowX.w, v.position.z - aRowZ.w);
}

#pixel
vec4 Paint(Pixel p) {
  float out_ = smoothstep(_InnerRadius, _OuterRadius, length(p.extra.xy));
  vec3 color = mix(_InnerColor.rgb, _OuterColor.rgb, out_) * p.color.rgb;
  color *= mix(_ShadowColor.rgb, vec3(1.0), SunShadow(p.position, p.normal, p.distance));
  for (int i = 0; i < int(eLightCount.x); ++i) {
    float fade = clamp(1.0 - length(eLightPosition[i].xyz - p.position) / eLightPosition[i].w, 0.0, 1.0);
    color += color * eLightColor[i].rgb * fade * fade;
  }
  return vec4(color, 1.0);
}
